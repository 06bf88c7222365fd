// The invoice that a system gets to see, and what keeps it from going out: what its layout has no place for, and what
// only the caller can say.

#include "nfse/core/NFSeXProviderBase.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/model/NFSeXCompletar.h"
#include "nfse/model/NFSeXProvedores.h"

#include <optional>

namespace {

enum : unsigned {
    // Refused: too much ISS would be due.
    SemDesconto = 1,
    // Sent, with an alert: every such invoice of the city would be shut out.
    SemIssRetido = 2,
    SemInss = 4,
    SemImunidade = 8,
    // Asked for.
    ComIncidencia = 16,
    ComNaturezaPropria = 32,
    // An item goes out as one, with its total: always, or where two decimals of its factors give another one.
    SemQuantidade = 64,
    FatoresDeDuasCasas = 128,
};

const struct {
    TnfseProvedor Provedor;
    TLayout Layout;
    unsigned Marcas;
    std::optional<TVersaoNFSe> Versao = {};
} Leiautes[] = {
    {proAgili, loProprio, ComIncidencia},
    {proAssessorPublico, loProprio, FatoresDeDuasCasas | SemImunidade},
    {proCenti, loABRASF, SemIssRetido},
    {proCTA, loProprio, ComIncidencia},
    {proCTAConsult, loProprio, SemInss},
    {proeGoverneISS, loProprio, SemDesconto | SemImunidade},
    {proeISS, loProprio, SemIssRetido},
    {proEloTech, loABRASF, ComIncidencia},
    {proFacundo, loProprio, SemQuantidade},
    {proFacundo, loProprio, ComIncidencia, ve100},
    {proFGMaiss, loProprio, SemQuantidade},
    {proFGMaiss, loProprio, ComIncidencia, ve100},
    {proGeisWeb, loProprio, SemIssRetido},
    {proGiap, loProprio, SemImunidade},
    {proGoverna, loProprio, SemImunidade},
    {proIntertec, loProprio, SemImunidade},
    {proIPM, loProprio, SemImunidade},
    {proISSBarueri, loProprio, SemDesconto | SemIssRetido | SemInss | SemImunidade},
    {proISSCampinas, loProprio, SemDesconto},
    {proISSDSF, loProprio, SemDesconto},
    {proISSGoiania, loABRASF, SemIssRetido | SemImunidade},
    {proISSLencois, loProprio, SemDesconto | SemIssRetido | SemImunidade},
    {proISSSaoPaulo, loProprio, SemDesconto},
    {proPriMax, loProprio, SemQuantidade},
    {proPriMax, loProprio, ComIncidencia, ve100},
    {proRLZ, loProprio, SemIssRetido | SemImunidade},
    {proSam, loProprio, SemQuantidade},
    {proSam, loProprio, ComIncidencia, ve100},
    {proSiappa, loProprio, SemDesconto | SemIssRetido | SemInss | SemImunidade},
    {proSiat, loProprio, SemDesconto},
    {proSigep, loABRASF, SemIssRetido},
    {proSmarAPD, loProprio, SemDesconto | ComNaturezaPropria},
    {proSmart4, loProprio, SemDesconto | ComIncidencia | FatoresDeDuasCasas | SemImunidade},
    {proSoftPlan, loProprio, SemIssRetido | SemInss},
    {proThema, loABRASF, ComNaturezaPropria},
    {proVirtual, loABRASF, ComIncidencia},
    {proWebFisco, loProprio, SemQuantidade},
    {proWebFisco, loProprio, ComIncidencia, ve100},
    {proXTRTecnologia, loProprio, SemIssRetido},
};

unsigned MarcasDoLeiaute(const TConfigGeral &geral)
{
    unsigned marcas = 0;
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
        const auto avisar = [&](unsigned marca, bool diz, std::string_view dado) {
            if ((marcas & marca) && diz)
                Response.Alertas.New("", Formatar("O documento desta cidade não leva %s do %s.", {dado, rps}));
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
    }
}
