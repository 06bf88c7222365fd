#include "nfse/layouts/proprios/WebFisco.h"
#include "dfe/DFeTexto.h"

#include <algorithm>
#include <array>

namespace {

std::string CnpjPontuado(std::string_view texto)
{
    const std::string n = ZerosAEsquerda(SoLetrasENumeros(texto, true), 14);
    return Formatar("%s.%s.%s/%s-%s", {n.substr(0, 2), n.substr(2, 3), n.substr(5, 3), n.substr(8, 4), n.substr(12)});
}

std::string CpfOuCnpjPontuado(const std::string &texto)
{
    const std::size_t tamanho = SoLetrasENumeros(texto).size();
    if (tamanho != 11)
        return tamanho == 14 ? CnpjPontuado(texto) : texto;
    const std::string n = ZerosAEsquerda(SoNumeros(texto), 11);
    return Formatar("%s.%s.%s-%s", {n.substr(0, 3), n.substr(3, 3), n.substr(6, 3), n.substr(9)});
}

// The figures of a number or of the place of an enumeration's value.
template <class T> std::string Algarismos(T valor, std::size_t minimo = 1)
{
    const std::string texto = std::to_string(static_cast<int>(valor));
    return ZerosAEsquerda(texto, std::max(minimo, texto.size()));
}

std::string Se(bool condicao, const std::string &texto) { return condicao ? texto : ""; }

// The call under construction, and the runs of parameters that both layouts have.
class TEnvNfe {
public:
    explicit TEnvNfe(TNFSeWClass &escritor) : W(escritor), Nota(*escritor.NFSe)
    {
        W.Document.SetRoot(W.CreateElement("EnvNfe"));

        const bool producao = W.Ambiente == taProducao;
        if (producao) {
            Campo(tcStr, "usuario", 1, 6, W.Usuario, false);
            Campo(tcStr, "pass", 1, 6, W.Senha, false);
        }
        Texto("prf", 18, producao ? CnpjPontuado(W.CNPJPrefeitura) : "00.000.000/0000-00");
        Texto("usr", 18, CpfOuCnpjPontuado(Nota.Prestador.IdentificacaoPrestador.CpfCnpj));
        Texto("ctr", 8, Nota.IdentificacaoRps.Numero);
    }

    void Texto(std::string_view nome, int maximo, const std::string &valor) { Campo(tcStr, nome, 1, maximo, valor); }
    void Data(std::string_view nome, TDataHora valor) { Campo(tcDatVcto, nome, 1, 10, valor); }
    void Valor(std::string_view nome, int maximo, double valor) { Campo(tcDe2, nome, 1, maximo, valor); }
    void ValorSe(bool informado, std::string_view nome, int maximo, double valor)
    {
        informado ? Valor(nome, maximo, valor) : Texto(nome, maximo, "");
    }
    void Positivo(std::string_view nome, int maximo, double valor) { ValorSe(valor > 0, nome, maximo, valor); }
    void Textos(const webfisco::TParametros &parametros)
    {
        for (const webfisco::TParametro &p : parametros)
            Texto(p.Nome, p.Maximo, p.SoNumeros ? SoNumeros(p.Valor) : p.Valor);
    }

    void IdentificacaoDoTomador()
    {
        const TIdentificacao &id = Nota.Tomador.IdentificacaoTomador;
        Campo(tcStr, "cnpjcpfnif", 9, 18, NoBrasil ? CpfOuCnpjPontuado(id.CpfCnpj) : Se(NoExterior, id.Nif));
        Texto("cnpjcpfnifnome", 60, Nota.Tomador.RazaoSocial);
    }

    void LocalDoTomador()
    {
        const TIdentificacao &id = Nota.Tomador.IdentificacaoTomador;
        const bool temNif = !Aparar(id.Nif).empty();
        Campo(tcStr, "localestab", 2, 12, NoBrasil ? "BR" : NoExterior ? "EXTERIOR" : "NAOINFORMADO");
        Texto("nifinf", 1, Se(NoExterior, temNif ? "1" : "0"));
        Texto("nifmotivo", 1, Se(NoExterior && !temNif, NaoNIFToStr(id.cNaoNIF)));
    }

