// The invoice that a system gets to see, and what keeps it from going out: what its layout has no place for, and what
// only the caller can say.

#include "nfse/core/NFSeXProviderBase.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/model/NFSeXCompletar.h"
#include "nfse/model/NFSeXProvedores.h"

#include <optional>

extern const std::string_view TomadorNaoIdentificado; // what LerXML calls a taker without name

namespace {

enum : unsigned {
    // Refused: too much ISS would be due.
    SemDesconto = 1,
    // Sent, with an alert: every such invoice of the city would be shut out.
    SemIssRetido = 2,
    SemInss = 4,
    // Why no ISS is due.
    SemImunidade = 8,
    SemExportacao = 16,
    SemNaoIncidencia = 32,
    SemMotivo = SemImunidade | SemExportacao | SemNaoIncidencia,
    // The nature of the operation says it, but has no code for these two unless the city has one of its own.
    MotivoPelaNatureza = 64,
    // Asked for.
    ComIncidencia = 128,
    ComNaturezaPropria = 256,
    // An item goes out as one, with its total: always, or where two decimals of its factors give another one.
    SemQuantidade = 512,
    FatoresDeDuasCasas = 1024,
};

const struct {
    TnfseProvedor Provedor;
    TLayout Layout;
    unsigned Marcas;
    std::optional<TVersaoNFSe> Versao = {};
} Leiautes[] = {
    {proAgili, loProprio, ComIncidencia},
    {proAssessorPublico, loProprio, FatoresDeDuasCasas | SemMotivo},
    {proBauhaus, loProprio, MotivoPelaNatureza},
    {proCenti, loABRASF, SemIssRetido | SemMotivo},
    {proCTA, loProprio, ComIncidencia | SemNaoIncidencia},
    {proCTAConsult, loProprio, SemInss},
    {proeGoverneISS, loProprio, SemDesconto | SemMotivo},
    {proeISS, loProprio, SemIssRetido},
    {proEL, loProprio, MotivoPelaNatureza},
    {proEloTech, loABRASF, ComIncidencia},
    {proEquiplano, loProprio, MotivoPelaNatureza},
    {proFacundo, loProprio, SemQuantidade | SemMotivo},
    {proFacundo, loProprio, ComIncidencia, ve100},
    {proFGMaiss, loProprio, SemQuantidade | SemMotivo},
    {proFGMaiss, loProprio, ComIncidencia, ve100},
    {proGeisWeb, loProprio, SemIssRetido | SemExportacao | SemNaoIncidencia},
    {proGiap, loProprio, SemMotivo},
    {proGoverna, loProprio, SemMotivo},
    {proiiBrasil, loABRASF, SemMotivo},
    {proInfisc, loProprio, MotivoPelaNatureza, ve100},
    {proInfisc, loProprio, SemMotivo, ve101},
    {proIntertec, loProprio, SemMotivo},
    {proIPM, loProprio, SemMotivo},
    {proISSBarueri, loProprio, SemDesconto | SemIssRetido | SemInss | SemMotivo},
    {proISSCampinas, loProprio, SemDesconto},
    {proISSDSF, loProprio, SemDesconto},
    {proISSGoiania, loABRASF, SemIssRetido | SemMotivo},
    {proISSLencois, loProprio, SemDesconto | SemIssRetido | SemMotivo},
    {proISSMap, loProprio, SemMotivo},
    {proISSSaoPaulo, loProprio, SemDesconto | SemNaoIncidencia},
    {proPrescon, loProprio, SemMotivo},
    {proPriMax, loProprio, SemQuantidade | SemMotivo},
    {proPriMax, loProprio, ComIncidencia, ve100},
    {proRLZ, loProprio, SemIssRetido | SemMotivo},
    {proSam, loProprio, SemQuantidade | SemMotivo},
    {proSam, loProprio, ComIncidencia, ve100},
    {proSiappa, loProprio, SemDesconto | SemIssRetido | SemInss | SemMotivo},
    {proSiat, loProprio, SemDesconto},
    {proSigep, loABRASF, SemIssRetido},
    {proSigISSWeb, loProprio, SemMotivo},
    {proSimple, loProprio, SemNaoIncidencia},
    {proSmarAPD, loProprio, SemDesconto | ComNaturezaPropria},
    {proSmart4, loProprio, SemDesconto | ComIncidencia | FatoresDeDuasCasas | SemMotivo},
    {proSoftPlan, loProprio, SemIssRetido | SemInss | SemMotivo},
    {proThema, loABRASF, ComNaturezaPropria},
    {proVirtual, loABRASF, ComIncidencia},
    {proWebFisco, loProprio, SemQuantidade | SemMotivo},
    {proWebFisco, loProprio, ComIncidencia, ve100},
    {proXTRTecnologia, loProprio, SemIssRetido | SemNaoIncidencia},
};

unsigned MarcasDoLeiaute(const TConfigGeral &geral)
{
    unsigned marcas = 0;
    if (geral.MotivoPelaNatureza)
        marcas |= MotivoPelaNatureza;
    for (const auto &leiaute : Leiautes)
        if (leiaute.Provedor == geral.Provedor && leiaute.Layout == geral.Layout &&
            leiaute.Versao.value_or(geral.Versao) == geral.Versao)
            marcas |= leiaute.Marcas;
    return marcas;
}

bool NaturezaGeral(TnfseNaturezaOperacao natureza)
{
    return natureza == noNenhum || TextoParaInteiro(NaturezaOperacaoToStr(natureza)) < 7;
}

// What the national layout cannot go without, in words; empty when all is there.
std::string FaltaAoNacional(const TNFSe &nota)
{
    const TDadosServico &servico = nota.Servico;
    const TtribMun &tribMun = servico.Valores.tribMun;
    if (SoNumeros(servico.CodigoTributacaoNacional).size() != 6) {
        std::string codigos;
        for (const std::string &codigo : CodigosNacionaisDoItem(servico.ItemListaServico))
            codigos += (codigos.empty() ? " (" : ", ") + codigo;
        return "o código de tributação nacional do serviço" + codigos + (codigos.empty() ? "" : ")");
    }
    if (servico.ExigibilidadeISS == exiIsencao && tribMun.nBM.empty())
        return "o número do benefício municipal, que a isenção do ISS exige";
    if (tribMun.tpSusp != tsNenhum && tribMun.nProcesso.empty())
        return "o número do processo que suspende o ISS";
    return {};
}

} // namespace

