#include "tests/apoio/provedores/Chegada.h"

#include "dfe/DFeArquivos.h"
#include "dfe/DFeJson.h"
#include "dfe/DFeTexto.h"

#include <libxml/parser.h>

#include <memory>

namespace {

constexpr auto Nenhum = std::string::npos;

// Read strictly, as a service would: the text of the root, or nothing and the reason.
std::optional<std::string> LerXml(const std::string &xml, std::string &erro)
{
    const std::unique_ptr<xmlParserCtxt, decltype(&xmlFreeParserCtxt)> leitor(xmlNewParserCtxt(), xmlFreeParserCtxt);
    const std::unique_ptr<xmlDoc, decltype(&xmlFreeDoc)> documento(
        xmlCtxtReadMemory(leitor.get(), xml.data(), int(xml.size()), nullptr, "UTF-8",
                          XML_PARSE_NOERROR | XML_PARSE_NOWARNING | XML_PARSE_NONET | XML_PARSE_IGNORE_ENC),
        xmlFreeDoc);
    if (!documento || !leitor->nsWellFormed) {
        const xmlError *ultimo = xmlCtxtGetLastError(leitor.get());
        erro = ultimo && ultimo->message ? ultimo->message : "";
        return {};
    }
    xmlChar *conteudo = xmlNodeGetContent(xmlDocGetRootElement(documento.get()));
    std::string texto = reinterpret_cast<const char *>(conteudo);
    xmlFree(conteudo);
    return texto;
}

std::string Decodificar(const std::string &conteudo)
{
    std::string erro;
    return LerXml("<a>" + conteudo + "</a>", erro).value_or(conteudo);
}

std::string Conteudo(const std::string &elemento)
{
    const std::size_t inicio = elemento.find('>') + 1;
    return inicio == elemento.size() ? "" : elemento.substr(inicio, elemento.rfind('<') - inicio);
}

std::string FormaDe(const std::string &conteudo)
{
    return conteudo.starts_with("<![CDATA[")                                 ? "cdata"
           : conteudo.find('<') == Nenhum && conteudo.find("&lt;") != Nenhum ? "texto"
                                                                             : "direto";
}

// ---------------------------------------------------------------- packed content

struct TParte {
    std::string Cabecalhos, Texto;
};

std::vector<TParte> PartesDoFormulario(const TPedidoRecebido &pedido)
{
    const std::string limite = Trocar(TextoEntre(pedido.Cabecalho("content-type") + ";", "boundary=", ";"), "\"", "");
    const std::string corpo = "\r\n" + pedido.Corpo, marca = "\r\n--" + limite;
    std::vector<TParte> partes;
    for (std::size_t i = corpo.find(marca), fim;
         !limite.empty() && i != Nenhum && (fim = corpo.find(marca, i + 1)) != Nenhum; i = fim) {
        const std::size_t vazia = std::min(corpo.find("\r\n\r\n", i), fim - 4);
        const std::string cabecalhos = corpo.substr(i, vazia + 4 - i);
        const std::string charset = TextoEntre(Trocar(cabecalhos, "\r", ";"), "charset=", ";");
        partes.push_back({cabecalhos, DeBytes(corpo.substr(vazia + 4, fim - vazia - 4), charset)});
    }
    return partes;
}

std::optional<std::string> Membro(const TJsonValor &json, const std::string &nome)
{
    if (json.Tem(nome))
        return json[nome].EhTexto() ? json[nome].Texto() : json[nome].Json();
    for (const auto &[outro, valor] : json.Membros())
        if (const auto achado = Membro(valor, nome))
            return achado;
    for (const TJsonValor &item : json)
        if (const auto achado = Membro(item, nome))
            return achado;
    return {};
}

std::string DeUrl(const std::string &valor)
{
    std::string bytes;
    for (std::size_t i = 0; i < valor.size(); ++i)
        if (valor[i] == '%') {
            bytes += char(std::stoi(valor.substr(i + 1, 2), nullptr, 16));
            i += 2;
        } else
            bytes += valor[i] == '+' ? ' ' : valor[i];
    return DeBytes(bytes);
}

// An element, a JSON member, a part or field of a form, or a parameter of the address.
std::optional<std::string> Achar(const std::string &nome, const std::string &texto, const TPedidoRecebido &pedido)
{
    if (nome == "*")
        return texto;
    if (TJsonValor json; TJsonValor::TentarLer(texto, json) && Membro(json, nome))
        return Membro(json, nome);
    if (const auto elementos = ElementosDoTexto(texto, nome); !elementos.empty()) {
        const std::string conteudo = Conteudo(elementos[0]);
        return FormaDe(conteudo) == "direto" && conteudo.find('<') != Nenhum ? conteudo : Decodificar(conteudo);
    }
    for (const TParte &parte : PartesDoFormulario(pedido))
        if (parte.Cabecalhos.find(" name=\"" + nome + "\"") != Nenhum)
            return parte.Texto;
    for (const std::string &campo : Dividir(texto + "&" + Trocar(pedido.Caminho, "?", "&"), '&'))
        if (campo.starts_with(nome + "="))
            return DeUrl(campo.substr(nome.size() + 1));
    return {};
}

// "name", or with the packing from the outside in: "base64:gzip:name". The packed documents of a JSON list are opened
// one after the other.
std::optional<std::string> Abrir(const std::string &valor, const std::string &texto, const TPedidoRecebido &pedido)
{
    const bool base64 = valor.starts_with("base64:"), gzip = valor.starts_with("base64:gzip:");
    const std::optional<std::string> achado = Achar(valor.substr(gzip ? 12 : base64 ? 7 : 0), texto, pedido);
    if (!achado || !base64)
        return achado;
    const auto desempacotar = [&](const std::string &pacote) {
        const std::string bytes = DecodificarBase64(pacote);
        return DeBytes(gzip ? DescompactarGZip(bytes) : bytes);
    };
    if (!achado->starts_with('['))
        return desempacotar(*achado);
    std::string documentos;
    for (const TJsonValor &item : TJsonValor::Ler(*achado))
        documentos += desempacotar(item.Texto());
    return documentos;
}

// ---------------------------------------------------------------- one request

class TDesembrulho {
public:
    TDesembrulho(const TCaso &caso, const TPedidoRecebido &pedido, std::size_t vez)
        : FCaso(caso), FPedido(pedido), FVez(vez)
    {
    }

