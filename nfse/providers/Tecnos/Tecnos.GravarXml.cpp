#include "nfse/providers/Tecnos/Tecnos.h"

#include "dfe/DFeTexto.h"
#include "nfse/layouts/abrasf/ABRASF.Identificadores.h"

void TNFSeW_Tecnos201::Configuracao()
{
    TNFSeW_ABRASFv2::Configuracao();
    FormatoEmissao = FormatoCompetencia = tcDatHor;
    FormItemLServico = filsSemFormatacaoSemZeroEsquerda;
    FormatoAliq = tcDe2;
    TributosFederaisMesmoZerados();
    NrOcorrValorIss = NrOcorrAliquota = NrOcorrTipoNota = NrOcorrSiglaUF = NrOcorrIdCidade = NrOcorrEspDoc = 1;
    NrOcorrSerieTal = NrOcorrFormaPag = NrOcorrCodigoPaisServico = NrOcorrCodigoPaisTomador = NrOcorrDescIncond = 1;
    NrOcorrDescCond = NrOcorrComplTomador = NrOcorrNaturezaOperacao = NrOcorrBaseCalcCRS = NrOcorrIrrfInd = 1;
    NrOcorrValorDeducoes = NrOcorrOutrasRet = NrOcorrRespRetencao = NrOcorrNumParcelas = 1;
    NrOcorrRazaoSocialPrest = NrOcorrPercCargaTrib = NrOcorrValorCargaTrib = NrOcorrPercCargaTribMun = 1;
    NrOcorrValorCargaTribMun = NrOcorrPercCargaTribEst = NrOcorrValorCargaTribEst = NrOcorrOutrasInformacoes = 1;
    NrOcorrRazaoSocialInterm = NrOcorrInscEstInter = NrOcorrInscMunTomador = NrOcorrCodigoCNAE = 1;
    NrOcorrRegimeEspecialTributacao = 1;
    GerarIntermediarioMesmoVazio = true;
    NrOcorrInscEstTomador = 0;
    NrOcorrCodigoNBS = NrOcorrCodigoServicoNacional = -1; // stand further on
}

void TNFSeW_Tecnos201::DefinirIDDeclaracao()
{
    NFSe->InfID.ID = "1" + SoLetrasENumeros(NFSe->Prestador.IdentificacaoPrestador.CpfCnpj, true) +
                     ZerosAEsquerda(SoNumeros(NFSe->IdentificacaoRps.Numero), 16);
}

std::string TNFSeW_Tecnos201::ObterNameSpaceDeclaracao() const { return NS_ABRASF_XSD; }

// ---------------------------------------------------------------- declaration

TXmlNode TNFSeW_Tecnos201::GerarInfDeclaracaoPrestacaoServico()
{
    const TIBSCBSDPS &d = NFSe->IBSCBS;
    const TtribFed &tribFed = NFSe->Servico.Valores.tribFed;
    TXmlNode padrao = TNFSeW_ABRASFv2::GerarInfDeclaracaoPrestacaoServico();
    const TXmlNode intermediario = Filho(padrao, TagIntermediario);
    padrao.InsertBefore(AddNode(tcDatHor, "#4", "DataFatoGerador", 19, 19, 0, NFSe->DataFatoGerador), intermediario);
    padrao.InsertAfter(GerarImovel(), intermediario);

    TElementoXml inf(*this, padrao);
    inf.Texto("CodigoSituacaoTributariaPisCofins", 2, 0, CSTToStr(tribFed.CST));
    inf.Texto("TipoRetencaoPisCofins", 1, 1, tpRetPisCofinsToStr(tribFed.tpRetPisCofins));
    inf.Texto("TipoEnteGovernamental", 1, 1, EnteGovParaTexto(d.tpEnteGov));
    inf.Texto("TipoOperacao", 1, 1, tpOperGovNFSeToStr(d.tpOper));
    inf.Texto("IndicadorDestinatarioServico", 1, 1, indDestToStr(d.indDest));
    if (!d.dest.xNome.empty())
        inf.Grupo(GerarDestinatario());

    TXmlNode no = CreateElement("tcDeclaracaoPrestacaoServico");
    no.AppendChild(inf);
    return no;
}

