#pragma once

#include <memory>
#include <utility>

// Providers, writers and readers are made here alone: a base constructor does not reach the `Configuracao` of the
// class that is being built.
template <class T, class... Args> std::unique_ptr<T> CriarConfigurado(Args &&...args)
{
    auto objeto = std::make_unique<T>(std::forward<Args>(args)...);
    objeto->Configuracao();
    return objeto;
}
