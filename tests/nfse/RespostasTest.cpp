// The project's own answers said in another way are understood alike, for every row of the provider table, with nothing
// to write per provider: with a remark beside the result, and with their documents embedded in another form.
// One system: RespostasTest --gtest_filter='*/Betha*'

#include "tests/apoio/provedores/Respostas.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeXProviderBase.h"
#include "nfse/model/NFSeXProvedores.h"
#include "nfse/providers/Provedores.h"
#include "tests/apoio/provedores/Ensaio.h"
#include "tests/apoio/provedores/Linhas.h"
#include "tests/apoio/provedores/Resultado.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <set>

namespace {

const std::string Aviso = "O e-mail do tomador não foi enviado", Negativa = "Usuário sem permissão";

// ---------------------------------------------------------------- what is understood

struct TEntendimento {
    bool Sucesso = false;
    bool TemNota = false;                       // the answer tells of an invoice, or holds it
    bool Cancelada = false, Registrada = false; // with a date
    std::string Resumo, Alertas;
    std::map<std::string, std::string> Campos;
};

// The answer to the operation itself, among those of a case.
std::size_t Propria(const TCaso &caso)
{
    std::size_t anteriores = 0;
    for (const TCaso &passo : caso.Primeiro)
        anteriores += passo.Todas("Resposta").size();
    return anteriores + caso.Todas("Resposta").size() - 1;
}

TEntendimento Entender(const TCaso &caso, const std::string &propria)
{
    std::vector<TRespostaDeTeste> respostas = RespostasDoCaso(caso);
    respostas[Propria(caso)].Corpo = propria;
    TEnsaio ensaio(caso);
    TEntendimento e;
    try {
        const TNFSeWebserviceResponse &r = ensaio.Executar(std::move(respostas));
        e.Sucesso = r.Sucesso;
        e.Resumo = Entendido(r);
        for (const TNFSeEventoCollectionItem &alerta : r.Alertas)
            e.Alertas += alerta.Codigo + " " + alerta.Descricao + " " + alerta.Correcao + "\n";
        e.Campos = CamposLidos(ensaio.Componente, r);
        e.TemNota = NumeroInformado(r.NumeroNota) || !e.Campos["ChaveNotaNacional"].empty() ||
                    std::ranges::any_of(ensaio.Componente.NotasFiscais,
                                        [](const TNotaFiscal &nota) { return nota.TemXmlNfse(); });
        e.Cancelada = !e.Campos["RetCancelamento.DataHora"].empty() || !r.DataCanc.Vazia();
        e.Registrada = !r.idEvento.empty() && !r.Data.Vazia();
    } catch (const std::exception &excecao) {
        e.Resumo = excecao.what();
    }
    for (const char *texto : {"ArquivoRetorno", "HtmlRetorno", "Lote"})
        e.Campos.erase(texto);
    return e;
}

std::string Diferencas(const TEntendimento &a, const TEntendimento &b)
{
    std::string texto;
    for (const auto &[nome, valor] : a.Campos)
        if (const auto outro = b.Campos.find(nome); outro == b.Campos.end() || outro->second != valor)
            texto += nome + ": " + valor + " => " + (outro == b.Campos.end() ? "-" : outro->second) + "\n";
    return texto;
}

// ---------------------------------------------------------------- answers with the messages of a refusal

bool EhFrase(const std::string &texto)
{
    return std::ranges::any_of(texto, [](char c) { return c >= 'a' && c <= 'z'; }) && texto != "false" &&
           texto != "true" && !texto.starts_with("http");
}

bool TemFrase(TXmlNode no)
{
    const TXMLNodeList filhos = no.NodeList();
    return filhos.Count() == 0 ? EhFrase(no.Content())
                               : std::ranges::any_of(filhos, [](TXmlNode filho) { return TemFrase(filho); });
}

void Copiar(TXmlNode para, TXmlNode de, const std::string &palavras)
{
    TXmlNode copia = para.AddChild(de.Name());
    for (const TXmlNode filho : de.NodeList())
        Copiar(copia, filho, palavras);
    if (de.NodeList().Count() == 0)
        copia.SetContent(EhFrase(de.Content()) ? palavras : de.Content());
}

// An element that names the operation, around its answer.
bool EhInvolucro(TXmlNode no)
{
    const std::string nome = Minusculas(no.LocalName()), pai(no.Parent().LocalName());
    return pai == "a" || pai == "Body" || nome.ends_with("resposta") || nome.ends_with("response") ||
           nome.ends_with("result");
}

bool Juntar(TXmlNode boa, TXmlNode recusa, const std::string &palavras);

// The same in two texts: an answer as it came, or a document that stands in it as text.
bool Juntar(std::string &boa, const std::string &recusa, const std::string &palavras)
{
    const std::size_t inicio = boa.find('<'), daRecusa = recusa.find('<');
    if (inicio == boa.npos || daRecusa == recusa.npos || !XmlBemFormado(boa) || !XmlBemFormado(recusa))
        return false;
    const auto aberto = [](const std::string &texto, std::size_t desde) {
        TXmlDocument documento;
        documento.LoadFromXml("<a>" + RetirarDeclaracoesXml(texto.substr(desde)) + "</a>");
        return documento;
    };
    const TXmlDocument documento = aberto(boa, inicio), outro = aberto(recusa, daRecusa);
    const bool juntou = Juntar(documento.Root(), outro.Root(), palavras);
    boa = boa.substr(0, inicio) + documento.Root().InnerXml();
    return juntou;
}

// Puts the messages of a refusal into an answer, in these words. Tells whether there was a place for them.
bool Juntar(TXmlNode boa, TXmlNode recusa, const std::string &palavras)
{
    bool juntou = false;
    for (const TXmlNode de : recusa.NodeList()) {
        TXmlNode para = Filho(boa, de.LocalName());
        if (!para && boa.NodeList().Count() > 0 && EhInvolucro(de))
            para = boa.NodeList()[0];
        if (!para && TemFrase(de)) {
            Copiar(boa, de, palavras);
            juntou = true;
        } else if (para && de.NodeList().Count() > 0) {
            juntou |= Juntar(para, de, palavras);
        } else if (std::string documento = Aparar(para.Content()); Juntar(documento, Aparar(de.Content()), palavras)) {
            para.SetContent(documento);
            juntou = true;
        }
    }
    return juntou;
}

bool TemFrase(const TJsonValor &json)
{
    return (json.EhTexto() && EhFrase(json.Texto())) ||
           std::any_of(json.begin(), json.end(), [](const TJsonValor &item) { return TemFrase(item); }) ||
           std::ranges::any_of(json.Membros(), [](const auto &membro) { return TemFrase(membro.second); });
}

TJsonValor Trocado(const TJsonValor &json, const std::string &palavras)
{
    if (json.EhTexto())
        return EhFrase(json.Texto()) ? TJsonValor(palavras) : json;
    TJsonValor copia = json.EhLista() ? TJsonValor::Lista() : json;
    for (const TJsonValor &item : json)
        copia.Adicionar(Trocado(item, palavras));
    for (const auto &[nome, valor] : json.Membros())
        copia.Definir(nome, Trocado(valor, palavras));
    return copia;
}

bool Juntar(TJsonValor &boa, const TJsonValor &recusa, const std::string &palavras)
{
    bool juntou = false;
    TJsonValor lista = TJsonValor::Lista();
    for (TJsonValor item : boa) { // the first of each list
        juntou |= lista.Quantidade() == 0 && Juntar(item, recusa[0], palavras);
        lista.Adicionar(item);
    }
    if (boa.EhLista())
        boa = lista;
    for (const auto &[nome, valor] : recusa.Membros())
        if (TJsonValor para = boa[nome]; para.EhObjeto() || para.Quantidade() > 0) {
            juntou |= Juntar(para, valor, palavras);
            boa.Definir(nome, para);
        } else if (boa.EhObjeto() && TemFrase(valor) && (!boa.Tem(nome) || para.EhLista())) {
            boa.Definir(nome, Trocado(valor, palavras));
            juntou = true;
        }
    return juntou;
}

// Of any answer.
bool JuntarResposta(std::string &boa, const std::string &recusa, const std::string &palavras)
{
    TJsonValor a, b;
    if (!TJsonValor::TentarLer(boa, a))
        return Juntar(boa, recusa, palavras);
    const bool juntou = TJsonValor::TentarLer(recusa, b) && Juntar(a, b, palavras);
    boa = a.Json();
    return juntou;
}

// ---------------------------------------------------------------- documents as text

// Each document that stands in the answer as text is put into CDATA, with a declaration in front.
std::string EmCdata(const std::string &xml)
{
    std::string saida;
    for (std::size_t i = 0, fim = 0; i < xml.size(); i = fim) {
        if (xml[i] == '<') {
            fim = xml.find('>', i) + 1;
            saida += xml.substr(i, fim - i);
            continue;
        }
        fim = std::min(xml.find('<', i), xml.size());
        std::string texto = xml.substr(i, fim - i);
        if (texto.starts_with("&lt;")) {
            TXmlDocument aberto;
            aberto.LoadFromXml("<a>" + texto + "</a>");
            texto = R"(<![CDATA[<?xml version="1.0" encoding="UTF-8"?>)" +
                    ApagarDeclaracaoXml(aberto.Root().Content()) + "]]>";
        }
        saida += texto;
    }
    return saida;
}

// ---------------------------------------------------------------- every row

// What is not asked of some rows.
enum class TPergunta {
    Ressalva, // that an invoice with a remark is issued
    Alerta,   // that the remark is among the alerts
    Campos,   // that all else is the same beside it
    Recusa,   // that a batch is refused in words
};

const struct {
    std::string_view Linhas; // the beginning of their names
    std::set<TPergunta> Perguntas;
    const char *Motivo;
} Excecoes[] = {
    {"Aspec", {TPergunta::Ressalva}, "its message is an object of errors, which counts more than a number"},
    {"Bauhaus", {TPergunta::Ressalva}, "its message is an object of errors, which counts more than a number"},
    {"eGoverneISS", {TPergunta::Recusa}, "a flag accepts or refuses"},
    {"Infisc", {TPergunta::Recusa}, "a status accepts or refuses, and the words explain it"},
    {"ISSBarueri", {TPergunta::Alerta, TPergunta::Recusa}, "a status accepts or refuses, and the words explain it"},
    {"ISSLencois", {TPergunta::Alerta}, "a status accepts or refuses, and the words explain it"},
    {"Siappa", {TPergunta::Alerta}, "a status accepts or refuses, and the words explain it"},
    {"SoftPlan", {TPergunta::Ressalva}, "a refusal repeats the invoice and its number"},
    {"XTRTecnologia", {TPergunta::Alerta}, "the words explain the number"},
    {"ModernizacaoPublica_Nacional", {TPergunta::Alerta}, "a lone text is read only where nothing else has come"},
    {"FISSLex", {TPergunta::Alerta}, "the messages of its queries stand beside the answer, not in it"},
    {"Fiorilli", {TPergunta::Campos}, "beside a message an invoice without its key may be the one that was sent"},
    {"ISSNet_Nacional",
     {TPergunta::Campos},
     "beside a message an invoice without its key may be the one that was sent"},
    {"IPM_100", {TPergunta::Campos}, "beside a message only the numbers are taken"},
    {"SigISSWeb", {TPergunta::Campos}, "beside a message only the numbers are taken"},
};

class TRespostasDaLinha : public testing::TestWithParam<std::size_t> {
protected:
    const TLinhaDeProvedor &Linha = Provedores()[GetParam()];
    const std::string Nome = NomeDaLinha(Linha);
    const std::vector<TCaso> Casos = CasosDaLinha(Linha).value_or(TArquivoDeCasos()).Casos;

