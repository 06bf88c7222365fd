#include "app/emissao/Montagem.h"

#include "app/dados/Cadastros.h"
#include "app/dados/Clientes.h"
#include "app/dados/Configuracoes.h"
#include "app/dados/Notas.h"
#include "app/geral/Inscricoes.h"
#include "app/geral/Textos.h"
#include "nfse/model/NFSeXClass.h"
#include "nfse/model/ServicoNacional.h"

#include <QStringList>

namespace {

constexpr int Brasil = 1058; // central-bank number

std::string texto(const QString &t) { return t.trimmed().toStdString(); }
// Imported registers have line breaks in names and addresses; the service would get them as signs.
std::string uma_linha(const QString &t) { return t.simplified().toStdString(); }

void exigir(const QString &valor, const QString &campo, const QString &onde)
{
    if (valor.trimmed().isEmpty())
        throw EDadosDaNota(QString("%1: informe %2.").arg(onde, campo));
}

// As a DPS takes it; imported registers have longer ones.
void limitar(const QString &valor, int maximo, const QString &campo, const QString &onde)
{
    if (valor.simplified().size() > maximo)
        throw EDadosDaNota(
            QString("%1: %2 passa dos %3 caracteres que uma nota leva. Encurte o texto.").arg(onde, campo).arg(maximo));
}

// An address goes out whole or not at all.
void montar_endereco(TEndereco &e, const TCliente &c, const QString &idcidade, const QString &onde)
{
    if (c.cep.trimmed().isEmpty() && c.endereco.trimmed().isEmpty() && c.bairro.trimmed().isEmpty())
        return;
    exigir(so_numeros(c.cep), "o CEP", onde);
    exigir(c.endereco, "o endereço", onde);
    exigir(c.bairro, "o bairro", onde);
    if (so_numeros(c.cep).size() != 8)
        throw EDadosDaNota(QString("%1: o CEP \"%2\" não tem oito algarismos.").arg(onde, c.cep.trimmed()));
    limitar(c.endereco, 255, "o endereço", onde);
    limitar(c.numero, 60, "o número do endereço", onde);
    limitar(c.complemento, 156, "o complemento", onde);
    limitar(c.bairro, 60, "o bairro", onde);
    if (idcidade.isEmpty())
        throw EDadosDaNota(QString("%1: a cidade \"%2/%3\" não está no cadastro de cidades.")
                               .arg(onde, c.cidade.trimmed(), c.uf.trimmed()));
    e.TipoLogradouro = "RUA";
    e.Endereco = uma_linha(c.endereco);
    e.Numero = c.numero.trimmed().isEmpty() ? "S/N" : uma_linha(c.numero);
    e.Complemento = uma_linha(c.complemento);
    e.TipoBairro = "BAIRRO";
    e.Bairro = uma_linha(c.bairro);
    e.CodigoMunicipio = texto(idcidade);
    e.xMunicipio = texto(c.cidade);
    e.UF = texto(c.uf);
    e.CodigoPais = Brasil;
    e.CEP = texto(so_numeros(c.cep));
    e.xPais = "BRASIL";
}

void montar_pessoa(TIdentificacao &identificacao, std::string &nome, TEndereco &endereco, TContato &contato,
                   const TCliente &c, const QString &idcidade, const QString &papel)
{
    const QString onde = QString("%1 %2 - %3").arg(papel).arg(c.codigo).arg(c.nome.trimmed());
    if (so_documento(c.cnpj).isEmpty())
        throw EDadosDaNota(onde + ": informe o CPF ou CNPJ. Para quem é do exterior e não tem nenhum dos dois, emita a "
                                  "nota no portal nacional da NFS-e.");
    exigir(c.nome, "o nome", onde);
    limitar(c.nome, 300, "o nome", onde);
    limitar(c.im, 15, "a inscrição municipal", onde);
    limitar(c.email, 80, "o e-mail", onde);
    identificacao.CpfCnpj = texto(so_documento(c.cnpj));
    identificacao.InscricaoMunicipal = uma_linha(c.im);
    identificacao.InscricaoEstadual = texto(c.ie);
    nome = uma_linha(c.nome);
    montar_endereco(endereco, c, idcidade, onde);
    contato.Telefone = texto(c.fone);
    contato.Email = texto(c.email);
}

// An invoice has one service: whatever names it must be the same in every line.
QString comum(const std::vector<TRascunho_linha> &linhas, QString TRascunho_linha::*campo, const QString &nome)
{
    const QString primeiro = linhas.front().*campo;
    for (const TRascunho_linha &linha : linhas)
        if ((linha.*campo).trimmed() != primeiro.trimmed())
            throw EDadosDaNota(QString("As linhas \"%1\" e \"%2\" têm %3 diferentes (%4 e %5). Uma nota tem um só "
                                       "serviço: emita uma nota para cada um.")
                                   .arg(linhas.front().descricao, linha.descricao, nome, primeiro, linha.*campo));
    return primeiro;
}

void montar_servico(const TDados_nota &d, TNFSe &nota)
{
    const std::vector<TRascunho_linha> &linhas = d.linhas;
    TDadosServico &s = nota.Servico;
    QStringList descricoes;
    double incondicionado = 0, condicionado = 0, total = 0, aliquota = 0;
    for (const TRascunho_linha &linha : linhas) {
        exigir(linha.descricao, "a descrição do serviço", "Serviços");
        if (!descricoes.contains(linha.descricao.trimmed()))
            descricoes += linha.descricao.trimmed();
        incondicionado += linha.vl_desconto_incondicionado();
        condicionado += linha.vl_desconto_condicionado();
        total += linha.vl_total();
        aliquota += linha.aliquota * linha.vl_total();
    }

    s.ItemListaServico = texto(comum(linhas, &TRascunho_linha::codigo_servico, "códigos de serviço"));
    exigir(linhas.front().codigo_servico, "o código do serviço", linhas.front().descricao);
    s.CodigoCnae = texto(so_numeros(linhas.front().cnae).left(7));
    s.CodigoNBS = texto(so_numeros(comum(linhas, &TRascunho_linha::codigo_nbs, "códigos NBS")));
    if (const QString excesso = excesso_da_descricao(descricoes.join(';')); !excesso.isEmpty())
        throw EDadosDaNota(linhas.size() == 1 ? excesso : excesso + " As de todos os serviços da nota contam juntas.");
    s.Discriminacao = texto(descricoes.join(';'));
    // "000" stands for none, and the service refuses it.
    const QString municipal =
        comum(linhas, &TRascunho_linha::codigo_tribmunicipio, "códigos de tributação do município").trimmed();
    s.CodigoTributacaoMunicipio = municipal == "000" ? "" : texto(municipal);
    s.CodigoMunicipio = texto(comum(linhas, &TRascunho_linha::idcidade, "municípios de prestação"));
    if (s.CodigoMunicipio.empty() || s.CodigoMunicipio == "-1")
        throw EDadosDaNota("Serviços: informe o município da prestação do serviço.");
    s.CodigoPais = Brasil;

    TValores &v = s.Valores;
    const TRascunho &r = d.rascunho;
    v.ValorServicos = r.valorservicos;
    v.ValorDeducoes = r.valordeducoes;
    v.DescontoIncondicionado = arredondar(incondicionado, -2);
    v.DescontoCondicionado = arredondar(condicionado, -2);
    v.BaseCalculo = arredondar(v.ValorServicos - v.ValorDeducoes - v.DescontoIncondicionado, -2);
    v.AliquotaPis = r.aliquotapis;
    v.AliquotaCofins = r.aliquotacofins;
    v.ValorInss = r.valorinss;
    v.ValorIr = r.valorir;
    v.ValorCsll = r.valorcsll;
    // The invoice would go out without them, for more than the net value that the operator sees.
    if (nota.OptanteSN == osnOptanteMEI && (r.valorinss != 0 || r.valorir != 0 || r.valorcsll != 0))
        throw EDadosDaNota("Serviços: a nota de um MEI não leva retenções de INSS, IR ou CSLL. Retire esses valores.");
    v.OutrasRetencoes = r.outrasretencoes;
    v.IssRetido = stNormal;
    v.tribMun.tribISSQN = tiOperacaoTributavel;
    v.tribMun.tpImunidade = timNenhum;
    v.tribMun.tpRetISSQN = trNaoRetido;
    v.tribFed.vRetCP = r.valorinss;
    v.tribFed.vRetIRRF = r.valorir;
    v.tribFed.vRetCSLL = r.valorcsll;
    const double aliquota_media = total > 0 ? arredondar(aliquota / total, -2) : linhas.front().aliquota;
    if (d.declarar_aliquota)
        v.tribMun.pAliq = aliquota_media;
    v.totTrib.indTotTrib = indNao;
    if (nota.OptanteSN == osnOptanteMEEPP) {
        v.totTrib.indTotTrib = indSim;
        v.totTrib.pTotTribSN = aliquota_media;
    }
    v.ValorLiquidoNfse = arredondar(v.ValorServicos - v.ValorInss - v.ValorIr - v.ValorCsll - v.OutrasRetencoes -
                                        v.DescontoIncondicionado - v.DescontoCondicionado,
                                    -2);
    if (v.ValorServicos <= 0)
        throw EDadosDaNota("Serviços: informe o valor.");
    if (v.ValorLiquidoNfse < 0)
        throw EDadosDaNota("Serviços: os descontos e as retenções passam do valor da nota.");
}

void montar_ibscbs(const TDados_nota &d, TNFSe &nota)
{
    if (d.agora.date().year() <= 2025 || !d.confignf.aliqfixasreformatrib2026)
        return;
    if (nota.Servico.CodigoNBS.empty())
        throw EDadosDaNota(QString("O serviço \"%1\" precisa do código NBS.").arg(d.linhas.front().descricao));
    nota.IBSCBS.finNFSe = fnfsRegular;
    nota.IBSCBS.indFinal = ifNao;
    nota.IBSCBS.cIndOp = "030103";
    nota.IBSCBS.tpOper = togNenhum;
    nota.IBSCBS.tpEnteGov = tcgNenhum;
    nota.IBSCBS.indDest = idTomadorAdquirenteDestinatarioIguais;
    TgIBSCBS &g = nota.IBSCBS.valores.trib.gIBSCBS;
    g.CST = cst000;
    g.cClassTrib = "000001";
    g.cCredPres = cpNenhum;
}

TOptanteSN regime(int crt)
{
    switch (crt) {
    case 0:
        throw EDadosDaNota("Informe o regime tributário da empresa em Configurações.");
    case 2:
        return osnNaoOptante;
    case 4:
        return osnOptanteMEI;
    default:
        return osnOptanteMEEPP;
    }
}

QString cidade_do_cliente(TBanco &banco, const std::optional<TCliente> &cliente)
{
    const int id = cliente ? id_cidade_por_nome(banco, cliente->cidade, cliente->uf) : -1;
    return id > 0 ? QString::number(id) : QString();
}

std::optional<TCliente> parte(TBanco &banco, int codigo, const QString &papel)
{
    if (codigo == 0)
        return {};
    std::optional<TCliente> cliente = ler_cliente(banco, codigo);
    if (!cliente)
        throw EDadosDaNota(QString("O %1 de código %2 não está no cadastro de clientes.").arg(papel).arg(codigo));
    return cliente;
}

} // namespace

