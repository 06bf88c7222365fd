#include "nfse/providers/ISSBarueri/ISSBarueri.h"
#include "dfe/DFeArquivos.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/core/NFSeXProviderProprio.h"

// Lines of code, message and, where there is more to say than the usual, correction, parted by tabs.
extern const std::string_view DadosRetornosBarueri;

namespace {

constexpr char NameSpaceBarueri[] = "http://www.barueri.sp.gov.br/nfe";

constexpr TCodigo<TSituacaoLoteRps> CodigosSituacaoLote[] = {{sLoteNaoProcessado, "-2", "Aguardando Processamento"},
                                                             {sLoteEmProcessamento, "-1", "Em Processamento"},
                                                             {sLoteValidado, "0", "Arquivo Validado"},
                                                             {sLoteImportado, "1", "Arquivo Importado"},
                                                             {sLoteProcessadoErro, "2", "Arquivo com Erros"}};
constexpr TCodigo<TTipoTributacaoRPS> CodigosTipoTributacao[] = {
    {ttTribnoMun, "1"}, {ttTribforaMun, "2"}, {ttTribnoMunIsento, "3"}, {ttTribnoMunSuspensa, "4"}};

TNFSeEventoCollectionItem ErroDoCodigo(const std::string &codigo)
{
    static const std::vector<std::string> retornos = barueri::Linhas(DadosRetornosBarueri);
    for (const std::string &linha : retornos)
        if (linha.starts_with(codigo + '\t')) {
            const std::vector<std::string> colunas = Dividir(linha, '\t');
            return {codigo, colunas[1], colunas.size() > 2 ? colunas[2] : "Informar um Valor Válido"};
        }
    return {codigo, "Desconhecido", "Desconhecido"};
}

// A refused line comes back with its codes behind the width of the longest record.
void LerErrosDasLinhas(const std::vector<std::string> &linhas, TNFSeWebserviceResponse &Response)
{
    std::string rps;
    for (const std::string &linha : linhas) {
        if (std::string_view("123459").find(linha[0]) == std::string_view::npos)
            continue;
        if (linha[0] == '2' || linha[0] == '9')
            rps = barueri::EhRegistroDeRps(linha) ? Trecho(linha, 16, 10) : "";
        if (QuantidadeDeCaracteres(linha) < 1972)
            continue;
        for (const std::string &codigo : Dividir(Trocar(Trecho(linha, 1971, linha.size()), " ", ";"), ';'))
            if (!codigo.empty())
                (Response.Erros.New() = ErroDoCodigo(codigo)).NumeroRps = rps;
    }
}

// What does not fit the layout is not sent with less.
void RecusarCortes(const TNotaFiscal &nota, TNFSeWebserviceResponse &Response)
{
    for (const std::string &alerta : nota.Alertas)
        Response.Erros.New(X800, alerta).NumeroRps = nota.NFSe.IdentificacaoRps.Numero;
}

} // namespace

class TNFSeXWebserviceISSBarueri : public TNFSeXWebserviceSoap12 {
public:
    using TNFSeXWebserviceSoap12::TNFSeXWebserviceSoap12;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.NameSpace = NameSpaceBarueri;
        o.Corpo = "<nfe:{op}><nfe:VersaoSchema>1</nfe:VersaoSchema><nfe:MensagemXML>{msg:cdata}</nfe:MensagemXML>"
                  "</nfe:{op}>";
        o.Acao = "{ns}/{op}";
        o.Declaracoes = {"xmlns:nfe=\"{ns}\""};
        o.Retorno = {"{op}Result"};
        o.Linhas = {{tmRecepcionar, "NFeLoteEnviarArquivo"},
                    {tmCancelarNFSe, "NFeLoteEnviarArquivo"},
                    {tmConsultarSituacao, "NFeLoteStatusArquivo"},
                    {tmConsultarLote, "NFeLoteBaixarArquivo"},
                    {tmConsultarNFSeServicoTomado, "ConsultaNFeRecebidaPeriodo"}};
        return o;
    }
};

