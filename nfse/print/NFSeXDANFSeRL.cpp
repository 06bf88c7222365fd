#include "nfse/print/NFSeXDANFSeRL.h"

#include "dfe/DFeIni.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeXConfiguracoes.h"
#include "nfse/core/NFSeXNotasFiscais.h"
#include "nfse/print/DANFSE.Dados.h"
#include "nfse/print/DANFSE.Pagina.h"
#include "nfse/print/Visualizador.h"

#include <QFileInfo>

namespace {

QString ParaQt(const std::string &texto) { return QString::fromStdString(texto); }

bool MesmoArquivo(const std::string &a, const std::string &b)
{
    return QFileInfo(ParaQt(a)).absoluteFilePath() == QFileInfo(ParaQt(b)).absoluteFilePath();
}

// The name of the invoice's XML file, with the ending of a PDF.
std::string NomeDoPdf(const TNotaFiscal &nota)
{
    const TNFSe &nfse = nota.NFSe;
    std::string id = nfse.infNFSe.ID;
    if (id.empty()) {
        const std::string xml = QFileInfo(ParaQt(nota.NomeArq)).completeBaseName().toStdString();
        id = xml.ends_with("-nfse")
                 ? xml.substr(0, xml.size() - 5)
                 : (nfse.Numero.empty() ? nfse.IdentificacaoRps.Numero : nfse.Numero) + nfse.IdentificacaoRps.Serie;
    }
    return NomeDeArquivoSeguro(id) + "-nfse.pdf";
}

TMunicipioImpresso DaTabela(std::string_view codigoIbge)
{
    const TIni &tabela = CidadesEServicos();
    return {tabela.LerTexto(codigoIbge, "Nome"), tabela.LerTexto(codigoIbge, "UF")};
}

} // namespace

TImpressao TNFSeXDANFSeRL::Preparar(const TNotaFiscal &nota) const
{
    TOpcoesDANFSE opcoes;
    opcoes.Cancelada = Cancelada || nota.NFSe.SituacaoNfse == snCancelado;
    opcoes.Substituida = nota.NFSe.SituacaoNfse == snSubstituido;
    opcoes.ImprimeCanhoto = ImprimeCanhoto;
    opcoes.LiquidoDoRascunho = nota.NFSe.Servico.Valores.ValorLiquidoNfse;
    opcoes.QuebradeLinha = nota.QuebradeLinha();
    opcoes.Municipio = DaTabela;
    // The form shows the mark of the NFS-e, never the company's own.
    if (!LogoNFSe.empty() && !MesmoArquivo(LogoNFSe, Prestador.Logo))
        opcoes.LogoNFSe = QImage(ParaQt(LogoNFSe));

    TDadosDANFSE dados;
    const bool emitida = nota.TemXmlNfse() || nota.NFSe.tpXML == txmlNFSe;
    if (!dados.LerXml(emitida ? nota.XmlNfse() : nota.XmlRps)) {
        dados.LerNFSe(nota.NFSe, emitida, Producao == snSim);
        // The reader has restored the line breaks of an issued invoice; a draft has those that the operator typed.
        opcoes.QuebradeLinha = emitida ? "" : ";";
    }
    if (!dados.Emitida())
        dados.CompletarPrestador(nota.Emitente());

    TImpressao impressao;
    impressao.NomeArquivo = ParaQt(NomeDoPdf(nota));
    // A draft may have no number yet.
    impressao.Titulo = dados.Emitida() ? "NFS-e " + ParaQt(dados.Texto("N/nNFSe"))
                                       : ("DPS " + ParaQt(dados.Texto("D/nDPS")) + " (não emitida)").simplified();
    impressao.Pintar = [folha = MontarDANFSE(dados, opcoes)](QPainter &pintor, int) { PintarFolha(pintor, folha); };
    return impressao;
}

void TNFSeXDANFSeRL::ImprimirDANFSe(TNotaFiscal &nota)
{
    const TImpressao impressao = Preparar(nota);
    if (!MostraPreview) {
        ImprimirNaImpressora(ParaQt(Impressora), impressao);
        return;
    }
    TVisualizador janela(impressao, Janela);
    janela.Impressora = ParaQt(Impressora);
    janela.exec();
}

std::string TNFSeXDANFSeRL::ImprimirDANFSePDF(TNotaFiscal &nota)
{
    const TImpressao impressao = Preparar(nota);
    const std::string arquivo = PathPDF + NomeDoPdf(nota);
    SalvarPdf(ParaQt(arquivo), impressao);
    return arquivo;
}
