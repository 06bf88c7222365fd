#include "nfse/providers/ISSMap/ISSMap.h"
#include "dfe/DFeArquivos.h"
#include "dfe/DFeSSL.h"

namespace {

constexpr std::string_view SeparadorDecimal = ".";

std::string FormatarValor(double valor) { return DecimalParaTexto(valor, "#.00", SeparadorDecimal); }

std::string FormatarDataHora(TDataHora data)
{
    return data.Vazia() ? "1899-12-30T00:00:00" : DataParaTexto(data, "yyyy-mm-ddThh:nn:ss");
}

} // namespace

std::string issmap::CriptografarTexto(std::string_view texto, std::string_view chave)
{
    return texto.empty() ? "" : CodificarBase64(TDFeSSL::CifrarAES(ParaAnsi(texto), ParaAnsi(chave)));
}

std::string issmap::DecifrarTexto(std::string_view texto, std::string_view chave)
{
    const std::string claro = TDFeSSL::DecifrarAES(DecodificarBase64(texto), ParaAnsi(chave));
    return DeBytes(claro.substr(0, claro.find('\0')));
}

void TNFSeW_ISSMap::Texto(std::string_view nome, int minimo, int maximo, int ocorrencias, const std::string &valor)
{
    TXmlNode no = AddNode(tcStrOrig, "#1", nome, minimo, maximo, ocorrencias, valor, {}, false);
    if (!no.Content().empty())
        no.SetContent(issmap::CriptografarTexto(valor, ChaveAutoriz));
    Document.Root().AppendChild(no);
}

void TNFSeW_ISSMap::Valor(std::string_view nome, int maximo, int ocorrencias, double valor)
{
    Texto(nome, 1, maximo, ocorrencias, valor > 0 ? FormatarValor(valor) : "");
}

void TNFSeW_ISSMap::ValorMesmoZero(std::string_view nome, double valor) { Texto(nome, 1, 15, 1, FormatarValor(valor)); }

