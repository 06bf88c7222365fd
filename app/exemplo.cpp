// Fills the data folder with an invented company, so that a newcomer has something to issue. scripts/run starts it with
// the address of the stand-in: postal codes and companies are looked up there too.

#include "app/dados/Cadastros.h"
#include "app/dados/Clientes.h"
#include "app/dados/Configuracoes.h"
#include "app/dados/Dm.h"
#include "app/dados/Notas.h"

#include <QCoreApplication>
#include <cstdio>

namespace {

void cadastrar_empresa(Tdm &dm)
{
    const TSistema lido = ler_sistema(dm.banco());
    TSistema s = lido;
    s.cnpj = "11.222.333/0001-81";
    s.razao = "ARAUCÁRIA SOLUÇÕES LTDA";
    s.fantasia = "ARAUCÁRIA SOLUÇÕES";
    s.endereco = "RUA DAS GRALHAS";
    s.nro = "120";
    s.bairro = "CENTRO";
    s.cep = "80010-000";
    s.cidade = "CURITIBA";
    s.uf = "PR";
    s.idcidade = "4106902";
    s.telefone = "(41) 3000-0000";
    s.email = "contato@araucaria.example";
    gravar_sistema(dm.banco(), s, lido);

    const TConfig_nf config_lida = ler_confignf(dm.banco());
    TConfig_nf config = config_lida;
    config.crt = 1;
    config.operacao = 0;
    gravar_confignf(dm.banco(), config, config_lida);

    TPath path = dm.ler_path();
    path.certificado_arquivo = dm.caminho("empresa.pfx");
    dm.gravar_path(path);
}

// Without an address nothing is looked up: a trial never leaves this computer.
void definir_consultas(TBanco &banco, const QString &endereco)
{
    const TConfig_nf lido = ler_confignf(banco);
    TConfig_nf novo = lido;
    novo.endereco_cep = endereco.isEmpty() ? QString() : endereco + "/cep/{cep}";
    novo.endereco_cnpj = endereco.isEmpty() ? QString() : endereco + "/cnpj/{cnpj}";
    gravar_confignf(banco, novo, lido);
}

void cadastrar_clientes(TBanco &banco)
{
    struct TLinha {
        const char *cnpj, *nome, *endereco, *numero, *bairro, *cep, *cidade, *uf, *fone, *email;
    };
    for (const TLinha &l : {
             TLinha{"12.345.678/0001-95", "PADARIA TRIGO DOURADO LTDA", "RUA DO COMÉRCIO", "45", "CENTRO", "80020-000",
                    "CURITIBA", "PR", "(41) 3111-0001", "financeiro@trigodourado.example"},
             TLinha{"99.888.777/0001-00", "CLÍNICA VIDA LEVE LTDA", "AVENIDA DAS FLORES", "900", "JARDINS", "01310-000",
                    "SÃO PAULO", "SP", "(11) 3222-0002", "contas@vidaleve.example"},
             TLinha{"55.444.333/0001-00", "TRANSPORTES SERRA AZUL LTDA", "RODOVIA DO CAFÉ", "KM 12",
                    "DISTRITO INDUSTRIAL", "89201-000", "JOINVILLE", "SC", "(47) 3333-0003",
                    "fiscal@serraazul.example"},
             TLinha{"123.456.789-09", "MARIA APARECIDA DOS SANTOS", "RUA DAS ACÁCIAS", "7", "BATEL", "80420-000",
                    "CURITIBA", "PR", "(41) 99999-0004", ""},
         }) {
        TCliente c;
        c.cnpj = l.cnpj;
        c.nome = c.fantasia = l.nome;
        c.endereco = l.endereco;
        c.numero = l.numero;
        c.bairro = l.bairro;
        c.cep = l.cep;
        c.cidade = l.cidade;
        c.uf = l.uf;
        c.fone = l.fone;
        c.email = l.email;
        c.cliente = true;
        c.datacadastro = QDate::currentDate();
        inserir_cliente(banco, c);
    }
}

void cadastrar_servicos(TBanco &banco)
{
    struct TLinha {
        const char *descricao;
        double valor;
        const char *grupo, *codigo_servico, *codigo_nbs;
    };
    for (const TLinha &l : {
             TLinha{"DESENVOLVIMENTO DE SISTEMA", 180, "SISTEMAS", "010101", "115022000"},
             TLinha{"SUPORTE TÉCNICO MENSAL", 650, "SISTEMAS", "010701", "115013000"},
             TLinha{"CONSULTORIA EM GESTÃO", 250, "CONSULTORIA", "170101", "114011100"},
             TLinha{"MANUTENÇÃO DE COMPUTADOR", 120, "OFICINA", "140101", "120012000"},
         }) {
        TServico_cadastro s;
        s.descricao = l.descricao;
        s.valor = l.valor;
        s.grupo = l.grupo;
        s.codigo_servico = l.codigo_servico;
        s.codigo_nbs = l.codigo_nbs;
        if (const auto nbs = ler_nbs(banco, s.codigo_nbs))
            s.descnbs = nbs->descricao;
        s.aliquota = 6;
        gravar_servico(banco, s);
    }
}

void fazer_rascunho(TBanco &banco, int cliente, int servico, double quantidade)
{
    const std::optional<TServico_cadastro> s = ler_servico(banco, servico);
    if (!s)
        return;
    TRascunho rascunho;
    rascunho.serie = ler_confignf(banco).serie_da_dps();
    rascunho.data_emissao = QDate::currentDate();
    rascunho.tomador_codigo = cliente;
    TRascunho_linha linha;
    linha.codigo = s->codigo;
    linha.descricao = linha.Discriminacao = s->descricao;
    linha.codigo_servico = s->codigo_servico;
    linha.codigo_nbs = s->codigo_nbs;
    linha.idcidade = ler_sistema(banco).idcidade;
    linha.valor_servico = s->valor;
    linha.aliquota = s->aliquota;
    linha.qtde = quantidade;
    std::vector<TRascunho_linha> linhas{linha};
    gravar_nfse(banco, rascunho, linhas);
}

// Sales as the sales system beside the program records them.
void registrar_vendas(TBanco &banco, const std::vector<int> &clientes)
{
    banco.Executar("insert into funcion (nome) values ('PAULO'), ('RENATA')");
    int numero = 100;
    for (const auto &[cliente, servico, quantidade] :
         {std::tuple{clientes.at(0), 4, 2.0}, {clientes.at(2), 2, 1.0}, {clientes.at(3), 4, 1.0}}) {
        const std::optional<TServico_cadastro> s = ler_servico(banco, servico);
        if (!s)
            continue;
        ++numero;
        const double total = s->valor * quantidade;
        banco.Executar("insert into cupom (numero,data,hora,codigo,servicos,desconto,total,atendente,vendedor,marca) "
                       "values (?,?,?,?,?,0,?,1,2,false)",
                       {numero, QDate::currentDate(), QTime(10, 30), cliente, total, total});
        banco.Executar(
            "insert into cupom3 (numero,codigo,descricao,valor,desconto,vlliquido,qtde) values (?,?,?,?,0,?,?)",
            {numero, QString::number(servico), s->descricao, s->valor, s->valor, quantidade});
    }
}

} // namespace

int main(int argc, char **argv)
{
    QCoreApplication programa(argc, argv);
    try {
        Tdm dm;
        dm.AbrirBanco();
        TBanco &banco = dm.banco();
        TTransacao transacao(banco);
        if (ler_sistema(banco).cnpj.isEmpty()) {
            cadastrar_empresa(dm);
            cadastrar_clientes(banco);
            cadastrar_servicos(banco);
            registrar_vendas(banco, listar_chaves_clientes(banco, {}, TOrdem_cliente::Codigo));
        }
        definir_consultas(banco, programa.arguments().value(1));
        const std::vector<int> clientes = listar_chaves_clientes(banco, {}, TOrdem_cliente::Codigo);
        if (listar_nfse(banco).empty() && clientes.size() >= 4) {
            fazer_rascunho(banco, clientes[0], 2, 1);
            fazer_rascunho(banco, clientes[1], 3, 6);
            fazer_rascunho(banco, clientes[2], 1, 20);
            fazer_rascunho(banco, clientes[3], 4, 1);
        }
        transacao.Commit();
        return 0;
    } catch (const std::exception &e) {
        std::fprintf(stderr, "%s\n", e.what());
        return 1;
    }
}
