#include "nfse/print/DANFSE.Pagina.h"

#include "dfe/DFeBase.h"
#include "dfe/DFeTexto.h"
#include "nfse/print/DANFSE.Dados.h"
#include "nfse/print/DANFSE.Textos.h"

#include <qrencode.h>

#include <algorithm>
#include <climits>
#include <cmath>
#include <initializer_list>
#include <memory>

namespace {

constexpr double Esquerda = 3, Direita = 207, LarguraColuna = 51, Recuo = 1.2;
constexpr double AlturaSeparador = 0.18, Entrelinha = 2.8;
constexpr double InicioBlocos = 14.18;
constexpr double UltimaLinhaComCanhoto = 280, UltimaLinha = 294;
constexpr double XTextosQr = 157.2;
const QColor Cinza(242, 242, 242), Vermelho(255, 0, 0);

struct TAlturas {
    double CorpoRotulo, Rotulo, Valor, Linha;
};
constexpr TAlturas Campo{6, 1.99, 4.71, 6.73};
constexpr TAlturas CampoIdentificacao{7, 2.32, 5.12, 7.1325};
constexpr TAlturas SemRotulo{7, 0, 2.28, 4.3};
constexpr double BaseTitulo = 2.32, AlturaTitulo = 4.34, BaseSupressao = 2.48, AlturaSupressao = 3.2;

struct TCelula {
    int Coluna = 1, Colunas = 1;
    std::string_view Rotulo;
    std::string Valor;
    bool Cinza = false;
};

// How many lines the texts may take; the free texts get what the other blocks leave.
struct TLimites {
    int Celula = INT_MAX, Descricao = 1, Informacoes = 1;
};

QString UmaLinha(std::string_view texto)
{
    return QString::fromUtf8(texto.data(), static_cast<qsizetype>(texto.size())).simplified();
}

class TMontador {
public:
    TMontador(const TDadosDANFSE &dados, const TOpcoesDANFSE &opcoes, TLimites limites)
        : d(dados), Opcoes(opcoes), Limites(limites)
    {
        Cabecalho();
        Identificacao();
        Pessoa("D/prest", "PRESTADOR / FORNECEDOR");
        if (d.Tem("D/toma"))
            Pessoa("D/toma", "TOMADOR / ADQUIRENTE");
        else
            Suprimir("TOMADOR/ADQUIRENTE DA OPERAÇÃO NÃO IDENTIFICADO NA NFS-e");
        if (d.Texto("I/indDest") == "0")
            Suprimir("O DESTINATÁRIO É O PRÓPRIO TOMADOR/ADQUIRENTE DA OPERAÇÃO");
        else if (d.Tem("I/dest"))
            Pessoa("I/dest", "DESTINATÁRIO DA OPERAÇÃO");
        else
            Suprimir("DESTINATÁRIO DA OPERAÇÃO NÃO IDENTIFICADO NA NFS-e");
        if (d.Tem("D/interm"))
            Pessoa("D/interm", "INTERMEDIÁRIO DA OPERAÇÃO");
        else
            Suprimir("INTERMEDIÁRIO DA OPERAÇÃO NÃO IDENTIFICADO NA NFS-e");
        Servico();
        if (d.Texto("M/tribISSQN") == "4")
            Suprimir("TRIBUTAÇÃO MUNICIPAL (ISSQN) - OPERAÇÃO NÃO SUJEITA AO ISSQN");
        else
            TributacaoMunicipal();
        TributacaoFederal();
        TributacaoIbsCbs();
        ValorTotal();
        InformacoesComplementares();
        if (Opcoes.ImprimeCanhoto)
            Canhoto();
    }

    TFolha Folha;
    double UltimaBase = 0;
    int LinhasDescricao = 1, LinhasInformacoes = 1; // what the free texts would need

private:
    const TDadosDANFSE &d;
    const TOpcoesDANFSE &Opcoes;
    const TLimites Limites;
    double Y = InicioBlocos;

    // Values

    std::string Valor(std::string_view caminho) const { return OuTraco(d.Texto(caminho)); }

    std::string Descricao(std::string_view caminho) const
    {
        return OuTraco(DescricaoImpressa(caminho.substr(caminho.rfind('/') + 1), d.Texto(caminho)));
    }

