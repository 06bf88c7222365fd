#include "nfse/model/NFSeXCompletar.h"

#include "dfe/DFeTexto.h"
#include "nfse/model/NFSeXTabelas.h"

#include <algorithm>
#include <map>

extern const std::string_view DadosServicosNacionais; // lines "six figures, description"

namespace {

using TItem = TItemServicoCollectionItem;

constexpr std::string_view CidadeNoExterior = "9999999";

constexpr std::pair<double TValores::*, double TItem::*> Parcelas[] = {
    {&TValores::ValorServicos, &TItem::ValorTotal},
    {&TValores::ValorIss, &TItem::ValorISS},
    {&TValores::ValorIssRetido, &TItem::ValorISSRetido},
    {&TValores::ValorPis, &TItem::ValorPIS},
    {&TValores::ValorCofins, &TItem::ValorCOFINS},
    {&TValores::ValorCsll, &TItem::ValorCSLL},
    {&TValores::ValorInss, &TItem::ValorINSS},
    {&TValores::ValorIr, &TItem::ValorIRRF},
    {&TValores::ValorDeducoes, &TItem::ValorDeducoes},
    {&TValores::BaseCalculo, &TItem::BaseCalculo},
    {&TValores::DescontoCondicionado, &TItem::DescontoCondicionado},
    {&TValores::DescontoIncondicionado, &TItem::DescontoIncondicionado},
    {&TValores::OutrosDescontos, &TItem::OutrosDescontos},
    {&TValores::OutrasRetencoes, &TItem::OutrasRetencoes},
};

constexpr std::pair<TtpRetPisCofins, TContribuicoesRetidas> CodigosDeRetencao[] = {
    {trpiscofinscsllNaoRetido, {}},
    {trpiscofinscsllRetido, {true, true, true}},
    {trpiscofinsRetidocsllNaoRetido, {true, true, false}},
    {trPisRetidoCofinsCsllNaoRetido, {true, false, false}},
    {trCofinsRetidoPisCsllNaoRetido, {false, true, false}},
    {trCofinsCsllRetidoPisNaoRetido, {false, true, true}},
    {trCsllRetidoPisCofinsNaoRetido, {false, false, true}},
    {trPisCsllRetidoCofinsNaoRetido, {true, false, true}},
    // Withdrawn; they spoke of PIS and COFINS alone.
    {trpcRetido, {true, true, true}},
    {trpcNaoRetido, {false, false, true}},
};

// Why the ISS is not due, in the words of each layout. An initial value says nothing.
struct TNaoDevido {
    TnfseExigibilidadeISS Exigibilidade;
    TnfseNaturezaOperacao Natureza;
    TtribISSQN Tributo;
    TtpSusp Suspensao;
    TtpBM Beneficio;
    TTributacao Tributacao;
    TSituacaoTrib Situacao;
    TTipoTributacaoRPS NoMunicipio, ForaDoMunicipio;
};
constexpr TNaoDevido NaoDevidos[] = {
    {exiIsencao, no3, tiOperacaoTributavel, tsNenhum, tbIsencao, ttIsentaISS, tsIsenta, ttTribnoMunIsento,
     ttTribforaMunIsento},
    {exiImunidade, no4, tiImunidade, tsNenhum, tbNenhum, ttImune, tsImune, ttTribnoMunImune, ttTribforaMunImune},
    {exiSuspensaDecisaoJudicial, no5, tiOperacaoTributavel, tsDecisaoJudicial, tbNenhum, ttExigibilidadeSusp,
     tsNaoTributada, ttTribnoMunSuspensa, ttTribforaMunSuspensa},
    {exiSuspensaProcessoAdministrativo, no6, tiOperacaoTributavel, tsProcessoAdm, tbNenhum, ttExigibilidadeSusp,
     tsNaoTributada, ttTribnoMunSuspensa, ttTribforaMunSuspensa},
    {exiExportacao, noNenhum, tiExportacao, tsNenhum, tbNenhum, ttNaoTributavel, tsNaoTributada, ttExpServicos,
     ttExpServicos},
    {exiNaoIncidencia, noNenhum, tiNaoIncidencia, tsNenhum, tbNenhum, ttNaoIncidencianoMunic, tsNaoTributada,
     ttTribnoMun, ttTribnoMun},
};

// ---------------------------------------------------------------- filling

template <class T> void Completar(T &campo, const T &valor, const T &vazio = {})
{
    if (campo == vazio)
        campo = valor;
}

// The first of the fields that says anything fills the others.
template <class T> void Igualar(std::initializer_list<T *> campos, const T &vazio = {})
{
    for (const T *campo : campos)
        if (*campo != vazio) {
            const T valor = *campo;
            for (T *outro : campos)
                Completar(*outro, valor, vazio);
            return;
        }
}

double Percentual(double aliquota) { return aliquota > 0 && aliquota < 1 ? aliquota * 100 : aliquota; }

void TirarPontuacao(TIdentificacao &identificacao)
{
    identificacao.CpfCnpj = SoLetrasENumeros(identificacao.CpfCnpj, true);
}

bool NoExterior(const TEndereco &endereco)
{
    return endereco.CodigoMunicipio == CidadeNoExterior || endereco.UF == "EX" ||
           (endereco.CodigoPais != 0 && endereco.CodigoPais != CodigoDoBrasil);
}

void TirarPontuacao(TEndereco &endereco, TContato *contato = nullptr)
{
    if (NoExterior(endereco)) // each country writes its own in its own way
        return;
    endereco.CEP = SoNumeros(endereco.CEP);
    if (contato)
        contato->Telefone = SoNumeros(contato->Telefone);
}

class TCompletador {
public:
    TCompletador(TNFSe &nota, const TContextoDaNota &contexto)
        : FContexto(contexto), n(nota), s(nota.Servico), v(nota.Servico.Valores)
    {
    }

