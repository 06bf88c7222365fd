#pragma once

#include "nfse/model/CriarConfigurado.h"
#include "nfse/model/NFSeXClass.h"
#include "nfse/model/NFSeXProviderInterface.h"
#include "nfse/model/XmlWriter.h"

#include <string>
#include <string_view>
#include <vector>

class TIni;
class TSecaoIni;

// Base of every writer. Made through CriarConfigurado<T>(provider); the provider then fills the inputs.
// It writes one document.
class TNFSeWClass : public TXmlWriter {
public:
    explicit TNFSeWClass(INFSeXProvider &provedor) : FpAOwner(&provedor) {}

    // May run again before each document and must then give the same result.
    virtual void Configuracao();

    // --- Inputs
    TNFSe *NFSe = nullptr;
    TTipoAmbiente Ambiente = taHomologacao;
    int CodMunEmit = 0;
    std::string CNPJPrefeitura, CNPJEmitente, Usuario, Senha, ChaveAcesso, ChaveAutoriz, FraseSecreta;
    TnfseProvedor Provedor{};
    TVersaoNFSe VersaoNFSe = ve100;
    const TIni *IniParams = nullptr; // municipalities, already loaded
    TFormatoDiscriminacao FormDiscriminacao = fdNenhum;

    // --- Output of text and JSON layouts, in place of Document when it is filled
    std::vector<std::string> ConteudoTxt;

    // --- Settings
    TTipoCampo FormatoEmissao = tcDatHor, FormatoCompetencia = tcDatHor, FormatoAliq = tcDe4;
    TTipoCampo FormatoDatasReeRepRes = tcDat;
    TFormatoItemListaServico FormItemLServico = filsComFormatacao;
    bool DivAliq100 = false, GerarIDRps = false, GerarNSRps = true;
    int NrMinExigISS = 1, NrMaxExigISS = 1, NrOcorrItemListaServico = 1;
    int NrOcorrfinNFSe = 1, NrOcorrindFinal = 0, NrOcorrcIndOp = 1, NrOcorrtpOper = 0, NrOcorrindDest = 1;
    int NrOcorrCST = 1, NrOcorrcCredPres = 0, NrOcorrCSTReg = 1;
    std::string TagIBSCBS = "IBSCBS", TagCST = "CST", TagCSTReg = "CSTReg";
    bool GerarDest = true, FGerarImovel = true, GerargReeRepRes = true, GerarTribRegular = true, GerargDif = true;
    int TamMinimo = 1, NrOcorrnNFSe = 1, NrOcorrtpAmb = 1;
    bool IDDPSVazio = false, IDNFSeVazio = false, GerarIBSCBSNFSe = false;

    virtual void DefinirIDRps();
    virtual void DefinirIDDeclaracao();
    virtual TXmlNode GerarCPFCNPJ(std::string_view numero);
    virtual TXmlNode GerarCNPJ(std::string_view numero);

    // --- IBS and CBS. Each gives its element, or nothing when the group is absent.
    virtual TXmlNode GerarXMLIBSCBS(const TIBSCBSDPS &IBSCBS);
    virtual TXmlNode GerarXMLCNPJCPF(std::string_view numero); // of the recipient and of a supplier
    virtual TXmlNode GerarXMLDestinatario(const TDadosdaPessoa &dest);
    virtual TXmlNode GerarXMLEndereco(const Tender &ender);
    virtual TXmlNode GerarXMLImovel(const TDadosimovel &imovel);
    virtual TXmlNode GerarXMLEnderecoImovel(const TenderImovel &ender);
    virtual TXmlNode GerarXMLEnderecoExteriorImovel(const TendExt &endExt);
    virtual TXmlNode GerarXMLValores(const Tvalorestrib &valores);
    virtual std::vector<TXmlNode> GerarXMLDocumentos(const TdocumentosCollection &documentos);
    virtual TXmlNode GerarXMLdFeNacional(const TdFeNacional &dFeNacional);
    virtual TXmlNode GerarXMLdocFiscalOutro(const TdocFiscalOutro &docFiscalOutro);
    virtual TXmlNode GerarXMLdocOutro(const TdocOutro &docOutro);
    virtual TXmlNode GerarXMLfornec(const TDadosdaPessoa &fornec);
    virtual TXmlNode GerarXMLTrib(const Ttrib &trib);
    virtual TXmlNode GerarXMLgIBSCBS(const TgIBSCBS &gIBSCBS);
    virtual TXmlNode GerarXMLgTribRegular(const TgTribRegular &gTribRegular);
    virtual TXmlNode GerarXMLgDif(const TgDif &gDif);
    virtual TXmlNode GerarXMLIBSCBSNFSe(const TIBSCBSNfse &IBSCBS);
    // Every element name of these groups passes here; a city with names of its own replaces only this.
    virtual std::string NomeIBSCBS(std::string_view nome) const;
    static bool TemIBSCBS(const TIBSCBSDPS &IBSCBS);

