#pragma once

#include <QDate>
#include <QString>
#include <QTime>
#include <optional>
#include <vector>

// Plain records of the database's rows. The members have the columns' names; what stands under "read only" is looked
// up or computed when reading and never written. An integer 0 in a column for codes means "none" (stored as null).

// The company's one record.
struct TSistema {
    QString cnpj, im, razao, fantasia, ie, endereco, nro, cep, bairro, complemento, cidade, uf;
    QString idcidade; // seven-figure IBGE code
    QString telefone, email, cnpjprefeitura;
    int filial = 0;
    // read only: only the counters' functions change them
    std::optional<int> dps, movimento, CLI_Numero_sequencial;
};

// The company's invoice settings.
struct TConfig_nf {
    QString serie;    // certificate serial number
    int operacao = 0; // 0 test environment, any other production
    int crt = 0;      // 0 not chosen yet, 1 ME/EPP, 2 not optant, 4 MEI
    QString nfse_serie;
    bool aliqfixasreformatrib2026 = false;
    bool NFSE_Reservar_Numero = false;

    bool smtp_enviar = false;
    QString smtp_servidor;
    int smtp_porta = 0;
    int smtp_seguranca = 0; // 0 STARTTLS, 1 TLS from the start, 2 none
    QString smtp_usuario;   // its password is a secret: see TSegredos
    QString smtp_remetente; // empty: the company's e-mail
    QString smtp_copia;

    bool desconto_so_prodos = false;
    bool nfse_juntarserv_primeiroitem = false;
    bool nfse_juntarserv_preconfig = false;
    QString nfse_codigoserv_preconfig, nfse_codigo_servico_preconfig, nfse_codigo_nbs_preconfig;
    QString nfse_descricao_preconfig, nfse_discriminacao_preconfig, nfse_cod_tribmun_preconfig;
    QString nfse_idcidade_preconfig, nfse_cnae;

    // Public look-up services; {cep} and {cnpj} stand for what is asked.
    QString endereco_cep, endereco_cnpj;
    QString endereco_participante; // empty: customers are not shared

    int ambiente() const { return operacao == 0 ? 0 : 1; } // as the archive stores it
    QString serie_da_dps() const { return nfse_serie.trimmed().isEmpty() ? QStringLiteral("1") : nfse_serie.trimmed(); }
};

// What belongs to this workstation alone: folders, printer, camera, database, file server, certificate file.
struct TPath {
    QString dados; // data folder of a shared database: a folder, or the folder on the file server
    QString NFSe_Pasta_xml;
    bool nfse_preview = false;
    bool nfe_preview = false;
    QString nfse_pasta_logo, nfse_pasta_logo_prefeitura;
    bool nfse_imprimir_canhoto = false;
    QString NFse_Nome_Impressora;
    QString CAMERA_Host_IP;

    QString banco_servidor; // empty: the database embedded in the program
    int banco_porta = 0;
    QString banco_nome, banco_usuario;
    QString arquivos_endereco; // WebDAV address; empty: stored documents are ordinary files
    QString arquivos_usuario;
    QString certificado_arquivo; // PFX file; empty: the one of the settings' serial number
};

// What a draft, its sendings and its archive row tell alike.
struct TPartes_e_valores {
    int tomador_codigo = 0, intermediario_codigo = 0;
    double valorservicos = 0, BaseCalculo = 0, Aliquota = 0, ValorISS = 0, ValorIssRetido = 0, ValorLiquidoNfse = 0;

    TPartes_e_valores &partes_e_valores() { return *this; } // to be copied as a whole
    bool operator==(const TPartes_e_valores &) const = default;
};

// Read only: taker and intermediary of a draft or an archive row, as the customers have them.
struct TPartes {
    QString cnpj, ie, nome, telefone, cep, endereco, nro, complemento, bairro, cidade, uf, email;
    QString cnpj_intermediario, ie_intermediario, nome_intermediario, telefone_intermediario, cep_intermediario,
        endereco_intermediario, nro_intermediario, complemento_intermediario, bairro_intermediario,
        cidade_intermediario, uf_intermediario, email_intermediario;

    bool operator==(const TPartes &) const = default;
};

// A draft: an invoice that was not issued yet (table nfse).
struct TRascunho : TPartes_e_valores, TPartes {
    int numero = 0;
    QString serie;
    QDate data_emissao;
    QString documento_numero; // DPS number; empty until one is taken
    QString nNf, numero_lote;
    double valordeducoes = 0, aliquotapis = 0, aliquotacofins = 0, valorinss = 0, valorir = 0, valorcsll = 0;
    double outrasretencoes = 0;
    QString outras_infos;

    // What goes into the invoice but not into the archive, as a text to compare.
    QString detalhes() const;

    bool operator==(const TRascunho &) const = default;
};

// A service line of an archived invoice (table anfse1) or of a sending (envio1).
struct TNota_linha {
    int id = 0; // the line's own key
    int numero = 0;
    int codigo = 0;
    QString codigo_servico, codigo_nbs, descricao, codigo_tribmunicipio, idcidade;
    double valorservicos = 0; // net value of the line
    double ValorDeducoes = 0;
    double DescontoIncondicionado = 0, DescontoCondicionado = 0; // percentages
    double valor_servico = 0;                                    // unit value
    double qtde = 1;
    QString cnae;
    double aliquota = 0; // percentage

    bool operator==(const TNota_linha &) const = default;
};

// A service line of a draft (table nfse1).
struct TRascunho_linha : TNota_linha {
    QString Discriminacao;
    double outrasretencoes = 0, valorinss = 0, valorir = 0, valorcsll = 0;

