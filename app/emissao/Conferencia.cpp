#include "app/emissao/Conferencia.h"

#include "app/dados/Configuracoes.h"
#include "app/dados/Dm.h"
#include "app/dados/Notas.h"
#include "app/emissao/Dmnfse.h"
#include "app/emissao/Pendencias.h"
#include "app/externos/ArquivosServidor.h"
#include "app/geral/Inscricoes.h"
#include "app/geral/Textos.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeXProviderBase.h"

#include <algorithm>

namespace {

QString q(const std::string &t) { return QString::fromStdString(t); }

// The service did not say whether the invoice exists. Nothing may be sent again before it has.
class ESituacaoDesconhecida : public std::runtime_error {
public:
    using std::runtime_error::runtime_error;
};

bool mesma_nota(const TNFSe &a, const TNFSe &b)
{
    const auto documento = [](const TNFSe &n) { return so_documento(q(n.Tomador.IdentificacaoTomador.CpfCnpj)); };
    return arredondar(a.Servico.Valores.ValorServicos, -2) == arredondar(b.Servico.Valores.ValorServicos, -2) &&
           documento(a) == documento(b);
}

// The same day, or around the same midnight.
bool mesma_data(const TNFSe &a, const TNFSe &b)
{
    const TDataHora da = a.DataEmissaoRps.SomenteData(), db = b.DataEmissaoRps.SomenteData();
    return da.Vazia() || db.Vazia() || (da <= db.SomarDias(1) && db <= da.SomarDias(1));
}

} // namespace

// Identifiers come with and without the letters in front.
bool mesma_dps(const QString &a, const std::string &b)
{
    const auto numero = [](QString id) { return id.startsWith("DPS") ? id.mid(3) : id; };
    return a.isEmpty() || b.empty() || numero(a) == numero(q(b));
}

TConferencia::TSituacao TConferencia::consultar_emissao(const TNota_arquivada &linha)
{
    TNFSeX &nfse = FDmnfse.nfse;
    FDmnfse.configurar_componente_nfse(FDm, linha.ambiente);
    std::string chave = linha.chnfs.toStdString();
    if (!linha.chdps.isEmpty()) {
        const QString dps = linha.chdps.startsWith("DPS") ? linha.chdps : "DPS" + linha.chdps;
        nfse.ConsultarDPSPorChave(dps.toStdString());
        const TNFSeConsultaNFSeporRpsResponse &consulta = nfse.WebService.ConsultaNFSeporRps;
        chave = consulta.idNota;
        if (chave.empty()) {
            std::string motivo;
            for (const TNFSeEventoCollectionItem &erro : consulta.Erros) {
                if (erro.Codigo == "E2404")
                    return TSituacao::NaoEmitida;
                motivo += (motivo.empty() ? "" : "\n") + Aparar(erro.Codigo + " " + erro.Descricao);
            }
            throw ESituacaoDesconhecida(motivo);
        }
    }

    // What was sent, not what the draft holds now.
    TNFSe enviada;
    TLeitura leitura{};
    QString falha;
    const QString &arquivo = linha.arquivo_xml_antes_de_enviar;
    const std::string dpsEnviada = ler_texto_servidor(FDm, pasta_nfse(FDm), arquivo, &leitura, &falha);
    if (leitura == TLeitura::Falhou && !arquivo.isEmpty())
        throw ESituacaoDesconhecida(falha.toStdString());
    if (!dpsEnviada.empty()) {
        TtpXML tipo{};
        std::string texto;
        nfse.ProvedorSelecionado().LerXML(dpsEnviada, enviada, tipo, texto);
    } else {
        enviada.Servico.Valores.ValorServicos = linha.valorservicos;
        enviada.Tomador.IdentificacaoTomador.CpfCnpj = so_documento(linha.cnpj).toStdString();
        const QDate data = linha.data_emissao;
        enviada.DataEmissaoRps = TDataHora::De(data.year(), data.month(), data.day());
    }

    nfse.NotasFiscais.Clear();
    nfse.ConsultarNFSePorChave(chave);
    if (nfse.NotasFiscais.Count() == 0 || !nfse.NotasFiscais.Items(0).TemXmlNfse())
        throw ESituacaoDesconhecida("Esta DPS já gerou a NFS-e de chave " + chave +
                                    ", mas o documento não pôde ser obtido agora. Tente de novo mais tarde.");
    TNotaFiscal &nota = nfse.NotasFiscais.Items(0);
    nota.NFSe.infNFSe.ID = chave;
    if (!mesma_dps(linha.chdps, nota.NFSe.InfID.ID))
        throw ESituacaoDesconhecida("O serviço respondeu com a NFS-e de outra DPS.");
    if (!mesma_nota(enviada, nota.NFSe))
        return TSituacao::NumeroDeOutra;
    // Another program may have billed this customer the same amount last month; or a restored database has forgotten
    // the invoice.
    if (!mesma_data(enviada, nota.NFSe) &&
        !FOperador.alerta(QString("A NFS-e %1, de %2, tem este número, o mesmo valor e o mesmo tomador.\n\n"
                                  "É esta mesma nota, que já foi emitida ?")
                              .arg(q(nota.NFSe.Numero), q(DataParaTexto(nota.NFSe.DataEmissaoRps, "dd/mm/yyyy"))),
                          1))
        return TSituacao::NumeroDeOutra;
    return TSituacao::Emitida;
}