    std::string Dinheiro(std::string_view caminho) const
    {
        const auto centavos = Centavos(d.Texto(caminho));
        return centavos ? FormatarDinheiro(*centavos) : Valor(caminho);
    }

    std::string Percentual(std::string_view caminho) const
    {
        const auto centesimos = Centavos(d.Texto(caminho));
        return centesimos ? FormatarPercentual(*centesimos) : Valor(caminho);
    }

    std::string Soma(std::initializer_list<std::string_view> caminhos, std::string_view semNenhum) const
    {
        std::optional<std::int64_t> total;
        for (const std::string_view caminho : caminhos)
            if (const auto centavos = Centavos(d.Texto(caminho)))
                total = total.value_or(0) + *centavos;
        return total ? FormatarDinheiro(*total) : std::string(semNenhum);
    }

    TMunicipioImpresso Municipio(const std::string &codigo) const
    {
        return Opcoes.Municipio && !codigo.empty() ? Opcoes.Municipio(codigo) : TMunicipioImpresso{};
    }

    std::string UF(std::string_view caminho) const { return OuTraco(Municipio(d.Texto(caminho)).UF); }

    std::string LocalPrestacao() const
    {
        // A declaration names the place by its code alone.
        return d.Emitida() ? Valor("N/xLocPrestacao") : OuTraco(Municipio(d.Texto("S/locPrest/cLocPrestacao")).Nome);
    }

    std::string Chave() const
    {
        const std::string id = d.Texto("N/@Id");
        return id.starts_with("NFS") ? id.substr(3) : id;
    }

    // Free text with the line breaks that its writer meant.
    std::string TextoLivre(std::string_view caminho) const
    {
        const std::string texto = d.Texto(caminho);
        return Opcoes.QuebradeLinha.empty() ? texto : Trocar(texto, Opcoes.QuebradeLinha, "\n");
    }

    // Placing

    static double XColuna(int coluna) { return Esquerda + (coluna - 1) * LarguraColuna; }

    void Escrever(double x, double y, const QString &texto, TLetra letra, double corpo, QColor cor = Qt::black)
    {
        if (!texto.isEmpty())
            Folha.Textos.push_back({x, y, texto, letra, corpo, cor});
    }

    // Texts of fixed places stay on one line: a little smaller, then cut.
    void EscreverNaLargura(double x, double y, double largura, std::string_view texto, TLetra letra, double corpo)
    {
        QString linha = UmaLinha(texto);
        const double menor = corpo * 0.75;
        if (LarguraTexto(linha, letra, menor) > largura)
            linha = EncurtarTexto(linha, largura, letra, menor);
        const double ocupa = LarguraTexto(linha, letra, corpo);
        Escrever(x, y, linha, letra, ocupa > largura ? corpo * largura / ocupa : corpo);
    }

    void EscreverNoCentro(double y, std::string_view texto, TLetra letra, double corpo, QColor cor = Qt::black)
    {
        const QString linha = UmaLinha(texto);
        Escrever(Folha.Largura / 2 - LarguraTexto(linha, letra, corpo) / 2, y, linha, letra, corpo, cor);
    }

    void Pintar(double x, double y, double largura, double altura)
    {
        Folha.Areas.push_back({QRectF(x, y, largura, altura), Cinza});
    }

    void Separar()
    {
        Folha.Tracos.push_back({QRectF(Esquerda, Y + AlturaSeparador / 2, Direita - Esquerda, 0), 0.5});
        Y += AlturaSeparador;
    }

    static void Limitar(QStringList &linhas, int limite, double largura)
    {
        if (linhas.size() > limite) {
            linhas = linhas.mid(0, limite);
            linhas.last() = EncurtarTexto(linhas.last(), largura, lePadrao, 7);
        }
    }

