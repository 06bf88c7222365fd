#include "nfse/layouts/national/PadraoNacional.Variantes.h"

class TNFSeXWebserviceSilTecnologiaAPIPropria : public TNFSeXWebserviceNacionalSoap {
public:
    using TNFSeXWebserviceNacionalSoap::TNFSeXWebserviceNacionalSoap;

protected:
    TOperacoesWS Operacoes() const override
    {
        return ComNacionais({.NameSpace = "http://webservices.sil.com/",
                             .Corpo = "<nfse:{op}><xml>{msg:cdata}</xml></nfse:{op}>",
                             .Retorno = {"return", "Retorno"},
                             .Declaracoes = {"xmlns:nfse=\"{ns}\""},
                             .Linhas = {{tmGerar, "NotaFiscalNacionalGerar"},
                                        {tmEnviarEvento, Substitui() ? "NotaFiscalNacionalSubstituir"
                                                                     : "NotaFiscalNacionalCancelar"}}});
    }
};

class TNFSeW_SilTecnologiaAPIPropria : public TNFSeW_NFSeInteira {
public:
    using TNFSeW_NFSeInteira::TNFSeW_NFSeInteira;
    void Configuracao() override
    {
        TNFSeW_NFSeInteira::Configuracao();
        NrOcorrnNFSe = -1; // the service gives the number
    }

protected:
    TXmlNode GerarXMLEnderecoNacionalTomador() override
    {
        TXmlNode no = TNFSeW_NFSeInteira::GerarXMLEnderecoNacionalTomador();
        const int pais = NFSe->Tomador.Endereco.CodigoPais;
        if (FpAOwner->ConfigGeral.Params.ParamTemValor("GerarTag", "cPais"))
            no.InsertBefore(
                AddNode(tcStr, "#1", "cPais", 2, 2, 1, CodigoPaisToSiglaISO2(pais > 0 ? pais : CodigoDoBrasil)), {});
        return no;
    }
};

class TNFSeR_SilTecnologiaAPIPropria : public TNFSeR_NFSeInteira {
public:
    using TNFSeR_NFSeInteira::TNFSeR_NFSeInteira;

protected:
    void LerINISecaoEmitente(const TIni &ini) override
    {
        TNFSeR_NFSeInteira::LerINISecaoEmitente(ini);
        CopiarEmitente(NFSe->Emitente);
    }
};

class TNFSeProviderSilTecnologiaAPIPropria
    : public TProviderCom<TNFSeProviderNacionalXml, TNFSeW_SilTecnologiaAPIPropria, TNFSeR_SilTecnologiaAPIPropria,
                          TNFSeXWebserviceSilTecnologiaAPIPropria> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        AssinarNFSeEEvento();
    }

protected:
    TModeloDeEvento ModeloDeEvento(const TpedRegEvento &) const override
    {
        return {.RejeicaoEmInfRej = true, .SemChave = X004, .nDFSe = "<nDFSe>1</nDFSe>"};
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSilTecnologiaAPIPropria>(TNFSeX &);
