#pragma once

#include "dfe/DFeTexto.h"
#include "nfse/layouts/proprios/Smart4.h"

class TNFSeW_ISSMap : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;

private:
    // Each appends an element to the root; its width is checked on the plain value.
    void Texto(std::string_view nome, int minimo, int maximo, int ocorrencias, const std::string &valor);
    void Valor(std::string_view nome, int maximo, int ocorrencias, double valor); // empty unless above zero
    void ValorMesmoZero(std::string_view nome, double valor);
};

class TNFSeR_ISSMap : public smart4::TLeitor {
public:
    using TLeitor::TLeitor;
    bool LerXmlRps(TXmlNode rps) override;

    std::string ChaveAutoriz; // deciphers an RPS

protected:
    TDataHora DataDoCancelamento(TXmlNode nota) const override
    {
        return SoNumeros(Texto(nota, "HORACANCEL")).empty() ? TDataHora() : TLeitor::DataDoCancelamento(nota);
    }

private:
    void LerValoresDoRps(TXmlNode rps);
    std::string Claro(TXmlNode rps, std::string_view nome) const;
};

namespace issmap {

// AES under the issuer's authorization key, in Base64. An empty text stays empty.
std::string CriptografarTexto(std::string_view texto, std::string_view chave);
std::string DecifrarTexto(std::string_view texto, std::string_view chave);

} // namespace issmap