    void Linha(const std::vector<TCelula> &celulas, const TAlturas &alturas = Campo)
    {
        std::vector<QStringList> valores;
        qsizetype maior = 1;
        for (const TCelula &celula : celulas) {
            const double largura = celula.Colunas * LarguraColuna - 2 * Recuo;
            valores.push_back(QuebrarTexto(UmaLinha(celula.Valor), largura, lePadrao, 7));
            Limitar(valores.back(), Limites.Celula, largura);
            maior = std::max(maior, valores.back().size());
        }
        const double altura = alturas.Linha + static_cast<double>(maior - 1) * Entrelinha;
        for (std::size_t i = 0; i < celulas.size(); ++i) {
            const TCelula &celula = celulas[i];
            const double x = XColuna(celula.Coluna), largura = celula.Colunas * LarguraColuna;
            if (celula.Cinza)
                Pintar(x, Y, largura, altura);
            const bool titulo = celula.Coluna == 1 && celula.Cinza && celula.Valor.empty();
            EscreverNaLargura(x + Recuo, Y + (titulo ? BaseTitulo : alturas.Rotulo), largura - 2 * Recuo, celula.Rotulo,
                              leNegrito, titulo ? 7 : alturas.CorpoRotulo);
            EscreverLinhas(x + Recuo, Y + alturas.Valor, valores[i]);
        }
        Y += altura;
    }

    void EscreverLinhas(double x, double y, const QStringList &linhas)
    {
        for (const QString &linha : linhas) {
            Escrever(x, y, linha, lePadrao, 7);
            UltimaBase = std::max(UltimaBase, y);
            y += Entrelinha;
        }
    }

    static TCelula Titulo(std::string_view titulo) { return {1, 1, titulo, {}, true}; }

    void Suprimir(std::string_view texto)
    {
        EscreverNoCentro(Y + BaseSupressao, texto, lePadrao, 7);
        Y += AlturaSupressao;
        Separar();
    }

    // Blocks

    void Cabecalho()
    {
        Folha.Tracos.push_back({QRectF(QPointF(1.76, 1.76), QPointF(208.14, 295.28)), 1});
        Pintar(Esquerda, 2, Direita - Esquerda, 12);
        Folha.Tracos.push_back({QRectF(Esquerda, 14 + AlturaSeparador / 2, Direita - Esquerda, 0), 0.5});

        if (Opcoes.LogoNFSe.isNull()) {
            EscreverNaLargura(4.9, 10.7, 19, "NFS-e", leNegrito, 18);
            EscreverNaLargura(24.5, 7.9, 28, "Nota Fiscal de", lePadrao, 7);
            EscreverNaLargura(24.5, 10.7, 28, "Serviço Eletrônica", lePadrao, 7);
        } else {
            const QSizeF tamanho = QSizeF(Opcoes.LogoNFSe.size()).scaled(40.8, 8.1, Qt::KeepAspectRatio);
            Folha.Imagens.push_back({QRectF(QPointF(4.9, 4.4), tamanho), Opcoes.LogoNFSe});
        }

        std::string aviso;
        if (!d.Emitida()) {
            aviso = "DPS - NFS-e NÃO EMITIDA";
            Folha.MarcaDagua.Texto = "NÃO EMITIDA";
        } else {
            if (d.Texto("D/tpAmb") == "2")
                aviso = "NFS-e SEM VALIDADE JURÍDICA";
            Folha.MarcaDagua.Texto = Opcoes.Cancelada ? "CANCELADA" : Opcoes.Substituida ? "SUBSTITUÍDA" : "";
        }
        const double subida = aviso.empty() ? 0 : 1.83;
        EscreverNoCentro(7.33 - subida, "DANFSe v2.0", leNegrito, 9);
        EscreverNoCentro(10.98 - subida, "Documento Auxiliar da NFS-e", leNegrito, 9);
        EscreverNoCentro(12.8, aviso, leNegrito, 9, Vermelho);

        // Services of group 99 belong to no city.
        const double largura = Direita - XTextosQr - Recuo;
        const bool comCidade = !d.Texto("S/cServ/cTribNac").starts_with("99");
        if (comCidade) {
            TMunicipioImpresso cidade{d.Texto("N/xLocEmi"), d.Texto("N/emit/enderNac/UF")};
            if (cidade.Nome.empty())
                cidade = Municipio(d.Texto("D/cLocEmi"));
            EscreverNaLargura(XTextosQr, 6.61, largura,
                              CortarTexto("Município: " + OuTraco(cidade.Nome) + " - " + OuTraco(cidade.UF), 37),
                              lePadrao, 8);
        }
        const double yAmbientes = comCidade ? 9.15 : 7.56;
        EscreverNaLargura(XTextosQr, yAmbientes, largura, "Ambiente Gerador: " + Descricao("N/ambGer"), lePadrao, 6);
        EscreverNaLargura(XTextosQr, yAmbientes + 2.4, largura, "Tipo de Ambiente: " + Descricao("D/tpAmb"), lePadrao,
                          6);

        // City layouts have no national key to ask for.
        if (Chave().size() == 50) {
            CodigoQr(174.8, 16.7, 15.2);
            EscreverNaLargura(XTextosQr, 34.37, largura, "A autenticidade desta NFS-e pode ser verificada", lePadrao,
                              6);
            EscreverNaLargura(XTextosQr, 36.76, largura, "pela leitura deste código QR ou pela consulta da", lePadrao,
                              6);
            EscreverNaLargura(XTextosQr, 39.16, largura, "chave de acesso no portal nacional da NFS-e", lePadrao, 6);
        }
    }

