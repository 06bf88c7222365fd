#include "nfse/providers/RLZ/RLZ.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/core/NFSeXProviderProprio.h"

namespace {

class TNFSeXWebserviceRLZ : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.Corpo = "<urn:{op}><params>{msg:texto}</params></urn:{op}>";
        o.Acao = "urn:server.issqn#{op}";
        o.Retorno = {"return"};
        o.Declaracoes = {"xmlns:urn=\"urn:server.issqn\""};
        o.Reparos = {ConverterEntidadesXml, RetirarDeclaracoesXml};
        o.Linhas = {{tmGerar, "gravaNotaXML"}, {tmConsultarNFSe, "listarNotasXML"}};
        return o;
    }
};

} // namespace

class TNFSeProviderRLZ : public TProviderCom<TNFSeProviderProprio, TNFSeW_RLZ, TNFSeR_RLZ, TNFSeXWebserviceRLZ> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.Identificador.clear();
        ConfigGeral.QuebradeLinha = "|";
        ConfigGeral.ModoEnvio = meUnitario;
        ConfigGeral.DetalharServico = ConfigGeral.Autenticacao.RequerChaveAcesso = true;
        ConfigGeral.ServicosDisponibilizados.EnviarUnitario = true;
        ConfigGeral.ServicosDisponibilizados.ConsultarNfse = true;
        ConfigGeral.Particularidades.PermiteTagOutrasInformacoes = true;
        ConfigGeral.Particularidades.PermiteMaisDeUmServico = true;
        ConfigMsgDados.CamposSecretos = {"chave"};
        ConfigSchemas.Validar = false;
    }

protected:
    void PrepararEmitir(TNFSeEmiteResponse &Response) override
    {
        if (ConferirQuantidade(Response) && ConferirItens(Response))
            Response.ArquivoEnvio = MontarListaRps(AssinaRps(Response.ModoEnvio));
    }

    // The only query lists the invoices of a month.
    void PrepararConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response) override
    {
        const TDataHora &data = Response.InfConsultaNFSe.DataInicial;
        const TEmitenteConfNFSe &emitente = Emitente();
        if (Conferir(Response, {{data.Vazia(), X108}}))
            Response.ArquivoEnvio = GrupoXml("notas", Elemento("ano", std::to_string(data.Ano())) +
                                                          Elemento("mes", std::to_string(data.Mes())) +
                                                          Elemento("cpfcnpj", CnpjDoEmitente()) +
                                                          Elemento("inscricao", SoNumeros(emitente.InscMun)) +
                                                          Elemento("chave", emitente.WSChaveAcesso));
    }

    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override
    {
        LerRetornoXml(Response, [&](TXmlNode raiz) {
            const std::vector<TXmlNode> notas = FilhosOuProprio(raiz, "nota");
            LerErros(notas, Response);
            const TXmlNode nota = notas.front();
            Response.Protocolo = TextoDoFilho(nota, "guia");
            Response.Situacao = TextoDoFilho(nota, "situacao");
            // A payment slip alone is no invoice.
            if (!GuardarNota(nota, Response) && Response.Erros.Count() == 0)
                Response.Erros.New(X203);
        });
    }

    void TratarRetornoConsultaNFSeporNumero(TNFSeConsultaNFSeResponse &Response) override
    {
        LerRetornoXml(Response, [&](TXmlNode raiz) {
            const std::vector<TXmlNode> notas = Filhos(FilhoOuProprio(raiz, "notas"), "nota");
            LerErros(notas, Response);
            for (const TXmlNode nota : notas)
                GuardarNota(nota, Response);
        });
    }

private:
    // A "nota" is an invoice, a message, or both; the code 1 says that all is well.
    void LerErros(const std::vector<TXmlNode> &notas, TNFSeWebserviceResponse &Response) const
    {
        for (const TXmlNode nota : notas) {
            const std::string codigo = TextoDoFilho(nota, "codigo"),
                              mensagem = TextoDaMensagem(Filho(nota, "mensagem"));
            if (codigo != "1" && !(codigo.empty() && mensagem.empty()))
                Response.Erros.New(codigo, mensagem);
        }
    }

    // False: it holds no invoice.
    bool GuardarNota(TXmlNode nota, TNFSeWebserviceResponse &Response)
    {
        const std::string numero = TextoDoFilho(nota, "numero");
        if (!NumeroInformado(numero))
            return false;
        GuardarNfseRetornada(Response, {DocumentoSemSegredos(nota.OuterXml()), numero});
        return true;
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderRLZ>(TNFSeX &);
