// Every municipal system against a real server: what goes out, and what is understood of the answer.
//
// A system's cases are files in tests/data/provedores/<system>/, so a new one needs no line here. "<name>.casos" is an
// INI text. [Cidade] holds the city's keys of the city table; addresses are filled in. [Emitente] may hold WSUser,
// WSSenha, WSFraseSecr, WSChaveAcesso, WSChaveAutoriz. Any other section is a case, named by its operation and, after a
// colon, what it shows. Its keys, all but Entendido optional:
//
//   Ambiente   "producao"; else it is the test environment
//   Nota       INI file with what the invoice has other than the standard one
//   Reforma    "sim" gives the invoice IBS and CBS, a recipient and a property; "exterior" both of them abroad
//   Linha      method and path below the service's address, such as "POST /lote"
//   Cabecalho  HTTP header, such as "soapaction: urn:Enviar"; once per header
//   Pedido     part of the request, documents held as text opened; several are sought in their order
//   Sem        text that the request must not hold
//   Assinado   element that is signed, one key per signature: each must hold in the message. "InfRps@Rps": in the text
//              of the element "Rps", for systems that take what was signed in another place. "*": the whole message
//   Campo      "element: text": the element holds the RSA signature (SHA-1) of that text
//   Schema     published schema, below schemas/municipais, of the message
//   MaisNovo   element that is newer than that schema
//   NaoRelido  element of the emitted document that the system does not read back
//   Resposta   text or name of a file beside this one; "soap:" in front puts an envelope around it, {file},
//              {texto:file} and {cdata:file} stand for a file as it is, escaped and in CDATA; the folders ABRASF1 and
//              ABRASF2 have answers that many systems give. Without this key nothing may be sent
//   Entendido  what the response says: errors, alerts, invoice, protocol, situation
//   Nota.Lida  "section.key=value": what the INI form of the list's first invoice says afterwards

#include "nfse/providers/Provedores.h"
#include "dfe/DFeArquivos.h"
#include "dfe/DFeIni.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderBase.h"
#include "nfse/core/NFSeXProviderManager.h"
#include "tests/apoio/Apoio.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <libxml/tree.h>

#include <algorithm>
#include <filesystem>

using testing::HasSubstr;
using testing::Not;

