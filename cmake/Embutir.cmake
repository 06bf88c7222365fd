# Data files inside the program.

add_executable(embutir cmake/embutir.cpp)

# embutir(<target> <symbol> <file>)
# The source that needs it declares: extern const std::string_view <symbol>;
function(embutir target simbolo arquivo)
    get_filename_component(entrada ${arquivo} ABSOLUTE)
    set(saida ${CMAKE_CURRENT_BINARY_DIR}/${simbolo}.embutido.cpp)
    add_custom_command(
        OUTPUT ${saida}
        COMMAND embutir ${simbolo} ${saida} ${entrada}
        DEPENDS embutir ${entrada}
        VERBATIM)
    target_sources(${target} PRIVATE ${saida})
endfunction()

# embutir_pasta(<target> <symbol> <folder> <pattern>): all files below a folder, by their names there.
# Declare: extern const std::span<const std::pair<std::string_view, std::string_view>> <symbol>;
function(embutir_pasta target simbolo pasta padrao)
    file(GLOB_RECURSE nomes CONFIGURE_DEPENDS RELATIVE ${pasta} ${pasta}/${padrao})
    list(TRANSFORM nomes PREPEND ${pasta}/ OUTPUT_VARIABLE entradas)
    set(saida ${CMAKE_CURRENT_BINARY_DIR}/${simbolo}.embutido.cpp)
    add_custom_command(
        OUTPUT ${saida}
        COMMAND embutir ${simbolo} ${saida} ${pasta} ${nomes}
        DEPENDS embutir ${entradas}
        VERBATIM)
    target_sources(${target} PRIVATE ${saida})
endfunction()