    void Executar()
    {
        Pontuacao();
        Datas();
        Emissor();
        Pessoas();
        Local();
        Itens();
        Servico();
        Simples();
        IssNaoDevido();
        IssRetido();
        Quantidades();
        TributosFederais();
        Valores();
        TributosNacionais();
        CodigosDaReforma();
    }

private:
    const TContextoDaNota &FContexto;
    TNFSe &n;
    TDadosServico &s;
    TValores &v;
    const TNaoDevido *FNaoDevido = nullptr;
    TContribuicoesRetidas FRetidas;

    TItem *ItemUnico() { return s.ItemServico.Count() == 1 ? &s.ItemServico.Items[0] : nullptr; }

    // What all items say, the service says; what it says alone holds for each of them.
    template <class T> void ComItens(T &doServico, T TItem::*doItem, const T &vazio = {})
    {
        TItemServicoCollection &itens = s.ItemServico;
        if (std::ranges::all_of(itens, [&](const TItem &item) { return item.*doItem == itens.Items[0].*doItem; }) &&
            itens.Count() > 0)
            Completar(doServico, itens.Items[0].*doItem, vazio);
        for (TItem &item : itens)
            Completar(item.*doItem, doServico, vazio);
    }

    // An amount of the service that no item names is shared among them by their values.
    void Ratear(double doServico, double TItem::*doItem)
    {
        double total = 0, resto = doServico;
        for (const TItem &item : s.ItemServico) {
            total += item.ValorTotal;
            if (item.*doItem != 0)
                return;
        }
        for (TItem &item : s.ItemServico) {
            const bool ultimo = &item == &s.ItemServico.Items.back();
            item.*doItem = ultimo || total == 0 ? resto : Arredondar(doServico * item.ValorTotal / total);
            resto = Arredondar(resto - item.*doItem);
        }
    }

    void Pontuacao()
    {
        std::string &numero = n.IdentificacaoRps.Numero;
        if (numero.find_first_not_of("0123456789") == std::string::npos)
            numero.erase(0, std::min(numero.find_first_not_of('0'), numero.size() - !numero.empty()));
        for (TDadosPrestador *pessoa : {&n.Prestador, &n.Emitente}) {
            TirarPontuacao(pessoa->IdentificacaoPrestador);
            TirarPontuacao(pessoa->Endereco, &pessoa->Contato);
        }
        TirarPontuacao(n.Tomador.IdentificacaoTomador);
        TirarPontuacao(n.Tomador.Endereco, &n.Tomador.Contato);
        TirarPontuacao(n.Intermediario.Identificacao);
        TirarPontuacao(n.Intermediario.Endereco, &n.Intermediario.Contato);
        TirarPontuacao(s.Endereco);
        TirarPontuacao(s.Evento.Endereco);
        TirarPontuacao(n.ConstrucaoCivil.Endereco);
        s.CodigoCnae = SoNumeros(s.CodigoCnae);
        s.CodigoNBS = SoNumeros(s.CodigoNBS);
        for (TItem &item : s.ItemServico) {
            item.CodigoCnae = SoNumeros(item.CodigoCnae);
            item.CodigoNBS = SoNumeros(item.CodigoNBS);
        }
    }

