# Warnings, sanitizers, linker and compiler cache, the same for every target.

if(MSVC)
    add_compile_options(/W4 /utf-8 /permissive-)
    if(NFSE_AVISOS_SAO_ERROS)
        add_compile_options(/WX)
    endif()
else()
    add_compile_options(-Wall -Wextra -Wshadow -Woverloaded-virtual)
    if(CMAKE_CXX_COMPILER_ID STREQUAL "GNU" AND CMAKE_CXX_COMPILER_VERSION VERSION_LESS 13)
        # This version sees overlapping and endless copies in std::string's own code.
        add_compile_options(-Wno-restrict
            "$<$<CONFIG:Release>:-Wno-stringop-overflow;-Wno-stringop-overread;-Wno-array-bounds>")
    endif()
    if(NFSE_AVISOS_SAO_ERROS)
        add_compile_options(-Werror)
    endif()
    if(CMAKE_BUILD_TYPE STREQUAL "Debug")
        # Line tables are enough for a stack trace and halve the size of the objects.
        add_compile_options(-g1)
    endif()
endif()

if(NFSE_SANITIZERS)
    add_compile_options(-fsanitize=address,undefined -fno-sanitize-recover=undefined -fno-omit-frame-pointer)
    add_link_options(-fsanitize=address,undefined)
endif()

find_program(LLD_PROGRAM ld.lld)
if(LLD_PROGRAM AND NOT MSVC AND NOT APPLE)
    add_link_options(-fuse-ld=lld)
endif()

find_program(CCACHE_PROGRAM ccache)
if(CCACHE_PROGRAM)
    set(CMAKE_CXX_COMPILER_LAUNCHER ${CMAKE_COMMAND} -E env
        CCACHE_SLOPPINESS=pch_defines,time_macros CCACHE_NOHASHDIR=1 CCACHE_INODECACHE=1 CCACHE_BASEDIR=${CMAKE_SOURCE_DIR}
        ${CCACHE_PROGRAM})
    if(UNIX)
        list(PREPEND CMAKE_CXX_COMPILER_LAUNCHER sh ${CMAKE_CURRENT_LIST_DIR}/SemCabecalhoAntigo.sh)
    endif()
endif()
