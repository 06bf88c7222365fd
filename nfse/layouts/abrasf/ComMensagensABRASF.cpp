#include "nfse/layouts/abrasf/ComMensagensABRASF.Corpo.h"

std::string GrupoXml(const std::string &nome, const std::string &conteudo, const std::string &atributos)
{
    return "<" + nome + atributos + ">" + conteudo + "</" + nome + ">";
}

template class TComMensagensABRASF<TNFSeXProvider>;
