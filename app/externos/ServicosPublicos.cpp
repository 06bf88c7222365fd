#include "app/externos/ServicosPublicos.h"

#include "app/dados/Configuracoes.h"
#include "app/dados/Dm.h"
#include "app/geral/Inscricoes.h"
#include "app/geral/Textos.h"
#include "dfe/DFeHttp.h"
#include "dfe/DFeJson.h"

namespace {

QString texto(const TJsonValor &json, const char *nome) { return aparado(json[nome].Texto()); }

// Raises EDFeException without an answer; a null value when the answer is no JSON.
TJsonValor consultar(const QString &pasta_certificados, const std::function<void()> &ao_esperar,
                     const QString &endereco, int *status)
{
    THttpPedido pedido;
    pedido.URL = endereco.toStdString();
    pedido.Cabecalhos = {{"Accept", "application/json"}};
    pedido.TimeOut = 15000;
    pedido.PastaCertificados = pasta_certificados.toStdString();
    const THttpResposta resposta = THttp::Enviar(pedido, ao_esperar);
    *status = resposta.Status;
    TJsonValor json;
    TJsonValor::TentarLer(resposta.Corpo, json);
    return json;
}

QString com_codigo(const TJsonValor &atividade)
{
    const QString codigo = texto(atividade, "code"), descricao = texto(atividade, "text");
    return so_numeros(codigo).toLongLong() == 0 ? QString() : codigo + " - " + descricao;
}

} // namespace

void consultar_cep(Tdm &dm, const QString &cep, const QString &uf, TEndereco_cep &endereco)
{
    endereco = {};
    const QString servico = ler_confignf(dm.banco()).endereco_cep;
    if (!cep_valido(cep) || servico.isEmpty())
        return;
    try {
        int status = 0;
        const TJsonValor json = consultar(dm.caminho("certificados"), dm.AoEsperar,
                                          QString(servico).replace("{cep}", so_numeros(cep)), &status);
        // An unknown code is answered with 200 and {"erro": true}; some versions write "true".
        if (status != 200 || !json.EhObjeto() || json.Tem("erro") || texto(json, "localidade").isEmpty())
            return;
        if (!uf.trimmed().isEmpty() && texto(json, "uf").compare(uf.trimmed(), Qt::CaseInsensitive) != 0)
            return;
        endereco.definido = true;
        endereco.cep = formatar_cep(cep);
        endereco.logradouro = texto(json, "logradouro").toUpper();
        endereco.bairro = texto(json, "bairro").toUpper();
        endereco.cidade = texto(json, "localidade").toUpper();
        endereco.uf = texto(json, "uf").toUpper();
    } catch (const EDFeException &) {
        // The operator types the address: nothing depends on this service.
    }
}

TEmpresa consultar_empresa(Tdm &dm, const QString &cnpj)
{
    return consultar_empresa(ler_confignf(dm.banco()).endereco_cnpj, dm.caminho("certificados"), cnpj, dm.AoEsperar);
}

