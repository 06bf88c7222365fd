// Every municipal system on the national layout: what goes out to a real server, and what is understood of its answer.

#include "dfe/DFeArquivos.h"
#include "dfe/DFeIni.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/layouts/national/PadraoNacional.Provider.h"
#include "nfse/model/NFSeXProvedores.h"
#include "nfse/providers/Provedores.h"
#include "tests/apoio/Apoio.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <functional>
#include <set>
#include <tuple>

using testing::HasSubstr;

namespace {

const std::string Chave = "35503082212345678000195000000000007726110000000775";

// ---------------------------------------------------------------- operations of the component

using TOperacao = const TNFSeWebserviceResponse &(*)(TNFSeX &);

const TNFSeWebserviceResponse &Emitir(TNFSeX &c)
{
    c.Emitir("5");
    return c.WebService.Emite;
}
const TNFSeWebserviceResponse &Situacao(TNFSeX &c)
{
    c.ConsultarSituacao("P-7", "L5");
    return c.WebService.ConsultaSituacao;
}
const TNFSeWebserviceResponse &Lote(TNFSeX &c)
{
    c.ConsultarLoteRps("P-7", "L5");
    return c.WebService.ConsultaLoteRps;
}
const TNFSeWebserviceResponse &PorRps(TNFSeX &c)
{
    c.ConsultarNFSePorRps("123", "1");
    return c.WebService.ConsultaNFSeporRps;
}
const TNFSeWebserviceResponse &PorChaveDPS(TNFSeX &c)
{
    c.ConsultarDPSPorChave("DPS9");
    return c.WebService.ConsultaNFSeporRps;
}
const TNFSeWebserviceResponse &PorChave(TNFSeX &c)
{
    c.ConsultarNFSePorChave(Chave);
    return c.WebService.ConsultaNFSe;
}
const TNFSeWebserviceResponse &Evento(TNFSeX &c, TtpEvento tipo)
{
    TInfEvento evento;
    TpedRegEvento &pedido = evento.pedRegEvento;
    pedido.tpAmb = 2;
    pedido.verAplic = "NFSe-1.00";
    pedido.dhEvento = TDataHora::De(2026, 11, 16, 9, 0, 0);
    pedido.chNFSe = Chave;
    pedido.nPedRegEvento = 1;
    pedido.tpEvento = tipo;
    pedido.cMotivo = 1;
    pedido.xMotivo = "Erro na emissão & troca";
    pedido.chSubstituta = tipo == teCancelamentoSubstituicao ? Chave : "";
    c.EnviarEvento(evento);
    return c.WebService.EnviarEvento;
}
const TNFSeWebserviceResponse &Cancelar(TNFSeX &c) { return Evento(c, teCancelamento); }
const TNFSeWebserviceResponse &Substituir(TNFSeX &c) { return Evento(c, teCancelamentoSubstituicao); }
const TNFSeWebserviceResponse &Rejeitar(TNFSeX &c) { return Evento(c, teRejeicaoPrestador); }
const TNFSeWebserviceResponse &EmitirLote(TNFSeX &c)
{
    c.Emitir("5", meLoteSincrono);
    return c.WebService.Emite;
}
const TNFSeWebserviceResponse &PorIdDPS(TNFSeX &c)
{
    c.ConsultarDPSPorChave("DPS355030821234567800019500001000000000000123");
    return c.WebService.ConsultaNFSeporRps;
}
const TNFSeWebserviceResponse &Consultar(TNFSeX &c, TtpConsulta tipo)
{
    TInfConsultaNFSe pedido;
    pedido.tpConsulta = tipo;
    pedido.NumeroIniNFSe = "77";
    pedido.NumeroFinNFSe = "78";
    pedido.CNPJPrestador = "11.222.333/0001-81";
    pedido.IMPrestador = "998";
    c.ConsultarNFSe(pedido);
    return c.WebService.ConsultaNFSe;
}
const TNFSeWebserviceResponse &PorFaixa(TNFSeX &c) { return Consultar(c, tcPorFaixa); }
const TNFSeWebserviceResponse &Tomados(TNFSeX &c) { return Consultar(c, tcServicoTomado); }
const TNFSeWebserviceResponse &Links(TNFSeX &c)
{
    TInfConsultaLinkNFSe pedido;
    pedido.NumeroRps = 123;
    pedido.SerieRps = pedido.TipoRps = "1";
    pedido.Competencia = TDataHora::De(2024, 2, 10);
    pedido.Pagina = 1;
    c.ConsultarLinkNFSe(pedido);
    return c.WebService.ConsultaLinkNFSe;
}
TInfCancelamento PedidoDeCancelamento()
{
    TInfCancelamento pedido;
    pedido.NumeroNFSe = "76";
    pedido.CodCancelamento = "1";
    pedido.MotCancelamento = "Erro na emissão";
    return pedido;
}
const TNFSeWebserviceResponse &CancelarNota(TNFSeX &c)
{
    c.CancelarNFSe(PedidoDeCancelamento());
    return c.WebService.CancelaNFSe;
}
const TNFSeWebserviceResponse &SubstituirNota(TNFSeX &c)
{
    c.SubstituirNFSe(PedidoDeCancelamento());
    return c.WebService.SubstituiNFSe;
}
const TNFSeWebserviceResponse &Eventos(TNFSeX &c)
{
    c.ConsultarEvento(Chave);
    return c.WebService.ConsultarEvento;
}
const TNFSeWebserviceResponse &Danfse(TNFSeX &c)
{
    c.ObterDANFSE(Chave);
    return c.WebService.ObterDANFSE;
}

// ---------------------------------------------------------------- answers

const std::string NFSe = "<NFSe xmlns=\"http://www.sped.fazenda.gov.br/nfse\" versao=\"1.01\"><infNFSe Id=\"NFS" +
                         Chave +
                         "\"><nNFSe>77</nNFSe><dhProc>2026-11-15T10:20:31-03:00</dhProc><DPS versao=\"1.01\"><infDPS "
                         "Id=\"DPS9\"><serie>1</serie><nDPS>123</nDPS></infDPS></DPS></infNFSe></NFSe>";
const std::string EventoRegistrado =
    "<evento xmlns=\"http://www.sped.fazenda.gov.br/nfse\" versao=\"1.01\"><infEvento Id=\"EVT" + Chave +
    "101101001\"><nSeqEvento>1</nSeqEvento><dhProc>2026-11-16T09:00:01-03:00</"
    "dhProc><pedRegEvento><infPedReg><chNFSe>" +
    Chave + "</chNFSe></infPedReg></pedRegEvento></infEvento></evento>";

// An invoice of ABRASF 2, which some of the systems give back for a DPS.
const std::string CompNfse = "<CompNfse><Nfse><InfNfse><Numero>77</Numero><CodigoVerificacao>V7</CodigoVerificacao>"
                             "<DataEmissao>2026-11-15T10:20:31</DataEmissao><DeclaracaoPrestacaoServico>"
                             "<InfDeclaracaoPrestacaoServico><Rps><IdentificacaoRps><Numero>123</Numero>"
                             "<Serie>1</Serie></IdentificacaoRps></Rps></InfDeclaracaoPrestacaoServico>"
                             "</DeclaracaoPrestacaoServico></InfNfse></Nfse></CompNfse>";

std::string Empacotado(const std::string &xml) { return CodificarBase64(CompactarGZip(xml)); }

// A text that begins with "soap:" gets an envelope.
std::string Resposta(std::string texto)
{
    texto = Trocar(Trocar(texto, "{nfse}", Empacotado(NFSe)), "{evento}", Empacotado(EventoRegistrado));
    texto = Trocar(Trocar(texto, "{nfse:abrasf}", CompNfse), "{nfse:abrasf:texto}", EscaparMenorMaior(CompNfse));
    texto = Trocar(Trocar(texto, "{nfse:json}", Trocar(NFSe, "\"", "\\\"")), "{evento:inf}",
                   ConteudoDoElemento(EventoRegistrado, "infEvento", true));
    texto = Trocar(Trocar(texto, "{nfse:xml}", NFSe), "{chave}", Chave);
    if (!texto.starts_with("soap:"))
        return texto;
    return "<s:Envelope xmlns:s=\"http://schemas.xmlsoap.org/soap/envelope/\"><s:Body>" + texto.substr(5) +
           "</s:Body></s:Envelope>";
}

// What a response says, in one line.
std::string Entendido(const TNFSeWebserviceResponse &r)
{
    std::string texto;
    const auto incluir = [&](const std::string &nome, const std::string &valor) {
        if (!valor.empty())
            texto += (texto.empty() ? "" : " ") + nome + valor;
    };
    for (const TNFSeEventoCollectionItem &erro : r.Erros)
        incluir("",
                "erro " + erro.Codigo + ": " + erro.Descricao + (erro.Correcao.empty() ? "" : " / " + erro.Correcao));
    EXPECT_EQ(r.Sucesso, texto.empty());
    for (const TNFSeEventoCollectionItem &alerta : r.Alertas)
        if (!alerta.Codigo.empty())
            incluir("alerta ", alerta.Codigo);
    incluir("nota ", r.NumeroNota);
    incluir("id ", Trocar(r.idNota, Chave, "chave"));
    incluir("protocolo ", r.Protocolo);
    incluir("situação ", r.Situacao);
    incluir("", r.SucessoCanc ? "cancelada" : "");
    return texto;
}

// ---------------------------------------------------------------- request

// A request body with the packed documents of its JSON text or the embedded one of its envelope opened.
std::string Aberto(const std::string &corpo)
{
    TJsonValor json;
    if (!corpo.starts_with('{') || !TJsonValor::TentarLer(corpo, json))
        return RestaurarEscapes(RetirarCDATA(corpo));
    std::string texto;
    for (const auto &[nome, valor] : json.Membros()) {
        texto += nome + (valor.EhLista() ? "[]" : "") + ":";
        if (!valor.EhLista())
            texto += Desempacotar(valor.Texto());
        for (const TJsonValor &item : valor)
            texto += Desempacotar(item.Texto()) + ";";
    }
    return texto;
}

struct TTroca {
    TnfseProvedor Sistema;
    TOperacao Operacao;
    std::string Linha;    // method and path, without the service's address
    std::string Tipo;     // content type; for SOAP followed by a blank and the SOAPAction in quotes
    std::string Corpo;    // parts of the opened body in this order, "…" between them
    std::string Assinado; // element whose signature must hold in the opened body; empty: there must be none
    std::string Retorno;  // answer, see Resposta
    std::string Entendido;
};

class TVariantes : public testing::Test {
protected:
    TVariantes() : Servidor(IniciarServidor(Pasta))
    {
        TNFSeXProviderManager::Registrar(Provedores());
        Pasta.Gravar("pfx/1A2B3C4D.pfx", Certificado.PFX(""));
        Pasta.Gravar("ac.pem", Certificado.Certificado());
    }

