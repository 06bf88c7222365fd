#pragma once

#include "app/dados/Registros.h"

#include <QDateTime>
#include <optional>
#include <stdexcept>
#include <vector>

class TBanco;
class TDataHora;
class TNFSe;

// Something in the draft, the registers or the settings keeps the invoice from being sent: the text names it.
class EDadosDaNota : public std::runtime_error {
public:
    explicit EDadosDaNota(const QString &texto) : std::runtime_error(texto.toStdString()) {}
};

// Everything that an invoice is made of.
struct TDados_nota {
    TSistema sistema;
    TConfig_nf confignf;
    TRascunho rascunho;
    std::vector<TRascunho_linha> linhas;
    std::optional<TCliente> tomador, intermediario;
    QString idcidade_tomador, idcidade_intermediario; // IBGE codes
    QDateTime agora;
    bool declarar_aliquota = false; // of the ISS; the service knows it, but for cities outside the national system
};

inline constexpr int TamanhoDescricao = 2000; // what a DPS takes
// What the operator is told of a description that does not fit into a DPS; empty when it does.
QString excesso_da_descricao(const QString &descricao);

// A time that the service takes for the present.
TDataHora hora_para_o_servico(const QDateTime &agora, const QString &uf);

TDados_nota ler_dados_nota(TBanco &banco, const TRascunho &rascunho);
// Fills the invoice that the service will get. Several lines become one service: descriptions joined, amounts added up.
void montar_nfse(const TDados_nota &dados, TNFSe &nota);
// The other way: the service of a document as one line. Code in the register, CNAE and rate are those of `arquivadas`.
TRascunho_linha linha_da_nota(const TNFSe &nota, const std::vector<TNota_linha> &arquivadas);
