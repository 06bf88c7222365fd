#include "nfse/print/DANFSE.Dados.h"

#include "dfe/DFeBase.h"
#include "dfe/DFeTexto.h"
#include "dfe/XmlDocument.h"

namespace {

// Where the newer form of the declaration, and the oldest one, keep a value elsewhere.
struct TMudanca {
    std::string_view De, Para;
};

constexpr TMudanca Mudancas[] = {
    {"D/finNFSe", "D/IBSCBS/finNFSe"},
    {"D/indDest", "D/IBSCBS/indDest"},
    {"D/dest", "D/IBSCBS/dest"},
    {"D/valores/vAjusteBC", "D/valores/vDedRed"},
    {"D/valores/vDedRed/vAjusteBCISSQN", "D/valores/vDedRed/vDR"},
    {"D/valores/vDedRed/pAjusteBCISSQN", "D/valores/vDedRed/pDR"},
    {"D/IBSCBS/valores/trib/CST", "D/IBSCBS/valores/trib/gIBSCBS/CST"},
    {"D/IBSCBS/valores/trib/cClassTrib", "D/IBSCBS/valores/trib/gIBSCBS/cClassTrib"},
    {"D/IBSCBS/imovel/gUnidImob/inscImobFisc", "D/IBSCBS/imovel/inscImobFisc"},
    {"D/serv/atvEvento/id", "D/serv/atvEvento/idAtvEvt"},
    {"N/valores/vCalcAjusteBCISSQN", "N/valores/vCalcDR"},
    {"N/valores/xOutInf", "N/xOutInf"},
    {"N/IBSCBS/valores/vCalcAjusteBCIBSCBS", "N/IBSCBS/valores/vCalcReeRepRes"},
};

std::string PorExtenso(std::string_view caminho)
{
    const std::string_view resto = caminho.substr(1);
    const auto junto = [&](std::string_view grupo) { return std::string(grupo).append(resto); };
    switch (caminho[0]) {
    case 'C':
        return junto("N/IBSCBS");
    case 'R':
        return junto("D/prest/regTrib");
    case 'S':
        return junto("D/serv");
    case 'I':
        return junto("D/IBSCBS");
    case 'V':
        return junto("D/valores");
    case 'M':
        return junto("D/valores/trib/tribMun");
    case 'F':
        return junto("D/valores/trib/tribFed");
    default:
        return std::string(caminho);
    }
}

std::string CaminhoDoFilho(const std::string &pai, std::string_view nome)
{
    if (nome == "infDPS")
        return "D";
    if (pai.empty())
        return nome == "infNFSe" ? "N" : "";
    const std::string caminho = pai + "/" + std::string(nome);
    for (const TMudanca &mudanca : Mudancas)
        if (mudanca.De == caminho)
            return std::string(mudanca.Para);
    return caminho;
}

} // namespace

bool TDadosDANFSE::LerXml(std::string_view xml)
{
    TXmlDocument documento;
    try {
        documento.LoadFromXml(xml);
    } catch (const EXmlException &) {
        return false; // a city's own text format
    }
    LerNo(documento.Root(), CaminhoDoFilho("", documento.Root().LocalName()));
    // Other layouts have an "infNFSe" too.
    if (Tem("D") || Tem("N/nNFSe"))
        return true;
    Valores.clear();
    return false;
}

void TDadosDANFSE::LerNo(TXmlNode no, const std::string &caminho)
{
    const TXMLNodeList filhos = no.NodeList();
    const bool folha = filhos.begin() == filhos.end();
    if (!caminho.empty())
        Valores[caminho].push_back(folha ? Aparar(no.Content()) : "");
    if (caminho == "N")
        Acrescentar("N/@Id", ConteudoAtributo(no.AttributeList().Find("Id")));
    for (const TXmlNode filho : filhos)
        LerNo(filho, CaminhoDoFilho(caminho, filho.LocalName()));
}

bool TDadosDANFSE::Tem(std::string_view caminho) const
{
    std::string procurado = PorExtenso(caminho);
    if (Valores.contains(procurado))
        return true;
    procurado += '/';
    const auto dentro = Valores.lower_bound(procurado);
    return dentro != Valores.end() && dentro->first.starts_with(procurado);
}

std::string TDadosDANFSE::Texto(std::string_view caminho) const
{
    const auto achado = Valores.find(PorExtenso(caminho));
    return achado == Valores.end() ? "" : achado->second.front();
}

std::vector<std::string> TDadosDANFSE::Textos(std::string_view caminho) const
{
    const auto achado = Valores.find(PorExtenso(caminho));
    return achado == Valores.end() ? std::vector<std::string>{} : achado->second;
}

void TDadosDANFSE::Acrescentar(std::string_view caminho, std::string_view valor)
{
    if (!valor.empty())
        Valores[PorExtenso(caminho)].emplace_back(valor);
}

void TDadosDANFSE::Abrir(std::string_view grupo) { Valores[PorExtenso(grupo)].emplace_back(); }