// Emission and cancellation are text files that the city processes later; the processed file tells the result.
class TNFSeProviderISSBarueri
    : public TProviderCom<TNFSeProviderProprio, TNFSeW_ISSBarueri, TNFSeR_ISSBarueri, TNFSeXWebserviceISSBarueri> {
public:
    using TProviderCom::TProviderCom;

    void Configuracao() override
    {
        TNFSeProviderProprio::Configuracao();
        ConfigGeral.QuebradeLinha = "|";
        ConfigGeral.Identificador.clear();
        ConfigGeral.ModoEnvio = meLoteAssincrono;
        ConfigGeral.ConsultaNFSe = false;
        ConfigGeral.FormatoArqRecibo = tfaTxt;
        ConfigGeral.NumMaxRpsEnviar = 1000;
        ConfigGeral.Particularidades.PermiteMaisDeUmServico = true;
        TNFSeXServicosDispobilizados &s = ConfigGeral.ServicosDisponibilizados;
        s.EnviarLoteAssincrono = s.ConsultarSituacao = s.ConsultarLote = true;
        s.ConsultarServicoTomado = s.CancelarNfse = true;

        Codigos.Usar(CodigosSituacaoLote);
        Codigos.Usar(CodigosTipoTributacao);
        SetXmlNameSpace(XMLNameSpaceDaCidade(NameSpaceBarueri));
        ConfigSchemas.Validar = false;
    }

protected:
    // ------------------------------------------------------------ requests

    // The line breaks part the records.
    std::string LimparRps(const std::string &texto, const std::string &) const override { return texto; }

    void GerarMsgDadosEmitir(TNFSeEmiteResponse &Response, TNFSeParamsResponse &) override
    {
        const std::string remessa = barueri::NovaIdentificacaoRemessa();
        std::string arquivo = barueri::RegistroTipo1(ConfigGeral, Emitente().InscMun, remessa) + "\r\n";
        std::int64_t linhas = 2;
        std::vector<const TNFSe *> notas;
        for (TNotaFiscal &nota : FAOwner.NotasFiscais) {
            RecusarCortes(nota, Response);
            nota.NFSe.IdentificacaoRemessa = remessa;
            notas.push_back(&nota.NFSe);
            for (const std::string &registro : barueri::Linhas(nota.XmlRps))
                if (registro[0] != '1' && registro[0] != '9') { // a cancelled RPS has header and trailer of its own
                    arquivo += registro + "\r\n";
                    ++linhas;
                }
        }
        arquivo += barueri::RegistroTipo9(ZerosAEsquerda(linhas, 7), notas) + "\r\n";
        Response.ArquivoEnvio = MensagemDeEnvio(Formatar("Rps-0%s.txt", {remessa}), arquivo);
    }

    void PrepararConsultaSituacao(TNFSeConsultaSituacaoResponse &Response) override
    {
        const std::string &protocolo = Response.Protocolo;
        const bool completo = protocolo.find("ENV") != std::string::npos;
        if (Conferir(Response, {{protocolo.empty(), X101}}))
            Response.ArquivoEnvio = MensagemDoContribuinte(
                "NFeLoteStatusArquivo", Elemento("ProtocoloRemessa", completo ? protocolo : "ENV" + protocolo));
    }

    // Takes the protocol of the sending, or the name of the file that the situation gave.
    void PrepararConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override
    {
        if (!Conferir(Response, {{Response.Protocolo.empty(), X101}}))
            return;
        std::string nome = Trocar(Response.Protocolo, "ENV", "RET");
        if (nome.find("RET") == std::string::npos)
            nome.insert(0, "RET");
        if (!Maiusculas(nome).ends_with(".TXT"))
            nome += ".TXT";
        Response.ArquivoEnvio = MensagemDoContribuinte("NFeLoteBaixarArquivo", Elemento("NomeArqRetorno", nome));
    }

    void PrepararConsultaNFSeServicoTomado(TNFSeConsultaNFSeResponse &Response) override
    {
        const TInfConsultaNFSe &pedido = Response.InfConsultaNFSe;
        std::string campos = ElementoOpcional("CPFCNPJTomador", SoLetrasENumeros(pedido.CNPJTomador, true));
        if (!pedido.DataInicial.Vazia() && !pedido.DataFinal.Vazia())
            campos += ElementoData("DataInicial", pedido.DataInicial) + ElementoData("DataFinal", pedido.DataFinal);
        campos += ElementoOpcional("CPFCNPJPrestador", SoLetrasENumeros(pedido.CNPJPrestador, true)) +
                  Elemento("Pagina", std::to_string(std::max(1, pedido.Pagina)));
        Response.ArquivoEnvio = Mensagem("NFeRecebidaPeriodo", campos);
    }

    void PrepararCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        const TInfCancelamento &pedido = Response.InfCancelamento;
        TNotasFiscais &notas = FAOwner.NotasFiscais;
        Conferir(Response, {{pedido.NumeroNFSe.empty(), X108}});
        Conferir(Response, {{pedido.CodCancelamento.empty(), X109}});
        Conferir(Response, {{pedido.MotCancelamento.empty(), X110}});
        Conferir(Response, {{notas.Count() == 0, X002}});
        if (Response.Erros.Count() > 0)
            return;

        const std::string chave = pedido.NumeroRps > 0 ? std::to_string(pedido.NumeroRps) : pedido.NumeroNFSe;
        const TNotaFiscal *achada =
            pedido.NumeroRps > 0 ? notas.FindByRps(chave, pedido.SerieRps) : notas.FindByNFSe(chave);
        // A copy: the invoice is not cancelled before the city says so.
        TNotaFiscal copia(FAOwner);
        copia.NFSe = (achada ? *achada : notas.Items(0)).NFSe;
        copia.NFSe.Numero = pedido.NumeroNFSe;
        copia.NFSe.StatusRps = srCancelado;
        copia.NFSe.MotivoCancelamento = pedido.MotCancelamento;
        copia.NFSe.CodigoCancelamento = pedido.CodCancelamento;
        Response.ArquivoEnvio = MensagemDeEnvio(Formatar("Rps-Canc-%s.txt", {chave}), copia.GerarXML());
        RecusarCortes(copia, Response);
        if (Response.Erros.Count() > 0)
            return;
        copia.NFSe.IdentificacaoRps = {"Canc-" + chave, ""}; // names its file, beside that of the RPS
        SalvarXmlRps(copia);
    }

    // ------------------------------------------------------------ answers

    bool VerificarErro(const std::string &codigo, const std::string &, const std::string &) const override
    {
        return codigo != "OK200";
    }

    void TratarRetornoEmitir(TNFSeEmiteResponse &Response) override { LerProtocolo(Response); }

    void TratarRetornoCancelaNFSe(TNFSeCancelaNFSeResponse &Response) override
    {
        if (!LerProtocolo(Response))
            return;
        DarPorConfirmado(Response);
        Response.Alertas.New("", "O pedido de cancelamento foi recebido e ainda será processado pela prefeitura.",
                             "Consulte o lote pelo protocolo " + Response.Protocolo + " para saber o resultado.");
    }

    void TratarRetornoConsultaSituacao(TNFSeConsultaSituacaoResponse &Response) override
    {
        LerResposta(Response, [&](TXmlNode raiz) {
            const TXmlNode arquivo = Filho(raiz, "ListaNfeArquivosRPS");
            Response.Situacao = TextoDoFilho(arquivo, "SituacaoArq");
            if (Response.Situacao.empty())
                return;
            Response.DescSituacao = DescricaoDaSituacao(Response.Situacao);
            Response.Data = LerConteudoTipado(Filho(arquivo, "DataEnvioArq"), tcDatHor);
            Response.NumeroRps = TextoDoFilho(arquivo, "CodigoRemessa");
            if (const std::string nome = TextoDoFilho(arquivo, "NomeArqRetorno"); !nome.empty())
                Response.Protocolo = nome;
        });
    }

    void TratarRetornoConsultaLoteRps(TNFSeConsultaLoteRpsResponse &Response) override
    {
        std::string arquivo;
        LerResposta(Response, [&](TXmlNode raiz) {
            arquivo = DeBytes(DecodificarBase64(TextoDoFilho(raiz, "ArquivoRPSBase64")));
        });
        const std::vector<std::string> linhas = barueri::Linhas(arquivo);
        LerErrosDasLinhas(linhas, Response);
        if (linhas.size() < 2)
            return;

        if (barueri::LayoutPMB004(ConfigGeral))
            Response.NumeroRps = Trecho(linhas[1], barueri::EhRegistroDeRps(linhas[1]) ? 16 : 55, 10);
        else if (const std::size_t layout = linhas[0].find("PMB002"); layout != std::string::npos)
            Response.NumeroRps = Trecho(linhas[0].substr(layout), 7, 11);
        // A header no longer than that of a remittance is none of a file of invoices.
        if (QuantidadeDeCaracteres(linhas[0]) > 26)
            for (const std::string &registros : barueri::NotasDoArquivo(arquivo))
                GuardarNotaDoArquivo(registros, Response);
    }

    void TratarRetornoConsultaNFSeServicoTomado(TNFSeConsultaNFSeResponse &Response) override
    {
        FAOwner.NotasFiscais.Clear();
        LerResposta(Response, [&](TXmlNode raiz) {
            const TXmlNode lista = Filho(raiz, "ListaNfe");
            ProcessarMensagemErros(lista, Response);
            for (const TXmlNode comp : Filhos(lista ? lista : raiz, "CompNfe"))
                if (const std::string numero = TextoDoFilho(barueri::NoDaNota(comp), "NumeroNfe"); !numero.empty())
                    GuardarNfseRetornada(Response, {.Xml = comp.OuterXml(), .NumeroNFSe = numero, .Nova = true});
        });
    }

