#include "tests/apoio/provedores/Conferencia.h"

#include "dfe/DFeArquivos.h"
#include "dfe/DFeIni.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeXWebserviceBase.h"
#include "tests/apoio/provedores/Assinaturas.h"
#include "tests/apoio/provedores/CamposDaNota.h"
#include "tests/apoio/provedores/Chegada.h"
#include "tests/apoio/provedores/Ensaio.h"
#include "tests/apoio/provedores/NotaEmIni.h"
#include "tests/apoio/provedores/Operacoes.h"
#include "tests/apoio/provedores/Respostas.h"
#include "tests/apoio/provedores/Resultado.h"

#include <algorithm>
#include <map>

namespace {

constexpr auto Nenhum = std::string::npos;

// Some systems publish their schema without that of XML Signature, which it imports.
std::string_view LerSchemaPublicado(std::string_view caminho)
{
    static std::map<std::string, std::string> lidos;
    std::string arquivo(caminho);
    if (!ArquivoExiste(arquivo) && arquivo.ends_with("/xmldsig-core-schema20020212.xsd"))
        arquivo = PASTA_DOS_SCHEMAS "/../abrasf/1.00/xmldsig-core-schema20020212.xsd";
    if (!lidos.contains(arquivo) && ArquivoExiste(arquivo))
        lidos[arquivo] = LerArquivo(arquivo);
    return lidos[arquivo];
}

// A published schema that cannot judge the messages as it stands is copied, with its folder, and the copy is changed.
std::string SchemaEmendado(const TCaso &caso, const std::filesystem::path &schema)
{
    if (!caso.Tem("Emenda"))
        return schema.string();
    const TCaso::TChave chave = ChaveOu(caso, "Emenda");
    const std::string emenda = Expandir(caso, chave), seta = " => ";
    const std::size_t meio = emenda.find(seta);
    const std::string pasta = "emendados/" + std::to_string(std::hash<std::string>()(schema.string() + emenda)) + "/";
    for (const auto &item : std::filesystem::directory_iterator(schema.parent_path())) {
        const std::string nome = item.path().filename().string(), texto = LerArquivo(item.path().string());
        Bancada().Pasta.Gravar(pasta + nome, nome.starts_with("xmldsig") ? texto
                                                                         : Trocar(texto, emenda.substr(0, meio),
                                                                                  emenda.substr(meio + seta.size())));
    }
    return Bancada().Pasta.Caminho() + "/" + pasta + schema.filename().string();
}

// A flaw of an answer and what shows that it was mended. The reader forgives most of them in a small example, so that
// only the client's own step can tell.
const struct TDefeito {
    std::string Reparo, Resposta, Ausente;
} Defeitos[] = {
    {"ConverterEntidadesXml", "<r>&lt;b&gt;1&lt;/b&gt;</r>", "&lt;b"},
    {"RestaurarEscapes", "<r>&lt;b&gt;1&lt;/b&gt;</r>", "&lt;b"},
    {"RetirarPrefixos", "<r><ns2:b>1</ns2:b></r>", "ns2:b"},
    {"ApagarDeclaracaoXml", "<r><?xml version=\"1.0\"?><b>1</b></r>", "<?xml"},
    {"RetirarDeclaracoesXml", "<r><?xml version=\"1.0\"?><b>1</b><?xml version=\"1.0\"?></r>", "<?xml"},
    {"LimparQuebrasDeLinha", "<r>\r\n<b>1</b>\r\n</r>", "\n<b"},
    {"RetirarEspacosEntreTags", "<r>  <b>1</b></r>", " <b"},
    {"RetirarCDATA", "<r><![CDATA[<b>1</b>]]></r>", "CDATA"},
    {"EscaparEComercial", "<r><b>1 & 2</b></r>", "& 2"},
    {"RemoverAcentos", "<r><b>não</b></r>", "ã"},
};

struct TClienteAberto : TNFSeXWebservice {
    static constexpr auto Tratar = &TClienteAberto::TratarXmlRetornado;
};

class TConferencia {
public:
    explicit TConferencia(const TCaso &caso) : FCaso(caso), FEnsaio(caso) {}

    void Executar()
    {
        const std::vector<TRespostaDeTeste> respostas = RespostasDoCaso(FCaso);
        std::string entendido;
        try {
            FResposta = &FEnsaio.Executar(respostas);
            entendido = Entendido(*FResposta);
        } catch (const std::exception &e) {
            entendido = "exceção " + std::string(e.what());
        }
        Igual(ChaveOu(FCaso, "Entendido"), entendido);

        FPedidos = FEnsaio.Pedidos();
        if (FPedidos.size() != respostas.size()) {
            std::string linhas;
            for (const TPedidoRecebido &pedido : FPedidos)
                linhas += "\n  " + pedido.Metodo + " " + pedido.Caminho + " " + pedido.Texto().substr(0, 300);
            return Falhar(FCaso, ChaveOu(FCaso, "Resposta"),
                          std::to_string(respostas.size()) + " answers, but " + std::to_string(FPedidos.size()) +
                              " requests" + linhas);
        }
        for (const TCaso &passo : FCaso.Primeiro)
            ConferirPedidos(passo);
        const std::vector<TChegada> proprios = ConferirPedidos(FCaso);
        for (const TCaso &passo : FCaso.Depois)
            ConferirPedidos(passo);

        ConferirNotas();
        ConferirDados();
        if (FResposta)
            ConferirLidos();
        if (!FResposta || proprios.empty() || FPedidos.back().Metodo == "CONNECT")
            return;
        ConferirMensagem(proprios);
        ConferirRetorno();
        ConferirReparos();
        ConferirReleitura();
    }

private:
    TNFSeXProvider &Provedor() { return FEnsaio.Componente.ProvedorSelecionado(); }

