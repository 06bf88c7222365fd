#pragma once

// What a provider sets up once and writers, readers, clients and flows look up. Plain values: a step that needs other
// settings for one operation keeps a copy and puts it back.

#include "dfe/DFeConfiguracoes.h"
#include "nfse/model/NFSeXConversao.h"

#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// City parameters: "name:value" entries separated by "|". A flag is written "name:".
class TNFSeXConfigParams {
public:
    TNFSeXConfigParams() = default;
    explicit TNFSeXConfigParams(const std::string &texto) { SetTexto(texto); }

    const std::string &Texto() const { return FTexto; }
    void SetTexto(const std::string &texto);

    bool TemParametro(std::string_view nome) const;
    std::string ValorParametro(std::string_view nome) const;
    bool ParamTemValor(std::string_view nome, std::string_view valor) const; // the value contains the text

private:
    const std::string *Procurar(std::string_view nome) const;
    std::string FTexto;
    std::vector<std::pair<std::string, std::string>> FItens;
};

struct TNFSeXAutenticacao {
    bool RequerCertificado = true;
    bool RequerLogin = false, RequerChaveAcesso = false, RequerChaveAutorizacao = false, RequerFraseSecreta = false;
};

struct TNFSeXServicosDispobilizados {
    bool EnviarLoteAssincrono = false, EnviarLoteSincrono = false, EnviarUnitario = false;
    bool ConsultarSituacao = false, ConsultarLote = false, ConsultarRps = false, ConsultarNfse = false;
    bool ConsultarFaixaNfse = false, ConsultarServicoPrestado = false, ConsultarServicoTomado = false;
    bool CancelarNfse = false, SubstituirNfse = false, GerarToken = false;
    bool EnviarEvento = false, ConsultarEvento = false, ConsultarDFe = false, ConsultarParam = false;
    bool ConsultarSeqRps = false, ConsultarLinkNfse = false, ConsultarNfseChave = false;
    bool TestarEnvio = false, ObterDANFSE = false;
};

struct TNFSeXParticularidades {
    bool PermiteMaisDeUmServico = false, PermiteTagOutrasInformacoes = false, AtendeReformaTributaria = false;
};

struct TConfigGeral {
    std::string Identificador = "Id"; // name of the Id attribute; "" writes none
    // What the Id of a batch and that of a cancellation begin with.
    std::string PrefixoIdLote = "Lote_", PrefixoIdCancelamento = "Canc_";
    std::string QuebradeLinha = ";"; // what stands for a line break inside the provider's documents
    TLayout Layout = loABRASF;
    TmodoEnvio ModoEnvio = meAutomatico;
    int NumMaxRpsGerar = 1, NumMaxRpsEnviar = 50, NumMinRpsEnviar = 1;
    bool ConsultaSitLote = false, ConsultaLote = true, ConsultaNFSe = true;
    bool ConsultaPorFaixa = false, ConsultaPorFaixaPreencherNumNfseFinal = false;
    bool CancPreencherMotivo = false, CancPreencherSerieNfse = false, CancPreencherCodVerificacao = false;
    bool DetalharServico = false, TabServicosExt = false;
    bool UseCertificateHTTP = true; // false: no client certificate on the connection and no expiry check
    bool UseAuthorizationHeader = false;
    bool MotivoPelaNatureza = false; // NaturezaOperacao alone says why no ISS is due
    bool ImprimirOptanteSN = true, ImprimirLocalPrestServ = true;
    TFormatoArq FormatoArqEnvio = tfaXml, FormatoArqRetorno = tfaXml, FormatoArqEnvioSoap = tfaXml;
    TFormatoArq FormatoArqRetornoSoap = tfaXml, FormatoArqRecibo = tfaXml, FormatoArqNota = tfaXml;
    TFormatoArq FormatoArqEvento = tfaXml;

    TnfseProvedor Provedor{};
    TVersaoNFSe Versao = ve100;
    std::string xMunicipio, CodIBGE, IniTabServicos;
    TTipoAmbiente Ambiente = taHomologacao;