    void Usar(TnfseProvedor sistema, const std::string &parametros = {}, const std::string &versao = "1.01")
    {
        Componente = std::make_unique<TNFSeX>();
        TConfiguracoesNFSe &c = Componente->Configuracoes;
        c.Certificados.PastaCertificados = Pasta.Caminho() + "/pfx";
        c.Certificados.NumeroSerie = "1a2b3c4d";
        c.WebServices.UF = "SP";
        c.WebServices.QuebradeLinha = ";";
        c.Geral.Emitente.CNPJ = "12.345.678/0001-95";
        c.Geral.Emitente.InscMun = "4.567-8";
        c.Geral.Emitente.WSChaveAcesso = "chave+secreta";
        c.Geral.Emitente.WSUser = "oficina";
        c.Geral.Emitente.WSSenha = "s&nha1";
        c.Arquivos.PathSalvar = Pasta.Caminho() + "/notas";
        c.WebServices.Params = "[3550308]\nNome=São Paulo\nUF=SP\nVersao=" + versao +
                               "\nProvedor=" + ProvedorToStr(sistema) + "\nParams=APIPropria:" + parametros +
                               "\nHomRecepcionar=http://127.0.0.1:" + std::to_string(Servidor->Porta()) + "/resposta\n";
        c.Geral.SetCodigoMunicipio(3550308);
        NovaNota("123");
    }

    void NovaNota(const std::string &numero)
    {
        TNFSe &n = Componente->NotasFiscais.New().NFSe;
        n.verAplic = "NFSe-1.00";
        n.IdentificacaoRps.Numero = numero;
        n.IdentificacaoRps.Serie = "1";
        n.DataEmissao = n.Competencia = TDataHora::De(2026, 11, 15, 10, 20, 30);
        n.Prestador.IdentificacaoPrestador.CpfCnpj = "12345678000195";
        n.Prestador.RazaoSocial = "Oficina Digital Araucaria";
        n.Prestador.Endereco = Endereco("3550308", "01310100");
        n.Prestador.Endereco.UF = "SP";
        n.OptanteSN = osnOptanteMEEPP;
        n.Servico.ItemListaServico = "010501";
        n.Servico.Discriminacao = "Suporte mensal";
        n.Servico.CodigoMunicipio = "3550308";
        n.Servico.Valores.ValorServicos = 100;
        n.Servico.Valores.tribMun.tpRetISSQN = trNaoRetido;
        n.Tomador.IdentificacaoTomador.CpfCnpj = "11222333000181";
        n.Tomador.RazaoSocial = "Padaria & Confeitaria";
        n.Tomador.Endereco = Endereco("3509502", "13010001");
    }
    static TEndereco Endereco(const std::string &municipio, const std::string &cep)
    {
        TEndereco e;
        e.CodigoMunicipio = municipio;
        e.CodigoPais = 1058;
        e.CEP = cep;
        e.Endereco = "Rua das Figueiras";
        e.Numero = "100";
        e.Bairro = "Centro";
        return e;
    }

    // The request that the server got; Corpo opened.
    struct TPedido {
        std::string Linha, Tipo, Corpo, ApiKey, Autorizacao;
    };
    TPedido Pedido() const
    {
        const TJsonValor json = TJsonValor::Ler(LerTudo(Pasta.Caminho() + "/resposta.json"));
        const TJsonValor &cabecalhos = json["cabecalhos"];
        TPedido p;
        p.Linha = json["metodo"].Texto() + " " + json["caminho"].Texto().substr(std::string("/resposta").size());
        p.Tipo = cabecalhos["content-type"].Texto();
        if (cabecalhos.Tem("soapaction"))
            p.Tipo += " \"" + cabecalhos["soapaction"].Texto() + "\"";
        p.Corpo = Aberto(DecodificarBase64(json["corpo"].Texto()));
        p.ApiKey = cabecalhos["apikey"].Texto();
        p.Autorizacao = cabecalhos["authorization"].Texto();
        return p;
    }

    // elementos: "DPS/infDPS", the document and what its signature covers; with several signatures one name for each.
    void ConferirAssinatura(const std::string &corpo, const std::string &elementos) const
    {
        if (elementos.empty()) {
            EXPECT_EQ(corpo.find("<Signature"), std::string::npos);
            return;
        }
        std::vector<std::string> assinados = Dividir(elementos, '/');
        std::string documento = ConteudoDoElemento(corpo, assinados[0], true, true);
        assinados.erase(assinados.begin());
        // Betha takes the signed content inside an element of its own: the signature holds where it was made.
        documento = Trocar(documento, "<dps:DPS versao=\"1.0\">",
                           "<dps:DPS xmlns:dps=\"" + std::string(NsNacional) + "\" versao=\"1.01\">");
        const char *atributo = documento.find(" id=") == std::string::npos ? "--id-attr:Id" : "--id-attr:id";
        for (std::size_t i = 1; i <= assinados.size(); ++i) {
            std::vector<std::string> comando{
                "xmlsec1",       "--verify",
                "--trusted-pem", Pasta.Caminho() + "/ac.pem",
                "--node-xpath",  "(//*[local-name()='Signature'])[" + std::to_string(i) + "]"};
            for (const std::string &elemento : assinados)
                for (const std::string ns : {NsNacional, "http://www.betha.com.br/e-nota-dps"})
                    comando.insert(comando.end(), {atributo, ns + ":" + elemento});
            comando.push_back(Pasta.Gravar("assinado.xml", documento));
            EXPECT_THAT(Rodar(comando).Texto, HasSubstr("OK")) << corpo;
        }
        EXPECT_THAT(documento, HasSubstr("URI=\"#")); // the element, not the whole document
    }

