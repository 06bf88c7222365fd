#include "nfse/model/NFSeXLerXml.h"

#include "nfse/model/NFSeXTabelas.h"

namespace {

// Reads the elements of one group. Every name passes through NomeIBSCBS.
class TGrupo {
public:
    TGrupo(const TNFSeRClass &leitor, TXmlNode no) : R(leitor), No(no) {}

    TXmlNode Elemento(std::string_view nome) const { return Filho(No, R.NomeIBSCBS(nome)); }
    TGrupo Grupo(std::string_view nome) const { return {R, Elemento(nome)}; }

    std::string Texto(std::string_view nome) const { return R.ObterConteudo(Elemento(nome), tcStr); }
    void Ler(std::string_view nome, std::string &campo) const { campo = Texto(nome); }
    void Ler(std::string_view nome, int &campo) const { campo = R.ObterConteudo(Elemento(nome), tcInt); }
    void Ler(std::string_view nome, double &campo) const { campo = R.ObterConteudo(Elemento(nome), tcDe2); }
    void Ler(std::string_view nome, TDataHora &campo) const { campo = R.ObterConteudo(Elemento(nome), tcDat); }
    // An issued invoice must be read whatever codes it holds.
    template <class T> void Ler(std::string_view nome, T &campo, T (*converter)(bool &, std::string_view)) const
    {
        bool ok = false;
        const T valor = converter(ok, Texto(nome));
        if (ok)
            campo = valor;
    }

    void Identificacao(TDadosdaPessoa &pessoa) const
    {
        pessoa.CNPJCPF = R.ObterCNPJCPF(No);
        Ler("NIF", pessoa.NIF);
        Ler("cNaoNIF", pessoa.cNaoNIF, StrToNaoNIF);
        Ler("xNome", pessoa.xNome);
    }

    template <class T> void Rua(T &ender) const
    {
        Ler("xLgr", ender.xLgr);
        Ler("nro", ender.nro);
        Ler("xCpl", ender.xCpl);
        Ler("xBairro", ender.xBairro);
    }

private:
    const TNFSeRClass &R;
    TXmlNode No;
};

} // namespace

std::string TNFSeRClass::NomeIBSCBS(std::string_view nome) const
{
    if (nome == "IBSCBS")
        return TagIBSCBS;
    if (nome == "CST")
        return TagCST;
    if (nome == "CSTReg")
        return TagCSTReg;
    return std::string(nome);
}

void TNFSeRClass::LerXMLIBSCBSDPS(TXmlNode no, TIBSCBSDPS &IBSCBS)
{
    if (!no)
        return;
    const TGrupo grupo(*this, no);
    grupo.Ler("finNFSe", IBSCBS.finNFSe, StrTofinNFSe);
    grupo.Ler("indFinal", IBSCBS.indFinal, StrToindFinal);
    grupo.Ler("cIndOp", IBSCBS.cIndOp);
    grupo.Ler("tpOper", IBSCBS.tpOper, StrTotpOperGovNFSe);
    IBSCBS.gRefNFSe.Clear();
    for (const TXmlNode referencia : Filhos(grupo.Elemento("gRefNFSe"), NomeIBSCBS("refNFSe")))
        IBSCBS.gRefNFSe.New().refNFSe = ObterConteudo(referencia, tcStr);
    grupo.Ler("tpEnteGov", IBSCBS.tpEnteGov, TextoParaEnteGov);
    grupo.Ler("indDest", IBSCBS.indDest, StrToindDest);
    LerXMLDestinatario(grupo.Elemento("dest"), IBSCBS.dest);
    LerXMLImovel(grupo.Elemento("imovel"), IBSCBS.imovel);
    LerXMLValores(grupo.Elemento("valores"), IBSCBS.valores);
}

