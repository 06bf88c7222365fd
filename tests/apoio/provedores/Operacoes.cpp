#include "tests/apoio/provedores/Operacoes.h"

#include <algorithm>
#include <stdexcept>

namespace {

const std::string Chave = "35503082212345678000195000000000007726110000000001";

TInfConsultaNFSe Consulta(TtpConsulta tipo)
{
    TInfConsultaNFSe c;
    c.tpConsulta = tipo;
    c.NumeroIniNFSe = c.NumeroFinNFSe = "77";
    if (tipo != tcPorNumero && tipo != tcPorFaixa) {
        c.NumeroIniNFSe.clear();
        c.NumeroFinNFSe.clear();
        c.DataInicial = TDataHora::De(2026, 11, 1);
        c.DataFinal = TDataHora::De(2026, 11, 30);
    }
    c.tpPeriodo = tpEmissao;
    c.Pagina = 1;
    c.CodVerificacao = "ABC123";
    if (tipo == tcServicoPrestado)
        c.CNPJPrestador = "12.345.678/0001-95";
    if (tipo == tcServicoTomado)
        c.CNPJTomador = "12.345.678/0001-95";
    return c;
}

TInfCancelamento Cancelamento()
{
    TInfCancelamento c;
    c.NumeroNFSe = "77";
    c.SerieNFSe = "1";
    c.CodCancelamento = "2";
    c.MotCancelamento = "Serviço não prestado & devolvido";
    c.CodVerificacao = "ABC123";
    c.CodMunicipio = 3550308;
    c.NumeroRps = 12;
    c.SerieRps = "1";
    c.ValorNFSe = 1500.5;
    c.DataEmissaoNFSe = TDataHora::De(2026, 11, 5, 14, 30, 0);
    return c;
}

TInfEvento Evento()
{
    TpedRegEvento e;
    e.tpAmb = 2;
    e.verAplic = "1.0";
    e.dhEvento = TDataHora::De(2026, 11, 6, 9, 0, 0);
    e.chNFSe = Chave;
    e.nPedRegEvento = 1;
    e.tpEvento = TtpEvento::teCancelamento;
    e.cMotivo = 2;
    e.xMotivo = "Serviço não prestado & devolvido";
    return {e};
}

using R = const TNFSeWebserviceResponse &;
using S = TNFSeXServicosDispobilizados;

const TOperacaoDeTeste Tabela[] = {
    {"Emitir", nullptr, [](TNFSeX &c, const TCaso &) -> R { return c.Emitir("5"), c.WebService.Emite; }},
    {"EmitirAssincrono", &S::EnviarLoteAssincrono,
     [](TNFSeX &c, const TCaso &) -> R { return c.Emitir("5", meLoteAssincrono), c.WebService.Emite; }},
    {"EmitirSincrono", &S::EnviarLoteSincrono,
     [](TNFSeX &c, const TCaso &) -> R { return c.Emitir("5", meLoteSincrono), c.WebService.Emite; }},
    {"EmitirUnitario", &S::EnviarUnitario,
     [](TNFSeX &c, const TCaso &) -> R { return c.Emitir("5", meUnitario), c.WebService.Emite; }},
    {"TestarEnvio", &S::TestarEnvio,
     [](TNFSeX &c, const TCaso &) -> R { return c.Emitir("5", meTeste), c.WebService.Emite; }},
    {"Situacao", &S::ConsultarSituacao,
     [](TNFSeX &c, const TCaso &) -> R { return c.ConsultarSituacao("7001", "5"), c.WebService.ConsultaSituacao; }},
    {"Lote", &S::ConsultarLote,
     [](TNFSeX &c, const TCaso &) -> R { return c.ConsultarLoteRps("7001", "5"), c.WebService.ConsultaLoteRps; }},
    {"PorRps", &S::ConsultarRps,
     [](TNFSeX &c, const TCaso &) -> R {
         return c.ConsultarNFSePorRps("12", "1", "5", "11222333000181", "ABC123", "1"), c.WebService.ConsultaNFSeporRps;
     }},
    {"PorNumero", &S::ConsultarNfse,
     [](TNFSeX &c, const TCaso &) -> R { return c.ConsultarNFSe(Consulta(tcPorNumero)), c.WebService.ConsultaNFSe; }},
    {"PorFaixa", &S::ConsultarFaixaNfse,
     [](TNFSeX &c, const TCaso &) -> R { return c.ConsultarNFSe(Consulta(tcPorFaixa)), c.WebService.ConsultaNFSe; }},
    {"PorPeriodo", nullptr,
     [](TNFSeX &c, const TCaso &) -> R { return c.ConsultarNFSe(Consulta(tcPorPeriodo)), c.WebService.ConsultaNFSe; }},
    {"Prestados", &S::ConsultarServicoPrestado,
     [](TNFSeX &c, const TCaso &) -> R {
         return c.ConsultarNFSe(Consulta(tcServicoPrestado)), c.WebService.ConsultaNFSe;
     }},
    {"Tomados", &S::ConsultarServicoTomado,
     [](TNFSeX &c, const TCaso &) -> R {
         return c.ConsultarNFSe(Consulta(tcServicoTomado)), c.WebService.ConsultaNFSe;
     }},
    {"PorCodigo", nullptr,
     [](TNFSeX &c, const TCaso &) -> R {
         return c.ConsultarNFSe(Consulta(tcPorCodigoVerificacao)), c.WebService.ConsultaNFSe;
     }},
    {"Cancelar", &S::CancelarNfse,
     [](TNFSeX &c, const TCaso &) -> R { return c.CancelarNFSe(Cancelamento()), c.WebService.CancelaNFSe; }},
    {"Substituir", &S::SubstituirNfse,
     [](TNFSeX &c, const TCaso &) -> R { return c.SubstituirNFSe(Cancelamento()), c.WebService.SubstituiNFSe; }},
    {"GerarToken", &S::GerarToken,
     [](TNFSeX &c, const TCaso &) -> R { return c.GerarToken(), c.WebService.GerarToken; }},
    {"DANFSE", &S::ObterDANFSE,
     [](TNFSeX &c, const TCaso &) -> R { return c.ObterDANFSE(Chave), c.WebService.ObterDANFSE; }},
    {"SeqRps", &S::ConsultarSeqRps,
     [](TNFSeX &c, const TCaso &) -> R {
         return c.ConsultarSeqRps("7107", "456789", "12345678000195"), c.WebService.ConsultarSeqRps;
     }},
    {"PorChave", &S::ConsultarNfseChave,
     [](TNFSeX &c, const TCaso &) -> R { return c.ConsultarNFSePorChave(Chave), c.WebService.ConsultaNFSe; }},
    {"Link", &S::ConsultarLinkNfse,
     [](TNFSeX &c, const TCaso &) -> R {
         return c.ConsultarLinkNFSe({.Competencia = TDataHora::De(2026, 11, 1),
                                     .DtEmissao = TDataHora::De(2026, 11, 5),
                                     .NumeroNFSe = "77",
                                     .SerieNFSe = "1",
                                     .NumeroRps = 12,
                                     .SerieRps = "1",
                                     .TipoRps = "1",
                                     .Pagina = 1,
                                     .CnpjCpfToma = "11222333000181"}),
                c.WebService.ConsultaLinkNFSe;
     }},
    {"EnviarEvento", &S::EnviarEvento,
     [](TNFSeX &c, const TCaso &) -> R { return c.EnviarEvento(Evento()), c.WebService.EnviarEvento; }},
    {"Eventos", &S::ConsultarEvento,
     [](TNFSeX &c, const TCaso &) -> R { return c.ConsultarEvento(Chave), c.WebService.ConsultarEvento; }},
    {"DFe", &S::ConsultarDFe,
     [](TNFSeX &c, const TCaso &) -> R { return c.ConsultarDFe(3), c.WebService.ConsultarDFe; }},
    {"Parametros", &S::ConsultarParam,
     [](TNFSeX &c, const TCaso &) -> R {
         return c.ConsultarParam(TParamMunic::pmAliquota, 3550308, "070201000", TDataHora::De(2026, 11, 1)),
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