    TPastaTemporaria Pasta;
    TCertificadoTeste Certificado{{.Nome = "EMPRESA TESTE", .Autoridade = true}};
    std::unique_ptr<TServidor> Servidor;
    std::unique_ptr<TNFSeX> Componente;
};

const std::string Recusa = R"({"erros":[{"codigo":"E1","descricao":"Falha"}]})";
const std::string NotaEmitida = R"({"chaveAcesso":"{chave}","nfseXmlGZipB64":"{nfse}"})";
const std::string EventoAceito = R"({"eventoXmlGZipB64":"{evento}"})";
const std::string Json = "application/json", Xml = "text/xml \"", XmlUtf8 = "text/xml; charset=utf-8 \"";

// Emission, queries and cancellation of each system, accepted and refused.
const TTroca Trocas[] = {
    // --- ABase
    {proABase, Emitir, "POST /recepcionardps", "application/xml; charset=utf-8", "<nDPS>123</nDPS>", "DPS/infDPS",
     "<Retorno><DataHoraRecebimento>2026-11-15T10:21:00</DataHoraRecebimento><Protocolo>P-7</Protocolo></Retorno>",
     "protocolo P-7"},
    {proABase, Emitir, "POST /recepcionardps", "application/xml; charset=utf-8", "", "DPS/infDPS", "<Erro>Falha</Erro>",
     "erro : Falha"},
    {proABase, Lote, "GET /consultarlotedps/P-7", Json, "", "", "<Retorno><Situacao>4</Situacao></Retorno>",
     "protocolo P-7 situação 4"},
    {proABase, Lote, "GET /consultarlotedps/P-7", Json, "", "", "Fora do ar", "erro E9999: Fora do ar protocolo P-7"},
    {proABase, PorRps, "GET /consultarnfsedps/123", Json, "", "",
     "<Retorno><StatusProcessamento>1</StatusProcessamento><ChaveAcesso>{chave}</ChaveAcesso>{nfse:xml}</Retorno>",
     "nota 77 id chave situação 1"},
    {proABase, Cancelar, "POST /CancelarNfse", "application/xml; charset=utf-8", "<cMotivo>1</cMotivo>",
     "pedRegEvento/infPedReg",
     "<CancelarNfseResponse><Erros><Erro><Codigo>E1</Codigo><Descricao>Fora do prazo</Descricao></Erro></Erros>"
     "<Alertas><Alerta><Codigo>A1</Codigo><Descricao>Aviso</Descricao></Alerta></Alertas></CancelarNfseResponse>",
     "erro E1: Fora do prazo alerta A1"},
    {proABase, Cancelar, "POST /CancelarNfse", "application/xml; charset=utf-8", "", "pedRegEvento/infPedReg",
     "{\"eventoXmlGZipB64\":\"{evento}\"}", "id chave cancelada"},

    // --- Betha
    {proBetha, Emitir, "POST ", Xml + "http://www.betha.com.br/e-nota-dps-service/RecepcionarDps\"",
     "<dps:RecepcionarDpsEnvio><dps:DPS versao=\"1.0\"><dps:infDPS id=\"DPS", "DPS/infDPS",
     "soap:<ns2:RecepcionarDpsResposta><ns2:protocolo>P-7</ns2:protocolo><status>1</status><emissao><idDps>DPS9</idDps>"
     "<chaveAcesso>{chave}</chaveAcesso><numeroNotaFiscal>77</numeroNotaFiscal></emissao></ns2:RecepcionarDpsResposta>",
     "nota 77 id chave protocolo P-7 situação 1"},
    {proBetha, Emitir, "POST ", Xml + "http://www.betha.com.br/e-nota-dps-service/RecepcionarDps\"", "", "DPS/infDPS",
     "soap:<r><listaMensagens><mensagem><codigo>E1</codigo><mensagem>CNPJ</mensagem><correcao>Corrija</correcao>"
     "</mensagem><mensagem><codigo>L000</codigo><mensagem>Aviso</mensagem></mensagem></listaMensagens></r>",
     "erro E1: CNPJ / Corrija alerta L000"},
    {proBetha, Situacao, "POST ", Xml + "http://www.betha.com.br/e-nota-dps-service/ConsultarStatusDpsEnvio\"",
     "<dps:ConsultarStatusDpsEnvio xmlns:dps=\"http://www.betha.com.br/e-nota-dps\"><dps:tpAmb>2</dps:tpAmb>"
     "<dps:codigoIbge>3550308</dps:codigoIbge><dps:cpfCnpjPrestador>12.345.678/0001-95</dps:cpfCnpjPrestador>"
     "<dps:protocolo>P-7</dps:protocolo><dps:tipoIntegracao>EMISSAO</dps:tipoIntegracao>",
     "",
     "soap:<ConsultarStatusDpsResposta><protocolo>P-7</protocolo><statusProcessamento>3</statusProcessamento>"
     "</ConsultarStatusDpsResposta>",
     "protocolo P-7 situação 3"},
    {proBetha, Situacao, "POST ", Xml + "http://www.betha.com.br/e-nota-dps-service/ConsultarStatusDpsEnvio\"", "", "",
     "soap:<outra><coisa/></outra>", "erro X999: Resposta DPS fora do padrão esperado protocolo P-7"},
    {proBetha, Cancelar, "POST ",
     Xml + "http://www.betha.com.br/e-nota-dps-service/RecepcionarEventoCancelamentoEnvio\"",
     "<evt:infPedReg id=\"PRE" + Chave + "101101\"><evt:chNFSe>", "evento/infEvento",
     "soap:<r><protocolo>P-8</protocolo><status>1</status></r>", "protocolo P-8 situação 1"},
    {proBetha, Substituir, "POST ",
     Xml + "http://www.betha.com.br/e-nota-dps-service/RecepcionarEventoSubstituicaoEnvio\"",
     "<evt:cMotivo>01</evt:cMotivo>", "evento/infEvento", "soap:<r>Indisponível</r>", "erro X201: Indisponível"},

    // --- Citta
    {proCitta, Emitir, "POST ", Json, "LoteXmlGZipB64[]:<?xml", "NFSe/infNFSe",
     "{\"Lote\":[{\"id\":\"9\",\"ChaveAcesso\":\"{chave}\",\"xmlGZipB64\":\"{nfse}\"}]}", "nota 77 id chave"},
    {proCitta, Emitir, "POST ", Json, "", "NFSe/infNFSe",
     "{\"Lote\":[{\"erros\":[{\"codigo\":\"E1\",\"descricao\":\"Falha\"}]}]}", "erro E1: Falha"},
    {proCitta, PorRps, "GET /123", Json, "", "", "{\"url\":\"http://x\",\"status\":\"AUTORIZADA\"}",
     "situação AUTORIZADA"},
    {proCitta, PorRps, "GET /123", Json, "", "", "{\"code\":404,\"message\":\"Não achada\",\"x\":1}",
     "erro E9999: Não achada"},
    {proCitta, Cancelar, "POST /eventos", Json, "<nSeqEvento>1</nSeqEvento>…<nDFSe>77</nDFSe><pedRegEvento xmlns=",
     "evento/infEvento", "{\"Lote\":[{\"id\":\"9\"}]}", "id chave cancelada"},
    {proCitta, Cancelar, "POST /eventos", Json, "", "evento/infEvento", "{\"Lote\":[" + Recusa + "]}",
     "erro E1: Falha"},

    // --- Coplan
    {proCoplan, Emitir, "POST ", Xml + "Tributarioaction/ANFSE_WEB.GERARNFSE\"",
     "xmlns:trib=\"Tributario\" xmlns:trib1=\"Tributario_HOMOLOGACAO_FULL\"…<trib:nfse_web.GERARNFSE>"
     "<trib:Gerarnfserequest><trib1:nfseCabecMsg><cabecalho…<GerarNfseEnvio xmlns=…><DPS><infDPS Id=",
     "GerarNfseEnvio/infDPS",
     "soap:<Gerarnfseresponse><outputXML><![CDATA[<?xml version=\"1.0\"?><GerarNfseResposta><ListaNfse><CompNfse>"
     "{nfse:xml}</CompNfse></ListaNfse></GerarNfseResposta>]]></outputXML></Gerarnfseresponse>",
     "nota 77 id chave"},
    {proCoplan, EmitirLote, "POST ", Xml + "Tributarioaction/ANFSE_WEB.RECEPCIONARLOTEDPSSINCRONO\"",
     "<EnviarLoteDpsSincronoEnvio xmlns=…xmlns:ns2=\"http://www.w3.org/2000/09/xmldsig#\"><LoteDps Id=\"Lote_5\" "
     "versao=\"1.01\"><NumeroLote>5</NumeroLote><Prestador><CpfCnpj><Cnpj>12345678000195</Cnpj></CpfCnpj>"
     "<InscricaoMunicipal>4.567-8</InscricaoMunicipal></Prestador><QuantidadeDps>1</QuantidadeDps><ListaDps><DPS>",
     "",
     "soap:<r><outputXML><EnviarLoteDpsSincronoResposta><ListaMensagemRetorno><MensagemRetorno><Codigo>E1</Codigo>"
     "<Mensagem>Falha</Mensagem></MensagemRetorno></ListaMensagemRetorno></EnviarLoteDpsSincronoResposta></outputXML>"
     "</r>",
     "erro E1: Falha erro X202: Lista de NFSe não encontrada! (ListaNfse)"},
    {proCoplan, Lote, "POST ", Xml + "Tributarioaction/ANFSE_WS.CONSULTARLOTEDPS\"",
     "<trib:nfse_ws.CONSULTARLOTEDPS>…<ConsultarLoteDpsEnvio xmlns=…<Protocolo>P-7</Protocolo></ConsultarLoteDpsEnvio>",
     "",
     "soap:<r><outputXML><ConsultarLoteDpsResposta><ListaNfse>{nfse:abrasf}</ListaNfse></ConsultarLoteDpsResposta>"
     "</outputXML></r>",
     "nota 77 protocolo P-7 situação 4"},
    {proCoplan, PorIdDPS, "POST ", Xml + "Tributarioaction/ANFSE_WS.CONSULTARNFSEPORDPS\"",
     "<IdentificacaoDPS>DPS355030821234567800019500001000000000000123</IdentificacaoDPS><Prestador><CpfCnpj>", "",
     "soap:<r><outputXML><ConsultarNfseRpsResposta><CompNfse>{nfse:xml}</CompNfse></ConsultarNfseRpsResposta>"
     "</outputXML></r>",
     "nota 77 id chave"},
    {proCoplan, Tomados, "POST ", Xml + "Tributarioaction/ANFSE_WS.CONSULTARNFSESERVICOTOMADO\"",
     "<ConsultarNfseEnvio xmlns=…<Consulente><CpfCnpj>…</Consulente><NumeroNfse>77</NumeroNfse><Prestador><CpfCnpj>"
     "<Cnpj>11222333000181</Cnpj></CpfCnpj>…<Pagina>1</Pagina></ConsultarNfseEnvio>",
     "", "soap:<r><ConsultarNfseServicoTomadoResposta>{nfse:abrasf}</ConsultarNfseServicoTomadoResposta></r>",
     "nota 77"},
    {proCoplan, PorChave, "GET /nfse/" + Chave, Json, "", "", "{\"nfseXmlGZipB64\":\"{nfse}\"}", "nota 77 id chave"},
    {proCoplan, CancelarNota, "POST ", Xml + "Tributarioaction/ANFSE_WEB.CANCELARNFSE\"",
     "<trib:nfse_ws.CANCELARNFSE>…<CancelarNfseEnvio xmlns=…<InfPedidoCancelamento Id=\"Canc_123456780001954567876\""
     "…</IdentificacaoNfse><CodigoCancelamento>1</CodigoCancelamento></InfPedidoCancelamento>",
     "CancelarNfseEnvio/InfPedidoCancelamento",
     "soap:<r><outputXML><CancelarNfseResposta><RetCancelamento><NfseCancelamento><Confirmacao>"
     "<DataHora>2026-11-16T09:00:01</DataHora></Confirmacao></NfseCancelamento></RetCancelamento>"
     "</CancelarNfseResposta></outputXML></r>",
     ""},
    {proCoplan, SubstituirNota, "POST ", Xml + "Tributarioaction/ANFSE_WEB.SUBSTITUIRNFSE\"",
     "<SubstituirNfseEnvio xmlns=…<SubstituicaoNfse Id=\"Sub_123\"><Pedido>…</Pedido><DPS><infDPS",
     "SubstituirNfseEnvio/InfPedidoCancelamento",
     "soap:<r><outputXML><SubstituirNfseResposta><MensagemRetorno><Codigo>E1</Codigo><Mensagem>Falha</Mensagem>"
     "</MensagemRetorno></SubstituirNfseResposta></outputXML></r>",
     "erro E1: Falha erro X205: Retorno da Substituição não encontrado."},
    {proCoplan, PorIdDPS, "POST ", Xml + "Tributarioaction/ANFSE_WS.CONSULTARNFSEPORDPS\"", "", "",
     "soap:<r><outputXML><ConsultarNfseRpsResposta><ListaMensagemRetorno><MensagemRetorno><Codigo>E1</"
     "Codigo><Mensagem>Falha</Mensagem></MensagemRetorno></ListaMensagemRetorno></ConsultarNfseRpsResposta></"
     "outputXML></r>",
     "erro E1: Falha erro X203: Não foi retornado nenhuma NFSe."},

    // --- DBSeller
    {proDBSeller, Emitir, "POST ", Xml + "\"",
     "/webservice/index/homologacao\"…<e:RecepcionarLoteRps><xml><NFSe xmlns=…<nDPS>123</nDPS>", "",
     "soap:<x><return><EnviarLoteRpsResposta><Protocolo>P-7</Protocolo></EnviarLoteRpsResposta></return></x>",
     "protocolo P-7"},
    {proDBSeller, Emitir, "POST ", Xml + "\"", "", "",
     "soap:<x><return>&lt;EnviarLoteRpsResposta&gt;&lt;ErroWebServiceResposta&gt;&lt;CodigoErro&gt;E9&lt;/"
     "CodigoErro&gt;"
     "&lt;MensagemErro&gt;Falha&lt;/MensagemErro&gt;&lt;/ErroWebServiceResposta&gt;&lt;/EnviarLoteRpsResposta&gt;"
     "</return></x>",
     "erro E9: Falha"},
    {proDBSeller, Situacao, "POST ", Xml + "\"",
     "<e:ConsultarSituacaoLoteRps><xml><ConsultarSituacaoLoteRpsEnvio><Prestador><Cnpj>12345678000195</Cnpj>"
     "<InscricaoMunicipal>4.567-8</InscricaoMunicipal></Prestador><Protocolo>P-7</Protocolo>",
     "",
     "soap:<x><return><ConsultarSituacaoLoteRpsResposta><NumeroLote>5</NumeroLote><Situacao>4</Situacao>"
     "</ConsultarSituacaoLoteRpsResposta></return></x>",
     "protocolo P-7 situação 4"},
    {proDBSeller, PorChaveDPS, "GET /dps/DPS9", Json, "", "", "{\"chaveAcesso\":\"{chave}\"}", "id chave"},
    {proDBSeller, Cancelar, "POST ", Xml + "\"",
     "<e:CancelarNfse><xml><evento xmlns=…<infEvento Id=\"EVT" + Chave +
         "101101001\">…<nDFSe>77</nDFSe><pedRegEvento versao=\"1.01\"><infPedReg Id=\"PRE" + Chave + "101101\">",
     "",
     "soap:<x><return><outputXML><CancelarNfseResposta><protocolo>P-8</protocolo></CancelarNfseResposta></outputXML>"
     "</return></x>",
     "protocolo P-8"},
    {proDBSeller, Situacao, "POST ", Xml + "\"", "", "",
     "soap:<x><return><ConsultarSituacaoLoteRpsResposta><ListaMensagemRetorno><MensagemRetorno><Codigo>E1</"
     "Codigo><Mensagem>Falha</Mensagem></MensagemRetorno></ListaMensagemRetorno></ConsultarSituacaoLoteRpsResposta></"
     "return></x>",
     "erro E1: Falha protocolo P-7 situação 3"},
    {proDBSeller, Cancelar, "POST ", Xml + "\"", "", "",
     "soap:<x><return><CancelarNfseResposta><ListaMensagemRetorno><MensagemRetorno><Codigo>E1</Codigo><Mensagem>Falha</"
     "Mensagem></MensagemRetorno></ListaMensagemRetorno></CancelarNfseResposta></return></x>",
     "erro E1: Falha"},

    // --- Fiorilli
    {proFiorilli, Emitir, "POST ", XmlUtf8 + "recepcionarDPS\"",
     "xmlns:fio=\"http://www.fiorilli.com.br/nfse-nacional\"…<fio:RecepcionarDpsEnvio><DPS xmlns="
     "\"http://www.sped.fazenda.gov.br/nfse\" versao=\"1.01\"><infDPS Id=",
     "DPS/infDPS", "soap:<ns2:r><protocolo>P-7</protocolo><Status>1</Status>{nfse:xml}</ns2:r>",
     "nota 77 id chave protocolo P-7 situação 1"},
    {proFiorilli, EmitirLote, "POST ", XmlUtf8 + "recepcionarLoteDpsSincrono\"",
     "<fio:RecepcionarLoteDpsSincronoEnvio><nfse:LoteDps xmlns:nfse=\"http://www.fiorilli.com.br/nfse-nacional\">"
     "<nfse:NumeroLote>5</nfse:NumeroLote><nfse:CNPJ>12345678000195</nfse:CNPJ>…<nfse:QuantidadeDps>1</"
     "nfse:QuantidadeDps><nfse:ListaDps><DPS",
     "DPS/infDPS",
     "soap:<r><ListaMensagens><Mensagem><Codigo>E1</Codigo><Mensagem>Falha</Mensagem><Correcao>Corrija</Correcao>"
     "<IdDPS>DPS9</IdDPS></Mensagem><Mensagem><Codigo>E2</Codigo></Mensagem></ListaMensagens></r>",
     "erro E1: Falha / Corrija DPS9 erro E2: "},
    {proFiorilli, Lote, "POST ", XmlUtf8 + "consultarLoteDps\"",
     "<fio:ConsultarLoteDpsEnvio xmlns:fio=…<fio:CNPJ>12345678000195</fio:CNPJ><fio:IM>4.567-8</fio:IM>"
     "<fio:Protocolo>P-7</fio:Protocolo>",
     "", "soap:<r><ListaNfse><NFSe/>{nfse:xml}</ListaNfse></r>", "nota 77 id chave protocolo P-7 situação 4"},
    {proFiorilli, PorIdDPS, "POST ", XmlUtf8 + "consultarNfse\"",
     "<fio:ConsultarNfseEnvio xmlns:fio=…><fio:IM>4.567-8</fio:IM><fio:IdDPS>DPS355", "",
     "soap:<r><Situacao>1</Situacao></r>", "erro X202: Lista de NFSe não encontrada! (ListaNfse) situação 1"},
    {proFiorilli, PorRps, "POST ", XmlUtf8 + "consultarNfse\"",
     "<fio:IM>4.567-8</fio:IM><fio:NumeroDPS>123</fio:NumeroDPS><fio:SerieDPS>1</fio:SerieDPS>", "",
     "soap:<r><ListaNFSe>{nfse:xml}</ListaNFSe></r>", "nota 77 id chave situação 4"},
    {proFiorilli, PorChave, "POST ", XmlUtf8 + "consultarNfse\"", "<fio:ChaveNFSe>" + Chave, "",
     "soap:<r><ListaNFSe>{nfse:xml}</ListaNFSe></r>", "nota 77 id chave situação 4"},
    {proFiorilli, Eventos, "GET /nfse/" + Chave + "/eventos", Json, "", "", "{\"eventoXmlGZipB64\":\"{evento}\"}",
     "id chave cancelada"},
    {proFiorilli, Cancelar, "POST ", XmlUtf8 + "cancelarNFSe\"",
     "<CancelarNFSeEnvio xmlns=\"http://www.fiorilli.com.br/nfse-nacional\"><IM>4.567-8</IM><pedRegEvento xmlns=",
     "pedRegEvento/infPedReg", "soap:<CancelarNFSeResposta><status>1</status></CancelarNFSeResposta>",
     "id chave cancelada"},
    {proFiorilli, Cancelar, "POST ", XmlUtf8 + "cancelarNFSe\"", "", "pedRegEvento/infPedReg",
     "soap:<CancelarNFSeResposta/>", "erro X211: Não foi retornado nenhum Evento."},
    {proFiorilli, Cancelar, "POST ", XmlUtf8 + "cancelarNFSe\"", "", "pedRegEvento/infPedReg",
     "soap:<return>Nota nao encontrada</return>", "erro X211: Não foi retornado nenhum Evento."},
    {proFiorilli, Cancelar, "POST ", XmlUtf8 + "cancelarNFSe\"", "", "pedRegEvento/infPedReg",
     "soap:<r><ListaMensagens><Mensagem><Codigo>E1</Codigo><Mensagem>Falha</Mensagem></Mensagem></ListaMensagens></r>",
     "erro E1: Falha"},

    // --- Digifred
    {proDigifred, Emitir, "POST ", Xml + "GerarNfse\"",
     "<tns:GerarNfse><tns:param><?xml version=\"1.0\" encoding=\"UTF-8\"?><NFSe xmlns=", "",
     "soap:<r><outputXML><GerarNfseResposta><protocolo>P-7</protocolo><ListaMensagemRetorno><MensagemRetorno><Codigo>A1"
     "</Codigo><Mensagem>Aviso</Mensagem></MensagemRetorno></ListaMensagemRetorno></GerarNfseResposta>{nfse:xml}"
     "</outputXML></r>",
     "alerta A1 nota 77 id chave protocolo P-7"},
    {proDigifred, Emitir, "POST ", Xml + "GerarNfse\"", "<infNFSe Id=\"\">", "",
     "soap:<r><outputXML><GerarNfseResposta><MensagemErro>Sem "
     "cadastro</MensagemErro></GerarNfseResposta></outputXML></r>",
     "erro : Sem cadastro"},
    {proDigifred, Emitir, "POST ", Xml + "GerarNfse\"", "<infDPS Id=\"\">", "",
     "soap:<r><respostaADN><RespostaADN><resposta>{\"Lote\":[{\"Erros\":[{\"Codigo\":\"E2\",\"Descricao\":\"Recusada\"}"
     "]}]}"
     "</resposta></RespostaADN></respostaADN></r>",
     "erro E2: Recusada"},
    {proDigifred, Emitir, "POST ", Xml + "GerarNfse\"", "<xTribNac>Licenciamento", "",
     "soap:<s:Fault><faultcode>s:Server</faultcode><faultstring>Fora do ar</faultstring></s:Fault>",
     "erro X999: Erro de Conexão: s:Server - Fora do ar"},
    {proDigifred, Cancelar, "POST ", Xml + "CancelarNfse\"",
     "<infEvento Id=\"EVT" + Chave +
         "101101001\"><verAplic>NFSe-1.00</verAplic><ambGer>1</ambGer><nSeqEvento>1</nSeqEvento>"
         "…<nDFSe>77</nDFSe><pedRegEvento versao=\"1.01\"><infPedReg "
         "Id=\"PRE" +
         Chave + "101101\">",
     "", "soap:<r><outputXML><CancelarNfseResposta><protocolo>P-8</protocolo></CancelarNfseResposta></outputXML></r>",
     "protocolo P-8"},
    {proDigifred, Substituir, "POST ", Xml + "SubstituirNfse\"", "<cMotivo>01</cMotivo>", "", "soap:<r><x/></r>",
     "erro X211: Não foi retornado nenhum Evento."},
    {proDigifred, PorChave, "GET /nfse/" + Chave, Json, "", "", "{\"nfseXmlGZipB64\":\"{nfse}\"}", "nota 77 id chave"},
    {proDigifred, PorChave, "GET /nfse/" + Chave, Json, "", "", Recusa, "erro E1: Falha"},

    // --- DSF
    {proDSF, Emitir, "POST /dps", Json, "dpsXmlGZipB64:<?xml", "DPS/infDPS",
     "{\"chaveAcesso\":\"{chave}\",\"nfseXmlGZipB64\":\"{nfse}\"}", "nota 77 id chave"},
    {proDSF, Emitir, "POST /dps", Json, "", "DPS/infDPS", "{\"erros\":[{\"codigo\":\"E1\",\"mensagem\":\"Falha\"}]}",
     "erro E1: Falha"},
    {proDSF, Cancelar, "POST /nfse/" + Chave + "/eventos", Json, "pedidoRegistroEventoXmlGZipB64:<?xml",
     "pedRegEvento/infPedReg", "{\"eventoXmlGZipB64\":\"{evento}\"}", "id chave cancelada"},
    {proDSF, PorChave, "GET /nfse/" + Chave, Json, "", "", NotaEmitida, "nota 77 id chave"},
    {proDSF, PorChave, "GET /nfse/" + Chave, Json, "", "", Recusa, "erro E1: Falha"},
    {proDSF, Cancelar, "POST /nfse/" + Chave + "/eventos", Json, "", "pedRegEvento/infPedReg", Recusa,
     "erro E1: Falha"},

    // --- EL
    {proEL, Emitir, "POST /nfse?token=chave%2Bsecreta", Json, "dpsXmlGZipB64:<?xml", "DPS/infDPS",
     "{\"chaveAcesso\":\"{chave}\",\"nfseXmlGZipB64\":\"{nfse}\"}", "nota 77 id chave"},
    {proEL, PorChaveDPS, "GET /dps/DPS9?token=chave%2Bsecreta", Json, "", "", "{\"chaveAcesso\":\"{chave}\"}",
     "id chave"},
    {proEL, Rejeitar, "POST /nfse/" + Chave + "/eventos?token=chave%2Bsecreta", Json,
     "<nPedRegEvento>001</nPedRegEvento><e202205><xDesc>", "evento/infEvento",
     "{\"dataHoraProcessamento\":\"2026-11-16T09:00:01\"}", "id chave"},
    {proEL, Cancelar, "POST /nfse/" + Chave + "/eventos?token=chave%2Bsecreta", Json,
     "<infEvento Id=\"EVT" + Chave +
         "101101001\"><verAplic>NFSe-1.00</verAplic><ambGer>1</ambGer>"
         "<nSeqEvento>001</nSeqEvento>…<nDFe>1</nDFe>",
     "evento/infEvento", "{}", "erro X211: Não foi retornado nenhum Evento."},
    {proEL, Emitir, "POST /nfse?token=chave%2Bsecreta", Json, "", "DPS/infDPS", Recusa, "erro E1: Falha"},
    {proEL, PorChave, "GET /nfse/" + Chave + "?token=chave%2Bsecreta", Json, "", "", Recusa, "erro E1: Falha"},

    // --- Infisc
    {proInfisc, Emitir, "POST /nfse", Json, "<tpRetISSQN>1</tpRetISSQN><pAliq>0.00</pAliq>", "DPS/infDPS",
     "{\"chaveAcesso\":\"{chave}\",\"nfseXmlGZipB64\":\"{nfse}\"}", "nota 77 id chave"},
    {proInfisc, Danfse, "GET /nfse/pdf/" + Chave, Json, "", "", "%PDF-1.4 conteúdo", ""},
    {proInfisc, Emitir, "POST /nfse", Json, "", "DPS/infDPS", Recusa, "erro E1: Falha"},
    {proInfisc, PorChave, "GET /nfse/" + Chave, Json, "", "", Recusa, "erro E1: Falha"},
    {proInfisc, Cancelar, "POST /nfse/" + Chave + "/eventos", Json, "pedidoRegistroEventoXmlGZipB64:<?xml",
     "pedRegEvento/infPedReg", EventoAceito, "id chave cancelada"},
    {proInfisc, Cancelar, "POST /nfse/" + Chave + "/eventos", Json, "", "pedRegEvento/infPedReg", Recusa,
     "erro E1: Falha"},

    // --- ISSDigital
    {proISSDigital, Emitir, "POST ", Xml + "\"", "<ws:RecepcionarDps><xml><DPS", "DPS/infDPS",
     "soap:<return><retornoRTC><infRetorno><protocolo>P-7</protocolo><status>1</status><emissao><idDps>DPS9</idDps>"
     "<chaveAcesso>{chave}</chaveAcesso></emissao></infRetorno></retornoRTC></return>",
     "id chave protocolo P-7 situação 1"},
    {proISSDigital, Emitir, "POST ", Xml + "\"", "<xNome>Oficina Digital Araucaria</xNome>", "DPS/infDPS",
     "soap:<return><retornoRTC><infRetorno><erros><erro><codigo>E1</codigo><descricao>Falha</descricao></erro></erros>"
     "</infRetorno></retornoRTC></return>",
     "erro E1: Falha"},
    {proISSDigital, Situacao, "POST ", Xml + "\"",
     "<ConsultarStatusDps xmlns=\"http://www.sped.fazenda.gov.br/nfse\" Id=\"L5\"><CNPJ>12345678000195</CNPJ>"
     "<IM>45678</IM><Protocolo>P-7</Protocolo>",
     "ConsultarStatusDps/ConsultarStatusDps",
     "soap:<return>&lt;retornoRTC&gt;&lt;infRetorno&gt;&lt;status&gt;2&lt;/status&gt;&lt;/infRetorno&gt;&lt;/retornoRTC"
     "&gt;</return>",
     "protocolo P-7 situação 2"},
    {proISSDigital, Lote, "POST ", Xml + "\"", "<ConsultarDps xmlns=", "ConsultarDps/ConsultarDps",
     "soap:<return><dps:ConsultarDpsResposta xmlns:dps=\"u\"><dps:idDps>DPS9</dps:idDps><dps:xmlNfseNacional><![CDATA["
     "{nfse:xml}]]></dps:xmlNfseNacional></dps:ConsultarDpsResposta></return>",
     "nota 77 id chave protocolo P-7"},
    {proISSDigital, Lote, "POST ", Xml + "\"", "", "ConsultarDps/ConsultarDps",
     "soap:<return><ConsultarDpsResposta><mensagemErro>Não há</mensagemErro></ConsultarDpsResposta></return>",
     "erro : Não há protocolo P-7"},
    {proISSDigital, Cancelar, "POST /nfse/" + Chave + "/eventos", Json, "pedidoRegistroEventoXmlGZipB64:<?xml",
     "pedRegEvento/infPedReg", "{\"eventoXmlGZipB64\":\"{evento}\"}", "id chave cancelada"},
    {proISSDigital, Cancelar, "POST /nfse/" + Chave + "/eventos", Json, "", "pedRegEvento/infPedReg", Recusa,
     "erro E1: Falha"},

    // --- ISSNet
    {proISSNet, Emitir, "POST ", Xml + "http://www.sped.fazenda.gov.br/nfse/GerarNfse\"",
     "<nfse:GerarNfse><nfseCabecMsg><cabecalho versao=\"1.01\" xmlns=…</nfseCabecMsg><nfseDadosMsg><GerarNfseEnvio "
     "xmlns=\"http://www.sped.fazenda.gov.br/nfse\"><DPS versao=\"1.01\"><infDPS Id=…<cTribMun>0</cTribMun>",
     "GerarNfseEnvio/infDPS",
     "soap:<GerarNfseResposta><ListaNfse><CompNfse/><CompNfse>{nfse:xml}</CompNfse></ListaNfse></GerarNfseResposta>",
     "nota 77 id chave"},
    {proISSNet, EmitirLote, "POST ", Xml + "http://www.sped.fazenda.gov.br/nfse/RecepcionarLoteDpsSincrono\"",
     "<EnviarLoteDpsSincronoEnvio xmlns=…<Prestador><CNPJ>12345678000195</CNPJ><IM>4.567-8</IM></Prestador>",
     "EnviarLoteDpsSincronoEnvio/infDPS/LoteDps",
     "soap:<EnviarLoteDpsSincronoResposta><ListaMensagemRetornoLote><MensagemRetorno><Codigo>E1</Codigo>"
     "<Mensagem>Linha<br>Falha</Mensagem></MensagemRetorno></ListaMensagemRetornoLote></EnviarLoteDpsSincronoResposta>",
     "erro E1: Linha Falha"},
    {proISSNet, Lote, "POST ", Xml + "http://www.sped.fazenda.gov.br/nfse/ConsultarLoteDps\"",
     "<ConsultarLoteDpsEnvio xmlns=…<Prestador><CNPJ>", "",
     "soap:<ConsultarLoteDpsResposta><Situacao>2</Situacao></ConsultarLoteDpsResposta>",
     "erro X202: Lista de NFSe não encontrada! (ListaNfse) protocolo P-7 situação 2"},
    {proISSNet, PorIdDPS, "POST ", Xml + "http://www.sped.fazenda.gov.br/nfse/ConsultarNfseDps\"",
     "<IdentificacaoDps><NumDPS>123</NumDPS><SerieDPS>1</SerieDPS></IdentificacaoDps><Prestador>", "",
     "soap:<ConsultarNfseDpsResposta><CompNfse>{nfse:xml}</CompNfse></ConsultarNfseDpsResposta>", "nota 77 id chave"},
    {proISSNet, PorFaixa, "POST ", Xml + "http://www.sped.fazenda.gov.br/nfse/ConsultarNfsePorFaixa\"",
     "<ConsultarNfseFaixaEnvio xmlns=…<Faixa><NumeroNfseInicial>77</NumeroNfseInicial><NumeroNfseFinal>78<", "",
     "soap:<ConsultarNfsePorFaixaResposta><ListaNfse><CompNfse>{nfse:xml}</CompNfse></ListaNfse>"
     "</ConsultarNfsePorFaixaResposta>",
     "nota 77 id chave"},
    {proISSNet, Links, "POST ", Xml + "http://www.sped.fazenda.gov.br/nfse/ConsultarUrlNfse\"",
     "<ConsultarUrlNfseEnvio xmlns=…</Prestador><PeriodoCompetencia><DataInicial>2024-02-01</DataInicial>"
     "<DataFinal>2024-02-29</DataFinal></PeriodoCompetencia><Pagina>1</Pagina>",
     "",
     "soap:<ConsultarUrlNfseResposta><ListaLinks><Links><IdentificacaoNfse><nDFSe>77</nDFSe></IdentificacaoNfse>"
     "<IdentificacaoDps><NumDPS>123</NumDPS></IdentificacaoDps><UrlVisualizacaoNfse>u</UrlVisualizacaoNfse></Links>"
     "<Links><IdentificacaoNfse><nDFSe>78</nDFSe></IdentificacaoNfse><IdentificacaoDps><NumDPS>124</NumDPS>"
     "</IdentificacaoDps><UrlVisualizacaoNfse>v</UrlVisualizacaoNfse></Links></ListaLinks></ConsultarUrlNfseResposta>",
     "nota 77"},
    {proISSNet, Danfse, "GET /danfse/" + Chave, Json, "", "", "%PDF-1.4 conteúdo", ""},
    {proISSNet, Cancelar, "POST ", Xml + "http://www.sped.fazenda.gov.br/nfse/CancelarNfse\"",
     "<CancelarNfseEnvio xmlns=\"http://www.sped.fazenda.gov.br/nfse\"><pedRegEvento versao=\"1.01\"><infPedReg Id=",
     "CancelarNfseEnvio/infPedReg", "soap:<CancelarNfseResposta><Evento>{evento:inf}</Evento></CancelarNfseResposta>",
     "id chave situação Cancelado cancelada"},
    {proISSNet, Cancelar, "POST ", Xml + "http://www.sped.fazenda.gov.br/nfse/CancelarNfse\"", "",
     "CancelarNfseEnvio/infPedReg", "soap:<CancelarNfseResposta><Evento><infEvento/></Evento></CancelarNfseResposta>",
     "erro X204: Confirmação do Cancelamento não encontrada."},

    // --- ModernizacaoPublica
    {proModernizacaoPublica, Emitir, "POST ", Json, "<DPS xmlns=", "DPS/infDPS",
     "{\"chave_acesso\":\"{chave}\",\"xml\":\"{nfse:json}\"}", "nota 77 id chave"},
    {proModernizacaoPublica, Emitir, "POST ", Json, "", "DPS/infDPS",
     "{\"sucesso\":\"false\",\"mensagem\":\"Sem cadastro\"}", "erro E9999: Sem cadastro"},
    {proModernizacaoPublica, Emitir, "POST ", Json, "", "DPS/infDPS", "{\"erro\":\"X1\",\"mensagem\":\"Falha\"}",
     "erro X1: Falha"},
    {proModernizacaoPublica, PorRps, "POST ", XmlUtf8 + "\"",
     "<def:ConsultarNfsePorRps><Nfsecabecmsg><cabecalho versao=\"3.02\" xmlns=\"\">…<ConsultarNfseRpsEnvio>"
     "<IdentificacaoRps><Numero>123</Numero><Serie>1</Serie><Tipo>1</Tipo></"
     "IdentificacaoRps><Prestador><CpfCnpj><Cnpj>",
     "",
     "soap:<r><ConsultarNfsePorRpsReturn>&lt;ConsultarNfseRpsResposta&gt;{nfse:abrasf:texto}"
     "&lt;/ConsultarNfseRpsResposta&gt;</ConsultarNfsePorRpsReturn></r>",
     "nota 77"},
    {proModernizacaoPublica, PorRps, "POST ", XmlUtf8 + "\"", "", "",
     "soap:<r><ConsultarNfsePorRpsReturn><ConsultarNfseRpsResposta><ListaMensagemRetorno><Erro><ErroID>E1</ErroID>"
     "<ErroMensagem>Não achada</ErroMensagem><ErroSolucao>Confira</ErroSolucao></Erro></ListaMensagemRetorno>"
     "</ConsultarNfseRpsResposta></ConsultarNfsePorRpsReturn></r>",
     "erro E1: Não achada / Confira erro X203: Não foi retornado nenhuma NFSe."},
    {proModernizacaoPublica, Cancelar, "POST ", Json, "<pedRegEvento xmlns=", "pedRegEvento/infPedReg",
     "{\"eventoXmlGZipB64\":\"{evento}\"}", "id chave cancelada"},
    {proModernizacaoPublica, Cancelar, "POST ", Json, "", "pedRegEvento/infPedReg", Recusa, "erro E1: Falha"},

    // --- Pronim
    {proPronim, Emitir, "POST /EnviarSincrono", Json, "loteXmlGZipB64[]:<?xml", "DPS/infDPS",
     "{\"protocolo\":\"P-7\",\"lote\":[{\"id\":\"9\",\"chaveAcesso\":\"{chave}\",\"xmlGZipB64\":\"{nfse}\"}]}",
     "nota 77 id chave protocolo P-7"},
    {proPronim, PorRps, "GET /ConsultarDPS/12345678000195/1/123", Json, "", "",
     "{\"notas\":[{\"chave\":\"{chave}\",\"situacao\":\"N\",\"xmlGZipB64\":\"{nfse}\"}]}",
     "nota 77 id chave situação N"},
    {proPronim, PorIdDPS, "GET /ConsultarDPS/12345678000195/1/123", Json, "", "",
     "{\"notas\":[{\"chave\":\"{chave}\",\"situacao\":\"N\",\"xmlGZipB64\":\"{nfse}\"}]}",
     "nota 77 id chave situação N"},
    {proPronim, PorChave, "GET /ConsultarNFSe/" + Chave, Json, "", "",
     "{\"total\":2,\"notas\":[{\"xmlGZipB64\":\"{nfse}\"}]}",
     "erro X999: Erro de Conexão: a resposta não traz todas as notas que anuncia. nota 77 id chave"},
    {proPronim, PorChave, "GET /ConsultarNFSe/" + Chave, Json, "", "", "{\"total\":0}",
     "erro X202: Lista de NFSe não encontrada! (ListaNfse)"},
    {proPronim, PorChave, "GET /ConsultarNFSe/" + Chave, Json, "", "", "{\"notas\":[]}",
     "erro X203: Não foi retornado nenhuma NFSe."},
    {proPronim, Cancelar, "POST /EnviarSincrono", Json, "loteXmlGZipB64[]:<?xml", "pedRegEvento/infPedReg",
     "{\"lote\":[{\"xmlGZipB64\":\"{evento}\"}]}", "id chave cancelada"},
    {proPronim, Eventos, "GET /ConsultarEventos/" + Chave, Json, "", "", "[]",
     "erro X201: WebService retornou um XML vazio."},
    {proPronim, Eventos, "GET /ConsultarEventos/" + Chave, Json, "", "",
     "[{\"tipo\":\"e101101\",\"xmlGZipB64\":\"{evento}\"}]", "id chave cancelada"},
    {proPronim, Emitir, "POST /EnviarSincrono", Json, "", "DPS/infDPS", "{\"lote\":[" + Recusa + "]}",
     "erro E1: Falha"},
    {proPronim, Cancelar, "POST /EnviarSincrono", Json, "", "pedRegEvento/infPedReg", "{\"lote\":[" + Recusa + "]}",
     "erro E1: Falha"},

    // --- RLZ
    {proRLZ, Emitir, "POST /nfse", Json, "dpsXmlGZipB64:<?xml", "DPS/infDPS", "<html>Manutenção</html>",
     "erro E9999: <html>Manutenção</html>"},
    {proRLZ, PorChave, "GET /nfse/" + Chave, Json, "", "", "{\"nfseXmlGZipB64\":\"{nfse}\"}", "nota 77 id chave"},
    {proRLZ, Emitir, "POST /nfse", Json, "", "DPS/infDPS", NotaEmitida, "nota 77 id chave"},
    {proRLZ, PorChave, "GET /nfse/" + Chave, Json, "", "", Recusa, "erro E1: Falha"},
    {proRLZ, Cancelar, "POST /nfse/" + Chave + "/eventos", Json, "pedidoRegistroEventoXmlGZipB64:<?xml",
     "pedRegEvento/infPedReg", EventoAceito, "id chave cancelada"},
    {proRLZ, Cancelar, "POST /nfse/" + Chave + "/eventos", Json, "", "pedRegEvento/infPedReg", Recusa,
     "erro E1: Falha"},

    // --- SilTecnologia
    {proSilTecnologia, Emitir, "POST ", Xml + "\"", "<nfse:NotaFiscalNacionalGerar><xml><NFSe", "NFSe/infNFSe",
     "soap:<ns2:x><return><Retorno><protocolo>P-7</protocolo><Status>1</Status><nNFSe>77</nNFSe><chaveAcesso>{chave}"
     "</chaveAcesso></Retorno></return></ns2:x>",
     "nota 77 id chave protocolo P-7 situação 1"},
    {proSilTecnologia, Emitir, "POST ", Xml + "\"", "", "NFSe/infNFSe", "soap:<x><return>Chave inválida</return></x>",
     "erro X201: Chave inválida"},
    {proSilTecnologia, Cancelar, "POST ", Xml + "\"", "<nfse:NotaFiscalNacionalCancelar><xml><evento",
     "evento/infEvento", "soap:<x><return><Retorno><protocolo>P-8</protocolo></Retorno></return></x>", "protocolo P-8"},
    {proSilTecnologia, Substituir, "POST ", Xml + "\"", "<nfse:NotaFiscalNacionalSubstituir>", "evento/infEvento",
     "soap:<x><return><Retorno><listaMensagens><codigo>E1</codigo><mensagem>Falha</mensagem></listaMensagens></Retorno>"
     "</return></x>",
     "erro E1: Falha"},
    {proSilTecnologia, PorChave, "GET /nfse/" + Chave, Json, "", "", NotaEmitida, "nota 77 id chave"},
    {proSilTecnologia, PorChave, "GET /nfse/" + Chave, Json, "", "", Recusa, "erro E1: Falha"},

    // --- SimplISS
    {proSimplISS, Emitir, "POST /nfse", Json, "<serie>00001</serie>", "DPS/infDPS",
     "{\"chaveAcesso\":\"{chave}\",\"nfseXmlGZipB64\":\"{nfse}\"}", "nota 77 id chave"},
    {proSimplISS, Rejeitar, "POST /nfse/" + Chave + "/eventos", Json, "<infRej><cMotivo>1</cMotivo>",
     "pedRegEvento/infPedReg", "{\"dataHoraProcessamento\":\"2026-11-16T09:00:01\"}", "id chave"},
    {proSimplISS, Cancelar, "POST /nfse/" + Chave + "/eventos", Json, "", "pedRegEvento/infPedReg",
     "{\"dataHoraProcessamento\":\"2026-11-16T09:00:01\"}", "id chave cancelada"},
    {proSimplISS, Emitir, "POST /nfse", Json, "", "DPS/infDPS", Recusa, "erro E1: Falha"},
    {proSimplISS, PorChave, "GET /nfse/" + Chave, Json, "", "", NotaEmitida, "nota 77 id chave"},
    {proSimplISS, PorChave, "GET /nfse/" + Chave, Json, "", "", Recusa, "erro E1: Falha"},
    {proSimplISS, Cancelar, "POST /nfse/" + Chave + "/eventos", Json, "", "pedRegEvento/infPedReg", Recusa,
     "erro E1: Falha"},

    // --- SpeedGov
    {proSpeedGov, Emitir, "POST /v101", "application/xml; charset=utf-8", "<nDPS>123</nDPS>", "DPS/infDPS",
     "{\"protocolo\":\"P-7\"}", "protocolo P-7"},
    {proSpeedGov, Emitir, "POST /v101", "application/xml; charset=utf-8", "", "DPS/infDPS",
     "[{\"codigo_erro\":\"12\",\"mensagem\":\"Falha\",\"detalhes\":\"Série\"}]", "erro 12: Falha / Série"},
    {proSpeedGov, Situacao, "GET /v101/protocolo/P-7", Json, "", "", "{\"chaveAcesso\":\"{chave}\"}",
     "id chave protocolo P-7"},
    {proSpeedGov, Cancelar, "POST ", Json, "<pedRegEvento", "pedRegEvento/infPedReg",
     "{\"eventoXmlGZipB64\":\"{evento}\"}", "id chave cancelada"},
    {proSpeedGov, Situacao, "GET /v101/protocolo/P-7", Json, "", "", R"({"codigo_erro":"12","mensagem":"Falha"})",
     "erro 12: Falha protocolo P-7"},
    {proSpeedGov, Cancelar, "POST ", Json, "", "pedRegEvento/infPedReg", R"([{"codigo_erro":"12","mensagem":"Falha"}])",
     "erro 12: Falha"},

    // --- Tiplan
    {proTiplan, Emitir, "POST ", Json, "dpsXmlGZipB64:<?xml", "DPS/infDPS", "{\"Message\":\"Sem permissão\"}",
     "erro E9999: Sem permissão"},
    {proTiplan, PorRps, "GET /123", Json, "", "", "{\"chaveAcesso\":\"{chave}\"}", "id chave"},
    {proTiplan, Cancelar, "POST ", Json, "pedidoRegistroEventoXmlGZipB64:<?xml", "pedRegEvento/infPedReg",
     "{\"eventoXmlGZipB64\":\"{evento}\"}", "id chave cancelada"},
    {proTiplan, Emitir, "POST ", Json, "", "DPS/infDPS", NotaEmitida, "nota 77 id chave"},
    {proTiplan, PorRps, "GET /123", Json, "", "", Recusa, "erro E1: Falha"},
    {proTiplan, Cancelar, "POST ", Json, "", "pedRegEvento/infPedReg", Recusa, "erro E1: Falha"},
};

} // namespace