    void Datas() { Igualar({&n.DataEmissao, &n.DataEmissaoRps, &n.Competencia}); }

    void Emissor()
    {
        const TDadosPrestador &e = FContexto.Emissor;
        TDadosPrestador &p = n.Prestador;
        const std::string cnpj = SoLetrasENumeros(e.IdentificacaoPrestador.CpfCnpj, true);
        if (n.tpEmit != tePrestador)
            return;
        Completar(p.IdentificacaoPrestador.CpfCnpj, cnpj);
        if (p.IdentificacaoPrestador.CpfCnpj != cnpj)
            return;
        Completar(p.IdentificacaoPrestador.InscricaoMunicipal, e.IdentificacaoPrestador.InscricaoMunicipal);
        Completar(p.IdentificacaoPrestador.InscricaoEstadual, e.IdentificacaoPrestador.InscricaoEstadual);
        Completar(p.RazaoSocial, e.RazaoSocial);
        Completar(p.NomeFantasia, e.NomeFantasia);
        // An address goes out whole or not at all.
        if ((p.Endereco.Endereco + p.Endereco.Bairro + p.Endereco.CEP).empty()) {
            p.Endereco.Endereco = e.Endereco.Endereco;
            Completar(p.Endereco.Numero, e.Endereco.Numero);
            Completar(p.Endereco.Complemento, e.Endereco.Complemento);
            p.Endereco.Bairro = e.Endereco.Bairro;
            p.Endereco.CEP = SoNumeros(e.Endereco.CEP);
        }
        Completar(p.Endereco.CodigoMunicipio, n.cLocEmi);
        Completar(p.Endereco.CodigoMunicipio, e.Endereco.CodigoMunicipio);
        Completar(p.Contato.Telefone, SoNumeros(e.Contato.Telefone));
        Completar(p.Contato.Email, e.Contato.Email);
        CompletarEndereco(p.Endereco);
        Completar(p.IdentificacaoPrestador.Tipo, TipoDePessoa(p.IdentificacaoPrestador, p.Endereco));
    }

    void CompletarEndereco(TEndereco &endereco) const
    {
        if (NoExterior(endereco)) {
            Completar(endereco.CodigoMunicipio, std::string(CidadeNoExterior));
            Completar(endereco.UF, std::string("EX"));
            const std::string sigla = CodigoPaisToSiglaISO2(endereco.CodigoPais);
            Completar(endereco.xPais, sigla.empty() ? std::string("Exterior") : sigla);
            return;
        }
        std::string uf;
        Completar(endereco.xMunicipio, ObterNomeMunicipioUF(FContexto.Municipios, endereco.CodigoMunicipio, uf));
        Completar(endereco.UF, uf);
        if (!endereco.CodigoMunicipio.empty()) // an address without city would look foreign
            Completar(endereco.CodigoPais, CodigoDoBrasil);
        Completar(endereco.xPais, std::string("Brasil"));
    }

    TTipoPessoa TipoDePessoa(const TIdentificacao &identificacao, const TEndereco &endereco) const
    {
        if (NoExterior(endereco))
            return tpPJforaPais;
        if (identificacao.CpfCnpj.size() == 11)
            return tpPF;
        if (identificacao.CpfCnpj.size() != 14)
            return tpPFNaoIdentificada;
        return endereco.CodigoMunicipio == FContexto.Emissor.Endereco.CodigoMunicipio ? tpPJdoMunicipio
                                                                                      : tpPJforaMunicipio;
    }

