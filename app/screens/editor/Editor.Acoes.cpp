#include "app/screens/editor/Editor.Acoes.h"

#include "app/dados/Cadastros.h"
#include "app/dados/Configuracoes.h"
#include "app/dados/Contadores.h"
#include "app/dados/Dm.h"
#include "app/dados/Notas.h"
#include "app/emissao/Avisos.h"
#include "app/emissao/Conferencia.h"
#include "app/geral/Operador.h"

namespace {

void numerar(TBanco &banco, const TConfig_nf &config, TRascunho &rascunho)
{
    rascunho.serie = config.serie_da_dps();
    if (config.NFSE_Reservar_Numero)
        rascunho.documento_numero = QString::number(proximo_dps(banco));
}

} // namespace

void TEdicao::novo()
{
    rascunho = {};
    rascunho.data_emissao = QDate::currentDate();
    numerar(FDm.banco(), ler_confignf(FDm.banco()), rascunho);
    linhas.assign(1, {});
}

bool TEdicao::abrir(int numero)
{
    const std::optional<TRascunho> lido = reservar_rascunho(FDm.banco(), FOperador, numero, Bloqueio);
    if (!lido)
        return false;
    if (const auto duvidas = listar_duvidas(FDm.banco(), *lido); !duvidas.empty())
        avisar_duvida(FOperador, duvidas, {"Se ela foi emitida, o que for alterado agora não entra nela."});
    rascunho = Lido = *lido;
    linhas = LinhasLidas = listar_nfse1(FDm.banco(), numero);
    if (linhas.empty())
        linhas.emplace_back();
    return true;
}

TEdicao::TNumero TEdicao::reiniciar_numero()
{
    TBanco &banco = FDm.banco();
    conferir_bloqueio();
    TConferencia::TSituacao situacao;
    try {
        if (rascunho.numero != 0 && !listar_duvidas(banco, Lido).empty()) {
            const auto aviso = FOperador.aviso("Conferindo envio anterior...", "Aguarde !!!");
            situacao = TConferencia(FDm, FDmnfse, FOperador).conferir_rascunho(Lido);
        }
    } catch (const ENaoArquivada &erro) {
        avisar_nao_arquivada(FOperador, erro);
        return TNumero::Mantido;
    }
    if (situacao.emitida) {
        avisar_ja_emitida(FOperador, *situacao.emitida);
        return TNumero::Emitida;
    }

    bool reiniciar = false;
    if (!situacao.duvidas.empty()) {
        reiniciar = apesar_da_duvida(FOperador, situacao.duvidas, situacao.falha,
                                     "Com outro número ela pode ser emitida duas vezes. Reiniciar assim mesmo ?");
    } else {
        FOperador.bip();
        reiniciar = FOperador.alerta("O número da NFSe em edição será reiniciada ?!", 1);
    }
    // An issued draft is gone, so this one should be another invoice; only the operator can tell.
    const auto linha = localizar_anfse(banco, ler_confignf(banco).ambiente(), Lido.serie, Lido.documento_numero);
    if (reiniciar && !Lido.documento_numero.isEmpty() && linha && linha->enviada)
        reiniciar =
            FOperador.alerta(QString("Já há uma NFSe emitida com o número %1. Confira em \"NFSe's emitidas\" se "
                                     "não é esta mesma nota.\n\nEsta é outra nota e precisa de outro número ?")
                                 .arg(Lido.documento_numero),
                             1);
    if (!reiniciar)
        return TNumero::Mantido;
    rascunho.documento_numero.clear();
    return TNumero::Reiniciado;
}

void TEdicao::usar_servico(TRascunho_linha &linha, const TServico_cadastro &servico)
{
    TBanco &banco = FDm.banco();
    // What is not the former service's was typed or came from a sale: it stays.
    const TServico_cadastro anterior = ler_servico(banco, linha.codigo).value_or(TServico_cadastro());
    if (linha.valor_servico == 0 || linha.valor_servico == anterior.valor)
        linha.valor_servico = servico.valor;
    if (linha.descricao.isEmpty() || linha.descricao == anterior.descricao)
        linha.descricao = servico.descricao;
    linha.codigo = servico.codigo;
    linha.codigo_nbs = servico.codigo_nbs;
    linha.cnae = servico.cnae;
    linha.codigo_tribmunicipio = servico.codtribmun;
    linha.aliquota = servico.aliquota;
    linha.codigo_servico = servico.codigo_servico;
    if (linha.idcidade.toInt() <= 0)
        linha.idcidade = ler_confignf(banco).nfse_idcidade_preconfig.trimmed();
    if (linha.idcidade.isEmpty())
        linha.idcidade = ler_sistema(banco).idcidade;
    if (linha.qtde == 0)
        linha.qtde = 1;
}

// A connection that was lost meanwhile took the lock along.
void TEdicao::conferir_bloqueio()
{
    if (rascunho.numero == 0 || Bloqueio.Obtido())
        return;
    TBanco &banco = FDm.banco();
    Bloqueio = TBloqueio(banco, TObjeto_bloqueio::Rascunho, rascunho.numero);
    if (!Bloqueio.Obtido())
        throw EBancoDados(nota_em_uso(Bloqueio));
    if (ler_nfse(banco, rascunho.numero) == Lido && listar_nfse1(banco, rascunho.numero) == LinhasLidas)
        return;
    Bloqueio.Soltar();
    throw EBancoDados("A ligação com o banco de dados caiu, e outra estação mudou esta nota. Volte e abra-a de novo.");
}

void TEdicao::salvar()
{
    TBanco &banco = FDm.banco();
    conferir_bloqueio();
    TRascunho novo = rascunho;
    std::vector<TRascunho_linha> novas = linhas;
    TTransacao transacao(banco);
    if (novo.documento_numero.isEmpty())
        numerar(banco, ler_confignf(banco), novo);
    gravar_nfse(banco, novo, novas);
    transacao.Commit();
    rascunho = Lido = novo;
    linhas = LinhasLidas = novas;
}