    void CidadeDoTomador(const std::string &cidade)
    {
        Texto("cid", 4, Se(NoBrasil, cidade));
        Texto("est", 2, Se(NoBrasil, Nota.Tomador.Endereco.UF));
    }

    void PaisDoTomador()
    {
        Texto("pais", 2, Se(NoExterior && QuantidadeDeCaracteres(Pais) == 2, Pais));
        Texto("epr", 60, Se(NoExterior, Nota.Tomador.Endereco.UF));
    }

    void PaisDoServico()
    {
        const std::string pais = Maiusculas(Aparar(Nota.Servico.xPais));
        const std::string sigla = CodigoPaisToSiglaISO2(Nota.Servico.CodigoPais);
        Texto("paisloc", 2, QuantidadeDeCaracteres(pais) == 2 ? pais : sigla.empty() ? "BR" : sigla);
    }

    void Classificacao()
    {
        Texto("codnbs", 9, Nota.Servico.CodigoNBS);
        Texto("clatribscbs", 6, Nota.Servico.cClassTrib);
        Campo(tcStr, "sittribpiscofins", 2, 2, SituacaoPisCofins());
        Texto("tipretpiscofins", 1, tpRetPisCofinsToStr(V.tpRetPisCofins));
    }

    void PisCofins(double base)
    {
        const bool incide = SituacaoPisCofins() != "00";
        ValorSe(incide, "bpis", 12, base);
        ValorSe(incide, "apis", 6, V.AliquotaPis);
        ValorSe(incide, "pis", 12, V.ValorPis);
        ValorSe(incide, "bcofins", 12, base);
        ValorSe(incide, "acofins", 6, V.AliquotaCofins);
        ValorSe(incide, "cofins", 12, V.ValorCofins);
    }

    void Retencao() { Texto("impret", 3, V.IssRetido == stRetencao ? "SIM" : "NAO"); }

    void Saldos()
    {
        Valor("issrec", 12, V.ValorIss - V.ValorIssRetido);
        Valor("liqpag", 12,
              V.ValorServicos - V.DescontoIncondicionado - V.DescontoCondicionado - V.OutrosDescontos -
                  V.ValorIssRetido);
    }

    void SimplesNacional()
    {
        Texto("ssusr", 3, Optante ? "SIM" : "NAO");
        Texto("ssanexo", 15, Se(Optante, Nota.Prestador.Anexo));
        Data("ssdtini", Optante ? Nota.Prestador.DataInicioAtividade : TDataHora());
    }

    void Obra(bool informada)
    {
        TDadosConstrucaoCivil &obra = Nota.ConstrucaoCivil;
        Texto("infobrasopcao", 1, Se(informada, Algarismos(obra.infobrasopcao)));
        Texto("infobrascodobra", 30, obra.CodigoObra);
        Texto("infobrasim", 30, obra.inscImobFisc);
        Texto("ccib", 8, Se(informada, Algarismos(obra.Cib, 8)));
        Textos(webfisco::EnderecoDaObra(obra.Endereco));
    }

    void Evento(bool informado)
    {
        TEvento &evento = Nota.Servico.Evento;
        Texto("infoatividadeeventoopcao", 1, Se(informado, Algarismos(evento.infoatividadeeventoopcao)));
        Data("infoatividadeeventodatainicial", evento.dtIni);
        Data("infoatividadeeventodatafinal", evento.dtFim);
        Textos(webfisco::DadosDoEvento(evento));
    }

private:
    void Campo(TTipoCampo tipo, std::string_view nome, int minimo, int maximo, const TValorCampo &valor,
               bool limpar = true)
    {
        W.Document.Root().AppendChild(
            W.AddNode(tipo, "#", nome, minimo, maximo, 1, valor, {}, limpar, "xsi:type=xsd:string"));
    }

    std::string SituacaoPisCofins() const { return V.CSTPis == cstPisVazio ? "00" : CSTPisToStr(V.CSTPis); }