void TNFSeRClass::LerXMLDestinatario(TXmlNode no, TDadosdaPessoa &dest)
{
    if (!no)
        return;
    const TGrupo grupo(*this, no);
    grupo.Identificacao(dest);
    LerXMLEnderecoDestinatario(grupo.Elemento("end"), dest.ender);
    grupo.Ler("fone", dest.fone);
    grupo.Ler("email", dest.email);
}

void TNFSeRClass::LerXMLEnderecoDestinatario(TXmlNode no, Tender &ender)
{
    if (!no)
        return;
    const TGrupo grupo(*this, no);
    const TGrupo nacional = grupo.Grupo("endNac");
    nacional.Ler("cMun", ender.endNac.cMun);
    nacional.Ler("CEP", ender.endNac.CEP);
    const TGrupo exterior = grupo.Grupo("endExt");
    ender.endExt.cPais = SiglaISO2ToCodigoPais(exterior.Texto("cPais"));
    exterior.Ler("cEndPost", ender.endExt.cEndPost);
    exterior.Ler("xCidade", ender.endExt.xCidade);
    exterior.Ler("xEstProvReg", ender.endExt.xEstProvReg);
    grupo.Rua(ender);
    ender.DescricaoMunicipio = ObterNomeMunicipioUF(ender.endNac.cMun, ender.UF);
}

void TNFSeRClass::LerXMLImovel(TXmlNode no, TDadosimovel &imovel)
{
    if (!no)
        return;
    const TGrupo grupo(*this, no);
    grupo.Ler("inscImobFisc", imovel.inscImobFisc);
    grupo.Ler("cCIB", imovel.cCIB);
    LerXMLEnderecoImovel(grupo.Elemento("end"), imovel.ender);
}

void TNFSeRClass::LerXMLEnderecoImovel(TXmlNode no, TenderImovel &ender)
{
    if (!no)
        return;
    const TGrupo grupo(*this, no);
    grupo.Ler("CEP", ender.CEP);
    const TGrupo exterior = grupo.Grupo("endExt");
    exterior.Ler("cEndPost", ender.endExt.cEndPost);
    exterior.Ler("xCidade", ender.endExt.xCidade);
    exterior.Ler("xEstProvReg", ender.endExt.xEstProvReg);
    grupo.Rua(ender);
}

void TNFSeRClass::LerXMLValores(TXmlNode no, Tvalorestrib &valores)
{
    if (!no)
        return;
    const TGrupo grupo(*this, no);
    LerXMLDocumentos(grupo.Elemento("gReeRepRes"), valores.gReeRepRes.documentos);
    LerXMLTrib(grupo.Elemento("trib"), valores.trib);
}

void TNFSeRClass::LerXMLDocumentos(TXmlNode no, TdocumentosCollection &documentos)
{
    documentos.Clear();
    for (const TXmlNode item : Filhos(no, NomeIBSCBS("documentos"))) {
        TdocumentosCollectionItem &documento = documentos.New();
        const TGrupo grupo(*this, item);
        LerXMLdFeNacional(grupo.Elemento("dFeNacional"), documento.dFeNacional);
        LerXMLdocFiscalOutro(grupo.Elemento("docFiscalOutro"), documento.docFiscalOutro);
        LerXMLdocOutro(grupo.Elemento("docOutro"), documento.docOutro);
        LerXMLfornec(grupo.Elemento("fornec"), documento.fornec);
        grupo.Ler("dtEmiDoc", documento.dtEmiDoc);
        grupo.Ler("dtCompDoc", documento.dtCompDoc);
        grupo.Ler("tpReeRepRes", documento.tpReeRepRes, StrTotpReeRepRes);
        grupo.Ler("xTpReeRepRes", documento.xTpReeRepRes);
        grupo.Ler("vlrReeRepRes", documento.vlrReeRepRes);
    }
}

void TNFSeRClass::LerXMLdFeNacional(TXmlNode no, TdFeNacional &dFeNacional)
{
    if (!no)
        return;
    const TGrupo grupo(*this, no);
    grupo.Ler("tipoChaveDFe", dFeNacional.tipoChaveDFe, StrTotipoChaveDFe);
    grupo.Ler("xTipoChaveDFe", dFeNacional.xTipoChaveDFe);
    grupo.Ler("chaveDFe", dFeNacional.chaveDFe);
}

