#include "nfse/providers/Aspec/Aspec.h"

#include "dfe/DFeTexto.h"

bool TNFSeR_Aspec::LerJsonRps(const TJsonValor &json)
{
    if (!json.Tem("rpsNumero"))
        return TLeitor::LerJsonRps(json);
    TNFSe &n = *NFSe;
    TDadosServico &s = n.Servico;
    n.IdentificacaoRps.Numero = json["rpsNumero"].Texto();
    n.IdentificacaoRps.Serie = json["rpsSerie"].Texto();
    n.DataEmissao = TextoParaData(json["rpsDataEmissaoStr"].Texto());
    n.ChaveAcesso = json["tokenRPS"].Texto();
    const std::string natureza = json["naturezaOperacao"].Texto();
    s.ExigibilidadeISS = natureza == "TRIBUTAVEL"  ? exiExigivel
                         : natureza == "IMUNIDADE" ? exiImunidade
                                                   : exiNaoIncidencia;
    s.Discriminacao = json["discriminacaoServico"].Texto();
    s.ItemListaServico = json["servico"]["codigo"].Texto();
    s.xItemListaServico = ItemListaServicoDescricao(s.ItemListaServico);
    s.CodigoNBS = json["nbs"]["codigo"].Texto();
    n.IBSCBS.cIndOp = json["indop"]["codigo"].Texto();
    n.IBSCBS.valores.trib.gIBSCBS.cClassTrib = json["classTrib"]["codigo"].Texto();
    LerTomador(json);
    LerValores(json);

    TIdentificacao &prestador = n.Prestador.IdentificacaoPrestador;
    prestador.CpfCnpj = json[json.Tem("cpfPessoaPrestador") ? "cpfPessoaPrestador" : "cnpjPessoaPrestador"].Texto();
    if (const std::string local = json["localPrestacaoServico"]["codIBGE"].Texto();
        local != n.Tomador.Endereco.CodigoMunicipio) {
        n.LogradouroLocalPrestacaoServico = llpPrestador;
        n.Prestador.Endereco.CodigoMunicipio = local;
    }
    return true;
}

void TNFSeR_Aspec::LerTomador(const TJsonValor &json)
{
    TDadosTomador &t = NFSe->Tomador;
    TIdentificacao &id = t.IdentificacaoTomador;
    const bool pessoa = json.Tem("nomePessoaTomador");
    id.CpfCnpj = json[json.Tem("cpfPessoaTomador") ? "cpfPessoaTomador" : "cnpjPessoaTomador"].Texto();
    id.InscricaoEstadual = json["inscricaoEstadualTomador"].Texto();
    id.InscricaoMunicipal = json["inscricaoMunicipalTomador"].Texto();
    t.RazaoSocial = json[pessoa ? "nomePessoaTomador" : "razaoSocialPessoaTomador"].Texto();
    t.NomeFantasia = json["nomeFantasiaTomador"].Texto();
    t.Endereco.CEP = json["cepEnderecoTomador"].Texto();
    t.Endereco.UF = json["ufTomador"].Texto();
    t.Endereco.CodigoMunicipio = json["municipioTomadorIbge"].Texto();
    t.Endereco.Bairro = json["bairroEnderecoTomador"].Texto();
    t.Endereco.Endereco = json["logradouroEnderecoTomador"].Texto();
    t.Endereco.Numero = json["numeroEnderecoTomador"].Texto();
    t.Endereco.Complemento = json["complementoEnderecoTomador"].Texto();
    t.Endereco.CodigoPais = json["paisLocalPrestacaoServico"]["codigoBacen"].Inteiro();
    CompletarMunicipio(t.Endereco);
    t.Contato.Telefone = json["dddFixoTomador"].Texto() + json["telefoneFixoTomador"].Texto();
    t.Contato.Email = json["emailTomador"].Texto();
}

void TNFSeR_Aspec::LerValores(const TJsonValor &json)
{
    TValores &v = NFSe->Servico.Valores;
    v.Aliquota = json["aliquota"].Decimal();
    v.IssRetido = json["issRetidoPeloTomador"].Texto() == "RETIDO_TOMADOR" ? stRetencao : stNormal;
    v.ValorServicos = json["valorTotal"].Decimal();
    v.ValorDeducoes = json["valorDeducoes"].Decimal();
    v.DescontoCondicionado = json["descontoCondicionado"].Decimal();
    v.DescontoIncondicionado = json["descontoIncondicionado"].Decimal();
    v.BaseCalculo = json["valorBaseCalculo"].Decimal();
    v.ValorPis = json["pisPasep"].Decimal();
    v.ValorCofins = json["cofins"].Decimal();
    v.ValorCsll = json["csll"].Decimal();
    v.ValorInss = json["inss"].Decimal();
    v.ValorIr = json["irrf"].Decimal();
    LerCodigo(v.tribFed.CST, json["situacaoTributariaPisCofins"]["id"].Texto(), StrToCST);
    LerCodigo(v.tribFed.tpRetPisCofins, json["tipoRetencao"]["id"].Texto(), StrTotpRetPisCofins);
}
