#include "nfse/model/NFSeXGravarXml.h"

#include "dfe/DFeJson.h"
#include "dfe/DFeTexto.h"
#include "nfse/model/ItensDaDiscriminacao.h"
#include "nfse/model/NFSeXCompletar.h"
#include "nfse/model/NFSeXTabelas.h"

void TNFSeWClass::Configuracao()
{
    const TNFSeXConfigParams &params = FpAOwner->ConfigGeral.Params;

    FormatoEmissao = FormatoCompetencia = tcDatHor;
    FormItemLServico = filsComFormatacao;
    if (params.TemParametro("NaoFormatarItemServico"))
        FormItemLServico = filsSemFormatacao;
    if (params.TemParametro("NaoFormatarItemServicoSemZeroEsquerda"))
        FormItemLServico = filsSemFormatacaoSemZeroEsquerda;
    if (params.TemParametro("FormatarItemServicoSemZeroEsquerda"))
        FormItemLServico = filsComFormatacaoSemZeroEsquerda;
    if (params.TemParametro("FormatarItemServicoNaoSeAplica"))
        FormItemLServico = filsNaoSeAplica;
    FormatoAliq = params.TemParametro("Aliquota2Casas") ? tcDe2 : tcDe4;
    DivAliq100 = params.TemParametro("Dividir100");

    NrMinExigISS = NrMaxExigISS = NrOcorrItemListaServico = 1;
    GerarIDRps = false;
    GerarNSRps = true;

    NrOcorrfinNFSe = NrOcorrcIndOp = NrOcorrindDest = NrOcorrCST = NrOcorrCSTReg = 1;
    NrOcorrindFinal = NrOcorrtpOper = NrOcorrcCredPres = 0;
    TagIBSCBS = "IBSCBS";
    TagCST = "CST";
    TagCSTReg = "CSTReg";
    GerarDest = FGerarImovel = GerargReeRepRes = GerarTribRegular = GerargDif = true;

    TamMinimo = NrOcorrnNFSe = NrOcorrtpAmb = 1;
    IDDPSVazio = IDNFSeVazio = GerarIBSCBSNFSe = false;
}

void TNFSeWClass::DefinirIDRps() { NFSe->InfID.ID = "Rps_" + NFSe->IdentificacaoRps.NumeroESerie(); }

void TNFSeWClass::DefinirIDDeclaracao() { NFSe->InfID.ID = "Dec_" + NFSe->IdentificacaoRps.NumeroESerie(); }

TXmlNode TNFSeWClass::GerarCPFCNPJ(std::string_view numero)
{
    const std::string documento = SoLetrasENumeros(numero, true);
    TXmlNode no = CreateElement("CpfCnpj");
    if (documento.size() > 11)
        no.AppendChild(AddNode(tcStr, "#34", "Cnpj", 14, 14, 1, documento, "CNPJ"));
    else
        no.AppendChild(AddNode(tcStr, "#34", "Cpf", 11, 11, 1, documento, "CPF"));
    return no;
}

TXmlNode TNFSeWClass::GerarCNPJ(std::string_view numero)
{
    return AddNode(tcStr, "#34", "Cnpj", 14, 14, 1, SoLetrasENumeros(numero, true), "CNPJ");
}

std::string TNFSeWClass::FormatarItemServico(std::string_view codigo, TFormatoItemListaServico formato) const
{
    if (formato == filsNaoSeAplica)
        return std::string(codigo);
    std::string item = SoNumeros(codigo);
    if (item.empty())
        return item;
    if (formato == filsComFormatacao || formato == filsComFormatacaoSemZeroEsquerda) {
        item = ZerosAEsquerda(item, 4);
        item = item.substr(0, 2) + "." + item.substr(2, 2);
    }
    if ((formato == filsSemFormatacaoSemZeroEsquerda || formato == filsComFormatacaoSemZeroEsquerda) &&
        item.starts_with('0'))
        item.erase(0, 1);
    return item;
}

double TNFSeWClass::NormatizarAliquota(double aliquota, bool dividirPor100) const
{
    const double percentual = aliquota < 1 ? aliquota * 100 : aliquota;
    return dividirPor100 ? percentual / 100 : percentual;
}

std::string TNFSeWClass::ObterNomeMunicipioUF(std::string_view codigoIBGE, std::string &uf) const
{
    return ::ObterNomeMunicipioUF(IniParams, codigoIBGE, uf);
}

