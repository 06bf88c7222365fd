#include "nfse/providers/Agili/Agili.h"
#include "dfe/DFeIni.h"
#include "dfe/DFeTexto.h"

namespace {

// "107" as "01.07"; an item alone stands for its first subitem.
std::string ItemDaLei116(std::string_view codigo)
{
    if (codigo.empty())
        return {};
    const std::int64_t numero = TextoParaInteiro(SoNumeros(codigo));
    return ZerosAEsquerda(numero > 99 ? numero : numero * 100 + 1, 4).insert(2, 1, '.');
}

} // namespace

bool TNFSeR_Agili::LerXml()
{
    return LerDocumento([](const std::string &, TXmlNode raiz) { return NoOuFilho(raiz, "Nfse") ? txmlNFSe : txmlRPS; },
                        [this](TXmlNode raiz) { return LerXmlRps(raiz); },
                        [this](TXmlNode raiz) { return LerXmlNfse(NoOuFilho(raiz, "Nfse")); });
}

bool TNFSeR_Agili::LerXmlNfse(TXmlNode no)
{
    TNFSe &n = *NFSe;
    n.Numero = Texto(no, "Numero");
    n.CodigoVerificacao = Texto(no, "CodigoAutenticidade");
    n.DataEmissao = ObterConteudo(Filho(no, "DataEmissao"), tcDatHor);

    const TXmlNode situacao = Filho(no, "SituacaoNfse");
    n.Situacao = static_cast<int>(TextoParaInteiro(Texto(situacao, "Codigo"))); // with its sign
    if (n.Situacao == agili::Emitida) {
        n.SituacaoNfse = snNormal;
    } else if (n.Situacao == agili::Cancelada) {
        n.SituacaoNfse = snCancelado;
        n.MotivoCancelamento = Texto(situacao, "MotivoCancelamento");
    }

    const TXmlNode orgao = Filho(Filho(no, "IdentificacaoOrgaoGerador"), "Municipio");
    n.OrgaoGerador.CodigoMunicipio = Texto(orgao, "CodigoMunicipioIBGE");
    n.OrgaoGerador.Uf = Texto(orgao, "Uf");
    LerDadosPrestador(Filho(no, "DadosPrestador"));
    LerDeclaracao(Filho(no, "DeclaracaoPrestacaoServico"));
    LerCampoLink();
    return true;
}

bool TNFSeR_Agili::LerXmlRps(TXmlNode no)
{
    LerDeclaracao(Filho(no, {"DeclaracaoPrestacaoServico", "InfDeclaracaoPrestacaoServico"}));
    return true;
}

void TNFSeR_Agili::LerDadosPrestador(TXmlNode no)
{
    if (!no)
        return;
    TDadosPrestador &p = NFSe->Prestador;
    p.RazaoSocial = Texto(no, "RazaoSocial");
    p.NomeFantasia = Texto(no, "NomeFantasia");
    LerEndereco(Filho(no, "Endereco"), p.Endereco);
    p.Endereco.xPais = Texto(Filho(Filho(no, "Endereco"), "Pais"), "Descricao");
    LerContato(Filho(no, "Contato"), p.Contato);
}

