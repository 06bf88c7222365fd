#include "nfse/providers/Agili/Agili.h"
#include "dfe/DFeTexto.h"
#include "nfse/model/ElementoXml.h"

namespace {

// "4120400" as "41.2.0-4.00".
std::string FormatarCnae(std::string_view codigo)
{
    const std::string n = SoNumeros(codigo);
    return n.size() == 7 ? n.substr(0, 2) + '.' + n[2] + '.' + n[3] + '-' + n[4] + '.' + n.substr(5) : n;
}

// "0702" as "7.02".
std::string FormatarItemLei116(std::string_view codigo)
{
    std::string item = std::to_string(TextoParaInteiro(SoNumeros(codigo)));
    if (item.size() > 2)
        item.insert(item.size() - 2, 1, '.');
    return item;
}

} // namespace

void TNFSeW_Agili::Configuracao()
{
    TNFSeWClass::Configuracao();
    const TNFSeXConfigParams &params = FpAOwner->ConfigGeral.Params;
    FpAtividadeEconomica = Aparar(params.ValorParametro("NomeTagAtividadeEconomica"));
    if (FpAtividadeEconomica.empty())
        FpAtividadeEconomica = "CodigoCnaeAtividadeEconomica";
    FpNrOcorrCodigoCnae = params.ParamTemValor("NaoGerarTag", "CodigoCnae") ? -1 : 1;
    FpNrOcorrItemLei116 = params.ParamTemValor("NaoGerarTag", "ItemLei116") ? -1 : 1;
}

bool TNFSeW_Agili::GerarXml()
{
    TXmlNode raiz = CreateElement("Rps");
    raiz.SetNamespace(FpAOwner->ConfigMsgDados.XmlRps.xmlns, PrefixoPadrao);
    Document.SetRoot(raiz);
    NFSe->InfID.ID = NFSe->IdentificacaoRps.NumeroESerie();
    raiz.AppendChild(GerarInfDeclaracaoPrestacaoServico());
    return true;
}

TXmlNode TNFSeW_Agili::GerarInfDeclaracaoPrestacaoServico()
{
    const TNFSe &n = *NFSe;
    const TDadosServico &s = n.Servico;
    const std::string regime = FpAOwner->RegimeEspecialTributacaoToStr(n.RegimeEspecialTributacao);
    TElementoXml no(*this, "InfDeclaracaoPrestacaoServico");
    no.Grupo(GerarIdentificacaoPrestador());
    no.Texto("NfseSubstituida", 15, 0, SoNumeros(n.NfseSubstituida));
    no.Grupo(GerarRps());
    no.Grupo(GerarDadosTomador());
    no.Grupo(GerarIntermediario());
    no.Grupo(GerarConstrucaoCivil());
    if (!regime.empty())
        no.Grupo(GerarCodigo("RegimeEspecialTributacao", regime));
    no.Texto("OptanteSimplesNacional", 1, 1, FpAOwner->SimNaoToStr(n.OptanteSimplesNacional));
    no.Texto("OptanteMEISimei", 1, 1, FpAOwner->SimNaoToStr(n.OptanteMEISimei));
    no.Texto("ISSQNRetido", 1, 1, FpAOwner->SimNaoToStr(s.Valores.IssRetido == stRetencao ? snSim : snNao));
    if (s.Valores.IssRetido != stNormal)
        no.Grupo(GerarCodigo("ResponsavelISSQN", FpAOwner->ResponsavelRetencaoToStr(s.ResponsavelRetencao)));
    GerarAtividade(no);
    no.Campo(tcStr, "CodigoNBS", 4, 12, 0, s.CodigoNBS);
    no.Grupo(GerarCodigo("ExigibilidadeISSQN", FpAOwner->ExigibilidadeISSToStr(s.ExigibilidadeISS)));
    no.Texto("BeneficioProcesso", 30, 0, s.NumeroProcesso);
    if (n.OptanteMEISimei == snNao && s.ExigibilidadeISS != exiIsencao) {
        no.Grupo(GerarMunicipioDoServico("MunicipioPrestacaoServico"));
        no.Grupo(GerarMunicipioDoServico("MunicipioIncidencia"));
    }
    GerarValores(no);
    no.Texto("Observacao", 4000, 0, n.OutrasInformacoes);
    no.Grupo(GerarListaServico());
    no.Campo(tcStr, "Versao", 4, 4, 1, "1.00");
    return no;
}