std::string TNFSeWClass::ObterNomeMunicipioUF(int codigoIBGE, std::string &uf) const
{
    return ::ObterNomeMunicipioUF(IniParams, std::to_string(codigoIBGE), uf);
}

std::string TNFSeWClass::ItemListaServicoDescricao(std::string_view codigo) const
{
    return ::ItemListaServicoDescricao(FpAOwner->ConfigGeral, codigo);
}

std::string TNFSeWClass::TrocarQuebras(std::string_view texto) const
{
    return Trocar(texto, Opcoes.QuebraLinha, FpAOwner->ConfigGeral.QuebradeLinha);
}

std::string_view TNFSeWClass::MarcaDeQuebra() const
{
    const std::string &marca = FpAOwner->ConfigGeral.QuebradeLinha;
    return marca.empty() || marca.find_first_of("\r\n") != std::string::npos ? Opcoes.QuebraLinha : marca;
}

void TNFSeWClass::ConsolidarItens()
{
    TItemServicoCollection &itens = NFSe->Servico.ItemServico;
    if (itens.Count() == 0)
        return;

    for (const auto &[total, parcela] : ValoresDosItens()) {
        double soma = 0;
        for (const TItemServicoCollectionItem &item : itens)
            soma += item.*parcela;
        soma = Arredondar(soma);
        if (soma != 0)
            NFSe->Servico.Valores.*total = soma;
    }

    if (FormDiscriminacao == fdTabulado) {
        NFSe->Servico.Discriminacao = ItensTabulados(itens);
    } else if (FormDiscriminacao == fdJson) {
        NFSe->Servico.Discriminacao = ItensEmJson(itens);
    } else {
        std::string texto;
        for (const TItemServicoCollectionItem &item : itens) {
            if (!texto.empty())
                texto += FpAOwner->ConfigGeral.QuebradeLinha;
            texto += item.Descricao;
        }
        NFSe->Servico.Discriminacao = std::move(texto);
    }
}

bool TNFSeWClass::NoExterior(int codigoPais, std::string_view uf)
{
    // A country that nobody filled in is Brazil.
    return codigoPais == 0 ? uf == "EX" : codigoPais != CodigoDoBrasil;
}

bool TNFSeWClass::TomadorNoExterior() const
{
    return NoExterior(NFSe->Tomador.Endereco.CodigoPais, NFSe->Tomador.Endereco.UF);
}

TTipoTributacaoRPS TNFSeWClass::TributacaoOuRetencao() const
{
    const TTipoTributacaoRPS tributacao = NFSe->TipoTributacaoRPS;
    return tributacao == ttTribnoMun && NFSe->Servico.Valores.IssRetido == stRetencao ? ttRetidonoMun : tributacao;
}

// --- Groups of the national layout that municipal layouts hold too

TXmlNode TNFSeWClass::GerarXMLComercioExterior()
{
    const TComExterior &comExt = NFSe->Servico.comExt;
    TXmlNode no = CreateElement("comExt");
    no.AppendChild(AddNode(tcStr, "#1", "mdPrestacao", 1, 1, 1, mdPrestacaoToStr(comExt.mdPrestacao)));
    no.AppendChild(AddNode(tcStr, "#1", "vincPrest", 1, 1, 1, vincPrestToStr(comExt.vincPrest)));
    no.AppendChild(AddNode(tcInt, "#1", "tpMoeda", 3, 3, 1, comExt.tpMoeda));
    no.AppendChild(AddNode(tcDe2, "#1", "vServMoeda", 1, 15, 1, comExt.vServMoeda));
    no.AppendChild(AddNode(tcStr, "#1", "mecAFComexP", 2, 2, 1, mecAFComexPToStr(comExt.mecAFComexP)));
    no.AppendChild(AddNode(tcStr, "#1", "mecAFComexT", 2, 2, 1, mecAFComexTToStr(comExt.mecAFComexT)));
    no.AppendChild(AddNode(tcStr, "#1", "movTempBens", 1, 1, 1, MovTempBensToStr(comExt.movTempBens)));
    no.AppendChild(AddNode(tcStr, "#1", "nDI", 1, 12, 0, comExt.nDI));
    no.AppendChild(AddNode(tcStr, "#1", "nRE", 1, 12, 0, comExt.nRE));
    no.AppendChild(AddNode(tcInt, "#1", "mdic", 1, 1, 1, comExt.mdic));
    return no;
}

