#include "nfse/providers/Tecnos/Tecnos.h"

#include "dfe/DFeTexto.h"
#include "nfse/layouts/abrasf/ABRASF.Identificadores.h"

void TNFSeW_Tecnos201::Configuracao()
{
    TNFSeW_ABRASFv2::Configuracao();
    FormatoEmissao = FormatoCompetencia = tcDatHor;
    FormItemLServico = filsSemFormatacaoSemZeroEsquerda;
    FormatoAliq = tcDe2;
    for (int *sempre : {&NrOcorrValorPis,
                        &NrOcorrValorCofins,
                        &NrOcorrValorInss,
                        &NrOcorrValorIr,
                        &NrOcorrValorCsll,
                        &NrOcorrValorIss,
                        &NrOcorrAliquota,
                        &NrOcorrTipoNota,
                        &NrOcorrSiglaUF,
                        &NrOcorrIdCidade,
                        &NrOcorrEspDoc,
                        &NrOcorrSerieTal,
                        &NrOcorrFormaPag,
                        &NrOcorrCodigoPaisServico,
                        &NrOcorrCodigoPaisTomador,
                        &NrOcorrDescIncond,
                        &NrOcorrDescCond,
                        &NrOcorrComplTomador,
                        &NrOcorrNaturezaOperacao,
                        &NrOcorrBaseCalcCRS,
                        &NrOcorrIrrfInd,
                        &NrOcorrValorDeducoes,
                        &NrOcorrOutrasRet,
                        &NrOcorrRespRetencao,
                        &NrOcorrNumParcelas,
                        &NrOcorrRazaoSocialPrest,
                        &NrOcorrPercCargaTrib,
                        &NrOcorrValorCargaTrib,
                        &NrOcorrPercCargaTribMun,
                        &NrOcorrValorCargaTribMun,
                        &NrOcorrPercCargaTribEst,
                        &NrOcorrValorCargaTribEst,
                        &NrOcorrOutrasInformacoes,
                        &NrOcorrRazaoSocialInterm,
                        &NrOcorrInscEstInter,
                        &NrOcorrInscMunTomador,
                        &NrOcorrCodigoCNAE,
                        &NrOcorrRegimeEspecialTributacao})
        *sempre = 1;
    NrOcorrInscEstTomador_1 = 0;
    NrOcorrCodigoNBS = NrOcorrCodigoServicoNacional = -1; // stand further on
}

void TNFSeW_Tecnos201::DefinirIDDeclaracao()
{
    NFSe->InfID.ID = "1" + SoNumeros(NFSe->Prestador.IdentificacaoPrestador.CpfCnpj) +
                     ZerosAEsquerda(SoNumeros(NFSe->IdentificacaoRps.Numero), 16);
}

std::string TNFSeW_Tecnos201::ObterNameSpaceDeclaracao() const { return NS_ABRASF_XSD; }

void TNFSeW_Tecnos201::IncluirTexto(TXmlNode no, std::string_view tag, int maximo, int ocorrencias,
                                    const std::string &valor)
{
    no.AppendChild(AddNode(tcStr, "#1", tag, 1, maximo, ocorrencias, valor));
}

// ---------------------------------------------------------------- declaration

TXmlNode TNFSeW_Tecnos201::GerarInfDeclaracaoPrestacaoServico()
{
    const TIBSCBSDPS &d = NFSe->IBSCBS;
    const TtribFed &tribFed = NFSe->Servico.Valores.tribFed;
    TXmlNode inf = TNFSeW_ABRASFv2::GerarInfDeclaracaoPrestacaoServico();
    const TXmlNode intermediario = Filho(inf, TagIntermediario);
    inf.InsertBefore(AddNode(tcDatHor, "#4", "DataFatoGerador", 19, 19, 0, NFSe->DataFatoGerador), intermediario);
    inf.InsertAfter(GerarImovel(), intermediario);

    IncluirTexto(inf, "CodigoSituacaoTributariaPisCofins", 2, 0, CSTToStr(tribFed.CST));
    IncluirTexto(inf, "TipoRetencaoPisCofins", 1, 1, tpRetPisCofinsToStr(tribFed.tpRetPisCofins));
    IncluirTexto(inf, "TipoEnteGovernamental", 1, 1, EnteGovParaTexto(d.tpEnteGov));
    IncluirTexto(inf, "TipoOperacao", 1, 1, tpOperGovNFSeToStr(d.tpOper));
    IncluirTexto(inf, "IndicadorDestinatarioServico", 1, 1, indDestToStr(d.indDest));
    if (!d.dest.xNome.empty())
        inf.AppendChild(GerarDestinatario());

    TXmlNode no = CreateElement("tcDeclaracaoPrestacaoServico");
    no.AppendChild(inf);
    return no;
}

