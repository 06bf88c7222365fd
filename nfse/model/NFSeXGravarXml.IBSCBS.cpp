#include "nfse/model/NFSeXGravarXml.h"

namespace {

// Adds the elements of one group. Every name passes through NomeIBSCBS.
class TGrupo {
public:
    TGrupo(TNFSeWClass &escritor, std::string_view nome) : W(escritor), No(W.CreateElement(W.NomeIBSCBS(nome))) {}

    void Campo(TTipoCampo tipo, std::string_view nome, int minimo, int maximo, int ocorrencias,
               const TValorCampo &valor)
    {
        No.AppendChild(W.AddNode(tipo, "#1", W.NomeIBSCBS(nome), minimo, maximo, ocorrencias, valor));
    }
    void Valor(std::string_view nome, double valor, int maximo = 15) { Campo(tcDe2, nome, 1, maximo, 1, valor); }
    void Grupo(TXmlNode no) { No.AppendChild(no); }

    // Number of a person at home or abroad.
    void Identificacao(const TDadosdaPessoa &pessoa)
    {
        if (!pessoa.CNPJCPF.empty())
            Grupo(W.GerarXMLCNPJCPF(pessoa.CNPJCPF));
        else if (!pessoa.NIF.empty())
            Campo(tcStr, "NIF", 1, 40, 1, pessoa.NIF);
        else
            Campo(tcStr, "cNaoNIF", 1, 1, 1, NaoNIFToStr(pessoa.cNaoNIF));
    }

    template <class T> void Rua(const T &ender)
    {
        Campo(tcStr, "xLgr", 1, 255, 1, ender.xLgr);
        Campo(tcStr, "nro", 1, 60, 1, ender.nro);
        Campo(tcStr, "xCpl", 1, 156, 0, ender.xCpl);
        Campo(tcStr, "xBairro", 1, 60, 1, ender.xBairro);
    }

    operator TXmlNode() const { return No; }

private:
    TNFSeWClass &W;
    TXmlNode No;
};

} // namespace

std::string TNFSeWClass::NomeIBSCBS(std::string_view nome) const
{
    if (nome == "IBSCBS")
        return TagIBSCBS;
    if (nome == "CST")
        return TagCST;
    if (nome == "CSTReg")
        return TagCSTReg;
    return std::string(nome);
}

bool TNFSeWClass::TemIBSCBS(const TIBSCBSDPS &IBSCBS)
{
    return !IBSCBS.dest.xNome.empty() || !IBSCBS.imovel.cCIB.empty() || !IBSCBS.imovel.ender.CEP.empty() ||
           !IBSCBS.imovel.ender.endExt.cEndPost.empty() || IBSCBS.valores.trib.gIBSCBS.CST != cstNenhum;
}

TXmlNode TNFSeWClass::GerarXMLIBSCBS(const TIBSCBSDPS &IBSCBS)
{
    TGrupo grupo(*this, "IBSCBS");
    grupo.Campo(tcStr, "finNFSe", 1, 1, NrOcorrfinNFSe, finNFSeToStr(IBSCBS.finNFSe));
    grupo.Campo(tcStr, "indFinal", 1, 1, NrOcorrindFinal, indFinalToStr(IBSCBS.indFinal));
    grupo.Campo(tcStr, "cIndOp", 6, 6, NrOcorrcIndOp, IBSCBS.cIndOp);
    grupo.Campo(tcStr, "tpOper", 1, 1, NrOcorrtpOper, tpOperGovNFSeToStr(IBSCBS.tpOper));
    if (IBSCBS.gRefNFSe.Count() > 0) {
        TGrupo referencias(*this, "gRefNFSe");
        for (const auto &item : IBSCBS.gRefNFSe)
            referencias.Campo(tcStr, "refNFSe", 50, 50, 1, item.refNFSe);
        VerificarOcorrencias("BB02", NomeIBSCBS("gRefNFSe"), IBSCBS.gRefNFSe.Count(), 99);
        grupo.Grupo(referencias);
    }
    grupo.Campo(tcStr, "tpEnteGov", 1, 1, 0, EnteGovParaTexto(IBSCBS.tpEnteGov));
    grupo.Campo(tcStr, "indDest", 1, 1, NrOcorrindDest, indDestToStr(IBSCBS.indDest));
    if (!IBSCBS.dest.xNome.empty() && GerarDest)
        grupo.Grupo(GerarXMLDestinatario(IBSCBS.dest));
    if (FGerarImovel)
        grupo.Grupo(GerarXMLImovel(IBSCBS.imovel));
    grupo.Grupo(GerarXMLValores(IBSCBS.valores));
    return grupo;
}

