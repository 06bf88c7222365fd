#pragma once

#include "dfe/DFeDataHora.h"

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// A JSON value: object, array, text, number, boolean or null. What is absent, null or of another kind reads as the
// empty value. Objects keep the order in which members were added.
class TJsonValor {
public:
    enum class TTipo { Nulo, Logico, Numero, Texto, Lista, Objeto };
    using TMembro = std::pair<std::string, TJsonValor>;

    TJsonValor() = default;
    TJsonValor(std::string_view texto) : FTipo(TTipo::Texto), FTexto(texto) {}
    TJsonValor(const std::string &texto) : FTipo(TTipo::Texto), FTexto(texto) {}
    TJsonValor(const char *texto) : FTipo(TTipo::Texto), FTexto(texto) {}
    TJsonValor(std::same_as<bool> auto valor) : FTipo(TTipo::Logico), FTexto(valor ? "true" : "false") {}
    TJsonValor(double valor); // 15 significant figures, without exponent and closing zeros
    template <std::integral T>
    requires(!std::same_as<T, bool> && !std::same_as<T, char>) TJsonValor(T valor)
        : FTipo(TTipo::Numero), FTexto(std::to_string(valor))
    {
    }

    static TJsonValor Objeto();
    static TJsonValor Lista();

    // Raises EDFeException for a text that is no JSON.
    static TJsonValor Ler(std::string_view texto);
    // False instead; the value is null then.
    static bool TentarLer(std::string_view texto, TJsonValor &valor);

    TTipo Tipo() const { return FTipo; }
    bool EhObjeto() const { return FTipo == TTipo::Objeto; }
    bool EhLista() const { return FTipo == TTipo::Lista; }
    bool EhTexto() const { return FTipo == TTipo::Texto; }
    bool EhNumero() const { return FTipo == TTipo::Numero; }

    // Member of an object, element of an array; a null value when there is none.
    const TJsonValor &operator[](std::string_view nome) const;
    const TJsonValor &operator[](const char *nome) const { return (*this)[std::string_view(nome)]; }
    const TJsonValor &operator[](std::size_t indice) const;
    const TJsonValor &operator[](int indice) const { return (*this)[static_cast<std::size_t>(indice)]; }
    bool Tem(std::string_view nome) const; // present, also when null
    // Elements of an array, nothing for anything else: for (const auto &item : json["erros"])
    std::vector<TJsonValor>::const_iterator begin() const { return FItens.begin(); }
    std::vector<TJsonValor>::const_iterator end() const { return FItens.end(); }
    std::size_t Quantidade() const { return FItens.size(); }
    const std::vector<TMembro> &Membros() const { return FMembros; }

    std::string Texto() const; // a number gives its literal
    int Inteiro() const;
    std::int64_t Inteiro64() const;
    double Decimal() const;
    bool Logico() const;
    TDataHora DataHora() const;            // ISO 8601, with or without time
    TDataHora DataHoraDiaPrimeiro() const; // DD-MM-YYYY, with or without time

    // Adds or replaces a member; makes a null value an object. Returns this one, so that calls can be chained.
    TJsonValor &Definir(std::string_view nome, TJsonValor valor);
    // Adds an element; makes a null value an array.
    TJsonValor &Adicionar(TJsonValor valor);

    std::string Json() const; // compact

private:
    friend struct TLeitorJson;
    void Escrever(std::string &saida) const;

    TTipo FTipo = TTipo::Nulo;
    std::string FTexto; // text, literal of a number, "true" or "false"
    std::vector<TJsonValor> FItens;
    std::vector<TMembro> FMembros;
};

std::string TextoJson(std::string_view texto); // as a JSON string, quotes included