void TNFSeRClass::LerXMLdocFiscalOutro(TXmlNode no, TdocFiscalOutro &docFiscalOutro)
{
    if (!no)
        return;
    const TGrupo grupo(*this, no);
    grupo.Ler("cMunDocFiscal", docFiscalOutro.cMunDocFiscal);
    grupo.Ler("nDocFiscal", docFiscalOutro.nDocFiscal);
    grupo.Ler("xDocFiscal", docFiscalOutro.xDocFiscal);
}

void TNFSeRClass::LerXMLdocOutro(TXmlNode no, TdocOutro &docOutro)
{
    if (!no)
        return;
    const TGrupo grupo(*this, no);
    grupo.Ler("nDoc", docOutro.nDoc);
    grupo.Ler("xDoc", docOutro.xDoc);
}

void TNFSeRClass::LerXMLfornec(TXmlNode no, TDadosdaPessoa &fornec)
{
    if (no)
        TGrupo(*this, no).Identificacao(fornec);
}

void TNFSeRClass::LerXMLTrib(TXmlNode no, Ttrib &trib)
{
    LerXMLgIBSCBS(Filho(no, NomeIBSCBS("gIBSCBS")), trib.gIBSCBS);
}

void TNFSeRClass::LerXMLgIBSCBS(TXmlNode no, TgIBSCBS &gIBSCBS)
{
    if (!no)
        return;
    const TGrupo grupo(*this, no);
    grupo.Ler("CST", gIBSCBS.CST, TextoParaCSTIBSCBS);
    grupo.Ler("cClassTrib", gIBSCBS.cClassTrib);
    grupo.Ler("cCredPres", gIBSCBS.cCredPres, TextoParaCredPres);
    LerXMLgTribRegular(grupo.Elemento("gTribRegular"), gIBSCBS.gTribRegular);
    LerXMLgDif(grupo.Elemento("gDif"), gIBSCBS.gDif);
}

void TNFSeRClass::LerXMLgTribRegular(TXmlNode no, TgTribRegular &gTribRegular)
{
    if (!no)
        return;
    const TGrupo grupo(*this, no);
    grupo.Ler("CSTReg", gTribRegular.CSTReg, TextoParaCSTIBSCBS);
    grupo.Ler("cClassTribReg", gTribRegular.cClassTribReg);
}

void TNFSeRClass::LerXMLgDif(TXmlNode no, TgDif &gDif)
{
    if (!no)
        return;
    const TGrupo grupo(*this, no);
    grupo.Ler("pDifUF", gDif.pDifUF);
    grupo.Ler("pDifMun", gDif.pDifMun);
    grupo.Ler("pDifCBS", gDif.pDifCBS);
}

