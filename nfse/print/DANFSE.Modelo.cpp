#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeXConfiguracoes.h"
#include "nfse/model/NFSeXClass.h"
#include "nfse/print/DANFSE.Dados.h"

// The invoice's members under the paths of the national document.

namespace {

std::string RegimeEspecialNacional(TnfseRegimeEspecialTributacao regime)
{
    switch (regime) {
    case retCooperativa:
        return "1";
    case retEstimativa:
        return "2";
    case retMicroempresaMunicipal:
        return "3";
    case retNotarioRegistrador:
        return "4";
    case retISSQNAutonomos:
        return "5";
    case retSociedadeProfissionais:
    case retISSQNSociedade:
        return "6";
    case retOutros:
        return "9";
    default:
        return "";
    }
}

std::string OpcaoSimples(const TNFSe &nfse)
{
    // City layouts only know yes or no.
    if (nfse.OptanteSN != osnNaoOptante || nfse.OptanteSimplesNacional != snSim)
        return OptanteSNToStr(nfse.OptanteSN);
    return OptanteSNToStr(nfse.OptanteMEISimei == snSim ? osnOptanteMEI : osnOptanteMEEPP);
}

std::string Inteiro(int valor) { return valor == 0 ? "" : std::to_string(valor); }
std::string Primeiro(const std::string &a, const std::string &b) { return a.empty() ? b : a; }
double Primeiro(double a, double b) { return a != 0 ? a : b; }

class TLeitorDoModelo {
public:
    TLeitorDoModelo(TDadosDANFSE &dados, const TNFSe &nfse) : Dados(dados), n(nfse) {}

    void Emissao()
    {
        const TinfNFSe &i = n.infNFSe;
        const TDadosPrestador &prestador = n.Prestador;
        Dados.Abrir("N");
        Texto("N/@Id", i.ID);
        Texto("N/nNFSe", Primeiro(i.nNFSe, n.Numero));
        Data("N/dhProc", i.dhProc.Vazia() ? n.DataEmissao : i.dhProc);
        Texto("N/cStat", Inteiro(i.cStat));
        Texto("N/xLocEmi", Primeiro(i.xLocEmi, prestador.Endereco.xMunicipio));
        Texto("N/emit/enderNac/UF", Primeiro(i.UFLocEmi, prestador.Endereco.UF));
        Texto("N/xLocPrestacao", Primeiro(i.xLocPrestacao, n.Servico.MunicipioPrestacaoServico));
        Texto("N/cLocIncid", Inteiro(i.cLocIncid != 0 ? i.cLocIncid : n.Servico.MunicipioIncidencia));
        Texto("N/xLocIncid", Primeiro(i.xLocIncid, n.Servico.xMunicipioIncidencia));
        Texto("N/xTribNac", Primeiro(i.xTribNac, n.Servico.xItemListaServico));
        Texto("N/xTribMun", Primeiro(i.xTribMun, n.Servico.xCodigoTributacaoMunicipio));
        // An issued national invoice always has a status; without one the first member says nothing.
        if (i.cStat != 0)
            Texto("N/ambGer", ambGerToStr(i.ambGer));

        const TValoresNfse &v = i.valores;
        const TValores &s = n.Servico.Valores;
        Valor("N/valores/vCalcDR", v.vCalcDR);
        Texto("N/valores/tpBM", v.tpBM);
        Valor("N/valores/vCalcBM", v.vCalcBM);
        Valor("N/valores/vBC", Primeiro(v.BaseCalculo, s.BaseCalculo));
        Valor("N/valores/pAliqAplic", Primeiro(v.Aliquota, s.Aliquota));
        Valor("N/valores/vISSQN", Primeiro(v.ValorIss, s.ValorIss));
        Valor("N/valores/vTotalRet", v.vTotalRet);
        Valor("N/valores/vLiq", Primeiro(v.ValorLiquidoNfse, s.ValorLiquidoNfse));

        const TIBSCBSNfse &c = i.IBSCBS;
        Texto("C/cLocalidadeIncid", Inteiro(c.cLocalidadeIncid));
        Texto("C/xLocalidadeIncid", c.xLocalidadeIncid);
        Valor("C/valores/vBC", c.valores.vBC);
        Valor("C/valores/uf/pIBSUF", c.valores.uf.pIBSUF);
        Valor("C/valores/uf/pRedAliqUF", c.valores.uf.pRedAliqUF);
        Valor("C/valores/uf/pAliqEfetUF", c.valores.uf.pAliqEfetUF);
        Valor("C/valores/mun/pIBSMun", c.valores.mun.pIBSMun);
        Valor("C/valores/mun/pRedAliqMun", c.valores.mun.pRedAliqMun);
        Valor("C/valores/mun/pAliqEfetMun", c.valores.mun.pAliqEfetMun);
        Valor("C/valores/fed/pCBS", c.valores.fed.pCBS);
        Valor("C/valores/fed/pRedAliqCBS", c.valores.fed.pRedAliqCBS);
        Valor("C/valores/fed/pAliqEfetCBS", c.valores.fed.pAliqEfetCBS);
        Valor("C/totCIBS/vTotNF", c.totCIBS.vTotNF);
        Valor("C/totCIBS/gIBS/vIBSTot", c.totCIBS.gIBS.vIBSTot);
        Valor("C/totCIBS/gIBS/gIBSUFTot/vIBSUF", c.totCIBS.gIBS.gIBSUFTot.vIBSUF);
        Valor("C/totCIBS/gIBS/gIBSMunTot/vIBSMun", c.totCIBS.gIBS.gIBSMunTot.vIBSMun);
        Valor("C/totCIBS/gCBS/vCBS", c.totCIBS.gCBS.vCBS);
    }