TEST_F(TVariantes, FalamComOServicoDeCadaSistema)
{
    for (const TTroca &t : Trocas) {
        SCOPED_TRACE(ProvedorToStr(t.Sistema) + " " + t.Linha + " " + t.Retorno);
        Usar(t.Sistema);
        Pasta.Gravar("resposta", Resposta(t.Retorno));
        const TNFSeWebserviceResponse &r = t.Operacao(*Componente);
        ASSERT_FALSE(r.ReqUrl.empty()) << Entendido(r);
        EXPECT_EQ(Entendido(r), t.Entendido);

        const TPedido pedido = Pedido();
        EXPECT_EQ(pedido.Linha, t.Linha);
        EXPECT_EQ(pedido.Tipo, t.Tipo);
        std::size_t desde = 0;
        for (const std::string &parte : Dividir(Trocar(t.Corpo, "…", "|"), '|')) {
            desde = pedido.Corpo.find(parte, desde);
            ASSERT_NE(desde, std::string::npos) << parte << "\n" << pedido.Corpo;
        }
        EXPECT_EQ(pedido.ApiKey, t.Sistema == proABase ? "chave+secreta" : "");
        EXPECT_EQ(pedido.Autorizacao,
                  t.Sistema == proModernizacaoPublica ? "Basic " + CodificarBase64("oficina:s&nha1") : "");
        ConferirAssinatura(pedido.Corpo, t.Assinado);
    }
}

