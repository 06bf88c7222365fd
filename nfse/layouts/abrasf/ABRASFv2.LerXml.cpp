#include "nfse/layouts/abrasf/ABRASFv2.LerXml.h"

#include "dfe/DFeIni.h"
#include "dfe/DFeTexto.h"

using P = INFSeXProvider;

namespace {

// The number that stands in for a missing one.
void SeZero(double &campo, double valor)
{
    if (campo == 0)
        campo = valor;
}

} // namespace

// ---------------------------------------------------------------- single values

TDataHora TNFSeR_ABRASFv2::LerDataEmissaoRps(TXmlNode no) { return Data(no, "DataEmissao"); }
int TNFSeR_ABRASFv2::LerCodigoPaisServico(TXmlNode no) { return Inteiro(no, "CodigoPais"); }
int TNFSeR_ABRASFv2::LerCodigoPaisTomador(TXmlNode no) { return Inteiro(no, "CodigoPais"); }

// ---------------------------------------------------------------- issued invoice

void TNFSeR_ABRASFv2::LerInfNfse(TXmlNode no)
{
    const TXmlNode inf = Filho(no, "InfNfse");
    if (!inf)
        return;
    TNFSe &n = *NFSe;
    n.infNFSe.ID = IdDoElemento(inf);
    n.Numero = Texto(inf, "Numero");
    n.CodigoVerificacao = Texto(inf, "CodigoVerificacao");
    n.DataEmissao = Data(inf, "DataEmissao");
    n.NfseSubstituida = Texto(inf, "NfseSubstituida");
    n.OutrasInformacoes = RestaurarQuebras(Texto(inf, "OutrasInformacoes"));
    n.InformacoesComplementares = RestaurarQuebras(Texto(inf, "InformacoesComplementares"));
    for (const char *nome : {"UrlNfse", "LinkNota", "LinkAutenticidade"})
        if (n.Link.empty())
            n.Link = Nome(inf, nome);
    n.Competencia = LerCompetencia(inf);
    LerCodigo(n.Servico.Valores.IssRetido, Texto(inf, "IssRetido"), &P::StrToSituacaoTributaria);
    LerValoresNfse(inf);
    n.DescricaoCodigoTributacaoMunicipio = Texto(inf, "DescricaoCodigoTributacaoMunicípio");
    n.ValorCredito = Decimal(inf, "ValorCredito");
    LerIdentificacaoRps(Filho(inf, "IdentificacaoRps"), n.IdentificacaoRps);
    LerServico(inf);
    LerTomador(inf);
    LerPrestadorServico(inf);
    LerEnderecoPrestadorServico(inf, "EnderecoPrestadorServico");
    LerOrgaoGerador(inf);
    const TXmlNode declaracao = Filho(inf, {"DeclaracaoPrestacaoServico", "Rps"});
    if (declaracao)
        LerInfDeclaracaoPrestacaoServico(declaracao);
    for (const TXmlNode onde : {inf, no}) // or beside it
        LerIBSCBS(Filho(onde, "IBSCBS"));

    for (const std::string &chave :
         {Texto(inf, "ChaveAcesso"), Texto(inf, "ChaveADN"), n.infNFSe.ID, n.CodigoVerificacao})
        if (n.ChaveAcesso.empty())
            n.ChaveAcesso = chave;
    if (n.IdentificacaoRps.Numero.empty())
        n.IdentificacaoRps.Numero = Texto(inf, "NumeroRps");
    DerivarValores();
}