    void Declaracao(bool producao)
    {
        Texto("D/tpAmb", producao ? "1" : "2");
        Data("D/dhEmi", n.DataEmissaoRps.Vazia() ? n.DataEmissao : n.DataEmissaoRps);
        Texto("D/serie", n.IdentificacaoRps.Serie);
        Texto("D/nDPS", n.IdentificacaoRps.Numero);
        Data("D/dCompet", n.Competencia.Vazia() ? n.DataEmissao : n.Competencia);
        Texto("D/tpEmit", tpEmitToStr(n.tpEmit));
        Texto("D/cLocEmi", Primeiro(n.cLocEmi, n.Prestador.Endereco.CodigoMunicipio));
        Texto("D/subst/chSubstda", n.subst.chSubstda);

        const TDadosPrestador &prestador = n.Prestador;
        Pessoa("D/prest", prestador.IdentificacaoPrestador, prestador.RazaoSocial, prestador.Endereco,
               prestador.Contato);
        Texto("R/opSimpNac", OpcaoSimples(n));
        if (n.OptanteSN == osnOptanteMEEPP)
            Texto("R/regApTribSN", RegimeApuracaoSNToStr(n.RegimeApuracaoSN));
        Texto("R/regEspTrib", RegimeEspecialNacional(n.RegimeEspecialTributacao));
        Pessoa("D/toma", n.Tomador.IdentificacaoTomador, n.Tomador.RazaoSocial, n.Tomador.Endereco, n.Tomador.Contato);
        Pessoa("D/interm", n.Intermediario.Identificacao, n.Intermediario.RazaoSocial, n.Intermediario.Endereco,
               n.Intermediario.Contato);
        Servico();
        Valores();
        if (!n.IBSCBS.cIndOp.empty())
            IbsCbs();
    }

private:
    TDadosDANFSE &Dados;
    const TNFSe &n;

    void Texto(std::string_view caminho, std::string_view valor) { Dados.Acrescentar(caminho, Aparar(valor)); }

    void Valor(std::string_view caminho, double valor)
    {
        if (valor != 0)
            Dados.Acrescentar(caminho, DecimalParaTexto(Arredondar(valor)));
    }

    void Data(std::string_view caminho, TDataHora data)
    {
        if (!data.Vazia())
            Texto(caminho, DataParaTexto(data, "yyyy-mm-dd") + "T" + DataParaTexto(data, "hh:nn:ss"));
    }

    void Documento(const std::string &p, const std::string &cpfCnpj, const std::string &nif)
    {
        const std::string numero = SoLetrasENumeros(cpfCnpj);
        Texto(p + (numero.size() == 11 ? "/CPF" : "/CNPJ"), numero);
        Texto(p + "/NIF", nif);
    }

