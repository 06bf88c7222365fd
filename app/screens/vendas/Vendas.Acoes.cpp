#include "app/screens/vendas/Vendas.Acoes.h"

#include "app/dados/Banco.h"
#include "app/dados/Cadastros.h"
#include "app/dados/Configuracoes.h"
#include "app/dados/Notas.h"
#include "app/dados/Vendas.h"
#include "app/emissao/Avisos.h"
#include "app/geral/Operador.h"
#include "app/geral/Textos.h"
#include <algorithm>
#include <cmath>
#include <numeric>

namespace {

constexpr int ConsumidorNaoIdentificado = 1;

double centavos(double valor) { return arredondar(valor, -2); }
bool igual(double a, double b) { return std::abs(a - b) < 0.005; }

double percentual_de_desconto(double bruto, double liquido)
{
    return bruto > 0 && liquido < bruto ? (bruto - liquido) / bruto * 100 : 0;
}

// What the customer owes for the services. The sale's own discount comes on top of those of its lines when its total
// counts them already; else it is their sum.
double valor_devido(const TVenda &venda, double bruto, double liquido)
{
    const double desconto = venda.vl_descontos_geral();
    if (desconto <= 0)
        return liquido;
    return centavos((igual(venda.servicos, liquido) ? liquido : bruto) * (1 - desconto / 100));
}

void usar_servico(TRascunho_linha &linha, const TServico_cadastro &servico)
{
    linha.codigo = servico.codigo;
    linha.codigo_servico = servico.codigo_servico;
    linha.codigo_nbs = servico.codigo_nbs;
    linha.codigo_tribmunicipio = servico.codtribmun;
    linha.cnae = servico.cnae;
    linha.aliquota = servico.aliquota;
}

// Shares what is owed over the lines in the proportion of their net values, as discounts, to the cent.
void repartir(std::vector<TRascunho_linha> &linhas, const std::vector<double> &liquidos, double devido)
{
    const double liquido = std::accumulate(liquidos.begin(), liquidos.end(), 0.0);
    // A discount can neither add to a line nor take more than it has.
    const auto possivel = [&](std::size_t i, double parte) {
        return std::min(std::max(centavos(parte), 0.0), linhas[i].valor_servico);
    };
    std::vector<double> partes;
    double resto = devido;
    for (std::size_t i = 0; i < linhas.size(); ++i) {
        partes.push_back(possivel(i, liquido > 0 ? liquidos[i] * devido / liquido : 0));
        resto -= partes[i];
    }
    // What rounding left goes to the last line that can take it.
    for (std::size_t i = linhas.size(); i-- > 0;) {
        const double parte = possivel(i, partes[i] + resto);
        resto -= parte - partes[i];
        linhas[i].DescontoIncondicionado = percentual_de_desconto(linhas[i].valor_servico, parte);
    }
}

struct TNotas_da_venda {
    std::vector<std::vector<TRascunho_linha>> notas; // the lines of each draft
    QStringList sem_cadastro; // what the register of services does not know: its draft must be completed
};

TNotas_da_venda converter_venda(TBanco &banco, const TVenda &venda, std::vector<TVenda_linha> vendidos)
{
    std::erase_if(vendidos, [](const TVenda_linha &vendido) { return vendido.codigo.trimmed().isEmpty(); });
    if (vendidos.empty())
        return {};
    const TConfig_nf config = ler_confignf(banco);
    const QString idcidade = ler_sistema(banco).idcidade;

    double bruto = 0, liquido = 0;
    std::vector<TRascunho_linha> linhas;
    std::vector<double> liquidos;
    for (const TVenda_linha &vendido : vendidos) {
        TRascunho_linha linha;
        linha.descricao = vendido.descricao;
        linha.idcidade = idcidade;
        linha.qtde = 1; // the amount is that of the whole line
        linha.valor_servico = centavos(vendido.total_bruto());
        linhas.push_back(linha);
        liquidos.push_back(config.desconto_so_prodos ? linha.valor_servico : centavos(vendido.total_liquido()));
        bruto += linha.valor_servico;
        liquido += liquidos.back();
    }
    const double devido = config.desconto_so_prodos ? bruto : valor_devido(venda, bruto, liquido);

    TNotas_da_venda retorno;
    const auto completar = [&](TRascunho_linha &linha, const QString &codigo) {
        if (const std::optional<TServico_cadastro> servico = ler_servico(banco, codigo.trimmed().toInt()))
            usar_servico(linha, *servico);
        else
            retorno.sem_cadastro << codigo.trimmed() + " - " + linha.descricao;
    };

    if (config.nfse_juntarserv_primeiroitem || config.nfse_juntarserv_preconfig) {
        TRascunho_linha linha = linhas.front();
        if (config.nfse_juntarserv_primeiroitem) {
            completar(linha, vendidos.front().codigo);
        } else {
            linha.descricao = config.nfse_descricao_preconfig;
            // Only the rate is the register's, all else the settings'.
            completar(linha, config.nfse_codigoserv_preconfig);
            linha.codigo_servico = config.nfse_codigo_servico_preconfig;
            linha.codigo_nbs = config.nfse_codigo_nbs_preconfig;
            linha.codigo_tribmunicipio = config.nfse_cod_tribmun_preconfig;
            linha.cnae = config.nfse_cnae;
            if (!config.nfse_idcidade_preconfig.trimmed().isEmpty())
                linha.idcidade = config.nfse_idcidade_preconfig.trimmed();
        }
        linha.valor_servico = centavos(bruto);
        linha.DescontoIncondicionado = percentual_de_desconto(bruto, devido);
        retorno.notas.push_back({linha});
        return retorno;
    }

    repartir(linhas, liquidos, devido);
    QList<QStringList> grupos; // what the lines of each draft have in common
    for (std::size_t i = 0; i < linhas.size(); ++i) {
        TRascunho_linha &linha = linhas[i];
        completar(linha, vendidos[i].codigo);
        const QStringList grupo = linha.codigo == 0
                                      ? QStringList{vendidos[i].codigo.trimmed()}
                                      : QStringList{linha.codigo_servico.trimmed(), linha.codigo_nbs.trimmed(),
                                                    linha.codigo_tribmunicipio.trimmed()};
        if (!grupos.contains(grupo)) {
            grupos.append(grupo);
            retorno.notas.emplace_back();
        }
        retorno.notas[std::size_t(grupos.indexOf(grupo))].push_back(linha);
    }
    return retorno;
}

TEscolha perguntar_destino(TOperador &operador, const TRascunho &selecionada)
{
    const QString de = selecionada.nome.isEmpty() ? QString() : "de " + selecionada.nome + ", ";
    return operador.escolher(
        QString("A nota selecionada, %1no valor de %2, já tem serviços.\n\nFazer uma nota nova com "
                "esta receita, ou trocar os serviços da selecionada ?")
            .arg(de, formatar_numero(selecionada.valorservicos, 2)),
        "Nota nova", "Trocar os serviços");
}

// All drafts or none; the first is the one given, unless that is 0. Returns them as saved.
std::vector<TRascunho> gravar_notas(TBanco &banco, const TVenda &venda,
                                    std::vector<std::vector<TRascunho_linha>> &notas, int rascunho)
{
    std::optional<TOrdem_servico> ordem;
    if (venda.codigo != 0 && venda.osnumero != 0)
        ordem = ler_ordem_servico(banco, venda.osnumero);
    std::vector<TRascunho> gravadas;
    TTransacao transacao(banco);
    for (std::vector<TRascunho_linha> &linhas : notas) {
        std::optional<TRascunho> nota =
            ler_nfse(banco, gravadas.empty() && rascunho != 0 ? rascunho : nova_nfse(banco));
        if (!nota)
            throw EBancoDados(NotaSumiu);
        if (venda.codigo != ConsumidorNaoIdentificado)
            nota->tomador_codigo = venda.codigo;
        else if (!gravadas.empty()) // one sale has one taker
            nota->tomador_codigo = gravadas.front().tomador_codigo;
        if (ordem)
            nota->outras_infos = "Veículo: " + ordem->id2 + "  Placa: " + ordem->id1 + "  KM: " + ordem->id5;
        gravar_nfse(banco, *nota, linhas);
        gravadas.push_back(*nota);
    }
    transacao.Commit();
    return gravadas;
}

} // namespace

