#include "nfse/model/NFSeXLerXml.h"

#include "dfe/DFeBase.h"
#include "dfe/DFeTexto.h"
#include "nfse/model/ItensDaDiscriminacao.h"
#include "nfse/model/NFSeXTabelas.h"

#include <algorithm>
#include <cstdlib>
#include <typeinfo>

#ifdef __GNUG__
#include <cxxabi.h>
#endif

namespace {

std::string NomeDaClasse(const std::type_info &tipo)
{
#ifdef __GNUG__
    int erro = 0;
    char *nome = abi::__cxa_demangle(tipo.name(), nullptr, nullptr, &erro);
    const std::string resultado = erro == 0 ? nome : tipo.name();
    std::free(nome);
    return resultado;
#else
    return tipo.name();
#endif
}

// Whether a small-letter document closes an element of that local name.
bool FechaElemento(std::string_view texto, std::string_view nome)
{
    const std::string fim = std::string(nome) + ">";
    for (std::size_t i = texto.find(fim); i != std::string_view::npos; i = texto.find(fim, i + 1)) {
        std::size_t antes = i;
        if (antes > 0 && texto[antes - 1] == ':') // the name of a prefix ends here
            antes = texto.find_last_of("</ >", antes - 1) + 1;
        if (antes >= 2 && texto.substr(antes - 2, 2) == "</")
            return true;
    }
    return false;
}

} // namespace

TConteudo TXmlReader::ObterConteudo(TXmlNode no, TTipoCampo tipo) const { return LerConteudoTipado(no, tipo); }

std::string TXmlReader::ObterCNPJCPF(TXmlNode no) const
{
    const std::string cnpj = ObterConteudo(Filho(no, "CNPJ"), tcStr);
    return cnpj.empty() ? std::string(ObterConteudo(Filho(no, "CPF"), tcStr)) : cnpj;
}

bool TNFSeRClass::LerXml() { throw EDFeException(NomeDaClasse(typeid(*this)) + ".LerXml, não implementado"); }

void TNFSeRClass::Configuracao()
{
    FpQuebradeLinha = FpAOwner->ConfigGeral.QuebradeLinha;
    FpAOwner->ConfigGeral.ImprimirLocalPrestServ =
        !FpAOwner->ConfigGeral.Params.TemParametro("NaoImprimirLocalPrestServ");
}

bool TNFSeRClass::EhNFSe(const std::string &texto) const
{
    std::string minusculo = Minusculas(texto);
    if (FechaElemento(minusculo, "infnfse"))
        return true;
    // An RPS names other invoices among its deduction documents.
    for (const char *grupo : {"deducao", "identificacaodocumentodeducao"})
        for (std::size_t antes = 0; antes != minusculo.size();) {
            antes = minusculo.size();
            minusculo = RemoverElemento(minusculo, grupo);
        }
    return FechaElemento(minusculo, "identificacaonfse");
}

std::string TNFSeRClass::NormatizarXml(const std::string &texto) const { return texto; }

bool TNFSeRClass::LerDocumento(const TTesteDeTipo &tipo, const TLeitorDeGrupo &rps, const TLeitorDeGrupo &nfse,
                               const TLeitorDeGrupo &espelho)
{
    FpQuebradeLinha = FpAOwner->ConfigGeral.QuebradeLinha;
    if (Arquivo.empty())
        throw EDFeException("Arquivo xml não carregado.");
    Arquivo = NormatizarXml(Arquivo);
    if (SemEspacosAoRedor(Arquivo).empty())
        throw EDFeException("Arquivo xml vazio.");
    Document.LoadFromXml(Arquivo);
    const TXmlNode raiz = Document.Root();
    if (!raiz)
        throw EDFeException("Arquivo xml vazio.");

    tpXML = tipo(Arquivo, raiz);
    NFSe->tpXML = tpXML;
    const TLeitorDeGrupo &leitor = tpXML == txmlRPS ? rps : tpXML == txmlEspelho && espelho ? espelho : nfse;
    const bool lido = leitor(raiz);
    LerItensDaDiscriminacao(NFSe->Servico.Discriminacao);
    Document.Clear();
    return lido;
}

