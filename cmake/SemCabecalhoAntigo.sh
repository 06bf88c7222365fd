#!/bin/sh
# Runs a compiler's command. A precompiled header that it is about to make again is removed first: ccache would take
# the old one for the source of the new, and hand out what another checkout once made after it. Comments count there,
# since the compiler compares its headers as they are written.
for argumento; do
    case "$argumento" in *.gch)
        rm -f "$argumento"
        export CCACHE_COMMENTS=1
        ;;
    esac
done
exec "$@"
