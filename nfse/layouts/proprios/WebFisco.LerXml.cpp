#include "nfse/layouts/proprios/WebFisco.h"
#include "dfe/DFeTexto.h"

namespace {

void LerTextos(TXmlNode no, const webfisco::TParametros &parametros)
{
    for (const webfisco::TParametro &p : parametros)
        p.Valor = TextoDoFilho(no, p.Nome);
}

// The value of an enumeration by its place; the first one for a place that it does not have.
template <class T> T PorPosicao(const std::string &texto, T ultimo)
{
    const std::int64_t posicao = TextoParaInteiro(texto);
    return posicao >= 0 && posicao <= static_cast<int>(ultimo) ? static_cast<T>(posicao) : T{};
}

} // namespace

bool TNFSeR_WebFisco::LerXml()
{
    return LerDocumento(
        [](const std::string &, TXmlNode raiz) { return Filho(raiz, "nfenumero") ? txmlNFSe : txmlRPS; },
        [this](TXmlNode raiz) { return LerXmlRps(raiz); }, [this](TXmlNode raiz) { return LerXmlNfse(raiz); });
}

bool TNFSeR_WebFisco::LerXmlNfse(TXmlNode no)
{
    NFSe->Numero = Texto(no, "nfenumero");
    NFSe->DataEmissao = webfisco::DataDaNota(no);
    NFSe->CodigoVerificacao = Texto(no, "nfeautenticacao");
    NFSe->SituacaoNfse = IgualSemCaixa(Texto(no, "nfestatus"), "SIM") ? snCancelado : snNormal;
    NFSe->InfID.ID = Texto(no, "nfecontrole");
    NFSe->Prestador.IdentificacaoPrestador.CpfCnpj = Texto(no, "emitentecnpj");
    NFSe->IdentificacaoRps.Numero = Texto(no, "nfenumerorps");
    NFSe->Link = RepararLink(Texto(no, "nfelink"));
    NFSe->MotivoCancelamento = Texto(no, "nfeobservacoes");

    TDadosTomador &tomador = NFSe->Tomador;
    tomador.RazaoSocial = Texto(no, "destinatariorsocial");
    tomador.IdentificacaoTomador.CpfCnpj = Texto(no, "destinatariocnpj");
    tomador.IdentificacaoTomador.InscricaoEstadual = Texto(no, "destinatarioinscest");
    tomador.IdentificacaoTomador.InscricaoMunicipal = Texto(no, "destinatarioinscmun");
    tomador.Endereco.Endereco = Texto(no, "destinatarioendereco");
    tomador.Endereco.Numero = Texto(no, "destinatarionumero");
    tomador.Endereco.Complemento = Texto(no, "destinatariocomplemento");
    tomador.Endereco.Bairro = Texto(no, "destinatariobairro");
    tomador.Endereco.xMunicipio = Texto(no, "destinatariocidade");
    tomador.Endereco.UF = Texto(no, "destinatarioestado");
    tomador.Endereco.CEP = Texto(no, "destinatariocep");

    LerParcelas(no, {"nfenumfatura%s", "nfedatfatura%s", "nfevalfatura%s"}, tcDat);

    TValores &v = NFSe->Servico.Valores;
    v.ValorServicos = Decimal(no, "nfevalor");
    if (v.ValorServicos == 0)
        v.ValorServicos = Decimal(no, "nfevaltributavel");
    v.ValorLiquidoNfse = v.ValorServicos;
    v.ValorIss = Decimal(no, "nfevaliss");
    v.ValorIssRetido = Decimal(no, "nfevalissretido");
    v.DescontoIncondicionado = Decimal(no, "nfevaldescincondicional");
    v.DescontoCondicionado = Decimal(no, "nfevaldescoutros");
    v.AliquotaPis = Decimal(no, "nfealiqpis");
    v.ValorPis = Decimal(no, "nfevalpis");
    v.AliquotaCofins = Decimal(no, "nfealiqcofins");
    v.ValorCofins = Decimal(no, "nfevalcofins");
    v.AliquotaCsll = Decimal(no, "nfealiqcsll");
    v.ValorCsll = Decimal(no, "nfevalcsll");
    v.AliquotaInss = Decimal(no, "nfealiqinss");
    v.ValorInss = Decimal(no, "nfevalinss");
    v.AliquotaIr = Decimal(no, "nfealiqirrf");
    v.ValorIr = Decimal(no, "nfevalirrf");
    TotalizarValores(v);

    NFSe->Servico.ItemServico.Clear();
    if (const std::string descricao = Texto(no, "nfedescricaoservicos"); !descricao.empty())
        NFSe->Servico.ItemServico.New().Descricao = RestaurarQuebras(descricao);
    return true;
}

