#include "app/screens/gerenciador/Gerenciador.Relatorio.h"

#include "app/dados/Notas.h"
#include "app/geral/Textos.h"
#include "nfse/print/Folha.h"

#include <algorithm>
#include <array>
#include <memory>

namespace {

// mm
constexpr double Largura = 297, Altura = 210, Margem = 10, Cabecalho = 44, AlturaLinha = 5.5, Rodape = 16;
constexpr int PorPagina = int((Altura - 2 * Margem - Cabecalho - Rodape) / AlturaLinha);

struct TColunaImpressa {
    const char *Titulo;
    double Esquerda, Direita;
    bool Valor;
};
constexpr TColunaImpressa Cliente{"Cliente ( Destinatário ) ", Margem + 1, 88, false}, Documento{"", 90, 120, false},
    Inscricao{"", 121, 150, false}, Numero{"NF.Nr.", 150, 172, true}, Emissao{"Emissão", 177, 197, false},
    Servicos{"Vl.Serv.R$", 197, 226, true}, Total{"Vl.NF. R$", 226, 255, true},
    Situacao{"Situação", 260, Largura - Margem, false};

constexpr std::array Colunas{Cliente, Documento, Inscricao, Numero, Emissao, Servicos, Total, Situacao};
using TLinhaImpressa = std::array<QString, Colunas.size()>;

QString caber(const QString &texto, double largura, TLetra letra, double corpo)
{
    return LarguraTexto(texto, letra, corpo) <= largura ? texto : EncurtarTexto(texto, largura, letra, corpo);
}

void escrever(TFolha &folha, const TColunaImpressa &c, double y, const QString &texto, TLetra letra = lePadrao,
              double corpo = 8)
{
    const QString cabe = caber(texto, c.Direita - c.Esquerda, letra, corpo);
    const double x = c.Valor ? c.Direita - LarguraTexto(cabe, letra, corpo) : c.Esquerda;
    folha.Textos.push_back({.X = x, .Y = y, .Texto = cabe, .Letra = letra, .Corpo = corpo});
}

void tracar(TFolha &folha, double y) { folha.Tracos.push_back({.Lugar = QRectF(Margem, y, Largura - 2 * Margem, 0)}); }

void montar_cabecalho(TFolha &folha, const Tqrnf &l, int pagina, int paginas)
{
    const TSistema &e = l.empresa;
    double x = Margem;
    if (!l.logo.isNull()) {
        const QSizeF lugar = QSizeF(l.logo.size()).scaled(35, 20, Qt::KeepAspectRatio);
        folha.Imagens.push_back({.Lugar = QRectF(QPointF(x, Margem), lugar), .Imagem = l.logo});
        x += 40;
    }
    const auto texto = [&](double y, const QString &t, TLetra letra = lePadrao, double corpo = 9) {
        folha.Textos.push_back({.X = x,
                                .Y = y,
                                .Texto = caber(t, Largura - Margem - 30 - x, letra, corpo),
                                .Letra = letra,
                                .Corpo = corpo});
    };
    texto(Margem + 5, e.fantasia.isEmpty() ? e.razao : e.fantasia, leNegrito, 13);
    texto(Margem + 11, "Endereço " + e.endereco + "   Bairro " + e.bairro);
    texto(Margem + 16, "Cidade " + e.cidade + "   UF " + e.uf + "   Fone(s) " + e.telefone);
    const QString numero = QString("Página %1 de %2").arg(pagina + 1).arg(paginas);
    folha.Textos.push_back(
        {.X = Largura - Margem - LarguraTexto(numero, lePadrao, 8), .Y = Margem + 5, .Texto = numero, .Corpo = 8});
    folha.Textos.push_back({.X = (Largura - LarguraTexto(l.titulo, leNegrito, 12)) / 2,
                            .Y = Margem + 29,
                            .Texto = l.titulo,
                            .Letra = leNegrito,
                            .Corpo = 12});
    if (l.teste)
        escrever(folha, {"", 150, Largura - Margem, true}, Margem + 22, "AMBIENTE DE TESTE: NOTAS SEM VALOR FISCAL",
                 leNegrito, 10);
    folha.Areas.push_back(
        {.Lugar = QRectF(Margem, Margem + 34, Largura - 2 * Margem, 7), .Cor = QColor(230, 234, 240)});
    for (const TColunaImpressa &c : {Cliente, Numero, Emissao, Servicos, Total, Situacao})
        escrever(folha, c, Margem + 39, c.Titulo, leNegrito);
}

TLinhaImpressa linha_da_nota(const TNota_arquivada &n)
{
    const QString codigo = n.tomador_codigo == 0 ? QString() : QString::number(n.tomador_codigo) + " - ";
    return {n.nome.isEmpty() ? "Tomador não informado" : codigo + n.nome,
            n.cnpj,
            n.ie.isEmpty() ? QString() : "I.E. " + n.ie,
            n.nNf == 0 ? QString() : QString::number(n.nNf),
            data_para_texto(n.data_emissao),
            formatar_numero(n.valorservicos, 2),
            formatar_numero(n.ValorLiquidoNfse, 2),
            n.situacao()};
}

void montar_nota(TFolha &folha, double y, const TLinhaImpressa &linha)
{
    for (std::size_t i = 0; i < Colunas.size(); ++i)
        escrever(folha, Colunas[i], y + 3.5, linha[i]);
    folha.Tracos.push_back({.Lugar = QRectF(Margem, y + AlturaLinha - 0.6, Largura - 2 * Margem, 0), .Pontos = 0.15});
}

void montar_somas(TFolha &folha, double y, const Tqrnf &l)
{
    tracar(folha, y + 1);
    escrever(folha, {"", Margem + 1, 160, false}, y + 6, l.ressalva, leNegrito, 9);
    for (const auto &[rotulo, valor] :
         {std::pair{"Valor dos serviços R$", l.servicos}, std::pair{"Valor do Imposto (pela alíquota) R$", l.icms}}) {
        y += 6;
        escrever(folha, {"", 130, 196, true}, y, rotulo, leNegrito, 9);
        escrever(folha, {"", 197, 226, true}, y, valor.trimmed(), leNegrito, 9);
    }
}

} // namespace

TImpressao montar_listagem(Tqrnf listagem, TBanco &banco, const std::vector<int> &chaves)
{
    auto linhas = std::make_shared<std::vector<TLinhaImpressa>>();
    percorrer_anfse(banco, chaves, [&](const TNota_arquivada &nota, int) { linhas->push_back(linha_da_nota(nota)); });
    const int notas = int(linhas->size());
    TImpressao impressao;
    impressao.Titulo = "Notas Fiscais Emitidas";
    impressao.NomeArquivo = "notas-emitidas.pdf";
    impressao.Largura = Largura;
    impressao.Altura = Altura;
    impressao.Paginas = std::max(1, (notas + PorPagina - 1) / PorPagina);
    impressao.Pintar = [l = std::make_shared<const Tqrnf>(std::move(listagem)), paginas = impressao.Paginas, linhas,
                        notas](QPainter &pintor, int pagina) {
        TFolha folha;
        folha.Largura = Largura;
        folha.Altura = Altura;
        montar_cabecalho(folha, *l, pagina, paginas);
        const int de = pagina * PorPagina, ate = std::min(notas, de + PorPagina);
        double y = Margem + Cabecalho;
        for (int i = de; i < ate; ++i, y += AlturaLinha)
            montar_nota(folha, y, (*linhas)[std::size_t(i)]);
        if (pagina == paginas - 1)
            montar_somas(folha, y, *l);
        PintarFolha(pintor, folha);
    };
    return impressao;
}