std::string TNFSeRClass::NormatizarItemListaServico(std::string_view codigo) const
{
    const std::string numeros = SoNumeros(codigo);
    if (QuantidadeDeCaracteres(codigo) > 5 || numeros.empty())
        return std::string(codigo);
    const std::int64_t numero = TextoParaInteiro(numeros);
    const std::string seis = ZerosAEsquerda(numero, 6);
    const std::string completo = seis.substr(0, 2) + "." + seis.substr(2, 2) + "." + seis.substr(4, 2);
    if (!ItemListaServicoDescricao(completo).empty())
        return completo;
    const std::string quatro = numero > 9999 ? seis.substr(0, 4) : ZerosAEsquerda(numero, 4);
    return quatro.substr(0, 2) + "." + quatro.substr(2, 2);
}

std::string TNFSeRClass::NormatizarCodigoMunicipio(std::string_view codigo) const
{
    if (codigo.size() < 3 || codigo.size() > 6)
        return std::string(codigo);
    return std::string(codigo.substr(0, 2)) + ZerosAEsquerda(TextoParaInteiro(codigo.substr(2)), 5);
}

double TNFSeRClass::NormatizarAliquota(double aliquota) const { return aliquota < 1 ? aliquota * 100 : aliquota; }

std::string TNFSeRClass::ObterNomeMunicipioUF(std::string_view codigoIBGE, std::string &uf) const
{
    return ::ObterNomeMunicipioUF(IniParams, codigoIBGE, uf);
}

std::string TNFSeRClass::ObterNomeMunicipioUF(int codigoIBGE, std::string &uf) const
{
    return ::ObterNomeMunicipioUF(IniParams, std::to_string(codigoIBGE), uf);
}

std::string TNFSeRClass::ItemListaServicoDescricao(std::string_view codigo) const
{
    return ::ItemListaServicoDescricao(FpAOwner->ConfigGeral, codigo);
}

std::string TNFSeRClass::RestaurarQuebras(std::string_view texto) const
{
    if (!FpQuebradeLinha.starts_with('&'))
        return FpQuebradeLinha.empty() ? std::string(texto) : Trocar(texto, FpQuebradeLinha, "\r\n");
    // Of a mark spelled as references the parser has made characters, unless the service escaped it once more.
    std::string linhas(texto);
    for (const std::string &marca :
         {FpQuebradeLinha, RestaurarEscapes(FpQuebradeLinha), std::string("\r\n"), std::string("\r")})
        linhas = Trocar(linhas, marca, "\n");
    return Trocar(linhas, "\n", "\r\n");
}

void TNFSeRClass::CompletarMunicipio(TEndereco &endereco) const
{
    std::string uf;
    const std::string nome = ObterNomeMunicipioUF(endereco.CodigoMunicipio, uf);
    if (nome.empty())
        return;
    endereco.xMunicipio = nome;
    if (endereco.UF.empty())
        endereco.UF = uf;
}

void TNFSeRClass::TotalizarValores(TValores &valores) const
{
    valores.RetencoesFederais =
        Arredondar(valores.ValorPis + valores.ValorCofins + valores.ValorInss + valores.ValorIr + valores.ValorCsll);
    valores.ValorTotalNotaFiscal =
        Arredondar(valores.ValorServicos - valores.DescontoCondicionado - valores.DescontoIncondicionado);
}

void TNFSeRClass::TotalizarComLiquido(TValores &valores) const
{
    TotalizarValores(valores);
    valores.ValorLiquidoNfse = Arredondar(valores.ValorTotalNotaFiscal - valores.RetencoesFederais -
                                          valores.ValorDeducoes - valores.ValorIssRetido);
}

double TNFSeRClass::TotalMenosRetencoes(const TValores &valores)
{
    return Arredondar(valores.ValorTotalNotaFiscal - valores.RetencoesFederais - valores.OutrasRetencoes -
                      valores.ValorIssRetido);
}

double TNFSeRClass::BaseDoIss(const TValores &valores)
{
    return Arredondar(valores.ValorServicos - valores.ValorDeducoes - valores.DescontoIncondicionado);
}