void TNFSeR_Agili::LerDeclaracao(TXmlNode no)
{
    if (!no)
        return;
    TNFSe &n = *NFSe;
    TDadosServico &s = n.Servico;
    using P = INFSeXProvider;
    const auto codigo = [&](std::string_view grupo) { return Texto(Filho(no, grupo), "Codigo"); };
    LerIdentificacao(Filho(no, "IdentificacaoPrestador"), n.Prestador.IdentificacaoPrestador);
    LerRps(Filho(no, "Rps"));
    LerDadosTomador(Filho(no, "DadosTomador"));
    const TXmlNode intermediario = Filho(no, "Intermediario"), obra = Filho(no, "ConstrucaoCivil");
    LerIdentificacao(Filho(intermediario, "IdentificacaoIntermediario"), n.Intermediario.Identificacao);
    n.Intermediario.RazaoSocial = Texto(intermediario, "RazaoSocial");
    n.ConstrucaoCivil.CodigoObra = Texto(obra, "CodigoObra");
    n.ConstrucaoCivil.Art = Texto(obra, "Art");
    LerCodigo(n.RegimeEspecialTributacao, codigo("RegimeEspecialTributacao"), &P::StrToRegimeEspecialTributacao);
    LerCodigo(n.OptanteSimplesNacional, Texto(no, "OptanteSimplesNacional"), &P::StrToSimNao);
    n.NfseSubstituida = Texto(no, "NfseSubstituida");
    LerCodigo(n.OptanteMEISimei, Texto(no, "OptanteMEISimei"), &P::StrToSimNao);
    LerCodigo(s.ResponsavelRetencao, codigo("ResponsavelISSQN"), &P::StrToResponsavelRetencao);
    LerCodigo(s.ExigibilidadeISS, codigo("ExigibilidadeISSQN"), &P::StrToExigibilidadeISS);
    LerListaServico(Filho(no, "ListaServico"));
    s.CodigoTributacaoMunicipio = Texto(no, "CodigoAtividadeEconomica");
    if (const std::string cnae = TextoDoFilho(no, {"CodigoCnaeAtividadeEconomica", "CodigoCnae"}); !cnae.empty())
        s.CodigoCnae = cnae;
    if (const std::string item = Texto(no, "ItemLei116AtividadeEconomica"); !item.empty())
        s.ItemListaServico = ItemDaLei116(item);
    s.xItemListaServico = ItemListaServicoDescricao(s.ItemListaServico);
    s.CodigoNBS = Texto(no, "CodigoNBS");
    s.NumeroProcesso = Texto(no, "BeneficioProcesso");
    LerValores(no);
    n.OutrasInformacoes = RestaurarQuebras(Texto(no, "Observacao"));
    const TXmlNode prestacao = Filho(no, "MunicipioPrestacaoServico");
    s.MunicipioPrestacaoServico = Texto(prestacao, "Descricao");
    s.UFPrestacao = Texto(prestacao, "Uf");
    if (const TXmlNode incidencia = Filho(no, "MunicipioIncidencia")) {
        s.CodigoMunicipio = Texto(incidencia, "CodigoMunicipioIBGE");
        s.CodigoPais = CodigoDoBrasil;
        s.MunicipioIncidencia = Inteiro(incidencia, "CodigoMunicipioIBGE");
    }
}

void TNFSeR_Agili::LerRps(TXmlNode no)
{
    if (!no)
        return;
    TIdentificacaoRps &rps = NFSe->IdentificacaoRps;
    const TXmlNode identificacao = Filho(no, "IdentificacaoRps");
    NFSe->DataEmissaoRps = ObterConteudo(Filho(no, "DataEmissao"), tcDat);
    if (tpXML == txmlRPS)
        NFSe->DataEmissao = NFSe->DataEmissaoRps;
    rps.Numero = Texto(identificacao, "Numero");
    rps.Serie = Texto(identificacao, "Serie");
    LerCodigo(rps.Tipo, Texto(identificacao, "Tipo"), &INFSeXProvider::StrToTipoRPS);
    NFSe->InfID.ID = rps.NumeroESerie();
}

void TNFSeR_Agili::LerDadosTomador(TXmlNode no)
{
    if (!no)
        return;
    TDadosTomador &t = NFSe->Tomador;
    t.RazaoSocial = Texto(no, "RazaoSocial");
    t.IdentificacaoTomador.InscricaoEstadual = Texto(no, "InscricaoEstadual");
    LerIdentificacao(Filho(no, "IdentificacaoTomador"), t.IdentificacaoTomador);
    LerEndereco(Filho(no, "Endereco"), t.Endereco);
    if (const TXmlNode exterior = Filho(no, "EnderecoExterior")) {
        t.Endereco.Endereco = Texto(exterior, "Descricao");
        t.Endereco.CodigoPais = Inteiro(Filho(exterior, "Pais"), "CodigoPaisBacen");
        t.Endereco.xPais = Texto(Filho(exterior, "Pais"), "Descricao");
        t.Endereco.UF = "EX";
    }
    LerContato(Filho(no, "Contato"), t.Contato);
}

