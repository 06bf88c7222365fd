#include "dfe/XmlDocument.h"

#include "dfe/DFeBase.h"
#include "dfe/DFeTexto.h"

#include <libxml/SAX2.h>
#include <libxml/parser.h>
#include <libxml/parserInternals.h>
#include <libxml/tree.h>

#include <algorithm>
#include <array>
#include <climits>
#include <cstring>
#include <mutex>
#include <utility>

namespace {

const xmlChar *X(const char *texto) { return reinterpret_cast<const xmlChar *>(texto); }
const char *C(const xmlChar *texto) { return texto ? reinterpret_cast<const char *>(texto) : ""; }

bool EhElemento(const xmlNode *no) { return no && no->type == XML_ELEMENT_NODE; }

xmlNode *ProximoElemento(xmlNode *no)
{
    while (no && no->type != XML_ELEMENT_NODE)
        no = no->next;
    return no;
}

// The library keeps an undeclared prefix in the name.
const char *NomeLocal(const xmlNode *no)
{
    const char *nome = C(no->name);
    if (!no->ns)
        if (const char *doisPontos = std::strchr(nome, ':'))
            return doisPontos + 1;
    return nome;
}

bool Igual(const char *nome, std::string_view procurado)
{
    return std::strncmp(nome, procurado.data(), procurado.size()) == 0 && nome[procurado.size()] == '\0';
}

std::string NomeCompleto(const xmlChar *nome, const xmlNs *ns)
{
    return ns && ns->prefix ? std::string(C(ns->prefix)) + ":" + C(nome) : std::string(C(nome));
}

// The next node of a subtree in document order.
xmlNode *Seguinte(xmlNode *no, const xmlNode *raiz)
{
    if (no->type == XML_ELEMENT_NODE && no->children)
        return no->children;
    while (no != raiz && !no->next)
        no = no->parent;
    return no == raiz ? nullptr : no->next;
}

// What a document can hold: valid UTF-8 without the characters that XML forbids.
std::string TextoPermitido(std::string_view texto)
{
    std::string saida = Utf8Valido(texto) ? std::string(texto) : DeBytes(texto);
    std::erase_if(saida, [](char c) {
        const auto b = static_cast<unsigned char>(c);
        return b < 0x20 && b != '\t' && b != '\n' && b != '\r';
    });
    for (const std::string_view proibido : {"\xEF\xBF\xBE", "\xEF\xBF\xBF"})
        if (saida.find(proibido) != std::string::npos)
            saida = Trocar(saida, proibido, "");
    return saida;
}

bool MesmoPrefixo(const xmlChar *a, const xmlChar *b) { return std::strcmp(C(a), C(b)) == 0; }

// Namespaces that a subtree uses and only elements above it declare.
std::vector<xmlNs *> NamespacesDeFora(xmlNode *raiz)
{
    std::vector<xmlNs *> visiveis, usados;
    for (xmlNode *acima = raiz->parent; EhElemento(acima); acima = acima->parent)
        for (xmlNs *ns = acima->nsDef; ns; ns = ns->next)
            if (std::none_of(visiveis.begin(), visiveis.end(),
                             [&](const xmlNs *v) { return MesmoPrefixo(v->prefix, ns->prefix); }))
                visiveis.push_back(ns);
    if (visiveis.empty())
        return usados;

    const auto usar = [&](const xmlNs *ns) {
        const auto achado = std::find(visiveis.begin(), visiveis.end(), ns);
        if (achado != visiveis.end() && std::find(usados.begin(), usados.end(), ns) == usados.end())
            usados.push_back(*achado);
    };
    // A name that was set as a text belongs to whatever its prefix means where it stands.
    const auto usarPorNome = [&](const xmlNode *no, const xmlChar *nome, bool atributo) {
        const char *doisPontos = std::strchr(C(nome), ':');
        if (!doisPontos && atributo)
            return;
        const std::string_view prefixo(C(nome), doisPontos ? static_cast<std::size_t>(doisPontos - C(nome)) : 0);
        const auto mesmo = [&](const xmlNs *ns) { return Igual(C(ns->prefix), prefixo); };
        const auto achado = std::find_if(visiveis.begin(), visiveis.end(), mesmo);
        if (achado == visiveis.end() || !(*achado)->href || !*(*achado)->href)
            return;
        for (const xmlNode *acima = no;; acima = acima->parent) {
            for (const xmlNs *ns = acima->nsDef; ns; ns = ns->next)
                if (mesmo(ns))
                    return;
            if (acima == raiz)
                break;
        }
        usar(*achado);
    };
    for (xmlNode *no = raiz; no; no = Seguinte(no, raiz)) {
        if (no->type != XML_ELEMENT_NODE)
            continue;
        if (no->ns)
            usar(no->ns);
        else
            usarPorNome(no, no->name, false);
        for (const xmlAttr *a = no->properties; a; a = a->next) {
            if (a->ns)
                usar(a->ns);
            else
                usarPorNome(no, a->name, true);
        }
    }
    return usados;
}

void TrocarNamespaces(xmlNode *raiz, const std::vector<std::pair<xmlNs *, xmlNs *>> &trocas)
{
    const auto trocar = [&](xmlNs *&ns) {
        for (const auto &[de, para] : trocas)
            if (ns == de) {
                ns = para;
                return;
            }
    };
    for (xmlNode *no = raiz; no; no = Seguinte(no, raiz)) {
        if (no->type != XML_ELEMENT_NODE)
            continue;
        trocar(no->ns);
        for (xmlAttr *a = no->properties; a; a = a->next)
            trocar(a->ns);
    }
}

// Takes a node from where it stands, so that it can be put below another. What it used from above is declared on it,
// unless it means the same in the new place.
void Desprender(xmlNode *no, xmlDoc *documento, xmlNode *novoPai)
{
    std::vector<std::pair<xmlNs *, xmlNs *>> trocas;
    if (EhElemento(no->parent)) {
        for (xmlNs *ns : NamespacesDeFora(no)) {
            xmlNs *la = novoPai && no->doc == documento ? xmlSearchNs(documento, novoPai, ns->prefix) : nullptr;
            if (!la || !xmlStrEqual(la->href, ns->href))
                la = xmlNewNs(no, ns->href, ns->prefix);
            if (la)
                trocas.emplace_back(ns, la);
        }
    }
    if (!trocas.empty())
        TrocarNamespaces(no, trocas);
    if (no->doc == documento)
        xmlUnlinkNode(no);
    else if (xmlDOMWrapAdoptNode(nullptr, no->doc, no, documento, nullptr, 0) != 0)
        throw EXmlException("Erro ao mover elemento entre documentos");
}

// ---- Writing. Invoices are plain elements, attributes and texts, which the library writes in many small steps.

void EscreverNome(std::string &saida, const xmlChar *nome, const xmlNs *ns)
{
    if (ns && ns->prefix)
        saida.append(C(ns->prefix)) += ':';
    saida += C(nome);
}

bool EscreverAtributo(std::string &saida, const xmlChar *valor)
{
    const std::string_view texto = C(valor);
    if (std::any_of(texto.begin(), texto.end(), [](char c) { return c < ' ' || c > '~' || std::strchr("<>&\"", c); }))
        return false;
    saida.append("=\"").append(texto) += '"';
    return true;
}

void EscreverTexto(std::string &saida, std::string_view texto)
{
    for (;;) {
        const std::size_t especial = std::min(texto.find_first_of("<>&\r"), texto.size());
        saida.append(texto.substr(0, especial));
        if (especial == texto.size())
            return;
        const char c = texto[especial];
        saida += c == '<' ? "&lt;" : c == '>' ? "&gt;" : c == '&' ? "&amp;" : "&#13;";
        texto.remove_prefix(especial + 1);
    }
}

// False for anything that is not plain; what was written of it is of no use then.
bool EscreverSimples(std::string &saida, const xmlNode *no)
{
    if (no->type == XML_TEXT_NODE && no->name == xmlStringText) {
        EscreverTexto(saida, C(no->content));
        return true;
    }
    if (no->type != XML_ELEMENT_NODE)
        return false;
    saida += '<';
    EscreverNome(saida, no->name, no->ns);
    for (const xmlNs *ns = no->nsDef; ns; ns = ns->next) {
        saida += ns->prefix ? " xmlns:" : " xmlns";
        saida += C(ns->prefix);
        if (!ns->href || !EscreverAtributo(saida, ns->href))
            return false;
    }
    for (const xmlAttr *atributo = no->properties; atributo; atributo = atributo->next) {
        const xmlNode *valor = atributo->children;
        saida += ' ';
        EscreverNome(saida, atributo->name, atributo->ns);
        if ((valor && (valor->next || valor->type != XML_TEXT_NODE)) ||
            !EscreverAtributo(saida, valor ? valor->content : nullptr))
            return false;
    }
    if (!no->children) {
        saida += "/>";
        return true;
    }
    saida += '>';
    for (const xmlNode *filho = no->children; filho; filho = filho->next)
        if (!EscreverSimples(saida, filho))
            return false;
    saida += "</";
    EscreverNome(saida, no->name, no->ns);
    saida += '>';
    return true;
}

std::string ComBiblioteca(xmlNode *no)
{
    xmlBuffer *buffer = xmlBufferCreate();
    xmlBufferSetAllocationScheme(buffer, XML_BUFFER_ALLOC_DOUBLEIT);
    xmlNodeDump(buffer, no->doc, no, 0, 0);
    std::string texto(C(xmlBufferContent(buffer)), static_cast<std::size_t>(xmlBufferLength(buffer)));
    xmlBufferFree(buffer);
    return texto;
}

void Serializar(std::string &saida, xmlNode *no)
{
    std::string escrito;
    if (!EscreverSimples(escrito, no))
        escrito = ComBiblioteca(no);
    std::string_view texto = escrito;
    if (no->type == XML_ELEMENT_NODE) {
        if (const auto deFora = NamespacesDeFora(no); !deFora.empty()) {
            const auto fimDoNome = texto.find_first_of(" />");
            saida.append(texto.substr(0, fimDoNome));
            texto.remove_prefix(fimDoNome);
            for (const xmlNs *ns : deFora) {
                saida += ns->prefix ? std::string(" xmlns:") + C(ns->prefix) : " xmlns";
                saida += "=\"" + Trocar(ValorXml(C(ns->href)), "\"", "&quot;") + "\"";
            }
        }
    }
    saida.append(texto);
}

void JuntarTexto(std::string &saida, xmlNode *raiz)
{
    for (xmlNode *no = raiz; no; no = Seguinte(no, raiz))
        if (no->type == XML_TEXT_NODE || no->type == XML_CDATA_SECTION_NODE)
            saida += C(no->content);
}

// Most elements hold one text; it is read in place.
bool TextoUnico(const xmlNode *no, std::string_view &texto)
{
    const xmlNode *filho = no->children;
    if (filho && (filho->next || (filho->type != XML_TEXT_NODE && filho->type != XML_CDATA_SECTION_NODE)))
        return false;
    texto = filho ? std::string_view(C(filho->content)) : std::string_view{};
    return true;
}

[[noreturn]] void ForaDaLista() { throw EXmlException("Índice fora da lista"); }

} // namespace

