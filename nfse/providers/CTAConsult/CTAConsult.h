#pragma once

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
