#include "app/screens/configuracoes/Configuracoes.Acoes.h"

#include "app/dados/Cadastros.h"
#include "app/dados/Contadores.h"
#include "app/dados/Dm.h"
#include "app/dados/Notas.h"
#include "app/externos/ArquivosServidor.h"
#include "app/externos/ServicosPublicos.h"
#include "app/geral/Inscricoes.h"
#include "app/geral/Textos.h"
#include "app/screens/comum/Senha.h"
#include "dfe/DFeBase.h"
#include "dfe/DFeCertificado.h"
#include "dfe/DFeConfiguracoes.h"

TConfiguracoes_programa ler_configuracoes(Tdm &dm)
{
    TConfiguracoes_programa c;
    c.sistema = c.sistema_lido = ler_sistema(dm.banco());
    c.empresa = so_documento(c.sistema.cnpj);
    c.config = c.config_lido = ler_confignf(dm.banco());
    c.path = c.path_lido = dm.ler_path();
    if (c.sistema.dps)
        c.proximo_dps = c.proximo_dps_lido = QString::number(*c.sistema.dps);
    return c;
}

TSituacao_certificado conferir_certificado(const QString &arquivo, const QString &cnpj)
{
    TCertificadosConf conf;
    conf.ArquivoPFX = arquivo.toStdString();
    std::shared_ptr<const TDFeCertificado> certificado;
    try {
        certificado = CarregarCertificado(conf, pedir_senha_certificado);
    } catch (const EDFeException &erro) {
        return {false, false, QString::fromUtf8(erro.what())};
    }
    const QString dono = q(certificado->RazaoSocial());
    const QString validade = q(DataParaTexto(certificado->DataVencimento(), "dd/mm/yyyy"));
    if (certificado->Vencido())
        return {false, false, "O certificado de " + dono + " venceu em " + validade + "."};
    TSituacao_certificado situacao{true, false, "Certificado de " + dono + ", válido até " + validade + "."};
    // Branches may use the certificate of their head office: the first eight characters are the company.
    const QString documento = so_documento(q(certificado->CNPJ()));
    if (!documento.isEmpty() && documento.left(8) != so_documento(cnpj).left(8)) {
        situacao.de_outra_empresa = true;
        situacao.texto += " O CNPJ dele, " + formatar_documento(documento) + ", é de outra empresa.";
    }
    return situacao;
}

TProblema conferir_configuracoes(Tdm &dm, TConfiguracoes_programa &c)
{
    TSistema &s = c.sistema;
    if (!cnpj_valido(s.cnpj))
        return {"edtcnpj", "Informe o CNPJ da empresa."};
    s.cnpj = formatar_cnpj(s.cnpj);
    if (s.razao.trimmed().isEmpty())
        return {"edtrazao", "Informe a razão social da empresa."};
    if (!s.cep.isEmpty() && !cep_valido(s.cep))
        return {"edtcep", "O CEP deve ter 8 algarismos."};
    s.cep = formatar_cep(s.cep);
    const int cidade = id_cidade_por_nome(dm.banco(), s.cidade, s.uf);
    if (cidade < 0)
        return {"edtcidade", "A cidade \"" + s.cidade + "\" não existe em \"" + s.uf + "\". Confira o nome e a UF."};
    s.idcidade = QString::number(cidade);
    if (!ie_valida(s.ie, s.uf))
        return {"edtie", "Inscrição estadual inválida para a UF !"};
    s.ie = formatar_ie(s.ie, s.uf);
    if (!s.cnpjprefeitura.isEmpty() && !cnpj_valido(s.cnpjprefeitura))
        return {"edtcnpjprefeitura", "O CNPJ da prefeitura não é válido."};
    // The service keeps the higher ones for its own programs.
    if (const int serie = c.config.nfse_serie.toInt(); serie < 1 || serie > 49999)
        return {"edtserie_nfse", "Informe a série da DPS, um número de 1 a 49999."};
    if (c.proximo_dps != c.proximo_dps_lido && c.proximo_dps.toInt() < 1)
        return {"edtproximo_dps", "Informe o próximo número da DPS, a partir de 1."};
    if (!c.path.banco_servidor.isEmpty() && (c.path.banco_nome.isEmpty() || c.path.banco_usuario.isEmpty()))
        return {"edtbanco_nome", "Informe o nome do banco de dados e o usuário."};
    return {};
}