TNFSe TNFSeXProvider::NotaCompleta(const TNFSe &nota) const
{
    const TConfiguracoesNFSe &c = FAOwner.Configuracoes;
    const TEmitenteConfNFSe &e = c.Geral.Emitente;
    const TDadosEmitente &d = e.DadosEmitente;
    TContextoDaNota contexto;
    contexto.Municipios = &FAOwner.TabelaDeCidades();
    contexto.QuebraLinha = c.WebServices.QuebradeLinha;
    TDadosPrestador &emissor = contexto.Emissor;
    emissor.IdentificacaoPrestador.CpfCnpj = e.CNPJ;
    emissor.IdentificacaoPrestador.InscricaoMunicipal = e.InscMun;
    emissor.IdentificacaoPrestador.InscricaoEstadual = d.InscricaoEstadual;
    emissor.RazaoSocial = e.RazSocial;
    emissor.NomeFantasia = d.NomeFantasia;
    emissor.Endereco.Endereco = d.Endereco;
    emissor.Endereco.Numero = d.Numero;
    emissor.Endereco.Complemento = d.Complemento;
    emissor.Endereco.Bairro = d.Bairro;
    emissor.Endereco.CEP = d.CEP;
    emissor.Endereco.CodigoMunicipio = std::to_string(c.Geral.CodigoMunicipio());
    emissor.Contato.Telefone = d.Telefone;
    emissor.Contato.Email = d.Email;

    TNFSe completa = nota;
    if (completa.Tomador.RazaoSocial == TomadorNaoIdentificado)
        completa.Tomador.RazaoSocial.clear();
    CompletarNota(completa, contexto);
    const unsigned marcas = MarcasDoLeiaute(ConfigGeral);
    for (TItemServicoCollectionItem &item : completa.Servico.ItemServico)
        if ((marcas & SemQuantidade) ||
            ((marcas & FatoresDeDuasCasas) &&
             Arredondar(Arredondar(item.Quantidade) * Arredondar(item.ValorUnitario)) != Arredondar(item.ValorTotal))) {
            item.Quantidade = 1;
            item.ValorUnitario = item.ValorTotal;
        }
    return completa;
}