TXmlNode TNFSeW_Agili::GerarIdentificacaoPrestador()
{
    TXmlNode no = GerarIdentificacao("IdentificacaoPrestador", NFSe->Prestador.IdentificacaoPrestador);
    no.InsertBefore(AddNode(tcStr, "#1", "ChaveDigital", 32, 32, 1, ChaveAcesso), {});
    return no;
}

TXmlNode TNFSeW_Agili::GerarRps()
{
    const TIdentificacaoRps &rps = NFSe->IdentificacaoRps;
    TElementoXml identificacao(*this, "IdentificacaoRps");
    identificacao.Texto("Numero", 15, 1, SoNumeros(rps.Numero), "Numero do RPS");
    identificacao.Texto("Serie", 5, 1, rps.Serie, "Serie do RPS");
    identificacao.Texto("Tipo", 2, 1, FpAOwner->TipoRPSToStr(rps.Tipo), "Tipo do RPS");

    TElementoXml no(*this, "Rps");
    no.Grupo(identificacao);
    no.Campo(tcDat, "DataEmissao", 10, 10, 1, NFSe->DataEmissao, "Data e Hora de Emissão");
    return no;
}

TXmlNode TNFSeW_Agili::GerarDadosTomador()
{
    const TDadosTomador &t = NFSe->Tomador;
    TElementoXml no(*this, "DadosTomador");
    if (t.IdentificacaoTomador.CpfCnpj.empty() && t.RazaoSocial.empty() && t.Endereco.Endereco.empty() &&
        t.Contato.Telefone.empty() && t.Contato.Email.empty())
        return no;
    const bool exterior = t.Endereco.UF == "EX";
    if (!exterior)
        no.Grupo(GerarIdentificacao("IdentificacaoTomador", t.IdentificacaoTomador));
    no.Texto("RazaoSocial", 115, 0, t.RazaoSocial);
    no.Texto("LocalEndereco", 1, 1, exterior ? "2" : "1");
    no.Grupo(exterior ? GerarEnderecoExterior(t.Endereco) : GerarEndereco(t.Endereco));
    no.Grupo(GerarContato(t.Contato));
    no.Texto("InscricaoEstadual", 20, 0, t.IdentificacaoTomador.InscricaoEstadual);
    return no;
}

TXmlNode TNFSeW_Agili::GerarIdentificacao(std::string_view nome, const TIdentificacao &identificacao)
{
    TElementoXml no(*this, nome);
    no.Grupo(GerarCPFCNPJ(identificacao.CpfCnpj));
    no.Texto("InscricaoMunicipal", 15, 0, identificacao.InscricaoMunicipal);
    return no;
}

TXmlNode TNFSeW_Agili::GerarEndereco(const TEndereco &endereco)
{
    TElementoXml municipio(*this, "Municipio");
    municipio.Campo(tcStr, "CodigoMunicipioIBGE", 7, 7, 0, SoNumeros(endereco.CodigoMunicipio));
    municipio.Texto("Descricao", 300, 0, endereco.xMunicipio);
    municipio.Campo(tcStr, "Uf", 2, 2, 0, endereco.UF);

    TElementoXml no(*this, "Endereco");
    no.Texto("TipoLogradouro", 120, 1, endereco.TipoLogradouro);
    no.Texto("Logradouro", 120, 1, endereco.Endereco);
    no.Texto("Numero", 10, 1, endereco.Numero);
    no.Texto("Complemento", 300, 0, endereco.Complemento);
    no.Texto("Bairro", 120, 0, endereco.Bairro);
    no.Grupo(municipio);
    no.Grupo(GerarPais(endereco));
    no.Campo(tcStr, "Cep", 8, 8, 0, SoNumeros(endereco.CEP));
    return no;
}

