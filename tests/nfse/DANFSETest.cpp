#include "dfe/DFeBase.h"
#include "dfe/DFeTexto.h"
#include "dfe/XmlDocument.h"
#include "nfse/core/NFSeX.h"
#include "nfse/print/DANFSE.Dados.h"
#include "nfse/print/DANFSE.Pagina.h"
#include "nfse/print/DANFSE.Textos.h"
#include "nfse/print/Impressao.h"
#include "nfse/print/NFSeXDANFSeRL.h"
#include "nfse/print/Visualizador.h"
#include "tests/apoio/Apoio.h"

#include <gmock/gmock.h>
#include <libxml/xmlschemas.h>

#include <QApplication>
#include <QDir>
#include <QFile>
#include <QImage>
#include <QKeyEvent>
#include <QMarginsF>
#include <QPainter>
#include <QPrinter>
#include <QProcess>
#include <QRegularExpression>
#include <QScrollArea>
#include <QStandardPaths>
#include <QTemporaryDir>

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <memory>
#include <tuple>

namespace {

std::string Amostra(const std::string &nome)
{
    QFile arquivo(QString(PASTA_TESTES "/data/danfse/") + QString::fromStdString(nome));
    EXPECT_TRUE(arquivo.open(QIODevice::ReadOnly)) << nome;
    return arquivo.readAll().toStdString();
}

TMunicipioImpresso Cidade(std::string_view codigo)
{
    for (const auto &[c, nome, uf] : {
             std::tuple{"3550308", "São Paulo", "SP"},
             std::tuple{"3509502", "Campinas", "SP"},
             std::tuple{"3304557", "Rio de Janeiro", "RJ"},
             std::tuple{"4106902", "Curitiba", "PR"},
         })
        if (codigo == c)
            return {nome, uf};
    return {};
}

TFolha Montar(const std::string &xml, TOpcoesDANFSE opcoes = {})
{
    TDadosDANFSE dados;
    EXPECT_TRUE(dados.LerXml(xml));
    opcoes.Municipio = Cidade;
    return MontarDANFSE(dados, opcoes);
}

TImpressao Imprimir(const TFolha &folha)
{
    TImpressao impressao;
    impressao.Titulo = "Teste";
    impressao.Pintar = [folha](QPainter &pintor, int) { PintarFolha(pintor, folha); };
    return impressao;
}

bool TemTexto(const TFolha &folha, const QString &texto)
{
    return std::any_of(folha.Textos.begin(), folha.Textos.end(),
                       [&](const TTextoFolha &t) { return t.Texto == texto; });
}

// Output of a program that looks at the PDF; empty when it is not installed.
QString Executar(const QString &programa, const QStringList &argumentos)
{
    if (QStandardPaths::findExecutable(programa).isEmpty())
        return {};
    QProcess processo;
    processo.start(programa, argumentos);
    processo.waitForFinished();
    return QString::fromUtf8(processo.readAllStandardOutput());
}

struct TPalavra {
    double X, Fim, Base; // mm
    QString Texto;
    double Altura;
};

// Words as a reader of the PDF finds them.
std::vector<TPalavra> Palavras(const QString &pdf)
{
    static const QRegularExpression palavra(
        R"re(<word xMin="([\d.]+)" yMin="([\d.]+)" xMax="([\d.]+)" yMax="([\d.]+)">(.*?)</word>)re");
    std::vector<TPalavra> palavras;
    for (auto i = palavra.globalMatch(Executar("pdftotext", {"-bbox", pdf, "-"})); i.hasNext();) {
        const QRegularExpressionMatch m = i.next();
        const auto mm = [&](int grupo) { return m.captured(grupo).toDouble() * MmPorPonto; };
        QString texto = m.captured(5);
        texto.replace("&lt;", "<").replace("&gt;", ">").replace("&quot;", "\"").replace("&amp;", "&");
        // The boxes reach from the font's ascent to its descent.
        constexpr double Subida = 0.905, Descida = 0.212;
        palavras.push_back({mm(1), mm(3), mm(2) + (mm(4) - mm(2)) * Subida / (Subida + Descida), texto, mm(4) - mm(2)});
    }
    return palavras;
}

// The large letters across the page, which a reader finds one by one.
QString MarcaImpressa(const QString &pdf)
{
    std::vector<TPalavra> letras = Palavras(pdf);
    std::erase_if(letras, [](const TPalavra &p) { return p.Altura < 10; });
    std::sort(letras.begin(), letras.end(), [](const TPalavra &a, const TPalavra &b) { return a.X < b.X; });
    QString texto;
    for (const TPalavra &p : letras)
        texto += p.Texto;
    return texto;
}

bool Encontrado(const std::vector<TPalavra> &palavras, double x, double base, const QString &texto)
{
    std::vector<TPalavra> linha;
    std::copy_if(palavras.begin(), palavras.end(), std::back_inserter(linha),
                 [&](const TPalavra &p) { return std::abs(p.Base - base) < 0.1 && p.X > x - 0.1; });
    std::sort(linha.begin(), linha.end(), [](const TPalavra &a, const TPalavra &b) { return a.X < b.X; });
    const QStringList partes = texto.split(' ');
    if (linha.size() < static_cast<std::size_t>(partes.size()) || std::abs(linha.front().X - x) > 0.1)
        return false;
    for (qsizetype i = 0; i < partes.size(); ++i)
        if (linha[static_cast<std::size_t>(i)].Texto != partes[i])
            return false;
    // What follows belongs to the next cell.
    const std::size_t n = static_cast<std::size_t>(partes.size());
    return linha.size() == n || linha[n].X - linha[n - 1].Fim > 1.2;
}

bool EncontradoNoCentro(std::vector<TPalavra> palavras, double base, const QString &texto)
{
    // The last column has texts at the same height.
    std::erase_if(palavras, [&](const TPalavra &p) { return std::abs(p.Base - base) >= 0.1 || p.X > 155; });
    std::erase_if(palavras, [&](const TPalavra &p) { return !texto.split(' ').contains(p.Texto); });
    return !palavras.empty() && Encontrado(palavras, palavras.front().X, base, texto) &&
           std::abs((palavras.front().X + palavras.back().Fim) / 2 - 105) < 0.1;
}

// One row of the form: top in mm, then label and value of the cells from column 1 on ("" = nothing there).
struct TLinhaEsperada {
    double Topo;
    std::vector<std::pair<QString, QString>> Celulas;
};

constexpr double Centro = -1;

struct TTextoEsperado {
    double X, Base; // X may be Centro
    QString Texto;
};

void ConferirPdf(const std::string &xml, const TOpcoesDANFSE &opcoes, const std::vector<TLinhaEsperada> &linhas,
                 const std::vector<TTextoEsperado> &textos)
{
    QTemporaryDir pasta;
    const QString pdf = pasta.filePath("nota.pdf");
    SalvarPdf(pdf, Imprimir(Montar(xml, opcoes)));
    const std::vector<TPalavra> palavras = Palavras(pdf);
    if (palavras.empty())
        GTEST_SKIP() << "pdftotext is not installed";
    for (const TLinhaEsperada &linha : linhas) {
        const bool identificacao = linha.Topo < 44;
        double x = 4.2;
        for (const auto &[rotulo, valor] : linha.Celulas) {
            const bool titulo = valor.isEmpty();
            if (!rotulo.isEmpty()) {
                EXPECT_TRUE(Encontrado(palavras, x, linha.Topo + (titulo || identificacao ? 2.32 : 1.99), rotulo))
                    << linha.Topo << " " << rotulo.toStdString();
            }
            if (!valor.isEmpty()) {
                EXPECT_TRUE(Encontrado(palavras, x, linha.Topo + (identificacao ? 5.12 : 4.71), valor))
                    << linha.Topo << " " << valor.toStdString();
            }
            x += 51;
        }
    }
    for (const TTextoEsperado &texto : textos) {
        EXPECT_TRUE(texto.X == Centro ? EncontradoNoCentro(palavras, texto.Base, texto.Texto)
                                      : Encontrado(palavras, texto.X, texto.Base, texto.Texto))
            << texto.Base << " " << texto.Texto.toStdString();
    }
}

TEST(DANFSE, NotaCompletaTemCadaTextoNoLugar)
{
    TOpcoesDANFSE opcoes;
    opcoes.ImprimeCanhoto = true;
    ConferirPdf(
        Amostra("completa.xml"), opcoes,
        {
            {15.68, {{"CHAVE DE ACESSO DA NFS-e", "35503082211222333000181000000000012326110123456789"}}},
            {22.81,
             {{"NÚMERO DA NFS-e", "123"},
              {"COMPETÊNCIA DA NFS-e", "14/11/2026"},
              {"DATA E HORA DA EMISSÃO DA NFS-e", "15/11/2026 10:02:31"}}},
            {29.95,
             {{"NÚMERO DA DPS", "456"},
              {"SÉRIE DA DPS", "1"},
              {"DATA E HORA DA EMISSÃO DA DPS", "15/11/2026 10:00:00"}}},
            {37.08,
             {{"EMITENTE DA NFS-e", "Prestador"},
              {"SITUAÇÃO DA NFS-e", "NFS-e Gerada"},
              {"FINALIDADE", "NFS-e regular"}}},
            {44.39,
             {{"PRESTADOR / FORNECEDOR", ""},
              {"CNPJ / CPF / NIF", "11.222.333/0001-81"},
              {"Indicador Municipal (Inscrição)", "12345678"},
              {"Telefone", "1133334444"}}},
            {51.12,
             {{"Nome / Nome Empresarial", "Oficina Digital Araucária Ltda"},
              {"", ""},
              {"Município / Sigla UF", "São Paulo / SP"},
              {"Código IBGE / CEP", "3550308 / 01.310-100"}}},
            {57.85,
             {{"Endereço", "Rua das Figueiras, 100, Sala 12, Centro"},
              {"", ""},
              {"E-mail", "notas@araucaria.example"}}},
            {64.58,
             {{"Simples Nacional na Data de Competência", "Optante - Microempresa ou Empresa de ..."},
              {"Regime de Apuração Tributária pelo SN",
               "Regime de apuração dos tributos federais e municipal pelo Simples Nacional"}}},
            {71.49,
             {{"TOMADOR / ADQUIRENTE", ""},
              {"CNPJ / CPF / NIF", "99.888.777/0001-00"},
              {"Indicador Municipal (Inscrição)", "87654321"},
              {"Telefone", "1932325555"}}},
            {78.22,
             {{"Nome / Nome Empresarial", "Padaria & Confeitaria Três Irmãs Ltda"},
              {"", ""},
              {"Município / Sigla UF", "Campinas / SP"},
              {"Código IBGE / CEP", "3509502 / 13.010-001"}}},
            {84.95,
             {{"Endereço", "Avenida dos Ipês, 2500, Jardim Florido"},
              {"", ""},
              {"E-mail", "financeiro@tresirmas.example"}}},
            {91.86,
             {{"DESTINATÁRIO DA OPERAÇÃO", ""},
              {"CNPJ / CPF / NIF", "44.555.666/0001-22"},
              {"", ""},
              {"Telefone", "-"}}},
            {98.59,
             {{"Nome / Nome Empresarial", "Moinho Serra Azul S.A."},
              {"", ""},
              {"Município / Sigla UF", "Rio de Janeiro / RJ"},
              {"Código IBGE / CEP", "3304557 / 20.040-002"}}},
            {105.32, {{"Endereço", "Praça do Moinho, S/N, Saúde"}, {"", ""}, {"E-mail", "contato@serraazul.example"}}},
            {112.23,
             {{"INTERMEDIÁRIO DA OPERAÇÃO", ""},
              {"CNPJ / CPF / NIF", "123.456.789-09"},
              {"Indicador Municipal (Inscrição)", "-"},
              {"Telefone", "-"}}},
            {118.96,
             {{"Nome / Nome Empresarial", "Joana Prado Intermediações"},
              {"", ""},
              {"Município / Sigla UF", "Curitiba / PR"},
              {"Código IBGE / CEP", "4106902 / 80.010-000"}}},
            {125.69, {{"Endereço", "Rua do Pinhão, 7, Fundos, Batel"}, {"", ""}, {"E-mail", "-"}}},
            {132.60,
             {{"SERVIÇO PRESTADO", ""},
              {"Código de Tributação Nacional/Municipal", "01.05.01 / 001"},
              {"Código da NBS", "1.1501.10.00"},
              {"Local da Prestação / Sigla UF / País", "Campinas / SP / -"}}},
            {143.63, {{"Descrição do Serviço", "Configuração de oficina digital"}}},
            {153.34,
             {{"TRIBUTAÇÃO MUNICIPAL (ISSQN)", ""},
              {"Tipo de Tributação do ISSQN", "Operação Tributável"},
              {"Município / Sigla UF / País de Incidência do ISSQN", "Campinas / SP / -"}}},
            {160.07,
             {{"Regime Especial de Tributação do ISSQN", "Sociedade de Profissionais"},
              {"Tipo de Imunidade do ISSQN", "-"},
              {"Suspensão da Exigibilidade do ISSQN", "Exigibilidade Suspensa por Decisão Ju..."},
              {"Número Processo Suspensão", "123456789012345678901234567890"}}},
            {166.80,
             {{"Benefício Municipal", "Redução da BC em 12,50%"},
              {"Cálculo do BM", "R$ 200,00"},
              {"Total Deduções/Reduções", "R$ 150,00"},
              {"Desconto Incondicionado", "R$ 132,10"}}},
            {173.53,
             {{"BC ISSQN", "R$ 1.234.567,89"},
              {"Alíquota Aplicada", "2,90%"},
              {"Retenção do ISSQN", "Retido pelo Tomador"},
              {"ISSQN Apurado", "R$ 35.802,47"}}},
            {180.44,
             {{"TRIBUTAÇÃO FEDERAL (EXCETO CBS)", ""},
              {"IRRF", "R$ 18.518,52"},
              {"Contribuição Previdenciária - Retida", "R$ 11.000,01"},
              {"Contribuições Sociais - Retidas", "R$ 12.345,68"}}},
            {187.17,
             {{"PIS - Débito Apuração Própria", "R$ 8.024,69"},
              {"COFINS - Débito Apuração Própria", "R$ 37.037,04"},
              {"Descrição Contrib. Sociais - Retidas", "PIS/COFINS Retidos, CSLL Não Retido"}}},
            {194.08,
             {{"TRIBUTAÇÃO IBS/CBS", ""},
              {"CST / cClassTrib", "200 / 200052"},
              {"Indicador de Operação / Código IBGE Incidência / Município Incidência / Sigla UF",
               "100301 / 3509502 / Campinas / SP"}}},
            // 132,10 + 50,00 + 35.802,47 + 8.024,69 + 37.037,04
            {200.81,
             {{"Exclusões e Reduções da Base de Cálculo", "R$ 81.046,30"},
              {"Base de Cálculo Após Exclusões e Reduções", "R$ 1.150.000,05"},
              {"Red. Alíquota IBS / Red. Alíquota CBS", "60,00% / 60,00% / 60,00%"},
              {"Alíquota - IBS UF / IBS Mun", "0,10% / 0,00%"}}},
            {207.54,
             {{"Alíq. Efetiva Municipal - IBS", "0,00%"},
              {"Valor Apurado Municipal - IBS", "R$ 0,01"},
              {"Alíq. Efetiva Estadual - IBS", "0,04%"},
              {"Valor Apurado Estadual - IBS", "R$ 460,03"}}},
            {214.27,
             {{"Valor Total Apurado - IBS", "R$ 460,04"},
              {"Alíquota - CBS", "0,90%"},
              {"Alíquota Efetiva - CBS", "0,36%"},
              {"Valor Total Apurado - CBS", "R$ 4.140,01"}}},
            {221.18,
             {{"VALOR TOTAL DA NFS-e", ""},
              {"VALOR DA OPERAÇÃO / SERVIÇO", "R$ 1.234.999,99"},
              {"Desconto Incondicionado", "R$ 132,10"},
              {"Desconto Condicionado", "R$ 0,05"}}},
            {227.91,
             {{"Total das Retenções (ISSQN / Federais)", "R$ 75.925,93"},
              {"VALOR LÍQUIDO DA NFS-e", "R$ 1.158.691,96"},
              {"Total do IBS/CBS", "R$ 4.600,05"},
              {"VALOR LÍQUIDO DA NFS-e + IBS/CBS", "R$ 1.163.292,01"}}},
            {234.82, {{"INFORMAÇÕES COMPLEMENTARES", ""}}},
        },
        {
            {4.9, 10.7, "NFS-e"},
            {24.5, 7.9, "Nota Fiscal de"},
            {24.5, 10.7, "Serviço Eletrônica"},
            {Centro, 7.33, "DANFSe v2.0"},
            {Centro, 10.98, "Documento Auxiliar da NFS-e"},
            {157.2, 6.61, "Município: São Paulo - SP"},
            {157.2, 9.15, "Ambiente Gerador: Sefin Nacional NFS-e"},
            {157.2, 11.55, "Tipo de Ambiente: Produção"},
            {157.2, 34.37, "A autenticidade desta NFS-e pode ser verificada"},
            {157.2, 36.76, "pela leitura deste código QR ou pela consulta da"},
            {157.2, 39.16, "chave de acesso no portal nacional da NFS-e"},
            {4.2, 139.33 + 2.28, "Suporte técnico em informática, inclusive instalação e configuração"},
            {4.2, 143.63 + 4.71 + 2.8, "Suporte mensal, 40 horas"},
            {4.2, 239.16 + 2.28, "Inf. Cont.: Pagamento em 30 dias"},
            {4.2, 239.16 + 2.28 + 3 * 2.8,
             "Totais aproximados dos Tributos cfe. Lei n° 12.741/2012: Federais: R$ 166.049,38; Estaduais: R$ 0,00; "
             "Municipais: R$ 35.802,47;"},
            {4.38, 282.9, "DATA CIENTIFICAÇÃO:"},
            {55.38, 282.9, "IDENTIFICAÇÃO E ASSINATURA"},
            {106.38, 282.9, "N° NFS-e / CHAVE NFS-e"},
            {106.38, 285.6, "123 / 35503082211222333000181000000000012326110123456789"},
        });
}

TEST(DANFSE, NotaMinimaSuprimeBlocosELinhas)
{
    ConferirPdf(
        Amostra("minima.xml"), {},
        {
            {37.08, {{"EMITENTE DA NFS-e", "Prestador"}, {"SITUAÇÃO DA NFS-e", "NFS-e MEI"}, {"FINALIDADE", "-"}}},
            {44.39,
             {{"PRESTADOR / FORNECEDOR", ""},
              {"CNPJ / CPF / NIF", "11.222.333/0001-81"},
              {"Indicador Municipal (Inscrição)", "-"},
              {"Telefone", "-"}}},
            {51.12,
             {{"Nome / Nome Empresarial", "Salão Araucária"},
              {"", ""},
              {"Município / Sigla UF", "Curitiba / PR"},
              {"Código IBGE / CEP", "4106902 / 80.010-000"}}},
            {81.63,
             {{"SERVIÇO PRESTADO", ""},
              {"Código de Tributação Nacional/Municipal", "06.01.01 / -"},
              {"Código da NBS", "-"},
              {"Local da Prestação / Sigla UF / País", "Curitiba / PR / -"}}},
            {92.66, {{"Descrição do Serviço", "Corte"}}},
            {99.57, {{"TRIBUTAÇÃO MUNICIPAL (ISSQN)", ""}, {"Tipo de Tributação do ISSQN", "Operação Tributável"}}},
            {106.30, {{"BC ISSQN", "-"}, {"Alíquota Aplicada", "-"}, {"Retenção do ISSQN", "Não Retido"}}},
            {113.21, {{"TRIBUTAÇÃO FEDERAL (EXCETO CBS)", ""}, {"IRRF", "-"}}},
            {120.12, {{"TRIBUTAÇÃO IBS/CBS", ""}, {"CST / cClassTrib", "- / -"}}},
            {126.85, {{"Exclusões e Reduções da Base de Cálculo", "R$ 0,00"}}},
            {147.22, {{"VALOR TOTAL DA NFS-e", ""}, {"VALOR DA OPERAÇÃO / SERVIÇO", "R$ 0,10"}}},
            {153.95,
             {{"Total das Retenções (ISSQN / Federais)", "-"},
              {"VALOR LÍQUIDO DA NFS-e", "R$ 0,10"},
              {"Total do IBS/CBS", "R$ 0,00"},
              {"VALOR LÍQUIDO DA NFS-e + IBS/CBS", "R$ 0,00"}}},
        },
        {
            {157.2, 9.15, "Ambiente Gerador: Sistema Próprio do Município"},
            {Centro, 71.49 + 2.48, "TOMADOR/ADQUIRENTE DA OPERAÇÃO NÃO IDENTIFICADO NA NFS-e"},
            {Centro, 74.87 + 2.48, "DESTINATÁRIO DA OPERAÇÃO NÃO IDENTIFICADO NA NFS-e"},
            {Centro, 78.25 + 2.48, "INTERMEDIÁRIO DA OPERAÇÃO NÃO IDENTIFICADO NA NFS-e"},
            {4.2, 165.2 + 2.28 + 2.8,
             "Totais aproximados dos Tributos cfe. Lei n° 12.741/2012: Federais: -; Estaduais: -; Municipais: -;"},
        });
}

TEST(DANFSE, TomadorNoExterior)
{
    ConferirPdf(Amostra("exterior.xml"), {},
                {
                    {71.49,
                     {{"TOMADOR / ADQUIRENTE", ""},
                      {"CNPJ / CPF / NIF", "98-7654321"},
                      {"Indicador Municipal (Inscrição)", "-"},
                      {"Telefone", "-"}}},
                    {78.22,
                     {{"Nome / Nome Empresarial", "Rose City Bakery Supplies Inc."},
                      {"", ""},
                      {"Município / Sigla UF", "Portland / Oregon"},
                      {"Código IBGE / CEP", "- / 97201"}}},
                    {98.62,
                     {{"SERVIÇO PRESTADO", ""},
                      {"Código de Tributação Nacional/Municipal", "01.04.01 / -"},
                      {"Código da NBS", "1.1501.10.00"},
                      {"Local da Prestação / Sigla UF / País", "Portland / - / US"}}},
                    {116.56,
                     {{"TRIBUTAÇÃO MUNICIPAL (ISSQN)", ""},
                      {"Tipo de Tributação do ISSQN", "Exportação de Serviço"},
                      {"Município / Sigla UF / País de Incidência do ISSQN", "- / - / US"}}},
                },
                {
                    {Centro, 5.50, "DANFSe v2.0"},
                    {Centro, 9.15, "Documento Auxiliar da NFS-e"},
                    {Centro, 12.80, "NFS-e SEM VALIDADE JURÍDICA"},
                    {157.2, 11.55, "Tipo de Ambiente: Homologação"},
                    {Centro, 91.86 + 2.48, "O DESTINATÁRIO É O PRÓPRIO TOMADOR/ADQUIRENTE DA OPERAÇÃO"},
                    {4.2, 188.92 + 2.28 + 2.8,
                     "Totais aproximados dos Tributos cfe. Lei n° 12.741/2012: Federais: 13,45%; Estaduais: 0,00%; "
                     "Municipais: 2,00%;"},
                });
}

TEST(DANFSE, MarcasEAvisos)
{
    const std::string producao = Amostra("completa.xml");
    const std::string teste = Amostra("exterior.xml");
    // The declaration inside the invoice, as it stood before issue.
    const std::string dps =
        producao.substr(producao.find("<DPS "), producao.find("</DPS>") + 6 - producao.find("<DPS "));
    struct TCaso {
        std::string Xml;
        bool Cancelada, Substituida;
        QString Marca, Aviso;
        bool ComCodigo;
    };
    for (const TCaso &c : {
             TCaso{producao, false, false, "", "", true},
             TCaso{producao, true, false, "CANCELADA", "", true},
             TCaso{producao, false, true, "SUBSTITUÍDA", "", true},
             TCaso{producao, true, true, "CANCELADA", "", true},
             TCaso{teste, true, false, "CANCELADA", "NFS-e SEM VALIDADE JURÍDICA", true},
             TCaso{dps, false, false, "NÃO EMITIDA", "DPS - NFS-e NÃO EMITIDA", false},
         }) {
        SCOPED_TRACE((c.Marca + "/" + c.Aviso).toStdString());
        TOpcoesDANFSE opcoes;
        opcoes.Cancelada = c.Cancelada;
        opcoes.Substituida = c.Substituida;
        const TFolha folha = Montar(c.Xml, opcoes);
        EXPECT_EQ(folha.MarcaDagua.Texto, c.Marca);
        EXPECT_EQ(folha.Quadrados.empty(), !c.ComCodigo);
        QString vermelho;
        for (const TTextoFolha &texto : folha.Textos)
            if (texto.Cor == QColor(255, 0, 0))
                vermelho += texto.Texto;
        EXPECT_EQ(vermelho, c.Aviso);

        const QTemporaryDir pasta;
        const QString pdf = pasta.filePath("nota.pdf");
        SalvarPdf(pdf, Imprimir(folha));
        if (!Palavras(pdf).empty()) { // pdftotext is installed
            EXPECT_EQ(MarcaImpressa(pdf).toStdString(), QString(c.Marca).remove(' ').toStdString());
        }
    }
}

TEST(DANFSE, MarcaNaoMudaOResto)
{
    const QTemporaryDir pasta;
    const auto palavras = [&](bool cancelada) {
        TOpcoesDANFSE opcoes;
        opcoes.Cancelada = cancelada;
        SalvarPdf(pasta.filePath("nota.pdf"), Imprimir(Montar(Amostra("completa.xml"), opcoes)));
        std::vector<std::tuple<double, double, std::string>> lista;
        for (const TPalavra &p : Palavras(pasta.filePath("nota.pdf")))
            if (p.Altura < 10)
                lista.emplace_back(p.X, p.Base, p.Texto.toStdString());
        std::sort(lista.begin(), lista.end());
        return lista;
    };
    EXPECT_EQ(palavras(true), palavras(false));
}

TEST(DANFSE, OQueNaoSeAplicaFicaDeFora)
{
    const std::string xml = Amostra("completa.xml");
    const TFolha semIss = Montar(Trocar(xml, "<tribISSQN>1<", "<tribISSQN>4<"));
    EXPECT_TRUE(TemTexto(semIss, "TRIBUTAÇÃO MUNICIPAL (ISSQN) - OPERAÇÃO NÃO SUJEITA AO ISSQN"));
    EXPECT_FALSE(TemTexto(semIss, "BC ISSQN"));

    // Services of no city.
    EXPECT_FALSE(TemTexto(Montar(Trocar(xml, "<cTribNac>01", "<cTribNac>99")), "Município: São Paulo - SP"));
}

TEST(DANFSE, AsDuasFormasDaDeclaracaoDaoAMesmaPagina)
{
    const auto textos = [](const TFolha &folha) {
        std::vector<std::pair<double, QString>> todos;
        for (const TTextoFolha &texto : folha.Textos)
            todos.emplace_back(texto.Y, texto.Texto);
        return todos;
    };
    EXPECT_EQ(textos(Montar(Amostra("completa.xml"))), textos(Montar(Amostra("completa-forma-nova.xml"))));
}

TEST(DANFSE, CodigoQrLevaAConsultaPublica)
{
    QTemporaryDir pasta;
    for (const auto &[arquivo, chave] : {
             std::pair{"completa.xml", "35503082211222333000181000000000012326110123456789"},
             std::pair{"exterior.xml", "35503082211222333000181000000000012426120123456785"},
             std::pair{"minima.xml", "41069022211222333000181000000000000727010123456784"},
         }) {
        TOpcoesDANFSE opcoes;
        opcoes.Cancelada = true;
        SalvarPdf(pasta.filePath("nota.pdf"), Imprimir(Montar(Amostra(arquivo), opcoes)));
        Executar("pdftoppm", {"-r", "200", "-png", "-singlefile", pasta.filePath("nota.pdf"), pasta.filePath("nota")});
        const QString lido = Executar("zbarimg", {"--quiet", "--raw", pasta.filePath("nota.png")});
        if (lido.isEmpty() && QStandardPaths::findExecutable("zbarimg").isEmpty())
            GTEST_SKIP() << "zbarimg is not installed";
        EXPECT_EQ(lido.trimmed().toStdString(),
                  std::string("https://www.nfse.gov.br/ConsultaPublica/?tpc=1&chave=") + chave);
    }
}

TEST(DANFSE, FontesVaoNoPdf)
{
    QTemporaryDir pasta;
    SalvarPdf(pasta.filePath("nota.pdf"), Imprimir(Montar(Amostra("completa.xml"))));
    const QStringList linhas =
        Executar("pdffonts", {pasta.filePath("nota.pdf")}).split('\n', Qt::SkipEmptyParts).mid(2);
    if (linhas.isEmpty())
        GTEST_SKIP() << "pdffonts is not installed";
    for (const QString &linha : linhas) {
        // The columns from the right: object and generation, uni, sub, emb.
        const QStringList colunas = linha.split(' ', Qt::SkipEmptyParts);
        EXPECT_EQ(colunas[colunas.size() - 5], "yes") << linha.toStdString();
    }
}

// Every free text as long as the schema allows, made of the given text.
std::string Alongar(const std::string &xml, const std::string &repetido)
{
    static const std::map<std::string_view, std::size_t> Maximos{{"xLocEmi", 150},   {"xLocPrestacao", 150},
                                                                 {"xLocIncid", 150}, {"xTribMun", 600},
                                                                 {"xOutInf", 2000},  {"xLocalidadeIncid", 600},
                                                                 {"xNome", 150},     {"IM", 15},
                                                                 {"xLgr", 255},      {"nro", 60},
                                                                 {"xCpl", 156},      {"xBairro", 60},
                                                                 {"email", 80},      {"xDescServ", 2000},
                                                                 {"xInfComp", 2000}, {"docRef", 255},
                                                                 {"xPed", 60},       {"idDocTec", 40},
                                                                 {"cObra", 30},      {"idAtvEvt", 30}};
    TXmlDocument documento;
    documento.LoadFromXml(xml);
    const std::function<void(TXmlNode)> alongar = [&](TXmlNode no) {
        const std::string_view nome = no.LocalName();
        if (const auto maximo = Maximos.find(nome); maximo != Maximos.end()) {
            std::string texto;
            while (QuantidadeDeCaracteres(texto) < maximo->second)
                texto += repetido;
            no.SetContent(Aparar(CortarCaracteres(texto, maximo->second)));
        } else if (nome.starts_with("v") && no.NodeList().Count() == 0 && no.Content().find('.') != std::string::npos) {
            no.SetContent("999999999999999.99");
        }
        for (const TXmlNode filho : no.NodeList())
            alongar(filho);
    };
    alongar(documento.Root());
    return documento.Xml();
}

TEST(DANFSE, TextosMaisLongosFicamNaPaginaSemSeSobrepor)
{
    for (const std::string repetido : {"Manutenção preventiva de equipamentos e afins ", "W", "a;", "é"}) {
        for (const bool canhoto : {false, true}) {
            SCOPED_TRACE(repetido + (canhoto ? " com canhoto" : ""));
            TOpcoesDANFSE opcoes;
            opcoes.ImprimeCanhoto = canhoto;
            const TFolha folha = Montar(Alongar(Amostra("completa.xml"), repetido), opcoes);
            std::vector<QRectF> ocupados;
            for (const TTextoFolha &t : folha.Textos) {
                const double altura = t.Corpo * MmPorPonto;
                const QRectF lugar(t.X, t.Y - altura * 0.72, LarguraTexto(t.Texto, t.Letra, t.Corpo), altura * 0.72);
                EXPECT_TRUE(QRectF(QPointF(1.76, 1.76), QPointF(207.1, 295.28)).contains(lugar))
                    << t.Texto.toStdString();
                for (const QRectF &outro : ocupados)
                    EXPECT_FALSE(outro.intersects(lugar)) << t.Texto.toStdString();
                ocupados.push_back(lugar);
            }
            EXPECT_TRUE(TemTexto(
                folha, "Totais aproximados dos Tributos cfe. Lei n° 12.741/2012: Federais: R$ 999.999.999.999.999,99; "
                       "Estaduais: R$ 999.999.999.999.999,99; Municipais: R$ 999.999.999.999.999,99;"));
        }
    }
}

TEST(DANFSE, ValoresAoCentavo)
{
    for (const auto &[texto, impresso] : {
             std::pair{"0", "R$ 0,00"},
             std::pair{"0.07", "R$ 0,07"},
             std::pair{"1000", "R$ 1.000,00"},
             std::pair{"999.995", "R$ 1.000,00"},
             std::pair{"123456.7", "R$ 123.456,70"},
             std::pair{"999999999999999.99", "R$ 999.999.999.999.999,99"},
             std::pair{"-12.30", "R$ -12,30"},
         }) {
        const auto centavos = Centavos(texto);
        ASSERT_TRUE(centavos) << texto;
        EXPECT_EQ(FormatarDinheiro(*centavos), impresso);
    }
    for (const char *texto : {"", "-", "1,50", "1.2.3", "12345678901234567"})
        EXPECT_FALSE(Centavos(texto)) << texto;
}

// Keeps the samples honest: they are what the service could have sent.
TEST(DANFSE, AmostrasSeguemOEsquemaPublicado)
{
    const QString esquemas = PASTA_REFERENCIA "/schemas/nacional/";
    if (!QDir(esquemas).exists())
        GTEST_SKIP() << "no published schemas";
    for (const auto &[arquivo, edicao] : {
             std::pair{"completa.xml", "1.01"},
             std::pair{"minima.xml", "1.01"},
             std::pair{"exterior.xml", "1.01"},
             std::pair{"completa-forma-nova.xml", "2026-11"},
         }) {
        const std::string esquema = (esquemas + edicao + "/NFSe_v1.01.xsd").toStdString();
        const std::unique_ptr<xmlSchemaParserCtxt, decltype(&xmlSchemaFreeParserCtxt)> leitor(
            xmlSchemaNewParserCtxt(esquema.c_str()), xmlSchemaFreeParserCtxt);
        const std::unique_ptr<xmlSchema, decltype(&xmlSchemaFree)> regras(xmlSchemaParse(leitor.get()), xmlSchemaFree);
        ASSERT_TRUE(regras) << esquema;
        const std::unique_ptr<xmlSchemaValidCtxt, decltype(&xmlSchemaFreeValidCtxt)> validador(
            xmlSchemaNewValidCtxt(regras.get()), xmlSchemaFreeValidCtxt);
        EXPECT_EQ(
            xmlSchemaValidateFile(validador.get(), (std::string(PASTA_TESTES "/data/danfse/") + arquivo).c_str(), 0), 0)
            << arquivo;
    }
}

TEST(TNFSeXDANFSeRL, RascunhoSaiComoNaoEmitidoENotaEmitidaPeloXml)
{
    QTemporaryDir pasta;
    TNFSeX componente;
    TNotaFiscal &nota = componente.NotasFiscais.New();
    nota.NFSe.IdentificacaoRps.Numero = "77";
    nota.NFSe.IdentificacaoRps.Serie = "1";
    nota.NFSe.Numero = "77"; // a draft carries the number of its declaration here
    nota.NFSe.Competencia = TDataHora::De(2026, 12, 1);
    nota.NFSe.Prestador.RazaoSocial = "Oficina Digital Araucária Ltda";
    nota.NFSe.Prestador.Endereco.Endereco = "Rua das Figueiras";
    nota.NFSe.Prestador.Endereco.CodigoMunicipio = "3550308";
    nota.NFSe.Tomador.RazaoSocial = "Padaria Três Irmãs";
    nota.NFSe.Servico.Discriminacao = "Corte;Escova";
    nota.NFSe.Servico.Valores.ValorServicos = 1234.565;
    nota.NFSe.Servico.Valores.ValorLiquidoNfse = 1111.11;

    TNFSeXDANFSeRL impressor;
    impressor.PathPDF = pasta.filePath("pdf").toStdString() + "/";
    impressor.Producao = snSim;
    const QString rascunho = QString::fromStdString(impressor.ImprimirDANFSePDF(nota));
    EXPECT_EQ(rascunho, pasta.filePath("pdf/771-nfse.pdf"));
    const QString texto = Executar("pdftotext", {"-layout", rascunho, "-"});
    if (texto.isEmpty())
        GTEST_SKIP() << "pdftotext is not installed";
    for (const char *esperado : {"DPS - NFS-e NÃO EMITIDA", "Rua das Figueiras", "São Paulo / SP", "Padaria Três Irmãs",
                                 "R$ 1.234,57", "01/12/2026", "Escova"})
        EXPECT_TRUE(texto.contains(esperado)) << esperado;
    EXPECT_FALSE(texto.contains("A autenticidade"));

    // The written declaration names the company by its number alone.
    const std::string xml = Amostra("completa.xml");
    nota.XmlRps = xml.substr(xml.find("<DPS "), xml.find("</DPS>") + 6 - xml.find("<DPS "));
    componente.Configuracoes.Geral.Emitente.CNPJ = "11.222.333/0001-81";
    componente.Configuracoes.Geral.Emitente.RazSocial = "Estúdio Cor de Mel";
    componente.Configuracoes.Geral.Emitente.DadosEmitente.Endereco = "Rua do Favo";
    const QString textoDps =
        Executar("pdftotext", {"-layout", QString::fromStdString(impressor.ImprimirDANFSePDF(nota)), "-"});
    for (const char *esperado : {"Estúdio Cor de Mel", "Rua do Favo", "12345678", "DPS - NFS-e NÃO EMITIDA"})
        EXPECT_TRUE(textoDps.contains(esperado)) << esperado;
    EXPECT_EQ(textoDps.count("R$ 1.111,11"), 2) << "both net values";

    // What was issued counts, whatever the members hold.
    nota.GuardarXmlNfse(Amostra("completa.xml"));
    nota.NFSe.infNFSe.ID = "NFS35503082211222333000181000000000012326110123456789";
    const std::string emitida = impressor.ImprimirDANFSePDF(nota);
    EXPECT_EQ(emitida, impressor.PathPDF + nota.NFSe.infNFSe.ID + "-nfse.pdf");
    const QString textoEmitida = Executar("pdftotext", {"-layout", QString::fromStdString(emitida), "-"});
    EXPECT_TRUE(textoEmitida.contains("Padaria & Confeitaria Três Irmãs Ltda"));
    EXPECT_FALSE(textoEmitida.contains("NÃO EMITIDA"));
    EXPECT_FALSE(textoEmitida.contains("R$ 1.111,11"));

    // Of a municipal system, whose document only its own reader understands.
    nota.GuardarXmlNfse("<CompNfse/>");
    nota.NFSe.SituacaoNfse = snCancelado;
    const QString municipal =
        Executar("pdftotext", {"-raw", QString::fromStdString(impressor.ImprimirDANFSePDF(nota)), "-"}).remove('\n');
    EXPECT_TRUE(municipal.contains("CANCELADA"));
    EXPECT_TRUE(municipal.contains("R$ 1.111,11"));
}

TEST(Impressao, PdfQueNaoPodeSerGravadoEhInformado)
{
    QTemporaryDir pasta;
    QFile arquivo(pasta.filePath("ocupado"));
    ASSERT_TRUE(arquivo.open(QIODevice::WriteOnly));
    EXPECT_THROW(SalvarPdf(pasta.filePath("ocupado/nota.pdf"), Imprimir({})), EDFeException);
    EXPECT_THROW(ImprimirNaImpressora("Impressora que não existe", Imprimir({})), EDFeException);
}

TEST(Impressao, ImpressoraRecebeAMesmaPaginaQueOPdf)
{
    QTemporaryDir pasta;
    const TImpressao impressao = Imprimir(Montar(Amostra("completa.xml")));
    SalvarPdf(pasta.filePath("salvo.pdf"), impressao);
    QPrinter impressora(QPrinter::HighResolution);
    impressora.setOutputFormat(QPrinter::PdfFormat);
    impressora.setOutputFileName(pasta.filePath("impresso.pdf"));
    ImprimirEm(impressora, impressao);

    const std::vector<TPalavra> salvas = Palavras(pasta.filePath("salvo.pdf"));
    const std::vector<TPalavra> impressas = Palavras(pasta.filePath("impresso.pdf"));
    ASSERT_EQ(salvas.size(), impressas.size());
    for (std::size_t i = 0; i < salvas.size(); ++i) {
        EXPECT_EQ(salvas[i].Texto, impressas[i].Texto);
        EXPECT_NEAR(salvas[i].X, impressas[i].X, 0.05);
        EXPECT_NEAR(salvas[i].Base, impressas[i].Base, 0.05);
    }
}

TEST(Impressao, PaginaEncolheParaOQueAImpressoraAlcanca)
{
    const TImpressao impressao = Imprimir({});
    EXPECT_TRUE(AjusteParaImpressora(impressao, QMarginsF(1, 1, 1, 1)).isIdentity());

    const QMarginsF margens(4, 5, 6, 12.5);
    const QRectF usada = AjusteParaImpressora(impressao, margens).mapRect(QRectF(150, 150, 20700, 29400));
    EXPECT_TRUE(QRectF(399, 499, 20002, 27952).contains(usada));
    EXPECT_NEAR(usada.width() / usada.height(), 207.0 / 294.0, 1e-9);
}

TEST(Visualizador, MostraAPaginaEmQualquerZoomEFechaPeloTeclado)
{
    TVisualizador janela(Imprimir(Montar(Amostra("completa.xml"))));
    janela.resize(900, 700);
    janela.show();
    QWidget *paginas = janela.findChild<QScrollArea *>("paginas")->widget();
    EXPECT_LE(paginas->width(), 900);

    for (const double zoom : {0.5, 3.0}) {
        janela.SetZoom(zoom);
        const QImage imagem = paginas->grab().toImage();
        EXPECT_NEAR(imagem.height(), 297 / 25.4 * paginas->logicalDpiY() * zoom, 30);
        // The outer frame is black, right beside the page's white border.
        const double mm = paginas->logicalDpiX() / 25.4 * zoom;
        int escuro = 255;
        for (int x = 12; x < 12 + qRound(3 * mm); ++x)
            escuro = std::min(escuro, qGray(imagem.pixel(x, qRound(100 * mm))));
        EXPECT_LT(escuro, 160) << zoom;
    }

    QKeyEvent esc(QEvent::KeyPress, Qt::Key_Escape, Qt::NoModifier);
    QApplication::sendEvent(&janela, &esc);
    EXPECT_FALSE(janela.isVisible());
}

} // namespace

int main(int argc, char **argv)
{
    ::testing::InitGoogleTest(&argc, argv);
    qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication aplicacao(argc, argv);
    UsarNumerosEstranhos();
    QLocale::setDefault(QLocale(QLocale::Arabic, QLocale::Egypt));
    return RUN_ALL_TESTS();
}