void TNFSeR_WebFisco::LerParcelas(TXmlNode no, const std::array<std::string_view, 3> &nomes, TTipoCampo data)
{
    TParcelasCollection &parcelas = NFSe->CondicaoPagamento.Parcelas;
    parcelas.Clear();
    const auto campo = [&](std::size_t i) {
        return Filho(no, Formatar(nomes[i], {std::to_string(parcelas.Count() + 1)}));
    };
    for (TParcelasCollectionItem parcela;; parcelas.New() = parcela) {
        parcela.Parcela = ObterConteudo(campo(0), tcStr);
        parcela.DataVencimento = ObterConteudo(campo(1), data);
        parcela.Valor = ObterConteudo(campo(2), tcDe2);
        if (parcela.Parcela.empty() && parcela.Valor == 0)
            return;
    }
}

bool TNFSeR_WebFisco::LerXmlRps(TXmlNode no)
{
    NFSe->Prestador.IdentificacaoPrestador.CpfCnpj = Texto(no, "usr");
    NFSe->Prestador.ValorReceitaBruta = Decimal(no, "ssrecbr");
    NFSe->Prestador.Anexo = Texto(no, "ssanexo");
    NFSe->Prestador.DataInicioAtividade = ObterConteudo(Filho(no, "ssdtini"), tcDatVcto);
    NFSe->OptanteSimplesNacional = IgualSemCaixa(Texto(no, "ssusr"), "SIM") ? snSim : snNao;
    NFSe->IdentificacaoRps.Numero = Texto(no, "ctr");
    NFSe->DataEmissao = ObterConteudo(Filho(no, "dataemissao"), tcDatVcto);
    LerTomador(no);
    LerObraEEvento(no);
    LerComercioExterior(no);
    LerValores(no);
    LerParcelas(no, {"f%sn", "f%sd", "f%sv"}, tcDatVcto);

    TDadosServico &servico = NFSe->Servico;
    servico.CodigoNBS = Texto(no, "codnbs");
    servico.cClassTrib = Texto(no, "clatribscbs");
    servico.xPais = Texto(no, "paisloc");
    servico.CodigoPais = SiglaISO2ToCodigoPais(servico.xPais);
    LerLocalDoServico(Texto(no, "loc"));
    servico.ItemListaServico = Texto(no, "iteser1");
    servico.xItemListaServico = ItemListaServicoDescricao(servico.ItemListaServico);

    TItemServicoCollection &itens = servico.ItemServico;
    itens.Clear();
    for (std::string k = "1"; !Texto(no, "item" + k).empty(); k = std::to_string(itens.Count() + 1)) {
        TItemServicoCollectionItem &item = itens.New();
        item.ItemListaServico = Texto(no, "item" + k);
        item.Aliquota = Decimal(no, "aliq" + k);
        item.Quantidade = 1;
        item.ValorUnitario = item.ValorTotal = Decimal(no, "val" + k);
    }
    if (itens.Count() > 0)
        itens.Items[0].Descricao = RestaurarQuebras(Texto(no, "txt"));
    return true;
}

void TNFSeR_WebFisco::LerLocalDoServico(const std::string &cidade)
{
    const std::string &propria = FpAOwner->ConfigGeral.CodIBGE;
    if (cidade == "0000") // taxed in the issuer's city
        NFSe->Prestador.Endereco.CodigoMunicipio = propria;
    NFSe->Servico.CodigoMunicipio = cidade == "0000" ? propria : cidade;
    NFSe->Servico.MunicipioIncidencia = static_cast<int>(TextoParaInteiro(NFSe->Servico.CodigoMunicipio));
}

void TNFSeR_WebFisco::LerTomador(TXmlNode no)
{
    TDadosTomador &tomador = NFSe->Tomador;
    TIdentificacao &id = tomador.IdentificacaoTomador;
    TEndereco &endereco = tomador.Endereco;
    const std::string local = Texto(no, "localestab");
    const bool noExterior = local == "EXTERIOR";
    tomador.RazaoSocial = Texto(no, "cnpjcpfnifnome");
    (noExterior ? id.Nif : id.CpfCnpj) = Texto(no, "cnpjcpfnif");
    LerCodigo(id.cNaoNIF, Texto(no, "nifmotivo"), StrToNaoNIF);
    id.InscricaoEstadual = Texto(no, "ie");
    id.InscricaoMunicipal = Texto(no, "im");
    LerTextos(no, webfisco::Logradouro(endereco));
    // Layout 1.00 has its name, 1.01 its code.
    const std::string cidade = Texto(no, "cid");
    (SoNumeros(cidade) == cidade ? endereco.CodigoMunicipio : endereco.xMunicipio) = cidade;
    CompletarMunicipio(endereco);
    endereco.UF = TextoDoFilho(no, {"epr", "est"});
    endereco.CEP = Texto(no, "cep");
    endereco.xPais = Texto(no, "pais");
    if (endereco.xPais.empty())
        endereco.xPais = local == "BR" ? "Brasil" : noExterior ? "Exterior" : "";
    if (noExterior) {
        tomador.TomadorExterior = snSim;
        endereco.CodigoPais = SiglaISO2ToCodigoPais(endereco.xPais);
        endereco.CodigoMunicipio = "9999999";
    }
    tomador.Contato.Telefone = TextoDoFilho(no, {"fon", "fone"});
    tomador.Contato.Email = Texto(no, "mail");
}