TXmlNode TNFSeW_Tecnos201::GerarServico()
{
    const TDadosServico &s = NFSe->Servico;
    TXmlNode padrao = TNFSeW_ABRASFv2::GerarServico();
    // A country that nobody filled in is Brazil.
    if (s.CodigoPais != 0 && s.CodigoPais != CodigoDoBrasil)
        padrao.InsertAfter(AddNode(tcInt, "#35", "CodigoPaisPrestacao", 4, 4, 1, s.CodigoPais),
                           Filho(padrao, "CodigoPais"));

    TElementoXml dados(*this, "tcDadosServico");
    while (const TXmlNode filho = *padrao.NodeList().begin())
        dados.Grupo(filho);
    dados.Texto("xPed", 999, 0, s.xPed);
    dados.Texto("nItemPed", 999, 0, s.nItemPed);
    dados.Texto("CodigoNBS", 30, 0, s.CodigoNBS);
    dados.Texto("CodigoServicoNacional", 30, 0, s.CodigoServicoNacional);
    dados.Texto("IndicadorConsumidorFinal", 1, 0, indFinalToStr(NFSe->IBSCBS.indFinal));
    dados.Campo(tcStr, "IndicadorOperacao", 6, 6, 0, NFSe->IBSCBS.cIndOp);
    if (s.comExt.tpMoeda > 0)
        dados.Grupo(GerarComercioExterior());

    TXmlNode no = CreateElement("Servico");
    no.AppendChild(dados);
    return no;
}

TXmlNode TNFSeW_Tecnos201::GerarValores()
{
    const Tvalorestrib &v = NFSe->IBSCBS.valores;
    TElementoXml no(*this, TNFSeW_ABRASFv2::GerarValores());
    no.Campo(tcDe2, "IbsMunicipal", 1, 5, 1, v.IbsMunicipal);
    no.Valor("ValorIbsMunicipal", 1, v.ValorIbsMunicipal);
    no.Campo(tcDe2, "IbsEstadual", 1, 5, 1, v.IbsEstadual);
    no.Valor("ValorIbsEstadual", 1, v.ValorIbsEstadual);
    no.Campo(tcDe2, "Cbs", 1, 5, 1, v.Cbs);
    no.Valor("ValorCbs", 1, v.ValorCbs);
    return no;
}

TXmlNode TNFSeW_Tecnos201::GerarComercioExterior()
{
    const TComExterior &c = NFSe->Servico.comExt;
    TElementoXml no(*this, "ComercioExterior");
    no.Texto("ModoPrestacao", 1, 1, mdPrestacaoToStr(c.mdPrestacao));
    no.Texto("VinculoPrestacao", 1, 1, vincPrestToStr(c.vincPrest));
    no.Campo(tcInt, "TipoMoeda", 3, 3, 1, c.tpMoeda);
    no.Valor("ValorServicoMoeda", 1, c.vServMoeda);
    no.Texto("MecanismoApoioPrestador", 2, 1, mecAFComexPToStr(c.mecAFComexP));
    no.Texto("MecanismoApoioTomador", 2, 1, mecAFComexTToStr(c.mecAFComexT));
    no.Texto("MovimentacaoTemporariaBens", 1, 1, MovTempBensToStr(c.movTempBens));
    no.Texto("NumeroDeclaracaoImportacao", 12, 0, c.nDI);
    no.Texto("NumeroRegistroExportacao", 12, 0, c.nRE);
    no.Campo(tcInt, "EnviarMdic", 1, 1, 1, c.mdic);
    return no;
}

// ---------------------------------------------------------------- parties

void TNFSeW_Tecnos201::IncluirEnderecoExterior(TElementoXml &no, const TendExt &endereco)
{
    no.Texto("codigo_pais", 11, 1, CodigoPaisToSiglaISO2(endereco.cPais));
    no.Texto("codigo_postal_exterior", 11, 1, endereco.cEndPost);
    no.Texto("cidade_exterior", 60, 1, endereco.xCidade);
    no.Texto("estado_exterior", 60, 1, endereco.xEstProvReg);
}

