#include "app/screens/gerenciador/Gerenciador.Acoes.h"

#include "app/dados/Banco.h"
#include "app/dados/Clientes.h"
#include "app/dados/Configuracoes.h"
#include "app/dados/Contadores.h"
#include "app/dados/Dm.h"
#include "app/dados/Notas.h"
#include "app/emissao/Avisos.h"
#include "app/emissao/Cancelamento.h"
#include "app/emissao/Conferencia.h"
#include "app/emissao/Dmnfse.h"
#include "app/emissao/Montagem.h"
#include "app/externos/ArquivosServidor.h"
#include "app/geral/Inscricoes.h"
#include "app/geral/Textos.h"
#include "app/geral/Zip.h"
#include "dfe/DFeTexto.h"

#include <QDir>
#include <QFile>
#include <QSet>

namespace {

constexpr char FalhaDaConsulta[] = "Não foi possível realizar a consulta !!";

QString nome_da_nota(const TNota_arquivada &nota) { return QString("NFSe %1 - %2").arg(nota.nNf).arg(nota.nome); }

} // namespace

std::optional<TNota_arquivada> TAcoes_gerenciador::ler(int numero, const QString &sem_nota)
{
    std::optional<TNota_arquivada> nota = ler_anfse(FDm.banco(), numero);
    if (!nota)
        avisar(sem_nota);
    return nota;
}

// ---------------------------------------------------------------- printing

void TAcoes_gerenciador::imprimir(int numero)
{
    const auto linha = ler(numero, "Não foi selecionada nenhuma NFSe !");
    if (!linha)
        return;
    QString motivo;
    if (TNotaFiscal *nota = FApresentacao.carregar_nota(*linha, &motivo))
        FDmnfse.danfse->ImprimirDANFSe(*nota);
    else
        avisar("Não é possível imprimir a DANFSE !!!", motivo);
}

void TAcoes_gerenciador::imprimir_cancelamento(int numero)
{
    const auto linha = ler(numero, "Não foi selecionada nenhuma NFSe válida!");
    if (!linha)
        return;
    if (!linha->cancelada)
        return avisar("A NFSe selecionada não possui nenhum evento de cancelamento vinculado !");
    QString motivo;
    TNotaFiscal *nota =
        linha->Arquivo_XML_Cancelamento.isEmpty() ? nullptr : FApresentacao.carregar_nota(*linha, &motivo);
    if (!nota)
        return avisar("Não é possível imprimir o cancelamento !", motivo);
    FDmnfse.danfse->ImprimirDANFSe(*nota);
}

// ---------------------------------------------------------------- asking the service

void TAcoes_gerenciador::consultar(int numero)
{
    auto linha = ler(numero, "Não foi selecionada nenhuma NFSe !");
    if (!linha)
        return;
    if (linha->chdps.isEmpty() && linha->chnfs.isEmpty())
        return avisar("Não existe um XML válido para a consulta !!");

    try {
        using TResposta = TConferencia::TResposta;
        TConferencia conferencia(FDm, FDmnfse, FOperador);
        const std::vector<TBloqueio> bloqueios = conferencia.reservar(*linha);
        auto aviso = FOperador.aviso("Consultando NFS-e...", "Aguarde !!!");
        const TConferencia::TConsulta consulta = conferencia.consultar_emissao(*linha);
        aviso.reset();
        if (consulta.resposta == TResposta::EmDuvida)
            return avisar_duvida(FOperador, {*linha}, {});
        if (consulta.resposta == TResposta::NaoEmitida)
            return avisar(FalhaDaConsulta, "O serviço não tem esta DPS: a nota não foi emitida.");
        if (consulta.resposta == TResposta::DeOutra)
            return avisar(FalhaDaConsulta, QString("O número %1 da série %2 foi usado por outro programa: a NFS-e dele "
                                                   "não é esta nota.")
                                               .arg(linha->documento_numero, linha->serie));
        if (!FOperador.alerta("Salvar os dados da consulta na NFSe emitida ? !", 1))
            return;
        const TEmitida emitida = conferencia.concluir_consultada(*linha, consulta);
        *linha = emitida.linha;
        if (emitida.alterada)
            avisar_ja_emitida(FOperador, emitida);

        aviso = FOperador.aviso("Consultando NFS-e...", "Aguarde !!!");
        QStringList falhas;
        const std::string evento = ler_texto_servidor(FDm, pasta_nfse(FDm), linha->Arquivo_XML_Cancelamento);
        if (!linha->cancelada || evento.empty() || !XmlBemFormado(evento)) {
            try {
                falhas = TCancelamento(FDm, FDmnfse).conferir(*linha).mensagens;
            } catch (const std::exception &e) {
                falhas << QString::fromUtf8(e.what()).split('\n');
            }
        }
        aviso.reset();
        if (!falhas.isEmpty())
            avisar("A NFSe foi salva, mas a consulta do cancelamento não terminou.", falhas.join('\n'));
    } catch (const ENaoArquivada &e) {
        return avisar_nao_arquivada(FOperador, e);
    } catch (const std::exception &e) {
        if (linha->em_duvida)
            return avisar_duvida(FOperador, {*linha}, detalhes(e.what()) << FalhaDaConsulta);
        return avisar(FalhaDaConsulta, detalhes(e.what()).join('\n'));
    }
    if (TNotaFiscal *nota = FApresentacao.carregar_nota(*linha))
        FDmnfse.danfse->ImprimirDANFSe(*nota);
}