void TNFSeXProvider::DevolverIdentificacao(TNFSe &nota, const TNFSe &completa)
{
    nota.InfID = completa.InfID;
    nota.NumeroLote = completa.NumeroLote;
    nota.Assinatura = completa.Assinatura;
    nota.IdentificacaoRemessa = completa.IdentificacaoRemessa;
    // Counted while it is written, for the end of the batch.
    nota.QtdReg30 = completa.QtdReg30;
    nota.QtdReg40 = completa.QtdReg40;
    nota.QtdReg50 = completa.QtdReg50;
    nota.ValReg30 = completa.ValReg30;
}

void TNFSeXProvider::ConferirNotas(TNFSeWebserviceResponse &Response) const
{
    const unsigned marcas = MarcasDoLeiaute(ConfigGeral);
    for (const TNotaFiscal &nota : FAOwner.NotasFiscais) {
        const TNFSe &n = nota.NFSe;
        const TDadosServico &s = n.Servico;
        const std::string rps = "RPS " + n.IdentificacaoRps.Numero;
        const auto exigir = [&](const std::string &falta) {
            Response.Erros.New(X800, "informe " + falta + " no " + rps + ".").NumeroRps = n.IdentificacaoRps.Numero;
        };
        const auto avisar = [&](unsigned marca, bool diz, std::string_view dado, std::string_view correcao = {}) {
            if ((marcas & marca) && diz)
                Response.Alertas.New("", Formatar("O documento desta cidade não leva %s do %s.", {dado, rps}),
                                     correcao);
        };
        if ((marcas & SemDesconto) && s.Valores.DescontoIncondicionado != 0)
            Response.Erros
                .New(X800, "o documento desta cidade não leva o desconto incondicionado do " + rps +
                               ". Informe o valor do serviço já com o desconto.")
                .NumeroRps = n.IdentificacaoRps.Numero;
        if ((marcas & ComIncidencia) && s.MunicipioIncidencia == 0)
            exigir("o município de incidência do ISS");
        if ((marcas & ComNaturezaPropria) && NaturezaGeral(n.NaturezaOperacao))
            exigir("a natureza da operação, com o código desta cidade,");
        if (ConfigGeral.Layout == loPadraoNacional)
            if (const std::string falta = FaltaAoNacional(n); !falta.empty())
                exigir(falta);
        avisar(SemIssRetido, s.Valores.IssRetido == stRetencao, "a retenção do ISS");
        avisar(SemInss, s.Valores.ValorInss != 0, "a retenção do INSS");
        avisar(SemImunidade, s.ExigibilidadeISS == exiImunidade, "a imunidade");
        for (const auto &[marca, exigibilidade, motivo] :
             {std::tuple(SemExportacao, exiExportacao, "a exportação do serviço"),
              std::tuple(SemNaoIncidencia, exiNaoIncidencia, "a não incidência do ISS")}) {
            const bool diz = s.ExigibilidadeISS == exigibilidade;
            avisar(marca, diz, motivo);
            avisar(MotivoPelaNatureza, diz && n.NaturezaOperacao == no1, motivo,
                   "Informe a natureza da operação, com o código desta cidade.");
        }
    }
}
