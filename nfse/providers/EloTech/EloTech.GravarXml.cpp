#include "nfse/providers/EloTech/EloTech.h"

#include "dfe/DFeTexto.h"
#include "dfe/ValorProvisorio.h"
#include "nfse/model/ElementoXml.h"

void TNFSeW_Elotech203::Configuracao()
{
    TNFSeW_ABRASFv2::Configuracao();
    FormatoAliq = tcDe4;
    FormItemLServico = filsNaoSeAplica;
    NrOcorrOptanteSimplesNacional = NrOcorrItemListaServico = NrOcorrCodigoCNAE = NrOcorrCodTribMun_1 = -1;
    NrOcorrCodigoMunic_1 = NrOcorrCodigoPaisServico = NrOcorrRespRetencao = -1;
    NrOcorrCodigoNBS = -1; // stands further on
    NrOcorrCodigoMunic_2 = 1;
    NrOcorrCidadeNome = NrOcorrInscEstTomador_2 = NrOcorrValTotTrib = 0;
    NrOcorrAliquotaPis = NrOcorrRetidoPis = NrOcorrAliquotaCofins = NrOcorrRetidoCofins = 0;
    NrOcorrAliquotaInss = NrOcorrRetidoInss = NrOcorrAliquotaIr = NrOcorrRetidoIr = 0;
    NrOcorrAliquotaCsll = NrOcorrRetidoCsll = NrOcorrAliquotaCpp = NrOcorrRetidoCpp = NrOcorrValorCpp = 0;
    GerarIDDeclaracao = GerargReeRepRes = false;
    GerarIBSCBSNaDeclaracao = true;
    TagCST = "Cst";
    TagCSTReg = "CstReg";
}

TXmlNode TNFSeW_Elotech203::GerarServico()
{
    TXmlNode no = TNFSeW_ABRASFv2::GerarServico();
    no.InsertBefore(AddNode(tcStr, "#32", "CodigoNbs", 1, 9, 0, NFSe->Servico.CodigoNBS), Filho(no, "CodigoMunicipio"));
    no.AppendChild(GerarXMLIBSCBSNFSe(NFSe->infNFSe.IBSCBS));
    return no;
}

TXmlNode TNFSeW_Elotech203::GerarValores()
{
    const TValores &v = NFSe->Servico.Valores;
    TXmlNode no = TNFSeW_ABRASFv2::GerarValores();
    const TXmlNode ultimaRetencao = Filho(no, {"OutrasRetencoes", "ValorCpp", "RetidoCpp"});
    no.InsertAfter(AddNode(tcStr, "#1", "RetidoOutrasRetencoes", 1, 1, 1,
                           FpAOwner->SimNaoToStr(v.OutrasRetencoes > 0 ? snSim : snNao)),
                   ultimaRetencao);
    no.AppendChild(AddNode(tcStr, "#1", "CSTPisCofins", 2, 2, 0, CSTToStr(v.tribFed.CST)));
    return no;
}

TXmlNode TNFSeW_Elotech203::GerarEnderecoTomador()
{
    NrOcorrCodigoPaisTomador = NFSe->Servico.ExigibilidadeISS == exiExportacao ? 1 : 0;
    return TNFSeW_ABRASFv2::GerarEnderecoTomador();
}

// ---------------------------------------------------------------- items

TXmlNode TNFSeW_Elotech203::GerarListaItensServico()
{
    TElementoXml no(*this, "ListaItensServico");
    for (const TXmlNode item : GerarItensServico())
        no.Grupo(item);
    return no;
}

std::vector<TXmlNode> TNFSeW_Elotech203::GerarItensServico()
{
    std::vector<TXmlNode> itens;
    for (const TItemServicoCollectionItem &item : NFSe->Servico.ItemServico) {
        TElementoXml no(*this, "ItemServico");
        no.Texto("ItemListaServico", 6, 1, FormatarItemServico(item.ItemListaServico, FormItemLServico));
        no.Texto("CodigoCnae", 7, 0, item.CodigoCnae);
        no.Texto("Descricao", 4000, 0, TrocarQuebras(item.Descricao));
        no.Texto("Tributavel", 1, 0, FpAOwner->SimNaoToStr(item.Tributavel));
        no.Campo(tcDe5, "Quantidade", 1, 17, 1, item.Quantidade);
        no.Campo(tcDe5, "ValorUnitario", 1, 17, 1, item.ValorUnitario);
        no.Campo(tcDe2, "ValorDesconto", 1, 17, 1, item.DescontoIncondicionado);
        no.Campo(tcDe2, "ValorLiquido", 1, 17, 1, item.ValorTotal);
        no.Grupo(GerarDadosDeducao(item.DadosDeducao));
        itens.push_back(no);
    }
    VerificarOcorrencias("#54", "ItemServico", itens.size(), 10);
    return itens;
}

TXmlNode TNFSeW_Elotech203::GerarDadosDeducao(const TDadosDeducao &d)
{
    if (d.TipoDeducao == tdNenhum)
        return {};
    TElementoXml no(*this, "DadosDeducao");
    no.Texto("TipoDeducao", 1, 1, FpAOwner->TipoDeducaoToStr(d.TipoDeducao));
    if (const std::string documento = SoLetrasENumeros(d.CpfCnpj, true); documento.size() > 11)
        no.Campo(tcStr, "Cnpj", 14, 14, 1, documento, "CNPJ(MF)");
    else
        no.Campo(tcStr, "Cpf", 11, 11, 1, documento, "CPF");
    no.Texto("NumeroNotaFiscalReferencia", 15, 0, d.NumeroNotaFiscalReferencia);
    no.Valor("ValorTotalNotaFiscal", 1, d.ValorTotalNotaFiscal);
    no.Valor("PercentualADeduzir", 0, d.PercentualADeduzir);
    no.Valor("ValorADeduzir", 0, d.ValorADeduzir);
    return no;
}

// ---------------------------------------------------------------- IBS and CBS

// Only the declared group has another name; the one inside the service keeps the usual.
TXmlNode TNFSeW_Elotech203::GerarXMLIBSCBS(const TIBSCBSDPS &IBSCBS)
{
    const TValorProvisorio<std::string> nome(TagIBSCBS, "InfIbsCbs");
    return TNFSeW_ABRASFv2::GerarXMLIBSCBS(IBSCBS);
}

TXmlNode TNFSeW_Elotech203::GerarXMLDestinatario(const TDadosdaPessoa &dest)
{
    TElementoXml no(*this, "dest");
    if (!dest.CNPJCPF.empty())
        no.Grupo(GerarCPFCNPJ(dest.CNPJCPF));
    if (dest.NIF.empty())
        no.Texto("cNaoNif", 1, 1, NaoNIFToStr(dest.cNaoNIF));
    else
        no.Texto("NIF", 40, 1, dest.NIF);
    no.Texto("XNome", 300, 1, dest.xNome);
    no.Campo(tcStr, "fone", 6, 20, 0, dest.fone);
    no.Texto("email", 80, 0, dest.email);
    no.Texto("end", 125, 0, dest.ender.xLgr);
    return no;
}