void TNFSeR_ABRASFv2::LerValoresNfse(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, "ValoresNfse");
    if (!grupo)
        return;
    TValoresNfse &nfse = NFSe->ValoresNfse;
    nfse.BaseCalculo = Decimal(grupo, "BaseCalculo");
    nfse.Aliquota = NormatizarAliquota(Decimal(grupo, "Aliquota"));
    nfse.ValorIss = Decimal(grupo, "ValorIss");
    nfse.ValorLiquidoNfse = Decimal(grupo, "ValorLiquidoNfse");
    NFSe->infNFSe.valores.BaseCalculo = nfse.BaseCalculo;
    NFSe->infNFSe.valores.Aliquota = nfse.Aliquota;
    NFSe->infNFSe.valores.ValorIss = nfse.ValorIss;
    NFSe->infNFSe.valores.ValorLiquidoNfse = nfse.ValorLiquidoNfse;

    TValores &v = NFSe->Servico.Valores;
    v.AliquotaIr = Decimal(grupo, "AliquotaIr");
    v.AliquotaInss = Decimal(grupo, "AliquotaInss");
    v.AliquotaPis = Decimal(grupo, "AliquotaPis");
    v.AliquotaCofins = Decimal(grupo, "AliquotaCofins");
    v.AliquotaCsll = Decimal(grupo, "AliquotaCsll");
    v.AliquotaCpp = Decimal(grupo, "AliquotaCpp");
    v.ValorIr = Decimal(grupo, "ValorIr");
    v.ValorInss = Decimal(grupo, "ValorInss");
    v.ValorPis = Decimal(grupo, "ValorPis");
    v.ValorCofins = Decimal(grupo, "ValorCofins");
    v.ValorCsll = Decimal(grupo, "ValorCsll");
    v.ValorCpp = Decimal(grupo, "ValorCpp");
    v.BaseCalculo = nfse.BaseCalculo;
    v.Aliquota = nfse.Aliquota;
    v.ValorIss = nfse.ValorIss;
    v.ValorLiquidoNfse = nfse.ValorLiquidoNfse;
}

void TNFSeR_ABRASFv2::LerIdentificacaoPrestador(TXmlNode prestador)
{
    if (!prestador)
        return;
    TDadosPrestador &p = NFSe->Prestador;
    const TXmlNode no = FilhoOuProprio(prestador, "IdentificacaoPrestador");
    if (const std::string numero = LerCpfCnpj(no); !numero.empty())
        p.IdentificacaoPrestador.CpfCnpj = numero;
    if (const std::string inscricao = Texto(no, "InscricaoMunicipal"); !inscricao.empty())
        p.IdentificacaoPrestador.InscricaoMunicipal = inscricao;
    if (p.RazaoSocial.empty())
        p.RazaoSocial = Nome(no, "RazaoSocial");
}

void TNFSeR_ABRASFv2::LerPrestadorServico(TXmlNode no)
{
    const TXmlNode prestador = Filho(no, {"PrestadorServico", "Prestador"});
    if (!prestador)
        return;
    LerIdentificacaoPrestador(prestador);
    if (const std::string razao = Nome(prestador, "RazaoSocial"); !razao.empty())
        NFSe->Prestador.RazaoSocial = razao;
    NFSe->Prestador.NomeFantasia = Texto(prestador, "NomeFantasia");
    LerEnderecoPrestadorServico(prestador, "Endereco");
    LerContato(prestador, NFSe->Prestador.Contato);
}

void TNFSeR_ABRASFv2::LerEnderecoPrestadorServico(TXmlNode no, std::string_view nome)
{
    const TXmlNode grupo = Filho(no, nome);
    if (!grupo)
        return;
    TEndereco &e = NFSe->Prestador.Endereco;
    LerEnderecoSemPais(grupo, e);
    e.CodigoPais = Inteiro(grupo, "CodigoPais");
    CompletarEndereco(e);
}

// ---------------------------------------------------------------- declaration

bool TNFSeR_ABRASFv2::LerXmlRps(TXmlNode raiz)
{
    LerInfDeclaracaoPrestacaoServico(raiz);
    DerivarValores();
    return true;
}

