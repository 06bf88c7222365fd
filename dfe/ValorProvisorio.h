#pragma once

#include <utility>

// Gives a variable another value until the scope is left, in whatever way.
template <class T> class TValorProvisorio {
public:
    TValorProvisorio(T &variavel, T valor) : FVariavel(variavel), FAnterior(std::exchange(variavel, std::move(valor)))
    {
    }
    ~TValorProvisorio() { FVariavel = std::move(FAnterior); }
    TValorProvisorio(const TValorProvisorio &) = delete;
    TValorProvisorio &operator=(const TValorProvisorio &) = delete;

private:
    T &FVariavel;
    T FAnterior;
};