TXmlNode TNFSeWClass::GerarXMLTributacaoFederal()
{
    const TtribFed &tribFed = NFSe->Servico.Valores.tribFed;
    if (tribFed.vRetCP <= 0 && tribFed.vRetIRRF <= 0 && tribFed.vRetCSLL <= 0 && tribFed.CST == cstVazio)
        return {};
    TXmlNode no = CreateElement("tribFed");
    no.AppendChild(GerarXMLPisCofins());
    no.AppendChild(AddNode(tcDe2, "#1", "vRetCP", 1, 15, 0, tribFed.vRetCP));
    no.AppendChild(AddNode(tcDe2, "#1", "vRetIRRF", 1, 15, 0, tribFed.vRetIRRF));
    if (tribFed.vRetCSLL > 0)
        no.AppendChild(AddNode(tcDe2, "#1", "vRetCSLL", 1, 15, 0, tribFed.vRetCSLL));
    return no;
}

TXmlNode TNFSeWClass::GerarXMLPisCofins()
{
    const TtribFed &tribFed = NFSe->Servico.Valores.tribFed;
    if (tribFed.CST == cstVazio)
        return {};
    TXmlNode no = CreateElement("piscofins");
    no.AppendChild(AddNode(tcStr, "#1", "CST", 2, 2, 1, CSTToStr(tribFed.CST)));
    if (tribFed.CST != cst00 && tribFed.CST != cst08 && tribFed.CST != cst09) {
        no.AppendChild(AddNode(tcDe2, "#1", "vBCPisCofins", 1, 15, 1, tribFed.vBCPisCofins));
        no.AppendChild(AddNode(tcDe2, "#1", "pAliqPis", 1, 5, 1, tribFed.pAliqPis));
        no.AppendChild(AddNode(tcDe2, "#1", "pAliqCofins", 1, 5, 1, tribFed.pAliqCofins));
        no.AppendChild(AddNode(tcDe2, "#1", "vPis", 1, 15, 1, tribFed.vPis));
        no.AppendChild(AddNode(tcDe2, "#1", "vCofins", 1, 15, 1, tribFed.vCofins));
    }
    no.AppendChild(AddNode(tcStr, "#1", "tpRetPisCofins", 1, 1, 0, tpRetPisCofinsToStr(tribFed.tpRetPisCofins)));
    return no;
}

TXmlNode TNFSeWClass::GerarXMLTotalTributos()
{
    const TtotTrib &totTrib = NFSe->Servico.Valores.totTrib;
    TXmlNode no = CreateElement("totTrib");
    if (NFSe->OptanteSN == osnOptanteMEI && totTrib.indTotTrib != indSim)
        no.AppendChild(AddNode(tcStr, "#1", "indTotTrib", 1, 1, 1, indTotTribToStr(totTrib.indTotTrib)));
    else if (NFSe->OptanteSN == osnOptanteMEEPP && totTrib.pTotTribSN > 0)
        no.AppendChild(AddNode(tcDe2, "#1", "pTotTribSN", 1, 5, 1, totTrib.pTotTribSN));
    else if (totTrib.pTotTribFed > 0 || totTrib.pTotTribEst > 0 || totTrib.pTotTribMun > 0)
        no.AppendChild(GerarXMLPercentualTotalTributos());
    else
        no.AppendChild(GerarXMLValorTotalTributos());
    return no;
}

TXmlNode TNFSeWClass::GerarXMLValorTotalTributos()
{
    const TtotTrib &totTrib = NFSe->Servico.Valores.totTrib;
    TXmlNode no = CreateElement("vTotTrib");
    no.AppendChild(AddNode(tcDe2, "#1", "vTotTribFed", 1, 15, 1, totTrib.vTotTribFed));
    no.AppendChild(AddNode(tcDe2, "#1", "vTotTribEst", 1, 15, 1, totTrib.vTotTribEst));
    no.AppendChild(AddNode(tcDe2, "#1", "vTotTribMun", 1, 15, 1, totTrib.vTotTribMun));
    return no;
}

TXmlNode TNFSeWClass::GerarXMLPercentualTotalTributos()
{
    const TtotTrib &totTrib = NFSe->Servico.Valores.totTrib;
    TXmlNode no = CreateElement("pTotTrib");
    no.AppendChild(AddNode(tcDe2, "#1", "pTotTribFed", 1, 5, 1, totTrib.pTotTribFed));
    no.AppendChild(AddNode(tcDe2, "#1", "pTotTribEst", 1, 5, 1, totTrib.pTotTribEst));
    no.AppendChild(AddNode(tcDe2, "#1", "pTotTribMun", 1, 5, 1, totTrib.pTotTribMun));
    return no;
}