TXmlNode TNFSeWClass::GerarXMLCNPJCPF(std::string_view numero) { return AddNodeCNPJCPF("#1", "#1", numero); }

TXmlNode TNFSeWClass::GerarXMLDestinatario(const TDadosdaPessoa &dest)
{
    TGrupo grupo(*this, "dest");
    grupo.Identificacao(dest);
    grupo.Campo(tcStr, "xNome", 1, 300, 1, dest.xNome);
    grupo.Grupo(GerarXMLEndereco(dest.ender));
    grupo.Campo(tcStr, "fone", 6, 20, 0, dest.fone);
    grupo.Campo(tcStr, "email", 1, 80, 0, dest.email);
    return grupo;
}

TXmlNode TNFSeWClass::GerarXMLEndereco(const Tender &ender)
{
    if (ender.endNac.cMun == 0 && ender.endExt.cPais == 0)
        return {};
    TGrupo grupo(*this, "end");
    if (ender.endNac.cMun != 0) {
        TGrupo nacional(*this, "endNac");
        nacional.Campo(tcInt, "cMun", 7, 7, 1, ender.endNac.cMun);
        nacional.Campo(tcStr, "CEP", 8, 8, 1, ender.endNac.CEP);
        grupo.Grupo(nacional);
    } else {
        TGrupo exterior(*this, "endExt");
        exterior.Campo(tcStr, "cPais", 2, 2, 1, CodigoPaisToSiglaISO2(ender.endExt.cPais));
        exterior.Campo(tcStr, "cEndPost", 1, 11, 1, ender.endExt.cEndPost);
        exterior.Campo(tcStr, "xCidade", 1, 60, 1, ender.endExt.xCidade);
        exterior.Campo(tcStr, "xEstProvReg", 1, 60, 1, ender.endExt.xEstProvReg);
        grupo.Grupo(exterior);
    }
    grupo.Rua(ender);
    return grupo;
}

TXmlNode TNFSeWClass::GerarXMLImovel(const TDadosimovel &imovel)
{
    if (imovel.cCIB.empty() && imovel.ender.CEP.empty() && imovel.ender.endExt.cEndPost.empty())
        return {};
    TGrupo grupo(*this, "imovel");
    grupo.Campo(tcStr, "inscImobFisc", 1, 30, 0, imovel.inscImobFisc);
    if (!imovel.cCIB.empty())
        grupo.Campo(tcStr, "cCIB", 1, 8, 1, imovel.cCIB);
    else
        grupo.Grupo(GerarXMLEnderecoImovel(imovel.ender));
    return grupo;
}

TXmlNode TNFSeWClass::GerarXMLEnderecoImovel(const TenderImovel &ender)
{
    if (ender.CEP.empty() && ender.endExt.cEndPost.empty())
        return {};
    TGrupo grupo(*this, "end");
    if (!ender.CEP.empty())
        grupo.Campo(tcStr, "CEP", 8, 8, 1, ender.CEP);
    else
        grupo.Grupo(GerarXMLEnderecoExteriorImovel(ender.endExt));
    grupo.Rua(ender);
    return grupo;
}

TXmlNode TNFSeWClass::GerarXMLEnderecoExteriorImovel(const TendExt &endExt)
{
    TGrupo grupo(*this, "endExt");
    grupo.Campo(tcStr, "cEndPost", 1, 11, 1, endExt.cEndPost);
    grupo.Campo(tcStr, "xCidade", 1, 60, 1, endExt.xCidade);
    grupo.Campo(tcStr, "xEstProvReg", 1, 60, 1, endExt.xEstProvReg);
    return grupo;
}

TXmlNode TNFSeWClass::GerarXMLValores(const Tvalorestrib &valores)
{
    TGrupo grupo(*this, "valores");
    if (valores.gReeRepRes.documentos.Count() > 0 && GerargReeRepRes) {
        TGrupo reembolsos(*this, "gReeRepRes");
        for (const TXmlNode documento : GerarXMLDocumentos(valores.gReeRepRes.documentos))
            reembolsos.Grupo(documento);
        grupo.Grupo(reembolsos);
    }
    grupo.Grupo(GerarXMLTrib(valores.trib));
    return grupo;
}