    void CodigoQr(double x, double y, double lado)
    {
        const std::unique_ptr<QRcode, decltype(&QRcode_free)> qr(
            QRcode_encodeString(EnderecoConsultaPublica(Chave()).c_str(), 0, QR_ECLEVEL_M, QR_MODE_8, 1), QRcode_free);
        if (!qr)
            throw EDFeException("Não foi possível gerar o código QR da chave \"" + Chave() + "\".");
        const double modulo = lado / qr->width;
        for (int i = 0; i < qr->width; ++i) {
            const unsigned char *linha = qr->data + i * qr->width;
            for (int j = 0; j < qr->width; ++j) {
                // Neighbours in a row become one box, which shows no seams.
                const int inicio = j;
                while (j < qr->width && (linha[j] & 1))
                    ++j;
                if (j > inicio)
                    Folha.Quadrados.emplace_back(x + inicio * modulo, y + i * modulo, (j - inicio) * modulo, modulo);
            }
        }
    }

    void Identificacao()
    {
        Y += 1.5;
        const TAlturas &a = CampoIdentificacao;
        Linha({{1, 3, "CHAVE DE ACESSO DA NFS-e", OuTraco(Chave())}}, a);
        Linha({{1, 1, "NÚMERO DA NFS-e", Valor("N/nNFSe")},
               {2, 1, "COMPETÊNCIA DA NFS-e", OuTraco(FormatarData(d.Texto("D/dCompet")))},
               {3, 1, "DATA E HORA DA EMISSÃO DA NFS-e", OuTraco(FormatarDataHora(d.Texto("N/dhProc")))}},
              a);
        Linha({{1, 1, "NÚMERO DA DPS", Valor("D/nDPS")},
               {2, 1, "SÉRIE DA DPS", Valor("D/serie")},
               {3, 1, "DATA E HORA DA EMISSÃO DA DPS", OuTraco(FormatarDataHora(d.Texto("D/dhEmi")))}},
              a);
        Linha({{1, 1, "EMITENTE DA NFS-e", Descricao("D/tpEmit"), true},
               {2, 1, "SITUAÇÃO DA NFS-e", Descricao("N/cStat")},
               {3, 1, "FINALIDADE", Descricao("I/finNFSe")}},
              a);
        Separar();
    }