    TNFSeWClass &W;
    TNFSe &Nota;
    const TValores &V = Nota.Servico.Valores;
    const bool Optante = Nota.OptanteSimplesNacional == snSim;
    const std::string Pais = Maiusculas(Aparar(Nota.Tomador.Endereco.xPais));
    const bool NoBrasil = Pais == "BR" || Pais == "BRASIL" || Pais == "BRAZIL";
    const bool NoExterior = !NoBrasil && !Pais.empty();
};

// The entry at a place that counts from 1; an empty one beyond the list or beyond what the service takes of it.
template <class T> T Entrada(const TColecao<T> &lista, std::size_t k, std::size_t maximo)
{
    return k <= std::min(lista.Count(), maximo) ? lista.Items[k - 1] : T();
}

std::string Numerado(std::string_view modelo, std::size_t k) { return Formatar(modelo, {std::to_string(k)}); }

void GerarParcelas(TEnvNfe &e, const TParcelasCollection &parcelas, std::size_t de, std::size_t ate)
{
    for (std::size_t k = de; k <= ate; ++k) {
        const TParcelasCollectionItem parcela = Entrada(parcelas, k, TNFSeW_WebFisco::MaxParcelas);
        e.Texto(Numerado("f%sn", k), 15, parcela.Parcela);
        e.Data(Numerado("f%sd", k), parcela.DataVencimento);
        e.Positivo(Numerado("f%sv", k), 12, parcela.Valor);
    }
}

// The codes of those items, then their rates, then their values.
void GerarItens(TEnvNfe &e, const TItemServicoCollection &itens, std::size_t de, std::size_t ate,
                const std::array<std::string_view, 3> &nomes)
{
    const auto item = [&](std::size_t k) { return Entrada(itens, k, TNFSeW_WebFisco::MaxItens); };
    for (std::size_t k = de; k <= ate; ++k)
        e.Texto(Numerado(nomes[0], k), 5, item(k).ItemListaServico);
    for (std::size_t k = de; k <= ate; ++k)
        e.Valor(Numerado(nomes[1], k), 5, item(k).Aliquota);
    for (std::size_t k = de; k <= ate; ++k)
        e.Valor(Numerado(nomes[2], k), 12, item(k).ValorUnitario);
}

// The layout has one text for all items.
std::string Descricoes(const TItemServicoCollection &itens, const std::string &quebra)
{
    std::string texto;
    for (const TItemServicoCollectionItem &item : itens)
        if (!item.Descricao.empty())
            texto += (texto.empty() ? "" : quebra) + Trocar(item.Descricao, "\r\n", quebra);
    return texto;
}

// A company of the Simples Nacional declares the whole service once more, as one item.
TItemServicoCollection ItensDoSimples(const TNFSe &nota)
{
    TItemServicoCollection itens;
    if (nota.OptanteSimplesNacional == snSim) {
        TItemServicoCollectionItem &item = itens.New();
        item.ItemListaServico = nota.Servico.ItemListaServico;
        item.Aliquota = nota.Servico.Valores.Aliquota;
        item.ValorUnitario = nota.Servico.Valores.ValorServicos;
    }
    return itens;
}

} // namespace

