// The INI form of the national layout: a DPS to be sent ("RPS") or an issued invoice ("NFSE"). Each section's keys are
// listed once and serve the writer and the reader. Sections that are not here are those of the general form.

#include "dfe/DFeTexto.h"
#include "nfse/layouts/national/PadraoNacional.GravarXml.h"
#include "nfse/layouts/national/PadraoNacional.LerXml.h"
#include "nfse/model/SecaoIni.h"
#include "nfse/model/ServicoNacional.h"

using P = INFSeXProvider;

namespace {

void Endereco(TSecaoIni &s, TEndereco &e)
{
    s.Texto("Logradouro", e.Endereco);
    s.Texto("Numero", e.Numero);
    s.Texto("Complemento", e.Complemento);
    s.Texto("Bairro", e.Bairro);
}

void EnderecoComMunicipio(TSecaoIni &s, TEndereco &e)
{
    s.Texto("CodigoMunicipio", e.CodigoMunicipio);
    s.Texto("CEP", e.CEP);
    s.Inteiro("CodigoPais", e.CodigoPais);
    s.Texto("xMunicipio", e.xMunicipio);
    s.Texto("UF", e.UF);
    Endereco(s, e);
}

void Contato(TSecaoIni &s, TContato &c)
{
    s.Texto("Telefone", c.Telefone);
    s.Texto("Email", c.Email);
}

void Identificacao(TSecaoIni &s, TIdentificacao &i)
{
    s.Texto("InscricaoMunicipal", i.InscricaoMunicipal);
    s.Texto("NIF", i.Nif);
    s.Codigo("cNaoNIF", i.cNaoNIF, NaoNIFToStr, StrToNaoNIF, "0");
    s.Texto("CAEPF", i.CAEPF);
}

void SecaoIdentificacaoNFSe(TSecaoIni &s, TNFSe &n)
{
    TinfNFSe &nota = n.infNFSe;
    s.Texto("Id", nota.ID);
    s.Texto("xLocEmi", nota.xLocEmi);
    s.Texto("xLocPrestacao", nota.xLocPrestacao);
    s.Texto("nNFSe", nota.nNFSe);
    s.Inteiro("cLocIncid", nota.cLocIncid);
    s.Texto("xLocIncid", nota.xLocIncid);
    s.Texto("xTribNac", nota.xTribNac);
    s.Texto("xTribMun", nota.xTribMun);
    s.Texto("xNBS", nota.xNBS);
    s.Texto("verAplic", nota.verAplic);
    s.Codigo("ambGer", nota.ambGer, ambGerToStr, StrToambGer);
    s.Codigo("tpEmis", nota.tpEmis, tpEmisToStr, StrTotpEmis);
    s.Codigo("procEmi", nota.procEmi, procEmiToStr, StrToprocEmi);
    s.Inteiro("cStat", nota.cStat);
    std::string dhProc = DataParaTexto(nota.dhProc, "yyyy-mm-ddThh:nn:ss");
    s.Texto("dhProc", dhProc);
    if (s.Lendo())
        nota.dhProc = TextoParaData(dhProc);
    s.Texto("nDFSe", nota.nDFSe);
    if (!s.Lendo())
        return;
    n.Servico.MunicipioIncidencia = nota.cLocIncid;
    n.Servico.xMunicipioIncidencia = nota.xLocIncid;
    n.Numero = nota.nNFSe;
    n.CodigoVerificacao = nota.ID;
}

void SecaoEmitente(TSecaoIni &s, TDadosPessoa &e)
{
    DocumentoDaPessoa(s, e.Identificacao.CpfCnpj);
    s.Texto("InscricaoMunicipal", e.Identificacao.InscricaoMunicipal);
    s.Texto("RazaoSocial", e.RazaoSocial);
    s.Texto("NomeFantasia", e.NomeFantasia);
    Endereco(s, e.Endereco);
    s.Texto("CodigoMunicipio", e.Endereco.CodigoMunicipio);
    s.Texto("CEP", e.Endereco.CEP);
    s.Texto("xMunicipio", e.Endereco.xMunicipio);
    s.Texto("UF", e.Endereco.UF);
    Contato(s, e.Contato);
}

void SecaoValoresNFSe(TSecaoIni &s, TNFSe &n)
{
    TValoresNfse &v = n.infNFSe.valores;
    s.Decimal("vCalcDR", v.vCalcDR);
    s.Texto("tpBM", v.tpBM);
    s.Decimal("vCalcBM", v.vCalcBM);
    s.Decimal("vBC", v.BaseCalculo);
    s.Decimal("pAliqAplic", v.Aliquota);
    s.Decimal("vISSQN", v.ValorIss);
    s.Decimal("vTotalRet", v.vTotalRet);
    s.Decimal("vLiq", v.ValorLiquidoNfse);
    s.Texto("xOutInf", n.OutrasInformacoes);
}

void SecaoIdentificacaoRps(TSecaoIni &s, TNFSe &n)
{
    s.Texto("Numero", n.IdentificacaoRps.Numero);
    s.Texto("Serie", n.IdentificacaoRps.Serie);
    if (s.Lendo()) {
        if (n.IdentificacaoRps.Numero.empty())
            n.IdentificacaoRps.Numero = "0";
        if (n.IdentificacaoRps.Serie.empty())
            n.IdentificacaoRps.Serie = "0";
    }
    s.Data("DataEmissao", n.DataEmissao);
    s.Data("DataEmissaoRPS", n.DataEmissaoRps);
    if (s.Lendo()) { // files of other programs have one of them
        if (n.DataEmissaoRps.Vazia())
            n.DataEmissaoRps = n.DataEmissao;
        if (n.DataEmissao.Vazia())
            n.DataEmissao = n.DataEmissaoRps;
    }
    s.Data("Competencia", n.Competencia);
    s.Texto("verAplic", n.verAplic);
    if (s.Lendo() && n.verAplic.empty())
        n.verAplic = VersaoDoAplicativo;
    s.Codigo("tpEmit", n.tpEmit, tpEmitToStr, StrTotpEmit, "1");
    s.CodigoEstrito("cMotivoEmisTI", n.cMotivoEmisTI, cMotivoEmisTIToStr, StrTocMotivoEmisTI);
    s.Texto("cLocEmi", n.cLocEmi);
}

void SecaoNFSeSubstituicao(TSecaoIni &s, TSubstituicao &subst)
{
    s.Texto("chSubstda", subst.chSubstda);
    s.Codigo("cMotivo", subst.cMotivo, cMotivoToStr, StrTocMotivo);
    s.Texto("xMotivo", subst.xMotivo);
}

void SecaoPrestador(TSecaoIni &s, TNFSe &n)
{
    TDadosPrestador &p = n.Prestador;
    DocumentoDaPessoa(s, p.IdentificacaoPrestador.CpfCnpj);
    Identificacao(s, p.IdentificacaoPrestador);
    s.Texto("RazaoSocial", p.RazaoSocial);
    s.Texto("NomeFantasia", p.NomeFantasia);
    EnderecoComMunicipio(s, p.Endereco);
    Contato(s, p.Contato);
    s.Codigo("opSimpNac", n.OptanteSN, OptanteSNToStr, StrToOptanteSN, "2");
    s.Codigo("RegimeApuracaoSN", n.RegimeApuracaoSN, RegimeApuracaoSNToStr, StrToRegimeApuracaoSN);
    if (s.Lendo())
        s.Codigo("Regime", n.RegimeEspecialTributacao, &P::RegimeEspecialTributacaoToStr,
                 &P::StrToRegimeEspecialTributacao, "0");
    s.Codigo("RegimeEspTrib", n.RegimeEspecialTributacao, &P::RegimeEspecialTributacaoToStr,
             &P::StrToRegimeEspecialTributacao);
}

void SecaoTomador(TSecaoIni &s, TDadosTomador &t)
{
    DocumentoDaPessoa(s, t.IdentificacaoTomador.CpfCnpj);
    Identificacao(s, t.IdentificacaoTomador);
    s.Texto("RazaoSocial", t.RazaoSocial);
    EnderecoComMunicipio(s, t.Endereco);
    Contato(s, t.Contato);
}

void SecaoIntermediario(TSecaoIni &s, TDadosIntermediario &i)
{
    DocumentoDaPessoa(s, i.Identificacao.CpfCnpj);
    Identificacao(s, i.Identificacao);
    s.Texto("RazaoSocial", i.RazaoSocial);
    EnderecoComMunicipio(s, i.Endereco);
    Contato(s, i.Contato);
}

void SecaoServico(TSecaoIni &s, TDadosServico &v)
{
    s.Texto("CodigoMunicipio", v.CodigoMunicipio);
    s.Inteiro("CodigoPais", v.CodigoPais);
    s.Texto("ItemListaServico", v.ItemListaServico);
    s.Texto("CodigoTributacaoMunicipio", v.CodigoTributacaoMunicipio);
    s.Texto("CodigoTributacaoNacional", v.CodigoTributacaoNacional);
    s.Texto("Discriminacao", v.Discriminacao);
    s.Texto("CodigoNBS", v.CodigoNBS);
    s.Texto("CodigoInterContr", v.CodigoInterContr);
    s.Inteiro("MunicipioIncidencia", v.MunicipioIncidencia);
    s.Texto("xMunicipioIncidencia", v.xMunicipioIncidencia);
}

void SecaoLocacao(TSecaoIni &s, TLocacao &l)
{
    s.Codigo("categ", l.categ, categToStr, StrTocateg, "1");
    s.Codigo("objeto", l.objeto, objetoToStr, StrToobjeto, "1");
    s.Texto("extensao", l.extensao);
    s.Inteiro("nPostes", l.nPostes);
}

void EnderecoDoLocal(TSecaoIni &s, TEndereco &e)
{
    s.Texto("CEP", e.CEP);
    s.Texto("xMunicipio", e.xMunicipio);
    s.Texto("UF", e.UF);
    Endereco(s, e);
    // These tell an address abroad from one in Brazil.
    s.Texto("CodigoMunicipio", e.CodigoMunicipio);
    s.Inteiro("CodigoPais", e.CodigoPais);
}

void SecaoConstrucaoCivil(TSecaoIni &s, TDadosConstrucaoCivil &o)
{
    s.Texto("CodigoObra", o.CodigoObra);
    s.Texto("inscImobFisc", o.inscImobFisc);
    s.Inteiro("Cib", o.Cib);
    EnderecoDoLocal(s, o.Endereco);
}

void SecaoEvento(TSecaoIni &s, TEvento &e)
{
    s.Texto("xNome", e.xNome);
    s.Data("dtIni", e.dtIni);
    s.Data("dtFim", e.dtFim);
    s.Texto("idAtvEvt", e.idAtvEvt);
    EnderecoDoLocal(s, e.Endereco);
}

void SecaoRodoviaria(TSecaoIni &s, TExplRod &r)
{
    s.Codigo("categVeic", r.categVeic, categVeicToStr, StrTocategVeic, "00");
    s.Inteiro("nEixos", r.nEixos);
    s.Codigo("rodagem", r.rodagem, rodagemToStr, StrTorodagem, "1");
    s.Texto("sentido", r.sentido);
    s.Texto("placa", r.placa);
    s.Texto("codAcessoPed", r.codAcessoPed);
    s.Texto("codContrato", r.codContrato);
}

void SecaoInformacoesComplementares(TSecaoIni &s, TinfoCompl &i)
{
    s.Texto("idDocTec", i.idDocTec);
    s.Texto("docRef", i.docRef);
    s.Texto("xPed", i.xPed);
    s.Texto("xInfComp", i.xInfComp);
}

void SecaoItemPedido(TSecaoIni &s, TgItemPedCollectionItem &i) { s.Texto("xItemPed", i.xItemPed); }

void SecaoValores(TSecaoIni &s, TValores &v)
{
    s.Decimal("ValorRecebido", v.ValorRecebido);
    s.Decimal("ValorServicos", v.ValorServicos);
    s.Decimal("DescontoIncondicionado", v.DescontoIncondicionado);
    s.Decimal("DescontoCondicionado", v.DescontoCondicionado);
    s.Decimal("AliquotaDeducoes", v.AliquotaDeducoes);
    s.Decimal("ValorDeducoes", v.ValorDeducoes);
    s.Decimal("BaseCalculo", v.BaseCalculo);
    s.Decimal("Aliquota", v.Aliquota);
    s.Decimal("ValorIss", v.ValorIss);
    s.Decimal("ValorLiquidoNfse", v.ValorLiquidoNfse);
}

// A date that the file leaves out is that of the reading.
void DataAusente(const TIni &ini, const std::string &secao, std::string_view chave, TDataHora &campo)
{
    if (ini.SecaoExiste(secao) && !ini.ChaveExiste(secao, chave))
        campo = TDataHora::Agora();
}

} // namespace