QString excesso_da_descricao(const QString &descricao)
{
    const qsizetype excesso = descricao.size() + descricao.count(';') - TamanhoDescricao;
    if (excesso <= 0)
        return {};
    return QString("A descrição passa em %1 dos %2 caracteres que uma nota leva; cada quebra de linha (\";\") conta "
                   "por dois. Encurte-a.")
        .arg(excesso)
        .arg(TamanhoDescricao);
}

TDataHora hora_para_o_servico(const QDateTime &agora, const QString &uf)
{
    const QDate dia = agora.date();
    const QTime hora = agora.time();
    return HoraParaOServico(
        TDataHora::De(dia.year(), dia.month(), dia.day(), hora.hour(), hora.minute(), hora.second()), uf.toStdString());
}

TDados_nota ler_dados_nota(TBanco &banco, const TRascunho &rascunho)
{
    TDados_nota d;
    d.sistema = ler_sistema(banco);
    d.confignf = ler_confignf(banco);
    d.rascunho = rascunho;
    d.linhas = listar_nfse1(banco, rascunho.numero);
    if (d.linhas.empty())
        throw EDadosDaNota("A nota não tem serviços.");
    totalizar(d.rascunho, d.linhas);
    d.tomador = parte(banco, rascunho.tomador_codigo, "tomador");
    d.intermediario = parte(banco, rascunho.intermediario_codigo, "intermediário");
    d.idcidade_tomador = cidade_do_cliente(banco, d.tomador);
    d.idcidade_intermediario = cidade_do_cliente(banco, d.intermediario);
    d.agora = QDateTime::currentDateTime();
    return d;
}