// A new system needs its rows in the table above: accepted and refused, in all that it offers.
TEST_F(TVariantes, TemCadaDesfecho)
{
    enum TGrupo { Emissao, Consulta, Cancelamento };
    std::set<std::tuple<TnfseProvedor, TGrupo, bool>> mostrados;
    for (const TTroca &t : Trocas) {
        const auto eh = [&](auto... operacoes) { return ((t.Operacao == operacoes) || ...); };
        mostrados.emplace(t.Sistema,
                          eh(Emitir, EmitirLote)                                             ? Emissao
                          : eh(Cancelar, Substituir, Rejeitar, CancelarNota, SubstituirNota) ? Cancelamento
                                                                                             : Consulta,
                          !t.Entendido.starts_with("erro"));
    }
    for (const TLinhaDeProvedor &sistema : Provedores()) {
        if (!sistema.APIPropria.value_or(false))
            continue;
        for (const auto &[grupo, nome] :
             {std::pair{Emissao, "emission"}, {Consulta, "query"}, {Cancelamento, "cancellation"}})
            for (const bool aceito : {true, false})
                EXPECT_TRUE(mostrados.contains({sistema.Provedor, grupo, aceito}))
                    << ProvedorToStr(sistema.Provedor) << ": " << nome << (aceito ? " accepted" : " refused");
    }
}

