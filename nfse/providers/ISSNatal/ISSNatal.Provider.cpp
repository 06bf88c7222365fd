#include "nfse/providers/ISSNatal/ISSNatal.h"

#include "nfse/layouts/abrasf/ABRASFv1.h"

namespace {

class TNFSeXWebserviceISSNatal : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv1();
        o.NameSpace = Provedor().ConfigGeral.Ambiente == taHomologacao
                          ? "https://wsnfsev1homologacao.natal.rn.gov.br:8443"
                          : "https://wsnfsev1.natal.rn.gov.br:8444";
        o.Corpo = "<wsn:{op}Request><nfseCabecMsg>{cab:texto}</nfseCabecMsg>"
                  "<nfseDadosMsg>{msg:texto}</nfseDadosMsg></wsn:{op}Request>";
        o.Declaracoes = {"xmlns:wsn=\"{ns}\""};
        o.Retorno = {"outputXML", "{resposta}"};
        o.Reparos = {ConverterEntidadesXml};
        return o;
    }
};

} // namespace

class TNFSeProviderISSNatal
    : public TProviderCom<TNFSeProviderABRASFv1, TNFSeW_ISSNatal, TNFSeR_ABRASFv1, TNFSeXWebserviceISSNatal> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigAssinar.Rps = ConfigAssinar.LoteRps = ConfigAssinar.CancelarNFSe = true;
        DefinirVersao("2", "1");
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderISSNatal>(TNFSeX &);