private:
    std::string Mensagem(const std::string &raiz, const std::string &campos) const
    {
        return GrupoXml(raiz, campos, " xmlns=\"" + DefaultNameSpaceURI + "\"");
    }

    std::string MensagemDoContribuinte(const std::string &raiz, const std::string &campos) const
    {
        return Mensagem(raiz, Elemento("InscricaoMunicipal", SoLetrasENumeros(Emitente().InscMun)) +
                                  Elemento("CPFCNPJContrib", CnpjDoEmitente()) + campos);
    }

    std::string MensagemDeEnvio(const std::string &nome, const std::string &arquivo) const
    {
        return MensagemDoContribuinte("NFeLoteEnviarArquivo",
                                      Elemento("NomeArquivoRPS", nome) + Elemento("ApenasValidaArq", "false") +
                                          Elemento("ArquivoRPSBase64", CodificarBase64(arquivo)));
    }

    // True when the city has taken the file.
    bool LerProtocolo(TNFSeWebserviceResponse &Response)
    {
        LerResposta(Response, [&](TXmlNode raiz) { Response.Protocolo = TextoDoFilho(raiz, "ProtocoloRemessa"); });
        if (Response.Erros.Count() > 0 || !NumeroInformado(Response.Protocolo))
            return false;
        Response.Data = TDataHora::Agora();
        return true;
    }

    void GuardarNotaDoArquivo(const std::string &registros, TNFSeWebserviceResponse &Response)
    {
        TNotaFiscal lida(FAOwner);
        lida.LerXML(registros);
        const TNFSe &nota = lida.NFSe;
        const std::vector<std::string> linhas = barueri::Linhas(registros);
        const std::string &registro2 = linhas[registros.starts_with('1') ? 1 : 0];

        Response.Situacao = SituacaoLoteRpsToStr(sLoteImportado);
        Response.DescSituacao = SituacaoLoteRpsToDescr(sLoteImportado);
        Response.Protocolo = nota.CodigoVerificacao;
        Response.idNota = Trecho(registro2, 1629, 50);
        Response.Data = nota.DataEmissao;

        const std::string xml = XmlDaPagina(nota, Response);
        GuardarNfseRetornada(Response, {.Xml = xml.empty() ? registros : xml,
                                        .NumeroNFSe = nota.Numero,
                                        .NumeroRps = nota.IdentificacaoRps.Numero,
                                        .SerieRps = nota.IdentificacaoRps.Serie,
                                        .CodigoVerificacao = nota.CodigoVerificacao,
                                        .Link = nota.Link});
        Response.SerieNota = Response.Resumos.Items.back().SerieNota = Trecho(registro2, 2, 5);
    }

    // The invoice's page has it as XML. It is issued whatever the page says: without it the records are its document.
    std::string XmlDaPagina(const TNFSe &nota, TNFSeWebserviceResponse &Response)
    {
        if (nota.Link.empty())
            return {};
        try {
            const std::string xml = ConverterXmlParaUTF8(DeBytes(HTTPGet(nota.Link)));
            TXmlDocument documento;
            if (xml.find("<ConsultarNfeServPrestadoResposta") != std::string::npos)
                documento.LoadFromXml(xml);
            if (!TNotasFiscais::MesmoNumero(TextoDoFilho(barueri::NoDaNota(documento.Root()), "NumeroNfe"),
                                            nota.Numero))
                throw EDFeException("A página da prefeitura não trouxe a nota.");
            return Response.ArquivoRetorno = xml;
        } catch (const std::exception &e) {
            Response.Alertas.New("", "A NFS-e " + nota.Numero +
                                         " foi emitida, mas o seu XML não pôde ser obtido: " + e.what());
            return {};
        }
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderISSBarueri>(TNFSeX &);