    TNFSeXConfigParams Params;
    TNFSeXAutenticacao Autenticacao;
    TNFSeXServicosDispobilizados ServicosDisponibilizados;
    TNFSeXParticularidades Particularidades;
};

// Names of a message's elements: the one that is signed and the document around it.
struct TDocElement {
    std::string xmlns, InfElemento, DocElemento;
};

// Names that code, text and correction of a service message may have, in order of preference. Case is ignored.
struct TTagsMensagem {
    std::vector<std::string> Codigo{"Codigo", "ErroID", "CodigoErro", "ResultadoCodigo"};
    std::vector<std::string> Mensagem{"Mensagem", "Descricao", "ErroMensagem", "MensagemErro", "ResultadoErro"};
    std::vector<std::string> Correcao{"Correcao", "ErroSolucao"};
    std::vector<std::string> Documento; // which one of a batch the message is about; stands behind the correction
    std::vector<std::string> Contexto;  // technical details; they follow the text on a line of their own
};

struct TConfigMsgDados {
    std::string Prefixo, PrefixoTS, DadosCabecalho;
    std::string OutrosNameSpaces; // further declarations, as attribute text
    std::string ListaDeMensagens = "ListaMensagemRetorno", MensagemDaLista = "MensagemRetorno"; // in an answer
    TTagsMensagem TagsMensagem;
    std::vector<std::string> CamposSecretos; // its own fields whose content is never saved, beside the usual
    bool GerarNSLoteRps = false, GerarPrestadorLoteRps = false, UsarNumLoteConsLote = false;

    TDocElement XmlRps{"", "InfRps", "Rps"};
    TDocElement LoteRps{"", "LoteRps", "EnviarLoteRpsEnvio"};
    TDocElement LoteRpsSincrono{"", "LoteRps", "EnviarLoteRpsSincronoEnvio"};
    TDocElement ConsultarSituacao{"", "", "ConsultarSituacaoLoteRpsEnvio"};
    TDocElement ConsultarLote{"", "", "ConsultarLoteRpsEnvio"};
    TDocElement ConsultarNFSeRps{"", "", "ConsultarNfseRpsEnvio"};
    TDocElement ConsultarNFSe{"", "", "ConsultarNfseEnvio"};
    TDocElement ConsultarNFSePorFaixa{"", "", "ConsultarNfseFaixaEnvio"};
    TDocElement ConsultarNFSeServicoPrestado{"", "", "ConsultarNfseServicoPrestadoEnvio"};
    TDocElement ConsultarNFSeServicoTomado{"", "", "ConsultarNfseServicoTomadoEnvio"};
    TDocElement CancelarNFSe{"", "InfPedidoCancelamento", "Pedido"};
    TDocElement GerarNFSe{"", "", "GerarNfseEnvio"};
    TDocElement SubstituirNFSe{"", "SubstituicaoNfse", "SubstituirNfseEnvio"};
    TDocElement ConsultarNFSePorChave, ConsultarLinkNFSe, AbrirSessao, FecharSessao, GerarToken;
    TDocElement EnviarEvento, ConsultarEvento, ConsultarDFe, ConsultarParam, ConsultarSeqRps, ObterDANFSE;

    const TDocElement &Elemento(TMetodo metodo) const; // empty for an operation without message
    void SetXmlNameSpace(const std::string &uri);      // of every element
};

// Which messages are signed.
struct TConfigAssinar {
    bool Rps = false, LoteRps = false, RpsGerarNFSe = false, LoteGerarNFSe = false;
    bool RpsSubstituirNFSe = false, SubstituirNFSe = false, CancelarNFSe = false;
    bool ConsultarSituacao = false, ConsultarLote = false, ConsultarNFSeRps = false, ConsultarNFSe = false;
    bool ConsultarNFSePorChave = false, ConsultarNFSePorFaixa = false, ConsultarNFSeServicoPrestado = false;
    bool ConsultarNFSeServicoTomado = false, ConsultarLinkNFSe = false;
    bool AbrirSessao = false, FecharSessao = false, GerarToken = false;
    bool EnviarEvento = false, ConsultarEvento = false, ConsultarDFe = false, ConsultarParam = false;
    bool ConsultarSeqRps = false, ObterDANFSE = false;
    bool IncluirURI = true, AssinaturaAdicional = false;
    TAssinaturas Assinaturas = taConfigProvedor;
    std::string IdSignatureValue;

