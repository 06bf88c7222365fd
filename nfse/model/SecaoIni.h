#pragma once

// One section of an invoice's INI form. The keys of a section are listed once, for both directions:
//
//     void SecaoObra(TSecaoIni &s, TDadosConstrucaoCivil &obra)
//     {
//         s.Texto("CodigoObra", obra.CodigoObra);
//         s.Codigo("ReformaCivil", obra.ReformaCivil, &INFSeXProvider::SimNaoToStr, &INFSeXProvider::StrToSimNao);
//     }

#include "dfe/DFeIni.h"
#include "nfse/model/NFSeXClass.h"
#include "nfse/model/NFSeXProviderInterface.h"

#include <initializer_list>
#include <string>
#include <string_view>

class TSecaoIni {
public:
    TSecaoIni(const TIni &ini, TIni *gravar, std::string nome, const INFSeXProvider &provedor)
        : FLer(ini), FGravar(gravar), FProvedor(provedor), FNome(std::move(nome))
    {
    }

    bool Lendo() const { return FGravar == nullptr; }
    bool Existe() const { return FLer.SecaoExiste(FNome); }
    const std::string &Nome() const { return FNome; }

    // Reading: from here on, keys without a value leave their fields as an earlier section filled them.
    void ManterAusentes() { FManter = true; }

    // Reading: a missing key gives the empty value. With several names the first filled one counts; all are written.
    void Texto(std::string_view chave, std::string &campo) { Texto({chave}, campo); }
    void Texto(std::initializer_list<std::string_view> chaves, std::string &campo);
    void Inteiro(std::string_view chave, int &campo);
    void Decimal(std::string_view chave, double &campo);
    void Data(std::string_view chave, TDataHora &campo);

    // Reading: a missing key counts as `padrao`; without that, and for a blank or unlisted code, the field stays as it
    // is.
    template <class T> void Codigo(std::string_view chave, T &campo, std::string (*paraTexto)(T),
                                   T (*deTexto)(bool &, std::string_view), const char *padrao = nullptr)
    {
        if (!Lendo())
            return Gravar(chave, paraTexto(campo));
        std::string texto;
        if (Ler(chave, padrao, texto) && !texto.empty())
            Atribuir(campo, [&](bool &ok) { return deTexto(ok, texto); });
    }
    template <class T> void Codigo(std::string_view chave, T &campo, std::string (INFSeXProvider::*paraTexto)(T) const,
                                   T (INFSeXProvider::*deTexto)(bool &, std::string_view) const,
                                   const char *padrao = nullptr)
    {
        if (!Lendo())
            return Gravar(chave, (FProvedor.*paraTexto)(campo));
        std::string texto;
        if (Ler(chave, padrao, texto) && !texto.empty())
            Atribuir(campo, [&](bool &ok) { return (FProvedor.*deTexto)(ok, texto); });
    }
    // An unlisted code raises: whoever wrote the file must hear of it. A blank one leaves the field as it is.
    template <class T> void CodigoEstrito(std::string_view chave, T &campo, std::string (*paraTexto)(T),
                                          T (*deTexto)(std::string_view), const char *padrao = nullptr)
    {
        if (!Lendo())
            return Gravar(chave, paraTexto(campo));
        std::string texto;
        if (Ler(chave, padrao, texto) && !texto.empty())
            campo = deTexto(texto);
    }

private:
    void Gravar(std::string_view chave, const std::string &texto) { FGravar->GravarTexto(FNome, chave, texto); }
    bool Ler(std::string_view chave, const char *padrao, std::string &texto) const;
    bool Manter(std::string_view chave) const { return FManter && FLer.LerTexto(FNome, chave).empty(); }
    template <class T, class F> static void Atribuir(T &campo, F converter)
    {
        bool ok = false;
        const T valor = converter(ok);
        if (ok)
            campo = valor;
    }

    const TIni &FLer;
    TIni *FGravar; // none: reading
    const INFSeXProvider &FProvedor;
    std::string FNome;
    bool FManter = false;
};

// --- A whole section, or a list with one numbered section per item

std::string SecaoNumerada(std::string_view nome, std::size_t indice, std::size_t casas); // the index counts from 0
// A list ends at the first number that is missing, or whose first key says "FIM".
bool TemItemIni(const TIni &ini, const std::string &secao);

template <class T>
void GravarSecao(TIni &ini, const INFSeXProvider &provedor, std::string nome, void (*secao)(TSecaoIni &, T &), T &dados)
{
    TSecaoIni s(ini, &ini, std::move(nome), provedor);
    secao(s, dados);
}

// False when the section is missing; the data then stay as they are.
template <class T> bool LerSecao(const TIni &ini, const INFSeXProvider &provedor, std::string nome,
                                 void (*secao)(TSecaoIni &, T &), T &dados)
{
    TSecaoIni s(ini, nullptr, std::move(nome), provedor);
    if (!s.Existe())
        return false;
    secao(s, dados);
    return true;
}

template <class T> void GravarListaIni(TIni &ini, const INFSeXProvider &provedor, std::string_view nome,
                                       std::size_t casas, void (*secao)(TSecaoIni &, T &), TColecao<T> &lista)
{
    for (std::size_t i = 0; i < lista.Count(); ++i)
        GravarSecao(ini, provedor, SecaoNumerada(nome, i, casas), secao, lista.Items[i]);
}

template <class T> void LerListaIni(const TIni &ini, const INFSeXProvider &provedor, std::string_view nome,
                                    std::size_t casas, void (*secao)(TSecaoIni &, T &), TColecao<T> &lista)
{
    lista.Clear();
    for (std::string numerada = SecaoNumerada(nome, 0, casas); TemItemIni(ini, numerada);
         numerada = SecaoNumerada(nome, lista.Count(), casas))
        LerSecao(ini, provedor, numerada, secao, lista.New());
}

// --- What the general and the national form have alike

void DocumentoDaPessoa(TSecaoIni &s, std::string &documento); // files of other programs say "CNPJ"
void GravarDocumentosDeducoes(TIni &ini, const INFSeXProvider &provedor, TDocDeducaoCollection &lista);
void LerDocumentosDeducoes(const TIni &ini, const INFSeXProvider &provedor, TDocDeducaoCollection &lista);