void TNFSeR_ABRASFv2::LerInfDeclaracaoPrestacaoServico(TXmlNode no)
{
    const TXmlNode inf = NoOuFilho(no, "InfDeclaracaoPrestacaoServico");
    const TXmlNode d = inf ? inf : no;
    TNFSe &n = *NFSe;
    LerRps(d);
    // Where the RPS has no series, it still ends the identifier.
    TIdentificacaoRps &rps = n.IdentificacaoRps;
    const std::string id = IdDoElemento(d), inicio = "Dec_" + SoNumeros(rps.Numero);
    if (!Emitida() && rps.Serie.empty() && !rps.Numero.empty() && id.starts_with(inicio))
        rps.Serie = id.substr(inicio.size());
    if (n.Competencia.Vazia())
        n.Competencia = LerCompetencia(d);
    LerListaServicos(d);
    LerServico(d);
    LerIdentificacaoPrestador(Filho(d, "Prestador"));
    LerTomador(d);
    n.DataFatoGerador = Data(d, "DataFatoGerador");
    LerIntermediarioServico(d);
    LerConstrucaoCivil(d);
    LerRegime(d);
    n.DataPagamento = Data(d, "DataPagamento");
    LerDadosDoTalonario(d);
    LerCodigo(n.RegimeApuracaoSN, TextoDoFilho(d, {"RegimeApuracaoSN", "regApTribSN"}), StrToRegimeApuracaoSN);
    LerCodigosIBSCBS({}, Filho(d, "IbsCbs"));
    LerIBSCBS(Filho(d, NomeIBSCBS("IBSCBS")));
    if (inf) // or beside the declaration
        LerIBSCBS(Filho(no, "IBSCBS"));
    LerPisCofins(d);
    LerXMLComercioExterior(d);
    LerAtividadeEvento(d);
    LerDeducoes(d);

    const auto observacao = [&](std::string &campo, std::string_view nome) {
        if (campo.empty())
            campo = RestaurarQuebras(Trocar(Texto(d, nome), "&lt;br&gt;", FpQuebradeLinha));
    };
    observacao(n.InformacoesComplementares, "InformacoesComplementares");
    observacao(n.OutrasInformacoes, "OutrasInformacoes");
}

void TNFSeR_ABRASFv2::LerDadosDoTalonario(TXmlNode no)
{
    TNFSe &n = *NFSe;
    n.PercentualCargaTributaria = Decimal(no, "PercentualCargaTributaria");
    n.ValorCargaTributaria = Decimal(no, "ValorCargaTributaria");
    n.PercentualCargaTributariaMunicipal = Decimal(no, "PercentualCargaTributariaMunicipal");
    n.ValorCargaTributariaMunicipal = Decimal(no, "ValorCargaTributariaMunicipal");
    n.PercentualCargaTributariaEstadual = Decimal(no, "PercentualCargaTributariaEstadual");
    n.ValorCargaTributariaEstadual = Decimal(no, "ValorCargaTributariaEstadual");
    n.TipoNota = Inteiro(no, "TipoNota");
    n.SiglaUF = Texto(no, "SiglaUF");
    n.EspecieDocumento = Inteiro(no, "EspecieDocumento");
    n.SerieTalonario = Inteiro(no, "SerieTalonario");
    n.FormaPagamento = Inteiro(no, "FormaPagamento");
    n.NumeroParcelas = Inteiro(no, "NumeroParcelas");
}

void TNFSeR_ABRASFv2::LerRps(TXmlNode no)
{
    const TXmlNode rps = FilhoOuProprio(no, "Rps");
    TNFSe &n = *NFSe;
    LerIdentificacaoRps(Filho(rps, "IdentificacaoRps"), n.IdentificacaoRps);
    n.DataEmissaoRps = LerDataEmissaoRps(rps);
    LerCodigo(n.StatusRps, Texto(rps, "Status"), &P::StrToStatusRPS);
    if (n.StatusRps == srCancelado)
        n.SituacaoNfse = snCancelado;
    LerIdentificacaoRps(Filho(rps, "RpsSubstituido"), n.RpsSubstituido);
}

