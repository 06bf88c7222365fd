#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/layouts/national/PadraoNacional.Provider.h"

class TNFSeProviderELAPIPropria : public TNFSeProviderPadraoNacional {
public:
    using TNFSeProviderPadraoNacional::TNFSeProviderPadraoNacional;
    void Configuracao() override
    {
        TNFSeProviderPadraoNacional::Configuracao();
        ConfigGeral.Autenticacao.RequerChaveAcesso = true;
        ConfigMsgDados.EnviarEvento.InfElemento = "infEvento";
        ConfigMsgDados.EnviarEvento.DocElemento = "evento";
        ConfigSchemas.Validar = false;
    }
    std::unique_ptr<TNFSeXWebservice> CriarClienteWeb(TMetodo metodo) override
    {
        Path += Path.find('?') == std::string::npos ? "?token=" : "&token=";
        Path += CodificarUrl(Emitente().WSChaveAcesso);
        return TNFSeProviderPadraoNacional::CriarClienteWeb(metodo);
    }

protected:
    TModeloDeEvento ModeloDeEvento(const TpedRegEvento &) const override
    {
        return {.SufixoId = "001",
                .nPedRegEvento = "001",
                .RejeicaoEmInfRej = true,
                .SemChave = X004,
                .RespostaSemDocumento = true,
                .nDFSe = "<nDFe>1</nDFe>"};
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderELAPIPropria>(TNFSeX &);