bool TNFSeW_ISSMap::GerarXml()
{
    Document.SetRoot(CreateElement("rps"));

    const TDadosPrestador &prestador = NFSe->Prestador;
    const TDadosTomador &tomador = NFSe->Tomador;
    const TDadosServico &servico = NFSe->Servico;
    const TValores &valores = servico.Valores;
    const TvaloresIBSCBS &aliquotas = NFSe->infNFSe.IBSCBS.valores;
    const TgIBSCBS &gIBSCBS = NFSe->IBSCBS.valores.trib.gIBSCBS;
    Valor("aliquota", 5, 1, valores.Aliquota);
    ValorMesmoZero("aliquotaEstadual", aliquotas.uf.pIBSUF);
    ValorMesmoZero("aliquotaFederal", aliquotas.fed.pCBS);
    ValorMesmoZero("aliquotaMunicipal", aliquotas.mun.pIBSMun);
    Texto("cepPrestador", 1, 8, 1, prestador.Endereco.CEP);
    Texto("cepTomador", 1, 8, 1, tomador.Endereco.CEP);
    Texto("cidadePrestador", 1, 100, 1, prestador.Endereco.xMunicipio);
    Texto("cidadeTomador", 1, 100, 1, tomador.Endereco.xMunicipio);
    Texto("codigoServicoPrestado", 1, 5, 1, servico.ItemListaServico);
    Texto("cpfCnpjPrestador", 1, 14, 1, prestador.IdentificacaoPrestador.CpfCnpj);
    Texto("cpfCnpjTomador", 1, 14, 1, tomador.IdentificacaoTomador.CpfCnpj);
    Texto("cst", 3, 3, 1, CSTIBSCBSParaTexto(gIBSCBS.CST));
    Texto("dataHoraEmissao", 1, 19, 1, FormatarDataHora(NFSe->DataEmissaoRps));
    Texto("descServico", 1, 4000, 1,
          Trocar(TrocarQuebras(servico.Discriminacao), "\r\n", FpAOwner->ConfigGeral.QuebradeLinha));
    Texto("emailPrestador", 1, 60, 0, prestador.Contato.Email);
    Texto("emailTomador", 1, 60, 0, tomador.Contato.Email);
    Texto("enderecoPrestador", 1, 120, 1, prestador.Endereco.Endereco);
    Texto("enderecoTomador", 1, 120, 1, tomador.Endereco.Endereco);
    Texto("estadoPrestador", 1, 2, 1, prestador.Endereco.UF);
    Texto("estadoTomador", 1, 2, 1, tomador.Endereco.UF);
    Texto("ieRgPrestador", 1, 30, 0, prestador.IdentificacaoPrestador.InscricaoEstadual);
    Texto("ieRgTomador", 1, 30, 0, tomador.IdentificacaoTomador.InscricaoEstadual);
    Texto("imPrestador", 1, 30, 0, prestador.IdentificacaoPrestador.InscricaoMunicipal);
    Texto("imTomador", 1, 30, 0, tomador.IdentificacaoTomador.InscricaoMunicipal);
    // In the clear: it tells the service which key deciphers the rest.
    Document.Root().AppendChild(AddNode(tcStrOrig, "#1", "Key", 1, 19, 1, ChaveAcesso, {}, false));
    Texto("localExecucao", 1, 32, 1, servico.MunicipioPrestacaoServico);
    Texto("motivoCancelamento", 1, 500, 0, NFSe->MotivoCancelamento);
    Texto("nomeRazaoPrestador", 1, 120, 1, prestador.RazaoSocial);
    Texto("nomeRazaoTomador", 1, 120, 1, tomador.RazaoSocial);
    Texto("numeroRPS", 1, 19, 1, NFSe->IdentificacaoRps.Numero);
    Texto("numeroNfse", 1, 15, 1, NFSe->Numero);
    Texto("Pass", 1, 100, 1, Senha);
    Valor("porcentagemCOFINS", 15, 0, valores.AliquotaCofins);
    Valor("porcentagemCSLL", 15, 0, valores.AliquotaCsll);
    Valor("porcentagemINSS", 15, 0, valores.AliquotaInss);
    Valor("porcentagemIRRF", 15, 0, valores.AliquotaIr);
    Valor("porcentagemOutros", 15, 0, valores.AliquotaDeducoes);
    Valor("porcentagemPIS", 15, 0, valores.AliquotaPis);
    Texto("retidoNaFonte", 1, 1, 1, valores.IssRetido == stRetencao ? "S" : "N");
    Texto("servicoPrestado", 1, 1000, 0, servico.xItemListaServico);
    Texto("status", 1, 10, 1, "normal");
    Texto("tpRetPisCofins", 1, 1, 1, tpRetPisCofinsToStr(valores.tribFed.tpRetPisCofins));
    Valor("valorBaseCalculo", 15, 1, valores.BaseCalculo);
    Valor("valorCOFINS", 15, 0, valores.ValorCofins);
    Valor("valorCSLL", 15, 0, valores.ValorCsll);
    ValorMesmoZero("valorDeducoes", valores.ValorDeducoes);
    Valor("valorINSS", 15, 0, valores.ValorInss);
    Valor("valorIRRF", 15, 0, valores.ValorIr);
    Valor("valorIss", 15, 1, valores.ValorIss);
    Valor("valorNota", 15, 1, valores.ValorLiquidoNfse);
    Valor("valorOutros", 15, 0, valores.valorOutrasRetencoes);
    Valor("valorPIS", 15, 0, valores.ValorPis);
    Texto("cClassTrib", 6, 6, 1, gIBSCBS.cClassTrib);
    Texto("cIndOp", 6, 6, NrOcorrcIndOp, NFSe->IBSCBS.cIndOp);
    Texto("cNBS", 1, 15, 1, servico.CodigoNBS);
    return true;
}