TXmlNode TNFSeW_Tecnos201::GerarServico()
{
    const TDadosServico &s = NFSe->Servico;
    TXmlNode dados = CreateElement("tcDadosServico");
    const TXmlNode padrao = TNFSeW_ABRASFv2::GerarServico();
    while (const TXmlNode filho = *padrao.NodeList().begin())
        dados.AppendChild(filho);

    // A country that nobody filled in is Brazil.
    if (s.CodigoPais != 0 && s.CodigoPais != 1058)
        dados.InsertAfter(AddNode(tcInt, "#35", "CodigoPaisPrestacao", 4, 4, 1, s.CodigoPais),
                          Filho(dados, "CodigoPais"));
    IncluirTexto(dados, "xPed", 999, 0, s.xPed);
    IncluirTexto(dados, "nItemPed", 999, 0, s.nItemPed);
    IncluirTexto(dados, "CodigoNBS", 30, 0, s.CodigoNBS);
    IncluirTexto(dados, "CodigoServicoNacional", 30, 0, s.CodigoServicoNacional);
    IncluirTexto(dados, "IndicadorConsumidorFinal", 1, 0, indFinalToStr(NFSe->IBSCBS.indFinal));
    dados.AppendChild(AddNode(tcStr, "#1", "IndicadorOperacao", 6, 6, 0, NFSe->IBSCBS.cIndOp));
    if (s.comExt.tpMoeda > 0)
        dados.AppendChild(GerarComercioExterior());

    TXmlNode no = CreateElement("Servico");
    no.AppendChild(dados);
    return no;
}

TXmlNode TNFSeW_Tecnos201::GerarValores()
{
    const Tvalorestrib &v = NFSe->IBSCBS.valores;
    TXmlNode no = TNFSeW_ABRASFv2::GerarValores();
    no.AppendChild(AddNode(tcDe2, "#1", "IbsMunicipal", 1, 5, 1, v.IbsMunicipal));
    no.AppendChild(AddNode(tcDe2, "#1", "ValorIbsMunicipal", 1, 15, 1, v.ValorIbsMunicipal));
    no.AppendChild(AddNode(tcDe2, "#1", "IbsEstadual", 1, 5, 1, v.IbsEstadual));
    no.AppendChild(AddNode(tcDe2, "#1", "ValorIbsEstadual", 1, 15, 1, v.ValorIbsEstadual));
    no.AppendChild(AddNode(tcDe2, "#1", "Cbs", 1, 5, 1, v.Cbs));
    no.AppendChild(AddNode(tcDe2, "#1", "ValorCbs", 1, 15, 1, v.ValorCbs));
    return no;
}

TXmlNode TNFSeW_Tecnos201::GerarComercioExterior()
{
    const TComExterior &c = NFSe->Servico.comExt;
    TXmlNode no = CreateElement("ComercioExterior");
    IncluirTexto(no, "ModoPrestacao", 1, 1, mdPrestacaoToStr(c.mdPrestacao));
    IncluirTexto(no, "VinculoPrestacao", 1, 1, vincPrestToStr(c.vincPrest));
    no.AppendChild(AddNode(tcInt, "#1", "TipoMoeda", 3, 3, 1, c.tpMoeda));
    no.AppendChild(AddNode(tcDe2, "#1", "ValorServicoMoeda", 1, 15, 1, c.vServMoeda));
    IncluirTexto(no, "MecanismoApoioPrestador", 2, 1, mecAFComexPToStr(c.mecAFComexP));
    IncluirTexto(no, "MecanismoApoioTomador", 2, 1, mecAFComexTToStr(c.mecAFComexT));
    IncluirTexto(no, "MovimentacaoTemporariaBens", 1, 1, MovTempBensToStr(c.movTempBens));
    IncluirTexto(no, "NumeroDeclaracaoImportacao", 12, 0, c.nDI);
    IncluirTexto(no, "NumeroRegistroExportacao", 12, 0, c.nRE);
    no.AppendChild(AddNode(tcInt, "#1", "EnviarMdic", 1, 1, 1, c.mdic));
    return no;
}

// ---------------------------------------------------------------- parties

// The service wants the intermediary's group also without one.
TXmlNode TNFSeW_Tecnos201::GerarIntermediarioServico()
{
    const TDadosIntermediario &i = NFSe->Intermediario;
    TXmlNode no = CreateElement(TagIntermediario);
    no.AppendChild(GerarIdentificacaoIntermediarioServico());
    no.AppendChild(
        AddNode(tcStr, "#48", "RazaoSocial", 1, 115, NrOcorrRazaoSocialInterm, i.RazaoSocial, "Razão social ou Nome"));
    no.AppendChild(AddNode(tcStr, "#49", "CodigoMunicipio", 7, 7, NrOcorrCodigoMunicInterm, i.CodigoMunicipio,
                           "Código IBGE do município"));
    return no;
}

TXmlNode TNFSeW_Tecnos201::GerarIdentificacaoIntermediarioServico()
{
    const TIdentificacao &id = NFSe->Intermediario.Identificacao;
    TXmlNode no = CreateElement("IdentificacaoIntermediario");
    no.AppendChild(GerarCPFCNPJ(id.CpfCnpj));
    no.AppendChild(AddNode(tcStr, "#50", "InscricaoMunicipal", 1, 15, NrOcorrInscEstInter, id.InscricaoMunicipal,
                           "Inscrição Municipal"));
    return no;
}

