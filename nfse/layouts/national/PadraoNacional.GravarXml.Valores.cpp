// Values, deductions and the municipal tax. Federal taxes and tax totals are those of the base.

#include "nfse/layouts/national/PadraoNacional.GravarXml.h"

TXmlNode TNFSeW_PadraoNacional::GerarXMLValoresDPS()
{
    TXmlNode no = CreateElement("valores");
    no.AppendChild(GerarXMLValoresServico());
    no.AppendChild(GerarXMLDescontos());
    no.AppendChild(GerarXMLDeducaoReducao());
    no.AppendChild(GerarXMLTributos());
    return no;
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLValoresServico()
{
    const TValores &valores = NFSe->Servico.Valores;
    TXmlNode no = CreateElement("vServPrest");
    no.AppendChild(AddNode(tcDe2, "#1", "vReceb", 1, 15, 0, valores.ValorRecebido));
    no.AppendChild(AddNode(tcDe2, "#1", "vServ", 1, 15, 1, valores.ValorServicos));
    return no;
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLDescontos()
{
    const TValores &valores = NFSe->Servico.Valores;
    if (valores.DescontoIncondicionado <= 0 && valores.DescontoCondicionado <= 0)
        return {};
    TXmlNode no = CreateElement("vDescCondIncond");
    no.AppendChild(AddNode(tcDe2, "#1", "vDescIncond", 1, 15, 0, valores.DescontoIncondicionado));
    no.AppendChild(AddNode(tcDe2, "#1", "vDescCond", 1, 15, 0, valores.DescontoCondicionado));
    return no;
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLDeducaoReducao()
{
    const TValores &valores = NFSe->Servico.Valores;
    TXmlNode escolha;
    if (valores.AliquotaDeducoes > 0)
        escolha = AddNode(tcDe2, "#1", "pDR", 1, 5, 1, valores.AliquotaDeducoes);
    else if (valores.ValorDeducoes > 0)
        escolha = AddNode(tcDe2, "#1", "vDR", 1, 15, 1, valores.ValorDeducoes);
    else if (valores.DocDeducao.Count() > 0)
        escolha = GerarXMLDocumentosDeducao();
    else
        return {};
    TXmlNode no = CreateElement("vDedRed");
    no.AppendChild(escolha);
    return no;
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLDocumentosDeducao()
{
    TXmlNode no = CreateElement("documentos");
    for (const TXmlNode documento : GerarListaDocDeducao())
        no.AppendChild(documento);
    return no;
}

std::vector<TXmlNode> TNFSeW_PadraoNacional::GerarListaDocDeducao()
{
    const TDocDeducaoCollection &documentos = NFSe->Servico.Valores.DocDeducao;
    std::vector<TXmlNode> lista;
    lista.reserve(documentos.Count());
    for (int i = 0; i < static_cast<int>(documentos.Count()); ++i) {
        const TDocDeducaoCollectionItem &item = DocumentoDeducao(i);
        TXmlNode no = CreateElement("docDedRed");
        if (!item.chNFSe.empty())
            no.AppendChild(AddNode(tcStr, "#1", "chNFSe", 50, 50, 1, item.chNFSe));
        else if (!item.chNFe.empty())
            no.AppendChild(AddNode(tcStr, "#1", "chNFe", 44, 44, 1, item.chNFe));
        else if (!item.NFSeMun.cMunNFSeMun.empty())
            no.AppendChild(GerarXMLNFSeMunicipal(i));
        else if (!item.NFNFS.nNFS.empty())
            no.AppendChild(GerarXMLNFNFS(i));
        else if (!item.nDocFisc.empty())
            no.AppendChild(AddNode(tcStr, "#1", "nDocFisc", 1, 255, 1, item.nDocFisc));
        else
            no.AppendChild(AddNode(tcStr, "#1", "nDoc", 1, 255, 0, item.nDoc));
        no.AppendChild(AddNode(tcStr, "#1", "tpDedRed", 1, 2, 1, FpAOwner->tpDedRedToStr(item.tpDedRed)));
        no.AppendChild(AddNode(tcStr, "#1", "xDescOutDed", 1, 150, 0, item.xDescOutDed));
        no.AppendChild(AddNode(tcDat, "#1", "dtEmiDoc", 10, 10, 1, item.dtEmiDoc));
        no.AppendChild(AddNode(tcDe2, "#1", "vDedutivelRedutivel", 1, 15, 1, item.vDedutivelRedutivel));
        no.AppendChild(AddNode(tcDe2, "#1", "vDeducaoReducao", 1, 15, 1, item.vDeducaoReducao));
        no.AppendChild(GerarXMLFornecedorDocDeducao(i));
        lista.push_back(no);
    }
    VerificarOcorrencias("#1", "docDedRed", documentos.Count(), 1000);
    return lista;
}

const TDocDeducaoCollectionItem &TNFSeW_PadraoNacional::DocumentoDeducao(int Index) const
{
    const TDocDeducaoCollection &documentos = NFSe->Servico.Valores.DocDeducao;
    return documentos.Items[static_cast<std::size_t>(Index)];
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLNFSeMunicipal(int Index)
{
    const TNFSeMun &nota = DocumentoDeducao(Index).NFSeMun;
    TXmlNode no = CreateElement("NFSeMun");
    no.AppendChild(AddNode(tcStr, "#1", "cMunNFSeMun", 7, 7, 1, nota.cMunNFSeMun));
    no.AppendChild(AddNode(tcStr, "#1", "nNFSeMun", 15, 15, 1, nota.nNFSeMun));
    no.AppendChild(AddNode(tcStr, "#1", "cVerifNFSeMun", 1, 9, 1, nota.cVerifNFSeMun));
    return no;
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLNFNFS(int Index)
{
    const TNFNFS &nota = DocumentoDeducao(Index).NFNFS;
    TXmlNode no = CreateElement("NFNFS");
    no.AppendChild(AddNode(tcStr, "#1", "nNFS", 7, 7, 1, nota.nNFS));
    no.AppendChild(AddNode(tcStr, "#1", "modNFS", 15, 15, 1, nota.modNFS));
    no.AppendChild(AddNode(tcStr, "#1", "serieNFS", 1, 15, 1, nota.serieNFS));
    return no;
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLFornecedorDocDeducao(int Index)
{
    const TInfoPessoa &fornecedor = DocumentoDeducao(Index).fornec;
    if (fornecedor.RazaoSocial.empty())
        return {};
    TXmlNode no = CreateElement("fornec");
    GerarIdentificacao(no, fornecedor.Identificacao);
    no.AppendChild(AddNode(tcStr, "#1", "xNome", 1, 300, 1, fornecedor.RazaoSocial));
    no.AppendChild(GerarXMLEnderecoFornecedor(Index));
    GerarContato(no, fornecedor.Contato);
    return no;
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLEnderecoFornecedor(int Index)
{
    const TEndereco &endereco = DocumentoDeducao(Index).fornec.Endereco;
    if (!TemEndereco(endereco))
        return {};
    return GerarEndereco(endereco, TemMunicipio(endereco) ? GerarXMLEnderecoNacionalFornecedor(Index)
                                                          : GerarXMLEnderecoExteriorFornecedor(Index));
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLEnderecoNacionalFornecedor(int Index)
{
    return GerarEnderecoNacional(DocumentoDeducao(Index).fornec.Endereco);
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLEnderecoExteriorFornecedor(int Index)
{
    return GerarEnderecoExterior(DocumentoDeducao(Index).fornec.Endereco, true);
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLTributos()
{
    TXmlNode no = CreateElement("trib");
    no.AppendChild(GerarXMLTributacaoMunicipal());
    if (NFSe->OptanteSN != osnOptanteMEI)
        no.AppendChild(GerarXMLTributacaoFederal());
    no.AppendChild(GerarXMLTotalTributos());
    return no;
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLTributacaoMunicipal()
{
    const TtribMun &tribMun = NFSe->Servico.Valores.tribMun;
    TXmlNode no = CreateElement("tribMun");
    no.AppendChild(AddNode(tcStr, "#1", "tribISSQN", 1, 1, 1, tribISSQNToStr(tribMun.tribISSQN)));
    if (tribMun.cPaisResult > 0)
        no.AppendChild(AddNode(tcStr, "#1", "cPaisResult", 2, 2, 0, CodigoPaisToSiglaISO2(tribMun.cPaisResult)));
    if (tribMun.tribISSQN == tiImunidade)
        no.AppendChild(AddNode(tcStr, "#1", "tpImunidade", 1, 1, 0, tpImunidadeToStr(tribMun.tpImunidade)));
    no.AppendChild(GerarXMLExigibilidadeSuspensa());
    no.AppendChild(GerarXMLBeneficioMunicipal());
    no.AppendChild(AddNode(tcStr, "#1", "tpRetISSQN", 2, 2, 1, tpRetISSQNToStr(tribMun.tpRetISSQN)));
    no.AppendChild(AddNode(tcDe2, "#1", "pAliq", 1, 3, NrOcorrpAliq, tribMun.pAliq));
    return no;
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLExigibilidadeSuspensa()
{
    const TtribMun &tribMun = NFSe->Servico.Valores.tribMun;
    if (tribMun.nProcesso.empty())
        return {};
    TXmlNode no = CreateElement("exigSusp");
    no.AppendChild(AddNode(tcStr, "#1", "tpSusp", 1, 1, 1, tpSuspToStr(tribMun.tpSusp)));
    no.AppendChild(AddNode(tcStr, "#1", "nProcesso", 30, 30, 1, tribMun.nProcesso));
    return no;
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLBeneficioMunicipal()
{
    const TtribMun &tribMun = NFSe->Servico.Valores.tribMun;
    if (tribMun.nBM.empty())
        return {};
    TXmlNode no = CreateElement("BM");
    no.AppendChild(AddNode(tcStr, "#1", "nBM", 14, 14, 1, tribMun.nBM));
    if (tribMun.vRedBCBM > 0)
        no.AppendChild(AddNode(tcDe2, "#1", "vRedBCBM", 1, 15, 1, tribMun.vRedBCBM));
    else
        no.AppendChild(AddNode(tcDe2, "#1", "pRedBCBM", 1, 5, 0, tribMun.pRedBCBM));
    return no;
}