    bool Pergunta(TPergunta pergunta) const
    {
        return std::ranges::none_of(Excecoes, [&](const auto &excecao) {
            return Nome.starts_with(excecao.Linhas) && excecao.Perguntas.contains(pergunta);
        });
    }

    static bool Considerada(const TCaso &caso)
    {
        static const std::set<std::string_view> Operacoes{
            "EmitirAssincrono", "EmitirSincrono", "EmitirUnitario", "Lote",       "PorRps",      "PorNumero",
            "PorFaixa",         "PorChave",       "Cancelar",       "Substituir", "EnviarEvento"};
        return Operacoes.contains(caso.Operacao) && caso.Tem("Resposta");
    }

    // The good answer with the messages of the system's plain refusals; nothing where it has no place for them.
    std::string ComMensagem(const TCaso &caso, const std::string &boa, const std::string &palavras) const
    {
        for (const bool mesma : {true, false})
            for (const TCaso &outro : Casos) {
                const bool recusado = outro.Nome.ends_with(": recusado") || outro.Nome.ends_with(": recusada");
                if (!recusado || !outro.Tem("Resposta") || (!mesma && !boa.starts_with('<')) ||
                    (mesma ? outro.Operacao != caso.Operacao : !outro.Operacao.starts_with("Emitir")))
                    continue;
                TCaso recusa = caso; // in the envelope of this operation
                for (const TCaso::TChave &c : outro.Chaves)
                    if (c.Nome.starts_with('{') && !caso.Tem(c.Nome))
                        recusa.Chaves.push_back(c);
                recusa.Chaves.push_back(outro.Todas("Resposta").back());
                recusa.Primeiro.clear();
                recusa.Depois.clear();
                std::string com = boa;
                if (JuntarResposta(com, RespostasDoCaso(recusa).back().Corpo, palavras))
                    return com;
            }
        return {};
    }