// --- Writing

std::string TNFSeW_PadraoNacional::GerarIni()
{
    const bool emitida = NFSe->tpXML != txmlRPS;
    const bool comIBSCBS = TemIBSCBS(NFSe->IBSCBS);
    TIni ini;
    ini.QuebradeLinha = FpAOwner->ConfigGeral.QuebradeLinha;
    GerarINISecaoIdentificacaoNFSe(ini);
    if (emitida) {
        GerarINISecaoEmitente(ini);
        GerarINISecaoValoresNFSe(ini);
    }
    GerarINISecaoIdentificacaoRps(ini);
    GerarINISecaoNFSeSubstituicao(ini);
    GerarINISecaoPrestador(ini);
    GerarINISecaoTomador(ini);
    GerarINISecaoIntermediario(ini);
    GerarINISecaoServico(ini);
    GerarINISecaoComercioExterior(ini);
    GerarINISecaoLocacaoSubLocacao(ini);
    GerarINISecaoConstrucaoCivil(ini);
    GerarINISecaoEvento(ini);
    GerarINISecaoRodoviaria(ini);
    GerarINISecaoInformacoesComplementares(ini);
    GerarINISecaogItemPed(ini);
    GerarINISecaoValores(ini);
    GerarINISecaoDocumentosDeducoes(ini);
    GerarINISecaotribMun(ini);
    GerarINISecaotribFederal(ini);
    GerarINISecaototTrib(ini);
    if (comIBSCBS)
        GerarINIIBSCBSDPS(ini, NFSe->IBSCBS);
    if (comIBSCBS && emitida)
        GerarINIIBSCBSNFSe(ini, NFSe->infNFSe.IBSCBS);
    return Trocar(ini.Texto(), "\n\n", "\n");
}

