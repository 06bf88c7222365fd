#include "nfse/print/DANFSE.Textos.h"

#include "dfe/DFeTexto.h"

#include <algorithm>

namespace {

bool SoAlgarismos(std::string_view texto)
{
    return !texto.empty() && std::all_of(texto.begin(), texto.end(), [](char c) { return c >= '0' && c <= '9'; });
}

// Every "#" of the mask takes one character. Only a text of that length is changed.
std::string Mascarar(std::string_view texto, std::string_view mascara)
{
    if (static_cast<std::size_t>(std::count(mascara.begin(), mascara.end(), '#')) != texto.size())
        return std::string(texto);
    std::string saida;
    std::size_t lidos = 0;
    for (const char c : mascara)
        saida += c == '#' ? texto[lidos++] : c;
    return saida;
}

std::string ComVirgula(std::int64_t centesimos, bool pontos)
{
    const bool negativo = centesimos < 0;
    std::string algarismos = std::to_string(negativo ? -centesimos : centesimos);
    if (algarismos.size() < 3)
        algarismos.insert(0, 3 - algarismos.size(), '0');
    algarismos.insert(algarismos.size() - 2, ",");
    if (pontos)
        for (std::size_t i = algarismos.size() - 3; i > 3; i -= 3)
            algarismos.insert(i - 3, ".");
    return (negativo ? "-" : "") + algarismos;
}

struct TDescricao {
    std::string_view Elemento, Codigo, Texto;
};

constexpr TDescricao Descricoes[] = {
    {"tpEmit", "1", "Prestador"},
    {"tpEmit", "2", "Tomador"},
    {"tpEmit", "3", "Intermediário"},
    {"cStat", "100", "NFS-e Gerada"},
    {"cStat", "101", "NFS-e de Substituição Gerada"},
    {"cStat", "102", "NFS-e de Decisão Judicial ou Administ..."},
    {"cStat", "103", "NFS-e Avulsa"},
    {"cStat", "107", "NFS-e MEI"},
    {"finNFSe", "0", "NFS-e regular"},
    {"finNFSe", "1", "NFS-e de crédito"},
    {"finNFSe", "2", "NFS-e de débito"},
    {"ambGer", "1", "Sistema Próprio do Município"},
    {"ambGer", "2", "Sefin Nacional NFS-e"},
    {"tpAmb", "1", "Produção"},
    {"tpAmb", "2", "Homologação"},
    {"opSimpNac", "1", "Não Optante"},
    {"opSimpNac", "2", "Optante - Microempreendedor Individua..."},
    {"opSimpNac", "3", "Optante - Microempresa ou Empresa de ..."},
    {"regApTribSN", "1", "Regime de apuração dos tributos federais e municipal pelo Simples Nacional"},
    {"regApTribSN", "2", "Regime de apuração dos tributos federais pelo SN e ISSQN por fora do SN confo..."},
    {"regApTribSN", "3", "Regime de apuração dos tributos federais e municipal por fora do SN conforme ..."},
    {"regEspTrib", "0", ""},
    {"regEspTrib", "1", "Ato Cooperado (Cooperativa)"},
    {"regEspTrib", "2", "Estimativa"},
    {"regEspTrib", "3", "Microempresa Municipal"},
    {"regEspTrib", "4", "Notário ou Registrador"},
    {"regEspTrib", "5", "Profissional Autônomo"},
    {"regEspTrib", "6", "Sociedade de Profissionais"},
    {"regEspTrib", "9", "Outros"},
    {"tribISSQN", "1", "Operação Tributável"},
    {"tribISSQN", "2", "Imunidade"},
    {"tribISSQN", "3", "Exportação de Serviço"},
    {"tribISSQN", "4", "Não Incidência"},
    {"tpImunidade", "0", "Imunidade (tipo não informado na nota..."},
    {"tpImunidade", "1", "Patrimônio, renda ou serviços, uns do..."},
    {"tpImunidade", "2", "Templos de qualquer culto (CF88, Art ..."},
    {"tpImunidade", "3", "Patrimônio, renda ou serviços dos par..."},
    {"tpImunidade", "4", "Livros, jornais, periódicos e o papel..."},
    {"tpImunidade", "5", "Fonogramas e videofonogramas musicais..."},
    {"tpSusp", "1", "Exigibilidade Suspensa por Decisão Ju..."},
    {"tpSusp", "2", "Exigibilidade Suspensa por Processo A..."},
    {"tpRetISSQN", "1", "Não Retido"},
    {"tpRetISSQN", "2", "Retido pelo Tomador"},
    {"tpRetISSQN", "3", "Retido pelo Intermediário"},
    {"tpRetPisCofins", "0", "PIS/COFINS/CSLL Não Retidos"},
    {"tpRetPisCofins", "1", "PIS/COFINS Retidos"},
    {"tpRetPisCofins", "2", "PIS/COFINS Não Retidos"},
    {"tpRetPisCofins", "3", "PIS/COFINS/CSLL Retidos"},
    {"tpRetPisCofins", "4", "PIS/COFINS Retidos, CSLL Não Retido"},
    {"tpRetPisCofins", "5", "PIS Retido, COFINS/CSLL Não Retido"},
    {"tpRetPisCofins", "6", "COFINS Retido, PIS/CSLL Não Retido"},
    {"tpRetPisCofins", "7", "PIS Não Retido, COFINS/CSLL Retidos"},
    {"tpRetPisCofins", "8", "PIS/COFINS Não Retidos, CSLL Retido"},
    {"tpRetPisCofins", "9", "COFINS Não Retido, PIS/CSLL Retidos"},
    {"tpBM", "1", "Isenção"},
    {"tpBM", "2", "Redução da BC em percentual"},
    {"tpBM", "3", "Redução da BC em valor"},
    {"tpBM", "4", "Alíquota Diferenciada"},
};

} // namespace

