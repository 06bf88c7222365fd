#include "nfse/core/NFSeX.h"
#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_ISSDigital200 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        FormItemLServico = filsSemFormatacaoSemZeroEsquerda;
        NrOcorrValorIss = NrOcorrAliquota = NrOcorrProducao = NrOcorrSenha = NrOcorrFraseSecreta = 1;
        GerarIDRps = true;
    }
};

class TNFSeXWebserviceISSDigital200 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2();
        o.NameSpace = "http://ws.supernova.com.br/";
        o.Corpo = "<ws:{op}><xml>{msg:texto}</xml></ws:{op}>";
        o.Acao = "";
        o.Declaracoes = {"xmlns:ws=\"{ns}\""};
        o.Retorno = {"return", "{resposta}"};
        *o.Linha(tmConsultarNFSePorFaixa) = {tmConsultarNFSePorFaixa, "ConsultarNfseFaixa",
                                             "ConsultarNfsePorFaixaResposta"};
        o.Linha(tmConsultarNFSeServicoPrestado)->Resposta = "ConsultarNfseServicoPrestado";
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml, RetirarEspacosEntreTags, LimparQuebrasDeLinha};
        return o;
    }
};

} // namespace

class TNFSeProviderISSDigital200
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_ISSDigital200, TNFSeR_ABRASFv2, TNFSeXWebserviceISSDigital200> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.UseCertificateHTTP = ConfigGeral.Autenticacao.RequerCertificado = false;
        ConfigGeral.Autenticacao.RequerLogin = ConfigGeral.Autenticacao.RequerFraseSecreta = true;
    }

protected:
    // Four queries carry the credentials that an emission has in each RPS.
    std::string BlocoPrestador(TMetodo metodo, const std::string &P2) const override
    {
        const TEmitenteConfNFSe &emitente = Emitente();
        std::string bloco = TProviderCom::BlocoPrestador(metodo, P2);
        if (metodo == tmConsultarLote || metodo == tmConsultarNFSePorRps || metodo == tmConsultarNFSePorFaixa ||
            metodo == tmConsultarNFSeServicoPrestado)
            bloco += Elemento("Senha", emitente.WSSenha) + Elemento("FraseSecreta", emitente.WSFraseSecr);
        return bloco;
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderISSDigital200>(TNFSeX &);
