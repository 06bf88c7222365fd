#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

class TNFSe;
struct TEmitenteConfNFSe;
class TXmlNode;

// The values of one invoice by their path in the issued document, as written there. Paths start with a letter:
// N issued invoice (infNFSe), D its declaration (infDPS), C taxes IBS/CBS of the invoice, I those of the declaration,
// S service, V values, M municipal and F federal taxes, R tax regime of the provider. "D/toma" alone asks for a group.
// Documents of the newer declaration form answer under the same paths as the older ones.
class TDadosDANFSE {
public:
    // True when the text holds a national invoice or declaration.
    bool LerXml(std::string_view xml);
    // For invoices without such a document. Amounts of 0 count as absent, since the model keeps no difference.
    void LerNFSe(const TNFSe &nfse, bool emitida, bool producao);
    // A declaration leaves out what the authority knows of a company that issues itself.
    void CompletarPrestador(const TEmitenteConfNFSe &empresa);

    bool Emitida() const { return Tem("N"); }
    bool Tem(std::string_view caminho) const;
    // The first value, empty when there is none.
    std::string Texto(std::string_view caminho) const;
    std::vector<std::string> Textos(std::string_view caminho) const;
    void Acrescentar(std::string_view caminho, std::string_view valor); // an empty value is absent
    void Abrir(std::string_view grupo);

private:
    void LerNo(TXmlNode no, const std::string &caminho);

    std::map<std::string, std::vector<std::string>, std::less<>> Valores;
};