namespace {

const std::string PastaDosCasos = PASTA_TESTES "/data/provedores/";

// ---------------------------------------------------------------- operations

TInfConsultaNFSe Consulta(TtpConsulta tipo)
{
    TInfConsultaNFSe c;
    c.tpConsulta = tipo;
    c.NumeroIniNFSe = c.NumeroFinNFSe = "77";
    if (tipo != tcPorNumero && tipo != tcPorFaixa) {
        c.NumeroIniNFSe.clear();
        c.NumeroFinNFSe.clear();
        c.DataInicial = TDataHora::De(2026, 11, 1);
        c.DataFinal = TDataHora::De(2026, 11, 30);
    }
    c.tpPeriodo = tpEmissao;
    c.Pagina = 1;
    c.CodVerificacao = "ABC123";
    if (tipo == tcServicoPrestado)
        c.CNPJPrestador = "12.345.678/0001-95";
    if (tipo == tcServicoTomado)
        c.CNPJTomador = "12.345.678/0001-95";
    return c;
}

TInfCancelamento Cancelamento()
{
    TInfCancelamento c;
    c.NumeroNFSe = "77";
    c.SerieNFSe = "1";
    c.CodCancelamento = "2";
    c.MotCancelamento = "Serviço não prestado & devolvido";
    c.CodVerificacao = "ABC123";
    c.CodMunicipio = 3550308;
    c.NumeroRps = 12;
    c.SerieRps = "1";
    c.ValorNFSe = 1500.5;
    c.DataEmissaoNFSe = TDataHora::De(2026, 11, 5, 14, 30, 0);
    return c;
}

using R = const TNFSeWebserviceResponse &;

const struct {
    std::string Nome;
    R (*Executar)(TNFSeX &);
} Operacoes[] = {
    {"Emitir", [](TNFSeX &c) -> R { return c.Emitir("5"), c.WebService.Emite; }},
    {"EmitirAssincrono", [](TNFSeX &c) -> R { return c.Emitir("5", meLoteAssincrono), c.WebService.Emite; }},
    {"EmitirSincrono", [](TNFSeX &c) -> R { return c.Emitir("5", meLoteSincrono), c.WebService.Emite; }},
    {"EmitirUnitario", [](TNFSeX &c) -> R { return c.Emitir("5", meUnitario), c.WebService.Emite; }},
    {"TestarEnvio", [](TNFSeX &c) -> R { return c.Emitir("5", meTeste), c.WebService.Emite; }},
    {"Situacao", [](TNFSeX &c) -> R { return c.ConsultarSituacao("7001", "5"), c.WebService.ConsultaSituacao; }},
    {"Lote", [](TNFSeX &c) -> R { return c.ConsultarLoteRps("7001", "5"), c.WebService.ConsultaLoteRps; }},
    {"PorRps",
     [](TNFSeX &c) -> R {
         return c.ConsultarNFSePorRps("12", "1", "5", "11222333000181", "ABC123", "1"), c.WebService.ConsultaNFSeporRps;
     }},
    {"PorNumero", [](TNFSeX &c) -> R { return c.ConsultarNFSe(Consulta(tcPorNumero)), c.WebService.ConsultaNFSe; }},
    {"PorFaixa", [](TNFSeX &c) -> R { return c.ConsultarNFSe(Consulta(tcPorFaixa)), c.WebService.ConsultaNFSe; }},
    {"PorPeriodo", [](TNFSeX &c) -> R { return c.ConsultarNFSe(Consulta(tcPorPeriodo)), c.WebService.ConsultaNFSe; }},
    {"Prestados",
     [](TNFSeX &c) -> R { return c.ConsultarNFSe(Consulta(tcServicoPrestado)), c.WebService.ConsultaNFSe; }},
    {"Tomados", [](TNFSeX &c) -> R { return c.ConsultarNFSe(Consulta(tcServicoTomado)), c.WebService.ConsultaNFSe; }},
    {"PorCodigo",
     [](TNFSeX &c) -> R { return c.ConsultarNFSe(Consulta(tcPorCodigoVerificacao)), c.WebService.ConsultaNFSe; }},
    {"Cancelar", [](TNFSeX &c) -> R { return c.CancelarNFSe(Cancelamento()), c.WebService.CancelaNFSe; }},
    {"Substituir", [](TNFSeX &c) -> R { return c.SubstituirNFSe(Cancelamento()), c.WebService.SubstituiNFSe; }},
    {"GerarToken", [](TNFSeX &c) -> R { return c.GerarToken(), c.WebService.GerarToken; }},
    {"DANFSE",
     [](TNFSeX &c) -> R {
         return c.ObterDANFSE("35503082212345678000195000000000007726110000000001"), c.WebService.ObterDANFSE;
     }},
    {"SeqRps",
     [](TNFSeX &c) -> R {
         return c.ConsultarSeqRps("7107", "456789", "12345678000195"), c.WebService.ConsultarSeqRps;
     }},
};

// What a response says, in one line.
std::string Entendido(R r)
{
    std::string texto;
    const auto incluir = [&](const std::string &nome, const std::string &valor) {
        if (!valor.empty())
            texto += (texto.empty() ? "" : "; ") + nome + (nome.empty() ? "" : " ") + valor;
    };
    const auto mensagem = [](const TNFSeEventoCollectionItem &item) {
        return item.Codigo + ": " + item.Descricao + (item.Correcao.empty() ? "" : " / " + item.Correcao);
    };
    for (const TNFSeEventoCollectionItem &erro : r.Erros)
        incluir("erro", mensagem(erro));
    EXPECT_EQ(r.Sucesso, r.Erros.Count() == 0);
    for (const TNFSeEventoCollectionItem &alerta : r.Alertas)
        if (!alerta.Codigo.empty())
            incluir("alerta", mensagem(alerta));
    for (const TNFSeResumoCollectionItem &resumo : r.Resumos)
        incluir("nota", resumo.NumeroNota + (resumo.NumeroRps.empty() ? "" : " do RPS " + resumo.NumeroRps) +
                            (resumo.CodigoVerificacao.empty() ? "" : " código " + resumo.CodigoVerificacao));
    if (r.Resumos.Count() == 0)
        incluir("nota", r.NumeroNota);
    incluir("protocolo", r.Protocolo);
    incluir("situação", r.Situacao);
    const auto *cancela = dynamic_cast<const TNFSeCancelaNFSeResponse *>(&r);
    incluir("", r.SucessoCanc || (cancela && !cancela->RetCancelamento.DataHora.Vazia()) ? "cancelada" : "");
    return texto;
}

// ---------------------------------------------------------------- requests and answers

std::size_t Ocorrencias(const std::string &texto, const std::string &parte)
{
    std::size_t quantas = 0;
    for (std::size_t i = texto.find(parte); i != std::string::npos; i = texto.find(parte, i + 1))
        ++quantas;
    return quantas;
}

// Files stand in for their names, also inside of files. Names count from the folder of the text that holds them.
std::string ComArquivos(const std::filesystem::path &pasta, std::string texto)
{
    for (std::size_t abre = 0; (abre = texto.find('{', abre)) != std::string::npos;) {
        const std::size_t fecha = std::min(texto.find('}', abre), texto.size());
        const std::string nome = texto.substr(abre + 1, fecha - abre - 1);
        const std::filesystem::path arquivo = pasta / nome.substr(nome.find(':') + 1);
        if (!std::filesystem::is_regular_file(arquivo)) {
            ++abre; // of a JSON text
            continue;
        }
        std::string conteudo = ComArquivos(arquivo.parent_path(), std::string(Aparar(LerTudo(arquivo))));
        if (nome.starts_with("texto:"))
            conteudo = EmbutirComoTexto(conteudo);
        else if (nome.starts_with("cdata:"))
            conteudo = EnvolverEmCDATA(conteudo);
        texto.replace(abre, fecha - abre + 1, conteudo);
        abre += conteudo.size();
    }
    return texto;
}

std::string Resposta(const std::string &pasta, const std::string &valor)
{
    const bool arquivo = std::filesystem::is_regular_file(pasta + valor);
    const std::string texto = ComArquivos(pasta, arquivo ? "{" + valor + "}" : valor);
    if (!texto.starts_with("soap:"))
        return texto;
    return "<s:Envelope xmlns:s=\"http://schemas.xmlsoap.org/soap/envelope/\"><s:Body>" + texto.substr(5) +
           "</s:Body></s:Envelope>";
}

// The values of a key that may stand several times.
std::vector<std::string> Valores(const TIni &ini, const std::string &caso, std::string_view chave)
{
    std::vector<std::string> valores;
    for (const auto &[nome, valor] : ini.Chaves(caso))
        if (nome == chave)
            valores.emplace_back(valor);
    return valores;
}

// xmlsec1 has to be told which attributes are identifiers.
void IncluirIds(TXmlNode no, std::vector<std::string> &comando)
{
    const xmlNode *elemento = no.Ponteiro();
    for (const char *atributo : {"Id", "id", "ID"})
        if (no.AttributeList().Find(atributo)) {
            comando.push_back("--id-attr:" + std::string(atributo));
            const std::string ns = elemento->ns ? reinterpret_cast<const char *>(elemento->ns->href) : "";
            comando.push_back((ns.empty() ? "" : ns + ":") + std::string(no.LocalName()));
        }
    for (const TXmlNode filho : no.NodeList())
        IncluirIds(filho, comando);
}

// ---------------------------------------------------------------- test

class TProvedores : public testing::TestWithParam<std::string> {
protected:
    static void SetUpTestSuite()
    {
        TNFSeXProviderManager::Registrar(Provedores());
        Pasta = std::make_unique<TPastaTemporaria>();
        Certificado =
            std::make_unique<TCertificadoTeste>(TDadosCertificado{.Nome = "EMPRESA TESTE", .Autoridade = true});
        Servidor = IniciarServidor(*Pasta);
        Pasta->Gravar("pfx/1A2B3C4D.pfx", Certificado->PFX(""));
        Pasta->Gravar("ac.pem", Certificado->Certificado());
    }
    static void TearDownTestSuite()
    {
        Servidor.reset();
        Certificado.reset();
        Pasta.reset();
    }

