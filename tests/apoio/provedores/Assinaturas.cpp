#include "tests/apoio/provedores/Assinaturas.h"

#include "dfe/DFeArquivos.h"
#include "dfe/DFeTexto.h"
#include "dfe/XmlDocument.h"
#include "tests/apoio/provedores/Ensaio.h"

#include <libxml/tree.h>

#include <algorithm>
#include <set>

namespace {

struct TAssinatura {
    std::string Texto; // in which it has to hold
    std::string Valor;
    std::size_t Posicao; // among the signatures of that text, from 1
    std::vector<std::string> Ids;
};

// Outer ones first.
std::vector<TXmlNode> Nos(TXmlNode raiz)
{
    std::vector<TXmlNode> nos{raiz};
    for (std::size_t i = 0; i < nos.size(); ++i)
        for (const TXmlNode filho : nos[i].NodeList())
            nos.push_back(filho);
    return nos;
}

// The signatures of a text that refer to an element of that name; "*": to the whole.
std::vector<TAssinatura> AssinaturasDe(const std::string &texto, const std::string &nome)
{
    TXmlDocument documento;
    documento.LoadFromXml(texto);
    const std::vector<TXmlNode> nos = Nos(documento.Root());
    std::set<std::string> referencias, ids;
    if (nome == "*")
        referencias.insert("");
    for (const TXmlNode no : nos)
        for (const std::string atributo : {"Id", "id", "ID"})
            if (const TXmlAttribute id = no.AttributeList().Find(atributo);
                id && (no.Name() == nome || no.LocalName() == nome)) {
                // xmlsec1 has to be told which attributes are identifiers.
                const xmlNs *ns = no.Ponteiro()->ns;
                const std::string uri = ns && ns->href ? reinterpret_cast<const char *>(ns->href) : "";
                ids.insert("--id-attr:" + atributo + " " + (uri.empty() ? "" : uri + ":") +
                           std::string(no.LocalName()));
                referencias.insert("#" + id.Content());
            }

    const std::vector<std::string> valores = ElementosDoTexto(texto, "SignatureValue");
    std::vector<TAssinatura> assinaturas;
    for (const TXmlNode no : nos) {
        const TXmlNode referencia = Filho(Filho(no, "SignedInfo"), "Reference");
        if (!referencia || !referencias.contains(ConteudoAtributo(referencia.AttributeList().Find("URI"))))
            continue;
        const std::string valor = TextoDoFilho(no, "SignatureValue").substr(0, 40);
        const auto posicao =
            std::ranges::find_if(valores, [&](const std::string &v) { return v.find(valor) != std::string::npos; });
        assinaturas.push_back({texto, valor, std::size_t(posicao - valores.begin()) + 1, {ids.begin(), ids.end()}});
    }
    return assinaturas;
}

TDiferenca Verificar(const TAssinatura &assinatura)
{
    const TPastaTemporaria &pasta = Bancada().Pasta;
    std::vector<std::string> comando{"xmlsec1", "--verify", "--trusted-pem", pasta.Caminho() + "/ac.pem"};
    for (const std::string &id : assinatura.Ids)
        comando.insert(comando.end(), {id.substr(0, id.find(' ')), id.substr(id.find(' ') + 1)});
    comando.insert(comando.end(),
                   {"--node-xpath", "(//*[local-name()='Signature'])[" + std::to_string(assinatura.Posicao) + "]",
                    pasta.Gravar("assinado.xml", ParaBytes(assinatura.Texto))});
    const TSaidaPrograma saida = Rodar(comando);
    if (saida.Codigo == 0)
        return {};
    return "the signature does not hold\n" + saida.Texto + SemElementos(assinatura.Texto, {"KeyInfo"});
}

} // namespace

void ConferirAssinaturas(const TCaso &caso, const std::vector<std::string> &mensagens,
                         const std::map<std::string, std::vector<std::string>> &outros)
{
    std::string tudo;
    for (const std::string &mensagem : mensagens)
        tudo += mensagem;
    const std::vector<TCaso::TChave> chaves = caso.Todas("Assinado");
    if (const std::size_t chegaram = ElementosDoTexto(tudo, "SignatureValue").size(); chegaram != chaves.size())
        return Falhar(caso, ChaveOu(caso, "Assinado"),
                      std::to_string(chaves.size()) + " expected, " + std::to_string(chegaram) + " arrived\n" +
                          SemElementos(tudo, {"KeyInfo", "SignatureValue"}));

    std::map<std::string, std::size_t> vezes; // a value that is repeated means the next such signature
    for (const TCaso::TChave &chave : chaves) {
        const std::string valor = Expandir(caso, chave);
        const std::size_t arroba = valor.find('@');
        const std::string dentro = arroba == std::string::npos ? "" : valor.substr(arroba + 1);
        std::vector<TAssinatura> assinaturas;
        for (const std::string &texto : dentro.empty()            ? mensagens
                                        : outros.contains(dentro) ? outros.at(dentro)
                                                                  : ElementosDoTexto(tudo, dentro))
            if (!NomeDaRaiz(texto).empty())
                std::ranges::copy(AssinaturasDe(texto, valor.substr(0, arroba)), std::back_inserter(assinaturas));
        const std::size_t vez = vezes[valor]++;
        if (vez >= assinaturas.size() || tudo.find(assinaturas[vez].Valor) == std::string::npos)
            Falhar(caso, chave,
                   "no signature of " + valor + " arrived\n" + SemElementos(tudo, {"KeyInfo", "SignatureValue"}));
        else
            FalharSe(caso, chave, Verificar(assinaturas[vez]));
    }
}

void ConferirCamposAssinados(const TCaso &caso, const std::string &texto, const TVariaveis &variaveis)
{
    const TPastaTemporaria &pasta = Bancada().Pasta;
    std::map<std::string, std::size_t> vezes;
    for (const TCaso::TChave &chave : caso.Todas("Campo")) {
        const std::string valor = Expandir(caso, chave, variaveis), nome = valor.substr(0, valor.find(": "));
        const std::vector<std::string> elementos = ElementosDoTexto(texto, nome);
        const std::size_t vez = vezes[nome]++;
        const std::string assinatura = vez < elementos.size() ? TextoEntre(elementos[vez], ">", "<") : "";
        const std::string publica = pasta.Caminho() + "/publica.pem";
        if (!std::filesystem::exists(publica))
            Rodar({"openssl", "x509", "-in", pasta.Caminho() + "/ac.pem", "-pubkey", "-noout", "-out", publica});
        if (Rodar({"openssl", "dgst", "-sha1", "-verify", publica, "-signature",
                   pasta.Gravar("assinatura", DecodificarBase64(assinatura)),
                   pasta.Gravar("campo", ParaAnsi(valor.substr(nome.size() + 2)))})
                .Codigo != 0)
            Falhar(caso, chave, nome + " does not hold the signature of that text");
    }
}
