#include "nfse/providers/ISSIntel/ISSIntel.h"

#include "nfse/layouts/abrasf/ABRASFv1.h"

namespace {

// The gateway in front of the service tells its errors in the heading of a page.
std::string LerPaginaDeErro(std::string_view texto)
{
    const std::string inicio = Minusculas(CortarCaracteres(SemEspacosAoRedor(texto), 14));
    if (!inicio.starts_with("<html") && inicio != "<!doctype html")
        return std::string(texto);
    return MensagemDaPagina(ConteudoDoElemento(texto, "h1", false, true));
}

class TNFSeXWebserviceISSIntel : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv1();
        o.Corpo = "<urn:{op}>{msg}</urn:{op}>";
        o.Acao = "{acao}{op}";
        o.Declaracoes = {"xmlns:urn=\"{ns}\""};
        o.Retorno = {"{resposta}"};
        o.Reparos = {ConverterEntidadesXml, RetirarEspacosEntreTags, RetirarPrefixos, LimparQuebrasDeLinha,
                     LerPaginaDeErro};
        return o;
    }
};

} // namespace

class TNFSeProviderISSIntel
    : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_ISSIntel, TNFSeR_ISSIntel, TNFSeXWebserviceISSIntel> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigAssinar.LoteRps = ConfigAssinar.CancelarNFSe = true;
        SetXmlNameSpace(NS_ABRASF_XSD);
        ConfigWebServices.AtribVerLote = "versao";
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderISSIntel>(TNFSeX &);
