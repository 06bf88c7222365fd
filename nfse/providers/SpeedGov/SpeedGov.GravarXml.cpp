#include "nfse/providers/SpeedGov/SpeedGov.h"

#include "dfe/DFeTexto.h"
#include "nfse/model/ElementoXml.h"

void TNFSeW_SpeedGov::Configuracao()
{
    TNFSeW_ABRASFv1::Configuracao();
    FormItemLServico = filsNaoSeAplica;
}

TXmlNode TNFSeW_SpeedGov::GerarInfRps()
{
    TElementoXml no(*this, TNFSeW_ABRASFv1::GerarInfRps(), "#30");
    no.Grupo(GerarDadosDPS());
    no.Grupo(GerarDestinatario());
    no.Grupo(GerarControleIBSCBS());
    no.Grupo(GerarIBSCBS());
    no.Campo(tcDat, "DataCompetencia", 1, 10, 0, NFSe->Competencia);
    return no;
}

TXmlNode TNFSeW_SpeedGov::GerarServico()
{
    const TDadosServico &s = NFSe->Servico;
    TElementoXml no(*this, TNFSeW_ABRASFv1::GerarServico(), "#31");
    no.Texto("cNBS", 9, 0, s.CodigoNBS);
    if (s.Descricao != s.Discriminacao) // the published schema does not know it yet
        no.Texto("xDescServ", 2000, 0, s.Descricao);
    no.Texto("cIntContrib", 2000, 0, s.CodigoInterContr);
    return no;
}

TXmlNode TNFSeW_SpeedGov::GerarValores()
{
    const TValores &v = NFSe->Servico.Valores;
    TElementoXml no(*this, TNFSeW_ABRASFv1::GerarValores(), "#28");
    no.Grupo(Filho(no, "DescontoIncondicionado")); // moves behind the other discount
    if (v.CSTPis != cstPisVazio || v.AliquotaPis > 0 || v.AliquotaCofins > 0) {
        no.Campo(tcStr, "CSTPisCofins", 2, 2, 0, CSTToStr(v.tribFed.CST));
        no.Valor("BaseCalculoPisCofins", 0, v.BaseCalculoPisCofins > 0 ? v.BaseCalculoPisCofins : v.BaseCalculo);
        no.Campo(tcInt, "TipoRetencaoPisCofins", 1, 1, 0, tpRetPisCofinsToStr(v.tpRetPisCofins));
        no.Campo(tcDe4, "AliqPis", 1, 5, 0, v.AliquotaPis);
        no.Campo(tcDe4, "AliqCofins", 1, 5, 0, v.AliquotaCofins);
    }
    // Amounts, whatever their names say.
    const Tvalorestrib &reforma = NFSe->IBSCBS.valores;
    no.Valor("pTotTribFed", 0, reforma.ValorCbs);
    no.Valor("pTotTribEst", 0, reforma.ValorIbsEstadual);
    no.Valor("pTotTribMun", 0, reforma.ValorIbsMunicipal);
    return no;
}

TXmlNode TNFSeW_SpeedGov::GerarDadosDPS()
{
    const TNFSe &n = *NFSe;
    if (Aparar(n.cLocEmi).empty())
        return {};
    const TtribMun &iss = n.Servico.Valores.tribMun;
    const bool tudoPeloSimples = n.OptanteSN != osnNaoOptante && n.RegimeApuracaoSN == raFederaisMunicipalpeloSN;
    TElementoXml no(*this, "DadosDPS", "#38");
    no.Texto("TpEmit", 1, 0, tpEmitToStr(n.tpEmit));
    no.Texto("TpAmb", 1, 0, TipoAmbienteParaTexto(Ambiente));
    no.Campo(tcStr, "DhEmi", 25, 25, 0, DataHoraComFuso(n.DataEmissao, n.Prestador.Endereco.UF), "Data de emissão");
    no.Texto("VerAplic", 20, 0, n.verAplic);
    no.Campo(tcStr, "CLocEmi", 7, 7, 0, n.cLocEmi);
    no.Campo(tcStr, "CLocPrestacao", 7, 7, 0, n.Servico.CodigoMunicipio);
    no.Campo(tcStr, "CTribNac", 6, 6, 0, n.Servico.CodigoServicoNacional);
    no.Texto("TribIssqn", 1, 0, tribISSQNToStr(iss.tribISSQN));
    no.Texto("TpRetIssqn", 1, 0, tpRetISSQNToStr(iss.tpRetISSQN));
    no.Texto("OpSimpNac", 1, 0, OptanteSNToStr(n.OptanteSN), "Indicador do Optante pelo Simples Nacional");
    no.Texto("RegEspTrib", 10, 0,
             FpAOwner->RegimeEspecialTributacaoToStr(tudoPeloSimples ? retNenhum : n.RegimeEspecialTributacao),
             "Regime Especial de Tributação do ISSQN");
    if (n.OptanteSN == osnOptanteMEEPP)
        no.Texto("RegApTribSN", 1, 0, RegimeApuracaoSNToStr(n.RegimeApuracaoSN));
    no.Texto("serie", 5, 0, n.IdentificacaoRps.Serie);
    no.Texto("nDPS", 15, 0, n.IdentificacaoRps.Numero);
    no.Grupo(AddNode(tcDat, "#1", "dCompet", 10, 10, 0, n.Competencia));
    return no;
}