void TNFSeW_PadraoNacional::GerarINISecaoIdentificacaoNFSe(TIni &ini)
{
    const bool emitida = NFSe->tpXML != txmlRPS;
    ini.GravarTexto("IdentificacaoNFSe", "TipoXML", emitida ? "NFSE" : "RPS");
    if (emitida)
        GravarSecao(ini, *FpAOwner, "IdentificacaoNFSe", SecaoIdentificacaoNFSe, *NFSe);
}

void TNFSeW_PadraoNacional::GerarINISecaoEmitente(TIni &ini)
{
    GravarSecao(ini, *FpAOwner, "Emitente", SecaoEmitente, NFSe->infNFSe.emit);
}

void TNFSeW_PadraoNacional::GerarINISecaoValoresNFSe(TIni &ini)
{
    GravarSecao(ini, *FpAOwner, "ValoresNFSe", SecaoValoresNFSe, *NFSe);
}

void TNFSeW_PadraoNacional::GerarINISecaoIdentificacaoRps(TIni &ini)
{
    GravarSecao(ini, *FpAOwner, "IdentificacaoRps", SecaoIdentificacaoRps, *NFSe);
}

void TNFSeW_PadraoNacional::GerarINISecaoNFSeSubstituicao(TIni &ini)
{
    GravarSecao(ini, *FpAOwner, "NFSeSubstituicao", SecaoNFSeSubstituicao, NFSe->subst);
}

