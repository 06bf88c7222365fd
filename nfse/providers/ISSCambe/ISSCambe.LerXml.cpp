#include "nfse/providers/ISSCambe/ISSCambe.h"
#include "dfe/DFeTexto.h"

bool TNFSeR_ISSCambe::LerXml()
{
    return LerDocumento(
        [](const std::string &, TXmlNode raiz) { return Filho(raiz, "ListaDadosNFSeInfo") ? txmlNFSe : txmlRPS; },
        [this](TXmlNode raiz) { return LerXmlRps(raiz); }, [this](TXmlNode raiz) { return LerXmlNfse(raiz); });
}

bool TNFSeR_ISSCambe::LerXmlRps(TXmlNode ANode)
{
    const TXmlNode rps = Filho(ANode, "RPS");
    NFSe->IdentificacaoRps.Numero = Texto(rps, "RPSNumero");
    NFSe->DataEmissao = ObterConteudo(Filho(rps, "RPSDataEmissao"), tcDat);
    LerPrestador(Filho(ANode, "dadosPrestador"));
    LerTomador(Filho(ANode, "dadosTomador"));
    LerDemaisDados(Filho(ANode, "demaisDados"));
    return true;
}

bool TNFSeR_ISSCambe::LerXmlNfse(TXmlNode ANode)
{
    const TXmlNode nota = Filho(Filho(Filho(Filho(ANode, "ListaDadosNFSeInfo"), "DadosNFSe"), "EspelhoXML"), "NFSe");
    LerIdentificacao(Filho(nota, "identificacaoNFSe"));
    LerSubstituicao(Filho(nota, "substituicaoNFSe"));
    LerPrestador(Filho(Filho(nota, "dadosNFSe"), "dadosPrestador"));
    LerTomador(Filho(Filho(nota, "dadosNFSe"), "dadosTomador"));
    LerDemaisDados(Filho(nota, "demaisDados"));
    return true;
}

void TNFSeR_ISSCambe::LerIdentificacao(TXmlNode no)
{
    if (!no)
        return;
    NFSe->Numero = Texto(no, "numero");
    NFSe->CodigoVerificacao = Texto(no, "codigoVerificacao");
    NFSe->Link = RepararLink(Texto(no, "linkImpressao"));
    NFSe->DataEmissao = ObterConteudo(Filho(no, "dataEmissao"), tcDatHor);
    NFSe->Competencia = TDataHora::De(Inteiro(no, "anoCompetencia"), Inteiro(no, "mesCompetencia"), 1);
    NFSe->dhRecebimento = TDataHora::Agora();
    NFSe->SituacaoNfse = Texto(no, "statusNFSe") == "CANCELADA" ? snCancelado : snNormal;
}

void TNFSeR_ISSCambe::LerSubstituicao(TXmlNode no)
{
    if (!no)
        return;
    NFSe->NfseSubstituidora = Texto(no, "NFSeSubstituta");
    NFSe->NfseSubstituida = Texto(no, "NFSeSubstituida");
}

void TNFSeR_ISSCambe::LerPrestador(TXmlNode no)
{
    if (!no)
        return;
    TDadosPrestador &p = NFSe->Prestador;
    p.IdentificacaoPrestador.InscricaoMunicipal = Texto(no, "prestadorCMC");
    p.IdentificacaoPrestador.CpfCnpj = Texto(no, "prestadorCNPJ");
    p.RazaoSocial = Texto(no, "prestadorRazaoSocial");
    p.NomeFantasia = Texto(no, "prestadorNomeFantasia");
    LerEndereco(no, "prestador", p.Endereco);
    p.Contato.Telefone = Texto(no, "prestadorTelefone");
    p.Contato.Email = Texto(no, "prestadorEmail");
}