// ---- TXmlAttribute ----

std::string TXmlAttribute::Name() const
{
    return FAtributo ? NomeCompleto(FAtributo->name, FAtributo->ns) : std::string{};
}

std::string TXmlAttribute::Content() const
{
    std::string saida;
    if (FAtributo)
        for (const xmlNode *no = FAtributo->children; no; no = no->next)
            saida += C(no->content);
    return saida;
}

std::string ConteudoAtributo(TXmlAttribute atributo) { return Aparar(atributo.Content()); }

// ---- TXmlNode ----

_xmlNode *TXmlNode::Exigir() const
{
    if (!FNo)
        throw EXmlException("Elemento não existe no documento");
    return FNo;
}

std::string TXmlNode::Name() const { return FNo ? NomeCompleto(FNo->name, FNo->ns) : std::string{}; }
std::string_view TXmlNode::LocalName() const { return FNo ? NomeLocal(FNo) : std::string_view{}; }

std::string TXmlNode::Content() const
{
    std::string saida;
    if (FNo)
        JuntarTexto(saida, FNo);
    return saida;
}

std::string TXmlNode::OuterXml() const
{
    std::string saida;
    if (FNo)
        Serializar(saida, FNo);
    return saida;
}

std::string TXmlNode::InnerXml() const
{
    std::string saida;
    if (FNo)
        for (xmlNode *no = FNo->children; no; no = no->next)
            Serializar(saida, no);
    return saida;
}

