#pragma once

#include <cstddef>
#include <string>
#include <string_view>

// Paths are UTF-8 on every system.

std::string LerArquivo(const std::string &caminho);      // bytes; raises EDFeException when it cannot be read
std::string LerArquivoTexto(const std::string &caminho); // as UTF-8, whatever encoding the file is in
// Who may read a written file: those who could read the former one, or its owner alone, also while it is written.
enum class TAcessoArquivo { ComoAntes, SoODono };
// Written beside and then renamed: the file is whole, old or new, whatever happens. Makes missing folders.
void GravarArquivo(const std::string &caminho, std::string_view bytes,
                   TAcessoArquivo acesso = TAcessoArquivo::ComoAntes);
bool ArquivoExiste(const std::string &caminho);
std::string JuntarCaminho(const std::string &pasta, const std::string &nome);

std::string CompactarGZip(std::string_view bytes);
// Takes a gzip member or a zlib stream. Raises on anything else, also when it is cut off or damaged, and when the
// content is larger than the limit.
std::string DescompactarGZip(std::string_view bytes, std::size_t limite = std::size_t{256} << 20);
bool EhGZip(std::string_view bytes);

std::string CodificarBase64(std::string_view bytes);
std::string DecodificarBase64(std::string_view texto); // line breaks are ignored; raises when it is no Base64
