#include "app/screens/clientes/Cadastro.Acoes.h"

#include "app/dados/Clientes.h"
#include "app/dados/Dm.h"
#include "app/externos/ArquivosServidor.h"
#include "app/externos/ServicosPublicos.h"
#include "app/geral/Operador.h"
#include "app/geral/Textos.h"
#include "dfe/DFeTexto.h"

#include <QDateTime>
#include <QFile>
#include <QFileInfo>
#include <QHash>
#include <stdexcept>

namespace {

QString arquivo_observacoes(int codigo) { return "obscli_" + QString::number(codigo) + ".txt"; }

QString rotulo(const QString &coluna)
{
    static const QHash<QString, QString> rotulos = {
        {"endereco", "Endereço"},
        {"numero", "Número"},
        {"cep", "CEP"},
        {"uf", "UF"},
        {"fone", "Telefone"},
        {"cnpj", "CNPJ / CPF"},
        {"ie", "RG/Insc.Estadual"},
        {"email_nfe", "E-mail para receber XML da NFE"},
        {"email_financeiro", "E-mail de cobrança"},
        {"referencia", "Referência"},
        {"pagina", "Página"},
        {"dtnascim", "Nascimento"},
        {"naturalidade", "Classificação"},
        {"profissao", "Profissão / Atividade"},
        {"limitar", "Limitar crédito"},
        {"bloqueio", "Bloquear crédito"},
        {"alerta", "Lembrete"},
        {"servico_codigo", "Serviço"},
        {"servico_cobrar_taxa", "Adicionar taxa na venda"},
        {"codigo_representante", "Representante"},
    };
    return rotulos.value(coluna, coluna.left(1).toUpper() + coluna.mid(1));
}

} // namespace

TObservacoes ler_observacoes(Tdm &dm, const TCliente &cliente)
{
    TObservacoes observacoes;
    TLeitura leitura{};
    QString motivo;
    const std::string bytes =
        ler_texto_servidor(dm, pasta_dados(dm) + "/documentos", arquivo_observacoes(cliente.codigo), &leitura, &motivo);
    if (leitura == TLeitura::Falhou)
        observacoes.motivo = motivo;
    else if (leitura == TLeitura::Lido)
        observacoes.texto = q(DeBytes(bytes)).remove('\r');
    else
        observacoes.texto = cliente.obs; // imported with the customer
    while (observacoes.texto.endsWith('\n'))
        observacoes.texto.chop(1);
    return observacoes;
}

QString gravar_observacoes(Tdm &dm, int codigo, const QString &texto)
{
    QString motivo;
    const std::string linhas = QString(texto).replace("\n", "\r\n").toStdString();
    return gravar_texto_servidor(dm, linhas, pasta_dados(dm) + "/documentos", arquivo_observacoes(codigo), &motivo)
               ? QString()
               : motivo;
}

bool confirmar_alteracoes(Tdm &dm, TOperador &operador, const TCliente &novo, const TCliente &lido)
{
    QStringList linhas;
    for (const TConflito_cliente &c : conflitos_cliente(dm.banco(), novo, lido))
        linhas << rotulo(c.coluna) + ": lá \"" + c.gravado + "\", aqui \"" + c.novo + "\"";
    if (novo.obs != lido.obs && lido.codigo > 0) {
        const QString la = ler_observacoes(dm, lido).texto;
        if (la != lido.obs && la != novo.obs)
            linhas << "Observações: lá \"" + la + "\"";
    }
    if (linhas.isEmpty())
        return true;
    operador.bip();
    return operador.alerta_detalhe("Outra estação alterou este cadastro.",
                                   "Gravar os valores desta janela por cima dos dela ?!", linhas, 1);
}

void compartilhar_cliente(Tdm &dm, const TCliente &c)
{
    TCadastro_cliente cadastro;
    cadastro.cnpj = c.cnpj;
    cadastro.nome = c.nome;
    cadastro.fantasia = c.fantasia;
    cadastro.endereco = c.endereco;
    cadastro.numero = c.numero;
    cadastro.complemento = c.complemento;
    cadastro.bairro = c.bairro;
    cadastro.cidade = c.cidade;
    cadastro.uf = c.uf;
    cadastro.cep = c.cep;
    cadastro.fone = c.fone;
    cadastro.ie = c.ie;
    cadastrar_participante(dm, cadastro);
}

TCliente_imagem guardar_foto(Tdm &dm, int codigo, const QString &foto)
{
    const QDateTime agora = QDateTime::currentDateTime();
    TCliente_imagem imagem;
    imagem.codigo = codigo;
    imagem.arquivo = "cli" + agora.toString("yyyyMMddHHmmsszzz") + ".jpg";
    imagem.descricao = "FOTO CAPTURADA EM " + agora.toString("dd/MM/yyyy HH:mm:ss");
    QString motivo;
    if (!enviar_arquivo_servidor(dm, pasta_dados(dm) + "/imagens", imagem.arquivo, foto, &motivo)) {
        // The next capture would take its place.
        const QString guardada = QFileInfo(foto).path() + "/" + imagem.arquivo;
        throw std::runtime_error(
            (motivo + "\nA foto ficou em " + (QFile::rename(foto, guardada) ? guardada : foto) + ".").toStdString());
    }
    gravar_imagem(dm.banco(), imagem);
    QFile::remove(foto);
    return imagem;
}
