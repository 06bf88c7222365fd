#pragma once

#include "nfse/model/NFSeXClass.h"

#include <deque>
#include <string>
#include <vector>

class TNFSeX;
struct TEmitenteConfNFSe;

// One invoice of the list with its documents.
class TNotaFiscal {
public:
    explicit TNotaFiscal(TNFSeX &componente);

    TNFSe NFSe;
    std::string XmlRps;     // the written RPS or DPS
    std::string XmlEspelho; // a preview document of the city
    std::string NomeArq, NomeArqRps;
    bool Confirmada = false;
    std::vector<std::string> Alertas;

    // The issued document, with a UTF-8 declaration in front when it is XML without one.
    std::string XmlNfse() const;
    // Reads the text into NFSe and keeps it as it came.
    void SetXmlNfse(const std::string &xml);
    // Keeps the text without reading it.
    void GuardarXmlNfse(std::string xml) { FXmlNfse = std::move(xml); }
    bool TemXmlNfse() const { return !FXmlNfse.empty(); }
    // What stands for a line break in the texts of the documents.
    std::string QuebradeLinha() const;
    const TEmitenteConfNFSe &Emitente() const; // the configured company

    const std::string &GerarXML();
    void LerXML(const std::string &xml);

private:
    TNFSeX &FComponente;
    std::string FXmlNfse;
};

class TNotasFiscais {
public:
    explicit TNotasFiscais(TNFSeX &componente);

    std::string NumeroLote;
    bool Transacao = true;

    TNotaFiscal &New();
    TNotaFiscal &Adicionar(TNotaFiscal nota);
    void Clear();
    int Count() const { return static_cast<int>(FItens.size()); }
    TNotaFiscal &Items(int indice);
    auto begin() { return FItens.begin(); }
    auto end() { return FItens.end(); }

    // Reads one invoice from the text into the list; false and nothing added for a blank text.
    bool LoadFromString(const std::string &texto, bool gerarRps = true);

    // nullptr when none. Numerals are compared without leading zeros.
    TNotaFiscal *FindByRps(const std::string &numero, const std::string &serie = {});
    TNotaFiscal *FindByNFSe(const std::string &numero);
    TNotaFiscal *FindByCnpjCpfSerieRps(const std::string &cnpjCpf, const std::string &serie, const std::string &numero);

    // Writes the issued document, the RPS when there is none.
    void GravarXML(const std::string &arquivo);
    void Imprimir();
    void ImprimirPDF();

    static bool MesmoNumero(std::string_view a, std::string_view b);

private:
    TNFSeX &FComponente;
    std::deque<TNotaFiscal> FItens;
};