    void Pessoas()
    {
        TDadosTomador &t = n.Tomador;
        TIdentificacao &id = t.IdentificacaoTomador;
        if (!(id.CpfCnpj + id.Nif + id.DocEstrangeiro + t.RazaoSocial).empty()) {
            CompletarEndereco(t.Endereco);
            Completar(id.Tipo, TipoDePessoa(id, t.Endereco));
            if (NoExterior(t.Endereco))
                t.TomadorExterior = snSim;
        }
        TDadosIntermediario &i = n.Intermediario;
        if (!(i.Identificacao.CpfCnpj + i.RazaoSocial).empty()) {
            Igualar({&i.CodigoMunicipio, &i.Endereco.CodigoMunicipio});
            CompletarEndereco(i.Endereco);
            Completar(i.Identificacao.Tipo, TipoDePessoa(i.Identificacao, i.Endereco));
        }
    }

    void Local()
    {
        const std::string &cidade = n.Prestador.Endereco.CodigoMunicipio;
        if (s.CodigoPais == 0 || s.CodigoPais == CodigoDoBrasil)
            Completar(s.CodigoMunicipio, cidade);
        std::string uf, nome = ObterNomeMunicipioUF(FContexto.Municipios, s.CodigoMunicipio, uf);
        if (s.CodigoMunicipio == CidadeNoExterior) {
            nome = "Exterior";
            uf = "EX";
        }
        Completar(s.MunicipioPrestacaoServico, nome);
        Completar(s.UFPrestacao, uf);
        // Elsewhere it depends on the kind of service which of the two cities the tax belongs to.
        if (s.CodigoMunicipio == cidade)
            Completar(s.MunicipioIncidencia, static_cast<int>(TextoParaInteiro(cidade)));
        else // the name is that of another city
            Completar(s.xMunicipioIncidencia,
                      ObterNomeMunicipioUF(FContexto.Municipios, std::to_string(s.MunicipioIncidencia), uf));
    }

    void Itens()
    {
        Igualar({&s.Discriminacao, &s.Descricao});
        if (s.ItemServico.Count() == 0 && (v.ValorServicos != 0 || !s.Discriminacao.empty())) {
            TItem &item = s.ItemServico.New();
            item.Descricao = s.Discriminacao;
            item.Tributacao = s.Tributacao;
        }
        for (TItem &item : s.ItemServico)
            Completar(item.Unidade, std::string("UN"));
        if (ItemUnico()) {
            ComItens(s.Discriminacao, &TItem::Descricao);
        } else if (s.Discriminacao.empty()) {
            for (const TItem &item : s.ItemServico)
                s.Discriminacao += (s.Discriminacao.empty() ? "" : FContexto.QuebraLinha) + item.Descricao;
        }
        Completar(s.Descricao, s.Discriminacao);
    }

    void Servico()
    {
        for (TItem &item : s.ItemServico)
            Igualar({&item.ItemListaServico, &item.CodLCServ});
        ComItens(s.ItemListaServico, &TItem::ItemListaServico);
        for (TItem &item : s.ItemServico)
            Completar(item.CodLCServ, item.ItemListaServico);
        ComItens(s.CodigoCnae, &TItem::CodigoCnae);
        ComItens(s.CodigoNBS, &TItem::CodigoNBS);
        ComItens(s.CodigoTributacaoMunicipio, &TItem::CodigoTributacaoMunicipio);
        ComItens(s.CodigoTributacaoNacional, &TItem::CodigoTributacaoNacional);
        CompletarCodigoNacional(s);
        for (TItem &item : s.ItemServico)
            CompletarCodigoNacional(item);
        ComItens(s.NumeroProcesso, &TItem::NumeroProcesso);
        ComItens(s.CodigoMunicipio, &TItem::CodMunPrestacao);
        ComItens(s.MunicipioIncidencia, &TItem::MunicipioIncidencia);
        ComItens(s.xMunicipioIncidencia, &TItem::xMunicipioIncidencia);
        ComItens(v.Aliquota, &TItem::Aliquota);
    }

    static void CompletarCodigoNacional(auto &servico)
    {
        std::string &codigo = servico.CodigoTributacaoNacional;
        Completar(codigo, SoNumeros(servico.CodigoServicoNacional));
        if (!codigo.empty())
            return;
        const std::string item = CodigoDoItem(servico.ItemListaServico);
        if (item.size() == 6)
            codigo = item;
        else if (const std::vector<std::string> codigos = CodigosNacionaisDoItem(item); codigos.size() == 1)
            codigo = codigos[0];
    }

