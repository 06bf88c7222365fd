#include "nfse/providers/eGoverneISS/eGoverneISS.h"
#include "nfse/layouts/proprios/TributosRetidos.h"

bool TNFSeR_eGoverneISS::LerXml()
{
    return LerDocumento([](const std::string &, TXmlNode) { return txmlRPS; },
                        [this](TXmlNode raiz) { return LerXmlRps(raiz); }, {});
}

bool TNFSeR_eGoverneISS::LerXmlRps(TXmlNode ANode)
{
    NFSe->Producao = Texto(ANode, "Homologacao") == "true" ? snNao : snSim;
    NFSe->IdentificacaoRps.Numero = Texto(ANode, "NumeroRecibo");
    NFSe->DataEmissao = NFSe->DataEmissaoRps = ObterConteudo(Filho(ANode, "DataRecibo"), tcDat);
    NFSe->OutrasInformacoes = RestaurarQuebras(Texto(ANode, "InformacoesAdicionais"));
    NFSe->NfseSubstituida = Texto(ANode, "NotaSubstituida");
    NFSe->EqptoRecibo = Texto(ANode, "EqptoRecibo");
    NFSe->OptanteSimplesNacional = Texto(ANode, "SimplesNacional") == "true" ? snSim : snNao;
    NFSe->ConstrucaoCivil.CodigoObra = Texto(ANode, "CodObra");
    NFSe->ConstrucaoCivil.Art = Texto(ANode, "NumeroCDC");
    NFSe->ConstrucaoCivil.nCei = Texto(ANode, "NumeroCei");

    TIBSCBSDPS &reforma = NFSe->IBSCBS;
    reforma.cIndOp = Texto(ANode, "IndOperacao");
    reforma.valores.trib.gIBSCBS.cClassTrib = Texto(ANode, "ClassTrib");
    LerCodigo(reforma.IdLocalIncidencia, Texto(ANode, "IdLocalIncidencia"), StrToIdLocalIncidencia);

    TValores &v = NFSe->Servico.Valores;
    v.IssRetido = Texto(ANode, "SubstituicaoTributaria") == "true" ? stRetencao : stNormal;
    v.ValorRepasse = Decimal(ANode, "ValorRepasse");
    v.Aliquota = ObterConteudo(Filho(ANode, "Aliquota"), tcDe4);
    v.ValorServicos = Decimal(ANode, "Valor");
    v.ValorCsll = Decimal(ANode, "ValorCSLL");
    v.ValorCofins = Decimal(ANode, "ValorCOFINS");
    v.ValorDeducoes = Decimal(ANode, "ValorDeducao");
    v.ValorInss = Decimal(ANode, "ValorINSS");
    v.ValorIr = Decimal(ANode, "ValorIR");
    v.OutrasRetencoes = Decimal(ANode, "ValorOutrosImpostos");
    v.ValorPis = Decimal(ANode, "ValorPisPasep");
    for (const auto valor : {&TValores::ValorPis, &TValores::ValorCofins, &TValores::ValorCsll})
        v.*MarcaDeRetencao(valor) = v.*valor > 0 ? snSim : snNao;
    TotalizarValores(v);
    if (v.RetidoPis == snNao)
        v.ValorPis = Decimal(ANode, "ValorPisProprio");
    if (v.RetidoCofins == snNao)
        v.ValorCofins = Decimal(ANode, "ValorCofinsProprio");

    TDadosServico &s = NFSe->Servico;
    s.ItemListaServico = Texto(ANode, "Atividade");
    s.xItemListaServico = ItemListaServicoDescricao(s.ItemListaServico);
    s.CodigoNBS = Texto(ANode, "CodigoNBS");
    TEndereco &local = s.Endereco, &prestador = NFSe->Prestador.Endereco;
    prestador.Endereco = local.Endereco = Texto(ANode, "EnderecoPrestacaoServico");
    prestador.CEP = local.CEP = Texto(ANode, "CEPPrestacaoServico");
    prestador.xMunicipio = local.xMunicipio = s.MunicipioPrestacaoServico = Texto(ANode, "CidadePrestacaoServico");
    prestador.UF = local.UF = s.UFPrestacao = Texto(ANode, "EstadoPrestacaoServico");
    local.CodigoMunicipio = s.CodigoMunicipio = Texto(ANode, "CodigoCidadeIBGEPrestacaoServico");
    local.xPais = s.xPais = Texto(ANode, "PaisPrestacaoServico");
    local.Numero = Texto(ANode, "NumeroPrestacaoServico");
    local.Complemento = Texto(ANode, "ComplementoPrestacaoServico");
    local.Bairro = Texto(ANode, "BairroPrestacaoServico");
    if (local.UF == "EX") // the issuer is not there
        prestador = {};

    LerTomador(Filho(ANode, "Tomador"));
    if (std::string &pais = NFSe->Tomador.Endereco.xPais; pais.empty())
        pais = Texto(ANode, "TomadorEstrangeiro") == "true" ? "EXTERIOR" : "BRASIL";
    return true;
}

void TNFSeR_eGoverneISS::LerTomador(TXmlNode no)
{
    TDadosTomador &t = NFSe->Tomador;
    t.RazaoSocial = Texto(no, "Nome");
    t.IdentificacaoTomador.CpfCnpj = ObterCNPJCPF(no);
    t.IdentificacaoTomador.InscricaoMunicipal = Texto(no, "InscricaoMunicipal");
    t.Contato.Email = Texto(no, "Email");
    t.Contato.Telefone = Texto(no, "DDD") + Texto(no, "Telefone");

    const TXmlNode endereco = Filho(no, "Endereco");
    t.Endereco.Bairro = Texto(endereco, "Bairro");
    t.Endereco.CEP = Texto(endereco, "CEP");
    t.Endereco.xMunicipio = Texto(endereco, "Cidade");
    t.Endereco.CodigoMunicipio = Texto(endereco, "CodigoCidadeIBGE");
    t.Endereco.Complemento = Texto(endereco, "Complemento");
    t.Endereco.UF = Texto(endereco, "Estado");
    t.Endereco.Endereco = Texto(endereco, "Logradouro");
    t.Endereco.Numero = Texto(endereco, "Numero");
    t.Endereco.xPais = Texto(endereco, "Pais");
    t.Endereco.TipoLogradouro = Texto(endereco, "TipoLogradouro");
}