TAcoes_gerenciador::TAnular TAcoes_gerenciador::escolher_anulacao(int numero)
{
    const auto linha = ler(numero, "Não existe NFSe para cancelar !!");
    if (!linha)
        return TAnular::Nada;
    if (linha->em_duvida) {
        avisar_duvida(FOperador, {*linha}, {"Só uma nota emitida pode ser cancelada: consulte-a (F7) antes."});
        return TAnular::Nada;
    }
    if (!linha->enviada)
        return TAnular::Inutilizar;
    if (!linha->cancelada)
        return TAnular::Cancelar;
    avisar("Nota fiscal de Serviço já cancelada !!");
    return TAnular::Nada;
}

// ---------------------------------------------------------------- files

bool TAcoes_gerenciador::exportar(int numero, const QString &arquivo)
{
    const auto linha = ler(numero, "Não foi selecionada nenhuma NFSe !");
    if (!linha)
        return false;
    QString motivo;
    const std::string xml = ler_texto_servidor(FDm, pasta_nfse(FDm), linha->arquivo_xml_enviado, nullptr, &motivo);
    if (xml.empty())
        avisar("O XML da NFSe não pôde ser lido e não foi exportado.", motivo);
    else if (!gravar_arquivo_texto(xml, arquivo, &motivo))
        avisar("O XML da NFSe não foi exportado.", motivo);
    else
        return true;
    return false;
}

int TAcoes_gerenciador::exportar_todas(const std::vector<int> &chaves, const QString &pasta)
{
    const QString origem = pasta_nfse(FDm);
    QStringList faltam;
    int gravadas = 0;
    percorrer_anfse(FDm.banco(), chaves, [&](const TNota_arquivada &nota, int posicao) {
        avancar("Exportando os arquivos XML...", posicao, int(chaves.size()));
        if (nota.arquivo_xml_enviado.isEmpty())
            return;
        QString motivo;
        const std::string xml = ler_texto_servidor(FDm, origem, nota.arquivo_xml_enviado, nullptr, &motivo);
        if (!xml.empty() && gravar_arquivo_texto(xml, pasta + "/" + nota.arquivo_xml_enviado, &motivo))
            ++gravadas;
        else
            faltam << nome_da_nota(nota) + ": " + (motivo.isEmpty() ? "documento não encontrado" : motivo);
    });
    if (!faltam.isEmpty()) {
        FOperador.bip();
        FOperador.alerta_detalhe("A exportação está incompleta.",
                                 QString("Faltam %1 de %2 notas:").arg(faltam.size()).arg(gravadas + faltam.size()),
                                 faltam);
    }
    return gravadas;
}