TXmlNode TNFSeW_Tecnos201::GerarDestinatario()
{
    const TDadosdaPessoa &dest = NFSe->IBSCBS.dest;
    TElementoXml no(*this, "Destinatario");
    no.Grupo(GerarEnderecoDestinatario());
    no.Grupo(GerarCPFCNPJ(dest.CNPJCPF));
    no.Texto("exterior", 5, 1, dest.CNPJCPF.empty() ? "true" : "false");
    no.Texto("motivoNaoNif", 1, 1, NaoNIFToStr(dest.cNaoNIF));
    no.Texto("nome", 300, 1, dest.xNome);
    no.Campo(tcStr, "fone", 6, 20, 0, dest.fone);
    no.Texto("email", 80, 0, dest.email);
    return no;
}

TXmlNode TNFSeW_Tecnos201::GerarEnderecoDestinatario()
{
    const TDadosdaPessoa &dest = NFSe->IBSCBS.dest;
    TElementoXml no(*this, "endereco");
    no.Campo(tcInt, "codigo_municipio", 7, 7, 0, dest.ender.endNac.cMun);
    no.Campo(tcStr, "cep", 8, 8, 1, dest.ender.endNac.CEP);
    if (dest.CNPJCPF.empty())
        IncluirEnderecoExterior(no, dest.ender.endExt);
    no.Texto("endereco", 255, 1, dest.ender.xLgr);
    no.Texto("numero", 60, 1, dest.ender.nro);
    no.Texto("complemento", 156, 0, dest.ender.xCpl);
    no.Texto("bairro", 60, 1, dest.ender.xBairro);
    return no;
}

// ---------------------------------------------------------------- places

TXmlNode TNFSeW_Tecnos201::GerarImovel()
{
    const TDadosimovel &imovel = NFSe->IBSCBS.imovel;
    const TenderImovel &ender = imovel.ender;
    if (imovel.cCIB.empty() && ender.CEP.empty() && ender.endExt.cEndPost.empty())
        return {};
    TElementoXml no(*this, "Imovel");
    if (!ender.CEP.empty()) {
        no.Texto("end_exterior", 1, 1, "0");
        no.Texto("inscImobFisc", 30, 0, imovel.inscImobFisc);
        no.Texto("cib", 8, 1, imovel.cCIB);
        no.Campo(tcStr, "cep", 8, 8, 1, ender.CEP);
        no.Texto("logradouro", 255, 1, ender.xLgr);
        no.Texto("numero", 60, 1, ender.nro);
        no.Texto("complemento", 156, 0, ender.xCpl);
        no.Texto("bairro", 60, 1, ender.xBairro);
    }
    if (!ender.endExt.cEndPost.empty()) {
        no.Texto("end_exterior", 1, 1, "1");
        IncluirEnderecoExterior(no, ender.endExt);
    }
    return no;
}

TXmlNode TNFSeW_Tecnos201::GerarConstrucaoCivil()
{
    const TDadosConstrucaoCivil &c = NFSe->ConstrucaoCivil;
    const TEndereco &e = c.Endereco;
    if (Aparar(c.LocalConstrucao + c.CodigoObra + c.Art).empty())
        return {};
    TElementoXml no(*this, "ConstrucaoCivil");
    no.Texto("LocalConstrucao", 50, 1, c.LocalConstrucao);
    no.Texto("CodigoObra", 15, 1, c.CodigoObra);
    no.Texto("Art", 15, 1, c.Art);
    no.Texto("ReformaCivil", 15, 1, FpAOwner->SimNaoToStr(c.ReformaCivil));
    no.Campo(tcInt, "Cib", 1, 50, 0, c.Cib);
    no.Texto("EstadoObra", 2, 1, e.UF);
    no.Texto("CidadeObra", 7, 1, e.CodigoMunicipio);
    no.Texto("EnderecoObra", 125, 0, e.Endereco);
    no.Campo(tcInt, "NumeroObra", 1, 10, 1, TextoParaInteiro(e.Numero));
    no.Texto("BairroObra", 60, 1, e.Bairro);
    no.Campo(tcInt, "CepObra", 1, 8, 1, TextoParaInteiro(SoNumeros(e.CEP)));
    no.Texto("ComplementoObra", 60, 1, e.Complemento);
    return no;
}