    // --- Groups of the national layout that municipal layouts hold too
    virtual TXmlNode GerarXMLComercioExterior();        // comExt
    virtual TXmlNode GerarXMLTributacaoFederal();       // tribFed
    virtual TXmlNode GerarXMLPisCofins();               // piscofins
    virtual TXmlNode GerarXMLTotalTributos();           // totTrib
    virtual TXmlNode GerarXMLValorTotalTributos();      // vTotTrib
    virtual TXmlNode GerarXMLPercentualTotalTributos(); // pTotTrib

    // --- INI form
    virtual std::string GerarIni();

    // --- Helpers
    std::string FormatarItemServico(std::string_view codigo, TFormatoItemListaServico formato) const;
    double NormatizarAliquota(double aliquota, bool dividirPor100 = false) const;
    std::string ObterNomeMunicipioUF(std::string_view codigoIBGE, std::string &uf) const;
    std::string ObterNomeMunicipioUF(int codigoIBGE, std::string &uf) const;
    std::string ItemListaServicoDescricao(std::string_view codigo) const;
    // The operator's mark of a line break becomes the provider's: for descriptions and remarks.
    std::string TrocarQuebras(std::string_view texto) const;
    static bool NoExterior(int codigoPais, std::string_view uf);
    bool TomadorNoExterior() const;
    // For layouts that tell a withheld ISS by the kind of taxation.
    TTipoTributacaoRPS TributacaoOuRetencao() const;
    // Sums the items into the values of the service and joins them into its description.
    void ConsolidarItens();

protected:
    // One operation per section, so that a layout replaces only those whose keys differ.
    virtual void GerarINISecaoIdentificacaoNFSe(TIni &ini);
    virtual void GerarINISecaoIdentificacaoRps(TIni &ini);
    virtual void GerarINISecaoRpsSubstituido(TIni &ini);
    virtual void GerarINISecaoNFSeCancelamento(TIni &ini);
    virtual void GerarINISecaoPrestador(TIni &ini);
    virtual void GerarINISecaoDadosPrestador(TIni &ini);
    virtual void GerarINISecaoTomador(TIni &ini);
    virtual void GerarINISecaoIntermediario(TIni &ini);
    virtual void GerarINISecaoConstrucaoCivil(TIni &ini);
    virtual void GerarINISecaoServico(TIni &ini);
    virtual void GerarINISecaoItens(TIni &ini);
    virtual void GerarINISecaoValores(TIni &ini);
    virtual void GerarINISecaoValoresNFSe(TIni &ini);
    virtual void GerarINISecaotribMun(TIni &ini);
    virtual void GerarINISecaotribFederal(TIni &ini);
    virtual void GerarINISecaototTrib(TIni &ini);
    virtual void GerarINISecaoComercioExterior(TIni &ini);
    virtual void GerarINISecaoEvento(TIni &ini);
    virtual void GerarINISecaoOrgaoGerador(TIni &ini);
    virtual void GerarINISecaoCondicaoPagamento(TIni &ini);
    virtual void GerarINISecaoParcelas(TIni &ini);
    virtual void GerarINISecaoQuartos(TIni &ini);
    virtual void GerarINISecaoEmail(TIni &ini);
    virtual void GerarINISecaoGenericos(TIni &ini);
    virtual void GerarINIIBSCBSDPS(TIni &ini, const TIBSCBSDPS &IBSCBS);
    virtual void GerarINIIBSCBSNFSe(TIni &ini, const TIBSCBSNfse &IBSCBS);

    std::string_view MarcaDeQuebra() const override;

    INFSeXProvider *FpAOwner;
};