void TNFSeR_Agili::LerIdentificacao(TXmlNode no, TIdentificacao &identificacao) const
{
    if (!no)
        return;
    identificacao.CpfCnpj = TextoDoFilho(Filho(no, "CpfCnpj"), {"Cnpj", "Cpf"});
    identificacao.InscricaoMunicipal = Texto(no, "InscricaoMunicipal");
}

void TNFSeR_Agili::LerEndereco(TXmlNode no, TEndereco &endereco) const
{
    if (!no)
        return;
    const TXmlNode municipio = Filho(no, "Municipio");
    endereco.TipoLogradouro = Texto(no, "TipoLogradouro");
    endereco.Endereco = Texto(no, "Logradouro");
    endereco.Numero = Texto(no, "Numero");
    endereco.Complemento = Texto(no, "Complemento");
    endereco.Bairro = Texto(no, "Bairro");
    endereco.CodigoMunicipio = NormatizarCodigoMunicipio(Texto(municipio, "CodigoMunicipioIBGE"));
    endereco.UF = Texto(municipio, "Uf");
    CompletarMunicipio(endereco);
    endereco.CodigoPais = Inteiro(Filho(no, "Pais"), "CodigoPaisBacen");
    endereco.CEP = Texto(no, "Cep");
}

void TNFSeR_Agili::LerContato(TXmlNode no, TContato &contato) const
{
    if (!no)
        return;
    contato.Telefone = Texto(no, "Telefone");
    contato.Email = Texto(no, "Email");
}

// The codes of the last item are those of the service.
void TNFSeR_Agili::LerListaServico(TXmlNode no)
{
    if (!no)
        return;
    TDadosServico &s = NFSe->Servico;
    s.ItemServico.Clear();
    for (const TXmlNode dados : Filhos(no, "DadosServico")) {
        TItemServicoCollectionItem &item = s.ItemServico.New();
        item.Descricao = RestaurarQuebras(Texto(dados, "Discriminacao"));
        s.CodigoCnae = item.CodigoCnae = Texto(dados, "CodigoCnae");
        s.ItemListaServico = item.ItemListaServico = ItemDaLei116(Texto(dados, "ItemLei116"));
        item.Quantidade = Decimal(dados, "Quantidade");
        item.ValorUnitario = Decimal(dados, "ValorServico");
        item.ValorTotal = Arredondar(item.ValorUnitario * item.Quantidade);
        item.DescontoIncondicionado = Decimal(dados, "ValorDesconto");
        LerDadosProfissionalParceiro(Filho(dados, "DadosProfissionalParceiro"), item.DadosProfissionalParceiro);
    }
}

void TNFSeR_Agili::LerDadosProfissionalParceiro(TXmlNode no, TDadosProfissionalParceiro &parceiro) const
{
    const TXmlNode identificacao = Filho(no, "IdentificacaoProfissionalParceiro");
    LerIdentificacao(identificacao, parceiro.IdentificacaoParceiro);
    std::string &documento = parceiro.IdentificacaoParceiro.CpfCnpj;
    if (const std::string cnpj = Texto(identificacao, "Cnpj"); !cnpj.empty())
        documento = cnpj;
    if (documento.size() > 11 && documento.size() < 14)
        documento = ZerosAEsquerda(documento, 14);
    parceiro.RazaoSocial = Texto(no, "RazaoSocial");
    parceiro.PercentualProfissionalParceiro = Decimal(no, "PercentualProfissionalParceiro");
}