QString TAcoes_gerenciador::arquivar_para_contabilidade(const QDate &inicio, const QDate &fim)
{
    // Left by an older version that was cut off.
    const QDir temp(FDm.caminho("xml_temp/"));
    for (const QString &nome : temp.entryList({"*.xml"}, QDir::Files))
        QFile::remove(temp.filePath(nome));

    const QString origem = pasta_nfse(FDm);
    TFiltro_anfse filtro;
    filtro.inicio = inicio;
    filtro.fim = fim;
    std::vector<std::pair<QString, std::string>> documentos;
    QStringList faltam;
    QSet<QString> usados;
    const auto guardar = [&](const TNota_arquivada &nota, const QString &prefixo, const QString &arquivo) {
        // A company with several cities can have a number twice.
        QString nome = prefixo + QString::number(nota.nNf) + ".xml";
        if (usados.contains(nome))
            nome = prefixo + QString::number(nota.nNf) + "_" + nota.chnfs + ".xml";
        usados << nome;
        QString motivo;
        std::string xml =
            arquivo.isEmpty() ? std::string() : ler_texto_servidor(FDm, origem, arquivo, nullptr, &motivo);
        if (xml.empty())
            faltam << nome + " (" + nota.nome + "): " + (motivo.isEmpty() ? "documento não encontrado" : motivo);
        else
            documentos.emplace_back(nome, std::move(xml));
    };
    const auto reunir = [&](int ambiente) {
        filtro.ambiente = ambiente;
        const std::vector<int> chaves = listar_chaves_anfse(FDm.banco(), filtro, TOrdem_anfse::NumeroNFSe);
        percorrer_anfse(FDm.banco(), chaves, [&](const TNota_arquivada &nota, int posicao) {
            avancar("Reunindo os arquivos XML...", posicao, int(chaves.size()));
            if (!nota.enviada)
                return;
            guardar(nota, "NFSe-", nota.arquivo_xml_enviado);
            if (nota.cancelada)
                guardar(nota, "canc_NFSe-", nota.Arquivo_XML_Cancelamento);
        });
    };
    reunir(1);
    // Who is still trying the program out has nothing else to see here, but no test goes to the accountant unasked.
    const bool teste = documentos.empty() && faltam.isEmpty() && ler_confignf(FDm.banco()).operacao == 0;
    if (teste) {
        reunir(0);
        if (!documentos.empty() && !FOperador.alerta("Nenhuma nota foi emitida em produção entre as duas datas.\n\n"
                                                     "Fazer o arquivo com as notas de teste, que não têm valor ?",
                                                     1))
            return {};
    }
    if (!faltam.isEmpty()) {
        FOperador.bip();
        if (!FOperador.alerta_detalhe("Alguns documentos não puderam ser lidos.",
                                      "Fazer o arquivo sem eles ? A lista vai junto.", faltam, 1))
            return {};
    }
    if (documentos.empty()) {
        if (faltam.isEmpty())
            avisar("Nenhuma nota foi emitida em produção entre as duas datas: não há o que enviar.");
        return {};
    }

    const QString arquivo = temp.filePath(QString(teste ? "TESTE_XML_NFSe_%1_%2_%3.zip" : "XML_NFSe_%1_%2_%3.zip")
                                              .arg(so_documento(ler_sistema(FDm.banco()).cnpj),
                                                   inicio.toString("yyyy-MM-dd"), fim.toString("yyyy-MM-dd")));
    TZip zip(arquivo);
    for (auto &[nome, xml] : documentos)
        zip.AdicionarTexto(nome, std::move(xml));
    if (!faltam.isEmpty())
        zip.AdicionarTexto("FALTAM.txt", ("Faltam neste arquivo:\r\n" + faltam.join("\r\n") + "\r\n").toStdString());
    zip.Fechar([&](double feito) {
        avancar("Compactando...", int(feito * double(documentos.size())), int(documentos.size()));
    });
    return arquivo;
}

// ---------------------------------------------------------------- a new draft like an invoice

