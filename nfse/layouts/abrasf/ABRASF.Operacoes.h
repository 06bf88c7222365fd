#pragma once

#include "nfse/core/NFSeXWebserviceBase.h"

#include <cstdint>

struct TConfigGeral;

// Ready tables: a client takes one, changes it and returns it. {op2} is the message's root.

// The rows alone, without texts and repairs.
TOperacoesWS OperacoesABRASFv1();
// The same and "GerarNfse", each with its message as text in "inputXML".
TOperacoesWS OperacoesABRASFv1ComInputXML(const std::string &nameSpace);

TOperacoesWS OperacoesABRASFv2();
// The same wrapping in a namespace of the system's own: the prefix is bound to {ns}, the action is {acao}{op}.
TOperacoesWS OperacoesABRASFv2ComPrefixo(const std::string &prefixo);
// Message and answer stand unescaped in the operation's element, without header and action.
TOperacoesWS OperacoesABRASFv2SemEscape();
// The message alone as CDATA, in operations that begin with a small letter.
TOperacoesWS OperacoesABRASFv2SemCabecalho();
// Of services that were left in "http://DefaultNamespace".
TOperacoesWS OperacoesABRASFv2DefaultNamespace();

// The table with only the operations of the provider's ServicosDisponibilizados.
TOperacoesWS SoOferecidas(TOperacoesWS o, const TNFSeXProvider &provedor);
// The table with "gerarNfse" for "GerarNfse", and so on.
TOperacoesWS ComInicialMinuscula(TOperacoesWS o);
// These operations as those of two interfaces: one issues and cancels, the other answers queries.
TOperacoesWS EmDuasInterfaces(TOperacoesWS o, const std::string &mensagem);

// A body with header and message as CDATA in place of escaped text, and the way back. They raise when it has neither in
// that form, or a change of the tables above would go unnoticed.
std::string EmCDATA(std::string_view corpo);
std::string EmTexto(std::string_view corpo);

// For services that take a message without the namespace in which it was validated.
std::string SemNameSpace(std::string_view msg, const std::string &ns);
// With other attributes in place of each declaration of that namespace.
std::string TrocarNameSpace(std::string_view msg, const std::string &ns, const std::string &atributos);
// A repair: the answer uses that attribute without declaring its prefix.
std::string RetirarXsiNil(std::string_view resposta);

// Which of a system's dialects a city has, by its parameter of this name; else 0.
std::int64_t SubVersao(const TConfigGeral &geral);

// The client of a service that keeps to ABRASF 2.x in all but the repairs that its answers need.
template <TReparo... Reparos> class TClienteABRASFv2 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2();
        o.Reparos = {Reparos...};
        return o;
    }
};