void TNFSeRClass::LerCampoLink()
{
    if (!NFSe->Link.empty())
        return;
    const std::string &texto = NFSe->OutrasInformacoes;
    const std::size_t inicio = std::min(texto.find("http://"), texto.find("https://"));
    if (inicio != std::string::npos) {
        NFSe->Link = texto.substr(inicio, texto.find_first_of(" \t\r\n<", inicio) - inicio);
        return;
    }
    const TConfigWebServices &servicos = FpAOwner->ConfigWebServices;
    const std::string &modelo = Ambiente == taProducao ? servicos.Producao.LinkURL : servicos.Homologacao.LinkURL;
    const std::string chave = NFSe->ChaveAcesso.empty() ? ExtrairChaveDoId(NFSe->infNFSe.ID) : NFSe->ChaveAcesso;
    if (NFSe->Numero.empty() && chave.empty())
        return;
    NFSe->Link =
        Aparar(ExpandirLink(modelo, {{"NumeroNFSe", NFSe->Numero},
                                     {"CodVerif", NFSe->CodigoVerificacao},
                                     {"ChaveAcesso", chave},
                                     {"xMunicipio", FpAOwner->ConfigGeral.xMunicipio},
                                     {"CNPJ", NFSe->Prestador.IdentificacaoPrestador.CpfCnpj},
                                     {"InscMunic", NFSe->Prestador.IdentificacaoPrestador.InscricaoMunicipal}}));
}

void TNFSeRClass::LerItensDaDiscriminacao(const std::string &discriminacao)
{
    TItemServicoCollection itens = LerItens(discriminacao);
    NFSe->DetalharServico = itens.Count() > 0 ? snoSim : snoNao;
    if (itens.Count() > 0)
        NFSe->Servico.ItemServico = std::move(itens);
}

// --- Groups of the national layout that municipal layouts hold too

void TNFSeRClass::LerXMLComercioExterior(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, {"comExt", "ComExt", "ComercioExterior", "Exportacao"});
    if (!grupo)
        return;
    // The national names, and those that municipal layouts have for them.
    const auto codigo = [&](auto &campo, std::initializer_list<std::string_view> nomes, auto converter) {
        LerCodigo(campo, TextoDoFilho(grupo, nomes), converter);
    };
    TComExterior &comExt = NFSe->Servico.comExt;
    codigo(comExt.mdPrestacao, {"mdPrestacao", "MdPrestacao", "ModoPrestacao"}, StrTomdPrestacao);
    codigo(comExt.vincPrest, {"vincPrest", "VincPrest", "VinculoPrestacao"}, StrTovincPrest);
    comExt.tpMoeda = ObterConteudo(Filho(grupo, {"tpMoeda", "TpMoeda", "TipoMoeda"}), tcInt);
    comExt.vServMoeda =
        ObterConteudo(Filho(grupo, {"vServMoeda", "VServMoeda", "ValorServicoMoeda", "ValorServicoExportacao"}), tcDe2);
    codigo(comExt.mecAFComexP, {"mecAFComexP", "MecAFComexP", "MecanismoApoioPrestador", "MecanismoComexPrestador"},
           StrTomecAFComexP);
    codigo(comExt.mecAFComexT, {"mecAFComexT", "MecAFComexT", "MecanismoApoioTomador", "MecanismoComexTomador"},
           StrTomecAFComexT);
    codigo(comExt.movTempBens, {"movTempBens", "MovTempBens", "MovimentacaoTemporariaBens", "MovimentacaoTempBens"},
           StrToMovTempBens);
    comExt.nDI = TextoDoFilho(grupo, {"nDI", "NumeroDeclaracaoImportacao", "NumeroDeclaracao"});
    comExt.nRE = TextoDoFilho(grupo, {"nRE", "NumeroRegistroExportacao", "NumeroRegistro"});
    comExt.mdic = ObterConteudo(Filho(grupo, {"mdic", "Mdic", "EnviarMdic"}), tcInt);
}