void TNFSeW_PadraoNacional::GerarINISecaoPrestador(TIni &ini)
{
    GravarSecao(ini, *FpAOwner, "Prestador", SecaoPrestador, *NFSe);
}

void TNFSeW_PadraoNacional::GerarINISecaoTomador(TIni &ini)
{
    GravarSecao(ini, *FpAOwner, "Tomador", SecaoTomador, NFSe->Tomador);
}

void TNFSeW_PadraoNacional::GerarINISecaoIntermediario(TIni &ini)
{
    GravarSecao(ini, *FpAOwner, "Intermediario", SecaoIntermediario, NFSe->Intermediario);
}

void TNFSeW_PadraoNacional::GerarINISecaoServico(TIni &ini)
{
    GravarSecao(ini, *FpAOwner, "Servico", SecaoServico, NFSe->Servico);
}

void TNFSeW_PadraoNacional::GerarINISecaoLocacaoSubLocacao(TIni &ini)
{
    GravarSecao(ini, *FpAOwner, "LocacaoSubLocacao", SecaoLocacao, NFSe->Servico.Locacao);
}

void TNFSeW_PadraoNacional::GerarINISecaoConstrucaoCivil(TIni &ini)
{
    GravarSecao(ini, *FpAOwner, "ConstrucaoCivil", SecaoConstrucaoCivil, NFSe->ConstrucaoCivil);
}