void TNFSeR_ISSCambe::LerTomador(TXmlNode no)
{
    if (!no)
        return;
    TDadosTomador &t = NFSe->Tomador;
    bool ok = false;
    t.IdentificacaoTomador.Tipo = FpAOwner->StrToTipoPessoa(ok, Texto(no, "tipoTomador"));
    t.IdentificacaoTomador.CpfCnpj = Texto(no, "tomadorCPFCNPJ");
    t.IdentificacaoTomador.InscricaoEstadual = Texto(no, "tomadorInscricaoEstadual");
    t.IdentificacaoTomador.InscricaoMunicipal = Texto(no, "tomadorCMC");
    t.RazaoSocial = Texto(no, "tomadorRazaoSocial");
    LerEndereco(no, "tomador", t.Endereco);
    t.Endereco.CodigoPais = Inteiro(no, "tomadorPais");
    t.Contato.Email = Texto(no, "tomadorEmail");
    NFSe->Servico.CodigoMunicipio = t.Endereco.CodigoMunicipio;
}

void TNFSeR_ISSCambe::LerEndereco(TXmlNode no, const std::string &prefixo, TEndereco &endereco)
{
    endereco.Endereco = Texto(no, prefixo + "Logradouro");
    endereco.Numero = Texto(no, prefixo + "Numero");
    endereco.Complemento = Texto(no, prefixo + "Complemento");
    endereco.Bairro = Texto(no, prefixo + "Bairro");
    endereco.CEP = Texto(no, prefixo + "CEP");
    endereco.CodigoMunicipio = Texto(no, prefixo + "Municipio");
    endereco.UF = Texto(no, prefixo + "UF");
    CompletarMunicipio(endereco);
}

void TNFSeR_ISSCambe::LerDemaisDados(TXmlNode no)
{
    if (!no)
        return;
    TDadosServico &s = NFSe->Servico;
    TValores &v = s.Valores;
    TValoresNfse &emitidos = NFSe->ValoresNfse;
    NFSe->OptanteSimplesNacional = Texto(no, "optanteSimplesNacional") == "true" ? snSim : snNao;
    NFSe->IncentivadorCultural = Texto(no, "incentivoFiscal") == "true" ? snSim : snNao;
    s.ItemListaServico = NormatizarItemListaServico(Texto(no, "servicoISS"));
    s.xItemListaServico = ItemListaServicoDescricao(s.ItemListaServico);
    s.Discriminacao = RestaurarQuebras(Texto(no, "servicoDiscriminacao"));
    v.ValorServicos = emitidos.ValorLiquidoNfse = Decimal(no, "servicoValor");
    v.BaseCalculo = emitidos.BaseCalculo = Decimal(no, "valorBaseCalculo");
    v.Aliquota = emitidos.Aliquota = Arredondar(NormatizarAliquota(Decimal(no, "aliquota")), 4);
    v.ValorIss = emitidos.ValorIss = Decimal(no, "valorISS");
    v.ValorDeducoes = Decimal(no, "valorDeducao");
    v.ValorIr = Decimal(no, "valorIR");
    v.ValorPis = Decimal(no, "valorPIS");
    v.ValorCofins = Decimal(no, "valorCOFINS");
    v.ValorCsll = Decimal(no, "valorCSLL");
    v.ValorInss = Decimal(no, "valorINSS");
    if (tpXML == txmlNFSe) // an RPS says it in "ISSDevido"
        v.IssRetido = Texto(no, "ISSRetido") == "false" ? stNormal : stRetencao;
    v.ValorLiquidoNfse = Decimal(no, "valorLiquidoNFSe");
    TotalizarValores(v);
    s.CodigoMunicipio = Texto(no, "municipioPrestacao");
    s.MunicipioIncidencia = Inteiro(no, "municipioIncidencia");
    s.CodigoPais = Inteiro(no, "paisPrestacao");
    NFSe->ConstrucaoCivil.CodigoObra = Texto(no, "codigoObra");
    NFSe->ConstrucaoCivil.Art = Texto(no, "ART");
    NFSe->OutrasInformacoes = RestaurarQuebras(Texto(no, "outrasInformacoes"));
    bool ok = false;
    NFSe->SituacaoTrib = FpAOwner->StrToSituacaoTrib(ok, Texto(no, "ISSDevido"));
    NFSe->OrgaoGerador = {Texto(no, "municipioOrgaoGerador"), Texto(no, "UFOrgaoGerador")};
}
