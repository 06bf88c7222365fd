#include "nfse/model/NFSeXConversao.h"

#include "dfe/DFeArquivos.h"
#include "dfe/DFeDataHora.h"
#include "dfe/DFeTexto.h"
#include "nfse/model/NFSeXTabelas.h"

#include <charconv>
#include <filesystem>
#include <vector>

#ifdef _WIN32
#include <windows.h>
#endif

extern const std::string_view DadosPaises, DadosMoedas; // central-bank number, ISO letters, ISO number

namespace {

struct TBacenEIso {
    int Bacen = 0;
    std::string_view Sigla;
    int Iso = 0;
};

std::string_view Palavra(std::string_view &linha)
{
    const std::string_view palavra = linha.substr(0, linha.find(' '));
    linha.remove_prefix(std::min(linha.size(), palavra.size() + 1));
    return palavra;
}

int Numero(std::string_view texto)
{
    int numero = 0;
    std::from_chars(texto.data(), texto.data() + texto.size(), numero);
    return numero;
}

std::vector<TBacenEIso> LerCodigos(std::string_view resto)
{
    std::vector<TBacenEIso> lista;
    while (!resto.empty()) {
        std::string_view linha = resto.substr(0, resto.find('\n'));
        resto.remove_prefix(std::min(resto.size(), linha.size() + 1));
        TBacenEIso codigos;
        codigos.Bacen = Numero(Palavra(linha));
        codigos.Sigla = Palavra(linha);
        codigos.Iso = Numero(Palavra(linha));
        lista.push_back(codigos);
    }
    return lista;
}

template <const std::string_view &Dados, class T> TBacenEIso Procurar(T TBacenEIso::*campo, const T &valor)
{
    static const std::vector<TBacenEIso> lista = LerCodigos(Dados);
    for (const TBacenEIso &codigos : lista)
        if (codigos.*campo == valor)
            return codigos;
    return {};
}

bool DigitosConferem(std::string_view numero, int pesoMaximo)
{
    const std::size_t base = numero.size() - 2;
    for (const char c : numero.substr(base))
        if (c < '0' || c > '9')
            return false;
    if (numero.find_first_not_of(numero.front()) == std::string_view::npos)
        return false; // a row of equal figures passes the sum, but nobody has it
    return DigitoModulo11(numero.substr(0, base), pesoMaximo) == numero[base] - '0' &&
           DigitoModulo11(numero.substr(0, base + 1), pesoMaximo) == numero[base + 1] - '0';
}

// Name of the tag that begins at a "<", with what stands before the name.
struct TMarca {
    std::size_t Inicio = std::string_view::npos, Fim = 0; // Fim: behind the ">"
    bool Fecha = false, Vazia = false;
};

TMarca ProximaMarca(std::string_view texto, std::size_t posicao, std::string_view tag, bool permitirPrefixo)
{
    while ((posicao = texto.find('<', posicao)) != std::string_view::npos) {
        if (texto.substr(posicao).starts_with("<![CDATA[")) {
            posicao = texto.find("]]>", posicao);
            continue;
        }
        TMarca marca;
        marca.Inicio = posicao++;
        marca.Fecha = posicao < texto.size() && texto[posicao] == '/';
        if (marca.Fecha)
            ++posicao;
        const std::size_t fimNome = std::min(texto.find_first_of(" \t\r\n/>", posicao), texto.size());
        std::string_view nome = texto.substr(posicao, fimNome - posicao);
        if (permitirPrefixo)
            nome.remove_prefix(nome.find(':') + 1); // npos + 1 is 0
        if (nome != tag)
            continue;
        const std::size_t fim = texto.find('>', fimNome);
        if (fim == std::string_view::npos)
            break;
        marca.Fim = fim + 1;
        marca.Vazia = texto[fim - 1] == '/';
        return marca;
    }
    return {};
}

} // namespace