    // read only
    QString desccodserv;
    // Each rounded to cents, so that the sums are those of the amounts shown.
    double vl_total() const; // quantity times unit value; an empty quantity counts as 1
    double vl_desconto_condicionado() const;
    double vl_desconto_incondicionado() const;
    double vl_liquido_total() const;

    bool operator==(const TRascunho_linha &) const = default;
};

// An invoice built for sending or issued (table anfse).
struct TNota_arquivada : TPartes_e_valores, TPartes {
    int numero = 0;
    int ambiente = 0; // 0 test, 1 production: the invoices of both share the archive
    QString serie;
    QDate data_emissao;
    QString documento_numero; // DPS number
    qint64 nNf = 0;           // number of the issued invoice; 0 until then
    bool enviada = false;
    QString numero_lote;
    QString chnfs, chdps;
    QString arquivo_xml_antes_de_enviar, arquivo_xml_enviado;
    bool cancelada = false;
    QString Arquivo_XML_Cancelamento;
    bool sem_documento = false; // issued, but its document is still to be stored

    // read only
    bool em_duvida = false; // a sending of it got no answer: it may be issued
    QString email_nfe;      // of the taker
    QString statusenviada() const
    {
        return enviada ? QStringLiteral("OK") : em_duvida ? QStringLiteral("?") : QString();
    }
    QString statuscancelada() const { return cancelada ? QStringLiteral("Cancelada") : QString(); }
    QString situacao() const
    {
        return em_duvida   ? QStringLiteral("Em dúvida")
               : !enviada  ? QStringLiteral("Não enviada")
               : cancelada ? QStringLiteral("Cancelada")
                           : QStringLiteral("Normal");
    }
};

// A DPS that went out and got no worded answer so far (table envio), with what its archive row held then.
struct TEnvio : TPartes_e_valores {
    int id = 0;
    int numero = 0;                  // the archive row
    int rascunho = 0;                // the draft, which may be gone or have another number by now
    qint64 momento = 0;              // seconds since 1970
    QString dps;                     // the document; empty when an older version sent it and left it in the row's file
    QString detalhes;                // TRascunho::detalhes(); empty when they are not known
    std::vector<TNota_linha> linhas; // table envio1
};

// Where the invoices of a customer, or of the taker of an archived one, are mailed to.
template <class T> QString email_das_notas(const T &cliente)
{
    return cliente.email_nfe.isEmpty() ? cliente.email : cliente.email_nfe;
}

// A customer or supplier.
struct TCliente {
    int codigo = 0;
    QString id, nome, fantasia, endereco, numero, complemento, bairro, cep, cidade, uf, fone;
    QString email, email_nfe, email_financeiro, contato, pagina;
    QString cnpj; // formatted CNPJ or CPF
    QString ie, im;
    QDate dtnascim;
    QString pai, mae, conjuge, referencia, naturalidade;
    double limite = 0;
    bool limitar = false, cliente = false, fornecedor = false, bloqueio = false, alerta = false;
    QDate datacadastro;
    int servico_codigo = 0;
    bool servico_cobrar_taxa = false;
    int codigo_representante = 0;
    QDate data_alteracao;
    QTime hora_alteracao;
    QString obs, profissao;

    // read only
    QString servico_descricao;
    double servico_valor = 0;
    QString nome_representante;
};

struct TCliente_contato {
    int id = 0;
    int codigo = 0; // the customer
    QString nome, descricao, telefone, email;
};

struct TCliente_imagem {
    int id = 0;
    int codigo = 0; // the customer
    QString descricao, arquivo;
};

struct TCidade {
    QString id; // IBGE code
    QString codigouf, uf;
    int codigo = 0;
    QString cidade;
};

struct TServico_cadastro {
    int codigo = 0;
    QString descricao;
    double valor = 0;
    QString grupo, subgrupo, codigo_servico, codigo_nbs, descnbs, cnae, codtribmun;
    double aliquota = 0; // percentage
};

struct TFuncionario {
    int codigo = 0;
    QString nome;
};

// A row of the registers nbs and classemo.
struct TCodigo_descricao {
    QString codigo, descricao;
};

// A sale of the sales system (table cupom).
struct TVenda {
    int numero = 0;
    int osnumero = 0;
    QDate data;
    QTime hora;
    int codigo = 0; // the customer
    double servicos = 0, desconto = 0, total = 0;
    int atendente = 0, vendedor = 0;
    bool marca = false;
    QString chave_compra;

    // read only
    QString nome, nomeatendente, nomevendedor;
    // The discount in per cent. The column holds money when it leads from the gross to the net total.
    double vl_descontos_geral() const;
};

struct TVenda_linha {
    int id = 0;
    int numero = 0;
    QString codigo, descricao;
    double valor = 0, desconto = 0, vlliquido = 0, qtde = 0;
    double total_bruto() const; // to the cent
    double total_liquido() const;
};

struct TOrdem_servico {
    int numero = 0;
    QString id1; // plate
    QString id2; // vehicle
    QString id5; // kilometres
};

// What the look-up of a company returns.
struct TCadastro_cliente {
    bool consultou = false;
    QString codigo, cnpj, ie, nome, fantasia, endereco, numero, complemento, bairro, cep, cidade, uf, fone, email;
};

// What the look-up of a postal code returns.
struct TEndereco_cep {
    bool definido = false;
    QString cep, logradouro, numero, complemento, bairro, cidade, uf;
    double latitude = 0, longitude = 0;
};