int TAcoes_gerenciador::refazer(int numero)
{
    const auto linha = ler(numero, "Não foi selecionada nenhuma NFSe !");
    if (!linha)
        return 0;
    if (linha->em_duvida) {
        if (!apesar_da_duvida(FOperador, {*linha}, {}, "A cópia pode virar uma segunda nota. Clonar assim mesmo ?"))
            return 0;
    } else {
        FOperador.bip();
        if (!FOperador.alerta("A NFSe selecionada será clonada ?!", 1))
            return 0;
    }
    QString motivo;
    const TNotaFiscal *nota = FApresentacao.carregar_nota(*linha, &motivo);
    if (nota)
        return refazer_nfse(nota->NFSe, listar_anfse1(FDm.banco(), numero));
    avisar("O arquivo XML da NFSe não existe !", motivo);
    return 0;
}

// The other party of the invoice: its taker, or its provider when that is not this company.
int TAcoes_gerenciador::cliente_da_nota(const TNFSe &nota)
{
    const QString empresa = so_documento(ler_sistema(FDm.banco()).cnpj);
    const QString emitente = so_documento(aparado(nota.Prestador.IdentificacaoPrestador.CpfCnpj));
    const TDadosPrestador &p = nota.Prestador;
    const TDadosTomador &t = nota.Tomador;
    if (!emitente.isEmpty() && emitente != empresa) {
        TContato contato = p.Contato;
        contato.Email.clear(); // its invoices go to nobody
        return cliente_da_parte({p.IdentificacaoPrestador, p.RazaoSocial, p.NomeFantasia, p.Endereco, contato});
    }
    return cliente_da_parte({t.IdentificacaoTomador, t.RazaoSocial, t.NomeFantasia, t.Endereco, t.Contato});
}

// The customer with its CPF or CNPJ; one that is not registered any more is entered anew.
int TAcoes_gerenciador::cliente_da_parte(const TDadosPessoa &parte)
{
    const TEndereco &e = parte.Endereco;
    const QString documento = so_documento(aparado(parte.Identificacao.CpfCnpj));
    if (documento.isEmpty())
        return 0;
    if (const int codigo = localizar_cliente(FDm.banco(), documento); codigo != 0)
        return codigo;

    TCliente cliente;
    cliente.codigo = proximo_cliente_sequencial(FDm.banco());
    cliente.id = "500000" + zeros_esquerda(cliente.codigo, 6);
    cliente.id += digito_ean13(cliente.id);
    cliente.nome = aparado(parte.RazaoSocial);
    cliente.fantasia = aparado(parte.NomeFantasia);
    cliente.endereco = aparado(e.Endereco);
    cliente.numero = aparado(e.Numero);
    cliente.complemento = aparado(e.Complemento);
    cliente.bairro = aparado(e.Bairro);
    cliente.cep = formatar_cep(aparado(e.CEP));
    cliente.cidade = aparado(e.xMunicipio);
    cliente.uf = aparado(e.UF);
    cliente.fone = aparado(parte.Contato.Telefone);
    cliente.cnpj = formatar_documento(documento);
    cliente.ie = aparado(parte.Identificacao.InscricaoEstadual);
    cliente.im = aparado(parte.Identificacao.InscricaoMunicipal);
    cliente.email = cliente.email_nfe = aparado(parte.Contato.Email);
    cliente.cliente = cliente.fornecedor = true;
    return inserir_cliente(FDm.banco(), cliente);
}

int TAcoes_gerenciador::refazer_nfse(const TNFSe &nota, const std::vector<TNota_linha> &arquivadas)
{
    TTransacao transacao(FDm.banco());
    TRascunho rascunho;
    rascunho.serie = ler_confignf(FDm.banco()).serie_da_dps();
    rascunho.data_emissao = QDate::currentDate();
    rascunho.tomador_codigo = cliente_da_nota(nota);
    const TDadosIntermediario &i = nota.Intermediario;
    rascunho.intermediario_codigo =
        cliente_da_parte({i.Identificacao, i.RazaoSocial, i.NomeFantasia, i.Endereco, i.Contato});
    rascunho.outras_infos = aparado(nota.Servico.infoCompl.xInfComp);

    std::vector<TRascunho_linha> linhas{linha_da_nota(nota, arquivadas)};
    gravar_nfse(FDm.banco(), rascunho, linhas);
    transacao.Commit();
    return rascunho.numero;
}
