#pragma once

#include "dfe/XmlDocument.h"
#include "nfse/model/CriarConfigurado.h"
#include "nfse/model/NFSeXClass.h"
#include "nfse/model/NFSeXProviderInterface.h"

#include <functional>
#include <string>
#include <string_view>

class TIni;

class TXmlReader {
public:
    TXmlReader() = default;
    virtual ~TXmlReader() = default;
    TXmlReader(const TXmlReader &) = delete;
    TXmlReader &operator=(const TXmlReader &) = delete;

    std::string Arquivo; // the text to read: the reader's own copy
    TXmlDocument Document;

    // Becomes the type of the field it is assigned to; a missing node gives the empty value.
    virtual TConteudo ObterConteudo(TXmlNode no, TTipoCampo tipo) const;
    std::string ObterCNPJCPF(TXmlNode no) const; // child `CNPJ`, or `CPF` when that is blank
};

// Base of every reader. Made through CriarConfigurado<T>(provider); the provider then fills the inputs.
class TNFSeRClass : public TXmlReader {
public:
    explicit TNFSeRClass(INFSeXProvider &provedor) : FpAOwner(&provedor) {}

    virtual bool LerXml();
    virtual void Configuracao();

    // --- Inputs
    TNFSe *NFSe = nullptr;
    TnfseProvedor Provedor{};
    TTipoAmbiente Ambiente = taHomologacao;
    const TIni *IniParams = nullptr; // municipalities, already loaded

    TtpXML tpXML = txmlRPS; // what was read
    std::string FpQuebradeLinha;
    std::string TagIBSCBS = "IBSCBS", TagCST = "CST", TagCSTReg = "CSTReg";

    virtual bool EhNFSe(const std::string &texto) const;
    TtpXML IdentificarTipoXml(const std::string &texto) const { return EhNFSe(texto) ? txmlNFSe : txmlRPS; }
    // Repairs a document before it is parsed.
    virtual std::string NormatizarXml(const std::string &texto) const;

    // --- IBS and CBS. A missing node reads nothing.
    virtual void LerXMLIBSCBSDPS(TXmlNode no, TIBSCBSDPS &IBSCBS);
    virtual void LerXMLDestinatario(TXmlNode no, TDadosdaPessoa &dest);
    virtual void LerXMLEnderecoDestinatario(TXmlNode no, Tender &ender);
    virtual void LerXMLImovel(TXmlNode no, TDadosimovel &imovel);
    virtual void LerXMLEnderecoImovel(TXmlNode no, TenderImovel &ender);
    virtual void LerXMLValores(TXmlNode no, Tvalorestrib &valores);
    virtual void LerXMLDocumentos(TXmlNode no, TdocumentosCollection &documentos); // the element around the list
    virtual void LerXMLdFeNacional(TXmlNode no, TdFeNacional &dFeNacional);
    virtual void LerXMLdocFiscalOutro(TXmlNode no, TdocFiscalOutro &docFiscalOutro);
    virtual void LerXMLdocOutro(TXmlNode no, TdocOutro &docOutro);
    virtual void LerXMLfornec(TXmlNode no, TDadosdaPessoa &fornec);
    virtual void LerXMLTrib(TXmlNode no, Ttrib &trib);
    virtual void LerXMLgIBSCBS(TXmlNode no, TgIBSCBS &gIBSCBS);
    virtual void LerXMLgTribRegular(TXmlNode no, TgTribRegular &gTribRegular);
    virtual void LerXMLgDif(TXmlNode no, TgDif &gDif);
    virtual void LerXMLIBSCBSNFSe(TXmlNode no, TIBSCBSNfse &IBSCBS);
    virtual std::string NomeIBSCBS(std::string_view nome) const;

    // --- Groups of the national layout that municipal layouts hold too. Each takes the parent of its group.
    virtual void LerXMLComercioExterior(TXmlNode no);    // comExt
    virtual void LerXMLTributacaoMunicipal(TXmlNode no); // tribMun
    virtual void LerXMLTributacaoFederal(TXmlNode no);   // tribFed
    virtual void LerXMLTotalTributos(TXmlNode no);       // totTrib

    // --- INI form: INI text or the name of a file in `Arquivo`
    virtual bool LerIni();