    void Configurar(TNFSeX &componente, const std::string &sistema, const TIni &ini, const std::string &caso)
    {
        TConfiguracoesNFSe &c = componente.Configuracoes;
        c.WebServices.Ambiente = ini.LerTexto(caso, "Ambiente") == "producao" ? taProducao : taHomologacao;
        c.Certificados.PastaCertificados = Pasta->Caminho() + "/pfx";
        c.Certificados.NumeroSerie = "1a2b3c4d";
        c.WebServices.QuebradeLinha = "|";
        c.Arquivos.PathSalvar = Pasta->Caminho() + "/notas";
        c.Arquivos.PathSchemas = Pasta->Caminho() + "/schemas";
        TEmitenteConfNFSe &e = c.Geral.Emitente;
        e.CNPJ = "12.345.678/0001-95";
        e.InscMun = "456789";
        e.RazSocial = "Construções Ávila & Filhos";
        e.WSUser = ini.LerTexto("Emitente", "WSUser");
        e.WSSenha = ini.LerTexto("Emitente", "WSSenha");
        e.WSFraseSecr = ini.LerTexto("Emitente", "WSFraseSecr");
        e.WSChaveAcesso = ini.LerTexto("Emitente", "WSChaveAcesso");
        e.WSChaveAutoriz = ini.LerTexto("Emitente", "WSChaveAutoriz");

        std::string cidade = "[3550308]\nNome=São Paulo\nUF=SP\nProvedor=" + sistema;
        for (const auto &[nome, valor] : ini.Chaves("Cidade"))
            cidade.append("\n").append(nome).append("=").append(valor);
        const std::string endereco =
            "Recepcionar=http://127.0.0.1:" + std::to_string(Servidor->Porta()) + "/resposta\n";
        c.WebServices.Params = cidade + "\nHom" + endereco + "Pro" + endereco + "[3509502]\nNome=Campinas\nUF=SP\n";
        c.Geral.SetCodigoMunicipio(3550308);
    }