std::vector<TXmlNode> TNFSeWClass::GerarXMLDocumentos(const TdocumentosCollection &documentos)
{
    std::vector<TXmlNode> lista;
    for (const TdocumentosCollectionItem &documento : documentos) {
        TGrupo grupo(*this, "documentos");
        if (!documento.dFeNacional.chaveDFe.empty())
            grupo.Grupo(GerarXMLdFeNacional(documento.dFeNacional));
        else if (documento.docFiscalOutro.cMunDocFiscal > 0)
            grupo.Grupo(GerarXMLdocFiscalOutro(documento.docFiscalOutro));
        else if (!documento.docOutro.nDoc.empty())
            grupo.Grupo(GerarXMLdocOutro(documento.docOutro));
        if (!documento.fornec.xNome.empty())
            grupo.Grupo(GerarXMLfornec(documento.fornec));
        grupo.Campo(FormatoDatasReeRepRes, "dtEmiDoc", 10, 20, 1, documento.dtEmiDoc);
        grupo.Campo(FormatoDatasReeRepRes, "dtCompDoc", 10, 20, 1, documento.dtCompDoc);
        grupo.Campo(tcStr, "tpReeRepRes", 2, 2, 1, tpReeRepResToStr(documento.tpReeRepRes));
        grupo.Campo(tcStr, "xTpReeRepRes", 0, 150, 0, documento.xTpReeRepRes);
        grupo.Valor("vlrReeRepRes", documento.vlrReeRepRes);
        lista.push_back(grupo);
    }
    VerificarOcorrencias("#1", NomeIBSCBS("documentos"), documentos.Count(), 1000);
    return lista;
}

TXmlNode TNFSeWClass::GerarXMLdFeNacional(const TdFeNacional &dFeNacional)
{
    TGrupo grupo(*this, "dFeNacional");
    grupo.Campo(tcStr, "tipoChaveDFe", 1, 1, 1, tipoChaveDFeToStr(dFeNacional.tipoChaveDFe));
    grupo.Campo(tcStr, "xTipoChaveDFe", 1, 255, 0, dFeNacional.xTipoChaveDFe);
    grupo.Campo(tcStr, "chaveDFe", 1, 50, 1, dFeNacional.chaveDFe);
    return grupo;
}

TXmlNode TNFSeWClass::GerarXMLdocFiscalOutro(const TdocFiscalOutro &docFiscalOutro)
{
    TGrupo grupo(*this, "docFiscalOutro");
    grupo.Campo(tcInt, "cMunDocFiscal", 7, 7, 1, docFiscalOutro.cMunDocFiscal);
    grupo.Campo(tcStr, "nDocFiscal", 1, 255, 1, docFiscalOutro.nDocFiscal);
    grupo.Campo(tcStr, "xDocFiscal", 1, 255, 1, docFiscalOutro.xDocFiscal);
    return grupo;
}

TXmlNode TNFSeWClass::GerarXMLdocOutro(const TdocOutro &docOutro)
{
    TGrupo grupo(*this, "docOutro");
    grupo.Campo(tcStr, "nDoc", 1, 255, 1, docOutro.nDoc);
    grupo.Campo(tcStr, "xDoc", 1, 255, 1, docOutro.xDoc);
    return grupo;
}

TXmlNode TNFSeWClass::GerarXMLfornec(const TDadosdaPessoa &fornec)
{
    TGrupo grupo(*this, "fornec");
    grupo.Identificacao(fornec);
    grupo.Campo(tcStr, "xNome", 1, 150, 1, fornec.xNome);
    return grupo;
}

TXmlNode TNFSeWClass::GerarXMLTrib(const Ttrib &trib)
{
    TGrupo grupo(*this, "trib");
    grupo.Grupo(GerarXMLgIBSCBS(trib.gIBSCBS));
    return grupo;
}

TXmlNode TNFSeWClass::GerarXMLgIBSCBS(const TgIBSCBS &gIBSCBS)
{
    TGrupo grupo(*this, "gIBSCBS");
    grupo.Campo(tcStr, "CST", 3, 3, NrOcorrCST, CSTIBSCBSParaTexto(gIBSCBS.CST));
    grupo.Campo(tcStr, "cClassTrib", 6, 6, 1, gIBSCBS.cClassTrib);
    grupo.Campo(tcStr, "cCredPres", 2, 2, NrOcorrcCredPres, CredPresParaTexto(gIBSCBS.cCredPres));
    grupo.Grupo(GerarXMLgTribRegular(gIBSCBS.gTribRegular));
    grupo.Grupo(GerarXMLgDif(gIBSCBS.gDif));
    return grupo;
}

TXmlNode TNFSeWClass::GerarXMLgTribRegular(const TgTribRegular &gTribRegular)
{
    if (gTribRegular.CSTReg == cstNenhum || gTribRegular.cClassTribReg.empty() || !GerarTribRegular)
        return {};
    TGrupo grupo(*this, "gTribRegular");
    grupo.Campo(tcStr, "CSTReg", 3, 3, NrOcorrCSTReg, CSTIBSCBSParaTexto(gTribRegular.CSTReg));
    grupo.Campo(tcStr, "cClassTribReg", 6, 6, 1, gTribRegular.cClassTribReg);
    return grupo;
}