    void Igual(const TCaso::TChave &chave, const std::string &texto) const
    {
        FalharSe(FCaso, chave, Comparar(Expandir(FCaso, chave, FCapturas), texto));
    }

    // ------------------------------------------------------------ what went out

    // The next requests, one for each answer of that case or step.
    std::vector<TChegada> ConferirPedidos(const TCaso &caso)
    {
        std::vector<TChegada> chegadas;
        std::vector<std::string> mensagens;
        std::string texto, bytes;
        for (std::size_t vez = 0; vez < caso.Todas("Resposta").size(); ++vez) {
            const TChegada &chegada = chegadas.emplace_back(Desembrulhar(caso, FPedidos.at(FConferidos++), vez));
            mensagens.push_back(chegada.Mensagem);
            texto += chegada.Texto + "\n";
            bytes += chegada.Bytes;
        }
        if (chegadas.empty() || FPedidos[FConferidos - 1].Metodo == "CONNECT")
            return chegadas;

        ConferirPartes(caso, texto, bytes);
        std::map<std::string, std::vector<std::string>> outros{
            {"XmlRps", {}}, {"ArquivoEnvio", {FResposta ? FResposta->ArquivoEnvio : ""}}};
        for (const TCaso::TChave &chave : caso.Todas("Original"))
            outros["Original"].push_back(Expandir(caso, chave, FCapturas));
        for (const TNotaFiscal &nota : FEnsaio.Componente.NotasFiscais)
            outros["XmlRps"].push_back(nota.XmlRps);
        ConferirAssinaturas(caso, mensagens, outros);
        ConferirCamposAssinados(caso, texto, FCapturas);
        for (const std::string &mensagem : mensagens)
            ConferirSchema(caso, mensagem);
        return chegadas;
    }

    void ConferirPartes(const TCaso &caso, const std::string &texto, const std::string &bytes)
    {
        const auto procurar = [&](const TCaso::TChave &chave, const std::string &onde, std::size_t &desde) {
            return Procurar(Expandir(caso, chave, FCapturas), onde, desde, &FCapturas);
        };
        std::size_t desde = 0;
        for (const TCaso::TChave &chave : caso.Todas("Capturar"))
            FalharSe(caso, chave, procurar(chave, texto, desde = 0));
        for (const TCaso::TChave &chave : caso.Todas("Pedido"))
            if (chave.Valor.empty())
                desde = 0;
            else
                FalharSe(caso, chave, procurar(chave, texto, desde));
        for (const TCaso::TChave &chave : caso.Todas("Bruto"))
            FalharSe(caso, chave, procurar(chave, bytes, desde = 0));
        // Key and signature differ from run to run, and may spell any short word.
        const std::string legivel = SemElementos(texto, {"X509Certificate", "SignatureValue", "DigestValue"});
        for (const TCaso::TChave &chave : caso.Todas("Sem"))
            if (!procurar(chave, legivel, desde = 0))
                Falhar(caso, chave, "it is there: " + legivel.substr(desde - std::min<std::size_t>(desde, 100), 200));
    }

    // Valid but for elements that the schema, years old, does not know yet.
    void ConferirSchema(const TCaso &caso, const std::string &mensagem)
    {
        if (!caso.Tem("Schema") || !HaSchemasPublicados())
            return;
        const TCaso::TChave chave = ChaveOu(caso, "Schema");
        const std::string valor = Expandir(caso, chave), schema = Trocar(valor, "@ArquivoEnvio", "");
        const bool comoFeita = schema != valor && FResposta;
        const std::string xml = SemElementos(comoFeita ? FResposta->ArquivoEnvio : mensagem, caso.Valores("MaisNovo"));
        if (std::string erros; !FEnsaio.Componente.SSL.Validar(
                xml, SchemaEmendado(caso, PASTA_DOS_SCHEMAS "/" + schema), erros, nullptr, LerSchemaPublicado))
            Falhar(caso, chave, erros + "\n" + SemElementos(xml, {"Signature"}));
    }