    static void Preencher(TNFSe &n)
    {
        n.IdentificacaoRps.Numero = "12";
        n.IdentificacaoRps.Serie = "1";
        n.DataEmissao = n.DataEmissaoRps = TDataHora::De(2026, 11, 5, 14, 30, 0);
        n.Competencia = TDataHora::De(2026, 11, 1);
        n.NaturezaOperacao = no1;
        n.OptanteSimplesNacional = snNao;
        TDadosPrestador &p = n.Prestador;
        p.IdentificacaoPrestador.CpfCnpj = "12345678000195";
        p.IdentificacaoPrestador.InscricaoMunicipal = "456789";
        p.RazaoSocial = "Construções Ávila & Filhos";
        p.Endereco.CodigoMunicipio = "3550308";
        p.Endereco.UF = "SP";

        TDadosTomador &t = n.Tomador;
        t.IdentificacaoTomador.CpfCnpj = "11222333000181";
        t.RazaoSocial = "Moinho Serra Azul & Cia";
        t.Endereco.Endereco = "Rua do Moinho";
        t.Endereco.Numero = "7";
        t.Endereco.Bairro = "Centro";
        t.Endereco.CodigoMunicipio = "3509502";
        t.Endereco.xMunicipio = "Campinas";
        t.Endereco.UF = "SP";
        t.Endereco.CEP = "13010-002";
        t.Endereco.CodigoPais = 1058;
        t.Contato.Telefone = "(19) 3333-4444";
        t.Contato.Email = "contato@serraazul.example";

        TDadosServico &s = n.Servico;
        s.ItemListaServico = "07.02";
        s.CodigoCnae = "4120-4/00";
        s.CodigoTributacaoMunicipio = "70201";
        s.Discriminacao = "Reforma do moinho|Primeira etapa: telhado";
        s.CodigoMunicipio = "3550308";
        s.MunicipioIncidencia = 3550308;
        s.ExigibilidadeISS = exiExigivel;
        TValores &v = s.Valores;
        v.ValorServicos = v.BaseCalculo = v.ValorLiquidoNfse = 1500.5;
        v.ValorIss = 75.03;
        v.Aliquota = 5;
        v.IssRetido = stNormal;
    }

