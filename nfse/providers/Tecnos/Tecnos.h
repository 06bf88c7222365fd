#pragma once

#include "nfse/layouts/abrasf/ABRASFv2.GravarXml.h"
#include "nfse/layouts/abrasf/ABRASFv2.LerXml.h"
#include "nfse/model/ElementoXml.h"

// ABRASF 2.01 with levels of its own around declaration and service, and many elements more.
class TNFSeW_Tecnos201 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override;
    void DefinirIDDeclaracao() override;

protected:
    std::string ObterNameSpaceDeclaracao() const override;
    TXmlNode GerarInfDeclaracaoPrestacaoServico() override;
    TXmlNode GerarServico() override;
    TXmlNode GerarValores() override;
    TXmlNode GerarConstrucaoCivil() override;

private:
    TXmlNode GerarImovel();
    TXmlNode GerarDestinatario();
    TXmlNode GerarEnderecoDestinatario();
    TXmlNode GerarComercioExterior();
    void IncluirEnderecoExterior(TElementoXml &no, const TendExt &endereco);
};

class TNFSeR_Tecnos201 : public TNFSeR_ABRASFv2 {
public:
    using TNFSeR_ABRASFv2::TNFSeR_ABRASFv2;

protected:
    bool LerXmlNfse(TXmlNode raiz) override;
    bool LerXmlRps(TXmlNode raiz) override;
    void LerInfDeclaracaoPrestacaoServico(TXmlNode no) override;
    void LerServico(TXmlNode no) override;
    void LerValores(TXmlNode no) override;
    void LerConstrucaoCivil(TXmlNode no) override;
    void LerINISecaoConstrucaoCivil(const TIni &ini) override;

private:
    // Each takes the group itself.
    void LerDestinatario(TXmlNode no, TDadosdaPessoa &dest);
    void LerImovel(TXmlNode no, TDadosimovel &imovel);
    void LerEnderecoExterior(TXmlNode no, TendExt &endereco);
};