TXmlNode TNFSeWClass::GerarXMLgDif(const TgDif &gDif)
{
    if ((gDif.pDifUF <= 0 && gDif.pDifMun <= 0 && gDif.pDifCBS <= 0) || !GerargDif)
        return {};
    TGrupo grupo(*this, "gDif");
    grupo.Valor("pDifUF", gDif.pDifUF, 5);
    grupo.Valor("pDifMun", gDif.pDifMun, 5);
    grupo.Valor("pDifCBS", gDif.pDifCBS, 5);
    return grupo;
}

TXmlNode TNFSeWClass::GerarXMLIBSCBSNFSe(const TIBSCBSNfse &IBSCBS)
{
    TGrupo grupo(*this, "IBSCBS");
    grupo.Campo(tcInt, "cLocalidadeIncid", 7, 7, 1, IBSCBS.cLocalidadeIncid);
    grupo.Campo(tcStr, "xLocalidadeIncid", 1, 150, 1, IBSCBS.xLocalidadeIncid);
    grupo.Campo(tcDe2, "pRedutor", 1, 15, 0, IBSCBS.pRedutor);

    TGrupo valores(*this, "valores");
    valores.Valor("vBC", IBSCBS.valores.vBC);
    TGrupo uf(*this, "uf");
    uf.Valor("pIBSUF", IBSCBS.valores.uf.pIBSUF);
    uf.Valor("pRedAliqUF", IBSCBS.valores.uf.pRedAliqUF);
    uf.Valor("pAliqEfetUF", IBSCBS.valores.uf.pAliqEfetUF);
    valores.Grupo(uf);
    TGrupo mun(*this, "mun");
    mun.Valor("pIBSMun", IBSCBS.valores.mun.pIBSMun);
    mun.Valor("pRedAliqMun", IBSCBS.valores.mun.pRedAliqMun);
    mun.Valor("pAliqEfetMun", IBSCBS.valores.mun.pAliqEfetMun);
    valores.Grupo(mun);
    TGrupo fed(*this, "fed");
    fed.Valor("pCBS", IBSCBS.valores.fed.pCBS);
    fed.Valor("pRedAliqCBS", IBSCBS.valores.fed.pRedAliqCBS);
    fed.Valor("pAliqEfetCBS", IBSCBS.valores.fed.pAliqEfetCBS);
    valores.Grupo(fed);
    grupo.Grupo(valores);

    const TtotCIBS &totais = IBSCBS.totCIBS;
    TGrupo totCIBS(*this, "totCIBS");
    totCIBS.Valor("vTotNF", totais.vTotNF);
    TGrupo gIBS(*this, "gIBS");
    gIBS.Valor("vIBSTot", totais.gIBS.vIBSTot);
    if (totais.gIBS.gIBSCredPres.pCredPresIBS != 0 || totais.gIBS.gIBSCredPres.vCredPresIBS != 0) {
        TGrupo credito(*this, "gIBSCredPres");
        credito.Valor("pCredPresIBS", totais.gIBS.gIBSCredPres.pCredPresIBS);
        credito.Valor("vCredPresIBS", totais.gIBS.gIBSCredPres.vCredPresIBS);
        gIBS.Grupo(credito);
    }
    TGrupo gIBSUFTot(*this, "gIBSUFTot");
    gIBSUFTot.Valor("vDifUF", totais.gIBS.gIBSUFTot.vDifUF);
    gIBSUFTot.Valor("vIBSUF", totais.gIBS.gIBSUFTot.vIBSUF);
    gIBS.Grupo(gIBSUFTot);
    TGrupo gIBSMunTot(*this, "gIBSMunTot");
    gIBSMunTot.Valor("vDifMun", totais.gIBS.gIBSMunTot.vDifMun);
    gIBSMunTot.Valor("vIBSMun", totais.gIBS.gIBSMunTot.vIBSMun);
    gIBS.Grupo(gIBSMunTot);
    totCIBS.Grupo(gIBS);
    TGrupo gCBS(*this, "gCBS");
    if (totais.gCBS.gCBSCredPres.pCredPresCBS != 0 || totais.gCBS.gCBSCredPres.vCredPresCBS != 0) {
        TGrupo credito(*this, "gCBSCredPres");
        credito.Valor("pCredPresCBS", totais.gCBS.gCBSCredPres.pCredPresCBS);
        credito.Valor("vCredPresCBS", totais.gCBS.gCBSCredPres.vCredPresCBS);
        gCBS.Grupo(credito);
    }
    gCBS.Valor("vDifCBS", totais.gCBS.vDifCBS);
    gCBS.Valor("vCBS", totais.gCBS.vCBS);
    totCIBS.Grupo(gCBS);
    grupo.Grupo(totCIBS);
    return grupo;
}