TEmpresa consultar_empresa(const QString &servico, const QString &pasta_certificados, const QString &cnpj,
                           const std::function<void()> &ao_esperar)
{
    TEmpresa empresa;
    if (servico.isEmpty()) {
        empresa.motivo = "Não há endereço de consulta de CNPJ nas configurações.";
        return empresa;
    }
    if (!cnpj_valido(cnpj)) {
        empresa.motivo = "O CNPJ digitado é inválido !";
        return empresa;
    }
    int status = 0;
    TJsonValor json;
    try {
        json =
            consultar(pasta_certificados, ao_esperar, QString(servico).replace("{cnpj}", so_documento(cnpj)), &status);
    } catch (const EDFeException &erro) {
        empresa.motivo = "A consulta de CNPJ não respondeu.\n" + QString::fromUtf8(erro.what());
        return empresa;
    }
    if (status != 200 || texto(json, "status") != "OK" || texto(json, "nome").isEmpty()) {
        const QString mensagem = texto(json, "message");
        empresa.motivo = status == 429 ? "A consulta de CNPJ recebeu pedidos demais. Aguarde um minuto e tente de novo."
                         : !mensagem.isEmpty()
                             ? "A consulta de CNPJ respondeu: " + mensagem
                             : "A consulta de CNPJ respondeu " + QString::number(status) + " sem os dados da empresa.";
        return empresa;
    }
    empresa.encontrada = true;
    TCadastro_cliente &c = empresa.cadastro;
    c.cnpj = formatar_cnpj(cnpj);
    c.nome = texto(json, "nome").toUpper();
    c.fantasia = texto(json, "fantasia").toUpper();
    c.endereco = texto(json, "logradouro").toUpper();
    c.numero = texto(json, "numero").toUpper();
    c.complemento = texto(json, "complemento").toUpper();
    c.bairro = texto(json, "bairro").toUpper();
    c.cidade = texto(json, "municipio").toUpper();
    c.uf = texto(json, "uf").toUpper();
    c.cep = formatar_cep(texto(json, "cep"));
    c.fone = texto(json, "telefone");
    c.email = texto(json, "email").toLower();
    empresa.tipo = texto(json, "tipo");
    empresa.porte = texto(json, "porte");
    empresa.abertura = texto(json, "abertura");
    empresa.situacao = texto(json, "situacao");
    for (const TJsonValor &atividade : json["atividade_principal"])
        empresa.cnae1 = com_codigo(atividade);
    for (const TJsonValor &atividade : json["atividades_secundarias"]) {
        const QString linha = com_codigo(atividade);
        if (!linha.isEmpty())
            empresa.cnae2 << linha;
    }
    return empresa;
}

void consultar_participante(Tdm &dm, const QString &documento, TCadastro_cliente &cadastro)
{
    const TEmpresa empresa = consultar_empresa(dm, documento);
    if (!empresa.encontrada)
        return;
    const TCadastro_cliente &lido = empresa.cadastro;
    cadastro.codigo = lido.codigo;
    cadastro.cnpj = lido.cnpj;
    cadastro.nome = lido.nome;
    cadastro.fantasia = lido.fantasia;
    cadastro.endereco = lido.endereco;
    cadastro.numero = lido.numero;
    cadastro.complemento = lido.complemento;
    cadastro.bairro = lido.bairro;
    cadastro.cidade = lido.cidade;
    cadastro.uf = lido.uf;
    cadastro.cep = lido.cep;
    cadastro.fone = lido.fone;
    cadastro.ie = formatar_ie(lido.ie, lido.uf);
}

QString cadastrar_participante(Tdm &dm, const TCadastro_cliente &cadastro)
{
    const QString ninguem = "99999";
    try {
        const QString servico = ler_confignf(dm.banco()).endereco_participante;
        if (servico.isEmpty() || so_documento(cadastro.cnpj).isEmpty())
            return ninguem;
        TJsonValor json = TJsonValor::Objeto();
        for (const auto &[nome, valor] : {
                 std::pair{"cnpj", &cadastro.cnpj},
                 {"nome", &cadastro.nome},
                 {"fantasia", &cadastro.fantasia},
                 {"endereco", &cadastro.endereco},
                 {"numero", &cadastro.numero},
                 {"complemento", &cadastro.complemento},
                 {"bairro", &cadastro.bairro},
                 {"cidade", &cadastro.cidade},
                 {"uf", &cadastro.uf},
                 {"cep", &cadastro.cep},
                 {"fone", &cadastro.fone},
                 {"ie", &cadastro.ie},
             })
            json.Definir(nome, valor->toStdString());
        THttpPedido pedido;
        pedido.Metodo = "POST";
        pedido.URL = servico.toStdString();
        pedido.TipoConteudo = "application/json; charset=utf-8";
        pedido.Corpo = json.Json();
        pedido.TimeOut = 10000;
        pedido.PastaCertificados = dm.caminho("certificados").toStdString();
        const THttpResposta resposta = THttp::Enviar(pedido, dm.AoEsperar);
        TJsonValor retorno;
        if (resposta.Status != 200 || !TJsonValor::TentarLer(resposta.Corpo, retorno) ||
            texto(retorno, "status") != "OK" || texto(retorno, "codigo").isEmpty())
            return ninguem;
        return texto(retorno, "codigo");
    } catch (const std::exception &) {
        return ninguem; // sharing is a courtesy: it never disturbs the saving
    }
}