void TNFSeR_ABRASFv2::LerDeducoes(TXmlNode no)
{
    for (const TXmlNode deducao : Filhos(no, "Deducao")) {
        TDocDeducaoCollectionItem &documento = NFSe->Servico.Valores.DocDeducao.New();
        LerCodigo(documento.tpDedRed, Texto(deducao, "TipoDeducao"), &P::StrTotpDedRed);
        documento.xDescOutDed = Texto(deducao, "DescricaoDeducao");
        const TXmlNode id = Filho(deducao, "IdentificacaoDocumentoDeducao");
        const TXmlNode nfse = Filho(id, "IdentificacaoNfse"), nfe = Filho(id, "IdentificacaoNfe");
        documento.NFSeMun.cMunNFSeMun = Texto(nfse, "CodigoMunicipioGerador");
        documento.NFSeMun.nNFSeMun = Texto(nfse, "NumeroNfse");
        documento.NFSeMun.cVerifNFSeMun = Texto(nfse, "CodigoVerificacao");
        documento.nDocFisc = Texto(nfe, "NumeroNfe");
        documento.chNFe = Texto(nfe, "ChaveAcessoNfe");
        documento.nDoc = Texto(Filho(id, "OutroDocumento"), "IdentificacaoDocumento");
        const TXmlNode fornecedor = Filho(deducao, "DadosFornecedor");
        const TXmlNode exterior = Filho(fornecedor, "FornecedorExterior");
        documento.fornec.Identificacao.CpfCnpj = LerCpfCnpj(Filho(fornecedor, "IdentificacaoFornecedor"));
        documento.fornec.Identificacao.Nif = Texto(exterior, "NifFornecedor");
        documento.fornec.Endereco.CodigoPais = Inteiro(exterior, "CodigoPais");
        documento.dtEmiDoc = ObterConteudo(Filho(deducao, "DataEmissao"), tcDat);
        documento.vDedutivelRedutivel = Decimal(deducao, "ValorDedutivel");
        documento.vDeducaoReducao = Decimal(deducao, "ValorUtilizadoDeducao");
    }
}

void TNFSeR_ABRASFv2::LerTomador(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, {"TomadorServico", "Tomador"});
    if (!grupo)
        return;
    TDadosTomador &t = NFSe->Tomador;
    t.RazaoSocial = Nome(grupo, "RazaoSocial");
    t.IdentificacaoTomador.Nif = Texto(grupo, "NifTomador");
    t.IdentificacaoTomador.InscricaoEstadual = Texto(grupo, "InscricaoEstadual");
    LerCodigo(t.AtualizaTomador, Texto(grupo, "AtualizaTomador"), &P::StrToSimNao);
    LerCodigo(t.TomadorExterior, Texto(grupo, "TomadorExterior"), &P::StrToSimNao);
    if (const TXmlNode id = Filho(grupo, "IdentificacaoTomador")) {
        t.IdentificacaoTomador.CpfCnpj = LerCpfCnpj(id);
        t.IdentificacaoTomador.InscricaoMunicipal = Texto(id, "InscricaoMunicipal");
        if (const std::string inscricao = Texto(id, "InscricaoEstadual"); !inscricao.empty())
            t.IdentificacaoTomador.InscricaoEstadual = inscricao;
        if (t.RazaoSocial.empty())
            t.RazaoSocial = Nome(id, "RazaoSocial");
        LerEnderecoTomador(id);
        LerContato(id, t.Contato);
    }
    LerEnderecoTomador(grupo);
    LerContato(grupo, t.Contato);
}

void TNFSeR_ABRASFv2::LerEnderecoTomador(TXmlNode no)
{
    TEndereco &e = NFSe->Tomador.Endereco;
    if (const TXmlNode grupo = Filho(no, "Endereco")) {
        LerEnderecoSemPais(grupo, e);
        e.CodigoPais = LerCodigoPaisTomador(grupo);
        CompletarEndereco(e);
    }
    if (const TXmlNode grupo = Filho(no, "EnderecoExterior")) {
        for (const auto &[campo, nome] : {std::pair(&TEndereco::Endereco, "EnderecoCompletoExterior"),
                                          {&TEndereco::Endereco, "xLgr"},
                                          {&TEndereco::Numero, "nro"},
                                          {&TEndereco::Bairro, "xBairro"},
                                          {&TEndereco::CEP, "cEndPost"},
                                          {&TEndereco::xMunicipio, "xCidade"},
                                          {&TEndereco::UF, "xEstProvReg"}})
            if (const std::string texto = Texto(grupo, nome); !texto.empty())
                e.*campo = texto;
        e.CodigoPais = LerCodigoPaisTomador(grupo);
        if (e.CodigoPais > 0 && e.CodigoPais != CodigoDoBrasil && !Filho(grupo, "xEstProvReg"))
            e.UF = "EX";
    }
}