TXmlNode TXmlNode::Parent() const { return TXmlNode(FNo && EhElemento(FNo->parent) ? FNo->parent : nullptr); }
TXMLNodeList TXmlNode::NodeList() const { return TXMLNodeList(*this); }
TXMLAttributeList TXmlNode::AttributeList() const { return TXMLAttributeList(*this); }

TXmlNode TXmlNode::AddChild(std::string_view nome)
{
    xmlNode *pai = Exigir();
    return TXmlNode(xmlAddChild(pai, xmlNewDocNode(pai->doc, nullptr, X(std::string(nome).c_str()), nullptr)));
}

void TXmlNode::AppendChild(TXmlNode no) { InsertAfter(no, {}); }

void TXmlNode::InsertBefore(TXmlNode no, TXmlNode filho)
{
    xmlNode *pai = Exigir();
    if (!filho && pai->children)
        filho = TXmlNode(pai->children);
    if (!filho || filho == no) {
        InsertAfter(no, filho);
        return;
    }
    InsertAfter(no, filho);
    if (no)
        xmlAddPrevSibling(filho.FNo, no.FNo);
}

void TXmlNode::InsertAfter(TXmlNode no, TXmlNode filho)
{
    xmlNode *pai = Exigir();
    if (!no || no == filho)
        return;
    if (filho && filho.FNo->parent != pai)
        throw EXmlException("Elemento de referência não pertence a <" + Name() + ">");
    for (const xmlNode *acima = pai; acima; acima = acima->parent)
        if (acima == no.FNo)
            throw EXmlException("Elemento <" + no.Name() + "> não pode ficar dentro de si mesmo");
    Desprender(no.FNo, pai->doc, pai);
    if (filho)
        xmlAddNextSibling(filho.FNo, no.FNo);
    else
        xmlAddChild(pai, no.FNo);
}

