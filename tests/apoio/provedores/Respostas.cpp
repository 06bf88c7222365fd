#include "tests/apoio/provedores/Respostas.h"

#include "dfe/DFeTexto.h"
#include "tests/apoio/provedores/Textos.h"

#include <algorithm>
#include <regex>

namespace {

struct TRespostaLida {
    TRespostaDeTeste Http;
    std::string Documento; // when it went into the envelope
};

bool TirarPrefixo(std::string &texto, std::string_view prefixo)
{
    const bool tem = texto.starts_with(prefixo);
    if (tem)
        texto.erase(0, prefixo.size());
    return tem;
}

TRespostaLida Ler(const TCaso &caso, TCaso::TChave chave)
{
    static const std::regex Status(R"(^HTTP (\d{3}) ?([a-z]+/[^ ]+)? ?)"), Arquivo(R"([\w./-]+\.(xml|json|txt|html))");
    TRespostaLida lida;
    TRespostaDeTeste &http = lida.Http;
    if (std::smatch m; std::regex_search(chave.Valor, m, Status)) {
        http.Status = std::stoi(m[1]);
        if (m[2].matched)
            http.Tipo = m[2];
        chave.Valor = m.suffix().str();
    }
    const bool bruta = TirarPrefixo(chave.Valor, "bruto:");
    bool soap = TirarPrefixo(chave.Valor, "soap:");
    if (chave.Valor.size() < 200 && std::regex_match(chave.Valor, Arquivo))
        chave.Valor = "{" + chave.Valor + "}";
    http.Corpo = Expandir(caso, chave);
    if (!bruta && !soap && caso.Tem("Envelope")) {
        TCaso::TChave envelope = ChaveOu(caso, "Envelope");
        soap = TirarPrefixo(envelope.Valor, "soap:");
        lida.Documento = http.Corpo;
        http.Corpo = Expandir(caso, envelope, {{"doc", lida.Documento}});
    }
    if (soap)
        http.Corpo = EnvelopeSoap(http.Corpo);
    if (ContemSemCaixa(http.Tipo, "iso-8859-1") || ContemSemCaixa(http.Tipo, "windows-1252"))
        http.Corpo = ParaAnsi(http.Corpo);
    return lida;
}

} // namespace

std::vector<TRespostaDeTeste> RespostasDoCaso(const TCaso &caso)
{
    std::vector<TRespostaDeTeste> respostas;
    const auto incluir = [&](const TCaso &de) {
        for (const TCaso::TChave &chave : de.Todas("Resposta"))
            respostas.push_back(Ler(de, chave).Http);
    };
    std::ranges::for_each(caso.Primeiro, incluir);
    incluir(caso);
    std::ranges::for_each(caso.Depois, incluir);
    return respostas;
}

std::string DocumentoEnvelopado(const TCaso &caso)
{
    return caso.Tem("Resposta") ? Ler(caso, ChaveOu(caso, "Resposta")).Documento : "";
}

std::string EnvelopeSoap(const std::string &corpo)
{
    return "<s:Envelope xmlns:s=\"http://schemas.xmlsoap.org/soap/envelope/\"><s:Body>" + corpo +
           "</s:Body></s:Envelope>";
}