TEST_F(TVariantes, DizemOQueNaoOferecem)
{
    using S = TNFSeXServicosDispobilizados;
    const struct {
        bool S::*Oferecida;
        std::function<void(TNFSeX &)> Pedir;
        std::string Nome;
    } operacoes[] = {
        {&S::ConsultarSituacao, Situacao, "Consulta Situação"},
        {&S::ConsultarLote, Lote, "Consulta Lote RPS"},
        {&S::ConsultarFaixaNfse, PorFaixa, "Preparar Consulta NFSe por Faixa"},
        {&S::ConsultarServicoPrestado, [](TNFSeX &c) { Consultar(c, tcServicoPrestado); },
         "Preparar Consulta NFSe Servico Prestado"},
        {&S::ConsultarServicoTomado, Tomados, "Preparar Consulta NFSe Servico Tomado"},
        {&S::ConsultarLinkNfse, Links, "Preparar Consulta Link NFSe"},
        {&S::CancelarNfse, CancelarNota, "Preparar Cancela NFSe"},
        {&S::SubstituirNfse, SubstituirNota, "Preparar Cancela NFSe"}, // which comes first
        {&S::GerarToken, [](TNFSeX &c) { c.GerarToken(); }, "Preparar Gerar Token"},
        {&S::ConsultarSeqRps, [](TNFSeX &c) { c.ConsultarSeqRps("7107", "45678", "12345678000195"); },
         "Preparar Consultar Seq RPS"},
    };
    for (const TLinhaDeProvedor &sistema : Provedores()) {
        if (!sistema.APIPropria.value_or(false))
            continue;
        SCOPED_TRACE(ProvedorToStr(sistema.Provedor));
        Usar(sistema.Provedor);
        Pasta.Gravar("resposta", "{}");
        for (const auto &o : operacoes) {
            std::string recusa;
            try {
                o.Pedir(*Componente);
            } catch (const EDFeException &e) {
                recusa = e.what();
            }
            const bool oferecida = Componente->Provider()->ConfigGeral.ServicosDisponibilizados.*o.Oferecida;
            EXPECT_EQ(recusa, oferecida ? "" : "Serviço " + o.Nome + " não implementado para este provedor.");
        }
    }
}

