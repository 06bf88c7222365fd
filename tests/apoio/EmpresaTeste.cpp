#include "tests/apoio/EmpresaTeste.h"

#include "app/dados/Clientes.h"
#include "app/dados/Configuracoes.h"
#include "app/dados/Notas.h"
#include "dfe/DFeHttp.h"
#include "dfe/DFeJson.h"
#include "nfse/core/NFSeXConfiguracoes.h"
#include "nfse/providers/Provedores.h"
#include "tests/apoio/Servidores.h"

#include <QFile>

TServicoNacional::TServicoNacional(const std::string &cnpj)
    : Pfx(Pasta.Caminho() + "/empresa.pfx"), Autoridade(Pasta.Caminho() + "/ac.pem"), CNPJ(cnpj)
{
    Iniciar();
    Ligar();
}

void TServicoNacional::Ligar() const
{
    AcrescentarCidadesEServicos(Pasta.Gravar(
        "NFSeXServicos.ini",
        "[PadraoNacional]\nProRecepcionar=" + Endereco() + "/producao/SefinNacional\nHomRecepcionar=" + Endereco() +
            "/SefinNacional\nHomConsultarDFe=" + Endereco() + "/contribuintes\nHomConsultarParam=" + Endereco() +
            "\nHomObterDANFSE=" + Endereco() + "\n"));
    TNFSeXProviderManager::Registrar(Provedores());
}

void TServicoNacional::Iniciar()
{
    Servidor.reset(new TServidor({PYTHON_TESTES, "-B", SERVICO_SIMULADO, "--pasta", Pasta.Caminho(), "--porta",
                                  std::to_string(Porta), "--certificado", Pfx, "--cnpj", CNPJ, "--nome",
                                  "PADARIA BOA VISTA LTDA", "--ate-fechar"}));
    Porta = Servidor->Porta();
}

std::string TServicoNacional::Controlar(const std::string &json) const
{
    THttpPedido pedido;
    pedido.URL = Endereco() + "/controle";
    pedido.PastaCertificados = Pasta.Caminho();
    if (!json.empty()) {
        pedido.Metodo = "POST";
        pedido.TipoConteudo = "application/json";
        pedido.Corpo = json;
    }
    return THttp::Enviar(pedido).Corpo;
}

int TServicoNacional::Notas() const { return TJsonValor::Ler(Controlar({}))["notas"].Inteiro(); }

void PrepararEmpresa(Tdm &dm, const TServicoNacional &servico)
{
    dm.AbrirBanco();
    const TSistema lido = ler_sistema(dm.banco());
    TSistema s = lido;
    s.cnpj = "11.222.333/0001-81";
    s.razao = "PADARIA BOA VISTA LTDA";
    s.fantasia = "BOA VISTA";
    s.endereco = "RUA DA PAZ";
    s.nro = "10";
    s.bairro = "CENTRO";
    s.cep = "01001-000";
    s.cidade = "SAO PAULO";
    s.uf = "SP";
    s.idcidade = "3550308";
    gravar_sistema(dm.banco(), s, lido);
    const TConfig_nf config_lida = ler_confignf(dm.banco());
    TConfig_nf config = config_lida;
    config.crt = 1;
    config.endereco_cep = config.endereco_cnpj = ""; // no test leaves this computer
    gravar_confignf(dm.banco(), config, config_lida);

    TPath path = dm.ler_path();
    path.certificado_arquivo = QString::fromStdString(servico.Pfx);
    path.nfse_preview = false;
    dm.gravar_path(path);
    QFile::copy(QString::fromStdString(servico.Autoridade), dm.caminho("certificados/ac.pem"));

    if (ler_cliente(dm.banco(), ClienteTeste))
        return;
    TCliente cliente;
    cliente.codigo = ClienteTeste;
    cliente.nome = "ANA SOUZA";
    cliente.cnpj = "123.456.789-09";
    cliente.endereco = "PRACA DA SE";
    cliente.numero = "1";
    cliente.bairro = "SE";
    cliente.cep = "01001-000";
    cliente.cidade = "SAO PAULO";
    cliente.uf = "SP";
    cliente.cliente = true;
    inserir_cliente(dm.banco(), cliente);
    TConf_nf conf = ler_confnf(dm);
    conf.AguardarConsultaRet = 100;
    gravar_confnf(dm, conf);
}

void UsarPostgres(Tdm &dm, const TPostgres &postgres, const QString &pasta_comum)
{
    TPath path = dm.ler_path();
    path.banco_servidor = QString::fromStdString(postgres.Servidor);
    path.banco_porta = postgres.Porta;
    path.banco_nome = QString::fromStdString(postgres.Banco);
    path.banco_usuario = QString::fromStdString(postgres.Usuario);
    path.dados = pasta_comum;
    dm.gravar_path(path);
    dm.segredos.gravar(TSegredos::Banco, QString::fromStdString(postgres.Senha));
}

int NovoRascunho(Tdm &dm, double valor)
{
    TRascunho rascunho;
    rascunho.serie = "1";
    rascunho.data_emissao = QDate::currentDate();
    rascunho.tomador_codigo = ClienteTeste;
    TRascunho_linha linha;
    linha.descricao = "CONSULTORIA EM GESTAO";
    linha.codigo_servico = "170101";
    linha.codigo_nbs = "114011100";
    linha.idcidade = "3550308";
    linha.valor_servico = valor;
    linha.qtde = 1;
    linha.aliquota = 6;
    std::vector<TRascunho_linha> linhas{linha};
    gravar_nfse(dm.banco(), rascunho, linhas);
    return rascunho.numero;
}

void AlterarRascunho(Tdm &dm, int numero, const std::function<void(TRascunho &, TRascunho_linha &)> &mudar)
{
    TRascunho rascunho = ler_nfse(dm.banco(), numero).value();
    std::vector<TRascunho_linha> linhas = listar_nfse1(dm.banco(), numero);
    mudar(rascunho, linhas.at(0));
    gravar_nfse(dm.banco(), rascunho, linhas);
}

void TImpressorTeste::ImprimirDANFSe(TNotaFiscal &nota)
{
    if (Falhar)
        throw EDFeException("Sem papel.");
    Impressas.push_back(nota.NFSe.Numero);
}