    void ConferirRessalva(const TCaso &caso, const std::string &boa, const TEntendimento &normal) const
    {
        // Without a date the answer to a cancellation may only repeat the request: there any message refuses.
        const bool cancela = caso.Operacao == "Cancelar" || caso.Operacao == "Substituir";
        if (caso.Operacao == "EnviarEvento" ? !normal.Registrada : cancela ? !normal.Cancelada : !normal.TemNota)
            return;
        const std::string com = ComMensagem(caso, boa, Aviso);
        if (com.empty() || !Pergunta(TPergunta::Ressalva))
            return;
        const TEntendimento e = Entender(caso, com);
        const std::string diferencas = Diferencas(normal, e);
        EXPECT_TRUE(e.Sucesso) << e.Resumo << "\n" << com;
        if (diferencas.find(Aviso) != diferencas.npos) // it stands in the invoice, where the system reads no messages
            return;
        if (Pergunta(TPergunta::Campos)) {
            EXPECT_EQ(diferencas, "") << com;
        }
        if (Pergunta(TPergunta::Alerta)) {
            EXPECT_TRUE(e.Alertas.find(Aviso) != e.Alertas.npos) << e.Resumo << "\n" << com;
        }
    }

    // Where nothing is issued yet, a refusal in words counts.
    void ConferirRecusa(const TCaso &caso, const std::string &boa, const TEntendimento &normal) const
    {
        if (!caso.Operacao.starts_with("Emitir") || normal.TemNota || !Pergunta(TPergunta::Recusa))
            return;
        if (const std::string com = ComMensagem(caso, boa, Negativa); !com.empty()) {
            const TEntendimento e = Entender(caso, com);
            EXPECT_FALSE(e.Sucesso) << e.Resumo << "\n" << com;
        }
    }
};

TEST_P(TRespostasDaLinha, SaoEntendidasIgualmente)
{
    std::set<std::string> vistas;
    for (const TCaso &caso : Casos) {
        if (!Considerada(caso) || caso.Valor("Entendido").starts_with("erro") || !vistas.insert(caso.Operacao).second)
            continue;
        SCOPED_TRACE(caso.Nome);
        std::string boa = RespostasDoCaso(caso)[Propria(caso)].Corpo;
        JuntarResposta(boa, boa, ""); // adds nothing, but writes it as the others
        const TEntendimento normal = Entender(caso, boa);
        ASSERT_TRUE(normal.Sucesso) << normal.Resumo;
        ConferirRessalva(caso, boa, normal);
        ConferirRecusa(caso, boa, normal);
        if (const std::string outra = boa.starts_with('<') ? EmCdata(boa) : boa; outra != boa) {
            const TEntendimento e = Entender(caso, outra);
            EXPECT_EQ(e.Resumo, normal.Resumo) << outra;
            EXPECT_EQ(Diferencas(normal, e), "") << outra;
        }
    }
    EXPECT_FALSE(vistas.empty());
}

INSTANTIATE_TEST_SUITE_P(Linhas, TRespostasDaLinha, testing::Range<std::size_t>(0, Provedores().size()),
                         [](const auto &caso) { return NomeDaLinha(Provedores()[caso.param]); });

} // namespace
