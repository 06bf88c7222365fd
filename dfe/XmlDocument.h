#pragma once

#include "dfe/DFeDataHora.h"

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

struct _xmlAttr;
struct _xmlNode;

class TXMLAttributeList;
class TXMLNodeList;

// An attribute of an element, or none.
class TXmlAttribute {
public:
    TXmlAttribute() = default;
    explicit TXmlAttribute(_xmlAttr *atributo) : FAtributo(atributo) {}

    explicit operator bool() const { return FAtributo != nullptr; }
    std::string Name() const;
    std::string Content() const;

private:
    _xmlAttr *FAtributo = nullptr;
};

// Light handle of an element, passed by value; empty for nil. It lives as long as its document.
// Reading an empty handle gives empty values, changing one raises EXmlException.
class TXmlNode {
public:
    TXmlNode() = default;
    explicit TXmlNode(_xmlNode *no) : FNo(no) {}

    explicit operator bool() const { return FNo != nullptr; }
    bool operator==(const TXmlNode &) const = default;

    std::string Name() const;           // with its prefix
    std::string_view LocalName() const; // without it, also when the prefix is not declared
    std::string Content() const;        // text of all descendants
    // Without declaration and indentation. What only an ancestor declares is declared on the outermost element, so a
    // start tag may carry attributes that the document has elsewhere.
    std::string OuterXml() const;
    std::string InnerXml() const;
    TXmlNode Parent() const;

    TXMLNodeList NodeList() const; // child elements
    TXMLAttributeList AttributeList() const;

    TXmlNode AddChild(std::string_view nome);
    // Each moves a node, also one that already stands elsewhere; an empty one is ignored.
    void AppendChild(TXmlNode no);
    void InsertBefore(TXmlNode no, TXmlNode filho); // filho empty: as first child
    void InsertAfter(TXmlNode no, TXmlNode filho);  // filho empty: as last child

    void SetAttribute(std::string_view nome, std::string_view valor);
    void SetNamespace(std::string_view uri, std::string_view prefixo = {});
    // Escaped once, when the document is written. A text with "<![CDATA[" becomes a CDATA section.
    void SetContent(std::string_view texto);

    // Decimals of this node are integers with implied places.
    bool FloatIsIntString() const;
    void SetFloatIsIntString(bool valor);

    _xmlNode *Ponteiro() const { return FNo; }

private:
    _xmlNode *Exigir() const;
    _xmlNode *FNo = nullptr;
};

// The child elements of a node.
class TXMLNodeList {
public:
    class TIterador {
    public:
        using value_type = TXmlNode;
        using difference_type = std::ptrdiff_t;
        TIterador() = default;
        explicit TIterador(TXmlNode no) : FNo(no) {}
        TXmlNode operator*() const { return FNo; }
        TIterador &operator++();
        TIterador operator++(int);
        bool operator==(const TIterador &) const = default;

    private:
        TXmlNode FNo;
    };

    explicit TXMLNodeList(TXmlNode pai = {}) : FPai(pai) {}

    TIterador begin() const;
    TIterador end() const { return {}; }
    std::size_t Count() const;
    TXmlNode operator[](std::size_t indice) const; // raises outside the list

    TXmlNode Find(std::string_view nome) const;      // by the name with its prefix
    TXmlNode FindAnyNs(std::string_view nome) const; // by the local name
    std::vector<TXmlNode> FindAllAnyNs(std::string_view nome) const;

private:
    const std::vector<TXmlNode> &Itens() const;
    TXmlNode FPai;
    mutable std::vector<TXmlNode> FItens; // filled when the list is read by position
};

class TXMLAttributeList {
public:
    explicit TXMLAttributeList(TXmlNode no = {}) : FNo(no) {}

    std::size_t Count() const;
    TXmlAttribute operator[](std::size_t indice) const; // raises outside the list
    TXmlAttribute Find(std::string_view nome) const;

private:
    TXmlNode FNo;
};

std::string ConteudoAtributo(TXmlAttribute atributo); // trimmed

