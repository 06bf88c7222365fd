#pragma once

#include "nfse/model/NFSeXGravarXml.h"
#include "nfse/model/NFSeXLerXml.h"

class TElementoXml;

// Layout 1.00. The company numbers its invoices itself, so what is sent and what is issued are the same document.
class TNFSeW_Infisc : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;

protected:
    virtual bool Layout11() const { return false; }

private:
    // The occurrence of an element that only one layout has.
    int No100(int ocorrencias) const { return Layout11() ? -1 : ocorrencias; }
    int No11(int ocorrencias) const { return Layout11() ? ocorrencias : -1; }

    TXmlNode GerarInfNFSe();
    TXmlNode GerarIdentificacao();
    TXmlNode GerarPrestador();
    TXmlNode GerarTomador();
    TXmlNode GerarEndereco(std::string_view nome, const TEndereco &endereco, int ocorrencias);
    TXmlNode GerarDadosObra();
    TXmlNode GerarTransportadora();
    void GerarDetalhes(TElementoXml &infNFSe);
    TXmlNode GerarServico(const TItemServicoCollectionItem &item);
    void GerarRetencoesDoItem(TElementoXml &serv, const TItemServicoCollectionItem &item) const;
    TXmlNode GerarISSST(const TItemServicoCollectionItem &item);
    TXmlNode GerarDespesas();
    TXmlNode GerarTotal();
    TXmlNode GerarRetencoes();
    TXmlNode GerarISS();
    TXmlNode GerarParcelas();
    TXmlNode GerarObservacoes();
};

class TNFSeW_Infisc101 : public TNFSeW_Infisc {
public:
    using TNFSeW_Infisc::TNFSeW_Infisc;

protected:
    bool Layout11() const override { return true; }
};

// Reads both layouts.
class TNFSeR_Infisc : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override;

private:
    bool LerXmlNfse(TXmlNode raiz);
    void LerIdentificacao(TXmlNode no);
    void LerPrestador(TXmlNode no);
    void LerTomador(TXmlNode no);
    void LerEndereco(TXmlNode no, TEndereco &endereco) const;
    void LerDadosObra(TXmlNode no);
    void LerDetalhes(TXmlNode infNFSe);
    void LerItem(TXmlNode serv, TXmlNode ISSST);
    void LerTotal(TXmlNode no);
    void LerDespesas(TXmlNode infNFSe);
    void LerTransportadora(TXmlNode no);
    void LerFaturas(TXmlNode no);
    void LerInformacoesAdicionais(TXmlNode infNFSe);
};
