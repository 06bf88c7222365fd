#pragma once

#include "dfe/DFeSSL.h"
#include "nfse/core/NFSeXConfiguracoes.h"
#include "nfse/core/NFSeXNotasFiscais.h"
#include "nfse/core/NFSeXResponses.h"

#include <functional>
#include <memory>
#include <string>

class TNFSeXDANFSeClass;
class TNFSeXProvider;

// The component: configuration, invoice list, certificate and the operations with the city's or the national service.
// What a service reports is in the operation's response; exceptions of a preparation leave the operation.
class TNFSeX {
public:
    TNFSeX();
    ~TNFSeX();
    TNFSeX(const TNFSeX &) = delete;
    TNFSeX &operator=(const TNFSeX &) = delete;

    TConfiguracoesNFSe Configuracoes;
    TDFeSSL SSL;
    TNotasFiscais NotasFiscais;
    TWebServiceRespostas WebService;
    TNFSeXDANFSeClass *DANFSE = nullptr;

    // The provider of the configured city; made anew when a setting differs that it was set up with. nullptr: none.
    TNFSeXProvider *Provider();
    // The same, raising when there is none.
    TNFSeXProvider &ProvedorSelecionado();

    TStatusComponenteNFSe Status() const { return FStatus; }
    void SetStatus(TStatusComponenteNFSe status);

    // ------------------------------------------------------------ operations
    void Emitir(const std::string &numeroLote, TmodoEnvio modoEnvio = TmodoEnvio::meAutomatico, bool imprimir = true);
    void GeraLote(const std::string &numeroLote, TmodoEnvio modoEnvio = TmodoEnvio::meAutomatico);
    void ConsultarSituacao(const std::string &protocolo, const std::string &numeroLote = {});
    void ConsultarLoteRps(const std::string &protocolo, const std::string &numeroLote = {});
    void ConsultarNFSePorRps(const std::string &numero, const std::string &serie, const std::string &numeroLote = {},
                             const std::string &cnpjCpfTomador = {}, const std::string &codigoVerificacao = {},
                             const std::string &tipo = {});
    void ConsultarNFSePorRps(const TInfConsultaNFSe &pedido);
    void ConsultarDPSPorChave(const std::string &chave);
    void ConsultarNFSe(const TInfConsultaNFSe &pedido);
    void ConsultarNFSePorChave(const std::string &chave);
    void ConsultarLinkNFSe(const TInfConsultaLinkNFSe &pedido);
    void CancelarNFSe(const TInfCancelamento &pedido);
    void SubstituirNFSe(const TInfCancelamento &pedido);
    void GerarToken();
    void EnviarEvento(const TInfEvento &evento);
    // tipo teNenhum: all events of the key; sequencia 0: all of that type.
    void ConsultarEvento(const std::string &chave, TtpEvento tipo = TtpEvento::teNenhum, int sequencia = 0);
    void ConsultarDFe(std::int64_t nsu);
    void ConsultarParam(TParamMunic tipo, int codigoMunicipio, const std::string &codigoServico = {},
                        const TDataHora &competencia = {}, const std::string &numeroBeneficio = {});
    void ConsultarSeqRps(const std::string &codigoCidade, const std::string &inscricaoMunicipal,
                         const std::string &cnpjCpf);
    void ObterDANFSE(const std::string &chave);

    std::string LinkNFSe(const std::string &numero, const std::string &codigoVerificacao,
                         const std::string &chaveAcesso, double valorServico, const std::string &id = {});
    std::string GerarIntegridade(const std::string &texto) const;

    // ------------------------------------------------------------ events; SSL has those of signing and waiting
    std::function<void()> AoMudarStatus;
    std::function<bool(const std::string &)> AoRegistrarLog; // true: the failure is handled, nothing is raised
    // Takes the place of the HTTP request; gives the answer.
    std::function<std::string(const std::string &soapAction, const std::string &envelope)> AoTransmitir;

    void FazerLog(const std::string &mensagem) const;
    void GerarException(const std::string &mensagem) const;

    // The city table in use: that of WebServices.Params, else the program's.
    const TIni &TabelaDeCidades();

    // Waits while the windows go on repainting.
    void Aguardar(int ms) const;

    // While one lives the provider stays, whatever happens to the settings.
    class TOperacaoEmCurso {
    public:
        explicit TOperacaoEmCurso(TNFSeX &componente) : FComponente(componente) { ++FComponente.FEmOperacao; }
        ~TOperacaoEmCurso() { --FComponente.FEmOperacao; }
        TOperacaoEmCurso(const TOperacaoEmCurso &) = delete;
        TOperacaoEmCurso &operator=(const TOperacaoEmCurso &) = delete;

    private:
        TNFSeX &FComponente;
    };

private:
    struct TImpressaoDigital;
    bool AcompanharEmissao(TNFSeXProvider &provedor);
    std::string SemSegredos(const std::string &texto) const;

    std::unique_ptr<TNFSeXProvider> FProvider;
    std::unique_ptr<TImpressaoDigital> FConfiguradoCom;
    std::unique_ptr<TIni> FTabela;
    std::string FTextoDaTabela;
    int FEmOperacao = 0;
    TStatusComponenteNFSe FStatus = TStatusComponenteNFSe::stNFSeIdle;
};