    void Simples()
    {
        if (n.OptanteMEISimei == snSim)
            Completar(n.OptanteSN, osnOptanteMEI);
        if (n.OptanteSimplesNacional == snSim)
            Completar(n.OptanteSN, osnOptanteMEEPP);
        if (n.OptanteSN == osnOptanteMEI)
            n.OptanteMEISimei = snSim;
        // The regimes beyond the first pay the ISS outside the Simples Nacional.
        if (n.OptanteSN != osnNaoOptante && n.RegimeApuracaoSN == raFederaisMunicipalpeloSN)
            n.OptanteSimplesNacional = snSim;
    }

    void IssNaoDevido()
    {
        FNaoDevido = AcharNaoDevido();
        if (FNaoDevido) {
            const TNaoDevido &d = *FNaoDevido;
            const bool fora = s.MunicipioIncidencia != 0 &&
                              std::to_string(s.MunicipioIncidencia) != FContexto.Emissor.Endereco.CodigoMunicipio;
            Completar(s.ExigibilidadeISS, d.Exigibilidade);
            Completar(n.NaturezaOperacao, d.Natureza, noNenhum);
            Completar(v.tribMun.tribISSQN, d.Tributo);
            Completar(v.tribMun.tpSusp, d.Suspensao);
            Completar(v.tribMun.tpBM, d.Beneficio, tbNenhum);
            Completar(s.Tributacao, d.Tributacao, ttTributavel);
            if (d.Exigibilidade == exiIsencao || d.Exigibilidade == exiImunidade)
                Completar(s.TipoLancamento, tlIsentoImune);
            Completar(n.SituacaoTrib, d.Situacao);
            Completar(n.TipoTributacaoRPS, fora ? d.ForaDoMunicipio : d.NoMunicipio);
            Igualar({&s.NumeroProcesso, &v.tribMun.nProcesso});
            for (TItem &item : s.ItemServico) {
                Completar(item.ExigibilidadeISS, d.Exigibilidade);
                Completar(item.Tributacao, d.Tributacao, ttTributavel);
                Completar(item.NumeroProcesso, s.NumeroProcesso);
            }
        }
        Completar(n.NaturezaOperacao, no1, noNenhum);
    }

    const TNaoDevido *AcharNaoDevido()
    {
        const TItem nenhum, &item = ItemUnico() ? *ItemUnico() : nenhum;
        const auto achar = [](const auto &valor, auto TNaoDevido::*campo, const auto &vazio) -> const TNaoDevido * {
            const auto linha = std::ranges::find(NaoDevidos, valor, campo);
            return valor == vazio || linha == std::end(NaoDevidos) ? nullptr : &*linha;
        };
        if (s.ExigibilidadeISS != exiExigivel)
            return achar(s.ExigibilidadeISS, &TNaoDevido::Exigibilidade, exiExigivel);
        for (const TNaoDevido *linha :
             {achar(n.NaturezaOperacao, &TNaoDevido::Natureza, noNenhum),
              achar(v.tribMun.tribISSQN, &TNaoDevido::Tributo, tiOperacaoTributavel),
              achar(v.tribMun.tpSusp, &TNaoDevido::Suspensao, tsNenhum),
              achar(v.tribMun.tpBM, &TNaoDevido::Beneficio, tbNenhum),
              achar(s.Tributacao, &TNaoDevido::Tributacao, ttTributavel),
              achar(item.ExigibilidadeISS, &TNaoDevido::Exigibilidade, exiExigivel),
              achar(item.Tributacao, &TNaoDevido::Tributacao, ttTributavel),
              achar(n.TipoTributacaoRPS, &TNaoDevido::NoMunicipio, ttTribnoMun),
              achar(n.TipoTributacaoRPS, &TNaoDevido::ForaDoMunicipio, ttTribnoMun),
              n.SituacaoTrib == tsNaoTributada ? nullptr
                                               : achar(n.SituacaoTrib, &TNaoDevido::Situacao, tsTributadaNoPrestador)})
            if (linha)
                return linha;
        return nullptr;
    }