void TNFSeR_ABRASFv2::LerIntermediarioServico(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, {"Intermediario", "IntermediarioServico"});
    if (!grupo)
        return;
    TDadosIntermediario &i = NFSe->Intermediario;
    const TXmlNode id = Filho(grupo, "IdentificacaoIntermediario");
    i.Identificacao.CpfCnpj = LerCpfCnpj(id ? id : grupo);
    i.Identificacao.InscricaoMunicipal = Texto(id ? id : grupo, "InscricaoMunicipal");
    i.RazaoSocial = Nome(grupo, "RazaoSocial");
    i.CodigoMunicipio = Texto(grupo, "CodigoMunicipio");
}

// ---------------------------------------------------------------- service

void TNFSeR_ABRASFv2::LerListaServicos(TXmlNode no)
{
    const std::vector<TXmlNode> servicos = Filhos(Filho(no, "ListaServicos"), "Servico");
    if (servicos.empty())
        return;
    TValores &v = NFSe->Servico.Valores;
    double total = 0, deducoes = 0, iss = 0, base = 0;
    for (const TXmlNode servico : servicos) {
        LerItensListaServicos(servico);
        const TXmlNode valores = Filho(servico, "Valores");
        total += Decimal(valores, "ValorServicos");
        deducoes += Decimal(valores, "ValorDeducoes");
        iss += Decimal(valores, "ValorIss");
        base += Decimal(valores, "BaseCalculo");
    }
    v.ValorServicos = Arredondar(total);
    v.ValorDeducoes = Arredondar(deducoes);
    SeZero(v.ValorIss, Arredondar(iss));
    SeZero(v.BaseCalculo, Arredondar(base));

    // Only the entries describe the service.
    std::string &descricao = NFSe->Servico.Discriminacao;
    descricao.clear();
    for (const TItemServicoCollectionItem &item : NFSe->Servico.ItemServico)
        descricao += (descricao.empty() ? "" : "\r\n") + item.Descricao;
}

void TNFSeR_ABRASFv2::LerItensListaServicos(TXmlNode servico)
{
    const TXmlNode valores = Filho(servico, "Valores");
    TItemServicoCollectionItem &item = NFSe->Servico.ItemServico.New();
    item.Quantidade = 1;
    item.ValorUnitario = Decimal(valores, "ValorServicos");
    item.ValorDeducoes = Decimal(valores, "ValorDeducoes");
    item.ValorISS = Decimal(valores, "ValorIss");
    item.Aliquota = NormatizarAliquota(Decimal(valores, "Aliquota"));
    item.BaseCalculo = Decimal(valores, "BaseCalculo");
    item.ValorTotal = item.ValorUnitario;
    item.ItemListaServico = NormatizarItemListaServico(Texto(servico, "ItemListaServico"));
    item.xItemListaServico = ItemListaServicoDescricao(item.ItemListaServico);
    item.CodigoCnae = Texto(servico, "CodigoCnae");
    item.Descricao = RestaurarQuebras(Texto(servico, "Discriminacao"));

    // What the invoice has only once: the last entry counts.
    TDadosServico &s = NFSe->Servico;
    s.ItemListaServico = item.ItemListaServico;
    s.xItemListaServico = item.xItemListaServico;
    s.CodigoCnae = item.CodigoCnae;
    s.CodigoTributacaoMunicipio = Texto(servico, "CodigoTributacaoMunicipio");
    s.CodigoServicoNacional = Texto(servico, "CodigoServicoNacional");
    LerExigibilidade(servico);
    LerCodigosDoServico(servico);
    s.CodigoMunicipio = Texto(servico, "CodigoMunicipio");
    s.CodigoPais = LerCodigoPaisServico(servico);
    s.MunicipioIncidencia = Inteiro(servico, "MunicipioIncidencia");
    s.NumeroProcesso = Texto(servico, "NumeroProcesso");
    s.InfAdicional = Texto(servico, "InfAdicional");
    LerCodigo(s.Valores.IssRetido, Texto(servico, "IssRetido"), &P::StrToSituacaoTributaria);
    SeZero(s.Valores.Aliquota, item.Aliquota);
}

