#pragma once

#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeXProviderBase.h"
#include "nfse/layouts/proprios/CTAConsult.h"
#include "nfse/providers/IPM/IPM.h"

class TNFSeW_CTA200 : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;

    static constexpr std::size_t MaximoDeItens = 5; // each has an element of its own

private:
    TXmlNode GerarIdentificacaoRps();
    TXmlNode GerarServico(std::size_t indice);
    TXmlNode GerarValores();
    TXmlNode GerarInformacoes();
    TXmlNode GerarValoresRetencoes();
    TXmlNode GerarTomador();
    TXmlNode GerarEndereco();

    double FpValorTotalDosServicos = 0;
};

class TNFSeR_CTA200 : public TNFSeR_CTAConsult {
public:
    using TNFSeR_CTAConsult::TNFSeR_CTAConsult;

protected:
    bool Emitida(TXmlNode raiz) const override { return raiz.LocalName() != "Rps"; }
};

// Also for NFOnline.
namespace cta {

// A provider whose answers hold the data of one invoice, or a record "nfse" for each.
template <class TBase> class TComRegistrosDeNfse : public TBase {
public:
    using TBase::TBase;

protected:
    void LerRegistros(TXmlNode raiz, TNFSeWebserviceResponse &Response)
    {
        const std::vector<TXmlNode> registros = Filhos(raiz, "nfse");
        const auto numerada = [](TXmlNode dados) { return NumeroInformado(TextoDoFilho(dados, "numero_nfse")); };
        if (registros.empty() && numerada(raiz)) {
            ipm::LerDados(raiz, {}, Response);
            this->NovoResumo(Response);
        }
        const bool recusaExplicada = Response.Erros.Count() > 0;
        for (const TXmlNode nfse : registros) {
            const TXmlNode dados = Filho(nfse, "nf"), rps = Filho(nfse, "rps");
            if (!numerada(dados)) { // the other records must not make it look issued
                if (!recusaExplicada)
                    Response.Erros.New(X203).NumeroRps = TextoDoFilho(rps, "nro_recibo_provisorio");
                continue;
            }
            Response.NumeroRps = Response.SerieRps = "";
            ipm::LerDados(dados, rps, Response);
            this->NovoResumo(Response);
            this->GuardarNfseRetornada(Response, {.Xml = nfse.OuterXml(),
                                                  .NumeroNFSe = Response.NumeroNota,
                                                  .NumeroRps = Response.NumeroRps,
                                                  .SerieRps = Response.SerieRps,
                                                  .CodigoVerificacao = Response.CodigoVerificacao,
                                                  .Link = Response.Link});
        }
    }
};

} // namespace cta
