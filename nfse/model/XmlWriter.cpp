#include "nfse/model/XmlWriter.h"

#include "dfe/DFeTexto.h"
#include "nfse/model/NFSeXConversao.h"

#include <charconv>
#include <cmath>

namespace {

int CasasDecimais(TTipoCampo tipo)
{
    switch (tipo) {
    case tcDe2:
        return 2;
    case tcDe3:
        return 3;
    case tcDe4:
        return 4;
    case tcDe5:
        return 5;
    case tcDe6:
        return 6;
    case tcDe7:
        return 7;
    case tcDe8:
        return 8;
    case tcDe10:
        return 10;
    default:
        return -1;
    }
}

std::string_view FormatoDeData(TTipoCampo tipo)
{
    switch (tipo) {
    case tcDat:
        return "yyyy-mm-dd";
    case tcDatCFe:
        return "yyyymmdd";
    case tcDatVcto:
        return "dd/mm/yyyy";
    case tcDatUSA:
        return "mm/dd/yyyy";
    case tcDatHor:
        return "yyyy-mm-ddThh:nn:ss";
    case tcHor:
        return "hh:nn:ss";
    case tcHorCFe:
        return "hhnnss";
    default:
        return {};
    }
}

// False when a text is no number.
bool ValorDecimal(const TValorCampo &valor, double &numero)
{
    switch (valor.Tipo) {
    case TValorCampo::Decimal:
        numero = valor.DValor;
        return std::isfinite(numero);
    case TValorCampo::Inteiro:
    case TValorCampo::Logico:
        numero = static_cast<double>(valor.IValor);
        return true;
    case TValorCampo::Texto: {
        const double padrao = -8.25e300; // no amount
        numero = TextoParaDecimal(valor.STexto, padrao);
        return numero != padrao;
    }
    default:
        return false;
    }
}

bool SoAlgarismos(std::string_view texto)
{
    for (const char c : texto)
        if (c < '0' || c > '9')
            return false;
    return true;
}

// Whether cleaning would change nothing: most values are short plain texts.
bool TextoLimpo(std::string_view texto)
{
    char anterior = ' ';
    for (const char c : texto) {
        if (c < ' ' || c > '~' || (c == ' ' && anterior == ' '))
            return false;
        anterior = c;
    }
    return texto.empty() || anterior != ' ';
}

void CompletarComZeros(std::string &texto, int minimo)
{
    if (static_cast<int>(texto.size()) < minimo)
        texto.insert(texto.starts_with('-') ? 1 : 0, static_cast<std::size_t>(minimo) - texto.size(), '0');
}

std::string FormatarDecimal(double valor, int casas, std::string_view separador)
{
    char texto[400];
    const auto fim = std::to_chars(texto, texto + sizeof texto, valor, std::chars_format::fixed, casas);
    std::string resultado(texto, fim.ptr);
    if (separador != ".")
        if (const std::size_t ponto = resultado.find('.'); ponto != std::string::npos)
            resultado.replace(ponto, 1, separador);
    return resultado;
}

} // namespace

TXmlNode TXmlWriter::CreateElement(std::string_view nome, std::string_view uri, std::string_view prefixo)
{
    if (PrefixoPadrao.empty())
        return Document.CreateElement(nome, uri, prefixo);
    std::string completo = PrefixoPadrao;
    completo += ':';
    completo += nome;
    return Document.CreateElement(completo, uri, prefixo);
}