TProblema falta_para_emitir(const TConfiguracoes_programa &c)
{
    const bool sem_regime = c.config.crt == 0;
    QStringList faltam;
    if (sem_regime)
        faltam << "o regime tributário (página \"Nota fiscal\")";
    if (c.path.certificado_arquivo.isEmpty() && c.config.serie.isEmpty())
        faltam << "o certificado digital (página \"Certificado\")";
    if (faltam.isEmpty())
        return {};
    return {sem_regime ? "cbcrt" : "edtcertificado", "Para emitir notas, falta informar " + faltam.join(" e ") + "."};
}

bool gravar_configuracoes(Tdm &dm, TConfiguracoes_programa &c, TOperador &operador)
{
    // An arrow key in the list is enough to choose it.
    if (c.config.operacao != 0 && c.config_lido.operacao == 0) {
        operador.bip();
        if (!operador.alerta("Em produção, as notas têm valor fiscal. Passar para a produção ?", 1))
            return false;
    }
    if (!c.path.certificado_arquivo.isEmpty() && c.path.certificado_arquivo != c.path_lido.certificado_arquivo) {
        const TSituacao_certificado situacao = conferir_certificado(c.path.certificado_arquivo, c.sistema.cnpj);
        if (!situacao.serve || situacao.de_outra_empresa) {
            operador.bip();
            if (!operador.alerta(situacao.texto + " Salvar assim mesmo ?", 1))
                return false;
        }
    }

    const bool outro_banco = c.path.banco_servidor != c.path_lido.banco_servidor ||
                             c.path.banco_porta != c.path_lido.banco_porta ||
                             c.path.banco_nome != c.path_lido.banco_nome ||
                             c.path.banco_usuario != c.path_lido.banco_usuario || c.senhas.contains(TSegredos::Banco);
    if (outro_banco && !c.path.banco_servidor.isEmpty()) {
        // Tried before anything is saved: a wrong address would lock the operator out at the next start.
        TDestino_banco destino;
        destino.Servidor = c.path.banco_servidor;
        destino.Porta = c.path.banco_porta;
        destino.Nome = c.path.banco_nome;
        destino.Usuario = c.path.banco_usuario;
        destino.Senha = c.senhas.value(TSegredos::Banco, dm.segredos.ler(TSegredos::Banco));
        TBanco(destino).Conectar();
    }
    // The other database takes over nothing: an operator who expects it would miss unsent invoices.
    const auto lugar = [](const TPath &p) {
        return p.banco_servidor.isEmpty() ? QStringList()
                                          : QStringList{p.banco_servidor, QString::number(p.banco_porta), p.banco_nome};
    };
    const QString tem_dados =
        "select exists (select 1 from cliente) or exists (select 1 from nfse) or exists (select 1 from anfse)";
    if (lugar(c.path) != lugar(c.path_lido) && dm.banco().Valor(tem_dados).toBool()) {
        operador.bip();
        if (!operador.alerta("Os clientes, os serviços e as notas que você vê agora ficam no banco de dados atual. O "
                             "outro tem os dele. Salvar assim mesmo ?",
                             1))
            return false;
    }

    if (!c.path.banco_servidor.isEmpty() && c.path.arquivos_endereco.isEmpty() && c.path.dados.isEmpty()) {
        operador.bip();
        if (!operador.alerta("Sem servidor de arquivos nem pasta compartilhada, os documentos das notas ficam só neste "
                             "computador, e as outras estações não os encontram. Salvar assim mesmo ?",
                             1))
            return false;
    }

    {
        TTransacao transacao(dm.banco());
        gravar_sistema(dm.banco(), c.sistema, c.sistema_lido);
        gravar_confignf(dm.banco(), c.config, c.config_lido);
        if (c.proximo_dps != c.proximo_dps_lido)
            definir_proximo_dps(dm.banco(), c.proximo_dps.toInt());
        transacao.Commit();
    }
    for (auto i = c.senhas.cbegin(); i != c.senhas.cend(); ++i)
        dm.segredos.gravar(i.key(), i.value());
    dm.gravar_path(c.path);
    if (c.path.arquivos_endereco != c.path_lido.arquivos_endereco || c.path.dados != c.path_lido.dados ||
        c.path.arquivos_usuario != c.path_lido.arquivos_usuario || c.senhas.contains(TSegredos::Arquivos)) {
        // Writing makes the folders, and tells at once whether invoices can be kept there.
        QString motivo;
        if (!gravar_texto_servidor(dm, "teste", pasta_dados(dm) + "/xml/nfse", "teste-de-gravacao.txt", &motivo) ||
            !excluir_arquivo_servidor(dm, pasta_dados(dm) + "/xml/nfse", "teste-de-gravacao.txt", &motivo)) {
            operador.bip();
            operador.alerta_detalhe("As configurações foram salvas, mas os documentos ainda não podem ser guardados.",
                                    "* * *", {motivo});
        }
    }
    if (!outro_banco)
        return true;
    try {
        dm.AbrirBanco();
    } catch (const std::exception &) {
        dm.gravar_path(c.path_lido); // the old database stays open: the next start must find the same
        throw;
    }
    if (ler_sistema(dm.banco()).cnpj.isEmpty()) { // a new database gets what was typed here
        gravar_sistema(dm.banco(), c.sistema, ler_sistema(dm.banco()));
        gravar_confignf(dm.banco(), c.config, ler_confignf(dm.banco()));
        if (c.proximo_dps.toInt() > 0) // the service knows the numbers before it
            definir_proximo_dps(dm.banco(), c.proximo_dps.toInt());
    }
    return true;
}

