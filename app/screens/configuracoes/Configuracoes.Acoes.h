#pragma once

#include "app/dados/Configuracoes.h"
#include "app/dados/Contadores.h"
#include "app/geral/Operador.h"
#include <QMap>
#include <QString>

class Tdm;

// All settings of the program as one window shows them.
struct TConfiguracoes_programa {
    TSistema sistema, sistema_lido;
    TConfig_nf config, config_lido;
    TPath path, path_lido;
    QMap<QString, QString> senhas; // only those that were typed
    QString proximo_dps, proximo_dps_lido;
    QString empresa; // the document of the company whose data these are; empty while all was typed
};

TConfiguracoes_programa ler_configuracoes(Tdm &dm);

// A setting that cannot be saved as it is.
struct TProblema {
    QString campo; // name of the edit; empty: none
    QString texto;
};
TProblema conferir_configuracoes(Tdm &dm, TConfiguracoes_programa &c);
// Settings that may be left for later, but without which no invoice is issued; the field is that of the first one.
TProblema falta_para_emitir(const TConfiguracoes_programa &c);

// Saves all; a database that was changed is opened. False when the operator turned back.
bool gravar_configuracoes(Tdm &dm, TConfiguracoes_programa &c, TOperador &operador);

// Whether the certificate opens, is valid and belongs to the company: a text for the operator, and whether it can sign.
struct TSituacao_certificado {
    bool serve = false;
    bool de_outra_empresa = false;
    QString texto;
};
// Asks for its password, unless that was typed in this run already.
TSituacao_certificado conferir_certificado(const QString &arquivo, const QString &cnpj);

// Company data and address from the public look-ups; false when nothing was found, with the reason.
bool preencher_pelo_cnpj(Tdm &dm, TConfiguracoes_programa &configuracoes, QString *motivo);
bool preencher_pelo_cep(Tdm &dm, TSistema &sistema);
