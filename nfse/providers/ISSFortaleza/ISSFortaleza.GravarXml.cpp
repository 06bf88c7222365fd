#include "nfse/providers/ISSFortaleza/ISSFortaleza.h"

#include "dfe/DFeTexto.h"
#include "nfse/model/ElementoXml.h"

std::string ISSFortaleza::NomeIBSCBS(std::string_view nacional)
{
    static constexpr std::pair<std::string_view, std::string_view> Nomes[] = {
        {"IBSCBS", "IbsCbs"},
        {"finNFSe", "CodigoIndicadorFinalidadeNFSe"},
        {"indFinal", "CodigoIndicadorOperacaoUsoConsumoPessoal"},
        {"cIndOp", "CodigoIndicadorOperacao"},
        {"tpOper", "TipoOp"},
        {"gRefNFSe", "GrupoNFSeReferenciada"},
        {"refNFSe", "ChaveNFSeReferenciada"},
        {"tpEnteGov", "TipoEnteGovernamental"},
        {"indDest", "IndDest"},
        {"dest", "Destinatario"},
        {"NIF", "Nif"},
        {"cNaoNIF", "NaoNif"},
        {"xNome", "Nome"},
        {"end", "Endereco"},
        {"xLgr", "Endereco"},
        {"nro", "Numero"},
        {"xCpl", "Complemento"},
        {"xBairro", "Bairro"},
        {"imovel", "Imovel"},
        {"inscImobFisc", "InscImobFisc"},
        {"cCIB", "CodigoCIB"},
        {"valores", "Valores"},
        {"gReeRepRes", "GrupoReeRepRes"},
        {"documentos", "Documentos"},
        {"dFeNacional", "DocumentosFiscaisEletronicos"},
        {"tipoChaveDFe", "TipoChaveDFe"},
        {"xTipoChaveDFe", "DescTipoChaveDFe"},
        {"chaveDFe", "ChaveDFe"},
        {"docFiscalOutro", "DocumentosFiscaisOutro"},
        {"cMunDocFiscal", "CodigoMunicipioDocFiscal"},
        {"nDocFiscal", "NumeroDocumentoFiscal"},
        {"xDocFiscal", "DescTipoChaveDFe"},
        {"docOutro", "DocumentosOutro"},
        {"nDoc", "NumeroDocumentoOutro"},
        {"xDoc", "DescDocumentoOutro"},
        {"fornec", "Fornecedor"},
        {"dtEmiDoc", "DataEmissaoDocumento"},
        {"dtCompDoc", "DataCompetenciaDocumento"},
        {"tpReeRepRes", "TipoReeRepRes"},
        {"xTpReeRepRes", "DescTipoReeRepRes"},
        {"vlrReeRepRes", "ValorReeRepRes"},
        {"trib", "TributosIbsCbs"},
        {"gIBSCBS", "GrupoIbsCbs"},
        {"cClassTrib", "CodigoClassTrib"},
        {"cCredPres", "CodigoCreditoPresumido"},
        {"gTribRegular", "GrupoInfoTributacaoRegular"},
        {"CSTReg", "CodigoSitTribReg"},
        {"cClassTribReg", "CodigoClassTribReg"},
        {"gDif", "GrupoDiferimento"},
        {"pDifUF", "PercentualDiferimentoIbsUf"},
        {"pDifMun", "PercentualDiferimentoIbsMun"},
        {"pDifCBS", "PercentualDiferimentoCbs"},
    };
    for (const auto &[nome, proprio] : Nomes)
        if (nome == nacional)
            return std::string(proprio);
    return std::string(nacional);
}

void TNFSeW_ISSFortaleza::Configuracao()
{
    TNFSeW_ABRASFv1::Configuracao();
    PrefixoPadrao = "ns4";
    DivAliq100 = true;
    GerarAtividadeEventoAposConstrucaoCivil = true;
    NrOcorrAliquota = NrOcorrValorIss = 1;
    TributosFederaisMesmoZerados();
    NrOcorrfinNFSe = NrOcorrcIndOp = NrOcorrCST = 0;
    FormatoDatasReeRepRes = tcDatHor;
}