    static void PreencherReforma(TIBSCBSDPS &d, bool exterior)
    {
        d.cIndOp = "030101";
        d.valores.trib.gIBSCBS.CST = cst000;
        d.valores.trib.gIBSCBS.cClassTrib = "000001";
        d.valores.IbsMunicipal = 0.1;
        d.valores.ValorIbsMunicipal = 1.5;
        d.dest.xNome = "Moinho Velho";
        d.dest.ender.xLgr = d.imovel.ender.xLgr = "Rua da Serra";
        d.dest.ender.nro = d.imovel.ender.nro = "9";
        d.dest.ender.xBairro = d.imovel.ender.xBairro = "Centro";
        d.imovel.cCIB = "A1B2C3D4";
        if (exterior) {
            d.dest.ender.endExt = d.imovel.ender.endExt = {2496, "10001", "New York", "NY"};
            return;
        }
        d.dest.CNPJCPF = "11222333000181";
        d.dest.ender.endNac.cMun = 3509502;
        d.dest.ender.endNac.CEP = d.imovel.ender.CEP = "13010002";
    }

    // elemento: "InfRps", or "InfRps@Rps" for the signature as it stands in the text of "Rps".
    void ConferirAssinatura(const std::string &mensagem, const std::string &elemento) const
    {
        const std::size_t arroba = elemento.find('@');
        const std::string nome = elemento.substr(0, arroba);
        const std::string texto =
            arroba == std::string::npos
                ? mensagem
                : ConteudoDoElemento(ApagarDeclaracaoXml(mensagem), elemento.substr(arroba + 1), true, true);
        TXmlDocument documento;
        documento.LoadFromXml(texto);

        std::string uri;
        if (nome != "*") {
            const std::string abertura = ConteudoDoElemento(texto, nome, true, true);
            for (const char *atributo : {"Id", "id", "ID"})
                if (uri.empty())
                    uri = ObterIdElemento(abertura.substr(0, abertura.find('>') + 1), "", atributo);
            ASSERT_FALSE(uri.empty()) << nome << "\n" << texto;
            uri = "#" + uri;
        }
        std::vector<std::string> comando{"xmlsec1", "--verify", "--trusted-pem", Pasta->Caminho() + "/ac.pem"};
        IncluirIds(documento.Root(), comando);
        comando.insert(comando.end(), {"--node-xpath", "//*[local-name()='Signature'][.//*[@URI='" + uri + "']]"});
        comando.push_back(Pasta->Gravar("assinado.xml", texto));
        EXPECT_THAT(Rodar(comando).Texto, HasSubstr("OK")) << elemento << "\n" << texto;
    }

    // A document read from a file must go out again as it came.
    static void ConferirReleitura(TNFSeXProvider &provedor, const std::string &rps,
                                  const std::vector<std::string> &naoRelidos)
    {
        const auto comparavel = [&](const std::string &xml) {
            std::string texto = RemoverElemento(ApagarDeclaracaoXml(xml), "Signature");
            for (const std::string &nome : naoRelidos)
                texto = RemoverElemento(texto, nome);
            return texto;
        };
        TNFSe lida;
        TtpXML tipo{};
        std::string texto, reescrita;
        std::vector<std::string> alertas;
        provedor.LerXML(rps, lida, tipo, texto);
        provedor.GerarXml(lida, reescrita, alertas);
        EXPECT_EQ(comparavel(reescrita), comparavel(rps));
    }

    void ConferirCampo(const std::string &mensagem, const std::string &campo) const
    {
        const std::size_t doisPontos = campo.find(": ");
        const std::string assinatura = ConteudoDoElemento(mensagem, campo.substr(0, doisPontos));
        const std::string chave = Pasta->Caminho() + "/publica.pem";
        Rodar({"openssl", "x509", "-in", Pasta->Caminho() + "/ac.pem", "-pubkey", "-noout", "-out", chave});
        const TSaidaPrograma saida = Rodar({"openssl", "dgst", "-sha1", "-verify", chave, "-signature",
                                            Pasta->Gravar("assinatura", DecodificarBase64(assinatura)),
                                            Pasta->Gravar("campo", campo.substr(doisPontos + 2))});
        EXPECT_THAT(saida.Texto, HasSubstr("Verified OK")) << campo << "\n" << mensagem;
    }