bool TNFSeW_WebFisco::GerarXml()
{
    TDadosTomador &tomador = NFSe->Tomador;
    const TDadosServico &servico = NFSe->Servico;
    const TValores &v = servico.Valores;
    const TComExterior &comExt = servico.comExt;
    const bool optante = NFSe->OptanteSimplesNacional == snSim;
    const bool naPropriaCidade =
        NFSe->Prestador.Endereco.CodigoMunicipio == std::to_string(servico.MunicipioIncidencia);

    TEnvNfe e(*this);
    e.IdentificacaoDoTomador();
    e.Texto("ie", 20, tomador.IdentificacaoTomador.InscricaoEstadual);
    e.Texto("im", 15, tomador.IdentificacaoTomador.InscricaoMunicipal);
    e.Textos(webfisco::Logradouro(tomador.Endereco));
    e.CidadeDoTomador(tomador.Endereco.xMunicipio);
    e.Texto("cep", 8, SoNumeros(tomador.Endereco.CEP));
    e.Texto("fon", 12, tomador.Contato.Telefone);
    e.Texto("mail", 50, tomador.Contato.Email);
    e.Data("dataemissao", NFSe->DataEmissao);
    e.LocalDoTomador();
    e.PaisDoTomador();
    GerarParcelas(e, NFSe->CondicaoPagamento.Parcelas, 1, MaxParcelas);
    GerarItens(e, servico.ItemServico, 1, MaxItens, {"item%s", "aliq%s", "val%s"});
    e.Classificacao();
    e.Texto("loc", 4, naPropriaCidade ? "0000" : servico.CodigoMunicipio);
    e.Retencao();
    e.Texto("txt", 720, Descricoes(servico.ItemServico, FpAOwner->ConfigGeral.QuebradeLinha));
    for (const char *nome : {"impfederal", "impestadual", "impmunicipal"})
        e.ValorSe(!optante, nome, 4, 0);
    e.Valor("val", 12, v.ValorServicos);
    e.Valor("valtrib", 12, v.ValorServicos);
    e.Valor("iss", 12, v.ValorIss);
    e.Valor("issret", 12, v.ValorIssRetido);
    e.Saldos();
    e.Valor("desci", 12, v.DescontoIncondicionado);
    e.Valor("desco", 12, v.DescontoCondicionado);
    e.Positivo("binss", 12, v.tribFed.vBCPCP);
    e.Positivo("birrf", 12, v.tribFed.vBCPIRRF);
    e.Positivo("bcsll", 12, v.tribFed.vBCCSLL);
    e.Positivo("airrf", 6, v.AliquotaIr);
    e.Positivo("irrf", 12, v.ValorIr);
    e.Positivo("acsll", 6, v.AliquotaCsll);
    e.Positivo("csll", 12, v.ValorCsll);
    e.Positivo("ainss", 6, v.AliquotaInss);
    e.Positivo("inss", 12, v.ValorInss);
    e.PisCofins(0);
    GerarItens(e, {}, MaxItens + 1, 8, {"item%s", "aliq%s", "val%s"});
    GerarItens(e, ItensDoSimples(*NFSe), 1, 8, {"iteser%s", "alqser%s", "valser%s"});
    e.PaisDoServico();
    e.Valor("ssrecbr", 12, optante ? NFSe->Prestador.ValorReceitaBruta : 0);
    e.SimplesNacional();
    e.Texto("percded", 6, "");
    e.Positivo("per2", 5, v.AliquotaDeducoes);
    e.Obra(true);
    e.Evento(true);
    const std::string modo = mdPrestacaoToStr(comExt.mdPrestacao);
    e.Texto("infocomextmodoprest", 1, modo.empty() ? "0" : modo);
    e.Texto("infocomextvinculo", 1, vincPrestToStr(comExt.vincPrest));
    e.Texto("infocomextmoeda_codigo", 3, Algarismos(comExt.tpMoeda, 3));
    e.Valor("infocomextvlrmoeda", 12, comExt.vServMoeda);
    e.Texto("infocomextmecprest", 2, Algarismos(comExt.mecAFComexP, 2));
    e.Texto("infocomextmectomador", 2, Algarismos(comExt.mecAFComexT, 2));
    e.Texto("vincopemovtempbens", 1, Algarismos(comExt.movTempBens));
    e.Texto("didsidadri", 12, comExt.nDI);
    e.Texto("reaverb", 12, comExt.nRE);
    e.Texto("compartdpsmdic", 1, Algarismos(comExt.mdic));
    for (std::size_t k = 1; k <= 5; ++k)
        for (const char *nome : {"itemsac%s", "itemsaq%s", "itemsav%s", "itemsat%s"})
            e.Texto(Numerado(nome, k), 60, "");
    e.Texto("sslimite", 6, "NAO");
    e.Positivo("descoutros", 12, v.OutrosDescontos);
    GerarParcelas(e, {}, MaxParcelas + 1, 12);
    return true;
}

