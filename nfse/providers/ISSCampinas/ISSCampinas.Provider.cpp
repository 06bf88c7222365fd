#include "nfse/core/NFSeX.h"
#include "nfse/layouts/proprios/ISSDSF.h"

namespace {

class TNFSeW_ISSCampinas : public TNFSeW_ISSDSF {
public:
    using TNFSeW_ISSDSF::TNFSeW_ISSDSF;

protected:
    std::string TipoDeducaoToStr(TTipoDeducao tipo) const override
    {
        return EnumeradoParaTexto(tipo, issdsf::DeducoesUsuais);
    }
};

} // namespace

// Layout and service of ISSDSF.
class TNFSeProviderISSCampinas
    : public TProviderCom<TNFSeProviderISSDSF, TNFSeW_ISSCampinas, TNFSeR_ISSDSF, TNFSeXWebserviceISSDSF> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TNFSeProviderISSDSF::Configuracao();
        Codigos = {}; // outside the RPS a deduction has its standard code
    }

protected:
    bool Transacao() const override { return FAOwner.NotasFiscais.Transacao; }
    std::string TributacaoAssinada(const TNFSe &nota) const override
    {
        return TipoTributacaoRPSToStr(nota.TipoTributacaoRPS);
    }
    std::string TomadorAssinado(const std::string &cpfCnpj) const override
    {
        const char *tipo = cpfCnpj.size() == 11 ? "1" : cpfCnpj.size() == 14 ? "2" : "3";
        return tipo + TNFSeProviderISSDSF::TomadorAssinado(cpfCnpj);
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderISSCampinas>(TNFSeX &);