int carregar_venda(TBanco &banco, TOperador &operador, int numero, int rascunho)
{
    const auto recusar = [&](const QString &texto) {
        operador.bip();
        operador.alerta(texto);
        return 0;
    };
    const std::optional<TVenda> venda = ler_venda(banco, numero);
    if (!venda)
        return recusar("Esta receita não está mais no sistema de vendas.");
    TNotas_da_venda convertida = converter_venda(banco, *venda, listar_linhas_venda(banco, numero));
    if (convertida.notas.empty())
        return recusar("Esta receita não tem serviços para a nota.");

    TBloqueio bloqueio;
    if (rascunho != 0) {
        bloqueio = TBloqueio(banco, TObjeto_bloqueio::Rascunho, rascunho);
        const bool em_uso = !bloqueio.Obtido();
        const std::optional<TRascunho> nota = ler_nfse(banco, rascunho);
        if (!nota)
            return recusar(NotaSumiu);
        const TEscolha escolha =
            listar_nfse1(banco, rascunho).empty() ? TEscolha::Segunda : perguntar_destino(operador, *nota);
        if (escolha == TEscolha::Voltar)
            return 0;
        if (escolha == TEscolha::Primeira)
            rascunho = 0;
        else if (em_uso)
            return recusar(nota_em_uso(bloqueio));
        else if (const auto duvidas = listar_duvidas(banco, *nota);
                 !duvidas.empty() &&
                 !apesar_da_duvida(operador, duvidas, {},
                                   "Se ela foi emitida, esta receita fica sem nota. Trocar assim mesmo ?"))
            return 0;
        else if (!bloqueio.Obtido())
            throw EBancoDados(LigacaoCaiu);
    }
    const std::vector<TRascunho> gravadas = gravar_notas(banco, *venda, convertida.notas, rascunho);
    bloqueio.Soltar();

    if (gravadas.size() > 1) {
        QStringList resumo;
        for (std::size_t i = 0; i < gravadas.size(); ++i)
            resumo << "R$ " + formatar_numero(gravadas[i].ValorLiquidoNfse, 2) + " - " +
                          convertida.notas[i].front().descricao;
        operador.alerta_detalhe(QString("A receita foi dividida em %1 notas.").arg(gravadas.size()),
                                "Uma nota leva um só código de serviço. Transmita cada uma delas.", resumo);
    }
    if (!convertida.sem_cadastro.isEmpty()) {
        operador.bip();
        operador.alerta_detalhe("Há serviços da receita que não estão no cadastro de serviços.",
                                "Antes de transmitir, altere a nota e escolha um serviço do cadastro: o valor e a "
                                "descrição ficam.",
                                convertida.sem_cadastro);
    }
    return gravadas.front().numero;
}