    // --- Helpers
    std::string NormatizarItemListaServico(std::string_view codigo) const;
    std::string NormatizarCodigoMunicipio(std::string_view codigo) const;
    double NormatizarAliquota(double aliquota) const;
    std::string ObterNomeMunicipioUF(std::string_view codigoIBGE, std::string &uf) const;
    std::string ObterNomeMunicipioUF(int codigoIBGE, std::string &uf) const;
    std::string ItemListaServicoDescricao(std::string_view codigo) const;
    std::string RestaurarQuebras(std::string_view texto) const; // the provider's mark becomes CR LF
    void CompletarMunicipio(TEndereco &endereco) const;         // name and state from the municipality's code
    void TotalizarValores(TValores &valores) const;
    // The same, and the net value: the services less deductions, discounts and everything withheld.
    void TotalizarComLiquido(TValores &valores) const;
    // For the layouts whose net value keeps the deductions and loses the other withholdings. After TotalizarValores.
    static double TotalMenosRetencoes(const TValores &valores);
    static double BaseDoIss(const TValores &valores); // the services less deductions and unconditional discount
    void DefinirIssRetido();                          // by tribMun and the tax of the issued invoice
    // For an own RPS whose amounts alone say that no ISS is due: one would be computed when it is sent again.
    void DefinirIssNaoDevido();
    void LerCampoLink();
    // Takes the items out of a description that `ConsolidarItens` wrote. Other texts change nothing.
    void LerItensDaDiscriminacao(const std::string &discriminacao);

protected:
    // Values of a child.
    std::string Texto(TXmlNode no, std::string_view nome) const { return ObterConteudo(Filho(no, nome), tcStr); }
    int Inteiro(TXmlNode no, std::string_view nome) const { return ObterConteudo(Filho(no, nome), tcInt); }
    double Decimal(TXmlNode no, std::string_view nome) const { return ObterConteudo(Filho(no, nome), tcDe2); }

    using TTesteDeTipo = std::function<TtpXML(const std::string &texto, TXmlNode raiz)>;
    using TLeitorDeGrupo = std::function<bool(TXmlNode raiz)>;

    // The frame of a reader: parse `Arquivo`, tell its kind, read it by that kind's reader, take the items out of the
    // description. Without a reader for mirrors they are read as issued invoices.
    bool LerDocumento(const TTesteDeTipo &tipo, const TLeitorDeGrupo &rps, const TLeitorDeGrupo &nfse,
                      const TLeitorDeGrupo &espelho = {});

    // An issued invoice must be read whatever codes it holds: an unlisted one leaves the field as it is.
    template <class T> void LerCodigo(T &campo, std::string_view texto, T (*converter)(bool &, std::string_view)) const
    {
        bool ok = false;
        const T valor = converter(ok, texto);
        if (ok)
            campo = valor;
    }
    template <class T> void LerCodigo(T &campo, std::string_view texto,
                                      T (INFSeXProvider::*converter)(bool &, std::string_view) const) const
    {
        bool ok = false;
        const T valor = (FpAOwner->*converter)(ok, texto);
        if (ok)
            campo = valor;
    }

    // One operation per section. A missing section reads nothing.
    virtual void LerINISecaoIdentificacaoNFSe(const TIni &ini);
    virtual void LerINISecaoIdentificacaoRps(const TIni &ini);
    virtual void LerINISecaoRpsSubstituido(const TIni &ini);
    virtual void LerINISecaoNFSeCancelamento(const TIni &ini);
    virtual void LerINISecaoPrestador(const TIni &ini);
    virtual void LerINISecaoDadosPrestador(const TIni &ini);
    virtual void LerINISecaoTomador(const TIni &ini);
    virtual void LerINISecaoIntermediario(const TIni &ini);
    virtual void LerINISecaoConstrucaoCivil(const TIni &ini);
    virtual void LerINISecaoServico(const TIni &ini);
    virtual void LerINISecaoItens(const TIni &ini);
    virtual void LerINISecaoValores(const TIni &ini);
    virtual void LerINISecaoValoresNFSe(const TIni &ini);
    virtual void LerINISecaotribMun(const TIni &ini);
    virtual void LerINISecaotribFederal(const TIni &ini);
    virtual void LerINISecaototTrib(const TIni &ini);
    virtual void LerINISecaoComercioExterior(const TIni &ini);
    virtual void LerINISecaoEvento(const TIni &ini);
    virtual void LerINISecaoOrgaoGerador(const TIni &ini);
    virtual void LerINISecaoCondicaoPagamento(const TIni &ini);
    virtual void LerINISecaoParcelas(const TIni &ini);
    virtual void LerINISecaoQuartos(const TIni &ini);
    virtual void LerINISecaoEmail(const TIni &ini);
    virtual void LerINISecaoGenericos(const TIni &ini);
    virtual void LerINIIBSCBSDPS(const TIni &ini, TIBSCBSDPS &IBSCBS);
    virtual void LerINIValores(const TIni &ini, Tvalorestrib &valores);
    virtual void LerINIIBSCBSNFSe(const TIni &ini, TIBSCBSNfse &IBSCBS);

    INFSeXProvider *FpAOwner;
    std::string FpTipoXML; // "TipoXML" of the INI form
};