void TNFSeRClass::LerXMLTributacaoMunicipal(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, "tribMun");
    if (!grupo)
        return;
    TtribMun &tribMun = NFSe->Servico.Valores.tribMun;
    LerCodigo(tribMun.tribISSQN, Texto(grupo, "tribISSQN"), StrTotribISSQN);
    LerCodigo(tribMun.tpImunidade, Texto(grupo, "tpImunidade"), StrTotpImunidade);
    LerCodigo(tribMun.tpRetISSQN, Texto(grupo, "tpRetISSQN"), StrTotpRetISSQN);
    tribMun.cPaisResult = SiglaISO2ToCodigoPais(Texto(grupo, "cPaisResult"));
    const TXmlNode BM = Filho(grupo, "BM");
    tribMun.nBM = Texto(BM, "nBM");
    tribMun.vRedBCBM = Decimal(BM, "vRedBCBM");
    tribMun.pRedBCBM = Decimal(BM, "pRedBCBM");
    const TXmlNode exigSusp = Filho(grupo, "exigSusp");
    LerCodigo(tribMun.tpSusp, Texto(exigSusp, "tpSusp"), StrTotpSusp);
    tribMun.nProcesso = Texto(exigSusp, "nProcesso");
    tribMun.pAliq = Decimal(grupo, "pAliq");
    DefinirIssRetido();
}

void TNFSeRClass::DefinirIssRetido()
{
    TValores &valores = NFSe->Servico.Valores;
    const bool retido = valores.tribMun.tpRetISSQN != trNaoRetido;
    valores.IssRetido = retido ? stRetencao : stNormal;
    valores.ValorIssRetido = retido ? NFSe->infNFSe.valores.ValorIss : 0;
}

void TNFSeRClass::DefinirIssNaoDevido()
{
    const TValores &v = NFSe->Servico.Valores;
    const double base = v.BaseCalculo != 0 ? v.BaseCalculo : BaseDoIss(v);
    const bool comAliquota = base * v.Aliquota != 0 ||
                             std::ranges::any_of(NFSe->Servico.ItemServico,
                                                 [](const auto &item) { return item.ValorTotal * item.Aliquota != 0; });
    const bool explicado =
        (NFSe->NaturezaOperacao >= no3 && NFSe->NaturezaOperacao <= no6) || NFSe->TipoTributacaoRPS > ttTribforaMun;
    if (tpXML == txmlRPS && v.ValorIss == 0 && v.IssRetido != stRetencao && comAliquota && !explicado)
        NFSe->Servico.ExigibilidadeISS = exiNaoIncidencia;
}

void TNFSeRClass::LerXMLTributacaoFederal(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, "tribFed");
    TtribFed &tribFed = NFSe->Servico.Valores.tribFed;
    const TXmlNode piscofins = Filho(grupo, "piscofins");
    LerCodigo(tribFed.CST, Texto(piscofins, "CST"), StrToCST);
    tribFed.vBCPisCofins = Decimal(piscofins, "vBCPisCofins");
    tribFed.pAliqPis = Decimal(piscofins, "pAliqPis");
    tribFed.pAliqCofins = Decimal(piscofins, "pAliqCofins");
    tribFed.vPis = Decimal(piscofins, "vPis");
    tribFed.vCofins = Decimal(piscofins, "vCofins");
    LerCodigo(tribFed.tpRetPisCofins, Texto(piscofins, "tpRetPisCofins"), StrTotpRetPisCofins);
    tribFed.vRetCP = Decimal(grupo, "vRetCP");
    tribFed.vRetIRRF = Decimal(grupo, "vRetIRRF");
    tribFed.vRetCSLL = Decimal(grupo, "vRetCSLL");
}

void TNFSeRClass::LerXMLTotalTributos(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, "totTrib");
    if (!grupo)
        return;
    TtotTrib &totTrib = NFSe->Servico.Valores.totTrib;
    const TXmlNode vTotTrib = Filho(grupo, "vTotTrib");
    totTrib.vTotTribFed = Decimal(vTotTrib, "vTotTribFed");
    totTrib.vTotTribEst = Decimal(vTotTrib, "vTotTribEst");
    totTrib.vTotTribMun = Decimal(vTotTrib, "vTotTribMun");
    const TXmlNode pTotTrib = Filho(grupo, "pTotTrib");
    totTrib.pTotTribFed = Decimal(pTotTrib, "pTotTribFed");
    totTrib.pTotTribEst = Decimal(pTotTrib, "pTotTribEst");
    totTrib.pTotTribMun = Decimal(pTotTrib, "pTotTribMun");
    // Without it the totals are informed one way or the other.
    const std::string indTotTrib = Texto(grupo, "indTotTrib");
    LerCodigo(totTrib.indTotTrib, indTotTrib.empty() ? "1" : indTotTrib, StrToindTotTrib);
    totTrib.pTotTribSN = Decimal(grupo, "pTotTribSN");
}