    void Pessoa(const std::string &p, std::string_view titulo)
    {
        const bool prestador = p == "D/prest";
        // The authority's register fills what the declaration of a provider leaves out.
        const bool doCadastro = prestador && d.Texto("D/tpEmit") == "1";
        const auto valor = [&](const std::string &campo) {
            const std::string texto = d.Texto(p + campo);
            return texto.empty() && doCadastro ? d.Texto("N/emit" + campo) : texto;
        };

        std::string documento = d.Texto(p + "/CNPJ") + d.Texto(p + "/CPF");
        documento = documento.empty() ? d.Texto(p + "/NIF") : FormatarDocumento(documento);

        const bool enderecoDoCadastro = doCadastro && !d.Tem(p + "/end");
        const std::string endereco = enderecoDoCadastro ? "N/emit/enderNac" : p + "/end";
        const std::string nacional = enderecoDoCadastro ? endereco : endereco + "/endNac";
        std::string cidade, codigos;
        if (const std::string exterior = endereco + "/endExt"; d.Tem(exterior)) {
            cidade = Valor(exterior + "/xCidade") + " / " + Valor(exterior + "/xEstProvReg");
            codigos = "- / " + Valor(exterior + "/cEndPost");
        } else {
            const std::string codigo = d.Texto(nacional + "/cMun");
            TMunicipioImpresso municipio = Municipio(codigo);
            if (municipio.Nome.empty())
                municipio = {d.Texto(nacional + "/xMun"), d.Texto(nacional + "/UF")};
            cidade = OuTraco(municipio.Nome) + " / " + OuTraco(municipio.UF);
            codigos = OuTraco(codigo) + " / " + OuTraco(FormatarCep(d.Texto(nacional + "/CEP")));
        }
        std::string rua;
        for (const char *campo : {"/xLgr", "/nro", "/xCpl", "/xBairro"})
            if (const std::string parte = d.Texto(endereco + campo); !parte.empty())
                rua += (rua.empty() ? "" : ", ") + parte;

        std::vector<TCelula> primeira{Titulo(titulo), {2, 1, "CNPJ / CPF / NIF", OuTraco(documento)}};
        if (p != "I/dest")
            primeira.push_back({3, 1, "Indicador Municipal (Inscrição)", OuTraco(valor("/IM"))});
        primeira.push_back({4, 1, "Telefone", OuTraco(valor("/fone"))});
        Linha(primeira);
        Linha({{1, 2, "Nome / Nome Empresarial", OuTraco(CortarTexto(valor("/xNome"), 77))},
               {3, 1, "Município / Sigla UF", CortarTexto(cidade, 34)},
               {4, 1, "Código IBGE / CEP", codigos}});
        Linha({{1, 2, "Endereço", OuTraco(CortarTexto(rua, 77))},
               {3, 2, "E-mail", OuTraco(CortarTexto(valor("/email"), 77))}});
        if (prestador) {
            Linha({{1, 1, "Simples Nacional na Data de Competência", Descricao("R/opSimpNac")},
                   {2, 3, "Regime de Apuração Tributária pelo SN", Descricao("R/regApTribSN")}});
        }
        Separar();
    }

    void Servico()
    {
        const std::string municipal = d.Texto("N/xTribMun");
        Linha(
            {Titulo("SERVIÇO PRESTADO"),
             {2, 1, "Código de Tributação Nacional/Municipal",
              OuTraco(FormatarTributacaoNacional(d.Texto("S/cServ/cTribNac"))) + " / " + Valor("S/cServ/cTribMun")},
             {3, 1, "Código da NBS", OuTraco(FormatarNbs(d.Texto("S/cServ/cNBS")))},
             {4, 1, "Local da Prestação / Sigla UF / País",
              LocalPrestacao() + " / " + UF("S/locPrest/cLocPrestacao") + " / " + Valor("S/locPrest/cPaisPrestacao")}});
        Linha({{1, 4, "", OuTraco(CortarTexto(municipal.empty() ? d.Texto("N/xTribNac") : municipal, 167))}},
              SemRotulo);

        const double largura = Direita - Esquerda - 2 * Recuo;
        QStringList linhas = LinhasLivres(CortarTexto(TextoLivre("S/cServ/xDescServ"), 1297), largura);
        LinhasDescricao = static_cast<int>(linhas.size());
        Limitar(linhas, Limites.Descricao, largura);
        Escrever(Esquerda + Recuo, Y + Campo.Rotulo, "Descrição do Serviço", leNegrito, Campo.CorpoRotulo);
        EscreverLinhas(Esquerda + Recuo, Y + Campo.Valor, linhas);
        Y += Campo.Linha + static_cast<double>(linhas.size() - 1) * Entrelinha;
        Separar();
    }

    static QStringList LinhasLivres(const std::string &texto, double largura)
    {
        QString limpo;
        for (const QChar c : QString::fromStdString(OuTraco(texto)))
            if (c == '\n' || c.isPrint())
                limpo += c;
            else if (c != '\r')
                limpo += ' ';
        while (limpo.endsWith('\n'))
            limpo.chop(1);
        return QuebrarTexto(limpo, largura, lePadrao, 7);
    }