// Which systems name, and one of them writes, in their own ways.
void TNFSeR_ABRASFv2::LerExigibilidade(TXmlNode servico)
{
    const std::string exigibilidade = TextoDoFilho(servico, {"ExigibilidadeISS", "Exigibilidade"});
    const bool comZero = exigibilidade.size() == 2 && exigibilidade.front() == '0';
    LerCodigo(NFSe->Servico.ExigibilidadeISS, exigibilidade.substr(comZero ? 1 : 0), &P::StrToExigibilidadeISS);
}

void TNFSeR_ABRASFv2::LerServico(TXmlNode no)
{
    const TXmlNode filho = Filho(no, "Servico");
    if (!filho)
        return;
    const TXmlNode no1 = FilhoOuProprio(filho, "tcDadosServico");
    TDadosServico &s = NFSe->Servico;
    LerValores(no1);
    s.ItemListaServico = Texto(no1, "ItemListaServico");
    s.CodigoTributacaoMunicipio = Texto(no1, "CodigoTributacaoMunicipio");
    if (s.ItemListaServico.empty() && Emitida())
        s.ItemListaServico = SoNumeros(s.CodigoTributacaoMunicipio);
    s.ItemListaServico = NormatizarItemListaServico(s.ItemListaServico);
    s.xItemListaServico = ItemListaServicoDescricao(s.ItemListaServico);
    s.ResponsavelRetencao = rtNenhum;
    if (const std::string responsavel = Texto(no1, "ResponsavelRetencao"); !responsavel.empty())
        LerCodigo(s.ResponsavelRetencao, responsavel, &P::StrToResponsavelRetencao);
    s.CodigoCnae = Texto(no1, "CodigoCnae");
    s.CodigoServicoNacional = Texto(no1, "CodigoServicoNacional");
    LerExigibilidade(no1);
    LerCodigosDoServico(no1);
    LerPisCofins(no1);
    LerXMLComercioExterior(no1);
    s.Discriminacao = RestaurarQuebras(Texto(no1, "Discriminacao"));
    s.CodigoMunicipio = Texto(no1, "CodigoMunicipio");
    if (s.CodigoMunicipio.empty())
        s.CodigoMunicipio = Texto(no1, "MunicipioPrestacaoServico");
    s.MunicipioPrestacaoServico = CidadeEUF(s.CodigoMunicipio);
    s.CodigoPais = LerCodigoPaisServico(no1);
    s.IdentifNaoExigibilidade = Texto(no1, "IdentifNaoExigibilidade");
    if (const std::string imunidade = Texto(no1, "TpImunidade"); !imunidade.empty())
        LerCodigo(s.Valores.tribMun.tpImunidade, imunidade, StrTotpImunidade);
    s.MunicipioIncidencia = Inteiro(no1, "MunicipioIncidencia");
    if (s.MunicipioIncidencia > 0)
        s.xMunicipioIncidencia = CidadeEUF(std::to_string(s.MunicipioIncidencia));
    s.NumeroProcesso = Texto(no1, "NumeroProcesso");
    s.InfAdicional = Texto(no1, "InfAdicional");
    if (s.Valores.IssRetido == stNenhum)
        LerCodigo(s.Valores.IssRetido, Texto(no1, "IssRetido"), &P::StrToSituacaoTributaria);
}

