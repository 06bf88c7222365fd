#include "nfse/providers/ISSMap/ISSMap.h"
#include "dfe/DFeBase.h"

std::string TNFSeR_ISSMap::Claro(TXmlNode rps, std::string_view nome) const
{
    return issmap::DecifrarTexto(Texto(rps, nome), ChaveAutoriz);
}

bool TNFSeR_ISSMap::LerXmlRps(TXmlNode rps)
{
    if (rps.LocalName() != "rps")
        return TLeitor::LerXmlRps(rps);
    const auto texto = [&](std::string_view nome) { return Claro(rps, nome); };
    if (texto("status") != "normal") // as every RPS says
        throw EDFeException("O RPS foi cifrado com outra chave de autorização.");

    const auto lerPessoa = [&](const std::string &quem, auto &pessoa, TIdentificacao &identificacao) {
        identificacao.CpfCnpj = texto("cpfCnpj" + quem);
        identificacao.InscricaoMunicipal = texto("im" + quem);
        identificacao.InscricaoEstadual = texto("ieRg" + quem);
        pessoa.RazaoSocial = texto("nomeRazao" + quem);
        pessoa.Endereco.Endereco = texto("endereco" + quem);
        pessoa.Endereco.CEP = texto("cep" + quem);
        pessoa.Endereco.xMunicipio = texto("cidade" + quem);
        pessoa.Endereco.UF = texto("estado" + quem);
        pessoa.Contato.Email = texto("email" + quem);
    };
    lerPessoa("Prestador", NFSe->Prestador, NFSe->Prestador.IdentificacaoPrestador);
    lerPessoa("Tomador", NFSe->Tomador, NFSe->Tomador.IdentificacaoTomador);

    NFSe->IdentificacaoRps.Numero = texto("numeroRPS");
    NFSe->Numero = texto("numeroNfse");
    NFSe->DataEmissaoRps = TextoParaData(texto("dataHoraEmissao"), "yyyy-mm-dd");
    NFSe->MotivoCancelamento = texto("motivoCancelamento");
    TDadosServico &servico = NFSe->Servico;
    servico.ItemListaServico = texto("codigoServicoPrestado");
    servico.xItemListaServico = texto("servicoPrestado");
    servico.Discriminacao = RestaurarQuebras(texto("descServico"));
    servico.MunicipioPrestacaoServico = texto("localExecucao");
    servico.CodigoNBS = texto("cNBS");
    NFSe->IBSCBS.cIndOp = texto("cIndOp");
    TgIBSCBS &gIBSCBS = NFSe->IBSCBS.valores.trib.gIBSCBS;
    LerCodigo<TCSTIBSCBS>(gIBSCBS.CST, texto("cst"), TextoParaCSTIBSCBS);
    gIBSCBS.cClassTrib = texto("cClassTrib");
    LerValoresDoRps(rps);
    return true;
}

void TNFSeR_ISSMap::LerValoresDoRps(TXmlNode rps)
{
    const auto valor = [&](std::string_view nome) { return TextoParaDecimal(Claro(rps, nome)); };
    TValores &v = NFSe->Servico.Valores;
    v.Aliquota = valor("aliquota");
    v.AliquotaCofins = valor("porcentagemCOFINS");
    v.AliquotaCsll = valor("porcentagemCSLL");
    v.AliquotaInss = valor("porcentagemINSS");
    v.AliquotaIr = valor("porcentagemIRRF");
    v.AliquotaPis = valor("porcentagemPIS");
    v.AliquotaDeducoes = valor("porcentagemOutros");
    v.ValorCofins = valor("valorCOFINS");
    v.ValorCsll = valor("valorCSLL");
    v.ValorInss = valor("valorINSS");
    v.ValorIr = valor("valorIRRF");
    v.ValorPis = valor("valorPIS");
    v.valorOutrasRetencoes = valor("valorOutros");
    v.ValorDeducoes = valor("valorDeducoes");
    v.BaseCalculo = valor("valorBaseCalculo");
    v.ValorServicos = Arredondar(v.BaseCalculo + v.ValorDeducoes); // has no element
    v.ValorIss = valor("valorIss");
    v.ValorLiquidoNfse = valor("valorNota");
    v.IssRetido = Claro(rps, "retidoNaFonte") == "S" ? stRetencao : stNormal;
    LerCodigo(v.tribFed.tpRetPisCofins, Claro(rps, "tpRetPisCofins"), StrTotpRetPisCofins);
    TvaloresIBSCBS &aliquotas = NFSe->infNFSe.IBSCBS.valores;
    aliquotas.uf.pIBSUF = valor("aliquotaEstadual");
    aliquotas.fed.pCBS = valor("aliquotaFederal");
    aliquotas.mun.pIBSMun = valor("aliquotaMunicipal");
    DefinirIssNaoDevido();
}