void TNFSeW_PadraoNacional::GerarINISecaoEvento(TIni &ini)
{
    GravarSecao(ini, *FpAOwner, "Evento", SecaoEvento, NFSe->Servico.Evento);
}

void TNFSeW_PadraoNacional::GerarINISecaoRodoviaria(TIni &ini)
{
    GravarSecao(ini, *FpAOwner, "Rodoviaria", SecaoRodoviaria, NFSe->Servico.ExplRod);
}

void TNFSeW_PadraoNacional::GerarINISecaoInformacoesComplementares(TIni &ini)
{
    GravarSecao(ini, *FpAOwner, "InformacoesComplementares", SecaoInformacoesComplementares, NFSe->Servico.infoCompl);
}

void TNFSeW_PadraoNacional::GerarINISecaogItemPed(TIni &ini)
{
    GravarListaIni(ini, *FpAOwner, "gItemPed", 2, SecaoItemPedido, NFSe->Servico.infoCompl.gItemPed);
}

void TNFSeW_PadraoNacional::GerarINISecaoValores(TIni &ini)
{
    GravarSecao(ini, *FpAOwner, "Valores", SecaoValores, NFSe->Servico.Valores);
}

void TNFSeW_PadraoNacional::GerarINISecaoDocumentosDeducoes(TIni &ini)
{
    GravarDocumentosDeducoes(ini, *FpAOwner, NFSe->Servico.Valores.DocDeducao);
}

// --- Reading

bool TNFSeR_PadraoNacional::LerIni()
{
    TIni ini;
    CarregarIniTextoOuArquivo(Arquivo, ini);
    FpTipoXML = ini.LerTexto("IdentificacaoNFSe", "TipoXML");
    tpXML = NFSe->tpXML = FpTipoXML == "NFSE" ? txmlNFSe : txmlRPS;
    if (tpXML == txmlNFSe)
        LerIniNFSe(ini);
    LerIniRps(ini);
    if (tpXML == txmlNFSe) {
        LerINIIBSCBSNFSe(ini, NFSe->infNFSe.IBSCBS);
        DerivarValoresIni();
    }
    return true;
}

