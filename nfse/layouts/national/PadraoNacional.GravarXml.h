#pragma once

#include "nfse/model/NFSeXGravarXml.h"

// Writes an invoice as the national DPS, as the national NFS-e around it, or as INI text.
// A group that is absent gives nothing, and appending nothing changes nothing: municipal layouts replace single groups.
class TNFSeW_PadraoNacional : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;

    bool GerarXml() override;
    std::string GerarIni() override;
    // 42 characters: city, kind of document, document, series, number.
    virtual std::string GerarIdDPS(std::string_view municipio, std::string_view cpfCnpj, std::string_view serie,
                                   std::string_view numero) const;

protected:
    // --- Frame
    // The root of the document. The frame has set up the writer and stored the identifier by then.
    virtual TXmlNode GerarRaiz();
    // "DPS" with its content and the identifier already stored, without consolidating the items.
    TXmlNode GerarElementoDPS();
    virtual TXmlNode GerarXMLDPS(); // the DPS inside an NFS-e
    virtual TXmlNode GerarXMLInfDPS();
    virtual TDataHora DataHoraEmissao() const;
    int ObterCodigoMunicipioEmissao() const;

    // --- Parties
    virtual TXmlNode GerarXMLSubstituicao();
    virtual TXmlNode GerarXMLPrestador();
    // The national service refuses the name of a provider that issues itself.
    virtual bool ComNomeDoPrestador() const { return NFSe->tpEmit != TtpEmit::tePrestador; }
    virtual TXmlNode GerarXMLEnderecoPrestador();
    virtual TXmlNode GerarXMLEnderecoNacionalPrestador();
    virtual TXmlNode GerarXMLEnderecoExteriorPrestador();
    virtual TXmlNode GerarXMLRegimeTributacao();
    virtual TXmlNode GerarXMLTomador();
    virtual TXmlNode GerarXMLEnderecoTomador();
    virtual TXmlNode GerarXMLEnderecoNacionalTomador();
    virtual TXmlNode GerarXMLEnderecoExteriorTomador();
    virtual TXmlNode GerarXMLIntermediario();
    virtual TXmlNode GerarXMLEnderecoIntermediario();
    virtual TXmlNode GerarXMLEnderecoNacionalIntermediario();
    virtual TXmlNode GerarXMLEnderecoExteriorIntermediario();

    // --- Service
    virtual TXmlNode GerarXMLServico();
    virtual TXmlNode GerarXMLLocalPrestacao();
    virtual TXmlNode GerarXMLCodigoServico();
    virtual TXmlNode GerarCodigoTributacaoMunicipal();
    virtual TXmlNode GerarXMLLocacao();
    virtual bool ObraInformada() const;
    virtual TXmlNode GerarXMLObra();
    virtual TXmlNode GerarXMLEnderecoObra();
    virtual TXmlNode GerarXMLEnderecoExteriorObra();
    virtual TXmlNode GerarXMLAtividadeEvento();
    virtual TXmlNode GerarXMLEnderecoEvento();
    virtual TXmlNode GerarXMLEnderecoExteriorEvento();
    virtual TXmlNode GerarXMLInformacoesComplementares();
    virtual TXmlNode GerarXMLItensPedido();

    // --- Values and taxes
    virtual TXmlNode GerarXMLValoresDPS();
    virtual TXmlNode GerarXMLValoresServico();
    virtual TXmlNode GerarXMLDescontos();
    virtual TXmlNode GerarXMLDeducaoReducao();
    virtual TXmlNode GerarXMLDocumentosDeducao();
    virtual std::vector<TXmlNode> GerarListaDocDeducao();
    virtual TXmlNode GerarXMLNFSeMunicipal(int Index);
    virtual TXmlNode GerarXMLNFNFS(int Index);
    virtual TXmlNode GerarXMLFornecedorDocDeducao(int Index);
    virtual TXmlNode GerarXMLEnderecoFornecedor(int Index);
    virtual TXmlNode GerarXMLEnderecoNacionalFornecedor(int Index);
    virtual TXmlNode GerarXMLEnderecoExteriorFornecedor(int Index);
    virtual TXmlNode GerarXMLTributos();
    virtual TXmlNode GerarXMLTributacaoMunicipal();
    virtual TXmlNode GerarXMLBeneficioMunicipal();
    virtual TXmlNode GerarXMLExigibilidadeSuspensa();
    int NrOcorrpAliq = 0;

    // --- The issued invoice, for cities that want the whole NFS-e
    virtual TXmlNode GerarXmlNFSe();
    virtual TXmlNode GerarXMLInfNFSe();
    virtual TXmlNode GerarXMLEmitente();
    virtual TXmlNode GerarXMLEnderecoEmitente();
    virtual TXmlNode GerarXMLValoresNFSe();
    virtual std::string GerarChaveNFSe() const;

    // --- Pieces that groups share
    // CNPJ or CPF, else the foreign number, else why there is none; then CAEPF and municipal registration.
    void GerarIdentificacao(TXmlNode pai, const TIdentificacao &identificacao);
    void GerarContato(TXmlNode pai, const TContato &contato);
    // "end": where it is (endNac, endExt or CEP), then the street.
    TXmlNode GerarEndereco(const TEndereco &endereco, TXmlNode lugar);
    void GerarLogradouro(TXmlNode pai, const TEndereco &endereco);
    TXmlNode GerarEnderecoNacional(const TEndereco &endereco);
    TXmlNode GerarEnderecoExterior(const TEndereco &endereco, bool comPais);
    TXmlNode GerarCEP(const TEndereco &endereco);
    static bool TemMunicipio(const TEndereco &endereco);   // 9999999 stands for every city abroad
    static bool FicaNoExterior(const TEndereco &endereco); // for places that may have no city code
    static bool TemEndereco(const TEndereco &endereco);
    const TDocDeducaoCollectionItem &DocumentoDeducao(int Index) const;
    std::string DocumentoDoEmitente() const;
    std::string MunicipioDoEmitente() const;
    TXmlNode GerarVersaoDoAplicativo();
    // An empty element with version and namespace.
    TXmlNode CriarRaiz(std::string_view nome);

    // --- INI form: the sections whose keys are not those of the general form
    void GerarINISecaoIdentificacaoNFSe(TIni &ini) override;
    void GerarINISecaoIdentificacaoRps(TIni &ini) override;
    void GerarINISecaoPrestador(TIni &ini) override;
    void GerarINISecaoTomador(TIni &ini) override;
    void GerarINISecaoIntermediario(TIni &ini) override;
    void GerarINISecaoConstrucaoCivil(TIni &ini) override;
    void GerarINISecaoServico(TIni &ini) override;
    void GerarINISecaoEvento(TIni &ini) override;
    void GerarINISecaoValores(TIni &ini) override;
    void GerarINISecaoValoresNFSe(TIni &ini) override;
    virtual void GerarINISecaoEmitente(TIni &ini);
    virtual void GerarINISecaoNFSeSubstituicao(TIni &ini);
    virtual void GerarINISecaoLocacaoSubLocacao(TIni &ini);
    virtual void GerarINISecaoRodoviaria(TIni &ini);
    virtual void GerarINISecaoInformacoesComplementares(TIni &ini);
    virtual void GerarINISecaogItemPed(TIni &ini);
    virtual void GerarINISecaoDocumentosDeducoes(TIni &ini);

    std::string FpVersao; // attribute "versao"

private:
    void ArmazenarIdDPS(std::string_view municipio);
    static std::string TipoEDocumento(std::string_view cpfCnpj); // 1 CPF or 2 CNPJ, then the number
};