    void LinhaSePreenchida(const std::vector<TCelula> &celulas)
    {
        if (std::any_of(celulas.begin(), celulas.end(), [](const TCelula &c) { return c.Valor != "-"; }))
            Linha(celulas);
    }

    std::string BeneficioMunicipal() const
    {
        const std::string tipo = d.Texto("N/valores/tpBM");
        if (tipo == "2" && d.Tem("M/BM/pRedBCBM"))
            return "Redução da BC em " + Percentual("M/BM/pRedBCBM");
        if (tipo == "3" && d.Tem("M/BM/vRedBCBM"))
            return "Redução da BC em " + Dinheiro("M/BM/vRedBCBM");
        return Descricao("N/valores/tpBM");
    }

    void TributacaoMunicipal()
    {
        Linha({Titulo("TRIBUTAÇÃO MUNICIPAL (ISSQN)"),
               {2, 1, "Tipo de Tributação do ISSQN", Descricao("M/tribISSQN")},
               {3, 2, "Município / Sigla UF / País de Incidência do ISSQN",
                Valor("N/xLocIncid") + " / " + UF("N/cLocIncid") + " / " + Valor("M/cPaisResult")}});
        LinhaSePreenchida({{1, 1, "Regime Especial de Tributação do ISSQN", Descricao("R/regEspTrib")},
                           {2, 1, "Tipo de Imunidade do ISSQN", Descricao("M/tpImunidade")},
                           {3, 1, "Suspensão da Exigibilidade do ISSQN", Descricao("M/exigSusp/tpSusp")},
                           {4, 1, "Número Processo Suspensão", Valor("M/exigSusp/nProcesso")}});
        LinhaSePreenchida(
            {{1, 1, "Benefício Municipal", BeneficioMunicipal()},
             {2, 1, "Cálculo do BM", Dinheiro(d.Tem("N/valores/vCalcBM") ? "N/valores/vCalcBM" : "M/BM/vRedBCBM")},
             {3, 1, "Total Deduções/Reduções",
              Soma({d.Tem("N/valores/vCalcDR") ? "N/valores/vCalcDR" : "V/vDedRed/vDR", "C/valores/vCalcReeRepRes"},
                   "-")},
             {4, 1, "Desconto Incondicionado", Dinheiro("V/vDescCondIncond/vDescIncond")}});
        Linha({{1, 1, "BC ISSQN", Dinheiro("N/valores/vBC")},
               {2, 1, "Alíquota Aplicada", Percentual("N/valores/pAliqAplic")},
               {3, 1, "Retenção do ISSQN", Descricao("M/tpRetISSQN")},
               {4, 1, "ISSQN Apurado", Dinheiro("N/valores/vISSQN")}});
        Separar();
    }

    void TributacaoFederal()
    {
        Linha({Titulo("TRIBUTAÇÃO FEDERAL (EXCETO CBS)"),
               {2, 1, "IRRF", Dinheiro("F/vRetIRRF")},
               {3, 1, "Contribuição Previdenciária - Retida", Dinheiro("F/vRetCP")},
               {4, 1, "Contribuições Sociais - Retidas", Dinheiro("F/vRetCSLL")}});
        // PIS and COFINS end with 2026.
        if (d.Texto("D/dCompet").substr(0, 4) <= "2026") {
            Linha({{1, 1, "PIS - Débito Apuração Própria", Dinheiro("F/piscofins/vPis")},
                   {2, 1, "COFINS - Débito Apuração Própria", Dinheiro("F/piscofins/vCofins")},
                   {3, 2, "Descrição Contrib. Sociais - Retidas", Descricao("F/piscofins/tpRetPisCofins")}});
        }
        Separar();
    }