    // The message that the provider made is the one that the service reads.
    void ConferirMensagem(const std::vector<TChegada> &chegadas) const
    {
        if (FCaso.Valor("Reescrita") == "sim" || chegadas.back().Bytes.empty())
            return;
        const auto comparavel = [](const std::string &texto) {
            return Trocar(Trocar(RetirarDeclaracoesXml(texto), "\r", ""), "\n", "");
        };
        std::string texto;
        for (const TChegada &chegada : chegadas)
            texto += comparavel(chegada.Texto);
        std::size_t desde = 0;
        if (const TDiferenca diferenca = Procurar(comparavel(FResposta->ArquivoEnvio), texto, desde))
            Falhar(FCaso, ChaveOu(FCaso, "Reescrita"), "the message did not arrive as it was made" + *diferenca);
    }

    // A document read from a file must go out again as it came.
    void ConferirReleitura()
    {
        if (!FCaso.Operacao.starts_with("Emitir") || FCaso.Valor("Releitura") == "nao" ||
            FEnsaio.Componente.NotasFiscais.Count() == 0)
            return;
        const auto comparavel = [&](const std::string &xml) {
            return Aparar(
                SemElementos(SemElementos(ApagarDeclaracaoXml(xml), {"Signature"}), FCaso.Valores("NaoRelido")));
        };
        const std::string rps = FEnsaio.Componente.NotasFiscais.Items(0).XmlRps;
        TNFSe lida;
        TtpXML tipo{};
        std::string texto, reescrita;
        std::vector<std::string> alertas;
        Provedor().LerXML(rps, lida, tipo, texto);
        lida = Provedor().NotaCompleta(lida); // as each that is sent
        Provedor().GerarXml(lida, reescrita, alertas);
        FalharSe(FCaso, ChaveOu(FCaso, "Releitura"), Comparar(comparavel(rps), comparavel(reescrita)));
    }

    // ------------------------------------------------------------ what came back

    // With the right reply tags the client hands over the document, and nothing of what was around it.
    void ConferirRetorno() const
    {
        const TCaso::TChave chave = ChaveOu(FCaso, "Retorno", NomeDaRaiz(DocumentoEnvelopado(FCaso)));
        if (!chave.Valor.empty() && chave.Valor != "-" && !FResposta->ArquivoRetorno.empty())
            Igual(chave, NomeDaRaiz(FResposta->ArquivoRetorno));
    }

    void ConferirReparos()
    {
        const TCaso::TChave chave = ChaveOu(FCaso, "Reparos");
        for (const std::string &nome : Dividir(chave.Valor, ',')) {
            const auto defeito = std::ranges::find(Defeitos, Aparar(nome), &TDefeito::Reparo);
            if (defeito == std::end(Defeitos))
                return Falhar(FCaso, chave, "no flaw is known for " + nome + ": show it in an answer");
            const auto cliente = Provedor().CriarClienteWeb(OperacaoChamada(FCaso.Operacao).Metodo);
            if (((*cliente).*TClienteAberto::Tratar)(defeito->Resposta).find(defeito->Ausente) != Nenhum)
                Falhar(FCaso, chave, defeito->Reparo + " is missing: " + defeito->Resposta + " is not mended");
        }
    }

    void ConferirLidos()
    {
        const std::map<std::string, std::string> campos = CamposLidos(FEnsaio.Componente, *FResposta);
        for (const TCaso::TChave &campo : FCaso.Campos("Lido"))
            if (campos.contains(campo.Nome))
                Igual(campo, campos.at(campo.Nome));
            else
                Falhar(FCaso, campo, "the response has no such field");
    }

    void ConferirNotas()
    {
        for (TCaso::TChave campo : FCaso.Campos("Nota.Lida")) {
            const TIni ini(IniGeral(FEnsaio.Componente.NotasFiscais.Items(TirarNumeroDaNota(campo.Nome) - 1).NFSe));
            const std::size_t ponto = campo.Nome.find('.');
            Igual(campo, ini.LerTexto(campo.Nome.substr(0, ponto), campo.Nome.substr(ponto + 1)));
        }
    }

    void ConferirDados()
    {
        for (TCaso::TChave chave : FCaso.Campos("Dado.Lido")) {
            const TCampos campos =
                CamposDaNota(FEnsaio.Componente.NotasFiscais.Items(TirarNumeroDaNota(chave.Nome) - 1).NFSe);
            if (const auto campo = std::ranges::find(campos, chave.Nome, &TCampo::Caminho); campo != campos.end())
                Igual(chave, SemAspas(campo->Valor));
            else
                Falhar(FCaso, chave, "the invoice has no such field");
        }
    }

    const TCaso &FCaso;
    TEnsaio FEnsaio;
    const TNFSeWebserviceResponse *FResposta = nullptr; // none after an exception
    std::vector<TPedidoRecebido> FPedidos;
    std::size_t FConferidos = 0;
    TVariaveis FCapturas;
};

} // namespace

void Conferir(const TCaso &caso)
{
    try {
        TConferencia(caso).Executar();
    } catch (const std::exception &e) {
        Falhar(caso, {"exception", ""}, e.what());
    }
}

bool HaSchemasPublicados() { return std::filesystem::exists(PASTA_DOS_SCHEMAS); }