    TChegada Executar()
    {
        Conferir(Chave("Linha", "POST"), Aparar(FPedido.Metodo + " " + FPedido.Caminho));
        if (FPedido.Metodo == "CONNECT")
            return {};
        ConferirCabecalhos();
        FChegada.Bytes = FPedido.Corpo;
        FChegada.Texto = FChegada.Mensagem = FPedido.Texto();
        LerFormulario();
        LerEnvelope();
        LerCorpo();
        AbrirConteudo();
        if (!FNoEnvelope)
            ConferirForma(FChegada.Mensagem);
        if (FCaso.Tem("Raiz"))
            Conferir(Chave("Raiz"), NomeDaRaiz(FChegada.Mensagem));
        return FChegada;
    }

private:
    // A key that stands several times speaks of the requests in turn; the last one holds for the rest.
    TCaso::TChave Chave(const std::string &nome, const std::string &padrao = {}) const
    {
        const std::vector<TCaso::TChave> todas = FCaso.Todas(nome);
        return FVez < todas.size() ? todas[FVez] : ChaveOu(FCaso, nome, padrao);
    }

    void Conferir(const TCaso::TChave &chave, const std::string &texto) const
    {
        FalharSe(FCaso, chave, Comparar(Expandir(FCaso, chave), texto));
    }

    void ConferirForma(const std::string &texto) const
    {
        if (std::string erro; !NomeDaRaiz(texto).empty() && FCaso.Valor("BemFormado") != "nao" && !LerXml(texto, erro))
            Falhar(FCaso, Chave("BemFormado"), erro + texto);
    }

    void ConferirCabecalhos() const
    {
        std::map<std::string, TCaso::TChave> esperados;
        for (TCaso::TChave chave : FCaso.Todas("Cabecalho")) {
            const std::string nome = Minusculas(chave.Valor.substr(0, chave.Valor.find(':')));
            chave.Nome += " " + nome;
            chave.Valor = Aparar(chave.Valor.substr(chave.Valor.find(':') + 1));
            esperados[nome] = chave;
        }
        for (const auto &[nome, chave] : esperados)
            Conferir(chave, FPedido.Cabecalhos.contains(nome) ? FPedido.Cabecalho(nome) : "-");
    }

    // The message of a form is its file.
    void LerFormulario()
    {
        const std::vector<TParte> partes = PartesDoFormulario(FPedido);
        if (!partes.empty())
            FChegada.Texto.clear();
        for (const TParte &parte : partes) {
            FChegada.Texto += parte.Cabecalhos + parte.Texto;
            if (parte.Cabecalhos.find("filename=") != Nenhum)
                FChegada.Mensagem = parte.Texto;
        }
    }