TXmlNode TNFSeW_ISSFortaleza::GerarInfRps()
{
    TXmlNode no = TNFSeW_ABRASFv1::GerarInfRps();
    if (TemIBSCBS(NFSe->IBSCBS))
        no.AppendChild(GerarXMLIBSCBS(NFSe->IBSCBS));
    return no;
}

TXmlNode TNFSeW_ISSFortaleza::GerarServico()
{
    TElementoXml no(*this, TNFSeW_ABRASFv1::GerarServico());
    no.Texto("CodigoNbs", 9, 0, NFSe->Servico.CodigoNBS);
    return no;
}

TXmlNode TNFSeW_ISSFortaleza::GerarConstrucaoCivil()
{
    TXmlNode obra = TNFSeW_ABRASFv1::GerarConstrucaoCivil();
    const TEndereco &e = NFSe->ConstrucaoCivil.Endereco;
    if (!obra || e.Endereco.empty())
        return obra;
    TXmlNode no = CreateElement("Endereco");
    no.AppendChild(AddNode(tcStr, "#53", "Endereco", 1, 125, 0, e.Endereco));
    no.AppendChild(AddNode(tcStr, "#54", "Numero", 1, 10, 0, e.Numero));
    no.AppendChild(AddNode(tcStr, "#55", "Complemento", 1, 80, 0, e.Complemento));
    no.AppendChild(AddNode(tcStr, "#56", "Bairro", 1, 60, 0, e.Bairro));
    no.AppendChild(AddNode(tcStr, "#57", "CodigoMunicipio", 1, 7, 0, e.CodigoMunicipio));
    no.AppendChild(AddNode(tcStr, "#57", "Uf", 2, 2, 0, e.UF));
    no.AppendChild(AddNode(tcStr, "#59", "Cep", 1, 8, 0, SoNumeros(e.CEP)));
    obra.AppendChild(no);
    return obra;
}

TXmlNode TNFSeW_ISSFortaleza::GerarAtividadeEvento()
{
    const TEvento &evento = NFSe->Servico.Evento;
    if (evento.xNome.empty())
        return {};
    TElementoXml no(*this, "Eventos");
    no.Texto("NomeEvento", 255, 1, evento.xNome);
    no.Campo(tcDatHor, "DataInicioEvento", 10, 19, 1, evento.dtIni);
    no.Campo(tcDatHor, "DataFimEvento", 10, 19, 1, evento.dtFim);
    no.Texto("IdentificacaoEvento", 30, 1, evento.idAtvEvt);
    no.Grupo(GerarEnderecoAtividadeEvento(evento.Endereco));
    return no;
}

TXmlNode TNFSeW_ISSFortaleza::GerarEnderecoAtividadeEvento(const TEndereco &e)
{
    TElementoXml no(*this, "Endereco");
    no.Texto("Endereco", 255, 1, e.Endereco);
    no.Texto("Numero", 60, 1, e.Numero);
    no.Texto("Complemento", 60, 0, e.Complemento);
    no.Texto("Bairro", 60, 1, e.Bairro);
    no.Texto("CodigoMunicipio", 7, 1, e.CodigoMunicipio);
    no.Texto("Uf", 60, 1, e.UF);
    no.Campo(tcStr, "Cep", 8, 8, 1, SoNumeros(e.CEP));
    return no;
}