void TXmlNode::SetAttribute(std::string_view nome, std::string_view valor)
{
    xmlNode *no = Exigir();
    if (nome == "xmlns" || nome.starts_with("xmlns:")) {
        SetNamespace(valor, nome.substr(nome == "xmlns" ? 5 : 6));
        return;
    }
    const std::string chave(nome);
    if (xmlValidateName(X(chave.c_str()), 0) != 0 ||
        !xmlSetProp(no, X(chave.c_str()), X(TextoPermitido(valor).c_str())))
        throw EXmlException("Erro ao adicionar atributo");
}

void TXmlNode::SetNamespace(std::string_view uri, std::string_view prefixo)
{
    xmlNode *no = Exigir();
    const std::string endereco = Aparar(uri), nome = Aparar(prefixo);
    if (endereco.empty())
        throw EXmlException("Erro Namespace não pode ser vazio ou nulo");
    for (const xmlNs *ns = no->nsDef; ns; ns = ns->next)
        if (nome == C(ns->prefix) && endereco == C(ns->href))
            return;
    if (!xmlNewNs(no, X(endereco.c_str()), nome.empty() ? nullptr : X(nome.c_str())))
        throw EXmlException("Erro ao adicionar namespace");
}

void TXmlNode::SetContent(std::string_view texto)
{
    xmlNode *no = Exigir();
    xmlFreeNodeList(no->children);
    no->children = no->last = nullptr;
    if (texto.empty())
        return;
    std::string conteudo = TextoPermitido(texto);
    if (conteudo.size() > INT_MAX)
        throw EXmlException("Conteúdo grande demais em <" + Name() + ">");
    const bool cdata = conteudo.find("<![CDATA[") != std::string::npos;
    if (cdata)
        conteudo = RetirarCDATA(conteudo);
    const int tamanho = static_cast<int>(conteudo.size());
    xmlAddChild(no, cdata ? xmlNewCDataBlock(no->doc, X(conteudo.c_str()), tamanho)
                          : xmlNewDocTextLen(no->doc, X(conteudo.c_str()), tamanho));
}

bool TXmlNode::FloatIsIntString() const { return FNo && FNo->_private; }
void TXmlNode::SetFloatIsIntString(bool valor) { Exigir()->_private = valor ? this->FNo : nullptr; }

// ---- Lists ----

TXMLNodeList::TIterador &TXMLNodeList::TIterador::operator++()
{
    FNo = TXmlNode(ProximoElemento(FNo.Ponteiro()->next));
    return *this;
}