void TNFSeR_Agili::LerValores(TXmlNode no)
{
    TValores &v = NFSe->Servico.Valores;
    v.ValorServicos = Decimal(no, "ValorServicos");
    v.DescontoIncondicionado = Decimal(no, "ValorDescontos");
    v.ValorPis = Decimal(no, "ValorPis");
    v.ValorCofins = Decimal(no, "ValorCofins");
    v.ValorInss = Decimal(no, "ValorInss");
    v.ValorIr = Decimal(no, "ValorIrrf");
    v.ValorCsll = Decimal(no, "ValorCsll");
    v.OutrasRetencoes = v.valorOutrasRetencoes = Decimal(no, "ValorOutrasRetencoes");
    v.BaseCalculo = Decimal(no, "ValorBaseCalculoISSQN");
    v.Aliquota = Decimal(no, "AliquotaISSQN");
    v.ValorIss = Decimal(no, "ValorISSQNCalculado");
    v.IssRetido = Texto(no, "ISSQNRetido") == FpAOwner->SimNaoToStr(snSim) ? stRetencao : stNormal;
    v.ValorLiquidoNfse = Decimal(no, "ValorLiquido");
    TIBSCBSNfse &reforma = NFSe->infNFSe.IBSCBS;
    reforma.totCIBS.gIBS.gIBSMunTot.vIBSMun = Decimal(no, "ValorIBS");
    reforma.valores.mun.pIBSMun = Decimal(no, "AliquotaIBS");
    reforma.totCIBS.gCBS.vCBS = Decimal(no, "ValorCBS");
    reforma.valores.fed.pCBS = Decimal(no, "AliquotaCBS");
    reforma.valores.vBC = Decimal(no, "ValorBaseIBSeCBS");
    DerivarValores();
}

void TNFSeR_Agili::DerivarValores()
{
    TValores &v = NFSe->Servico.Valores;
    TotalizarValores(v);
    if (v.IssRetido == stRetencao)
        v.ValorIssRetido = v.ValorIss;
    else if (v.IssRetido == stNormal)
        v.ValorIssRetido = 0;
}

// ---------------------------------------------------------------- INI form: the general sections, other defaults

bool TNFSeR_Agili::LerIni()
{
    TNFSeRClass::LerIni();
    if (tpXML == txmlNFSe)
        DerivarValores();
    return true;
}

void TNFSeR_Agili::LerINISecaoIdentificacaoRps(const TIni &ini)
{
    if (!ini.SecaoExiste("IdentificacaoRps"))
        return;
    TNFSeRClass::LerINISecaoIdentificacaoRps(ini);
    NFSe->IdentificacaoRps.Numero = ini.LerTexto("IdentificacaoRps", "Numero", "0");
    NFSe->IdentificacaoRps.Serie = ini.LerTexto("IdentificacaoRps", "Serie", "0");
}

void TNFSeR_Agili::LerINISecaoPrestador(const TIni &ini)
{
    TNFSeRClass::LerINISecaoPrestador(ini);
    if (ini.SecaoExiste("Prestador") && !ini.ChaveExiste("Prestador", "OptanteSN"))
        NFSe->OptanteSimplesNacional = snSim;
}

void TNFSeR_Agili::LerINISecaoServico(const TIni &ini)
{
    TNFSeRClass::LerINISecaoServico(ini);
    if (ini.SecaoExiste("Servico") && NFSe->Servico.ResponsavelRetencao == rtNenhum)
        NFSe->Servico.ResponsavelRetencao = rtTomador;
}

void TNFSeR_Agili::LerINISecaoValores(const TIni &ini)
{
    TNFSeRClass::LerINISecaoValores(ini);
    TValores &v = NFSe->Servico.Valores;
    if (v.OutrasRetencoes == 0) // the field that is sent; this system's files fill the other
        v.OutrasRetencoes = v.valorOutrasRetencoes;
}

void TNFSeR_Agili::LerINISecaoItens(const TIni &ini)
{
    TNFSeRClass::LerINISecaoItens(ini);
    for (TItemServicoCollectionItem &item : NFSe->Servico.ItemServico)
        item.Descricao = RestaurarQuebras(item.Descricao);
}