TXmlNode TXmlWriter::AddNode(TTipoCampo tipo, std::string_view id, std::string_view tag, int minimo, int maximo,
                             int ocorrencias, const TValorCampo &valor, std::string_view descricao, bool limpar,
                             std::string_view atributo)
{
    if (ocorrencias < 0)
        return {};
    id = SemEspacosAoRedor(id);
    tag = SemEspacosAoRedor(tag);
    atributo = SemEspacosAoRedor(atributo);

    std::string texto;
    std::string mensagem;
    bool vazio = false;
    bool ehTexto = false; // the other kinds need no cleaning

    if (const int casas = CasasDecimais(tipo); casas >= 0) {
        double numero = 0;
        if (ValorDecimal(valor, numero)) {
            numero = Arredondar(numero, casas);
            if (numero == 0)
                numero = 0; // zero has no sign
            const bool suprimir = Opcoes.SuprimirDecimais && numero == std::trunc(numero);
            texto = FormatarDecimal(numero, suprimir ? 0 : casas, Opcoes.DecimalChar);
            if (valor.Tipo == TValorCampo::Texto) {
                const std::string_view original = SemEspacosAoRedor(valor.STexto);
                const std::size_t separador = original.find_last_of(".,");
                if (separador != std::string_view::npos &&
                    original.size() - separador - 1 > static_cast<std::size_t>(casas))
                    mensagem = "Numero máximo de casas decimais permitidas " + std::to_string(casas);
            }
        } else {
            numero = 0;
            texto = "0.00";
        }
        // Lengths count figures, not the separator.
        if (!Opcoes.SuprimirDecimais)
            ++minimo;
        if (numero != std::trunc(numero) || !Opcoes.SuprimirDecimais)
            ++maximo;
        CompletarComZeros(texto, minimo);
        vazio = ocorrencias == 0 && numero == 0;
    } else if (tipo == tcInt || tipo == tcInt64) {
        double numero = 0;
        const std::int64_t inteiro =
            valor.Tipo == TValorCampo::Texto ? TextoParaInteiro(valor.STexto)
            : valor.Tipo == TValorCampo::Decimal && ValorDecimal(valor, numero) && std::fabs(numero) < 9e18
                ? static_cast<std::int64_t>(Arredondar(numero, 0))
                : valor.IValor;
        texto = std::to_string(inteiro);
        CompletarComZeros(texto, minimo);
        vazio = ocorrencias == 0 && inteiro == 0;
    } else if (const std::string_view formato = FormatoDeData(tipo); !formato.empty()) {
        const TDataHora data = valor.Tipo == TValorCampo::Texto ? TextoParaData(valor.STexto) : valor.DTValor;
        vazio = data.Vazia();
        if (!vazio)
            texto = DataParaTexto(data, formato);
    } else if (tipo == tcBool) {
        bool verdadeiro = valor.IValor != 0;
        if (valor.Tipo == TValorCampo::Texto)
            verdadeiro = valor.STexto == "1" || IgualSemCaixa(valor.STexto, "true");
        texto = verdadeiro ? "true" : "false";
    } else if (tipo == tcStr || tipo == tcStrOrig || tipo == tcEsp || tipo == tcNumStr) {
        ehTexto = true;
        switch (valor.Tipo) {
        case TValorCampo::Texto:
            texto = tipo == tcStrOrig ? valor.STexto : SemEspacosAoRedor(valor.STexto);
            vazio = SemEspacosAoRedor(texto).empty();
            break;
        case TValorCampo::Inteiro:
            texto = std::to_string(valor.IValor);
            vazio = ocorrencias == 0 && valor.IValor == 0;
            break;
        case TValorCampo::Decimal:
            texto = NumeroParaTexto(valor.DValor, Opcoes.DecimalChar);
            vazio = ocorrencias == 0 && texto == "0";
            break;
        case TValorCampo::Data:
            texto = DataParaTexto(valor.DTValor, FormatoDeData(tcDatHor));
            vazio = texto.empty();
            break;
        case TValorCampo::Logico:
            texto = valor.IValor ? "true" : "false";
            break;
        }
        if (tipo == tcEsp && !SoAlgarismos(texto))
            mensagem = "Conteúdo inválido";
        if (tipo == tcNumStr && !vazio)
            CompletarComZeros(texto, minimo);
    } else {
        vazio = true;
    }

    std::string limpo; // a text of signs that the document cannot hold ends up empty
    const bool comLimpeza = ehTexto && limpar && !vazio && !TextoLimpo(texto);
    if (comLimpeza) {
        limpo = LimparTexto(Opcoes.RetirarEspacos, texto, Opcoes.RetirarAcentos, MarcaDeQuebra(), true);
        vazio = limpo.empty();
    }

    if (vazio && ocorrencias == 1 && minimo > 0) {
        mensagem = "Nenhum valor informado";
    } else if (!vazio) {
        const int tamanho = static_cast<int>(QuantidadeDeCaracteres(comLimpeza ? limpo : texto));
        if (tamanho > maximo)
            mensagem = "Tamanho maior que o máximo permitido";
        else if (tamanho < minimo && tamanho > 1)
            mensagem = "Tamanho menor que o mínimo permitido";
        if (!mensagem.empty())
            mensagem += " [" + texto + "]";
    }
    if (!mensagem.empty())
        AdicionarAlerta(id, tag, mensagem, descricao);

    if (Opcoes.SomenteValidar || (vazio && ocorrencias != 1))
        return {};
    TXmlNode no = CreateElement(tag);
    if (vazio)
        return no;
    no.SetContent(comLimpeza ? limpo : texto);
    if (const std::size_t igual = atributo.find('='); igual != std::string_view::npos)
        no.SetAttribute(SemEspacosAoRedor(atributo.substr(0, igual)), SemEspacosAoRedor(atributo.substr(igual + 1)));
    return no;
}

