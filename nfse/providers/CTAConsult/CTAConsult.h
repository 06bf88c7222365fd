#pragma once

#include "nfse/layouts/proprios/CTAConsult.h"
#include "nfse/model/NFSeXGravarXml.h"

class TElementoXml;

class TNFSeW_CTAConsult : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;

private:
    // The provider, the intermediary and the taker have the same fields.
    template <class TPessoa>
    void GerarPessoa(TElementoXml &no, const TIdentificacao &identificacao, const TPessoa &pessoa, int ocorrencias);
    TXmlNode GerarPrestador();
    TXmlNode GerarTomador();
    TXmlNode GerarIntermediador();
    TXmlNode GerarEndereco(const TEndereco &endereco);
    TXmlNode GerarAtividadeExecutada();
    TXmlNode GerarDeducoes();
    TXmlNode GerarDetalhamentoNota();
    TXmlNode GerarItensServico();
    TXmlNode GerarTotais();
    TXmlNode GerarImpostosFederais();
    TXmlNode CriarNumerado(std::string_view nome, int numero);
};

class TNFSeR_CTAConsult : public ctaconsult::TLeitor {
public:
    using TLeitor::TLeitor;

protected:
    void LerRps(TXmlNode raiz) override;

private:
    template <class TPessoa> void LerPessoa(TXmlNode no, TIdentificacao &identificacao, TPessoa &pessoa) const;
    void LerEndereco(TXmlNode no, TEndereco &endereco) const;
    void LerDetalhamento(TXmlNode no);
};