bool TNFSeW_WebFisco101::GerarXml()
{
    TDadosTomador &tomador = NFSe->Tomador;
    const TDadosServico &servico = NFSe->Servico;
    const TValores &v = servico.Valores;
    const TComExterior &comExt = servico.comExt;
    const TtotTrib tributos = NFSe->OptanteSimplesNacional == snSim ? TtotTrib() : v.totTrib;
    const bool temItem = servico.ItemServico.Count() > 0;
    const TItemServicoCollectionItem item = Entrada(servico.ItemServico, 1, 1);

    TEnvNfe e(*this);
    e.Data("dataemissao", NFSe->DataEmissao);
    e.LocalDoTomador();
    e.IdentificacaoDoTomador();
    e.Texto("im", 15, tomador.IdentificacaoTomador.InscricaoMunicipal);
    e.Texto("ie", 20, tomador.IdentificacaoTomador.InscricaoEstadual);
    e.Textos(webfisco::Logradouro(tomador.Endereco));
    e.Texto("cep", 8, SoNumeros(tomador.Endereco.CEP));
    e.CidadeDoTomador(tomador.Endereco.CodigoMunicipio);
    e.PaisDoTomador();
    e.Texto("fone", 12, tomador.Contato.Telefone);
    e.Texto("mail", 50, tomador.Contato.Email);
    e.PaisDoServico();
    e.Texto("loc", 4, Aparar(servico.CodigoMunicipio).empty() ? "0000" : servico.CodigoMunicipio);
    e.Texto("txt", 720, item.Descricao);
    e.Valor("impfederal", 4, tributos.pTotTribFed);
    e.Valor("impestadual", 4, tributos.pTotTribEst);
    e.Valor("impmunicipal", 4, tributos.pTotTribMun);
    e.Texto("item1", 5, item.ItemListaServico);
    e.ValorSe(temItem, "aliq1", 5, item.Aliquota);
    e.Retencao();
    e.ValorSe(temItem, "val1", 12, item.ValorUnitario);
    e.Classificacao();
    e.PisCofins(v.BaseCalculoPisCofins);
    e.Positivo("birrf", 12, v.tribFed.vBCPIRRF);
    e.Positivo("airrf", 6, v.AliquotaIr);
    e.Positivo("irrf", 12, v.ValorIr);
    e.Positivo("bcsll", 12, v.tribFed.vBCCSLL);
    e.Positivo("acsll", 6, v.AliquotaCsll);
    e.Positivo("csll", 12, v.ValorCsll);
    e.Positivo("binss", 12, v.tribFed.vBCPCP);
    e.Positivo("ainss", 6, v.AliquotaInss);
    e.Positivo("inss", 12, v.ValorInss);
    e.Positivo("desci", 12, v.DescontoIncondicionado);
    e.Positivo("desco", 12, v.DescontoCondicionado);
    e.Positivo("descoutros", 12, v.OutrosDescontos);
    e.Texto("per", 6, "");
    e.Positivo("per2", 5, v.AliquotaDeducoes);
    e.Valor("valtrib", 12, v.ValorServicos);
    e.Valor("iss", 12, v.ValorIss);
    e.Positivo("issret", 12, v.ValorIssRetido);
    e.Saldos();
    e.SimplesNacional();
    e.Obra(NFSe->ConstrucaoCivil.infobrasopcao >= 1);
    e.Evento(servico.Evento.infoatividadeeventoopcao >= 1);
    e.Texto("infocomextmodoprest", 1, mdPrestacaoToStr(comExt.mdPrestacao));
    e.Texto("infocomextvinculo", 1, Se(comExt.vincPrest != vpDesconhecido, vincPrestToStr(comExt.vincPrest)));
    e.Texto("infocomextmoeda_codigo", 3, Se(comExt.tpMoeda >= 1, Algarismos(comExt.tpMoeda, 3)));
    e.Positivo("infocomextvlrmoeda", 12, comExt.vServMoeda);
    e.Texto("infocomextmecprest", 2, Se(comExt.mecAFComexP != mapsDesconhecido, Algarismos(comExt.mecAFComexP, 2)));
    e.Texto("infocomextmectomador", 2, Se(comExt.mecAFComexT != matsDesconhecido, Algarismos(comExt.mecAFComexT, 2)));
    e.Texto("vincopemovtempbens", 1, Se(comExt.movTempBens != mtDesconhecido, Algarismos(comExt.movTempBens)));
    e.Texto("didsidadri", 12, comExt.nDI);
    e.Texto("reaverb", 12, comExt.nRE);
    e.Texto("compartdpsmdic", 1, Se(comExt.mdic == 0 || comExt.mdic == 1, Algarismos(comExt.mdic)));
    return true;
}
