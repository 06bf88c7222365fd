#include "app/screens/vendas/Vendas.Acoes.h"

#include "app/dados/Banco.h"
#include "app/dados/Cadastros.h"
#include "app/dados/Configuracoes.h"
#include "app/dados/Notas.h"
#include "app/dados/Vendas.h"
#include "app/geral/Operador.h"
#include "app/geral/Textos.h"
#include <algorithm>
#include <cmath>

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

} // namespace

TServicos_da_venda converter_venda(TBanco &banco, const TVenda &venda, const std::vector<TVenda_linha> &vendidos)
{
    const TConfig_nf config = ler_confignf(banco);
    const QString idcidade = ler_sistema(banco).idcidade;
    TServicos_da_venda retorno;

    double bruto = 0, liquido = 0;
    std::vector<double> liquidos;
    for (const TVenda_linha &vendido : vendidos) {
        if (vendido.codigo.trimmed().isEmpty())
            continue;
        TRascunho_linha linha;
        linha.descricao = vendido.descricao;
        linha.idcidade = idcidade;
        linha.qtde = 1; // the amount is that of the whole line
        linha.valor_servico = centavos(vendido.total_bruto());
        retorno.linhas.push_back(linha);
        liquidos.push_back(config.desconto_so_prodos ? linha.valor_servico : centavos(vendido.total_liquido()));
        bruto += linha.valor_servico;
        liquido += liquidos.back();
    }
    if (retorno.linhas.empty())
        return retorno;
    const double devido = config.desconto_so_prodos ? bruto : valor_devido(venda, bruto, liquido);

    const auto procurar = [&](const QString &codigo, const QString &descricao) {
        const std::optional<TServico_cadastro> servico = ler_servico(banco, codigo.trimmed().toInt());
        if (!servico)
            retorno.sem_cadastro << codigo.trimmed() + " - " + descricao;
        return servico;
    };

    if (config.nfse_juntarserv_primeiroitem || config.nfse_juntarserv_preconfig) {
        TRascunho_linha linha = retorno.linhas.front();
        if (config.nfse_juntarserv_primeiroitem) {
            const auto primeiro = std::find_if(vendidos.begin(), vendidos.end(),
                                               [](const auto &v) { return !v.codigo.trimmed().isEmpty(); });
            if (const auto servico = procurar(primeiro->codigo, linha.descricao))
                usar_servico(linha, *servico);
        } else {
            linha.descricao = config.nfse_descricao_preconfig;
            // Only the rate is the register's, all else the settings'.
            if (const auto servico = procurar(config.nfse_codigoserv_preconfig, linha.descricao))
                usar_servico(linha, *servico);
            linha.codigo_servico = config.nfse_codigo_servico_preconfig;
            linha.codigo_nbs = config.nfse_codigo_nbs_preconfig;
            linha.codigo_tribmunicipio = config.nfse_cod_tribmun_preconfig;
            linha.cnae = config.nfse_cnae;
            if (!config.nfse_idcidade_preconfig.trimmed().isEmpty())
                linha.idcidade = config.nfse_idcidade_preconfig.trimmed();
        }
        linha.valor_servico = centavos(bruto);
        linha.DescontoIncondicionado = percentual_de_desconto(bruto, devido);
        retorno.linhas = {linha};
        return retorno;
    }

    // Each line keeps its share; the last one takes what rounding leaves, so that the invoice is the sale to the cent.
    double resto = devido;
    std::size_t i = 0;
    for (const TVenda_linha &vendido : vendidos) {
        if (vendido.codigo.trimmed().isEmpty())
            continue;
        TRascunho_linha &linha = retorno.linhas[i];
        if (const auto servico = procurar(vendido.codigo, linha.descricao))
            usar_servico(linha, *servico);
        const double parte =
            i + 1 == retorno.linhas.size() || liquido <= 0 ? resto : centavos(liquidos[i] * devido / liquido);
        linha.DescontoIncondicionado = percentual_de_desconto(linha.valor_servico, parte);
        resto = centavos(resto - parte);
        ++i;
    }
    return retorno;
}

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
    TServicos_da_venda servicos = converter_venda(banco, *venda, listar_linhas_venda(banco, numero));
    if (servicos.linhas.empty())
        return recusar("Esta receita não tem serviços para a nota.");

    TBloqueio bloqueio;
    if (rascunho != 0) {
        bloqueio = TBloqueio(banco, TObjeto_bloqueio::Rascunho, rascunho);
        if (!bloqueio.Obtido())
            return recusar("Esta nota está em uso por " + bloqueio.EmUsoPor() + ".");
        const std::optional<TRascunho> nota = ler_nfse(banco, rascunho);
        if (!nota)
            return recusar("Esta nota não está mais na lista: outra estação a enviou ou excluiu.");
        if (!listar_nfse1(banco, rascunho).empty() &&
            !operador.alerta(QString("A nota selecionada, %1no valor de %2, já tem serviços. Trocar pelos desta "
                                     "receita ?!\n\nCom ESC, a receita vai para uma nota nova.")
                                 .arg(nota->nome.isEmpty() ? QString() : "de " + nota->nome + ", ",
                                      formatar_numero(nota->valorservicos, 2)),
                             1)) {
            bloqueio.Soltar();
            rascunho = 0;
        } else if (!bloqueio.Obtido()) {
            throw EBancoDados("A ligação com o banco de dados caiu. Tente de novo.", true);
        }
    }

    TTransacao transacao(banco);
    if (rascunho == 0)
        rascunho = nova_nfse(banco);
    std::optional<TRascunho> nota = ler_nfse(banco, rascunho);
    if (!nota)
        throw EBancoDados("Esta nota não está mais na lista: outra estação a enviou ou excluiu.");
    if (venda->codigo != ConsumidorNaoIdentificado)
        nota->tomador_codigo = venda->codigo;
    if (venda->codigo != 0 && venda->osnumero != 0) {
        if (const auto ordem = ler_ordem_servico(banco, venda->osnumero))
            nota->outras_infos = "Veículo: " + ordem->id2 + "  Placa: " + ordem->id1 + "  KM: " + ordem->id5;
    }
    gravar_nfse(banco, *nota, servicos.linhas);
    transacao.Commit();

    if (!servicos.sem_cadastro.isEmpty()) {
        operador.bip();
        operador.alerta_detalhe("Há serviços da receita que não estão no cadastro de serviços.",
                                "Complete a nota antes de transmitir: código do serviço, NBS e alíquota.",
                                servicos.sem_cadastro);
    }
    return rascunho;
}