TXmlNode TNFSeW_ISSFortaleza::GerarComercioExterior()
{
    const TComExterior &c = NFSe->Servico.comExt;
    if (c.tpMoeda <= 0)
        return {};
    TElementoXml no(*this, "Exportacao");
    no.Texto("ModoPrestacao", 1, 1, mdPrestacaoToStr(c.mdPrestacao));
    no.Texto("VinculoPrestacao", 1, 1, vincPrestToStr(c.vincPrest));
    no.Campo(tcInt, "TipoMoeda", 3, 3, 1, CodigoMoedaToCodigoISO(c.tpMoeda));
    no.Valor("ValorServicoExportacao", 1, c.vServMoeda);
    no.Campo(tcStr, "MecanismoComexPrestador", 2, 2, 1, mecAFComexPToStr(c.mecAFComexP));
    no.Campo(tcStr, "MecanismoComexTomador", 2, 2, 1, mecAFComexTToStr(c.mecAFComexT));
    no.Texto("MovimentacaoTempBens", 1, 1, MovTempBensToStr(c.movTempBens));
    no.Texto("NumeroDeclaracao", 12, 0, c.nDI);
    no.Texto("NumeroRegistro", 12, 0, c.nRE);
    no.Campo(tcInt, "Mdic", 1, 1, 1, c.mdic);
    return no;
}

// ---------------------------------------------------------------- IBS and CBS, where more than the names differ

TXmlNode TNFSeW_ISSFortaleza::GerarXMLDestinatario(const TDadosdaPessoa &dest)
{
    TDadosdaPessoa semContato = dest;
    semContato.fone = semContato.email = "";
    TXmlNode no = TNFSeW_ABRASFv1::GerarXMLDestinatario(semContato);
    if (dest.fone.empty() && dest.email.empty())
        return no;
    TXmlNode contato = CreateElement("Contato");
    contato.AppendChild(AddNode(tcStr, "#46", "Telefone", 1, 11, 0, SoNumeros(dest.fone)));
    contato.AppendChild(AddNode(tcStr, "#47", "Email", 1, 80, 0, dest.email));
    no.AppendChild(contato);
    return no;
}

// One flat form, also for an address abroad.
template <class T> TXmlNode TNFSeW_ISSFortaleza::GerarEnderecoIBSCBS(const T &rua, int municipio, const std::string &uf,
                                                                     const std::string &cep)
{
    TElementoXml no(*this, "Endereco");
    no.Texto("Endereco", 255, 1, rua.xLgr);
    no.Texto("Numero", 60, 1, rua.nro);
    no.Texto("Complemento", 156, 0, rua.xCpl);
    no.Texto("Bairro", 60, 1, rua.xBairro);
    no.Campo(tcInt, "CodigoMunicipio", 7, 7, 1, municipio);
    no.Campo(tcStr, "Uf", 2, 2, 0, uf);
    no.Campo(tcStr, "Cep", 8, 8, 1, SoNumeros(cep));
    return no;
}

TXmlNode TNFSeW_ISSFortaleza::GerarXMLEndereco(const Tender &ender)
{
    if (ender.endNac.cMun == 0 && ender.endExt.cPais == 0)
        return {};
    return GerarEnderecoIBSCBS(ender, ender.endNac.cMun, ender.endNac.UF, ender.endNac.CEP);
}

TXmlNode TNFSeW_ISSFortaleza::GerarXMLEnderecoImovel(const TenderImovel &ender)
{
    return GerarEnderecoIBSCBS(ender, ender.CodigoMunicipio, ender.UF, ender.CEP);
}

// Also without a classification.
TXmlNode TNFSeW_ISSFortaleza::GerarXMLgTribRegular(const TgTribRegular &gTribRegular)
{
    if (gTribRegular.CSTReg == cstNenhum)
        return {};
    TElementoXml no(*this, NomeIBSCBS("gTribRegular"));
    no.Campo(tcStr, NomeIBSCBS("CSTReg"), 3, 3, 0, CSTIBSCBSParaTexto(gTribRegular.CSTReg));
    no.Campo(tcStr, NomeIBSCBS("cClassTribReg"), 6, 6, 1, gTribRegular.cClassTribReg);
    return no;
}