    void IssRetido()
    {
        Igualar({&v.ValorIssRetido, ItemUnico() ? &ItemUnico()->ValorISSRetido : &v.ValorIssRetido});
        const bool peloIntermediario = v.tribMun.tpRetISSQN == trRetidoPeloIntermediario ||
                                       s.ResponsavelRetencao == rtIntermediario ||
                                       n.Intermediario.IssRetido == stRetencao;
        if (v.IssRetido == stNenhum) {
            const auto retido = [](const TItem &i) {
                return i.IssRetido == stRetencao || i.ValorISSRetido != 0 || i.ResponsavelRetencao == rtTomador;
            };
            const bool algum = v.ValorIssRetido != 0 || v.tribMun.tpRetISSQN != trNaoRetido || peloIntermediario ||
                               n.SituacaoTrib == tsTibutadaNoTomador || n.TipoRecolhimento == "R" ||
                               s.ResponsavelRetencao == rtTomador || std::ranges::any_of(s.ItemServico, retido);
            v.IssRetido = algum ? stRetencao : stNormal;
        }
        const bool retido = v.IssRetido == stRetencao || v.IssRetido == stRetidoForaMunicipio;
        Completar(n.TipoRecolhimento, std::string(retido ? "R" : "A"));
        for (TItem &item : s.ItemServico)
            Completar(item.IssRetido, v.IssRetido, stNenhum);
        if (!retido)
            return;
        Completar(v.tribMun.tpRetISSQN, peloIntermediario ? trRetidoPeloIntermediario : trRetidoPeloTomador);
        Completar(s.ResponsavelRetencao, peloIntermediario ? rtIntermediario : rtTomador, rtNenhum);
        Completar(n.SituacaoTrib, tsTibutadaNoTomador);
        for (TItem &item : s.ItemServico)
            if (item.IssRetido == stRetencao)
                Completar(item.ResponsavelRetencao, s.ResponsavelRetencao, rtNenhum);
    }

    // ------------------------------------------------------------ amounts

    void Quantidades()
    {
        if (TItem *item = ItemUnico()) {
            if (item->Quantidade * item->ValorUnitario != 0)
                Completar(item->ValorTotal, Arredondar(item->Quantidade * item->ValorUnitario));
            else if (item->ValorTotal == 0 && v.ValorServicos == 0)
                item->ValorTotal = item->ValorUnitario;
            for (const auto &[doServico, doItem] : Parcelas)
                Igualar({&(v.*doServico), &(item->*doItem)});
        }
        for (TItem &item : s.ItemServico) {
            if (item.Quantidade == 0)
                item.Quantidade = item.ValorTotal != 0 && item.ValorUnitario != 0
                                      ? Arredondar(item.ValorTotal / item.ValorUnitario, 6)
                                      : 1;
            Completar(item.ValorTotal, Arredondar(item.Quantidade * item.ValorUnitario));
            Completar(item.ValorUnitario, item.ValorTotal / item.Quantidade);
        }
        if (ItemUnico())
            return;
        for (const auto &[doServico, doItem] : Parcelas) {
            double soma = 0;
            for (const TItem &item : s.ItemServico)
                soma += item.*doItem;
            if (doServico != &TValores::BaseCalculo && doServico != &TValores::ValorIss)
                Completar(v.*doServico, Arredondar(soma));
        }
        Ratear(v.ValorDeducoes, &TItem::ValorDeducoes);
        Ratear(v.DescontoIncondicionado, &TItem::DescontoIncondicionado);
        Ratear(v.DescontoCondicionado, &TItem::DescontoCondicionado);
    }

    void TributosFederais()
    {
        TtribFed &f = v.tribFed;
        Completar(v.tpRetPisCofins, f.tpRetPisCofins, trVazio);
        const TContribuicoesRetidas marcadas{v.RetidoPis == snSim, v.RetidoCofins == snSim, v.RetidoCsll == snSim};
        Completar(v.ValorPis, f.vPis);
        Completar(v.ValorCofins, f.vCofins);
        Completar(v.ValorInss, f.vRetCP);
        Completar(v.ValorIr, f.vRetIRRF);
        const bool comCsll = v.ValorCsll != 0 || f.vRetCSLL != 0;
        FRetidas = marcadas != TContribuicoesRetidas() ? marcadas : ContribuicoesRetidas(v.tpRetPisCofins, comCsll);
        const double pisECofins = (FRetidas.Pis ? v.ValorPis : 0) + (FRetidas.Cofins ? v.ValorCofins : 0);
        if (FRetidas.Csll)
            Completar(v.ValorCsll, std::max(0.0, Arredondar(f.vRetCSLL - pisECofins)));

        const auto marcar = [](TnfseSimNao &retido, bool sim, double valor) {
            if (sim && valor != 0)
                retido = snSim;
        };
        marcar(v.RetidoPis, FRetidas.Pis, v.ValorPis);
        marcar(v.RetidoCofins, FRetidas.Cofins, v.ValorCofins);
        marcar(v.RetidoCsll, FRetidas.Csll, v.ValorCsll);
        marcar(v.RetidoInss, true, v.ValorInss);
        marcar(v.RetidoIr, true, v.ValorIr);
        Completar(v.RetencoesFederais,
                  Arredondar(pisECofins + (FRetidas.Csll ? v.ValorCsll : 0) + v.ValorInss + v.ValorIr));
    }

