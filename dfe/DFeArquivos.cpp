#include "dfe/DFeArquivos.h"

#include "dfe/DFeBase.h"
#include "dfe/DFeTexto.h"

#include <zlib.h>

#include <algorithm>
#include <array>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <climits>
#include <cstdint>
#include <filesystem>
#include <fstream>
#include <system_error>

#ifndef _WIN32
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#endif

namespace fs = std::filesystem;

namespace {

fs::path Caminho(std::string_view texto) { return fs::path(std::u8string(texto.begin(), texto.end())); }

[[noreturn]] void ErroDeArquivo(std::string_view oque, const std::string &caminho, const std::error_code &causa)
{
    throw EDFeException(Formatar("Não foi possível %s o arquivo %s: %s", {oque, caminho, causa.message()}));
}

std::error_code UltimoErro() { return {errno ? errno : EIO, std::generic_category()}; }

#ifdef _WIN32
void EscreverNoDisco(const fs::path &caminho, const fs::path &, std::string_view bytes, TAcessoArquivo)
{
    std::ofstream arquivo(caminho, std::ios::binary | std::ios::trunc);
    arquivo.write(bytes.data(), static_cast<std::streamsize>(bytes.size()));
    arquivo.close();
    if (!arquivo)
        throw std::system_error(UltimoErro());
}
void ConfirmarPasta(const fs::path &) {}
#else
// The content is on the disk, not only in memory, before the new name points to it.
void EscreverNoDisco(const fs::path &caminho, const fs::path &destino, std::string_view bytes, TAcessoArquivo acesso)
{
    struct stat anterior;
    const bool privado = acesso == TAcessoArquivo::SoODono;
    const bool herda = !privado && ::stat(destino.c_str(), &anterior) == 0;
    const int arquivo =
        ::open(caminho.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, privado || herda ? 0600 : 0666);
    if (arquivo < 0)
        throw std::system_error(UltimoErro());
    std::error_code erro;
    if (herda && ::fchmod(arquivo, anterior.st_mode & 07777) != 0)
        erro = UltimoErro();
    while (!bytes.empty() && !erro) {
        const ssize_t n = ::write(arquivo, bytes.data(), bytes.size());
        if (n >= 0)
            bytes.remove_prefix(static_cast<std::size_t>(n));
        else if (errno != EINTR)
            erro = UltimoErro();
    }
    if (!erro && ::fsync(arquivo) != 0 && errno != EINVAL)
        erro = UltimoErro();
    if (::close(arquivo) != 0 && !erro)
        erro = UltimoErro();
    if (erro)
        throw std::system_error(erro);
}

void ConfirmarPasta(const fs::path &pasta)
{
    const int descritor = ::open(pasta.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (descritor < 0)
        return;
    ::fsync(descritor);
    ::close(descritor);
}
#endif

constexpr char Base64[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";

} // namespace

std::string LerArquivo(const std::string &caminho)
{
    errno = 0;
    const fs::path local = Caminho(caminho);
    std::ifstream arquivo(local, std::ios::binary);
    std::string bytes;
    std::error_code semTamanho;
    if (fs::is_directory(local, semTamanho))
        ErroDeArquivo("ler", caminho, std::make_error_code(std::errc::is_a_directory));
    if (const auto tamanho = fs::file_size(local, semTamanho); arquivo && !semTamanho) {
        bytes.resize(tamanho);
        arquivo.read(bytes.data(), static_cast<std::streamsize>(tamanho));
        bytes.resize(static_cast<std::size_t>(arquivo.gcount()));
    }
    if (!arquivo || semTamanho)
        ErroDeArquivo("ler", caminho, UltimoErro());
    return bytes;
}

std::string LerArquivoTexto(const std::string &caminho) { return DeBytes(LerArquivo(caminho)); }

void GravarArquivo(const std::string &caminho, std::string_view bytes, TAcessoArquivo acesso)
{
    static std::atomic<unsigned> numero{0};
    const fs::path destino = Caminho(caminho);
    const auto instante = std::chrono::steady_clock::now().time_since_epoch().count();
    const fs::path ao_lado = fs::path(destino) +=
        "." + std::to_string(instante) + "-" + std::to_string(numero++) + ".tmp";
    try {
        if (destino.has_parent_path())
            fs::create_directories(destino.parent_path());
        EscreverNoDisco(ao_lado, destino, bytes, acesso);
        fs::rename(ao_lado, destino);
        ConfirmarPasta(destino.has_parent_path() ? destino.parent_path() : fs::path("."));
    } catch (const std::system_error &e) {
        std::error_code ignorado;
        fs::remove(ao_lado, ignorado);
        ErroDeArquivo("gravar", caminho, e.code());
    }
}

bool ArquivoExiste(const std::string &caminho)
{
    std::error_code erro;
    return fs::is_regular_file(Caminho(caminho), erro);
}

std::string JuntarCaminho(const std::string &pasta, const std::string &nome)
{
    const std::u8string junto = (Caminho(pasta) / Caminho(nome)).u8string();
    return std::string(junto.begin(), junto.end());
}

std::string CompactarGZip(std::string_view bytes)
{
    z_stream z{};
    // One invoice needs neither large tables, which take longer to clear than it takes to compress, nor the last byte.
    const bool curto = bytes.size() < 16384;
    if (bytes.size() > UINT_MAX || deflateInit2(&z, curto ? Z_BEST_SPEED : Z_DEFAULT_COMPRESSION, Z_DEFLATED,
                                                (curto ? 14 : 15) + 16, curto ? 6 : 8, Z_DEFAULT_STRATEGY))
        throw EDFeException("Não foi possível compactar o conteúdo.");
    std::string saida(deflateBound(&z, static_cast<uLong>(bytes.size())), '\0');
    z.next_in = reinterpret_cast<Bytef *>(const_cast<char *>(bytes.data()));
    z.avail_in = static_cast<uInt>(bytes.size());
    z.next_out = reinterpret_cast<Bytef *>(saida.data());
    z.avail_out = static_cast<uInt>(saida.size());
    const int resultado = deflate(&z, Z_FINISH);
    saida.resize(z.total_out);
    deflateEnd(&z);
    if (resultado != Z_STREAM_END)
        throw EDFeException("Não foi possível compactar o conteúdo.");
    return saida;
}

bool EhGZip(std::string_view bytes) { return bytes.starts_with("\x1F\x8B\x08"); }

std::string DescompactarGZip(std::string_view bytes, std::size_t limite)
{
    const EDFeException invalido("O seu compilador não tem suporte nativo a ZipFile.");
    z_stream z{};
    if ((!EhGZip(bytes) && !bytes.starts_with("\x78\x9C")) || bytes.size() > UINT_MAX ||
        inflateInit2(&z, EhGZip(bytes) ? 15 + 16 : 15) != Z_OK)
        throw invalido;
    z.next_in = reinterpret_cast<Bytef *>(const_cast<char *>(bytes.data()));
    z.avail_in = static_cast<uInt>(bytes.size());
    std::string saida;
    int resultado = Z_OK;
    while (resultado == Z_OK && saida.size() <= limite) {
        const std::size_t antes = saida.size();
        saida.resize(antes + std::max<std::size_t>(antes, 16384));
        z.next_out = reinterpret_cast<Bytef *>(saida.data() + antes);
        z.avail_out = static_cast<uInt>(saida.size() - antes);
        resultado = inflate(&z, Z_NO_FLUSH);
        saida.resize(saida.size() - z.avail_out);
    }
    inflateEnd(&z);
    if (saida.size() > limite)
        throw EDFeException("Conteúdo compactado grande demais.");
    if (resultado != Z_STREAM_END) // cut off, or the check sum does not match
        throw invalido;
    return saida;
}

std::string CodificarBase64(std::string_view bytes)
{
    std::string saida;
    saida.reserve((bytes.size() + 2) / 3 * 4);
    const auto byte = [&](std::size_t i) -> std::uint32_t {
        return i < bytes.size() ? static_cast<unsigned char>(bytes[i]) : 0;
    };
    for (std::size_t i = 0; i < bytes.size(); i += 3) {
        const std::uint32_t tres = byte(i) << 16 | byte(i + 1) << 8 | byte(i + 2);
        saida += Base64[tres >> 18];
        saida += Base64[tres >> 12 & 63];
        saida += i + 1 < bytes.size() ? Base64[tres >> 6 & 63] : '=';
        saida += i + 2 < bytes.size() ? Base64[tres & 63] : '=';
    }
    return saida;
}

std::string DecodificarBase64(std::string_view texto)
{
    static const auto Valores = [] {
        std::array<signed char, 256> v{};
        v.fill(-1);
        for (int i = 0; i < 64; ++i)
            v[static_cast<unsigned char>(Base64[i])] = static_cast<signed char>(i);
        return v;
    }();
    std::string saida;
    saida.reserve(texto.size() / 4 * 3 + 3);
    std::uint32_t acumulado = 0;
    int bits = 0;
    bool terminou = false;
    for (const char c : texto) {
        if (c == ' ' || c == '\r' || c == '\n' || c == '\t')
            continue;
        const int valor = Valores[static_cast<unsigned char>(c)];
        if (c == '=')
            terminou = true;
        else if (valor < 0 || terminou)
            throw EDFeException("Conteúdo Base64 inválido.");
        if (terminou)
            continue;
        acumulado = acumulado << 6 | static_cast<std::uint32_t>(valor);
        bits += 6;
        if (bits >= 8) {
            bits -= 8;
            saida += static_cast<char>(acumulado >> bits & 0xFF);
        }
    }
    if (bits == 6) // one letter alone holds no byte
        throw EDFeException("Conteúdo Base64 inválido.");
    return saida;
}