    void Pessoa(const std::string &p, const TIdentificacao &identificacao, const std::string &nome,
                const TEndereco &endereco, const TContato &contato)
    {
        Documento(p, identificacao.CpfCnpj, Primeiro(identificacao.Nif, identificacao.DocEstrangeiro));
        Texto(p + "/xNome", nome);
        if (!Dados.Tem(p))
            return;
        Texto(p + "/IM", identificacao.InscricaoMunicipal);
        Texto(p + "/fone", SoNumeros(contato.DDD + contato.Telefone));
        Texto(p + "/email", contato.Email);
        if (endereco.UF == "EX" || endereco.CodigoMunicipio == "9999999" ||
            (endereco.CodigoPais != 0 && endereco.CodigoPais != CodigoDoBrasil)) {
            Texto(p + "/end/endExt/xCidade", endereco.xMunicipio);
            Texto(p + "/end/endExt/xEstProvReg", endereco.UF == "EX" ? "" : endereco.UF);
            Texto(p + "/end/endExt/cEndPost", endereco.CEP);
        } else {
            Texto(p + "/end/endNac/cMun", endereco.CodigoMunicipio);
            Texto(p + "/end/endNac/xMun", endereco.xMunicipio);
            Texto(p + "/end/endNac/UF", endereco.UF);
            Texto(p + "/end/endNac/CEP", SoNumeros(endereco.CEP));
        }
        Texto(p + "/end/xLgr", endereco.Endereco);
        Texto(p + "/end/nro", endereco.Numero);
        Texto(p + "/end/xCpl", endereco.Complemento);
        Texto(p + "/end/xBairro", endereco.Bairro);
    }

    void Servico()
    {
        const TDadosServico &s = n.Servico;
        if (s.CodigoPais != 0 && s.CodigoPais != CodigoDoBrasil)
            Texto("S/locPrest/cPaisPrestacao", CodigoPaisToSiglaISO2(s.CodigoPais));
        else
            Texto("S/locPrest/cLocPrestacao", s.CodigoMunicipio);
        const std::string codigo = SoNumeros(s.ItemListaServico);
        Texto("S/cServ/cTribNac", codigo.size() == 6 ? codigo : s.ItemListaServico);
        Texto("S/cServ/cTribMun", s.CodigoTributacaoMunicipio);
        Texto("S/cServ/cNBS", SoNumeros(s.CodigoNBS));
        std::string itens; // some cities return the description in them alone
        for (const TItemServicoCollectionItem &item : s.ItemServico)
            itens += (itens.empty() ? "" : "\n") + item.Descricao;
        Texto("S/cServ/xDescServ", Primeiro(Aparar(s.Discriminacao), itens));
        Texto("S/obra/cObra", n.ConstrucaoCivil.CodigoObra);
        Texto("S/obra/inscImobFisc", n.ConstrucaoCivil.inscImobFisc);
        Texto("S/atvEvento/idAtvEvt", s.Evento.idAtvEvt);
        Texto("S/infoCompl/idDocTec", s.infoCompl.idDocTec);
        Texto("S/infoCompl/docRef", s.infoCompl.docRef);
        Texto("S/infoCompl/xPed", s.infoCompl.xPed);
        for (const TgItemPedCollectionItem &item : s.infoCompl.gItemPed)
            Texto("S/infoCompl/gItemPed/xItemPed", item.xItemPed);
        Texto("S/infoCompl/xInfComp", Primeiro(s.infoCompl.xInfComp, n.OutrasInformacoes));
    }

    void Valores()
    {
        const TValores &v = n.Servico.Valores;
        Valor("V/vServPrest/vServ", v.ValorServicos);
        Valor("V/vDescCondIncond/vDescIncond", v.DescontoIncondicionado);
        Valor("V/vDescCondIncond/vDescCond", v.DescontoCondicionado);
        Valor("V/vDedRed/vDR", v.ValorDeducoes);

        const TtribMun &m = v.tribMun;
        Texto("M/tribISSQN", tribISSQNToStr(m.tribISSQN));
        Texto("M/cPaisResult", CodigoPaisToSiglaISO2(m.cPaisResult));
        Texto("M/tpImunidade", tpImunidadeToStr(m.tpImunidade));
        Texto("M/exigSusp/tpSusp", tpSuspToStr(m.tpSusp));
        Texto("M/exigSusp/nProcesso", m.nProcesso);
        Valor("M/BM/vRedBCBM", m.vRedBCBM);
        Valor("M/BM/pRedBCBM", m.pRedBCBM);
        const bool retido = v.IssRetido == stRetencao || (v.ValorIssRetido > 0 && m.tpRetISSQN == trNaoRetido);
        Texto("M/tpRetISSQN", tpRetISSQNToStr(retido ? trRetidoPeloTomador : m.tpRetISSQN));

        const TtribFed &f = v.tribFed;
        Valor("F/vRetIRRF", Primeiro(f.vRetIRRF, v.ValorIr));
        Valor("F/vRetCP", Primeiro(f.vRetCP, v.ValorInss));
        Valor("F/vRetCSLL", Primeiro(f.vRetCSLL, v.ValorCsll));
        Valor("F/piscofins/vPis", Primeiro(f.vPis, v.ValorPis));
        Valor("F/piscofins/vCofins", Primeiro(f.vCofins, v.ValorCofins));
        Texto("F/piscofins/tpRetPisCofins", tpRetPisCofinsToStr(f.tpRetPisCofins));

        const TtotTrib &t = v.totTrib;
        Valor("V/trib/totTrib/vTotTrib/vTotTribFed", t.vTotTribFed);
        Valor("V/trib/totTrib/vTotTrib/vTotTribEst", t.vTotTribEst);
        Valor("V/trib/totTrib/vTotTrib/vTotTribMun", t.vTotTribMun);
        Valor("V/trib/totTrib/pTotTrib/pTotTribFed", t.pTotTribFed);
        Valor("V/trib/totTrib/pTotTrib/pTotTribEst", t.pTotTribEst);
        Valor("V/trib/totTrib/pTotTrib/pTotTribMun", t.pTotTribMun);
    }