TXMLNodeList::TIterador TXMLNodeList::TIterador::operator++(int)
{
    const TIterador antes = *this;
    ++*this;
    return antes;
}

TXMLNodeList::TIterador TXMLNodeList::begin() const
{
    return TIterador(TXmlNode(FPai ? ProximoElemento(FPai.Ponteiro()->children) : nullptr));
}

const std::vector<TXmlNode> &TXMLNodeList::Itens() const
{
    if (FItens.empty())
        for (const TXmlNode no : *this)
            FItens.push_back(no);
    return FItens;
}

std::size_t TXMLNodeList::Count() const { return Itens().size(); }

TXmlNode TXMLNodeList::operator[](std::size_t indice) const
{
    if (indice >= Itens().size())
        ForaDaLista();
    return Itens()[indice];
}

TXmlNode TXMLNodeList::Find(std::string_view nome) const
{
    if (!nome.empty())
        for (const TXmlNode no : *this)
            if (no.Name() == nome)
                return no;
    return {};
}

TXmlNode TXMLNodeList::FindAnyNs(std::string_view nome) const { return Filho(FPai, nome); }
std::vector<TXmlNode> TXMLNodeList::FindAllAnyNs(std::string_view nome) const { return Filhos(FPai, nome); }

std::size_t TXMLAttributeList::Count() const
{
    std::size_t n = 0;
    if (FNo)
        for (const xmlAttr *a = FNo.Ponteiro()->properties; a; a = a->next)
            ++n;
    return n;
}

TXmlAttribute TXMLAttributeList::operator[](std::size_t indice) const
{
    if (FNo)
        for (xmlAttr *a = FNo.Ponteiro()->properties; a; a = a->next)
            if (indice-- == 0)
                return TXmlAttribute(a);
    ForaDaLista();
}

TXmlAttribute TXMLAttributeList::Find(std::string_view nome) const
{
    if (!FNo || nome.empty())
        return {};
    for (xmlAttr *a = FNo.Ponteiro()->properties; a; a = a->next)
        if (Igual(C(a->name), nome) || (a->ns && NomeCompleto(a->name, a->ns) == nome))
            return TXmlAttribute(a);
    return {};
}

TXmlNode Filho(TXmlNode no, std::string_view nome)
{
    if (no && !nome.empty())
        for (xmlNode *f = no.Ponteiro()->children; f; f = f->next)
            if (f->type == XML_ELEMENT_NODE && Igual(NomeLocal(f), nome))
                return TXmlNode(f);
    return {};
}

std::vector<TXmlNode> Filhos(TXmlNode no, std::string_view nome)
{
    std::vector<TXmlNode> achados;
    if (no && !nome.empty())
        for (xmlNode *f = no.Ponteiro()->children; f; f = f->next)
            if (f->type == XML_ELEMENT_NODE && Igual(NomeLocal(f), nome))
                achados.emplace_back(f);
    return achados;
}

TXmlNode NoOuFilho(TXmlNode no, std::string_view nome) { return no && no.LocalName() == nome ? no : Filho(no, nome); }

TXmlNode Filho(TXmlNode no, std::initializer_list<std::string_view> nomes)
{
    for (const std::string_view nome : nomes)
        if (const TXmlNode filho = Filho(no, nome))
            return filho;
    return {};
}

TXmlNode FilhoOuProprio(TXmlNode no, std::string_view nome)
{
    const TXmlNode filho = Filho(no, nome);
    return filho ? filho : no;
}

std::vector<TXmlNode> FilhosOuProprio(TXmlNode no, std::string_view nome)
{
    std::vector<TXmlNode> filhos = Filhos(no, nome);
    if (filhos.empty())
        filhos.push_back(no);
    return filhos;
}

std::string TextoDoFilho(TXmlNode no, std::initializer_list<std::string_view> nomes)
{
    for (const std::string_view nome : nomes)
        if (const TXmlNode filho = Filho(no, nome))
            if (std::string texto = Aparar(filho.Content()); !texto.empty())
                return texto;
    return {};
}

// ---- TXmlDocument ----

struct TXmlDocument::TDados {
    xmlDoc *Documento = nullptr;
    xmlNode *NaoColocados = nullptr; // elements that were created and stand nowhere yet