// The only ways down for readers: a missing group reads as empty.
TXmlNode Filho(TXmlNode no, std::string_view nome);
std::vector<TXmlNode> Filhos(TXmlNode no, std::string_view nome);
TXmlNode NoOuFilho(TXmlNode no, std::string_view nome);
// The first of these names that a child has.
TXmlNode Filho(TXmlNode no, std::initializer_list<std::string_view> nomes);
// For a group that may be left out around its content: the element itself where it has no such child.
TXmlNode FilhoOuProprio(TXmlNode no, std::string_view nome);
std::vector<TXmlNode> FilhosOuProprio(TXmlNode no, std::string_view nome);
// Trimmed text of the first of these children that holds any, for services that name a thing in several ways.
std::string TextoDoFilho(TXmlNode no, std::initializer_list<std::string_view> nomes);
inline std::string TextoDoFilho(TXmlNode no, std::string_view nome) { return TextoDoFilho(no, {nome}); }

class TXmlDocument {
public:
    TXmlDocument();
    explicit TXmlDocument(std::string_view raiz, std::string_view prefixo = {}, std::string_view uri = {});
    ~TXmlDocument();
    TXmlDocument(TXmlDocument &&) noexcept;
    TXmlDocument &operator=(TXmlDocument &&) noexcept;

    // Replaces the document. Takes what services send: blanks in front, declarations further on, undeclared prefixes.
    void LoadFromXml(std::string_view texto);

    TXmlNode Root() const;
    void SetRoot(TXmlNode no); // frees the former root
    TXmlNode CreateElement(std::string_view nome, std::string_view uri = {}, std::string_view prefixo = {});
    void Clear();
    // The whole document, with nothing before or after the root but the declaration, when asked for.
    std::string Xml(bool comDeclaracao = false) const;

private:
    struct TDados;
    std::unique_ptr<TDados> FDados;
};

// How a value is written and read.
enum class TTipoCampo {
    tcStr,
    tcInt,
    tcInt64,
    tcDat,
    tcDatHor,
    tcEsp,
    tcDe1,
    tcDe2,
    tcDe3,
    tcDe4,
    tcDe5,
    tcDe6,
    tcDe7,
    tcDe8,
    tcDe10,
    tcHor,
    tcDatCFe,
    tcHorCFe,
    tcDatVcto,
    tcDatHorCFe,
    tcBool,
    tcStrOrig,
    tcNumStr,
    tcDatUSA,
    tcBoolStr,
    tcDatBol
};
using enum TTipoCampo;

template <class T>
concept TTipoDeConteudo = std::same_as<T, std::string> || std::same_as<T, std::string_view> || std::same_as<T, int> ||
    std::same_as<T, std::int64_t> || std::same_as<T, double> || std::same_as<T, bool> || std::same_as<T, TDataHora>;

// What a node holds, read by kind. It becomes the type of whatever it is assigned to:
//     NFSe.Numero = ObterConteudo(Filho(no, "Numero"), tcStr);
// What does not convert gives the empty value, never an exception.
class TConteudo {
public:
    TConteudo() = default;
    TConteudo(std::string_view texto, TTipoCampo tipo, bool casasImplicitas = false);

    bool Vazio() const { return FTexto.empty(); }
    const std::string &Texto() const { return FTexto; }
    int Inteiro() const;
    std::int64_t Inteiro64() const;
    double Decimal() const;
    TDataHora DataHora() const;
    bool Logico() const;

    template <TTipoDeConteudo T> operator T() const
    {
        if constexpr (std::same_as<T, int>)
            return Inteiro();
        else if constexpr (std::same_as<T, std::int64_t>)
            return Inteiro64();
        else if constexpr (std::same_as<T, double>)
            return Decimal();
        else if constexpr (std::same_as<T, bool>)
            return Logico();
        else if constexpr (std::same_as<T, TDataHora>)
            return DataHora();
        else
            return FTexto;
    }
    friend bool operator==(const TConteudo &a, std::string_view b) { return a.FTexto == b; }

private:
    std::string FTexto;
    TTipoCampo FTipo = tcStr;
    bool FCasasImplicitas = false;
};

TConteudo LerConteudoTipado(TXmlNode no, TTipoCampo tipo);