TXmlNode TXmlWriter::AddCredencial(std::string_view id, std::string_view tag, int maximo, int ocorrencias,
                                   const std::string &valor, std::string_view descricao)
{
    return AddNode(tcStr, id, tag, 1, maximo, ocorrencias, valor, descricao, false);
}

TXmlNode TXmlWriter::AddNodeCNPJCPF(std::string_view idCNPJ, std::string_view idCPF, std::string_view valor,
                                    bool obrigatorio, bool preencherZeros)
{
    std::string numero = SoLetrasENumeros(valor, true);
    const std::size_t tamanho = numero.size();
    const bool cnpj = tamanho == 0 || tamanho > 11;
    const std::string_view id = cnpj ? idCNPJ : idCPF;
    const std::string_view tag = cnpj ? "CNPJ" : "CPF";
    const int maximo = cnpj ? 14 : 11;

    if (tamanho != 0 && tamanho != 11 && tamanho != 14)
        AdicionarAlerta(id, "CNPJ-CPF", "Conteúdo inválido", "CNPJ/CPF");
    if (preencherZeros && tamanho != 0)
        CompletarComZeros(numero, maximo);
    if (tamanho != 0 && !(cnpj ? CNPJValido(numero) : CPFValido(numero)))
        AdicionarAlerta(id, tag, "Conteúdo inválido", tag);
    return AddNode(tcStr, id, tag, 0, maximo, obrigatorio ? 1 : 0, numero);
}

void TXmlWriter::AdicionarAlerta(std::string_view id, std::string_view tag, std::string_view mensagem,
                                 std::string_view descricao)
{
    if (SemEspacosAoRedor(mensagem).empty())
        return;
    // One pass: a value may itself hold one of the marks.
    const std::pair<std::string_view, std::string_view> marcas[] = {{"%TAGNIVEL%", ""},
                                                                    {"%TAG%", tag},
                                                                    {"%ID%", id},
                                                                    {"%MSG%", mensagem},
                                                                    {"%DESCRICAO%", SemEspacosAoRedor(descricao)}};
    std::string alerta;
    std::string_view resto = Opcoes.FormatoAlerta;
    while (!resto.empty()) {
        bool trocada = false;
        if (resto.front() == '%')
            for (const auto &[marca, texto] : marcas)
                if (resto.starts_with(marca)) {
                    alerta += texto;
                    resto.remove_prefix(marca.size());
                    trocada = true;
                    break;
                }
        if (!trocada) {
            alerta += resto.front();
            resto.remove_prefix(1);
        }
    }
    ListaDeAlertas.push_back(std::move(alerta));
}

void TXmlWriter::VerificarOcorrencias(std::string_view id, std::string_view tag, std::size_t quantidade,
                                      std::size_t maximo)
{
    if (quantidade > maximo)
        AdicionarAlerta(id, tag,
                        "Número de ocorrências maior que o máximo permitido - Máximo " + std::to_string(maximo));
}