    void TributacaoIbsCbs()
    {
        Linha({Titulo("TRIBUTAÇÃO IBS/CBS"),
               {2, 1, "CST / cClassTrib",
                Valor("I/valores/trib/gIBSCBS/CST") + " / " + Valor("I/valores/trib/gIBSCBS/cClassTrib")},
               {3, 2, "Indicador de Operação / Código IBGE Incidência / Município Incidência / Sigla UF",
                Valor("I/cIndOp") + " / " + Valor("C/cLocalidadeIncid") + " / " + Valor("C/xLocalidadeIncid") + " / " +
                    UF("C/cLocalidadeIncid")}});
        Linha({{1, 1, "Exclusões e Reduções da Base de Cálculo",
                Soma({"V/vDescCondIncond/vDescIncond", "C/valores/vCalcReeRepRes", "N/valores/vISSQN",
                      "F/piscofins/vPis", "F/piscofins/vCofins"},
                     "R$ 0,00")},
               {2, 1, "Base de Cálculo Após Exclusões e Reduções", Dinheiro("C/valores/vBC")},
               {3, 1, "Red. Alíquota IBS / Red. Alíquota CBS",
                Percentual("C/valores/uf/pRedAliqUF") + " / " + Percentual("C/valores/mun/pRedAliqMun") + " / " +
                    Percentual("C/valores/fed/pRedAliqCBS")},
               {4, 1, "Alíquota - IBS UF / IBS Mun",
                Percentual("C/valores/uf/pIBSUF") + " / " + Percentual("C/valores/mun/pIBSMun")}});
        Linha({{1, 1, "Alíq. Efetiva Municipal - IBS", Percentual("C/valores/mun/pAliqEfetMun")},
               {2, 1, "Valor Apurado Municipal - IBS", Dinheiro("C/totCIBS/gIBS/gIBSMunTot/vIBSMun")},
               {3, 1, "Alíq. Efetiva Estadual - IBS", Percentual("C/valores/uf/pAliqEfetUF")},
               {4, 1, "Valor Apurado Estadual - IBS", Dinheiro("C/totCIBS/gIBS/gIBSUFTot/vIBSUF")}});
        Linha({{1, 1, "Valor Total Apurado - IBS", Dinheiro("C/totCIBS/gIBS/vIBSTot")},
               {2, 1, "Alíquota - CBS", Percentual("C/valores/fed/pCBS")},
               {3, 1, "Alíquota Efetiva - CBS", Percentual("C/valores/fed/pAliqEfetCBS")},
               {4, 1, "Valor Total Apurado - CBS", Dinheiro("C/totCIBS/gCBS/vCBS")}});
        Separar();
    }

    void ValorTotal()
    {
        const std::string previsto = FormatarDinheiro(std::llround(Arredondar(Opcoes.LiquidoDoRascunho) * 100));
        Linha({Titulo("VALOR TOTAL DA NFS-e"),
               {2, 1, "VALOR DA OPERAÇÃO / SERVIÇO", Dinheiro("V/vServPrest/vServ")},
               {3, 1, "Desconto Incondicionado", Dinheiro("V/vDescCondIncond/vDescIncond")},
               {4, 1, "Desconto Condicionado", Dinheiro("V/vDescCondIncond/vDescCond")}});
        Linha({{1, 1, "Total das Retenções (ISSQN / Federais)", Dinheiro("N/valores/vTotalRet")},
               {2, 1, "VALOR LÍQUIDO DA NFS-e", d.Emitida() ? Dinheiro("N/valores/vLiq") : previsto},
               {3, 1, "Total do IBS/CBS", Soma({"C/totCIBS/gIBS/vIBSTot", "C/totCIBS/gCBS/vCBS"}, "R$ 0,00")},
               {4, 1, "VALOR LÍQUIDO DA NFS-e + IBS/CBS",
                d.Emitida() ? Soma({"C/totCIBS/vTotNF"}, "R$ 0,00") : previsto, true}});
        Separar();
    }

    std::string TextoInformacoes() const
    {
        std::string itens;
        for (const std::string &item : d.Textos("S/infoCompl/gItemPed/xItemPed"))
            itens += (itens.empty() ? "" : ", ") + item;
        const std::string inscricao = d.Texto("S/obra/inscImobFisc");
        std::string texto;
        for (const auto &[prefixo, valor] : std::initializer_list<std::pair<const char *, std::string>>{
                 {"Inf. Cont.: ", TextoLivre("S/infoCompl/xInfComp")},
                 {"NFS-e Subst.: ", d.Texto("D/subst/chSubstda")},
                 {"Doc. Ref.: ", d.Texto("S/infoCompl/docRef")},
                 {"Cod. Obra: ", d.Texto("S/obra/cObra")},
                 {"Insc. Imob.: ", inscricao.empty() ? d.Texto("I/imovel/inscImobFisc") : inscricao},
                 {"Cod. Evt.: ", d.Texto("S/atvEvento/idAtvEvt")},
                 {"Doc. Tec.: ", d.Texto("S/infoCompl/idDocTec")},
                 {"Núm. Ped.: ", d.Texto("S/infoCompl/xPed")},
                 {"Item Ped.: ", itens},
                 {"Inf. A. T. Mun.: ", TextoLivre("N/xOutInf")},
             })
            if (!valor.empty())
                texto += (texto.empty() ? "" : " | ") + std::string(prefixo) + valor;
        return CortarTexto(texto, 1997);
    }