// What is prepared as everywhere, but has no operation in the city's service.
TEST_F(TVariantes, DizemQueOServicoNaoTemAOperacao)
{
    const struct {
        TnfseProvedor Sistema;
        const TNFSeWebserviceResponse &(*Pedir)(TNFSeX &);
        std::string Nome;
    } casos[] = {
        {proCoplan, Cancelar, "Enviar Evento"},
        {proDBSeller, PorChave, "Consultar NFSe Por Chave"},
        {proDBSeller, Danfse, "Obter DANFSE"},
    };
    for (const auto &c : casos) {
        Usar(c.Sistema);
        EXPECT_EQ(Entendido(c.Pedir(*Componente)),
                  "erro X999: Erro de Conexão: Serviço " + c.Nome + " não implementado para este provedor.");
    }
    const TNFSeXServicosDispobilizados s = Componente->Provider()->ConfigGeral.ServicosDisponibilizados; // DBSeller
    EXPECT_FALSE(s.ConsultarNfseChave || s.ConsultarEvento || s.ConsultarDFe || s.ConsultarParam || s.ObterDANFSE);
    Usar(proISSNet);
    EXPECT_THROW(Consultar(*Componente, tcPorNumero), EDFeException);
}

TEST_F(TVariantes, LeemOQueSoElasTem)
{
    Usar(proPronim);
    const std::string semData = Trocar(EventoRegistrado, "2026-11-16T09:00:01-03:00", "");
    Pasta.Gravar("resposta", R"([{"tipo":"101101","dataInclusao":"2026-11-17T08:00:00","xmlGZipB64":")" +
                                 Empacotado(semData) + "\"}]");
    EXPECT_EQ(DataParaTexto(Eventos(*Componente).Data, "dd/mm/yyyy"), "17/11/2026");

    Usar(proModernizacaoPublica);
    Pasta.Gravar("resposta",
                 Resposta("soap:<ConsultarNfseRpsResposta>" + Trocar(CompNfse, "</Rps>", "<Status>2</Status></Rps>") +
                          "</ConsultarNfseRpsResposta>"));
    EXPECT_EQ(PorRps(*Componente).Status, 2);

    Usar(proISSNet);
    const std::string nota =
        Trocar(NFSe, "</infDPS>", "<serv><cServ><xDescServ>um<br/>dois<BR/>três</xDescServ></cServ></serv></infDPS>");
    const TNotaFiscal &lida = Componente->Provider()->CarregarXmlNfse(nullptr, nota);
    EXPECT_EQ(lida.NFSe.Servico.Discriminacao, "um dois três");
    EXPECT_THAT(lida.XmlNfse(), HasSubstr("um<br/>dois"));
}

