#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

// As the service answers. It is asked with the standard codes.
constexpr TCodigo<TnfseSituacaoTributaria> RetencaoNasRespostas[] = {
    {stRetencao, "1"}, {stNormal, "0"}, {stSubstituicao, "2"}};

TnfseSituacaoTributaria RetencaoNaResposta(bool &ok, std::string_view texto)
{
    return TextoParaEnumerado(ok, texto, RetencaoNasRespostas);
}

class TNFSeW_Citta203 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;

    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        GerarIDRps = true;
    }
};

class TNFSeR_Citta203 : public TNFSeR_ABRASFv2 {
public:
    using TNFSeR_ABRASFv2::TNFSeR_ABRASFv2;

protected:
    void LerServico(TXmlNode no) override
    {
        TNFSeR_ABRASFv2::LerServico(no);
        if (!Emitida())
            return;
        const TXmlNode servico = Filho(no, "Servico");
        for (const TXmlNode onde : {no, servico, Filho(servico, "Valores")})
            LerCodigo<TnfseSituacaoTributaria>(NFSe->Servico.Valores.IssRetido, Texto(onde, "IssRetido"),
                                               RetencaoNaResposta);
    }
};

// The content of a message is the whole request, without namespace and below a root of the service's own.
class TNFSeXWebserviceCitta203 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2();
        o.Corpo = "<nfse:{op2}>{msg}</nfse:{op2}>";
        o.Retorno = {};
        o.Linha(tmRecepcionar)->Op2 = "RecepcionarLoteRpsEnvio";
        o.Linha(tmRecepcionarSincrono)->Op2 = "RecepcionarLoteRpsSincronoEnvio";
        o.Linha(tmConsultarNFSePorFaixa)->Op2 = "ConsultarNfsePorFaixaEnvio";
        o.Reparos = {};
        return o;
    }

    std::string AjustarDados(TMetodo metodo, const std::string &msg) const override
    {
        std::string dados = SemNameSpace(ConteudoDaRaiz(msg), NS_ABRASF_XSD);
        if (metodo != tmRecepcionar && metodo != tmRecepcionarSincrono)
            return dados;
        // The entries of a batch are "rps"; the "Rps" inside a declaration keeps its name.
        dados = Trocar(dados, "<Rps><InfDecla", "<rps><InfDecla");
        dados = Trocar(dados, "</Rps><rps>", "</rps><rps>");
        return Trocar(dados, "</Rps></ListaRps>", "</rps></ListaRps>");
    }
};

} // namespace

class TNFSeProviderCitta203
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Citta203, TNFSeR_Citta203, TNFSeXWebserviceCitta203> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        DefinirVersao("2.03");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderCitta203>(TNFSeX &);