TXmlNode TNFSeW_Agili::GerarEnderecoExterior(const TEndereco &endereco)
{
    TElementoXml no(*this, "EnderecoExterior");
    no.Texto("Descricao", 125, 0, endereco.Endereco);
    no.Grupo(GerarPais(endereco));
    return no;
}

TXmlNode TNFSeW_Agili::GerarPais(const TEndereco &endereco)
{
    TElementoXml no(*this, "Pais");
    no.Campo(tcInt, "CodigoPaisBacen", 4, 4, 1, endereco.CodigoPais);
    no.Texto("Descricao", 300, 0, endereco.xPais);
    return no;
}

TXmlNode TNFSeW_Agili::GerarContato(const TContato &contato)
{
    if (contato.Telefone.empty() && contato.Email.empty())
        return {};
    TElementoXml no(*this, "Contato");
    no.Texto("Telefone", 14, 0, SoNumeros(contato.Telefone));
    no.Texto("Email", 300, 0, contato.Email);
    return no;
}

TXmlNode TNFSeW_Agili::GerarIntermediario()
{
    const TDadosIntermediario &i = NFSe->Intermediario;
    if (i.RazaoSocial.empty() && i.Identificacao.CpfCnpj.empty())
        return {};
    TElementoXml no(*this, "Intermediario");
    no.Grupo(GerarIdentificacao("IdentificacaoIntermediario", i.Identificacao));
    no.Texto("RazaoSocial", 115, 0, i.RazaoSocial);
    return no;
}

TXmlNode TNFSeW_Agili::GerarConstrucaoCivil()
{
    const TDadosConstrucaoCivil &obra = NFSe->ConstrucaoCivil;
    if (obra.CodigoObra.empty())
        return {};
    TElementoXml no(*this, "ConstrucaoCivil");
    no.Texto("CodigoObra", 15, 1, obra.CodigoObra);
    no.Texto("Art", 15, 1, obra.Art);
    return no;
}

TXmlNode TNFSeW_Agili::GerarCodigo(std::string_view grupo, const std::string &codigo)
{
    TElementoXml no(*this, grupo);
    no.Texto("Codigo", 2, 1, codigo);
    return no;
}

TXmlNode TNFSeW_Agili::GerarMunicipioDoServico(std::string_view nome)
{
    const TDadosServico &s = NFSe->Servico;
    TElementoXml no(*this, nome);
    no.Campo(tcStr, "CodigoMunicipioIBGE", 7, 7, 1, s.MunicipioIncidencia);
    no.Texto("Descricao", 30, 0, s.MunicipioPrestacaoServico);
    no.Campo(tcStr, "Uf", 2, 2, 0, s.UFPrestacao);
    return no;
}

void TNFSeW_Agili::GerarAtividade(TElementoXml &no)
{
    const TDadosServico &s = NFSe->Servico;
    if (VersaoNFSe == ve101) {
        no.Texto("CodigoAtividadeEconomica", 140, 1, s.CodigoTributacaoMunicipio);
        no.Campo(tcStr, "CodigoCnae", 7, 15, 0, FormatarCnae(s.CodigoCnae));
    } else if (VersaoNFSe == ve100) {
        if (FpAtividadeEconomica == "CodigoAtividadeEconomica")
            no.Texto(FpAtividadeEconomica, 140, 0, s.CodigoTributacaoMunicipio);
        else if (FpAtividadeEconomica == "CodigoCnaeAtividadeEconomica")
            no.Texto(FpAtividadeEconomica, 140, 0, FormatarCnae(s.CodigoCnae));
        else
            no.Texto("ItemLei116AtividadeEconomica", 140, 0, FormatarItemServico(s.ItemListaServico, FormItemLServico));
    }
}

