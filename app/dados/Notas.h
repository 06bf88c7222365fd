#pragma once

#include "app/dados/Registros.h"
#include <functional>
#include <optional>
#include <vector>

class TBanco;

inline constexpr char NotaSumiu[] = "Esta nota não está mais na lista: outra estação a enviou ou excluiu.";

// ---- Drafts ----
std::vector<TRascunho> listar_nfse(TBanco &banco);
std::optional<TRascunho> ler_nfse(TBanco &banco, int numero);
std::vector<TRascunho_linha> listar_nfse1(TBanco &banco, int numero);

// The draft with that DPS number; 0 when there is none.
int localizar_nfse(TBanco &banco, const QString &serie, const QString &documento_numero);

// Makes an empty draft (with a number when the settings reserve one) and returns its key.
int nova_nfse(TBanco &banco);
// Saves a draft with all its lines in one transaction and recomputes its totals. Without a key it is a new one; the
// keys are filled in. Raises when the draft is gone: another workstation sent or removed it.
void gravar_nfse(TBanco &banco, TRascunho &rascunho, std::vector<TRascunho_linha> &linhas);
void excluir_nfse(TBanco &banco, int numero);
// Recomputes a draft's totals from its lines.
void totalizar_nfse(TBanco &banco, int numero);
// The same sums without the database.
void totalizar(TRascunho &rascunho, const std::vector<TRascunho_linha> &linhas);

// ---- Archive ----
enum class TSituacao_filtro { Canceladas, Enviadas, NaoEnviadas, Todas };
enum class TOrdem_anfse { Natural, NumeroNFSe, DataEmissao, NumeroDPS };

struct TFiltro_anfse {
    QDate inicio, fim; // invalid: no limit
    TSituacao_filtro situacao = TSituacao_filtro::Todas;
    int tomador_codigo = 0; // given: name, CNPJ and IE are ignored
    QString nome, cnpj, ie; // contained, without regard to case and accents
    std::optional<int> ambiente;
};

struct TTotais_anfse {
    int notas = 0;
    int canceladas = 0, nao_enviadas = 0, em_duvida = 0; // among them, and in the sums
    double servicos = 0, imposto = 0;

    bool operator==(const TTotais_anfse &) const = default;
};

// The archive is long: a window takes the keys in order and reads only the rows it shows.
std::vector<int> listar_chaves_anfse(TBanco &banco, const TFiltro_anfse &filtro, TOrdem_anfse ordem);
std::vector<TNota_arquivada> listar_anfse(TBanco &banco, const std::vector<int> &chaves); // in the order of the keys
// The same rows, few at a time, each with its place from 1 on: an archive of years does not fit into memory.
void percorrer_anfse(TBanco &banco, const std::vector<int> &chaves,
                     const std::function<void(const TNota_arquivada &, int posicao)> &funcao);
TTotais_anfse totalizar_anfse(TBanco &banco, const TFiltro_anfse &filtro);
// The first of these rows whose invoice number begins with the figures; 0 when there is none.
int localizar_anfse_nNf(TBanco &banco, const TFiltro_anfse &filtro, TOrdem_anfse ordem, const QString &algarismos);
std::optional<TNota_arquivada> ler_anfse(TBanco &banco, int numero);
std::vector<TNota_linha> listar_anfse1(TBanco &banco, int numero);

// A DPS is known by environment, series and number together.
std::optional<TNota_arquivada> localizar_anfse(TBanco &banco, int ambiente, const QString &serie,
                                               const QString &documento_numero);
// Saves a row; without a key it takes the next one. Lines are replaced when given.
void gravar_anfse(TBanco &banco, TNota_arquivada &nota, const std::vector<TNota_linha> *linhas = nullptr);
std::vector<TNota_linha> linhas_para_arquivo(const std::vector<TRascunho_linha> &linhas);
void marcar_cancelada(TBanco &banco, int numero, const QString &arquivo_xml_cancelamento);
// Marks the row as issued, ends its doubt and removes its draft (0: none), all or nothing. Lines are replaced when
// given.
void concluir_anfse(TBanco &banco, TNota_arquivada &nota, int rascunho,
                    const std::vector<TNota_linha> *linhas = nullptr);
std::vector<TNota_arquivada> listar_anfse_sem_documento(TBanco &banco);

// ---- Sendings without an answer: an archive row that has one is in doubt ----
// The row as it is stored now, as a sending of that draft.
TEnvio envio_da_anfse(TBanco &banco, const TNota_arquivada &nota, int rascunho);
void inserir_envio(TBanco &banco, TEnvio &envio);
void gravar_dps_do_envio(TBanco &banco, const TEnvio &envio);
void excluir_envios(TBanco &banco, const std::vector<TEnvio> &envios);
std::vector<TEnvio> listar_envios(TBanco &banco, int numero); // of an archive row, the latest first
std::vector<TNota_arquivada> listar_duvidas(TBanco &banco);
// Those that came of this draft, under whatever number, and those under its number; in both environments.
std::vector<TNota_arquivada> listar_duvidas(TBanco &banco, const TRascunho &rascunho);
std::vector<TNota_arquivada> listar_duvidas_sem_rascunho(TBanco &banco);