    // What most systems on ABRASF 2.0x want signed: each RPS, alone or in a batch, the batch and the cancellation. What
    // a system wants beside them follows the call: EmissaoECancelamento().RpsSubstituirNFSe = true.
    TConfigAssinar &EmissaoECancelamento();
};

// Schema file per operation; "***" marks one that the provider does not offer.
struct TConfigSchemas {
    std::string Recepcionar = "nfse.xsd", RecepcionarSincrono = "nfse.xsd", GerarNFSe = "nfse.xsd", Teste = "nfse.xsd";
    std::string ConsultarSituacao = "nfse.xsd", ConsultarLote = "nfse.xsd", ConsultarNFSeRps = "nfse.xsd";
    std::string ConsultarNFSe = "nfse.xsd", ConsultarNFSePorChave = "nfse.xsd", ConsultarNFSePorFaixa = "nfse.xsd";
    std::string ConsultarNFSeServicoPrestado = "nfse.xsd", ConsultarNFSeServicoTomado = "nfse.xsd";
    std::string ConsultarLinkNFSe = "nfse.xsd", CancelarNFSe = "nfse.xsd", SubstituirNFSe = "nfse.xsd";
    std::string AbrirSessao = "nfse.xsd", FecharSessao = "nfse.xsd", GerarToken = "nfse.xsd";
    std::string EnviarEvento = "nfse.xsd", ConsultarEvento = "nfse.xsd", ConsultarDFe = "nfse.xsd";
    std::string ConsultarParam = "nfse.xsd", ConsultarSeqRps = "nfse.xsd", ObterDANFSE = "nfse.xsd";
    bool Validar = true;
    // Below the folder of the version: one with the city's code, and in it "Producao" or "Homologacao".
    bool PastaPorCidade = false, PastaPorAmbiente = false;

    const std::string &Nome(TMetodo metodo) const; // empty for an operation without message
    void SetSchema(const std::string &nome);       // of every operation
};

// One address per operation.
struct TWebserviceInfo {
    std::string LinkURL, NameSpace, XMLNameSpace, SoapAction;
    std::string Recepcionar, RecepcionarSincrono, GerarNFSe, TesteEnvio, ConsultarSituacao, ConsultarLote;
    std::string ConsultarNFSeRps, ConsultarNFSe, ConsultarNFSePorChave, ConsultarNFSePorFaixa;
    std::string ConsultarNFSeServicoPrestado, ConsultarNFSeServicoTomado, ConsultarLinkNFSe;
    std::string CancelarNFSe, SubstituirNFSe, AbrirSessao, FecharSessao, GerarToken;
    std::string EnviarEvento, ConsultarEvento, ConsultarDFe, ConsultarParam, ConsultarSeqRps, ObterDANFSE;

    const std::string &Endereco(TMetodo metodo) const; // empty for an operation without address
};

struct TConfigWebServices {
    std::string VersaoDados, VersaoAtrib, AtribVerLote;
    TWebserviceInfo Producao, Homologacao;
};

// Where the settings of an operation are kept and how it is named. The pointers are null for operations that never
// leave the program.
struct TInfoMetodo {
    TMetodo Metodo;
    std::string_view Chave;     // in the city table, behind "Pro" or "Hom"
    std::string_view Descricao; // for the operator
    std::string_view ArquivoEnvio, ArquivoRetorno;
    std::string TWebserviceInfo::*Endereco = nullptr;
    std::string TConfigSchemas::*Schema = nullptr;
    TDocElement TConfigMsgDados::*Elemento = nullptr;
};

const TInfoMetodo &InfoMetodo(TMetodo metodo);
std::span<const TInfoMetodo> InfoMetodos();
