#pragma once

#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/layouts/abrasf/ComMensagensABRASF.h"

// The query of an invoice's addresses, which some services add to the messages of ABRASF.
template <class TBase> class TComConsultaDeLink : public TBase {
public:
    using TBase::TBase;

protected:
    // How an invoice is asked for by its RPS; empty where the service does not take that.
    virtual std::string CriterioPorRps(const TInfConsultaLinkNFSe &) const { return {}; }

    void PrepararConsultaLinkNFSe(TNFSeConsultaLinkNFSeResponse &Response) override
    {
        const TEmitenteConfNFSe &emitente = this->Emitente();
        const TInfConsultaLinkNFSe &pedido = Response.InfConsultaLinkNFSe;
        const bool porRps = pedido.NumeroNFSe.empty() && pedido.NumeroRps != 0;
        const bool semNada =
            pedido.NumeroNFSe.empty() && !porRps && pedido.Competencia.Vazia() && pedido.DtEmissao.Vazia();
        for (const auto &[falta, erro] : {std::pair{emitente.CNPJ.empty(), X130},
                                          {emitente.InscMun.empty(), X129},
                                          {semNada, X108},
                                          {porRps && pedido.SerieRps.empty(), X103},
                                          {porRps && pedido.TipoRps.empty(), X104},
                                          {pedido.Pagina == 0, X132}})
            if (falta) {
                Response.Erros.New(erro);
                return;
            }
        TNFSeParamsResponse Params =
            this->NovosParams(tmConsultarLinkNFSe, Response, this->ConfigMsgDados.ConsultarLinkNFSe);
        this->GerarMsgDadosConsultaLinkNFSe(Response, Params);
    }

    void GerarMsgDadosConsultaLinkNFSe(TNFSeConsultaLinkNFSeResponse &Response, TNFSeParamsResponse &Params) override
    {
        const TInfConsultaLinkNFSe &pedido = Response.InfConsultaLinkNFSe;
        const auto periodo = [](const char *nome, const TDataHora &inicio, const TDataHora &fim) {
            return GrupoXml(nome, ElementoData("DataInicial", inicio) + ElementoData("DataFinal", fim));
        };
        std::string criterio;
        if (!pedido.NumeroNFSe.empty()) {
            criterio = Elemento("NumeroNfse", pedido.NumeroNFSe);
        } else if (pedido.NumeroRps != 0 && !CriterioPorRps(pedido).empty()) {
            criterio = CriterioPorRps(pedido);
        } else if (!pedido.DtEmissao.Vazia()) {
            criterio = periodo("PeriodoEmissao", pedido.DtEmissao, pedido.DtEmissao);
        } else if (!pedido.Competencia.Vazia()) {
            const TDataHora inicio = TDataHora::De(pedido.Competencia.Ano(), pedido.Competencia.Mes(), 1);
            const TDataHora proximo = inicio.SomarDias(31); // within the next month
            const TDataHora fim = TDataHora::De(proximo.Ano(), proximo.Mes(), 1).SomarDias(-1);
            criterio = periodo("PeriodoCompetencia", inicio, std::min(fim, TDataHora::Hoje()));
        }
        Response.ArquivoEnvio = this->Raiz(Params, this->GrupoPrestador(tmConsultarLinkNFSe, "Prestador", Params) +
                                                       criterio + Elemento("Pagina", std::to_string(pedido.Pagina)));
    }

    void TratarRetornoConsultaLinkNFSe(TNFSeConsultaLinkNFSeResponse &Response) override
    {
        this->LerResposta(Response, [&](TXmlNode raiz) {
            const TInfConsultaLinkNFSe &pedido = Response.InfConsultaLinkNFSe;
            const auto texto = [](TXmlNode no, std::initializer_list<const char *> nomes) {
                std::string achado;
                for (const char *nome : nomes)
                    if (achado.empty())
                        achado = LerConteudoTipado(Filho(no, nome), tcStr).Texto();
                return achado;
            };
            for (const TXmlNode links : Filhos(Filho(raiz, "ListaLinks"), "Links")) {
                const TXmlNode rps = Filho(links, {"IdentificacaoDps", "IdentificacaoRps"});
                TNFSeResumoCollectionItem &resumo = Response.Resumos.New();
                resumo.NumeroNota = texto(Filho(links, "IdentificacaoNfse"), {"nDFSe", "Numero"});
                resumo.NumeroRps = texto(rps, {"NumDPS", "Numero"});
                resumo.SerieRps = texto(rps, {"SerieDPS", "Serie"});
                resumo.Link = texto(links, {"UrlVisualizacaoNfse"});
                resumo.LinkVerificacao = texto(links, {"UrlVerificaAutenticidade"});

                // The page may hold the invoices of others: the response is for the one that was asked for.
                const auto mesmo = [](const std::string &pedida, const std::string &achada) {
                    return pedida.empty() || pedida == "0" || TNotasFiscais::MesmoNumero(pedida, achada);
                };
                const bool pedida = pedido.NumeroNFSe.empty()
                                        ? mesmo(std::to_string(pedido.NumeroRps), resumo.NumeroRps)
                                        : mesmo(pedido.NumeroNFSe, resumo.NumeroNota);
                if (resumo.Link.empty() || !pedida)
                    continue;
                Response.NumeroNota = resumo.NumeroNota;
                Response.NumeroRps = resumo.NumeroRps;
                Response.SerieRps = resumo.SerieRps;
                Response.Link = resumo.Link;
                Response.LinkVerificacao = resumo.LinkVerificacao;
            }
        });
    }
};