    // Valid but for elements that the schema, years old, does not know yet.
    void ConferirSchema(const TNFSeX &componente, std::string mensagem, const std::string &schema,
                        const std::vector<std::string> &maisNovos) const
    {
        const std::string pasta = PASTA_REFERENCIA "/schemas/municipais/", arquivo = pasta + schema;
        if (!std::filesystem::exists(pasta)) {
            SemSchemas = true;
            return;
        }
        for (const std::string &nome : maisNovos)
            for (std::string antes; antes != mensagem;) {
                antes = mensagem;
                mensagem = RemoverElemento(mensagem, nome);
            }
        std::string erros;
        EXPECT_TRUE(componente.SSL.Validar(mensagem, arquivo, erros)) << schema << ": " << erros << "\n" << mensagem;
    }

    void Conferir(const std::string &pasta, const TIni &ini, const std::string &caso)
    {
        TNFSeX componente;
        const std::string sistema = std::filesystem::path(pasta).parent_path().filename().string();
        Configurar(componente, sistema, ini, caso);
        ASSERT_NE(componente.Provider(), nullptr) << "no provider for this system and version";
        Preencher(componente.NotasFiscais.New().NFSe);
        if (const std::string arquivo = ini.LerTexto(caso, "Nota"); !arquivo.empty()) {
            TIni nota(componente.Provider()->GerarIni(componente.NotasFiscais.Items(0).NFSe));
            const TIni mudancas(LerTudo(pasta + arquivo));
            for (const std::string &secao : mudancas.Secoes())
                for (const auto &[chave, valor] : mudancas.Chaves(secao))
                    nota.GravarTexto(secao, chave, valor);
            componente.NotasFiscais.Clear();
            componente.Provider()->LerIni(nota.Texto(), componente.NotasFiscais.New().NFSe);
        }

        if (const std::string reforma = ini.LerTexto(caso, "Reforma"); !reforma.empty())
            PreencherReforma(componente.NotasFiscais.Items(0).NFSe.IBSCBS, reforma == "exterior");

        const std::string nome = caso.substr(0, caso.find(':'));
        const auto operacao =
            std::find_if(std::begin(Operacoes), std::end(Operacoes), [&](const auto &o) { return o.Nome == nome; });
        ASSERT_NE(operacao, std::end(Operacoes)) << "unknown operation";
        const bool envia = ini.ChaveExiste(caso, "Resposta");
        const std::string pedido = Pasta->Caminho() + "/resposta.json";
        std::filesystem::remove(pedido);
        Pasta->Gravar("resposta", Resposta(pasta, ini.LerTexto(caso, "Resposta")));
        std::string entendido;
        const TNFSeWebserviceResponse *r = nullptr;
        try {
            r = &operacao->Executar(componente);
            entendido = Entendido(*r);
        } catch (const std::exception &e) {
            entendido = "exceção " + std::string(e.what());
        }
        EXPECT_EQ(entendido, ini.LerTexto(caso, "Entendido"));
        if (const std::vector<std::string> lidas = Valores(ini, caso, "Nota.Lida"); !lidas.empty()) {
            const TIni lida(componente.ProvedorSelecionado().GerarIni(componente.NotasFiscais.Items(0).NFSe));
            for (const std::string &campo : lidas) {
                const std::size_t ponto = campo.find('.'), igual = campo.find('=');
                EXPECT_EQ(lida.LerTexto(campo.substr(0, ponto), campo.substr(ponto + 1, igual - ponto - 1)),
                          campo.substr(igual + 1))
                    << campo;
            }
        }
        ASSERT_EQ(std::filesystem::exists(pedido), envia) << (r ? r->ArquivoEnvio : "");
        if (!envia)
            return;

        const TJsonValor json = TJsonValor::Ler(LerTudo(pedido));
        const std::string linha = json["metodo"].Texto() + " " + json["caminho"].Texto().substr(9);
        for (const std::string &valor : Valores(ini, caso, "Linha"))
            EXPECT_EQ(linha, valor);
        for (const std::string &valor : Valores(ini, caso, "Cabecalho")) {
            const std::size_t doisPontos = valor.find(':');
            const std::string cabecalho = valor.substr(0, doisPontos);
            EXPECT_TRUE(json["cabecalhos"].Tem(cabecalho)) << cabecalho;
            EXPECT_EQ(json["cabecalhos"][cabecalho].Texto(), Aparar(valor.substr(doisPontos + 1)));
        }
        const std::string corpo = RestaurarEscapes(RetirarCDATA(DecodificarBase64(json["corpo"].Texto())));
        std::size_t desde = 0;
        for (const std::string &parte : Valores(ini, caso, "Pedido")) {
            const std::size_t onde = corpo.find(parte, desde);
            EXPECT_NE(onde, std::string::npos) << parte << "\n" << corpo;
            desde = onde == std::string::npos ? desde : onde + parte.size();
        }
        for (const std::string &parte : Valores(ini, caso, "Sem"))
            EXPECT_THAT(corpo, Not(HasSubstr(parte)));
        if (nome.starts_with("Emitir"))
            ConferirReleitura(*componente.Provider(), componente.NotasFiscais.Items(0).XmlRps,
                              Valores(ini, caso, "NaoRelido"));
        const std::vector<std::string> assinados = Valores(ini, caso, "Assinado");
        EXPECT_EQ(Ocorrencias(corpo, "<SignatureValue"), assinados.size()) << corpo;
        for (const std::string &elemento : assinados)
            ConferirAssinatura(r->ArquivoEnvio, elemento);
        for (const std::string &campo : Valores(ini, caso, "Campo"))
            ConferirCampo(r->ArquivoEnvio, campo);
        for (const std::string &schema : Valores(ini, caso, "Schema"))
            ConferirSchema(componente, r->ArquivoEnvio, schema, Valores(ini, caso, "MaisNovo"));
    }