void TNFSeR_WebFisco::LerObraEEvento(TXmlNode no)
{
    TDadosConstrucaoCivil &obra = NFSe->ConstrucaoCivil;
    obra.infobrasopcao = Inteiro(no, "infobrasopcao");
    obra.CodigoObra = Texto(no, "infobrascodobra");
    obra.inscImobFisc = Texto(no, "infobrasim");
    obra.Cib = Inteiro(no, "ccib");
    LerTextos(no, webfisco::EnderecoDaObra(obra.Endereco));

    TEvento &evento = NFSe->Servico.Evento;
    evento.infoatividadeeventoopcao = Inteiro(no, "infoatividadeeventoopcao");
    evento.dtIni = TextoParaData(Texto(no, "infoatividadeeventodatainicial"), "dd/mm/yyyy", evento.dtIni);
    evento.dtFim = TextoParaData(Texto(no, "infoatividadeeventodatafinal"), "dd/mm/yyyy", evento.dtFim);
    LerTextos(no, webfisco::DadosDoEvento(evento));
}

void TNFSeR_WebFisco::LerComercioExterior(TXmlNode no)
{
    TComExterior &comExt = NFSe->Servico.comExt;
    LerCodigo(comExt.mdPrestacao, Texto(no, "infocomextmodoprest"), StrTomdPrestacao);
    comExt.vincPrest = vpDesconhecido;
    LerCodigo(comExt.vincPrest, Texto(no, "infocomextvinculo"), StrTovincPrest);
    comExt.tpMoeda = Inteiro(no, "infocomextmoeda_codigo");
    comExt.vServMoeda = Decimal(no, "infocomextvlrmoeda");
    comExt.mecAFComexP = PorPosicao(Texto(no, "infocomextmecprest"), mapsPROEXFinanc);
    comExt.mecAFComexT = PorPosicao(Texto(no, "infocomextmectomador"), matsZPE);
    comExt.movTempBens = PorPosicao(Texto(no, "vincopemovtempbens"), mtVincDeclExport);
    comExt.nDI = Texto(no, "didsidadri");
    comExt.nRE = Texto(no, "reaverb");
    comExt.mdic = Inteiro(no, "compartdpsmdic");
}

void TNFSeR_WebFisco::LerValores(TXmlNode no)
{
    TValores &v = NFSe->Servico.Valores;
    // "00" is also written where there is none.
    if (const std::string situacao = Texto(no, "sittribpiscofins"); situacao != "00")
        LerCodigo(v.CSTPis, situacao, StrToCSTPis);
    if (const std::string retencao = Texto(no, "tipretpiscofins"); !retencao.empty())
        LerCodigo(v.tpRetPisCofins, retencao, StrTotpRetPisCofins);
    v.tribFed.vBCPCP = Decimal(no, "binss");
    v.tribFed.vBCPIRRF = Decimal(no, "birrf");
    v.tribFed.vBCCSLL = Decimal(no, "bcsll");
    v.AliquotaIr = Decimal(no, "airrf");
    v.AliquotaCsll = Decimal(no, "acsll");
    v.AliquotaInss = Decimal(no, "ainss");
    v.IssRetido = Texto(no, "impret") == "SIM" ? stRetencao : stNormal;
    v.ValorServicos = Decimal(no, "valtrib");
    v.ValorIss = Decimal(no, "iss");
    v.ValorIssRetido = Decimal(no, "issret");
    v.ValorLiquidoNfse = Decimal(no, "liqpag");
    v.DescontoIncondicionado = Decimal(no, "desci");
    v.DescontoCondicionado = Decimal(no, "desco");
    v.OutrosDescontos = Decimal(no, "descoutros");
    v.BaseCalculoPisCofins = Decimal(no, "bpis");
    v.AliquotaPis = Decimal(no, "apis");
    v.ValorPis = Decimal(no, "pis");
    v.AliquotaCofins = Decimal(no, "acofins");
    v.ValorCofins = Decimal(no, "cofins");
    v.ValorInss = Decimal(no, "inss");
    v.ValorIr = Decimal(no, "irrf");
    v.ValorCsll = Decimal(no, "csll");
    v.Aliquota = Decimal(no, "alqser1"); // of a company of the Simples Nacional
    if (v.Aliquota == 0)
        v.Aliquota = Decimal(no, "aliq1");
    v.totTrib.pTotTribFed = Decimal(no, "impfederal");
    v.totTrib.pTotTribEst = Decimal(no, "impestadual");
    v.totTrib.pTotTribMun = Decimal(no, "impmunicipal");
    v.totalAproxTrib = Arredondar(v.totTrib.pTotTribFed + v.totTrib.pTotTribEst + v.totTrib.pTotTribMun);
    v.AliquotaDeducoes = Decimal(no, "per2");
    DefinirIssNaoDevido();
}