    void IbsCbs()
    {
        const TIBSCBSDPS &i = n.IBSCBS;
        Texto("I/finNFSe", finNFSeToStr(i.finNFSe));
        Texto("I/cIndOp", i.cIndOp);
        Texto("I/indDest", indDestToStr(i.indDest));
        Texto("I/imovel/inscImobFisc", i.imovel.inscImobFisc);
        Texto("I/valores/trib/gIBSCBS/CST", CSTIBSCBSParaTexto(i.valores.trib.gIBSCBS.CST));
        Texto("I/valores/trib/gIBSCBS/cClassTrib", i.valores.trib.gIBSCBS.cClassTrib);

        const TDadosdaPessoa &dest = i.dest;
        if (dest.xNome.empty())
            return;
        const std::string p = "I/dest";
        Documento(p, dest.CNPJCPF, dest.NIF);
        Texto(p + "/xNome", dest.xNome);
        Texto(p + "/fone", SoNumeros(dest.fone));
        Texto(p + "/email", dest.email);
        if (dest.ender.endExt.cPais != 0 && dest.ender.endExt.cPais != CodigoDoBrasil) {
            Texto(p + "/end/endExt/xCidade", dest.ender.endExt.xCidade);
            Texto(p + "/end/endExt/xEstProvReg", dest.ender.endExt.xEstProvReg);
            Texto(p + "/end/endExt/cEndPost", dest.ender.endExt.cEndPost);
        } else {
            Texto(p + "/end/endNac/cMun", Inteiro(dest.ender.endNac.cMun));
            Texto(p + "/end/endNac/CEP", SoNumeros(dest.ender.endNac.CEP));
        }
        Texto(p + "/end/xLgr", dest.ender.xLgr);
        Texto(p + "/end/nro", dest.ender.nro);
        Texto(p + "/end/xCpl", dest.ender.xCpl);
        Texto(p + "/end/xBairro", dest.ender.xBairro);
    }
};

} // namespace

void TDadosDANFSE::CompletarPrestador(const TEmitenteConfNFSe &empresa)
{
    const std::string p = "D/prest";
    if (Texto("D/tpEmit") != "1" || Texto(p + "/CNPJ") + Texto(p + "/CPF") != SoLetrasENumeros(empresa.CNPJ, true))
        return;
    const TDadosEmitente &d = empresa.DadosEmitente;
    const bool comEndereco = Tem(p + "/end");
    // Behind a value of the document these change nothing.
    for (const auto &[campo, valor] : {std::pair<const char *, std::string>{"/IM", empresa.InscMun},
                                       {"/xNome", empresa.RazSocial},
                                       {"/fone", SoNumeros(d.Telefone)},
                                       {"/email", d.Email}})
        Acrescentar(p + campo, Aparar(valor));
    if (comEndereco)
        return;
    for (const auto &[campo, valor] : {std::pair<const char *, std::string>{"/end/endNac/cMun", d.CodigoMunicipio},
                                       {"/end/endNac/CEP", SoNumeros(d.CEP)},
                                       {"/end/xLgr", d.Endereco},
                                       {"/end/nro", d.Numero},
                                       {"/end/xCpl", d.Complemento},
                                       {"/end/xBairro", d.Bairro}})
        Acrescentar(p + campo, Aparar(valor));
}

void TDadosDANFSE::LerNFSe(const TNFSe &nfse, bool emitida, bool producao)
{
    TLeitorDoModelo leitor(*this, nfse);
    if (emitida)
        leitor.Emissao();
    leitor.Declaracao(producao);
}