// A document that was loaded has the date of the DPS only.
TEST_F(TVariantes, FiorilliDataADPSCarregada)
{
    Usar(proFiorilli);
    TNotaFiscal &nota = Componente->NotasFiscais.Items(0);
    nota.NFSe.DataEmissaoRps = std::exchange(nota.NFSe.DataEmissao, {});
    nota.GerarXML();
    EXPECT_THAT(nota.XmlRps, HasSubstr("<dhEmi>2026-11-15T10:20:30-03:00</dhEmi>"));
}

TEST_F(TVariantes, MudamODocumento)
{
    const auto gerar = [&] {
        TNFSe &nota = Componente->NotasFiscais.Items(0).NFSe;
        TtribMun &tribMun = nota.Servico.Valores.tribMun;
        tribMun.nBM = "35503080000001";
        tribMun.nProcesso = std::string(30, '7');
        tribMun.pAliq = 2;
        std::string xml;
        std::vector<std::string> alertas;
        Componente->Provider()->GerarXml(nota, xml, alertas);
        return xml;
    };
    Usar(proBetha);
    EXPECT_THAT(gerar(), testing::ContainsRegex("tribISSQN>.*<dps:BM>.*<dps:exigSusp>.*<dps:pAliq>.*<dps:tpRetISSQN>"));

    Usar(proSilTecnologia);
    EXPECT_THAT(gerar(), HasSubstr("<endNac><cMun>3509502</cMun><CEP>13010001</CEP></endNac>"));
    Usar(proSilTecnologia, "|GerarTag:cPais");
    EXPECT_THAT(gerar(), HasSubstr("<endNac><cPais>BR</cPais><cMun>3509502</cMun>"));

    Usar(proISSNet);
    TNFSe &nota = Componente->NotasFiscais.Items(0).NFSe;
    nota.Servico.CodigoTributacaoMunicipio = "70201";
    nota.ConstrucaoCivil.CodigoObra = "OB-1";
    nota.ConstrucaoCivil.Endereco = Endereco("3509502", "13010001");
    nota.Servico.Evento.xNome = "Feira";
    nota.Servico.Evento.idAtvEvt = "F-1";
    nota.Servico.Evento.Endereco = Endereco("9999999", "1000-001");
    nota.Servico.Evento.Endereco.CodigoPais = 6076;
    nota.IBSCBS.imovel.cCIB = "12345678";
    nota.IBSCBS.imovel.ender.CEP = "13010001";
    nota.IBSCBS.imovel.ender.xLgr = "Rua do Moinho";
    nota.IBSCBS.imovel.ender.CodigoMunicipio = 3509502;
    const std::string nacional = "<end><endNac><cMun>3509502</cMun><CEP>13010001</CEP></endNac><xLgr>";
    EXPECT_THAT(gerar(), testing::AllOf(HasSubstr("<cTribMun>70201</cTribMun>"), HasSubstr("<obra>" + nacional),
                                        HasSubstr("<end><endExt><cPais>PT</cPais><cEndPost>1000-001</cEndPost>"),
                                        HasSubstr("<imovel>" + nacional)));

    TNFSe lida;
    Usar(proSilTecnologia);
    Componente->Provider()->LerIni(
        "[IdentificacaoNFSe]\nTipoXML=NFSE\n[Emitente]\nCNPJ=12345678000195\nRazaoSocial=Ateliê\n", lida);
    EXPECT_EQ(lida.Emitente.RazaoSocial, "Ateliê");
}

// The issued document is worth what its signature is worth.
TEST_F(TVariantes, GuardamANotaComoFoiAssinada)
{
    const struct {
        TnfseProvedor Sistema;
        std::string Resposta; // "…" stands for the invoice
        bool ComoTexto = false;
    } casos[] = {
        {proISSNet,
         "<GerarNfseResposta xmlns:a=\"u\"><ListaNfse><CompNfse>…</CompNfse></ListaNfse></GerarNfseResposta>"},
        {proCoplan, "<r><outputXML><![CDATA[<GerarNfseResposta><ListaNfse><CompNfse>…</CompNfse></ListaNfse></"
                    "GerarNfseResposta>]]>"
                    "</outputXML></r>"},
        {proFiorilli, "<ns2:r xmlns:ns2=\"u\">…</ns2:r>"},
        {proFiorilli, "<r><return>…</return></r>", true},
        {proDigifred, "<r><outputXML>…</outputXML></r>"},
    };
    for (const auto &c : casos) {
        SCOPED_TRACE(c.Resposta);
        Usar(c.Sistema);
        const std::string nfse = Componente->SSL.Assinar(
            Trocar(Trocar(NFSe, "<nNFSe>", "\n  <xLocEmi>São João &amp; Região</xLocEmi>\n  <nNFSe>"), "<DPS ",
                   "\n\t<DPS "),
            "NFSe", "infNFSe", {}, {}, {}, "Id");
        Pasta.Gravar("resposta", Resposta("soap:" + Trocar(c.Resposta, "…", c.ComoTexto ? ValorXml(nfse) : nfse)));
        EXPECT_THAT(Entendido(Emitir(*Componente)), HasSubstr("nota 77"));
        ConferirAssinatura(Componente->NotasFiscais.Items(0).XmlNfse(), "NFSe/infNFSe");
    }
}

// 1.00 has a root of its own, whose namespace the signature leaves out.
TEST_F(TVariantes, FiorilliAssinaPorVersao)
{
    Pasta.Gravar("resposta", Resposta("soap:<r>{nfse:xml}</r>"));
    Usar(proFiorilli, {}, "1.00");
    EXPECT_EQ(Entendido(Emitir(*Componente)), "nota 77 id chave");
    EXPECT_THAT(Pedido().Corpo,
                HasSubstr("<DPS xmlns=\"http://www.fiorilli.com.br/nfse-nacional\" versao=\"1.00\"><infDPS "
                          "xmlns=\"http://www.sped.fazenda.gov.br/nfse\" Id="));
    ConferirAssinatura(Pedido().Corpo, "DPS/infDPS");
    EXPECT_EQ(Componente->SSL.SSLC14NMode, cmC14N_INCLUSIVE);
    PorChave(*Componente);
    EXPECT_EQ(Pedido().Linha, "GET /nfse/" + Chave);

    Usar(proFiorilli, "|Assinar:NaoAssinar");
    Emitir(*Componente);
    ConferirAssinatura(Pedido().Corpo, "");
}

TEST_F(TVariantes, AtendemAsCidadesDaTabela)
{
    int cidades = 0;
    for (const std::string &cidade : CidadesEServicos().Secoes()) {
        if (!CidadesEServicos().LerTexto(cidade, "Params").starts_with("APIPropria"))
            continue;
        TNFSeX componente;
        componente.Configuracoes.Geral.SetCodigoMunicipio(static_cast<int>(TextoParaInteiro(cidade)));
        if (componente.Configuracoes.Geral.CodigoMunicipio() == 0)
            continue; // a system's own section
        SCOPED_TRACE(cidade);
        ++cidades;
        EXPECT_TRUE(componente.Configuracoes.Geral.APIPropria());
        ASSERT_NE(componente.Provider(), nullptr);
        EXPECT_FALSE(componente.Provider()->GetWebServiceURL(tmGerar).empty());
    }
    EXPECT_GE(cidades, 9);
}

// Invoices that were taken from several issuers may share their numbers.
TEST_F(TVariantes, NotasTomadasNaoSeMisturam)
{
    const std::string notas =
        "<CompNfse>{nfse:xml}</CompNfse><CompNfse>{nfse:xml}</CompNfse>{nfse:abrasf}{nfse:abrasf}";
    Usar(proCoplan);
    Pasta.Gravar("resposta", Resposta("soap:<ConsultarNfseServicoTomadoResposta><ListaNfse>" + notas +
                                      "</ListaNfse></ConsultarNfseServicoTomadoResposta>"));
    Tomados(*Componente);
    EXPECT_EQ(Componente->NotasFiscais.Count(), 4);
}

// A system whose answers hold national invoices may still take the RPS of ABRASF.
TEST_F(TVariantes, LeemORpsDeABRASF)
{
    Usar(proCoplan);
    Componente->NotasFiscais.Clear();
    ASSERT_TRUE(Componente->NotasFiscais.LoadFromString(
        "<Rps><InfDeclaracaoPrestacaoServico><Rps><IdentificacaoRps><Numero>123</Numero><Serie>1</Serie>"
        "</IdentificacaoRps></Rps></InfDeclaracaoPrestacaoServico></Rps>",
        false));
    EXPECT_EQ(Componente->NotasFiscais.Items(0).NFSe.IdentificacaoRps.Numero, "123");
}

// Two invoices of one request come back together, and one of them refused.
TEST_F(TVariantes, LotesLevamVariasNotas)
{
    for (const TnfseProvedor sistema : {proCitta, proPronim}) {
        SCOPED_TRACE(ProvedorToStr(sistema));
        Usar(sistema);
        NovaNota("124");
        Pasta.Gravar("resposta", Resposta("{\"lote\":[{\"erros\":[{\"codigo\":\"E1\",\"descricao\":\"Falha\"}]},"
                                          "{\"chaveAcesso\":\"{chave}\",\"xmlGZipB64\":\"{nfse}\"}]}"));
        EXPECT_EQ(Entendido(Emitir(*Componente)), "erro E1: Falha nota 77 id chave");
        EXPECT_TRUE(Componente->NotasFiscais.Items(0).TemXmlNfse());
        EXPECT_FALSE(Componente->NotasFiscais.Items(1).TemXmlNfse());
        EXPECT_THAT(Pedido().Corpo, testing::ContainsRegex("nDPS>123<.*;<.xml.*nDPS>124<"));

        for (int i = 125; i <= 173; ++i)
            NovaNota(std::to_string(i));
        EXPECT_THAT(Entendido(Emitir(*Componente)), HasSubstr("máximo de 50 DPS) excedido. Quantidade atual: 51"));
    }
}
