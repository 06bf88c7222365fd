#include "tests/apoio/provedores/Operacoes.h"

#include <algorithm>
#include <stdexcept>

namespace {

using E = const TEntradas &;
using R = const TNFSeWebserviceResponse &;
using S = TNFSeXServicosDispobilizados;

template <TmodoEnvio modo> R Emitir(TNFSeX &c, E e)
{
    c.Emitir(e.NumeroLote, modo);
    return c.WebService.Emite;
}

template <TtpConsulta tipo> R Consultar(TNFSeX &c, E e)
{
    TInfConsultaNFSe consulta = e.Consulta;
    consulta.tpConsulta = tipo;
    c.ConsultarNFSe(consulta);
    return c.WebService.ConsultaNFSe;
}

const TOperacaoDeTeste Tabela[] = {
    {"Emitir", nullptr, tmGerar, Emitir<meAutomatico>},
    {"EmitirAssincrono", &S::EnviarLoteAssincrono, tmRecepcionar, Emitir<meLoteAssincrono>},
    {"EmitirSincrono", &S::EnviarLoteSincrono, tmRecepcionarSincrono, Emitir<meLoteSincrono>},
    {"EmitirUnitario", &S::EnviarUnitario, tmGerar, Emitir<meUnitario>},
    {"TestarEnvio", &S::TestarEnvio, tmTeste, Emitir<meTeste>},
    {"PorNumero", &S::ConsultarNfse, tmConsultarNFSe, Consultar<tcPorNumero>},
    {"PorFaixa", &S::ConsultarFaixaNfse, tmConsultarNFSePorFaixa, Consultar<tcPorFaixa>},
    {"PorPeriodo", nullptr, tmConsultarNFSe, Consultar<tcPorPeriodo>},
    {"PorCodigo", nullptr, tmConsultarNFSe, Consultar<tcPorCodigoVerificacao>},
    {"PorChave", &S::ConsultarNfseChave, tmConsultarNFSePorChave, Consultar<tcPorChave>},
    {"Prestados", &S::ConsultarServicoPrestado, tmConsultarNFSeServicoPrestado, Consultar<tcServicoPrestado>},
    {"Tomados", &S::ConsultarServicoTomado, tmConsultarNFSeServicoTomado, Consultar<tcServicoTomado>},
    {"Situacao", &S::ConsultarSituacao, tmConsultarSituacao,
     [](TNFSeX &c, E e) -> R { return c.ConsultarSituacao(e.Protocolo, e.NumeroLote), c.WebService.ConsultaSituacao; }},
    {"Lote", &S::ConsultarLote, tmConsultarLote,
     [](TNFSeX &c, E e) -> R { return c.ConsultarLoteRps(e.Protocolo, e.NumeroLote), c.WebService.ConsultaLoteRps; }},
    {"PorRps", &S::ConsultarRps, tmConsultarNFSePorRps,
     [](TNFSeX &c, E e) -> R {
         return c.ConsultarNFSePorRps(e.NumeroRps, e.Link.SerieRps, e.NumeroLote, e.Link.CnpjCpfToma,
                                      e.Consulta.CodVerificacao, e.Link.TipoRps),
                c.WebService.ConsultaNFSeporRps;
     }},
    {"PorRpsComFiltro", nullptr, tmConsultarNFSePorRps,
     [](TNFSeX &c, E e) -> R { return c.ConsultarNFSePorRps(e.Consulta), c.WebService.ConsultaNFSeporRps; }},
    {"DpsPorChave", nullptr, tmConsultarNFSePorRps,
     [](TNFSeX &c, E e) -> R { return c.ConsultarDPSPorChave(e.ChaveDPS), c.WebService.ConsultaNFSeporRps; }},
    {"Link", &S::ConsultarLinkNfse, tmConsultarLinkNFSe,
     [](TNFSeX &c, E e) -> R { return c.ConsultarLinkNFSe(e.Link), c.WebService.ConsultaLinkNFSe; }},
    {"Cancelar", &S::CancelarNfse, tmCancelarNFSe,
     [](TNFSeX &c, E e) -> R { return c.CancelarNFSe(e.Cancelamento), c.WebService.CancelaNFSe; }},
    {"Substituir", &S::SubstituirNfse, tmSubstituirNFSe,
     [](TNFSeX &c, E e) -> R { return c.SubstituirNFSe(e.Cancelamento), c.WebService.SubstituiNFSe; }},
    {"GerarToken", &S::GerarToken, tmGerarToken,
     [](TNFSeX &c, E) -> R { return c.GerarToken(), c.WebService.GerarToken; }},
    {"DANFSE", &S::ObterDANFSE, tmObterDANFSE,
     [](TNFSeX &c, E e) -> R { return c.ObterDANFSE(e.Evento.chNFSe), c.WebService.ObterDANFSE; }},
    {"SeqRps", &S::ConsultarSeqRps, tmConsultarSeqRps,
     [](TNFSeX &c, E e) -> R {
         return c.ConsultarSeqRps(e.CodCid, e.IMPrestador, e.CNPJPrestador), c.WebService.ConsultarSeqRps;
     }},
    {"EnviarEvento", &S::EnviarEvento, tmEnviarEvento,
     [](TNFSeX &c, E e) -> R { return c.EnviarEvento({e.Evento}), c.WebService.EnviarEvento; }},
    {"Eventos", &S::ConsultarEvento, tmConsultarEvento,
     [](TNFSeX &c, E e) -> R {
         return c.ConsultarEvento(e.Evento.chNFSe, e.TipoConsultado, e.nSeqEvento), c.WebService.ConsultarEvento;
     }},
    {"DFe", &S::ConsultarDFe, tmConsultarDFe,
     [](TNFSeX &c, E e) -> R { return c.ConsultarDFe(e.NSU), c.WebService.ConsultarDFe; }},
    {"Parametros", &S::ConsultarParam, tmConsultarParam,
     [](TNFSeX &c, E e) -> R {
         return c.ConsultarParam(e.tpParamMunic, e.Cancelamento.CodMunicipio, e.CodServ, e.Link.Competencia,
                                 e.NumeroBeneficio),
                c.WebService.ConsultarParam;
     }},
};

} // namespace

std::span<const TOperacaoDeTeste> Operacoes() { return Tabela; }

const TOperacaoDeTeste &OperacaoChamada(std::string_view nome)
{
    const auto achada = std::ranges::find(Tabela, nome, &TOperacaoDeTeste::Nome);
    if (achada == std::end(Tabela))
        throw std::runtime_error("there is no operation " + std::string(nome));
    return *achada;
}
