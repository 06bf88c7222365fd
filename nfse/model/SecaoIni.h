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
    TSecaoIni(const TIni &ini, std::string nome, const INFSeXProvider &provedor)
        : FLer(ini), FProvedor(provedor), FNome(std::move(nome))
    {
    }
    TSecaoIni(TIni &ini, std::string nome, const INFSeXProvider &provedor, bool gravar)
        : FLer(ini), FGravar(gravar ? &ini : nullptr), FProvedor(provedor), FNome(std::move(nome))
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

    // Reading: a missing key or an unlisted code leaves the field as it is.
    template <class T>
    void Codigo(std::string_view chave, T &campo, std::string (*paraTexto)(T), T (*deTexto)(bool &, std::string_view))
    {
        if (Lendo())
            LerCodigo(chave, campo, [&](bool &ok, std::string_view texto) { return deTexto(ok, texto); });
        else
            FGravar->GravarTexto(FNome, chave, paraTexto(campo));
    }
    template <class T> void Codigo(std::string_view chave, T &campo, std::string (INFSeXProvider::*paraTexto)(T) const,
                                   T (INFSeXProvider::*deTexto)(bool &, std::string_view) const)
    {
        if (Lendo())
            LerCodigo(chave, campo, [&](bool &ok, std::string_view texto) { return (FProvedor.*deTexto)(ok, texto); });
        else
            FGravar->GravarTexto(FNome, chave, (FProvedor.*paraTexto)(campo));
    }

private:
    template <class T, class F> void LerCodigo(std::string_view chave, T &campo, F converter)
    {
        if (!FLer.ChaveExiste(FNome, chave))
            return;
        bool ok = false;
        const T valor = converter(ok, FLer.LerTexto(FNome, chave));
        if (ok)
            campo = valor;
    }

    const TIni &FLer;
    TIni *FGravar = nullptr;
    const INFSeXProvider &FProvedor;
    std::string FNome;
};
