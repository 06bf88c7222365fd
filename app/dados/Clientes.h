#pragma once

#include "app/dados/Registros.h"
#include <optional>
#include <vector>

class TBanco;

enum class TOrdem_cliente { Codigo, Nome, Cnpj, Ie };
enum class TSim_nao_todos { Sim, Nao, Todos };

// Texts are compared without regard to case and accents.
struct TFiltro_cliente {
    QString palavras{}; // word beginnings, all in one of name, trade name, city, district, contact, reference, address
    QString nome{}, fantasia{}, bairro{}, cidade{}, uf{}, profissao{}; // begin with
    QString contato{}, email{}, fone{}, obs{};                         // contain
    QString expressao{};                                               // contained in any column
    TSim_nao_todos clientes = TSim_nao_todos::Todos, fornecedores = TSim_nao_todos::Todos;
};

// Codes, ascending, of the customers that have all the words as word beginnings in one field: for lists that are in
// memory already.
std::vector<int> clientes_com_palavras(TBanco &banco, const QString &palavras);
// The register is long: a window takes the keys in order and reads only the rows it shows.
std::vector<int> listar_chaves_clientes(TBanco &banco, const TFiltro_cliente &filtro, TOrdem_cliente ordem);
std::vector<TCliente> listar_clientes(TBanco &banco, const std::vector<int> &chaves); // in the order of the keys
std::optional<TCliente> ler_cliente(TBanco &banco, int codigo);
// The first customer, by name, whose name begins with the text; 0 when there is none.
int localizar_cliente_nome(TBanco &banco, const QString &inicio);
// By code, or by CPF or CNPJ (formatted or not); 0 when there is none.
int localizar_cliente(TBanco &banco, const QString &codigo_ou_documento);
// Whether another customer than this one has the document.
int cnpj_de_outro_cliente(TBanco &banco, int codigo, const QString &cnpj);

// A new customer: takes its code and id when they are empty, and returns the code.
int inserir_cliente(TBanco &banco, TCliente &cliente);
// Writes only the fields that differ from what was read: another workstation's changes to other fields stay.
void gravar_cliente(TBanco &banco, const TCliente &novo, const TCliente &lido);
// Fields that another workstation changed since the customer was read, and this one too, to another value.
struct TConflito_cliente {
    QString coluna;
    QString gravado, novo;
};
std::vector<TConflito_cliente> conflitos_cliente(TBanco &banco, const TCliente &novo, const TCliente &lido);
// Puts what was filled in or chosen in a form since `inicial` into another customer, who is registered already.
TCliente completar_cliente(const TCliente &registrado, const TCliente &formulario, const TCliente &inicial);
// "54", branch, code and check figure.
QString id_cliente(int filial, int codigo);

// Makes the search columns of rows that another program inserted or changed. Searches begin with it.
void completar_busca_clientes(TBanco &banco);

std::vector<TCliente_contato> listar_contatos(TBanco &banco, int codigo);
// With what was read, only the fields that differ are written.
void gravar_contato(TBanco &banco, TCliente_contato &contato, const TCliente_contato *lido = nullptr);
void excluir_contato(TBanco &banco, int id);

std::vector<TCliente_imagem> listar_imagens(TBanco &banco, int codigo);
void gravar_imagem(TBanco &banco, TCliente_imagem &imagem);
void excluir_imagem(TBanco &banco, int id);