void montar_nfse(const TDados_nota &d, TNFSe &nota)
{
    const TSistema &empresa = d.sistema;
    const TRascunho &r = d.rascunho;
    bool ok = false;
    const qlonglong numero = r.documento_numero.trimmed().toLongLong(&ok);
    if (!ok)
        throw EDadosDaNota(QString("O número \"%1\" da DPS não é válido.").arg(r.documento_numero));

    nota.Clear();
    nota.Numero = texto(r.documento_numero);
    nota.verAplic = "NFSe-1.00";
    nota.NumeroLote = texto(r.numero_lote);
    nota.IdentificacaoRps.Numero = std::to_string(numero);
    nota.IdentificacaoRps.Serie = texto(r.serie);
    nota.OutrasInformacoes = nota.Servico.infoCompl.xInfComp = texto(r.outras_infos);
    nota.DataEmissao = nota.Competencia = hora_para_o_servico(d.agora, empresa.uf);
    nota.tpEmit = tePrestador;
    nota.OptanteSN = regime(d.confignf.crt);
    nota.RegimeEspecialTributacao = retNenhum;

    montar_servico(d, nota);

    TDadosPrestador &p = nota.Prestador;
    p.IdentificacaoPrestador.CpfCnpj = texto(so_documento(empresa.cnpj));
    p.IdentificacaoPrestador.InscricaoMunicipal = texto(empresa.im);
    p.cUF = codigo_uf(empresa.uf);
    p.Endereco.CodigoMunicipio = texto(empresa.idcidade);
    p.Endereco.TipoLogradouro = "RUA";
    p.Endereco.Endereco = texto(empresa.endereco);
    p.Endereco.Numero = texto(empresa.nro);
    p.Endereco.Complemento = texto(empresa.complemento);
    p.Endereco.TipoBairro = "BAIRRO";
    p.Endereco.Bairro = texto(empresa.bairro);
    p.Endereco.xMunicipio = texto(empresa.cidade);
    p.Endereco.UF = texto(empresa.uf);
    p.Endereco.CodigoPais = Brasil;
    p.Endereco.CEP = texto(so_numeros(empresa.cep));
    p.Endereco.xPais = "BRASIL";
    p.Contato.Telefone = texto(empresa.telefone);
    p.Contato.Email = texto(empresa.email);

    if (d.tomador)
        montar_pessoa(nota.Tomador.IdentificacaoTomador, nota.Tomador.RazaoSocial, nota.Tomador.Endereco,
                      nota.Tomador.Contato, *d.tomador, d.idcidade_tomador, "Tomador");
    if (d.intermediario)
        montar_pessoa(nota.Intermediario.Identificacao, nota.Intermediario.RazaoSocial, nota.Intermediario.Endereco,
                      nota.Intermediario.Contato, *d.intermediario, d.idcidade_intermediario, "Intermediário");
    montar_ibscbs(d, nota);
}

