#pragma once

#include "nfse/layouts/abrasf/ABRASFv1.GravarXml.h"
#include "nfse/layouts/abrasf/ABRASFv1.LerXml.h"

namespace ISSFortaleza {

// What the city calls an element of the national groups of IBS and CBS.
std::string NomeIBSCBS(std::string_view nacional);

} // namespace ISSFortaleza

// ABRASF 1.00 with the address of the works, an event, an export, and IBS and CBS under names of its own.
class TNFSeW_ISSFortaleza : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;
    void Configuracao() override;
    std::string NomeIBSCBS(std::string_view nome) const override { return ISSFortaleza::NomeIBSCBS(nome); }

protected:
    TXmlNode GerarInfRps() override;
    TXmlNode GerarServico() override;
    TXmlNode GerarConstrucaoCivil() override;
    TXmlNode GerarAtividadeEvento() override;
    TXmlNode GerarEnderecoAtividadeEvento(const TEndereco &e) override;
    TXmlNode GerarComercioExterior() override;

    TXmlNode GerarXMLCNPJCPF(std::string_view numero) override { return GerarCPFCNPJ(numero); }
    TXmlNode GerarXMLDestinatario(const TDadosdaPessoa &dest) override;
    TXmlNode GerarXMLEndereco(const Tender &ender) override;
    TXmlNode GerarXMLEnderecoImovel(const TenderImovel &ender) override;
    TXmlNode GerarXMLgTribRegular(const TgTribRegular &gTribRegular) override;

private:
    template <class T>
    TXmlNode GerarEnderecoIBSCBS(const T &rua, int municipio, const std::string &uf, const std::string &cep);
};

class TNFSeR_ISSFortaleza : public TNFSeR_ABRASFv1 {
public:
    using TNFSeR_ABRASFv1::TNFSeR_ABRASFv1;
    std::string NomeIBSCBS(std::string_view nome) const override { return ISSFortaleza::NomeIBSCBS(nome); }

protected:
    bool LerXmlRps(TXmlNode raiz) override;
    void LerInfNfse(TXmlNode no) override;
    void LerConstrucaoCivil(TXmlNode no) override;
    void LerAtividadeEvento(TXmlNode no) override;

    void LerXMLDestinatario(TXmlNode no, TDadosdaPessoa &dest) override;
    void LerXMLEnderecoDestinatario(TXmlNode no, Tender &ender) override;
    void LerXMLEnderecoImovel(TXmlNode no, TenderImovel &ender) override;
    void LerXMLfornec(TXmlNode no, TDadosdaPessoa &fornec) override;

private:
    void LerGruposNacionais(TXmlNode no); // takes their parent
    void LerEnderecoDoLocal(TXmlNode no, TEndereco &endereco);
};
