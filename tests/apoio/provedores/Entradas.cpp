#include "tests/apoio/provedores/Entradas.h"

#include "dfe/DFeTexto.h"

#include <stdexcept>

namespace {

// An enumeration is given by its place, from 0; the type of an event by its code.
template <class T> void Converter(const std::string &texto, T &campo)
{
    [[maybe_unused]] bool ok = false;
    if constexpr (std::is_same_v<T, std::string>)
        campo = texto;
    else if constexpr (std::is_same_v<T, TDataHora>)
        campo = texto.empty() ? TDataHora() : TextoParaData(texto);
    else if constexpr (std::is_same_v<T, double>)
        campo = TextoParaDecimal(texto);
    else if constexpr (std::is_same_v<T, TtpEvento>)
        campo = StrTotpEvento(ok, texto);
    else
        campo = static_cast<T>(TextoParaInteiro(texto));
}

} // namespace

TEntradas::TEntradas(const TCaso &caso)
{
    Preencher(caso.Operacao);
    for (const TCaso::TChave &campo : caso.Campos("Com"))
        if (!Definir(campo.Nome, campo.Valor))
            throw std::runtime_error(campo.Origem + ": no request has " + campo.Nome);
}

void TEntradas::Preencher(const std::string &operacao)
{
    TpedRegEvento &e = Evento;
    e.tpAmb = 2;
    e.verAplic = "1.0";
    e.dhEvento = TDataHora::De(2026, 11, 6, 9, 0, 0);
    e.chNFSe = "35503082212345678000195000000000007726110000000001";
    e.nPedRegEvento = 1;
    e.tpEvento = teCancelamento;
    e.cMotivo = 2;
    e.xMotivo = "Serviço não prestado & devolvido";

    TInfCancelamento &c = Cancelamento;
    TInfConsultaLinkNFSe &l = Link;
    c.NumeroNFSe = l.NumeroNFSe = "77";
    c.SerieNFSe = l.SerieNFSe = c.SerieRps = l.SerieRps = l.TipoRps = "1";
    c.NumeroRps = l.NumeroRps = 12;
    c.DataEmissaoNFSe = l.DtEmissao = TDataHora::De(2026, 11, 5, 14, 30, 0);
    c.CodCancelamento = "2";
    c.MotCancelamento = e.xMotivo;
    c.CodMunicipio = 3550308;
    c.ValorNFSe = 1500.5;
    l.Competencia = TDataHora::De(2026, 11, 1);
    l.CnpjCpfToma = "11222333000181";

    TInfConsultaNFSe &q = Consulta;
    q.Pagina = l.Pagina = 1;
    q.CodVerificacao = c.CodVerificacao = "ABC123";
    if (operacao == "PorNumero" || operacao == "PorFaixa")
        q.NumeroIniNFSe = q.NumeroFinNFSe = "77";
    else if (operacao == "PorChave")
        q.ChaveNFSe = e.chNFSe;
    else if (operacao == "PorRpsComFiltro")
        q.NumeroRps = NumeroRps;
    else {
        q.DataInicial = TDataHora::De(2026, 11, 1);
        q.DataFinal = TDataHora::De(2026, 11, 30);
    }
    if (operacao == "Prestados")
        q.CNPJPrestador = "12.345.678/0001-95";
    if (operacao == "Tomados")
        q.CNPJTomador = "12.345.678/0001-95";
}

// A name stands for that field in every request that has it.
bool TEntradas::Definir(const std::string &campo, const std::string &valor)
{
    bool existe = false;
    const auto em = [&](const char *nome, auto &...destinos) {
        if (campo != nome)
            return;
        existe = true;
        (Converter(valor, destinos), ...);
    };
    TInfConsultaNFSe &q = Consulta;
    TInfConsultaLinkNFSe &l = Link;
    TInfCancelamento &c = Cancelamento;
    TpedRegEvento &e = Evento;
    em("NumeroLote", NumeroLote, q.NumeroLote, c.NumeroLote);
    em("Protocolo", Protocolo);
    em("NumeroRps", NumeroRps, q.NumeroRps, l.NumeroRps, c.NumeroRps);
    em("ChaveDPS", ChaveDPS);
    em("CodCid", CodCid);
    em("IMPrestador", IMPrestador, q.IMPrestador);
    em("CNPJPrestador", CNPJPrestador, q.CNPJPrestador);
    em("CodServ", CodServ, q.CodServ, c.CodServ);
    em("NumeroBeneficio", NumeroBeneficio);
    em("tpParamMunic", tpParamMunic);
    em("nSeqEvento", nSeqEvento);
    em("NSU", NSU);
    em("tpPeriodo", q.tpPeriodo);
    em("tpRetorno", q.tpRetorno);
    em("NumeroIniNFSe", q.NumeroIniNFSe);
    em("NumeroFinNFSe", q.NumeroFinNFSe);
    em("SerieNFSe", q.SerieNFSe, l.SerieNFSe, c.SerieNFSe);
    em("DataInicial", q.DataInicial);
    em("DataFinal", q.DataFinal);
    em("CNPJTomador", q.CNPJTomador);
    em("IMTomador", q.IMTomador);
    em("CNPJInter", q.CNPJInter);
    em("IMInter", q.IMInter);
    em("RazaoInter", q.RazaoInter);
    em("CadEconomico", q.CadEconomico);
    em("CodVerificacao", q.CodVerificacao, c.CodVerificacao);
    em("ChaveNFSe", q.ChaveNFSe, c.ChaveNFSe, e.chNFSe);
    em("Pagina", q.Pagina, l.Pagina);
    em("DataRecibo", q.DataRecibo);
    em("Competencia", l.Competencia);
    em("DtEmissao", l.DtEmissao);
    em("NumeroNFSe", l.NumeroNFSe, c.NumeroNFSe);
    em("SerieRps", l.SerieRps, c.SerieRps);
    em("TipoRps", l.TipoRps);
    em("DataEmissaoNFSe", c.DataEmissaoNFSe);
    em("CodCancelamento", c.CodCancelamento);
    em("MotCancelamento", c.MotCancelamento);
    em("ValorNFSe", c.ValorNFSe);
    em("email", c.email);
    em("NumeroNFSeSubst", c.NumeroNFSeSubst);
    em("SerieNFSeSubst", c.SerieNFSeSubst);
    em("CodMunicipio", c.CodMunicipio);
    em("CNPJCPFTomador", c.CNPJCPFTomador, l.CnpjCpfToma);
    em("tpAmb", e.tpAmb);
    em("verAplic", e.verAplic);
    em("dhEvento", e.dhEvento);
    em("nPedRegEvento", e.nPedRegEvento);
    em("tpEvento", e.tpEvento, TipoConsultado);
    em("cMotivo", e.cMotivo);
    em("xMotivo", e.xMotivo);
    em("chSubstituta", e.chSubstituta);
    return existe;
}