bool preencher_pelo_cnpj(Tdm &dm, TConfiguracoes_programa &configuracoes, QString *motivo)
{
    TSistema &s = configuracoes.sistema;
    const TEmpresa empresa = consultar_empresa(dm, s.cnpj);
    *motivo = empresa.motivo;
    if (!empresa.encontrada)
        return false;
    const TCadastro_cliente &c = empresa.cadastro;
    const QString anterior = std::exchange(configuracoes.empresa, so_documento(c.cnpj));
    // Of another company nothing stays; of the same one, and of what was typed, all that the query does not know.
    const bool outra = !anterior.isEmpty() && anterior != configuracoes.empresa;
    if (outra) {
        s.im.clear();
        s.ie.clear();
    }
    s.cnpj = c.cnpj;
    for (const auto &[destino, valor] : {std::pair{&s.razao, &c.nome},
                                         {&s.fantasia, &c.fantasia},
                                         {&s.endereco, &c.endereco},
                                         {&s.nro, &c.numero},
                                         {&s.complemento, &c.complemento},
                                         {&s.bairro, &c.bairro},
                                         {&s.cidade, &c.cidade},
                                         {&s.uf, &c.uf},
                                         {&s.cep, &c.cep},
                                         {&s.telefone, &c.fone},
                                         {&s.email, &c.email}}) {
        if (outra || !valor->isEmpty())
            *destino = *valor;
    }
    return true;
}

bool preencher_pelo_cep(Tdm &dm, TSistema &s)
{
    TEndereco_cep endereco;
    consultar_cep(dm, s.cep, {}, endereco);
    if (!endereco.definido)
        return false;
    s.cep = endereco.cep;
    s.cidade = endereco.cidade;
    s.uf = endereco.uf;
    if (!endereco.logradouro.isEmpty()) // small towns have one code for all streets
        s.endereco = endereco.logradouro;
    if (!endereco.bairro.isEmpty())
        s.bairro = endereco.bairro;
    return true;
}