void TNFSeR_PadraoNacional::LerIniNFSe(const TIni &ini)
{
    LerINISecaoIdentificacaoNFSe(ini);
    LerINISecaoEmitente(ini);
    LerINISecaoValoresNFSe(ini);
}

void TNFSeR_PadraoNacional::LerIniRps(const TIni &ini)
{
    LerINISecaoIdentificacaoRps(ini);
    LerINISecaoNFSeSubstituicao(ini);
    LerINISecaoPrestador(ini);
    LerINISecaoTomador(ini);
    LerINISecaoIntermediario(ini);
    LerINISecaoServico(ini);
    LerINISecaoComercioExterior(ini);
    LerINISecaoLocacaoSubLocacao(ini);
    LerINISecaoConstrucaoCivil(ini);
    LerINISecaoEvento(ini);
    LerINISecaoRodoviaria(ini);
    LerINISecaoInformacoesComplementares(ini);
    LerINISecaogItemPed(ini);
    LerINISecaoValores(ini);
    if (tpXML == txmlRPS)
        LerINISecaoValoresNFSe(ini);
    LerINISecaoDocumentosDeducoes(ini);
    LerINISecaotribMun(ini);
    LerINISecaotribFederal(ini);
    LerINISecaototTrib(ini);
    LerINIIBSCBSDPS(ini, NFSe->IBSCBS);
}

void TNFSeR_PadraoNacional::DerivarValoresIni()
{
    TValores &valores = NFSe->Servico.Valores;
    if (valores.BaseCalculo == 0 && valores.ValorLiquidoNfse == 0 && valores.ValorTotalNotaFiscal == 0)
        valores.BaseCalculo =
            Arredondar(valores.ValorServicos - valores.ValorDeducoes - valores.DescontoIncondicionado);
    DerivarValores();
}

void TNFSeR_PadraoNacional::LerINISecaoIdentificacaoNFSe(const TIni &ini)
{
    if (tpXML == txmlNFSe)
        LerSecao(ini, *FpAOwner, "IdentificacaoNFSe", SecaoIdentificacaoNFSe, *NFSe);
}

void TNFSeR_PadraoNacional::LerINISecaoEmitente(const TIni &ini)
{
    TDadosPessoa &emitente = NFSe->infNFSe.emit;
    if (!LerSecao(ini, *FpAOwner, "Emitente", SecaoEmitente, emitente))
        return;
    CompletarMunicipio(emitente.Endereco);
    CopiarEmitente(NFSe->Prestador);
}

void TNFSeR_PadraoNacional::LerINISecaoValoresNFSe(const TIni &ini)
{
    if (!LerSecao(ini, *FpAOwner, "ValoresNFSe", SecaoValoresNFSe, *NFSe))
        return;
    const TValoresNfse &lidos = NFSe->infNFSe.valores;
    TValores &valores = NFSe->Servico.Valores;
    NFSe->OutrasInformacoes = RestaurarQuebras(NFSe->OutrasInformacoes);
    if (!lidos.tpBM.empty())
        LerCodigo(valores.tribMun.tpBM, lidos.tpBM, StrTotpBM);
    const std::pair<double &, double> campos[] = {
        {valores.BaseCalculo, lidos.BaseCalculo},     {valores.Aliquota, lidos.Aliquota},
        {valores.ValorIss, lidos.ValorIss},           {valores.ValorIssRetido, lidos.ValorIss},
        {valores.RetencoesFederais, lidos.vTotalRet}, {valores.ValorLiquidoNfse, lidos.ValorLiquidoNfse}};
    for (const auto &[campo, lido] : campos)
        if (campo == 0)
            campo = lido;
}

void TNFSeR_PadraoNacional::LerINISecaoIdentificacaoRps(const TIni &ini)
{
    LerSecao(ini, *FpAOwner, "IdentificacaoRps", SecaoIdentificacaoRps, *NFSe);
}

void TNFSeR_PadraoNacional::LerINISecaoNFSeSubstituicao(const TIni &ini)
{
    LerSecao(ini, *FpAOwner, "NFSeSubstituicao", SecaoNFSeSubstituicao, NFSe->subst);
}

