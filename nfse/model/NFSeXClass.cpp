#include "nfse/model/NFSeXClass.h"

#include "dfe/DFeBase.h"
#include "dfe/DFeTexto.h"

void IndiceForaDaLista(std::size_t indice, std::size_t quantidade)
{
    throw EDFeException("Item " + std::to_string(indice) + " não existe: a lista tem " + std::to_string(quantidade) +
                        " itens.");
}

std::string TIdentificacaoRps::NumeroESerie() const { return SoNumeros(Numero) + Serie; }

void TNFSe::Clear() { *this = TNFSe(); }
