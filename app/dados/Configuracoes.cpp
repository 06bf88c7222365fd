#include "app/dados/Configuracoes.h"

#include "app/dados/Campos.h"
#include "app/dados/Dm.h"
#include "dfe/DFeArquivos.h"
#include <QFile>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>

namespace {

const TCampos<TSistema> &campos_sistema()
{
    using T = TSistema;
    static const TCampos<T> campos = {
        {"cnpj", &T::cnpj},
        {"im", &T::im},
        {"razao", &T::razao},
        {"fantasia", &T::fantasia},
        {"ie", &T::ie},
        {"endereco", &T::endereco},
        {"nro", &T::nro},
        {"cep", &T::cep},
        {"bairro", &T::bairro},
        {"complemento", &T::complemento},
        {"cidade", &T::cidade},
        {"uf", &T::uf},
        {"idcidade", &T::idcidade},
        {"telefone", &T::telefone},
        {"email", &T::email},
        {"cnpjprefeitura", &T::cnpjprefeitura},
        {"filial", &T::filial},
        {"dps", &T::dps, TModo::SoLeitura},
        {"movimento", &T::movimento, TModo::SoLeitura},
        {"CLI_Numero_sequencial", &T::CLI_Numero_sequencial, TModo::SoLeitura},
    };
    return campos;
}

const TCampos<TConfig_nf> &campos_confignf()
{
    using T = TConfig_nf;
    static const TCampos<T> campos = {
        {"serie", &T::serie},
        {"operacao", &T::operacao},
        {"crt", &T::crt},
        {"nfse_serie", &T::nfse_serie},
        {"aliqfixasreformatrib2026", &T::aliqfixasreformatrib2026},
        {"NFSE_Reservar_Numero", &T::NFSE_Reservar_Numero},
        {"smtp_enviar", &T::smtp_enviar},
        {"smtp_servidor", &T::smtp_servidor},
        {"smtp_porta", &T::smtp_porta},
        {"smtp_seguranca", &T::smtp_seguranca},
        {"smtp_usuario", &T::smtp_usuario},
        {"smtp_remetente", &T::smtp_remetente},
        {"smtp_copia", &T::smtp_copia},
        {"desconto_so_prodos", &T::desconto_so_prodos},
        {"nfse_juntarserv_primeiroitem", &T::nfse_juntarserv_primeiroitem},
        {"nfse_juntarserv_preconfig", &T::nfse_juntarserv_preconfig},
        {"nfse_codigoserv_preconfig", &T::nfse_codigoserv_preconfig},
        {"nfse_codigo_servico_preconfig", &T::nfse_codigo_servico_preconfig},
        {"nfse_codigo_nbs_preconfig", &T::nfse_codigo_nbs_preconfig},
        {"nfse_descricao_preconfig", &T::nfse_descricao_preconfig},
        {"nfse_discriminacao_preconfig", &T::nfse_discriminacao_preconfig},
        {"nfse_cod_tribmun_preconfig", &T::nfse_cod_tribmun_preconfig},
        {"nfse_idcidade_preconfig", &T::nfse_idcidade_preconfig},
        {"nfse_cnae", &T::nfse_cnae},
        {"endereco_cep", &T::endereco_cep},
        {"endereco_cnpj", &T::endereco_cnpj},
        {"endereco_participante", &T::endereco_participante},
    };
    return campos;
}

constexpr std::pair<const char *, int TConf_nf::*> CamposConfnf[] = {
    {"SSLCryptLib", &TConf_nf::SSLCryptLib},
    {"SSLHttpLib", &TConf_nf::SSLHttpLib},
    {"SSLLib", &TConf_nf::SSLLib},
    {"SSLXmlSignLib", &TConf_nf::SSLXmlSignLib},
    {"NFCE_NFE_TLS_Protocolo", &TConf_nf::NFCE_NFE_TLS_Protocolo},
    {"AguardarConsultaRet", &TConf_nf::AguardarConsultaRet},
    {"Tentativas", &TConf_nf::Tentativas},
    {"IntervaloTentativas", &TConf_nf::IntervaloTentativas},
    {"TimeOut", &TConf_nf::TimeOut},
};

} // namespace

TSistema ler_sistema(TBanco &banco)
{
    return selecionar_um(banco, campos_sistema(), "", "from sistema").value_or(TSistema{});
}

TConfig_nf ler_confignf(TBanco &banco)
{
    return selecionar_um(banco, campos_confignf(), "", "from confignf").value_or(TConfig_nf{});
}

void gravar_sistema(TBanco &banco, const TSistema &novo, const TSistema &lido)
{
    atualizar(banco, "sistema", campos_sistema(), novo, &lido);
}

void gravar_confignf(TBanco &banco, const TConfig_nf &novo, const TConfig_nf &lido)
{
    atualizar(banco, "confignf", campos_confignf(), novo, &lido);
}

TConf_nf ler_confnf(const Tdm &dm)
{
    TConf_nf conf;
    std::size_t lidos = 0;
    QFile arquivo(dm.caminho("confnf.xml"));
    if (arquivo.open(QIODevice::ReadOnly)) {
        QXmlStreamReader xml(&arquivo);
        while (!xml.atEnd()) {
            if (xml.readNext() != QXmlStreamReader::StartElement || xml.name() == QLatin1String("confnf"))
                continue;
            for (const auto &[nome, membro] : CamposConfnf) {
                if (xml.name() != QLatin1String(nome))
                    continue;
                bool ok = false;
                const int valor = xml.readElementText(QXmlStreamReader::SkipChildElements).trimmed().toInt(&ok);
                if (ok && valor >= 0) {
                    conf.*membro = valor;
                    ++lidos;
                }
                break;
            }
        }
    }
    if (lidos < std::size(CamposConfnf))
        gravar_confnf(dm, conf);
    return conf;
}

void gravar_confnf(const Tdm &dm, const TConf_nf &conf)
{
    QByteArray texto;
    QXmlStreamWriter xml(&texto);
    xml.setAutoFormatting(true);
    xml.writeStartDocument();
    xml.writeStartElement("confnf");
    for (const auto &[nome, membro] : CamposConfnf)
        xml.writeTextElement(nome, QString::number(conf.*membro));
    xml.writeEndDocument();
    GravarArquivo(dm.caminho("confnf.xml").toStdString(), texto.toStdString());
}