std::string CodigoPaisToSiglaISO2(int codigo)
{
    return std::string(Procurar<DadosPaises>(&TBacenEIso::Bacen, codigo).Sigla);
}
int SiglaISO2ToCodigoPais(std::string_view sigla)
{
    const std::string maiuscula = Maiusculas(SemEspacosAoRedor(sigla));
    return Procurar<DadosPaises>(&TBacenEIso::Sigla, std::string_view(maiuscula)).Bacen;
}
int CodigoPaisToCodigoISO(int codigo) { return Procurar<DadosPaises>(&TBacenEIso::Bacen, codigo).Iso; }
int CodigoISOToCodigoPais(int codigo) { return Procurar<DadosPaises>(&TBacenEIso::Iso, codigo).Bacen; }
int CodigoMoedaToCodigoISO(int codigo) { return Procurar<DadosMoedas>(&TBacenEIso::Bacen, codigo).Iso; }
int CodigoISOToCodigoMoeda(int codigo) { return Procurar<DadosMoedas>(&TBacenEIso::Iso, codigo).Bacen; }

std::string MontarChaveNFSe(int uf, std::string_view cnpj, int modelo, std::int64_t numero, const TDataHora &data)
{
    return ZerosAEsquerda(uf, 2) + DataParaTexto(data, "yymm") + ZerosAEsquerda(SoLetrasENumeros(cnpj, true), 14) +
           ZerosAEsquerda(modelo, 2) + ZerosAEsquerda(numero, 15);
}

bool CNPJValido(std::string_view cnpj)
{
    const std::string numero = SoLetrasENumeros(cnpj, true);
    return numero.size() == 14 && DigitosConferem(numero, 9);
}

bool CPFValido(std::string_view cpf)
{
    const std::string numero = SoLetrasENumeros(cpf, true);
    return numero.size() == 11 && SoNumeros(numero).size() == 11 && DigitosConferem(numero, 11);
}

std::string PastaDoPrograma()
{
#ifdef _WIN32
    wchar_t caminho[32768];
    const DWORD tamanho = GetModuleFileNameW(nullptr, caminho, 32768);
    const std::filesystem::path programa(std::wstring(caminho, tamanho));
#else
    std::error_code erro;
    const std::filesystem::path programa = std::filesystem::read_symlink("/proc/self/exe", erro);
#endif
    const std::u8string pasta = programa.parent_path().u8string();
    return {pasta.begin(), pasta.end()};
}

std::string ObterDescricaoServico(std::string_view codigo)
{
    const std::string arquivo = JuntarCaminho(PastaDoPrograma(), "TabServicos.txt");
    const std::string procurado = CodigoDoItem(codigo);
    if (procurado.empty() || !ArquivoExiste(arquivo))
        return {};
    for (const std::string &linha : Dividir(LerArquivoTexto(arquivo), '\n')) {
        const std::string_view texto = SemEspacosAoRedor(linha);
        const std::size_t fim = std::min(texto.find_first_not_of("0123456789."), texto.size());
        if (CodigoDoItem(texto.substr(0, fim)) == procurado)
            return Aparar(texto.substr(fim));
    }
    return {};
}

std::string ExtrairConteudoTag(std::string_view texto, std::string_view tag, bool manterTags, bool permitirPrefixo)
{
    TMarca abre = ProximaMarca(texto, 0, tag, permitirPrefixo);
    while (abre.Fecha && abre.Fim)
        abre = ProximaMarca(texto, abre.Fim, tag, permitirPrefixo);
    if (!abre.Fim)
        return {};
    if (abre.Vazia)
        return std::string(manterTags ? texto.substr(abre.Inicio, abre.Fim - abre.Inicio) : std::string_view());
    // An element may hold others of its own name, as `Rps` does.
    int nivel = 1;
    TMarca marca = abre;
    while (nivel > 0) {
        marca = ProximaMarca(texto, marca.Fim, tag, permitirPrefixo);
        if (!marca.Fim)
            return {};
        if (!marca.Vazia)
            nivel += marca.Fecha ? -1 : 1;
    }
    return std::string(manterTags ? texto.substr(abre.Inicio, marca.Fim - abre.Inicio)
                                  : texto.substr(abre.Fim, marca.Inicio - abre.Fim));
}