void TNFSeR_ABRASFv2::LerValores(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, "Valores");
    if (!grupo)
        return;
    TValores &v = NFSe->Servico.Valores;
    TValoresNfse &nfse = NFSe->ValoresNfse;
    v.ValorServicos = Decimal(grupo, "ValorServicos");
    v.ValorDeducoes = Decimal(grupo, "ValorDeducoes");

    // What the city worked out for the invoice wins over the declaration.
    const std::pair<const char *, double TValores::*> valores[] = {
        {"AliquotaPis", &TValores::AliquotaPis},
        {"ValorPis", &TValores::ValorPis},
        {"AliquotaCofins", &TValores::AliquotaCofins},
        {"ValorCofins", &TValores::ValorCofins},
        {"AliquotaInss", &TValores::AliquotaInss},
        {"ValorInss", &TValores::ValorInss},
        {"AliquotaIr", &TValores::AliquotaIr},
        {"ValorIr", &TValores::ValorIr},
        {"AliquotaCsll", &TValores::AliquotaCsll},
        {"ValorCsll", &TValores::ValorCsll},
        {"AliquotaCpp", &TValores::AliquotaCpp},
        {"ValorCpp", &TValores::ValorCpp},
        {"ValorIss", &TValores::ValorIss},
        {"ValorTTS", &TValores::ValorTaxaTurismo},
    };
    for (const auto &[nome, campo] : valores)
        SeZero(v.*campo, Decimal(grupo, nome));
    const std::pair<const char *, TnfseSimNao TValores::*> retidos[] = {
        {"RetidoPis", &TValores::RetidoPis},   {"RetidoCofins", &TValores::RetidoCofins},
        {"RetidoInss", &TValores::RetidoInss}, {"RetidoIr", &TValores::RetidoIr},
        {"RetidoCsll", &TValores::RetidoCsll}, {"RetidoCpp", &TValores::RetidoCpp},
    };
    for (const auto &[nome, campo] : retidos)
        LerCodigo(v.*campo, Texto(grupo, nome), &P::StrToSimNao);

    v.OutrasRetencoes = Decimal(grupo, "OutrasRetencoes");
    v.ValorTotalTributos = Decimal(grupo, "ValTotTributos");
    SeZero(v.ValorTotalTributos, Decimal(grupo, "ValorTotTributos"));
    v.QtdeDiaria = Decimal(grupo, "QuantDiarias");
    v.IrrfIndenizacao = Decimal(grupo, "IrrfIndenizacao");
    if (nfse.BaseCalculo == 0)
        nfse.BaseCalculo = v.BaseCalculo = ObterConteudo(Filho(grupo, {"BaseCalculo", "BaseCalculoCRS"}), tcDe2);
    SeZero(nfse.ValorIss, v.ValorIss);
    if (v.Aliquota == 0)
        v.Aliquota = NormatizarAliquota(Decimal(grupo, "Aliquota"));
    if (nfse.ValorLiquidoNfse == 0)
        nfse.ValorLiquidoNfse = v.ValorLiquidoNfse = Decimal(grupo, "ValorLiquidoNfse");
    v.DescontoCondicionado = Decimal(grupo, "DescontoCondicionado");
    v.DescontoIncondicionado = Decimal(grupo, "DescontoIncondicionado");
    if (v.IssRetido == stNenhum)
        LerCodigo(v.IssRetido, Texto(grupo, "IssRetido"), &P::StrToSituacaoTributaria);
    LerPisCofins(grupo);
}

void TNFSeR_ABRASFv2::DerivarValores()
{
    TValores &v = NFSe->Servico.Valores;
    if (Emitida()) {
        SeZero(v.ValorServicos, v.ValorLiquidoNfse);
        v.ValorIssRetido = 0;
        if (v.IssRetido == stRetencao)
            std::swap(v.ValorIss, v.ValorIssRetido);
    }
    TNFSeR_ABRASF::DerivarValores();
    if (Emitida())
        LimitarValorLiquido();
}

// ---------------------------------------------------------------- INI form

void TNFSeR_ABRASFv2::LerINISecaoTomador(const TIni &ini)
{
    TNFSeR_ABRASF::LerINISecaoTomador(ini);
    if (ini.SecaoExiste("Tomador") && ini.LerTexto("Tomador", "AtualizaTomador").empty())
        NFSe->Tomador.AtualizaTomador = snSim;
}

void TNFSeR_ABRASFv2::LerINISecaoServico(const TIni &ini)
{
    TNFSeR_ABRASF::LerINISecaoServico(ini);
    if (const std::string classe = ini.LerTexto("Servico", "CClassTribReg"); !classe.empty())
        NFSe->Servico.cClassTrib = classe;
}

void TNFSeR_ABRASFv2::LerINISecaotribFederal(const TIni &ini)
{
    TNFSeR_ABRASF::LerINISecaotribFederal(ini);
    if (ini.ChaveExiste("tribFederal", "tpRetPisCofins"))
        NFSe->Servico.Valores.tpRetPisCofins = NFSe->Servico.Valores.tribFed.tpRetPisCofins;
}
