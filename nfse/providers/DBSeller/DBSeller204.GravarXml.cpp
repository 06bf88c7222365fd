#include "nfse/providers/DBSeller/DBSeller204.h"

#include "dfe/DFeTexto.h"
#include "nfse/layouts/abrasf/Deducoes.h"
#include "nfse/model/ElementoXml.h"

namespace {

bool EmBranco(std::string_view texto) { return SemEspacosAoRedor(texto).empty(); }

} // namespace

void TNFSeW_DBSeller204::Configuracao()
{
    TNFSeW_ABRASFv2::Configuracao();
    DiscriminacaoAposCodigos();
    TagTomador = "TomadorServico";
    NrOcorrInformacoesComplemetares = 0;
    NrOcorrValorDeducoes = NrOcorrValorIss = NrOcorrAliquota = NrOcorrDescIncond = NrOcorrDescCond = 1;
    TributosFederaisMesmoZerados();
    NrOcorrOutrasRet = NrOcorrValTotTrib = NrOcorrIdentifNaoExigibilidade = 1;
    NrOcorrCodigoPaisTomador = NrOcorrCodigoServicoNacional = -1;
    GerarAtividadeEventoAposIncentivoFiscal = true;
}

TXmlNode TNFSeW_DBSeller204::GerarInfDeclaracaoPrestacaoServico()
{
    TXmlNode no = TNFSeW_ABRASFv2::GerarInfDeclaracaoPrestacaoServico();
    for (const TDocDeducaoCollectionItem &documento : NFSe->Servico.Valores.DocDeducao) {
        TElementoXml deducao(*this, "Deducao");
        deducao.Texto("TipoDeducao", 2, 0, FpAOwner->tpDedRedToStr(documento.tpDedRed));
        deducao.Texto("DescricaoDeducao", 150, 0, documento.xDescOutDed);
        deducao.Grupo(GerarIdentificacaoDocumentoDeducao(*this, documento));
        deducao.Grupo(GerarDadosFornecedor(*this, documento.fornec, 1));
        no.AppendChild(deducao);
    }
    return no;
}

TXmlNode TNFSeW_DBSeller204::GerarServico()
{
    TXmlNode no = TNFSeW_ABRASFv2::GerarServico();
    const auto codigo = [&](std::string_view nome, const std::string &daReforma, const std::string &doServico) {
        no.InsertBefore(AddNode(tcStr, "#1", nome, 6, 6, 1, EmBranco(daReforma) ? doServico : daReforma),
                        Filho(no, "Discriminacao"));
    };
    codigo("cIndOp", NFSe->IBSCBS.cIndOp, NFSe->Servico.INDOP);
    codigo("cClassTrib", NFSe->IBSCBS.valores.trib.gIBSCBS.cClassTrib, NFSe->Servico.cClassTrib);
    return no;
}

TXmlNode TNFSeW_DBSeller204::GerarValores()
{
    const TValores &v = NFSe->Servico.Valores;
    TXmlNode no = TNFSeW_ABRASFv2::GerarValores();
    const auto pisCofins = [&](const std::string &cst, TtpRetPisCofins retencao) {
        const TXmlNode seguinte = Filho(no, "OutrasRetencoes");
        no.InsertBefore(AddNode(tcStr, "#1", "CSTPisCofins", 2, 2, 1, cst), seguinte);
        no.InsertBefore(AddNode(tcStr, "#1", "TpRetPisCofins", 1, 1, 1, tpRetPisCofinsToStr(retencao)), seguinte);
    };
    if (v.CSTPis != cstPisVazio)
        pisCofins(CSTPisToStr(v.CSTPis), v.tpRetPisCofins);
    else if (v.tribFed.CST != cstVazio)
        pisCofins(CSTToStr(v.tribFed.CST), v.tribFed.tpRetPisCofins);
    no.AppendChild(AddNode(tcDe2, "#1", "vReceb", 1, 15, 0, v.ValorRecebido));
    return no;
}

TXmlNode TNFSeW_DBSeller204::GerarIntermediarioServico()
{
    const TXmlNode grupo = TNFSeW_ABRASFv2::GerarIntermediarioServico();
    if (!grupo)
        return {};
    const TDadosIntermediario &i = NFSe->Intermediario;
    const TEndereco &e = i.Endereco;
    const bool exterior = i.CodigoMunicipio == "9999999";
    TElementoXml no(*this, grupo);
    no.Texto("Cep", 8, 0, exterior ? e.CEP : SoNumeros(e.CEP));
    if (exterior) {
        no.Texto("NIF", 40, 0, i.Identificacao.Nif);
        no.Campo(tcInt, "cPais", 1, 4, 0, e.CodigoPais);
        no.Texto("cEndPost", 11, 0, e.CEP);
        no.Texto("xCidade", 60, 0, e.xMunicipio);
        no.Texto("xEstProvReg", 60, 0, e.UF);
    } else {
        no.Texto("xLgr", 255, 0, e.Endereco);
        no.Texto("nro", 60, 0, e.Numero);
        no.Texto("xCpl", 156, 0, e.Complemento);
        no.Texto("xBairro", 60, 0, e.Bairro);
    }
    no.Campo(tcStr, "fone", 6, 20, 0, i.Contato.Telefone);
    no.Texto("email", 80, 0, i.Contato.Email);
    return no;
}

TXmlNode TNFSeW_DBSeller204::GerarAtividadeEvento()
{
    const TEvento &evento = NFSe->Servico.Evento;
    if (EmBranco(evento.xNome) && EmBranco(evento.idAtvEvt))
        return {};
    TElementoXml no(*this, "Evento");
    if (EmBranco(evento.xNome))
        no.Texto("IdentificacaoEvento", 255, 1, evento.idAtvEvt);
    else
        no.Texto("DescricaoEvento", 255, 1, evento.xNome);
    return no;
}

TXmlNode TNFSeW_DBSeller204::GerarEnderecoExterior()
{
    const TEndereco &e = NFSe->Tomador.Endereco;
    TElementoXml no(*this, "EnderecoExterior");
    no.Campo(tcStr, "CodigoPais", 2, 2, 0, CodigoPaisToSiglaISO2(e.CodigoPais));
    no.Texto("cEndPost", 11, 0, e.CEP);
    no.Texto("xCidade", 60, 0, e.xMunicipio);
    no.Texto("xEstProvReg", 60, 0, e.UF);
    no.Texto("xLgr", 255, 0, e.Endereco);
    no.Texto("nro", 60, 0, e.Numero);
    no.Texto("xBairro", 60, 0, e.Bairro);
    return no;
}
