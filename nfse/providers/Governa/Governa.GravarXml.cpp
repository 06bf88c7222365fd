#include "nfse/providers/Governa/Governa.h"
#include "nfse/model/ElementoXml.h"

bool TNFSeW_Governa::GerarXml()
{
    Opcoes.DecimalChar = ",";
    TXmlNode rps = CreateElement("tcRps", FpAOwner->ConfigMsgDados.XmlRps.xmlns);
    Document.SetRoot(rps);
    rps.AppendChild(GerarInfRps());
    return true;
}

TXmlNode TNFSeW_Governa::GerarInfRps()
{
    const TDadosTomador &tomador = NFSe->Tomador;
    const TEndereco &endereco = tomador.Endereco;
    const TDadosServico &servico = NFSe->Servico;
    const std::string regime = RegRecToStr(NFSe->RegRec);

    TElementoXml no(*this, "tcInfRps");
    no.Texto("tsNumRps", 10, 1, NFSe->IdentificacaoRps.Numero, "Numero do RPS");
    no.Texto("tsCodVer", 10, 1, NFSe->CodigoVerificacao);
    no.Texto("tsVrsImp", 1, 1, FpAOwner->ConfigGeral.Params.ValorParametro("VersaoImpressao"));
    no.Campo(tcStr, "tsNumDocTmd", 11, 14, 1, tomador.IdentificacaoTomador.CpfCnpj);
    no.Texto("tsInsEstTmd", 20, 1, tomador.IdentificacaoTomador.InscricaoEstadual);
    no.Texto("tsTlfTmd", 11, 1, tomador.Contato.Telefone);
    no.Texto("tsInsMunTmd", 20, 1, tomador.IdentificacaoTomador.InscricaoMunicipal);
    no.Campo(tcStr, "tsNomTmd", 5, 100, 1, tomador.RazaoSocial);
    no.Campo(tcStr, "tsDesEndTmd", 5, 100, 1, endereco.Endereco);
    no.Texto("tsNomBaiTmd", 60, 1, endereco.Bairro);
    no.Texto("tsNomCidTmd", 60, 1, endereco.xMunicipio);
    no.Campo(tcStr, "tsCodEstTmd", 2, 2, 1, endereco.UF);
    no.Campo(tcStr, "tsCEPTmd", 8, 8, 1, endereco.CEP);
    no.Texto("tsEmlTmd", 50, 1, tomador.Contato.Email);
    no.Campo(tcStr, "tsCodAti", 4, 10, 1, servico.CodigoTributacaoMunicipio);
    no.Valor("tsPerAlq", 1, servico.Valores.Aliquota);
    if (regime.empty()) {
        no.Texto("tsFrmTrb", 2, 1, "11");
        no.Texto("tsTipRec", 1, 1, NFSe->TipoRecolhimento);
    } else {
        const std::string mes = DataParaTexto(NFSe->Competencia, "mm"), ano = DataParaTexto(NFSe->Competencia, "yyyy");
        no.Texto("tsRegRec", 2, 1, regime);
        no.Texto("tsFrmRec", 2, 1, FrmRecToStr(NFSe->FrmRec));
        if (VersaoNFSe == ve101) {
            no.Texto("tsMesCmp", 4, 1, mes);
            no.Texto("tsAnoCmp", 4, 1, ano);
            no.Campo(tcDatCFe, "tsDatEmsRps", 8, 8, 1, NFSe->DataEmissao);
        } else if (VersaoNFSe == ve100) {
            no.Campo(tcDatCFe, "tsDatEmsRps", 8, 8, 1, NFSe->DataEmissao);
            no.Texto("tsAnoCpt", 4, 1, ano);
            no.Texto("tsMesCpt", 4, 1, mes);
        }
    }
    for (const auto &[nome, campo] : governa::Valores)
        no.Campo(tcDe2, nome, 1, 16, 1, servico.Valores.*campo);
    if (!regime.empty()) {
        no.Campo(tcStr, "tsEstServ", 2, 2, 1, servico.UFPrestacao.empty() ? endereco.UF : servico.UFPrestacao);
        no.Texto("tsMunSvc", 7, 1,
                 servico.CodigoMunicipio.empty() ? endereco.CodigoMunicipio : servico.CodigoMunicipio);
        no.Texto("tsDesOtrRtn", 1000, 1, servico.Valores.DescricaoOutrasRetencoes);
    }
    no.Texto("tsObs", 1000, 1, NFSe->OutrasInformacoes);
    no.Grupo(GerarItensRps());
    return no;
}

TXmlNode TNFSeW_Governa::GerarItensRps()
{
    TElementoXml itens(*this, "tcItensRps");
    int posicao = 0;
    for (const TItemServicoCollectionItem &item : NFSe->Servico.ItemServico) {
        // The layout has no quantity, and the invoice is the sum of these values.
        const double valor = item.ValorUnitario * (item.Quantidade > 0 ? item.Quantidade : 1);
        TElementoXml no(*this, "tcItemRps");
        no.Campo(tcInt, "tsSeqItem", 1, 2, 1, ++posicao);
        no.Texto("tsDesSvc", 100, 1, item.Descricao);
        no.Campo(tcDe2, "tsVlrUnt", 1, 16, 1, valor);
        itens.Grupo(no);
    }
    VerificarOcorrencias("#54", "tcItemRps", NFSe->Servico.ItemServico.Count(), 20);
    return itens;
}