    TDados() { Usar(xmlNewDoc(X("1.0"))); }
    ~TDados() { Liberar(); }
    TDados(const TDados &) = delete;
    TDados &operator=(const TDados &) = delete;

    void Liberar()
    {
        xmlFreeNode(NaoColocados);
        xmlFreeDoc(Documento);
    }
    void Usar(xmlDoc *novo)
    {
        Documento = novo;
        // Without it accents in attributes are written as references.
        if (novo->encoding)
            xmlFree(const_cast<xmlChar *>(novo->encoding));
        novo->encoding = xmlStrdup(X("UTF-8"));
        NaoColocados = xmlNewDocFragment(novo);
    }
};

namespace {

struct TResultado {
    xmlDoc *Documento = nullptr;
    std::string Erro;
};

// Real documents stay far below. Whoever walks a tree calls itself once per level, which must not exhaust the stack.
constexpr int NiveisMaximos = 500;

void AbrirElemento(void *ctx, const xmlChar *nome, const xmlChar *prefixo, const xmlChar *uri, int nNs,
                   const xmlChar **ns, int nAtributos, int nPadrao, const xmlChar **atributos)
{
    xmlSAX2StartElementNs(ctx, nome, prefixo, uri, nNs, ns, nAtributos, nPadrao, atributos);
    auto *leitor = static_cast<xmlParserCtxt *>(ctx);
    if (leitor->nodeNr > NiveisMaximos) {
        leitor->wellFormed = 0;
        xmlStopParser(leitor);
    }
}

TResultado Analisar(std::string_view texto)
{
    if (texto.size() > INT_MAX - 16)
        return {nullptr, "Documento grande demais"};
    xmlParserCtxt *leitor = xmlNewParserCtxt();
    // No document declares entities of its own, so none can point to a file or grow without end.
    leitor->sax->entityDecl = nullptr;
    leitor->sax->resolveEntity = nullptr;
    leitor->sax->startElementNs = AbrirElemento;
    TResultado r;
    r.Documento = xmlCtxtReadMemory(leitor, texto.data(), static_cast<int>(texto.size()), nullptr, nullptr,
                                    XML_PARSE_NONET | XML_PARSE_HUGE | XML_PARSE_NOERROR | XML_PARSE_NOWARNING |
                                        XML_PARSE_COMPACT);
    if (!r.Documento)
        r.Erro = leitor->errNo == XML_ERR_USER_STOP ? "Documento com níveis demais"
                 : leitor->lastError.message        ? Aparar(leitor->lastError.message)
                                                    : "XML inválido";
    xmlFreeParserCtxt(leitor);
    return r;
}

} // namespace

TXmlDocument::TXmlDocument()
{
    static std::once_flag pronta;
    std::call_once(pronta, xmlInitParser);
    FDados = std::make_unique<TDados>();
}

TXmlDocument::TXmlDocument(std::string_view raiz, std::string_view prefixo, std::string_view uri) : TXmlDocument()
{
    if (!raiz.empty())
        SetRoot(CreateElement(raiz, uri, prefixo));
}

TXmlDocument::~TXmlDocument() = default;
TXmlDocument::TXmlDocument(TXmlDocument &&) noexcept = default;
TXmlDocument &TXmlDocument::operator=(TXmlDocument &&) noexcept = default;

void TXmlDocument::LoadFromXml(std::string_view texto)
{
    if (texto.starts_with("\xEF\xBB\xBF"))
        texto.remove_prefix(3);
    texto = SemEspacosAoRedor(texto);
    // The text is UTF-8, whatever its declaration says.
    if (texto.starts_with("<?xml ")) {
        texto.remove_prefix(std::min(texto.find("?>"), texto.size() - 2) + 2);
        texto = SemEspacosAoRedor(texto);
    }
    std::string limpo;
    if (texto.find("<?xml") != std::string_view::npos) {
        limpo = RetirarDeclaracoesXml(texto);
        texto = SemEspacosAoRedor(limpo);
    }
    TResultado r = Analisar(texto);
    if (!r.Documento && !Utf8Valido(texto))
        r = Analisar(DeBytes(texto));
    // After a failure the document is empty, so that nobody reads the former one by mistake.
    FDados->Liberar();
    FDados->Usar(r.Documento ? r.Documento : xmlNewDoc(X("1.0")));
    if (!r.Documento)
        throw EXmlException(r.Erro);
    if (!Root())
        throw EXmlException("Documento XML sem elemento raiz");
}