void TNFSeR_PadraoNacional::LerINISecaoPrestador(const TIni &ini)
{
    LerSecao(ini, *FpAOwner, "Prestador", SecaoPrestador, *NFSe);
}

void TNFSeR_PadraoNacional::LerINISecaoTomador(const TIni &ini)
{
    LerSecao(ini, *FpAOwner, "Tomador", SecaoTomador, NFSe->Tomador);
}

void TNFSeR_PadraoNacional::LerINISecaoIntermediario(const TIni &ini)
{
    LerSecao(ini, *FpAOwner, "Intermediario", SecaoIntermediario, NFSe->Intermediario);
}

void TNFSeR_PadraoNacional::LerINISecaoServico(const TIni &ini)
{
    if (LerSecao(ini, *FpAOwner, "Servico", SecaoServico, NFSe->Servico))
        NFSe->Servico.Discriminacao = RestaurarQuebras(NFSe->Servico.Discriminacao);
}

void TNFSeR_PadraoNacional::LerINISecaoLocacaoSubLocacao(const TIni &ini)
{
    LerSecao(ini, *FpAOwner, "LocacaoSubLocacao", SecaoLocacao, NFSe->Servico.Locacao);
}

void TNFSeR_PadraoNacional::LerINISecaoConstrucaoCivil(const TIni &ini)
{
    LerSecao(ini, *FpAOwner, "ConstrucaoCivil", SecaoConstrucaoCivil, NFSe->ConstrucaoCivil);
}

void TNFSeR_PadraoNacional::LerINISecaoRodoviaria(const TIni &ini)
{
    LerSecao(ini, *FpAOwner, "Rodoviaria", SecaoRodoviaria, NFSe->Servico.ExplRod);
}

void TNFSeR_PadraoNacional::LerINISecaoInformacoesComplementares(const TIni &ini)
{
    TinfoCompl &info = NFSe->Servico.infoCompl;
    if (LerSecao(ini, *FpAOwner, "InformacoesComplementares", SecaoInformacoesComplementares, info))
        info.xInfComp = RestaurarQuebras(info.xInfComp);
}

void TNFSeR_PadraoNacional::LerINISecaogItemPed(const TIni &ini)
{
    LerListaIni(ini, *FpAOwner, "gItemPed", 2, SecaoItemPedido, NFSe->Servico.infoCompl.gItemPed);
}

void TNFSeR_PadraoNacional::LerINISecaoValores(const TIni &ini)
{
    LerSecao(ini, *FpAOwner, "Valores", SecaoValores, NFSe->Servico.Valores);
}

void TNFSeR_PadraoNacional::LerINISecaoDocumentosDeducoes(const TIni &ini)
{
    TDocDeducaoCollection &lista = NFSe->Servico.Valores.DocDeducao;
    LerDocumentosDeducoes(ini, *FpAOwner, lista);
    for (std::size_t i = 0; i < lista.Count(); ++i)
        DataAusente(ini, SecaoNumerada("DocumentosDeducoes", i, 3), "dtEmiDoc", lista.Items[i].dtEmiDoc);
}

void TNFSeR_PadraoNacional::LerINISecaoEvento(const TIni &ini)
{
    LerSecao(ini, *FpAOwner, "Evento", SecaoEvento, NFSe->Servico.Evento);
    DataAusente(ini, "Evento", "dtIni", NFSe->Servico.Evento.dtIni);
    DataAusente(ini, "Evento", "dtFim", NFSe->Servico.Evento.dtFim);
}

void TNFSeR_PadraoNacional::LerINISecaotribMun(const TIni &ini)
{
    TNFSeRClass::LerINISecaotribMun(ini);
    DefinirIssRetido();
}

void TNFSeR_PadraoNacional::LerINISecaotribFederal(const TIni &ini)
{
    TNFSeRClass::LerINISecaotribFederal(ini);
    CopiarTributosFederais();
}
