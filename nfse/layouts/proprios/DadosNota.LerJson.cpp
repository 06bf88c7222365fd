#include "nfse/layouts/proprios/DadosNota.h"

#include "dfe/DFeBase.h"
#include "dfe/DFeTexto.h"

namespace dadosnota {

namespace {

// Sent as a number, a CPF or CNPJ comes without its leading zeros.
std::string Documento(const TJsonValor &json, std::size_t tamanho)
{
    const std::string documento = SoLetrasENumeros(json.Texto(), true);
    return documento.empty() || documento.size() > tamanho ? documento : ZerosAEsquerda(documento, tamanho);
}

} // namespace

// Other programs' files have one of the dates, and no totals.
bool TLeitor::LerIni()
{
    TNFSeRClass::LerIni();
    for (std::string *texto : {&NFSe->OutrasInformacoes, &NFSe->Servico.Discriminacao, &NFSe->Servico.Descricao})
        *texto = RestaurarQuebras(*texto);
    for (TItemServicoCollectionItem &item : NFSe->Servico.ItemServico)
        item.Descricao = RestaurarQuebras(item.Descricao);
    if (NFSe->DataEmissao.Vazia())
        NFSe->DataEmissao = NFSe->DataEmissaoRps;
    if (tpXML == txmlNFSe && NFSe->Servico.Valores.ValorLiquidoNfse == 0)
        TotalizarComLiquido(NFSe->Servico.Valores);
    return true;
}

bool TLeitor::LerXml()
{
    if (Arquivo.empty())
        throw EDFeException("Arquivo Json não carregado.");
    const TJsonValor texto = TJsonValor::Ler(Arquivo), &json = texto.EhLista() ? texto[0] : texto;
    if (!json.EhObjeto())
        throw EDFeException("O arquivo Json não contém um objeto.");

    tpXML = NFSe->tpXML = json.Tem("DadosNfse") ? txmlNFSe : txmlRPS;
    const bool lido = tpXML == txmlNFSe ? LerJsonNfse(json["DadosNfse"]) : LerJsonRps(json);
    LerItensDaDiscriminacao(NFSe->Servico.Discriminacao);
    return lido;
}

bool TLeitor::LerJsonNfse(const TJsonValor &dados)
{
    if (!dados.EhObjeto())
        return false;
    NFSe->Numero = dados["NumeroNfse"].Texto();
    NFSe->CodigoVerificacao = dados["CodigoValidacao"].Texto();
    NFSe->Link = RepararLink(dados["LinkNfse"].Texto());
    NFSe->SeriePrestacao = dados["Rps"]["Serie"].Texto();
    NFSe->DataEmissao = dados["DataEmissao"].DataHora();
    NFSe->Competencia = dados["Competencia"].DataHora().SomenteData();
    LerSituacao(dados);
    LerPrestador(dados["Prestador"]);
    LerDadosComuns(dados);
    return true;
}

bool TLeitor::LerJsonRps(const TJsonValor &json)
{
    const TJsonValor &dados = json["DadosNota"];
    if (!dados.EhObjeto())
        return false;
    NFSe->NaturezaOperacao = StrToNaturezaOperacao(dados["NaturezaOperacao"].Texto());
    LerAtividade(dados["Atividade"]);
    NFSe->Prestador.IdentificacaoPrestador.InscricaoMunicipal = dados["Prestador"]["InscricaoMunicipal"].Texto();
    LerDadosComuns(dados);
    DefinirIssNaoDevido();
    return true;
}

void TLeitor::LerDadosComuns(const TJsonValor &dados)
{
    NFSe->Servico.CodigoMunicipio = dados["MunicipioPrestacao"].Texto();
    NFSe->OutrasInformacoes = TextoLivre(dados["Observacoes"]);
    LerValores(dados);
    LerTomador(dados["Tomador"]);
    if (dados["Rps"].EhObjeto())
        LerRps(dados["Rps"]);
    LerServicos(dados["Servicos"]);
}

void TLeitor::LerAtividade(const TJsonValor &atividade)
{
    TDadosServico &servico = NFSe->Servico;
    servico.CodigoTributacaoMunicipio = atividade["Codigo"].Texto();
    servico.CodigoCnae = atividade["CodigoCnae"].Texto();
    servico.ItemListaServico = atividade["CodigoLc116"].Texto();
    servico.xItemListaServico = ItemListaServicoDescricao(servico.ItemListaServico);
}

void TLeitor::LerSituacao(const TJsonValor &dados)
{
    NFSe->Situacao = dados["SituacaoNfse"].Inteiro();
    if (NFSe->Situacao == -8) {
        NFSe->SituacaoNfse = snNormal;
    } else if (NFSe->Situacao == -2 || NFSe->Situacao == 2) {
        NFSe->SituacaoNfse = snCancelado;
        NFSe->MotivoCancelamento = dados["Motivo"].Texto();
    }
}

void TLeitor::LerValores(const TJsonValor &dados)
{
    const TJsonValor &json = dados["Valores"];
    if (!json.EhObjeto())
        return;
    TValores &v = NFSe->Servico.Valores;
    v.IssRetido = dados["IssRetido"].Texto() == "S" ? stRetencao : stNormal;
    for (const auto &[nome, campo] : ValoresDoLayout)
        v.*campo = json[nome].Decimal();
    v.ValorTotalTributos = json["ValorTotalTributos"].Decimal();
    NFSe->ValorCredito = json["ValorCredito"].Decimal();
    v.ValorIssRetido = v.IssRetido == stRetencao ? v.ValorIss : 0;
    TotalizarComLiquido(v);
    if (const double liquido = json["ValorLiquidoNota"].Decimal(); liquido != 0)
        v.ValorLiquidoNfse = liquido;
}

void TLeitor::LerPrestador(const TJsonValor &prestador)
{
    if (!prestador.EhObjeto())
        return;
    TDadosPrestador &p = NFSe->Prestador;
    p.RazaoSocial = prestador["RazaoSocial"].Texto();
    p.NomeFantasia = prestador["NomeFantasia"].Texto();
    p.IdentificacaoPrestador.CpfCnpj = Documento(prestador["Cnpj"], 14);
    p.IdentificacaoPrestador.InscricaoMunicipal = prestador["InscricaoMunicipal"].Texto();
    LerEndereco(prestador["Endereco"], p.Endereco);
    LerContato(prestador["Contato"], p.Contato);
}

void TLeitor::LerTomador(const TJsonValor &tomador)
{
    if (!tomador.EhObjeto())
        return;
    TDadosTomador &t = NFSe->Tomador;
    const std::string tipo = tomador["TipoPessoa"].Texto();
    const std::string documento = Documento(tomador["NrDocumento"], 0);
    const bool exterior = tipo == "E";
    const bool empresa = tipo.empty() ? documento.size() > 11 : tipo == "J" || tipo == "2";
    t.RazaoSocial = tomador["RazaoSocial"].Texto();
    t.NomeFantasia = tomador["NomeFantasia"].Texto();
    t.IdentificacaoTomador.CpfCnpj = exterior ? documento : Documento(tomador["NrDocumento"], empresa ? 14 : 11);
    LerEndereco(tomador["Endereco"], t.Endereco);
    LerContato(tomador["Contato"], t.Contato);
    const bool daCidade = t.Endereco.CodigoMunicipio == NFSe->Prestador.Endereco.CodigoMunicipio;
    t.IdentificacaoTomador.Tipo = exterior   ? tpPJforaPais
                                  : !empresa ? tpPF
                                  : daCidade ? tpPJdoMunicipio
                                             : tpPJforaMunicipio;
}

std::string TLeitor::TextoLivre(const TJsonValor &json) const
{
    return tpXML == txmlRPS ? json.Texto() : RestaurarQuebras(json.Texto());
}

void TLeitor::LerContato(const TJsonValor &json, TContato &contato)
{
    if (!json.EhObjeto())
        return;
    contato.Telefone = json["Telefone"].Texto();
    contato.Email = json["Email"].Texto();
}

void TLeitor::LerEndereco(const TJsonValor &json, TEndereco &endereco) const
{
    if (!json.EhObjeto())
        return;
    endereco.Endereco = json["Logradouro"].Texto();
    endereco.Numero = json["Numero"].Texto();
    endereco.Complemento = json["Complemento"].Texto();
    endereco.Bairro = json["Bairro"].Texto();
    endereco.CodigoMunicipio = NormatizarCodigoMunicipio(json["Municipio"].Texto());
    endereco.CEP = json["Cep"].Texto();
    if (endereco.CEP.size() == 7) // a number has lost its leading zero
        endereco.CEP.insert(0, "0");
    CompletarMunicipio(endereco);
}

void TLeitor::LerRps(const TJsonValor &rps)
{
    NFSe->DataEmissaoRps = rps["DataEmissao"].DataHora().SomenteData();
    NFSe->IdentificacaoRps.Numero = rps["Numero"].Texto();
    NFSe->IdentificacaoRps.Serie = rps["Serie"].Texto();
}

void TLeitor::LerServicos(const TJsonValor &servicos)
{
    if (servicos.EhLista())
        NFSe->Servico.ItemServico.Clear();
    for (const TJsonValor &json : servicos) {
        TItemServicoCollectionItem &item = NFSe->Servico.ItemServico.New();
        item.Unidade = json["Unidade"].Texto();
        item.Descricao = TextoLivre(json["Descricao"]);
        item.Quantidade = json["Quantidade"].Decimal();
        item.ValorUnitario = json["ValorUnitario"].Decimal();
        if (tpXML == txmlNFSe)
            item.ValorUnitario = Arredondar(item.ValorUnitario, 4);
        item.ValorTotal = Arredondar(item.ValorUnitario * item.Quantidade);
    }
}

} // namespace dadosnota
