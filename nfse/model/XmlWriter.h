#pragma once

#include "dfe/DFeDataHora.h"
#include "dfe/XmlDocument.h"

#include <concepts>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

struct TXmlWriterOptions {
    std::string DecimalChar = ".";
    std::string QuebraLinha = ";"; // what stands for a line break in the texts handed over
    std::string FormatoAlerta = "TAG:%TAGNIVEL% ID:%ID%/%TAG%(%DESCRICAO%) - %MSG%.";
    bool RetirarAcentos = true, RetirarEspacos = true;
    bool IdentarXML = false, SuprimirDecimais = false, SomenteValidar = false;
    bool AjustarTagNro = true, NormatizarMunicipios = false, GerarTagAssinatura = false, ValidarInscricoes = false;
    bool ValidarListaServicos = false, GerarTodasSecoes = false, Documentar = false;
    std::string PathArquivoMunicipios;
};

// A value on its way into an element. It only refers to texts, so it lives no longer than the call it is given to.
class TValorCampo {
public:
    enum TTipo { Texto, Inteiro, Decimal, Data, Logico };

    TValorCampo(std::string_view valor) : Tipo(Texto), STexto(valor) {}
    TValorCampo(const std::string &valor) : Tipo(Texto), STexto(valor) {}
    TValorCampo(const char *valor) : Tipo(Texto), STexto(valor) {}
    TValorCampo(bool valor) : Tipo(Logico), IValor(valor) {}
    template <std::integral T> TValorCampo(T valor) : Tipo(Inteiro), IValor(static_cast<std::int64_t>(valor)) {}
    TValorCampo(double valor) : Tipo(Decimal), DValor(valor) {}
    TValorCampo(TDataHora valor) : Tipo(Data), DTValor(valor) {}

    TTipo Tipo;
    std::string_view STexto;
    std::int64_t IValor = 0;
    double DValor = 0;
    TDataHora DTValor;
};

// Builds a document element by element. Whatever is wrong with a value becomes an alert and never stops the writing.
class TXmlWriter {
public:
    TXmlWriter() = default;
    virtual ~TXmlWriter() = default;
    TXmlWriter(const TXmlWriter &) = delete;
    TXmlWriter &operator=(const TXmlWriter &) = delete;

    TXmlDocument Document;
    std::vector<std::string> ListaDeAlertas;
    std::string PrefixoPadrao; // of every element's name
    TXmlWriterOptions Opcoes;
    TXmlWriterOptions &GetOpcoes() { return Opcoes; }

    // The new element belongs to the document and stands nowhere yet.
    virtual TXmlNode CreateElement(std::string_view nome, std::string_view uri = {}, std::string_view prefixo = {});

    // One element with a value, or nothing. Occurrence: -1 never, 0 when filled, 1 always. Minimum and maximum are
    // lengths in characters, without the decimal separator. The attribute is written "name=value".
    virtual TXmlNode AddNode(TTipoCampo tipo, std::string_view id, std::string_view tag, int minimo, int maximo,
                             int ocorrencias, const TValorCampo &valor, std::string_view descricao = {},
                             bool limpar = true, std::string_view atributo = {});
    // A text in the place of "limpar" would silently count as true.
    template <class T>
    requires std::convertible_to<T, std::string_view> TXmlNode AddNode(TTipoCampo, std::string_view, std::string_view,
                                                                       int, int, int, const TValorCampo &,
                                                                       std::string_view, const T &,
                                                                       std::string_view = {})
    = delete;

    virtual bool GerarXml() = 0;

    // A password or key as it was entered: one that lost an accent or a blank in the cleaning would be another.
    TXmlNode AddCredencial(std::string_view id, std::string_view tag, int maximo, int ocorrencias,
                           const std::string &valor, std::string_view descricao = {});

    // `CNPJ` or `CPF`, by the length of the number. An empty number is an empty `CNPJ`.
    TXmlNode AddNodeCNPJCPF(std::string_view idCNPJ, std::string_view idCPF, std::string_view valor,
                            bool obrigatorio = true, bool preencherZeros = true);

    void AdicionarAlerta(std::string_view id, std::string_view tag, std::string_view mensagem,
                         std::string_view descricao = {});
    // An alert when a list is longer than the layout allows. All its items are written all the same.
    void VerificarOcorrencias(std::string_view id, std::string_view tag, std::size_t quantidade, std::size_t maximo);

protected:
    // What a real line break becomes inside an element.
    virtual std::string_view MarcaDeQuebra() const { return Opcoes.QuebraLinha; }
};
