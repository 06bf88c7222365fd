#include "app/emissao/Reconhecimento.h"

#include "app/dados/Clientes.h"
#include "app/dados/Dm.h"
#include "app/dados/Notas.h"
#include "app/externos/ArquivosServidor.h"
#include "app/geral/Inscricoes.h"
#include "app/geral/Textos.h"
#include "nfse/core/NFSeX.h"

#include <QRegularExpression>
#include <algorithm>

namespace {

QString documento_do_tomador(const TNFSe &nota) { return so_documento(q(nota.Tomador.IdentificacaoTomador.CpfCnpj)); }

std::optional<TNFSe> ler_dps(TNFSeX &nfse, const QString &xml)
{
    if (xml.isEmpty())
        return {};
    try {
        TNotaFiscal dps(nfse);
        dps.LerXML(xml.toStdString());
        return dps.NFSe;
    } catch (const EDFeException &) {
        return {}; // a damaged file of an older version: the row still tells value and taker
    }
}

TSemelhanca comparar(Tdm &dm, TNFSeX &nfse, const TEnvio &envio, const TNFSe &emitida)
{
    if (arredondar(envio.valorservicos, -2) != arredondar(emitida.Servico.Valores.ValorServicos, -2))
        return TSemelhanca::Nenhuma;
    const std::optional<TNFSe> enviada = ler_dps(nfse, envio.dps);
    const QString tomador = enviada
                                ? documento_do_tomador(*enviada)
                                : so_documento(ler_cliente(dm.banco(), envio.tomador_codigo).value_or(TCliente()).cnpj);
    if (tomador != documento_do_tomador(emitida))
        return TSemelhanca::Nenhuma;
    return enviada && enviada->DataEmissaoRps == emitida.DataEmissaoRps &&
                   mesmo_texto(q(enviada->Servico.Discriminacao), emitida.Servico.Discriminacao)
               ? TSemelhanca::Total
               : TSemelhanca::ValorETomador;
}

} // namespace

bool com_sucesso(const TNFSeWebserviceResponse &resposta) { return resposta.RespStatusCode / 100 == 2; }

bool tem_erro(const TNFSeWebserviceResponse &resposta, const char *codigo)
{
    return std::any_of(resposta.Erros.begin(), resposta.Erros.end(),
                       [&](const auto &erro) { return erro.Codigo == codigo; });
}

bool barrada(const TNFSeWebserviceResponse &resposta)
{
    return resposta.Erros.Count() > 0 &&
           (resposta.ReqUrl.empty() || tem_erro(resposta, "X800") || tem_erro(resposta, "X801"));
}

QString identificador_dps(const QString &chdps) { return chdps.startsWith("DPS") ? chdps : "DPS" + chdps; }

// Key: city 7, environment 1, type 1, company 14, number 13, ... DPS: "DPS", city 7, type 1, company 14, ...
bool chave_da_dps(const std::string &chave, const QString &chdps)
{
    static const QRegularExpression forma(QRegularExpression::anchoredPattern("[0-9A-Za-z]{50}"));
    const QString texto = q(chave), dps = identificador_dps(chdps);
    return forma.match(texto).hasMatch() &&
           (chdps.isEmpty() || (texto.left(7) == dps.mid(3, 7) && texto.mid(9, 14) == dps.mid(11, 14)));
}

qint64 numero_da_chave(const std::string &chave) { return q(chave).mid(23, 13).toLongLong(); }

TDocumento documento_de(const TNotaFiscal &nota) { return {nota.NFSe, nota.XmlNfse()}; }

QDate dia_de(const TDataHora &momento) { return {momento.Ano(), momento.Mes(), momento.Dia()}; }

bool documento_da_nota(const TDocumento &documento, const std::string &chave, const QString &chdps)
{
    // By its text: what a document does not tell, the invoice still has from the DPS that was sent.
    const auto tem = [&](const std::string &trecho) { return documento.xml.find(trecho) != std::string::npos; };
    return documento.nfse.infNFSe.ID == chave && tem(chave) && tem("nNFSe>") &&
           tem(identificador_dps(chdps).toStdString());
}

std::optional<TDocumento> obter_documento(TNFSeX &nfse, const std::string &chave, const QString &chdps)
{
    nfse.NotasFiscais.Clear();
    nfse.ConsultarNFSePorChave(chave);
    if (!com_sucesso(nfse.WebService.ConsultaNFSe) || nfse.NotasFiscais.Count() == 0)
        return {};
    TDocumento documento = documento_de(nfse.NotasFiscais.Items(0));
    return documento_da_nota(documento, chave, chdps) ? std::optional(std::move(documento)) : std::nullopt;
}

std::vector<TEnvio> envios_da_nota(Tdm &dm, const TNota_arquivada &linha)
{
    TBanco &banco = dm.banco();
    std::vector<TEnvio> envios = listar_envios(banco, linha.numero);
    if (envios.empty())
        envios.push_back(envio_da_anfse(banco, linha, localizar_nfse(banco, linha.serie, linha.documento_numero)));
    // The row's file holds the latest DPS only, and the next sending writes over it.
    TEnvio &ultimo = envios.front();
    if (ultimo.dps.isEmpty() && !linha.arquivo_xml_antes_de_enviar.isEmpty()) {
        TLeitura leitura{};
        QString motivo;
        ultimo.dps = q(ler_texto_servidor(dm, pasta_nfse(dm), linha.arquivo_xml_antes_de_enviar, &leitura, &motivo));
        if (leitura == TLeitura::Falhou)
            throw std::runtime_error(motivo.toStdString());
        if (ultimo.id != 0)
            gravar_dps_do_envio(banco, ultimo);
    }
    return envios;
}

TOrigem reconhecer(Tdm &dm, TNFSeX &nfse, const std::vector<TEnvio> &envios, const TNFSe &emitida)
{
    TOrigem origem{envios.front()};
    for (const TEnvio &envio : envios)
        if (const TSemelhanca semelhanca = comparar(dm, nfse, envio, emitida); semelhanca > origem.semelhanca)
            origem = {envio, semelhanca};
    return origem;
}

bool mesmo_texto(const QString &nosso, const std::string &do_documento)
{
    const auto letras = [](const QString &texto) {
        return sem_acentos(texto).removeIf([](QChar c) { return !c.isLetterOrNumber(); });
    };
    return letras(nosso) == letras(q(do_documento));
}
