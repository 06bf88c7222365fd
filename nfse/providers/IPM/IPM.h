#pragma once

#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderBase.h"
#include "nfse/core/NFSeXWebserviceBase.h"
#include "nfse/model/NFSeXGravarXml.h"
#include "nfse/model/NFSeXLerXml.h"

// Layout 1.00; an RPS and an issued invoice are the same document.
class TNFSeW_IPM : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    void Configuracao() override;
    bool GerarXml() override;

protected:
    bool FpGerarID = false; // the RPS number as an attribute of the root
    int FpNrOcorrTagsTomador = 1, FpNrOcorrCodigoAtividade = -1;

private:
    TXmlNode GerarRps();
    TXmlNode GerarNF();
    TXmlNode GerarPisCofins();
    TXmlNode GerarPrestador();
    TXmlNode GerarTomador();
    TXmlNode GerarItens();
    TXmlNode GerarGenericos();
    TXmlNode GerarFormaPagamento();
    TXmlNode GerarParcelas();

    bool FpNaoGerarGrupoRps = false;
};

class TNFSeW_IPM101 : public TNFSeW_IPM {
public:
    using TNFSeW_IPM::TNFSeW_IPM;
    void Configuracao() override;
};

class TNFSeR_IPM : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override;
    bool LerXmlNfse(TXmlNode ANode);
    bool LerXmlRps(TXmlNode ANode) { return LerXmlNfse(ANode); }
    std::string NormatizarXml(const std::string &texto) const override;

private:
    void LerRps(TXmlNode no);
    void LerTomador(TXmlNode no);
    void LerPrestador(TXmlNode no);
    void LerItens(TXmlNode no);
    void LerNF(TXmlNode no);
    void LerFormaPagamento(TXmlNode no);
};

using TNFSeR_IPM101 = TNFSeR_IPM;

namespace ipm {

// The page for the browser that follows the data of an answer, and is no XML, is cut off.
std::string CortarCodigoHtml(const std::string &texto);

// The same, and a plain text becomes a message.
std::string AjustarRetorno(std::string_view retorno);

// A client that logs in with every request, but for those to the national service.
template <class TBase> class TComLoginBasic : public TBase {
public:
    using TBase::TBase;

protected:
    void DefinirCabecalhosHttp(THeaderReq &cabecalhos) const override
    {
        const TEmitenteConfNFSe &emitente = this->FPDFeOwner.Configuracoes.Geral.Emitente;
        if (this->Provedor().ConfigGeral.UseAuthorizationHeader)
            cabecalhos.AddHeader("Authorization", AutorizacaoBasic(emitente.WSUser, emitente.WSSenha));
    }
};

// What the city answered about IBS and CBS, every element written.
TXmlNode GerarIBSCBSNFSe(TXmlWriter &escritor, const TIBSCBSNfse &IBSCBS);

} // namespace ipm
