#pragma once

#include "dfe/DFeJson.h"
#include "nfse/layouts/proprios/DadosNota.h"
#include "nfse/model/NFSeXGravarXml.h"

class TNFSeW_Aspec : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;

private:
    void GerarTomador(TJsonValor &json) const;
    void GerarClassificacao(TJsonValor &json) const;
    void GerarValores(TJsonValor &json) const;
    std::string EnderecoBase() const;
    // The id under which a catalogue of the service lists a code.
    int ConsultarId(const std::string &url, std::string_view chave, const std::string &codigo) const;
};

class TNFSeR_Aspec : public dadosnota::TLeitor {
public:
    using TLeitor::TLeitor;

protected:
    bool LerJsonRps(const TJsonValor &json) override;

private:
    void LerTomador(const TJsonValor &json);
    void LerValores(const TJsonValor &json);
};
