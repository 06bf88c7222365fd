# embutir(<target> <symbol> <file>): carries a data file inside the program.
# The source that needs it declares: extern const std::string_view <symbol>;

add_executable(embutir cmake/embutir.cpp)

function(embutir target simbolo arquivo)
    get_filename_component(entrada ${arquivo} ABSOLUTE)
    set(saida ${CMAKE_CURRENT_BINARY_DIR}/${simbolo}.embutido.cpp)
    add_custom_command(
        OUTPUT ${saida}
        COMMAND embutir ${simbolo} ${entrada} ${saida}
        DEPENDS embutir ${entrada}
        VERBATIM)
    target_sources(${target} PRIVATE ${saida})
endfunction()