    void CalcularIss()
    {
        double soma = 0;
        bool mesmaAliquota = v.ValorIss == 0 && v.Aliquota != 0 && s.ItemServico.Count() > 0;
        for (TItem &item : s.ItemServico) {
            mesmaAliquota = mesmaAliquota && item.ValorISS == 0 && item.Aliquota == v.Aliquota;
            Completar(item.ValorISS, Arredondar(item.BaseCalculo * Percentual(item.Aliquota) / 100));
            soma += item.ValorISS;
        }
        Completar(v.ValorIss, Arredondar(v.Aliquota == 0 ? soma : v.BaseCalculo * Percentual(v.Aliquota) / 100));
        if (mesmaAliquota) // a cent that is lost between the items
            s.ItemServico.Items.back().ValorISS += Arredondar(v.ValorIss - soma);
    }

    void Valores()
    {
        const bool devido = !FNaoDevido && s.ExigibilidadeISS != exiISSFixo;
        for (TItem &item : s.ItemServico)
            Completar(item.BaseCalculo, Arredondar(item.ValorTotal - item.ValorDeducoes - item.DescontoIncondicionado));
        Completar(v.BaseCalculo, Arredondar(v.ValorServicos - v.ValorDeducoes - v.DescontoIncondicionado));
        if (devido)
            CalcularIss();
        const bool retido = v.IssRetido == stRetencao || v.IssRetido == stRetidoForaMunicipio;
        if (retido)
            Completar(v.ValorIssRetido, v.ValorIss);
        Completar(v.ValorLiquidoNfse, Arredondar(v.ValorServicos - v.DescontoIncondicionado - v.DescontoCondicionado -
                                                 v.RetencoesFederais - v.OutrasRetencoes - v.ValorIssRetido));
        if (TItem *item = ItemUnico()) {
            for (const auto &[doServico, doItem] : Parcelas)
                Completar(item->*doItem, v.*doServico);
            Completar(item->RetencoesFederais, v.RetencoesFederais);
            Completar(item->ValorLiquidoNfse, v.ValorLiquidoNfse);
        }
        for (TItem &item : s.ItemServico) {
            if (item.IssRetido == stRetencao)
                Completar(item.ValorISSRetido, item.ValorISS);
            Completar(item.ValorLiquidoNfse,
                      Arredondar(item.ValorTotal - item.DescontoIncondicionado - item.DescontoCondicionado -
                                 item.RetencoesFederais - item.OutrasRetencoes - item.ValorISSRetido));
        }
    }

