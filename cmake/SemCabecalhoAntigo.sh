#!/bin/sh
# Runs a compiler's command. A precompiled header that it is about to make again is removed first: ccache would take
# the old one for the source of the new, and hand out what another checkout once made after it.
for argumento; do
    case "$argumento" in *.gch) rm -f "$argumento" ;; esac
done
exec "$@"