    static inline std::unique_ptr<TPastaTemporaria> Pasta;
    static inline std::unique_ptr<TCertificadoTeste> Certificado;
    static inline std::unique_ptr<TServidor> Servidor;
    mutable bool SemSchemas = false;
};

TEST_P(TProvedores, FalaComOServico)
{
    const std::filesystem::path arquivo = PastaDosCasos + GetParam();
    const TIni ini(LerTudo(arquivo.string()));
    for (const std::string &caso : ini.Secoes()) {
        if (caso == "Cidade" || caso == "Emitente")
            continue;
        SCOPED_TRACE(GetParam() + " [" + caso + "]");
        Conferir(arquivo.parent_path().string() + "/", ini, caso);
    }
    if (SemSchemas && !HasFailure())
        GTEST_SKIP() << "published schemas not found in " PASTA_REFERENCIA "; everything else holds";
}

// A city may give some addresses only: a missing main one must not hide them.
TEST(TabelaDeCidades, SaoPauloSoTemLoteDeTesteForaDaProducao)
{
    TNFSeXProviderManager::Registrar(Provedores());
    TNFSeX componente;
    componente.Configuracoes.Geral.SetCodigoMunicipio(3550308);
    componente.Configuracoes.WebServices.Ambiente = taHomologacao;
    EXPECT_FALSE(componente.ProvedorSelecionado().GetWebServiceURL(tmTeste).empty());
    EXPECT_TRUE(componente.ProvedorSelecionado().GetWebServiceURL(tmRecepcionar).empty());
}

std::vector<std::string> ArquivosDeCasos()
{
    std::vector<std::string> arquivos;
    for (const auto &item : std::filesystem::recursive_directory_iterator(PastaDosCasos))
        if (item.path().extension() == ".casos")
            arquivos.push_back(std::filesystem::relative(item.path(), PastaDosCasos).string());
    std::sort(arquivos.begin(), arquivos.end());
    return arquivos;
}

INSTANTIATE_TEST_SUITE_P(Sistemas, TProvedores, testing::ValuesIn(ArquivosDeCasos()), [](const auto &caso) {
    std::string nome = std::filesystem::path(caso.param).replace_extension().string();
    for (char &c : nome)
        if (!std::isalnum(static_cast<unsigned char>(c)))
            c = '_';
    return nome;
});

} // namespace