TRascunho_linha linha_da_nota(const TNFSe &nota, const std::vector<TNota_linha> &arquivadas)
{
    const TDadosServico &s = nota.Servico;
    const double valor = s.Valores.ValorServicos;
    // Drafts hold discounts in per cent.
    const auto percentual = [&](double desconto) { return valor > 0 ? arredondar(desconto * 100 / valor, -8) : 0; };
    TRascunho_linha linha;
    linha.codigo_servico = aparado(s.ItemListaServico);
    linha.codigo_nbs = aparado(s.CodigoNBS);
    linha.Discriminacao = aparado(s.Discriminacao);
    linha.descricao = s.Descricao.empty() ? linha.Discriminacao : aparado(s.Descricao);
    linha.codigo_tribmunicipio = aparado(s.CodigoTributacaoMunicipio);
    linha.qtde = 1;
    linha.valor_servico = valor;
    linha.ValorDeducoes = s.Valores.ValorDeducoes;
    linha.DescontoIncondicionado = percentual(s.Valores.DescontoIncondicionado);
    linha.DescontoCondicionado = percentual(s.Valores.DescontoCondicionado);
    linha.idcidade = aparado(s.CodigoMunicipio);
    // The document does not tell these.
    if (!arquivadas.empty()) {
        linha.codigo = arquivadas.front().codigo;
        linha.cnae = arquivadas.front().cnae;
        double total = 0, imposto = 0;
        for (const TNota_linha &l : arquivadas) {
            const double parte = (l.qtde == 0 ? 1 : l.qtde) * l.valor_servico;
            total += parte;
            imposto += parte * l.aliquota;
        }
        linha.aliquota = total > 0 ? arredondar(imposto / total, -8) : arquivadas.front().aliquota;
    }
    linha.valorservicos = linha.vl_liquido_total();
    return linha;
}