TXmlNode TNFSeW_SpeedGov::GerarDestinatario()
{
    const TDadosdaPessoa &d = NFSe->IBSCBS.dest;
    if (Aparar(d.xNome).empty())
        return {};
    TElementoXml no(*this, "Destinatario", "#38");
    if (!NFSe->Tomador.IdentificacaoTomador.CpfCnpj.empty())
        no.Campo(tcStr, "CnpjCpf", 11, 14, 0, d.CNPJCPF);
    no.Texto("Nome", 300, 1, d.xNome);
    if (const Tender &e = d.ender; !e.DescricaoMunicipio.empty() || !d.xPais.empty()) {
        no.Texto("Logradouro", 255, 1, e.xLgr);
        no.Texto("Numero", 60, 1, e.nro);
        no.Texto("Complemento", 156, 0, e.xCpl);
        no.Texto("Bairro", 60, 1, e.xBairro);
        no.Texto("Cidade", 60, 1, e.DescricaoMunicipio);
        no.Texto("UF", 60, 1, e.UF);
        no.Texto("CEP", 60, 1, e.endNac.CEP);
        no.Texto("CodMunicipio", 60, 1, e.endNac.cMun);
        no.Texto("CodPais", 60, 1, e.endExt.cPais);
    }
    no.Texto("Email", 80, 0, d.email);
    no.Campo(tcStr, "Telefone", 6, 20, 0, d.fone);
    return no;
}

TXmlNode TNFSeW_SpeedGov::GerarControleIBSCBS()
{
    const TIBSCBSDPS &d = NFSe->IBSCBS;
    if (Aparar(d.cIndOp).empty())
        return {};
    const TgIBSCBS &g = d.valores.trib.gIBSCBS;
    TElementoXml no(*this, "ControleIBSCBS");
    no.Texto("finNFSe", 1, 1, finNFSeToStr(d.finNFSe));
    no.Texto("indFinal", 1, 1, indFinalToStr(d.indFinal));
    no.Texto("tpOper", 1, NrOcorrtpOper, tpOperGovNFSeToStr(d.tpOper));
    no.Texto("tpEnteGov", 1, 0, EnteGovParaTexto(d.tpEnteGov));
    no.Texto("indDest", 1, NrOcorrindDest, indDestToStr(d.indDest));
    no.Campo(tcStr, "cIndOp", 6, 6, 1, d.cIndOp);
    no.Campo(tcStr, "CST", 3, 3, 0, CSTIBSCBSParaTexto(g.CST));
    no.Campo(tcStr, "cClassTrib", 6, 6, 0, g.cClassTrib);
    return no;
}

TXmlNode TNFSeW_SpeedGov::GerarIBSCBS()
{
    const TIBSCBSNfse &calculados = NFSe->infNFSe.IBSCBS;
    if (Aparar(calculados.xLocalidadeIncid).empty() && calculados.cLocalidadeIncid <= 0)
        return {};
    const Tvalorestrib &declarados = NFSe->IBSCBS.valores;
    TElementoXml no(*this, "IBSCBS", "#29");
    no.Grupo(AddNode(tcDe2, "#24", "IBSCBSBaseCalculo", 1, 15, 0, calculados.valores.vBC,
                     "Valor da Base de Cálculo do ISSQN"));
    for (const auto &[nome, tamanho, valor] : SpeedGov::ValoresDaReforma(*NFSe))
        no.Campo(tcDe2, nome, 1, tamanho, 0, valor);

    const TgDif &diferimento = declarados.trib.gIBSCBS.gDif;
    const auto &ibs = calculados.totCIBS.gIBS;
    const auto &cbs = calculados.totCIBS.gCBS;
    TElementoXml beneficios(*this, no, "#1");
    beneficios.Valor("IBSUFPercDiferimento", 0, diferimento.pDifUF);
    beneficios.Valor("IBSMunPercDiferimento", 0, diferimento.pDifMun);
    beneficios.Valor("CBSPercDiferimento", 0, diferimento.pDifCBS);
    beneficios.Valor("IBSUFValorDiferido", 0, ibs.gIBSUFTot.vDifUF);
    beneficios.Valor("IBSMunValorDiferido", 0, ibs.gIBSMunTot.vDifMun);
    beneficios.Valor("CBSValorDiferido", 0, cbs.vDifCBS);
    beneficios.Valor("IBSCreditoPresumidoAliq", 0, ibs.gIBSCredPres.pCredPresIBS);
    beneficios.Valor("IBSCreditoPresumidoValor", 0, ibs.gIBSCredPres.vCredPresIBS);
    beneficios.Valor("CBSCreditoPresumidoAliq", 0, cbs.gCBSCredPres.pCredPresCBS);
    beneficios.Valor("CBSCreditoPresumidoValor", 0, cbs.gCBSCredPres.vCredPresCBS);

    no.Valor("IBSValorTotal", 0, declarados.ValorIbsEstadual + declarados.ValorIbsMunicipal);
    no.Valor("ValorTotalComTributos", 0, NFSe->Servico.Valores.ValorTotalNotaFiscal);
    no.Texto("LocalidadeIncidenciaCod", 7, 0, calculados.cLocalidadeIncid);
    no.Texto("LocalidadeIncidenciaNome", 100, 0, calculados.xLocalidadeIncid);
    no.Valor("PercRedutorCompraGov", 0, calculados.pRedutor);
    return no;
}