TNota_arquivada TConferencia::concluir_consultada(const TNota_arquivada &linha, int rascunho)
{
    return TPendencias(FDm, FDmnfse, FOperador).concluir(FDmnfse.nfse.NotasFiscais.Items(0), linha, rascunho);
}

TConferencia::TSituacao TConferencia::conferir_envio_anterior(TRascunho &r)
{
    if (r.documento_numero.isEmpty())
        return TSituacao::NuncaEnviada;
    TBanco &banco = FDm.banco();
    const int ambiente = ler_confignf(banco).operacao;
    // Who tries something in the test environment may have an open sending in production.
    if (ambiente == 0) {
        const auto producao = localizar_anfse(banco, 1, r.serie, r.documento_numero);
        if (producao && !producao->enviada && conferir_envio(*producao, r) == TSituacao::Emitida)
            return TSituacao::Emitida;
    }
    const std::optional<TNota_arquivada> linha = localizar_anfse(banco, ambiente, r.serie, r.documento_numero);
    if (linha && linha->enviada)
        return TSituacao::Emitida;
    const TSituacao situacao = linha ? conferir_envio(*linha, r) : TSituacao::NuncaEnviada;
    if (situacao == TSituacao::NumeroDeOutra) {
        FOperador.bip();
        FOperador.alerta_detalhe(
            QString("O número %1 da série %2 já foi usado por outro programa.").arg(r.documento_numero, r.serie),
            "Esta nota não foi emitida.",
            {QString("A NFS-e %1 tem outro valor, outro tomador ou outra data.")
                 .arg(q(FDmnfse.nfse.NotasFiscais.Items(0).NFSe.Numero)),
             ReinicieONumero});
    }
    return situacao;
}

// Finishes the draft when the row turns out to be issued.
TConferencia::TSituacao TConferencia::conferir_envio(const TNota_arquivada &linha, const TRascunho &r)
{
    if (linha.chdps.isEmpty())
        return TSituacao::NuncaEnviada;
    TSituacao situacao{};
    try {
        situacao = consultar_emissao(linha);
    } catch (const ESituacaoDesconhecida &e) {
        throw ESituacaoDesconhecida("Não foi possível saber se esta nota já foi emitida num envio anterior, e por "
                                    "isso ela ficou como está.\n" +
                                    std::string(e.what()));
    }
    if (situacao != TSituacao::Emitida)
        return situacao;
    TBanco &banco = FDm.banco();
    const bool alterada =
        r.tomador_codigo != linha.tomador_codigo || r.intermediario_codigo != linha.intermediario_codigo ||
        !std::ranges::equal(linhas_para_arquivo(listar_nfse1(banco, r.numero)), listar_anfse1(banco, linha.numero),
                            [](TNota_linha a, const TNota_linha &b) {
                                a.id = b.id;
                                a.numero = b.numero;
                                return a == b;
                            });
    const TNota_arquivada emitida = concluir_consultada(linha, r.numero);
    if (alterada)
        FOperador.alerta_detalhe(QString("A NFSe %1 já estava emitida.").arg(emitida.nNf),
                                 "O que foi alterado depois do envio não entrou nela.",
                                 {"Confira a nota emitida. Se ela não serve, cancele-a e emita outra."});
    return TSituacao::Emitida;
}

bool TConferencia::excluir_rascunho(int numero)
{
    TBanco &banco = FDm.banco();
    const TBloqueio bloqueio(banco, TObjeto_bloqueio::Rascunho, numero);
    if (!bloqueio.Obtido()) {
        FOperador.alerta("Esta nota está em uso por " + bloqueio.EmUsoPor() + ".");
        return false;
    }
    std::optional<TRascunho> rascunho = ler_nfse(banco, numero);
    if (!rascunho)
        return true;
    if (conferir_envio_anterior(*rascunho) == TSituacao::Emitida) {
        FOperador.alerta("Esta nota está emitida e foi para o arquivo. Para anulá-la, cancele-a.");
        return false;
    }
    excluir_nfse(banco, numero);
    return true;
}