std::optional<std::int64_t> Centavos(std::string_view decimal)
{
    const bool negativo = decimal.starts_with('-');
    if (negativo)
        decimal.remove_prefix(1);
    const std::size_t ponto = decimal.find('.');
    const std::string_view inteiros = decimal.substr(0, ponto);
    const std::string_view decimais = ponto == std::string_view::npos ? "" : decimal.substr(ponto + 1);
    // 16 figures and the cents stay inside 64 bits.
    if (!SoAlgarismos(inteiros) || inteiros.size() > 16 || (!decimais.empty() && !SoAlgarismos(decimais)))
        return std::nullopt;
    std::int64_t total = 0;
    for (const char c : inteiros)
        total = total * 10 + (c - '0');
    for (std::size_t i = 0; i < 2; ++i)
        total = total * 10 + (i < decimais.size() ? decimais[i] - '0' : 0);
    if (decimais.size() > 2 && decimais[2] >= '5')
        ++total;
    return negativo ? -total : total;
}

std::string FormatarDinheiro(std::int64_t centavos) { return "R$ " + ComVirgula(centavos, true); }
std::string FormatarPercentual(std::int64_t centesimos) { return ComVirgula(centesimos, false) + "%"; }

std::string FormatarDocumento(std::string_view cpfCnpj)
{
    return Mascarar(cpfCnpj, cpfCnpj.size() == 11 ? "###.###.###-##" : "##.###.###/####-##");
}

std::string FormatarCep(std::string_view cep) { return Mascarar(cep, "##.###-###"); }
std::string FormatarTributacaoNacional(std::string_view codigo) { return Mascarar(codigo, "##.##.##"); }
std::string FormatarNbs(std::string_view codigo) { return Mascarar(codigo, "#.####.##.##"); }

std::string FormatarData(std::string_view data)
{
    if (data.size() < 10 || data[4] != '-' || data[7] != '-')
        return std::string(data);
    return std::string(data.substr(8, 2)).append("/").append(data.substr(5, 2)).append("/").append(data.substr(0, 4));
}

std::string FormatarDataHora(std::string_view dataHora)
{
    std::string saida = FormatarData(dataHora);
    if (dataHora.size() >= 19 && saida.size() == 10)
        saida.append(" ").append(dataHora.substr(11, 8));
    return saida;
}

std::string CortarTexto(std::string_view texto, std::size_t n)
{
    return QuantidadeDeCaracteres(texto) > n ? CortarCaracteres(texto, n) + "..." : std::string(texto);
}

std::string OuTraco(std::string texto) { return texto.empty() ? "-" : texto; }

std::string DescricaoImpressa(std::string_view elemento, std::string_view codigo)
{
    for (const TDescricao &d : Descricoes)
        if (d.Elemento == elemento && d.Codigo == codigo)
            return std::string(d.Texto);
    return std::string(codigo);
}
