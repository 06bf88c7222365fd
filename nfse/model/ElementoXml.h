#pragma once

#include "nfse/model/XmlWriter.h"

#include <string_view>

// An element under construction, one line per child: what a layout's table says and nothing else.
class TElementoXml {
public:
    TElementoXml(TXmlWriter &escritor, TXmlNode no, std::string_view id = "#1") : W(escritor), No(no), Id(id) {}
    TElementoXml(TXmlWriter &escritor, std::string_view nome, std::string_view id = "#1")
        : TElementoXml(escritor, escritor.CreateElement(nome), id)
    {
    }

    // Occurrence: -1 never, 0 when filled, 1 always.
    void Campo(TTipoCampo tipo, std::string_view nome, int minimo, int maximo, int ocorrencias,
               const TValorCampo &valor, std::string_view descricao = {})
    {
        No.AppendChild(W.AddNode(tipo, Id, nome, minimo, maximo, ocorrencias, valor, descricao));
    }
    void Texto(std::string_view nome, int maximo, int ocorrencias, const TValorCampo &valor,
               std::string_view descricao = {})
    {
        Campo(tcStr, nome, 1, maximo, ocorrencias, valor, descricao);
    }
    void Valor(std::string_view nome, int ocorrencias, double valor, std::string_view descricao = {})
    {
        Campo(tcDe2, nome, 1, 15, ocorrencias, valor, descricao);
    }
    void Grupo(TXmlNode no) { No.AppendChild(no); }

    operator TXmlNode() const { return No; }

private:
    TXmlWriter &W;
    TXmlNode No;
    std::string_view Id;
};