void TNFSeW_Tecnos201::IncluirEnderecoExterior(TXmlNode no, const TendExt &endereco)
{
    IncluirTexto(no, "codigo_pais", 11, 1, CodigoPaisToSiglaISO2(endereco.cPais));
    IncluirTexto(no, "codigo_postal_exterior", 11, 1, endereco.cEndPost);
    IncluirTexto(no, "cidade_exterior", 60, 1, endereco.xCidade);
    IncluirTexto(no, "estado_exterior", 60, 1, endereco.xEstProvReg);
}

TXmlNode TNFSeW_Tecnos201::GerarDestinatario()
{
    const TDadosdaPessoa &dest = NFSe->IBSCBS.dest;
    TXmlNode no = CreateElement("Destinatario");
    no.AppendChild(GerarEnderecoDestinatario());
    no.AppendChild(GerarCPFCNPJ(dest.CNPJCPF));
    IncluirTexto(no, "exterior", 5, 1, dest.CNPJCPF.empty() ? "true" : "false");
    IncluirTexto(no, "motivoNaoNif", 1, 1, NaoNIFToStr(dest.cNaoNIF));
    IncluirTexto(no, "nome", 300, 1, dest.xNome);
    no.AppendChild(AddNode(tcStr, "#1", "fone", 6, 20, 0, dest.fone));
    IncluirTexto(no, "email", 80, 0, dest.email);
    return no;
}

TXmlNode TNFSeW_Tecnos201::GerarEnderecoDestinatario()
{
    const TDadosdaPessoa &dest = NFSe->IBSCBS.dest;
    TXmlNode no = CreateElement("endereco");
    no.AppendChild(AddNode(tcInt, "#1", "codigo_municipio", 7, 7, 0, dest.ender.endNac.cMun));
    no.AppendChild(AddNode(tcStr, "#1", "cep", 8, 8, 1, dest.ender.endNac.CEP));
    if (dest.CNPJCPF.empty())
        IncluirEnderecoExterior(no, dest.ender.endExt);
    IncluirTexto(no, "endereco", 255, 1, dest.ender.xLgr);
    IncluirTexto(no, "numero", 60, 1, dest.ender.nro);
    IncluirTexto(no, "complemento", 156, 0, dest.ender.xCpl);
    IncluirTexto(no, "bairro", 60, 1, dest.ender.xBairro);
    return no;
}

// ---------------------------------------------------------------- places

TXmlNode TNFSeW_Tecnos201::GerarImovel()
{
    const TDadosimovel &imovel = NFSe->IBSCBS.imovel;
    const TenderImovel &ender = imovel.ender;
    if (imovel.cCIB.empty() && ender.CEP.empty() && ender.endExt.cEndPost.empty())
        return {};
    TXmlNode no = CreateElement("Imovel");
    if (!ender.CEP.empty()) {
        IncluirTexto(no, "end_exterior", 1, 1, "0");
        IncluirTexto(no, "inscImobFisc", 30, 0, imovel.inscImobFisc);
        IncluirTexto(no, "cib", 8, 1, imovel.cCIB);
        no.AppendChild(AddNode(tcStr, "#1", "cep", 8, 8, 1, ender.CEP));
        IncluirTexto(no, "logradouro", 255, 1, ender.xLgr);
        IncluirTexto(no, "numero", 60, 1, ender.nro);
        IncluirTexto(no, "complemento", 156, 0, ender.xCpl);
        IncluirTexto(no, "bairro", 60, 1, ender.xBairro);
    }
    if (!ender.endExt.cEndPost.empty()) {
        IncluirTexto(no, "end_exterior", 1, 1, "1");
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
    TXmlNode no = CreateElement("ConstrucaoCivil");
    IncluirTexto(no, "LocalConstrucao", 50, 1, c.LocalConstrucao);
    IncluirTexto(no, "CodigoObra", 15, 1, c.CodigoObra);
    IncluirTexto(no, "Art", 15, 1, c.Art);
    IncluirTexto(no, "ReformaCivil", 15, 1, FpAOwner->SimNaoToStr(c.ReformaCivil));
    no.AppendChild(AddNode(tcInt, "#1", "Cib", 1, 50, 0, c.Cib));
    IncluirTexto(no, "EstadoObra", 2, 1, e.UF);
    IncluirTexto(no, "CidadeObra", 7, 1, e.CodigoMunicipio);
    IncluirTexto(no, "EnderecoObra", 125, 0, e.Endereco);
    no.AppendChild(AddNode(tcInt, "#1", "NumeroObra", 1, 10, 1, TextoParaInteiro(e.Numero)));
    IncluirTexto(no, "BairroObra", 60, 1, e.Bairro);
    no.AppendChild(AddNode(tcInt, "#1", "CepObra", 1, 8, 1, TextoParaInteiro(SoNumeros(e.CEP))));
    IncluirTexto(no, "ComplementoObra", 60, 1, e.Complemento);
    return no;
}