    void TributosNacionais()
    {
        TtribFed &f = v.tribFed;
        const bool comPisECofins = v.ValorPis != 0 || v.ValorCofins != 0;
        bool ok = false;
        if (f.CST == cstVazio) {
            Completar(f.vRetCP, v.ValorInss);
            Completar(f.vRetIRRF, v.ValorIr);
            Completar(f.vRetCSLL, Arredondar((FRetidas.Pis ? v.ValorPis : 0) + (FRetidas.Cofins ? v.ValorCofins : 0) +
                                             (FRetidas.Csll ? v.ValorCsll : 0)));
            if (v.CSTPis != cstPisVazio)
                f.CST = StrToCST(ok, CSTPisToStr(v.CSTPis));
            else if (comPisECofins)
                f.CST = cst01;
            if (f.CST != cstVazio) {
                Completar(f.vBCPisCofins, v.BaseCalculoPisCofins);
                Completar(f.vBCPisCofins, Arredondar(v.ValorServicos - v.DescontoIncondicionado));
                Completar(f.vPis, v.ValorPis);
                Completar(f.vCofins, v.ValorCofins);
                Completar(f.pAliqPis, v.AliquotaPis);
                Completar(f.pAliqCofins, v.AliquotaCofins);
                if (f.vBCPisCofins != 0) {
                    Completar(f.pAliqPis, Arredondar(f.vPis * 100 / f.vBCPisCofins));
                    Completar(f.pAliqCofins, Arredondar(f.vCofins * 100 / f.vBCPisCofins));
                }
                const auto codigo = std::ranges::find(CodigosDeRetencao, FRetidas,
                                                      &std::pair<TtpRetPisCofins, TContribuicoesRetidas>::second);
                Completar(f.tpRetPisCofins, codigo->first, trVazio);
            }
        }
        if (comPisECofins) {
            Completar(v.CSTPis, StrToCSTPis(ok, CSTToStr(f.CST)));
            Completar(v.BaseCalculoPisCofins, f.vBCPisCofins);
            Completar(v.AliquotaPis, f.pAliqPis);
            Completar(v.AliquotaCofins, f.pAliqCofins);
            Completar(v.tpRetPisCofins, f.tpRetPisCofins, trVazio);
        }
        const double base = Arredondar(v.ValorServicos - v.DescontoIncondicionado);
        if (base != 0) {
            Completar(v.AliquotaCsll, Arredondar(v.ValorCsll * 100 / base));
            Completar(v.AliquotaInss, Arredondar(v.ValorInss * 100 / base));
            Completar(v.AliquotaIr, Arredondar(v.ValorIr * 100 / base));
        }
    }

    // Some layouts have them among the data of the service, others in a group, which is refused when one is missing.
    void CodigosDaReforma()
    {
        TIBSCBSDPS &reforma = n.IBSCBS;
        TgIBSCBS &tributo = reforma.valores.trib.gIBSCBS;
        Completar(s.INDOP, reforma.cIndOp);
        Completar(s.cClassTrib, tributo.cClassTrib);
        if (s.INDOP.empty() || s.cClassTrib.empty())
            return;
        bool ok = false;
        Completar(reforma.cIndOp, s.INDOP);
        Completar(tributo.cClassTrib, s.cClassTrib);
        Completar(tributo.CST, TextoParaCSTIBSCBS(ok, tributo.cClassTrib.substr(0, 3))); // the class begins with it
    }
};

} // namespace

std::span<const std::pair<double TValores::*, double TItemServicoCollectionItem::*>> ValoresDosItens()
{
    return Parcelas;
}

TContribuicoesRetidas ContribuicoesRetidas(TtpRetPisCofins codigo, bool comCsll)
{
    for (const auto &[listado, retidas] : CodigosDeRetencao)
        if (listado == codigo)
            return retidas;
    return {comCsll, comCsll, comCsll};
}

double CsllRetida(const TtribFed &tributos)
{
    const TContribuicoesRetidas retidas = ContribuicoesRetidas(tributos.tpRetPisCofins, tributos.vRetCSLL != 0);
    const double pisECofins = (retidas.Pis ? tributos.vPis : 0) + (retidas.Cofins ? tributos.vCofins : 0);
    // Older documents have the CSLL alone there.
    return Arredondar(tributos.vRetCSLL - (tributos.vRetCSLL < pisECofins ? 0 : pisECofins));
}

std::vector<std::string> CodigosNacionaisDoItem(std::string_view item)
{
    const std::string inicio = CodigoDoItem(item);
    std::vector<std::string> codigos;
    if (inicio.size() != 4)
        return codigos;
    static const std::multimap<std::string_view, std::string_view> porItem = [] { // asked for each line of an invoice
        std::multimap<std::string_view, std::string_view> mapa;
        for (std::string_view resto = DadosServicosNacionais; resto.size() > 6;
             resto.remove_prefix(std::min(resto.find('\n'), resto.size() - 1) + 1))
            mapa.emplace(resto.substr(0, 4), resto.substr(0, 6));
        return mapa;
    }();
    for (auto [linha, fim] = porItem.equal_range(inicio); linha != fim; ++linha)
        codigos.emplace_back(linha->second);
    return codigos;
}

void CompletarNota(TNFSe &nota, const TContextoDaNota &contexto)
{
    if (nota.tpXML == txmlRPS)
        TCompletador(nota, contexto).Executar();
}
