#include "nfse/providers/iiBrasil/iiBrasil.h"

#include "dfe/DFeArquivos.h"
#include "dfe/DFeBase.h"
#include "nfse/core/NFSeX.h"
#include "nfse/layouts/abrasf/ABRASFv2.h"
#include "nfse/model/SecaoIni.h"

namespace {

// The service words some refusals as plain text, which the repairs before this one have left escaped.
std::string TextoComoMensagem(std::string_view resposta)
{
    if (TemMarcacaoXml(resposta))
        return std::string(resposta);
    return ListaDeMensagem(Trocar(RestaurarEscapes(resposta), "&amp;", "&"));
}

// A link that is no Base64 is kept as it came: the invoice has been issued all the same.
std::string DecodificarLink(const std::string &link)
{
    try {
        return DeBytes(DecodificarBase64(link));
    } catch (const EDFeException &) {
        return link;
    }
}

class TNFSeR_iiBrasil204 : public TNFSeR_ABRASFv2 {
public:
    using TNFSeR_ABRASFv2::TNFSeR_ABRASFv2;

protected:
    void LerInfDeclaracaoPrestacaoServico(TXmlNode no) override
    {
        TNFSeR_ABRASFv2::LerInfDeclaracaoPrestacaoServico(no);
        const TXmlNode inf = NoOuFilho(no, "InfDeclaracaoPrestacaoServico");
        for (const TXmlNode quarto : Filhos(Filho(inf ? inf : no, "Quartos"), "Quarto")) {
            TQuartoCollectionItem &q = NFSe->Quartos.New();
            q.CodigoInternoQuarto = Inteiro(quarto, "CodigoInternoQuarto");
            q.QtdHospedes = Inteiro(quarto, "QtdHospedes");
            q.CheckIn = ObterConteudo(Filho(quarto, "CheckIn"), tcDat);
            q.QtdDiarias = Inteiro(quarto, "QtdDiaria");
            q.ValorDiaria = Decimal(quarto, "ValorDiaria");
        }
    }

    void LerValores(TXmlNode no) override
    {
        TNFSeR_ABRASFv2::LerValores(no);
        const TXmlNode valores = Filho(no, "Valores");
        if (!valores)
            return;
        NFSe->IBSCBS.valores.Cbs = Decimal(valores, "ValorCbs");
        NFSe->IBSCBS.valores.IbsMunicipal = Decimal(valores, "ValorIbs");
        NFSe->infNFSe.IBSCBS.valores.fed.pCBS = Decimal(valores, "AliquotaCbs");
        NFSe->infNFSe.IBSCBS.valores.mun.pIBSMun = Decimal(valores, "AliquotaIbs");
    }

    void DerivarValores() override
    {
        TNFSeR_ABRASFv2::DerivarValores();
        DefinirIssNaoDevido();
    }

    // The list also ends at a room without its code.
    void LerINISecaoQuartos(const TIni &ini) override
    {
        TNFSeR_ABRASFv2::LerINISecaoQuartos(ini);
        for (std::size_t i = 0; i < NFSe->Quartos.Count(); ++i) {
            const std::string codigo = ini.LerTexto(SecaoNumerada("Quartos", i, 3), "CodigoInternoQuarto");
            if (codigo.empty() || codigo == "FIM")
                NFSe->Quartos.Items.resize(i);
        }
    }
};

class TNFSeXWebserviceiiBrasil204 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2();
        o.Linha(tmConsultarNFSePorFaixa)->Resposta = "ConsultarNfsePorFaixaResposta";
        o.Reparos = {ConverterEntidadesXml,   RetirarCDATA,     ApagarDeclaracaoXml, LimparQuebrasDeLinha,
                     RetirarEspacosEntreTags, TextoComoMensagem};
        return o;
    }
};

} // namespace

class TNFSeProvideriiBrasil204
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_iiBrasil204, TNFSeR_iiBrasil204, TNFSeXWebserviceiiBrasil204> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.UseCertificateHTTP = ConfigGeral.Autenticacao.RequerCertificado = false;
        ConfigGeral.Autenticacao.RequerChaveAcesso = true; // it goes into the digest
        ConfigGeral.ModoEnvio = meUnitario;
        ConfigGeral.CancPreencherSerieNfse = ConfigGeral.ConsultaPorFaixaPreencherNumNfseFinal = true;
        DefinirVersao("2.04");
        ConfigMsgDados.GerarPrestadorLoteRps = true;
    }

protected:
    // Four messages end with a digest of all that their root holds, signatures included; the schema asks for it.
    void ValidarSchema(TNFSeWebserviceResponse &Response, TMetodo metodo) override
    {
        std::string &xml = Response.ArquivoEnvio;
        if (metodo == tmGerar || metodo == tmConsultarNFSePorRps || metodo == tmCancelarNFSe ||
            metodo == tmSubstituirNFSe)
            xml.insert(xml.rfind("</"), Elemento("Integridade", FAOwner.GerarIntegridade(ConteudoDaRaiz(xml))));
        TProviderCom::ValidarSchema(Response, metodo);
    }

    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override
    {
        if (Response.ModoEnvio != meUnitario)
            return TProviderCom::TratarRetornoEmitir(Response);
        LerInformacoesNfse(Response);
    }

    void TratarRetornoConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response) override
    {
        LerInformacoesNfse(Response);
    }

private:
    // These answers name the invoice and do not hold it.
    void LerInformacoesNfse(TNFSeWebserviceResponse &Response)
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            const TXmlNode no = Filho(raiz, "InformacoesNfse");
            if (!NumeroInformado(TextoDoFilho(no, "NumeroNfse"))) {
                Response.Erros.New(X202);
                return;
            }
            Response.NumeroNota = TextoDoFilho(no, "NumeroNfse");
            Response.SerieNota = TextoDoFilho(no, "SerieNfse");
            Response.CodigoVerificacao = TextoDoFilho(no, "CodigoVerificacao");
            Response.Link = DecodificarLink(TextoDoFilho(no, "LinkNfse"));
        });
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProvideriiBrasil204>(TNFSeX &);