void TNFSeRClass::LerXMLIBSCBSNFSe(TXmlNode no, TIBSCBSNfse &IBSCBS)
{
    if (!no)
        return;
    const TGrupo grupo(*this, no);
    grupo.Ler("cLocalidadeIncid", IBSCBS.cLocalidadeIncid);
    grupo.Ler("xLocalidadeIncid", IBSCBS.xLocalidadeIncid);
    ObterNomeMunicipioUF(IBSCBS.cLocalidadeIncid, IBSCBS.UFLocalidadeIncid);
    grupo.Ler("pRedutor", IBSCBS.pRedutor);

    const TGrupo valores = grupo.Grupo("valores");
    valores.Ler("vBC", IBSCBS.valores.vBC);
    const TGrupo uf = valores.Grupo("uf");
    uf.Ler("pIBSUF", IBSCBS.valores.uf.pIBSUF);
    uf.Ler("pRedAliqUF", IBSCBS.valores.uf.pRedAliqUF);
    uf.Ler("pAliqEfetUF", IBSCBS.valores.uf.pAliqEfetUF);
    const TGrupo mun = valores.Grupo("mun");
    mun.Ler("pIBSMun", IBSCBS.valores.mun.pIBSMun);
    mun.Ler("pRedAliqMun", IBSCBS.valores.mun.pRedAliqMun);
    mun.Ler("pAliqEfetMun", IBSCBS.valores.mun.pAliqEfetMun);
    const TGrupo fed = valores.Grupo("fed");
    fed.Ler("pCBS", IBSCBS.valores.fed.pCBS);
    fed.Ler("pRedAliqCBS", IBSCBS.valores.fed.pRedAliqCBS);
    fed.Ler("pAliqEfetCBS", IBSCBS.valores.fed.pAliqEfetCBS);

    TtotCIBS &totais = IBSCBS.totCIBS;
    const TGrupo totCIBS = grupo.Grupo("totCIBS");
    totCIBS.Ler("vTotNF", totais.vTotNF);
    const TGrupo gIBS = totCIBS.Grupo("gIBS");
    gIBS.Ler("vIBSTot", totais.gIBS.vIBSTot);
    const TGrupo gIBSCredPres = gIBS.Grupo("gIBSCredPres");
    gIBSCredPres.Ler("pCredPresIBS", totais.gIBS.gIBSCredPres.pCredPresIBS);
    gIBSCredPres.Ler("vCredPresIBS", totais.gIBS.gIBSCredPres.vCredPresIBS);
    const TGrupo gIBSUFTot = gIBS.Grupo("gIBSUFTot");
    gIBSUFTot.Ler("vDifUF", totais.gIBS.gIBSUFTot.vDifUF);
    gIBSUFTot.Ler("vIBSUF", totais.gIBS.gIBSUFTot.vIBSUF);
    const TGrupo gIBSMunTot = gIBS.Grupo("gIBSMunTot");
    gIBSMunTot.Ler("vDifMun", totais.gIBS.gIBSMunTot.vDifMun);
    gIBSMunTot.Ler("vIBSMun", totais.gIBS.gIBSMunTot.vIBSMun);
    const TGrupo gCBS = totCIBS.Grupo("gCBS");
    const TGrupo gCBSCredPres = gCBS.Grupo("gCBSCredPres");
    gCBSCredPres.Ler("pCredPresCBS", totais.gCBS.gCBSCredPres.pCredPresCBS);
    gCBSCredPres.Ler("vCredPresCBS", totais.gCBS.gCBSCredPres.vCredPresCBS);
    gCBS.Ler("vDifCBS", totais.gCBS.vDifCBS);
    gCBS.Ler("vCBS", totais.gCBS.vCBS);
    const TGrupo gTribRegular = totCIBS.Grupo("gTribRegular");
    gTribRegular.Ler("pAliqEfeRegIBSUF", totais.gTribRegular.pAliqEfeRegIBSUF);
    gTribRegular.Ler("vTribRegIBSUF", totais.gTribRegular.vTribRegIBSUF);
    gTribRegular.Ler("pAliqEfeRegIBSMun", totais.gTribRegular.pAliqEfeRegIBSMun);
    gTribRegular.Ler("vTribRegIBSMun", totais.gTribRegular.vTribRegIBSMun);
    gTribRegular.Ler("pAliqEfeRegCBS", totais.gTribRegular.pAliqEfeRegCBS);
    gTribRegular.Ler("vTribRegCBS", totais.gTribRegular.vTribRegCBS);
    const TGrupo gTribCompraGov = totCIBS.Grupo("gTribCompraGov");
    gTribCompraGov.Ler("pIBSUF", totais.gTribCompraGov.pIBSUF);
    gTribCompraGov.Ler("pIBSMun", totais.gTribCompraGov.pIBSMun);
    gTribCompraGov.Ler("pCBS", totais.gTribCompraGov.pCBS);
}
