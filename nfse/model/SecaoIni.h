#pragma once

// One section of an invoice's INI form. The keys of a section are listed once, for both directions:
//
//     void SecaoObra(TSecaoIni &s, TDadosConstrucaoCivil &obra)
//     {
//         s.Texto("CodigoObra", obra.CodigoObra);
//         s.Codigo("ReformaCivil", obra.ReformaCivil, &INFSeXProvider::SimNaoToStr, &INFSeXProvider::StrToSimNao);
//     }

#include "dfe/DFeIni.h"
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

    // Reading: a missing key gives the empty value. With several names the first filled one counts; all are written.
    void Texto(std::string_view chave, std::string &campo) { Texto({chave}, campo); }
    void Texto(std::initializer_list<std::string_view> chaves, std::string &campo);
    void Inteiro(std::string_view chave, int &campo);
    void Decimal(std::string_view chave, double &campo);
    void Data(std::string_view chave, TDataHora &campo);

    // Reading: a missing key counts as `padrao`; without that, and for an unlisted code, the field stays as it is.
    template <class T> void Codigo(std::string_view chave, T &campo, std::string (*paraTexto)(T),
                                   T (*deTexto)(bool &, std::string_view), const char *padrao = nullptr)
    {
        if (!Lendo())
            return Gravar(chave, paraTexto(campo));
        std::string texto;
        if (Ler(chave, padrao, texto))
            Atribuir(campo, [&](bool &ok) { return deTexto(ok, texto); });
    }
    template <class T> void Codigo(std::string_view chave, T &campo, std::string (INFSeXProvider::*paraTexto)(T) const,
                                   T (INFSeXProvider::*deTexto)(bool &, std::string_view) const,
                                   const char *padrao = nullptr)
    {
        if (!Lendo())
            return Gravar(chave, (FProvedor.*paraTexto)(campo));
        std::string texto;
        if (Ler(chave, padrao, texto))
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
};