    std::string TotaisAproximados() const
    {
        const auto total = [&](const std::string &ente) {
            const std::string valor = "V/trib/totTrib/vTotTrib/vTotTrib" + ente;
            return d.Tem(valor) ? Dinheiro(valor) : Percentual("V/trib/totTrib/pTotTrib/pTotTrib" + ente);
        };
        return "Totais aproximados dos Tributos cfe. Lei n° 12.741/2012: Federais: " + total("Fed") +
               "; Estaduais: " + total("Est") + "; Municipais: " + total("Mun") + ";";
    }

    void InformacoesComplementares()
    {
        Escrever(Esquerda + Recuo, Y + BaseTitulo, "INFORMAÇÕES COMPLEMENTARES", leNegrito, 7);
        Y += AlturaTitulo;

        const double largura = Direita - Esquerda - 2 * Recuo;
        const std::string texto = TextoInformacoes();
        QStringList linhas = texto.empty() ? QStringList(QString()) : LinhasLivres(texto, largura);
        LinhasInformacoes = static_cast<int>(linhas.size());
        Limitar(linhas, Limites.Informacoes, largura);
        linhas += QuebrarTexto(UmaLinha(TotaisAproximados()), largura, lePadrao, 7);
        EscreverLinhas(Esquerda + Recuo, Y + SemRotulo.Valor, linhas);
    }

    void Canhoto()
    {
        const double topo = 280.74, altura = 7.08;
        double x = 3.18;
        const std::string numeros = Valor("N/nNFSe") + " / " + OuTraco(Chave());
        for (const auto &[rotulo, valor, largura] :
             std::initializer_list<std::tuple<const char *, std::string, double>>{
                 {"DATA CIENTIFICAÇÃO:", "", 51},
                 {"IDENTIFICAÇÃO E ASSINATURA", "", 51},
                 {"N° NFS-e / CHAVE NFS-e", numeros, 102},
             }) {
            Folha.Tracos.push_back({QRectF(x, topo, largura, altura), 1});
            Escrever(x + Recuo, 282.9, rotulo, leNegrito, 6);
            EscreverNaLargura(x + Recuo, 285.6, largura - 2 * Recuo, valor, lePadrao, 7);
            x += largura;
        }
    }
};

} // namespace

std::string EnderecoConsultaPublica(std::string_view chave)
{
    return "https://www.nfse.gov.br/ConsultaPublica/?tpc=1&chave=" + std::string(chave);
}

TFolha MontarDANFSE(const TDadosDANFSE &dados, const TOpcoesDANFSE &opcoes)
{
    // First with one line for each free text, which shows how many lines are left for them. Should even that be too
    // long, the other values lose lines.
    const double ultima = opcoes.ImprimeCanhoto ? UltimaLinhaComCanhoto : UltimaLinha;
    for (TLimites limites;; limites.Celula = std::min(limites.Celula, 6) - 1) {
        const TMontador medida(dados, opcoes, limites);
        const int sobra = static_cast<int>(std::floor((ultima - medida.UltimaBase) / Entrelinha + 0.001));
        if (sobra < 0 && limites.Celula > 1)
            continue;
        // The description comes before the complementary texts.
        limites.Descricao = std::clamp(medida.LinhasDescricao, 1, 1 + std::max(0, sobra));
        limites.Informacoes = std::clamp(medida.LinhasInformacoes, 1, 1 + std::max(0, sobra - (limites.Descricao - 1)));
        return TMontador(dados, opcoes, limites).Folha;
    }
}
