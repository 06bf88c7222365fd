#pragma once

#include "nfse/layouts/abrasf/ABRASFv2.GravarXml.h"
#include "nfse/layouts/abrasf/ABRASFv2.LerXml.h"

// ABRASF 2.03 with the service listed item by item, and the groups of IBS and CBS under names of its own.
class TNFSeW_Elotech203 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override;
    TXmlNode GerarXMLIBSCBS(const TIBSCBSDPS &IBSCBS) override;
    TXmlNode GerarXMLDestinatario(const TDadosdaPessoa &dest) override;

protected:
    TXmlNode GerarServico() override;
    TXmlNode GerarValores() override;
    TXmlNode GerarEnderecoTomador() override;
    TXmlNode GerarListaItensServico() override;
    std::vector<TXmlNode> GerarItensServico() override;

private:
    TXmlNode GerarDadosDeducao(const TDadosDeducao &d);
};

class TNFSeR_EloTech203 : public TNFSeR_ABRASFv2 {
public:
    using TNFSeR_ABRASFv2::TNFSeR_ABRASFv2;
    void Configuracao() override;
    void LerXMLDestinatario(TXmlNode no, TDadosdaPessoa &dest) override;

protected:
    void LerListaServicos(TXmlNode no) override;
    void LerINISecaoItens(const TIni &ini) override;

private:
    void LerItemServico(TXmlNode no, TItemServicoCollectionItem &item);
    void LerDadosDeducao(TXmlNode no, TDadosDeducao &d);
};