void TNFSeW_Agili::GerarValores(TElementoXml &no)
{
    const TValores &v = NFSe->Servico.Valores;
    const TIBSCBSNfse &reforma = NFSe->infNFSe.IBSCBS;
    no.Valor("ValorServicos", 1, v.ValorServicos);
    no.Valor("ValorDescontos", 1, v.DescontoIncondicionado);
    no.Valor("ValorPis", 1, v.ValorPis);
    no.Valor("ValorCofins", 1, v.ValorCofins);
    no.Valor("ValorInss", 1, v.ValorInss);
    no.Valor("ValorIrrf", 1, v.ValorIr);
    no.Valor("ValorCsll", 1, v.ValorCsll);
    no.Valor("ValorOutrasRetencoes", 1, v.OutrasRetencoes);
    no.Valor("ValorIBS", 1, reforma.totCIBS.gIBS.gIBSMunTot.vIBSMun);
    no.Valor("AliquotaIBS", 1, reforma.valores.mun.pIBSMun);
    no.Valor("ValorCBS", 1, reforma.totCIBS.gCBS.vCBS);
    no.Valor("AliquotaCBS", 1, reforma.valores.fed.pCBS);
    no.Valor("ValorBaseIBSeCBS", 1, reforma.valores.vBC);
    no.Valor("ValorBaseCalculoISSQN", 0, v.BaseCalculo);
    no.Campo(tcDe2, "AliquotaISSQN", 1, 5, 0, v.Aliquota);
    no.Valor("ValorISSQNCalculado", 0, v.ValorIss);
    if (NFSe->OptanteSimplesNacional == snNao && NFSe->OptanteMEISimei == snNao)
        no.Valor("ValorISSQNRecolher", 0, v.ValorIss);
    no.Valor("ValorDeducaoConstCivil", 1, 0);
    no.Valor("ValorLiquido", 1, v.ValorLiquidoNfse);
}

TXmlNode TNFSeW_Agili::GerarListaServico()
{
    TElementoXml lista(*this, "ListaServico");
    for (const TItemServicoCollectionItem &item : NFSe->Servico.ItemServico) {
        TElementoXml no(*this, "DadosServico");
        no.Texto("Discriminacao", 2000, 1, TrocarQuebras(item.Descricao));
        no.Texto("CodigoCnae", 15, FpNrOcorrCodigoCnae, FormatarCnae(item.CodigoCnae));
        no.Texto("ItemLei116", 140, FpNrOcorrItemLei116,
                 FormatarItemLei116(item.CodServ.empty() ? item.ItemListaServico : item.CodServ));
        no.Campo(tcDe4, "Quantidade", 1, 17, 1, item.Quantidade);
        no.Valor("ValorServico", 1, item.ValorUnitario);
        no.Valor("ValorDesconto", 1, item.DescontoIncondicionado);
        no.Grupo(GerarDadosProfissionalParceiro(item.DadosProfissionalParceiro));
        lista.Grupo(no);
    }
    VerificarOcorrencias("#1", "DadosServico", NFSe->Servico.ItemServico.Count(), 10);
    return lista;
}

TXmlNode TNFSeW_Agili::GerarDadosProfissionalParceiro(const TDadosProfissionalParceiro &parceiro)
{
    if (Aparar(parceiro.IdentificacaoParceiro.CpfCnpj).empty())
        return {};
    TElementoXml identificacao(*this, "IdentificacaoProfissionalParceiro");
    identificacao.Grupo(GerarCPFCNPJ(parceiro.IdentificacaoParceiro.CpfCnpj));
    identificacao.Texto("InscricaoMunicipal", 100, 1, parceiro.IdentificacaoParceiro.InscricaoMunicipal);

    TElementoXml no(*this, "DadosProfissionalParceiro");
    no.Grupo(identificacao);
    no.Texto("RazaoSocial", 120, 1, parceiro.RazaoSocial);
    no.Campo(tcDe2, "PercentualProfissionalParceiro", 1, 5, 1, parceiro.PercentualProfissionalParceiro);
    return no;
}
