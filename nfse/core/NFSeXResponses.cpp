#include "nfse/core/NFSeXResponses.h"

TNFSeEventoCollectionItem &TNFSeEventoCollection::New(std::string_view codigo, std::string_view descricao,
                                                      std::string_view correcao)
{
    TNFSeEventoCollectionItem &item = New();
    item.Codigo = codigo;
    item.Descricao = descricao;
    item.Correcao = correcao;
    return item;
}

TNFSeEventoCollectionItem &TNFSeEventoCollection::New(const TErroDoMotor &erro, std::string_view complemento)
{
    return New(erro.Codigo, std::string(erro.Descricao) + std::string(complemento));
}