TXmlNode TXmlDocument::Root() const { return TXmlNode(xmlDocGetRootElement(FDados->Documento)); }

void TXmlDocument::SetRoot(TXmlNode no)
{
    if (!no || no == Root())
        return;
    Desprender(no.Ponteiro(), FDados->Documento, nullptr);
    xmlFreeNode(xmlDocSetRootElement(FDados->Documento, no.Ponteiro()));
}

TXmlNode TXmlDocument::CreateElement(std::string_view nome, std::string_view uri, std::string_view prefixo)
{
    std::string completo(nome);
    if (uri.empty() && !prefixo.empty())
        completo = std::string(prefixo) + ":" + completo;
    xmlNode *no = xmlNewDocNode(FDados->Documento, nullptr, X(completo.c_str()), nullptr);
    xmlAddChild(FDados->NaoColocados, no);
    if (!uri.empty()) {
        TXmlNode(no).SetNamespace(uri, prefixo);
        xmlSetNs(no, no->nsDef);
    }
    return TXmlNode(no);
}

void TXmlDocument::Clear()
{
    if (const TXmlNode raiz = Root()) {
        xmlUnlinkNode(raiz.Ponteiro());
        xmlFreeNode(raiz.Ponteiro());
    }
}

std::string TXmlDocument::Xml(bool comDeclaracao) const
{
    std::string saida;
    if (comDeclaracao)
        saida = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>";
    if (const TXmlNode raiz = Root())
        Serializar(saida, raiz.Ponteiro());
    return saida;
}

// ---- Typed reading ----

TConteudo::TConteudo(std::string_view texto, TTipoCampo tipo, bool casasImplicitas)
    : FTexto(SemEspacosAoRedor(texto)), FTipo(tipo), FCasasImplicitas(casasImplicitas)
{
    if (tipo == tcInt || tipo == tcInt64) {
        FTexto = SoNumeros(FTexto);
        if (!FTexto.empty())
            FTexto.erase(0, std::min(FTexto.find_first_not_of('0'), FTexto.size() - 1));
    }
}

int TConteudo::Inteiro() const
{
    const std::int64_t valor = Inteiro64();
    return valor >= INT_MIN && valor <= INT_MAX ? static_cast<int>(valor) : 0;
}

std::int64_t TConteudo::Inteiro64() const { return TextoParaInteiro(SoNumeros(FTexto)); }

double TConteudo::Decimal() const
{
    if (FCasasImplicitas && FTipo >= tcDe1 && FTipo <= tcDe10) {
        constexpr std::array<double, 9> Escalas = {1e1, 1e2, 1e3, 1e4, 1e5, 1e6, 1e7, 1e8, 1e10};
        const auto indice = static_cast<std::size_t>(FTipo) - static_cast<std::size_t>(tcDe1);
        return static_cast<double>(TextoParaInteiro(FTexto)) / Escalas[indice];
    }
    return TextoParaDecimal(FTexto);
}

TDataHora TConteudo::DataHora() const
{
    switch (FTipo) {
    case tcDatVcto:
    case tcDatBol:
        return TextoParaData(FTexto, "dd/mm/yyyy");
    case tcDatUSA:
        return TextoParaData(FTexto, "mm/dd/yyyy");
    case tcHor:
    case tcHorCFe:
        return TextoParaData(FTexto, "hh:nn:ss");
    case tcDat:
    case tcDatHor:
    case tcDatCFe:
    case tcDatHorCFe:
        return TextoParaData(FTexto, "yyyy-mm-dd");
    default:
        return TextoParaData(FTexto);
    }
}

bool TConteudo::Logico() const { return FTexto == "1" || IgualSemCaixa(FTexto, "true"); }

TConteudo LerConteudoTipado(TXmlNode no, TTipoCampo tipo)
{
    std::string junto;
    std::string_view texto;
    if (no && !TextoUnico(no.Ponteiro(), texto)) {
        junto = no.Content();
        texto = junto;
    }
    if (tipo < tcStr || tipo > tcDatBol)
        throw EXmlException("Node <" + no.Name() + "> com conteúdo inválido. " + std::string(texto));
    return TConteudo(texto, tipo, no.FloatIsIntString());
}