    void LerEnvelope()
    {
        const std::string texto = ApagarDeclaracaoXml(FChegada.Texto);
        const std::vector<std::string> corpos = ElementosDoTexto(texto, "Body");
        const bool soap = NomeDaRaiz(texto) == "Envelope" && !corpos.empty();
        const bool soap12 = soap && texto.find("\"http://www.w3.org/2003/05/soap-envelope\"") < texto.find('>');
        Conferir(Chave("Soap", FCaso.Tem("Acao") || soap ? "1.1" : "nao"), soap12 ? "1.2" : soap ? "1.1" : "nao");
        if (soap12)
            Conferir(Chave("Acao"), TextoEntre(FPedido.Cabecalho("content-type"), "action=\"", "\""));
        else if (soap || FCaso.Tem("Acao"))
            Conferir(Chave("Acao"),
                     FPedido.Cabecalhos.contains("soapaction") ? FPedido.Cabecalho("soapaction") : "(none)");
        if (!soap)
            return;

        ConferirForma(FChegada.Texto);
        std::string declaracoes;
        for (const std::string &atributo : Dividir(texto.substr(0, texto.find('>')), ' '))
            if (atributo.starts_with("xmlns") && !atributo.ends_with("/soap/envelope/\"") &&
                !atributo.ends_with("/soap-envelope\""))
                declaracoes += " " + atributo;
        Conferir(Chave("Declara"), Aparar(declaracoes));
        FChegada.Mensagem = Conteudo(corpos[0]);
        // A message that stands in the body as it is may use the prefixes of the envelope.
        FNoEnvelope = true;
    }

    // What stood in a gap of Corpo, decoded once.
    std::string Desembutir(const std::string &conteudo, const TCaso::TChave &forma)
    {
        if (conteudo.find('<') != Nenhum || conteudo.find("&lt;") != Nenhum)
            Conferir(forma, FormaDe(conteudo));
        const bool textoSemMarcacao = forma.Valor == "texto" && conteudo.find('<') == Nenhum; // such as JSON
        if (FormaDe(conteudo) == "direto" && !textoSemMarcacao)
            return conteudo;
        const std::string texto = Decodificar(conteudo);
        FChegada.Texto = Trocar(FChegada.Texto, conteudo, texto);
        return texto;
    }

    void LerCorpo()
    {
        TCaso::TChave corpo = Chave("Corpo", "{msg}"), forma = Chave("Embutido", "direto"), formaDoCabecalho = forma;
        for (const std::string outra : {"texto", "cdata", "direto"})
            if (corpo.Valor.find("{" + outra + ":cab}") != Nenhum) {
                corpo.Valor = Trocar(corpo.Valor, "{" + outra + ":cab}", "{cab}");
                formaDoCabecalho.Valor = outra;
            }
        TVariaveis achados;
        const std::string esperado = Expandir(FCaso, corpo, {{"msg", Lacuna("msg")}, {"cab", Lacuna("cab")}});
        FalharSe(FCaso, corpo, Comparar(esperado, FChegada.Mensagem, &achados));
        if (achados.contains("cab"))
            Conferir(Chave("{cab}"), Desembutir(achados["cab"], formaDoCabecalho));
        if (achados.contains("msg")) {
            FChegada.Mensagem = Desembutir(achados["msg"], forma);
            FNoEnvelope = FNoEnvelope && FChegada.Mensagem == achados["msg"];
        }
    }

    void AbrirConteudo()
    {
        std::string texto = FChegada.Mensagem;
        for (const TCaso::TChave &chave : FCaso.Todas("Abrir")) {
            const std::optional<std::string> aberto = Abrir(Expandir(FCaso, chave), texto, FPedido);
            if (!aberto)
                return Falhar(FCaso, chave, "there is no " + chave.Valor + " in " + texto);
            texto = *aberto;
            FChegada.Texto += "\n" + texto;
            if (!NomeDaRaiz(texto).empty()) {
                FChegada.Mensagem = texto;
                FNoEnvelope = false;
            }
        }
    }

    const TCaso &FCaso;
    const TPedidoRecebido &FPedido;
    std::size_t FVez;
    TChegada FChegada;
    bool FNoEnvelope = false;
};

} // namespace

TChegada Desembrulhar(const TCaso &caso, const TPedidoRecebido &pedido, std::size_t vez)
{
    return TDesembrulho(caso, pedido, vez).Executar();
}
