#include "nfse/providers/ISSSaoPaulo/ISSSaoPaulo.h"
#include "dfe/DFeTexto.h"
#include "dfe/ValorProvisorio.h"
#include "nfse/model/ElementoXml.h"

std::string saopaulo::Inscricao(std::string_view inscricao, bool layout2)
{
    std::string numeros = SoNumeros(inscricao);
    return layout2 || numeros.empty() || numeros.size() >= 8 ? numeros : ZerosAEsquerda(numeros, 8);
}

double saopaulo::ValorCobrado(const TValores &valores)
{
    if (valores.ValorFinalCobrado != 0)
        return valores.ValorFinalCobrado;
    return valores.ValorInicialCobrado > 0 ? valores.ValorInicialCobrado : valores.ValorServicos;
}

bool saopaulo::Retido(TnfseSituacaoTributaria iss) { return iss == stRetencao || iss == stRetidoForaMunicipio; }

std::string saopaulo::NomeIBSCBS(std::string_view nome, bool doFornecedor)
{
    if (nome == "cNaoNIF" && !doFornecedor)
        return "NaoNIF";
    return nome == "imovel" ? "imovelobra" : std::string(nome);
}

void TNFSeW_ISSSaoPaulo::Configuracao()
{
    TNFSeWClass::Configuracao();
    NrOcorrCST = NrOcorrcCredPres = NrOcorrCSTReg = -1;
    GerargDif = FGerarImovel = false;
}

std::string TNFSeW_ISSSaoPaulo::NomeIBSCBS(std::string_view nome) const
{
    return saopaulo::NomeIBSCBS(TNFSeWClass::NomeIBSCBS(nome), FNoFornecedor);
}

TXmlNode TNFSeW_ISSSaoPaulo::GerarXMLfornec(const TDadosdaPessoa &fornec)
{
    const TValorProvisorio noFornecedor(FNoFornecedor, true);
    return TNFSeWClass::GerarXMLfornec(fornec);
}

namespace {

constexpr TCodigo<TTipoRPS> CodigosTipoRPS[] = {{trRPS, "RPS"}, {trNFConjugada, "RPS-M"}, {trCupom, "RPS-C"}};
constexpr std::string_view SaoPaulo = "3550308";

const char *Logico(bool valor) { return valor ? "true" : "false"; }

} // namespace

bool TNFSeW_ISSSaoPaulo::GerarXml()
{
    Opcoes.SuprimirDecimais = true;
    Opcoes.DecimalChar = ".";
    NFSe->InfID.ID = NFSe->IdentificacaoRps.Numero;

    const bool layout2 = VersaoNFSe == ve200;
    const int federais = layout2 ? 1 : 0;
    const TDadosServico &servico = NFSe->Servico;
    const TValores &valores = servico.Valores;
    const TDadosTomador &tomador = NFSe->Tomador;
    const TDadosIntermediario &intermediario = NFSe->Intermediario;
    const TDadosConstrucaoCivil &obra = NFSe->ConstrucaoCivil;

    TElementoXml rps(*this, CreateElement("RPS", FpAOwner->ConfigMsgDados.LoteRps.xmlns));
    Document.SetRoot(rps);
    rps.Texto("Assinatura", 2000, 1, NFSe->Assinatura);
    rps.Grupo(GerarChaveRPS());
    rps.Texto("TipoRPS", 5, 1, EnumeradoParaTexto<TTipoRPS>(NFSe->IdentificacaoRps.Tipo, CodigosTipoRPS));
    rps.Campo(tcDat, "DataEmissao", 1, 10, 1, NFSe->DataEmissao);
    rps.Texto("StatusRPS", 1, 1, NFSe->StatusRps == srNormal ? "N" : "C");
    rps.Texto("TributacaoRPS", 1, 1, FpAOwner->TipoTributacaoRPSToStr(NFSe->TipoTributacaoRPS));
    if (!layout2)
        rps.Valor("ValorServicos", 1, valores.ValorServicos);
    rps.Valor("ValorDeducoes", 1, valores.ValorDeducoes);
    rps.Valor("ValorPIS", federais, valores.ValorPis);
    rps.Valor("ValorCOFINS", federais, valores.ValorCofins);
    rps.Valor("ValorINSS", federais, valores.ValorInss);
    rps.Valor("ValorIR", federais, valores.ValorIr);
    rps.Valor("ValorCSLL", federais, valores.ValorCsll);
    rps.Texto("CodigoServico", 5, 1, SoNumeros(servico.ItemListaServico));
    rps.Texto("AliquotaServicos", 6, 1,
              valores.Aliquota > 0 ? DecimalParaTexto(NormatizarAliquota(valores.Aliquota, true), "0.00##") : "0");
    rps.Texto("ISSRetido", 5, 1, Logico(saopaulo::Retido(valores.IssRetido)));

    rps.Grupo(GerarCPFCNPJTomador());
    // The city goes by it before the CPF/CNPJ: that of another city would be another company.
    if (tomador.Endereco.CodigoMunicipio == SaoPaulo)
        rps.Texto("InscricaoMunicipalTomador", 8, 0,
                  saopaulo::Inscricao(tomador.IdentificacaoTomador.InscricaoMunicipal, layout2));
    rps.Texto("InscricaoEstadualTomador", 19, 0, SoNumeros(tomador.IdentificacaoTomador.InscricaoEstadual));
    rps.Texto("RazaoSocialTomador", 75, 0, tomador.RazaoSocial);
    rps.Grupo(GerarEnderecoTomador());
    rps.Texto("EmailTomador", 75, 0, tomador.Contato.Email);
    if (!SoLetrasENumeros(intermediario.Identificacao.CpfCnpj).empty()) {
        rps.Grupo(GerarCPFCNPJIntermediario());
        rps.Texto("InscricaoMunicipalIntermediario", 8, 0,
                  saopaulo::Inscricao(intermediario.Identificacao.InscricaoMunicipal, layout2));
        rps.Texto("ISSRetidoIntermediario", 5, 0, Logico(saopaulo::Retido(intermediario.IssRetido)));
        rps.Texto("EmailIntermediario", 75, 0, intermediario.Contato.Email);
    }

    rps.Texto("Discriminacao", 2000, 1, TrocarQuebras(servico.Discriminacao));
    rps.Valor("ValorCargaTributaria", 0, servico.ValorCargaTributaria);
    rps.Campo(tcDe4, "PercentualCargaTributaria", 1, 5, 0, servico.PercentualCargaTributaria);
    rps.Texto("FonteCargaTributaria", 10, 0, servico.FonteCargaTributaria);
    rps.Texto("CodigoCEI", 12, 0, obra.nCei);
    rps.Texto("MatriculaObra", 12, 0, obra.nMatri);
    const TTipoTributacaoRPS tributacao = NFSe->TipoTributacaoRPS;
    if (tributacao != ttTribnoMun && tributacao != ttTribnoMunIsento && tributacao != ttTribnoMunImune &&
        tributacao != ttTribnoMunSuspensa)
        rps.Texto("MunicipioPrestacao", 7, 0, servico.CodigoMunicipio);
    rps.Texto("NumeroEncapsulamento", 12, 0, obra.nNumeroEncapsulamento);
    rps.Valor("ValorTotalRecebido", 0, servico.ValorTotalRecebido);
    rps.Texto("RetencaoPisCofins", 1, 0, tpRetPisCofinsToStr(valores.tribFed.tpRetPisCofins));
    if (layout2)
        rps.Valor("ValorFinalCobrado", 1, saopaulo::ValorCobrado(valores));
    rps.Valor("ValorMulta", 0, valores.ValorMulta);
    rps.Valor("ValorJuros", 0, valores.ValorJuros);
    if (layout2) {
        rps.Valor("ValorIPI", 1, valores.ValorIPI);
        rps.Texto("ExigibilidadeSuspensa", 1, 1,
                  servico.ExigibilidadeISS == exiSuspensaProcessoAdministrativo ? "1" : "0");
    }
    rps.Texto("NCM", 15, 0, servico.CodigoNCM);
    if (layout2) {
        rps.Texto("NBS", 15, 1, servico.CodigoNBS);
        if (!servico.CodigoMunicipio.empty())
            rps.Campo(tcStr, "cLocPrestacao", 7, 7, 1, servico.CodigoMunicipio);
        else
            rps.Campo(tcStr, "cPaisPrestacao", 2, 2, 1, CodigoPaisToSiglaISO2(servico.CodigoPais));
    }
    if (TemIBSCBS(NFSe->IBSCBS) || !NFSe->IBSCBS.valores.trib.gIBSCBS.cClassTrib.empty())
        rps.Grupo(GerarXMLIBSCBS(NFSe->IBSCBS));
    return true;
}

TXmlNode TNFSeW_ISSSaoPaulo::GerarChaveRPS()
{
    const std::string &inscricao = NFSe->Prestador.IdentificacaoPrestador.InscricaoMunicipal;
    TElementoXml chave(*this, "ChaveRPS", "#2");
    chave.Grupo(AddNode(tcStr, "#1", "InscricaoPrestador", 1, 11, 1,
                        saopaulo::Inscricao(inscricao, VersaoNFSe == ve200), "Inscrição Municipal"));
    chave.Texto("SerieRPS", 5, 1, NFSe->IdentificacaoRps.Serie, "Serie do RPS");
    chave.Texto("NumeroRPS", 12, 1, NFSe->IdentificacaoRps.Numero, "Numero do RPS");
    return chave;
}

TXmlNode TNFSeW_ISSSaoPaulo::GerarCPFCNPJTomador()
{
    const TIdentificacao &tomador = NFSe->Tomador.IdentificacaoTomador;
    const bool documento = !SoLetrasENumeros(tomador.CpfCnpj).empty();
    if (!documento && (VersaoNFSe != ve200 || tomador.Nif.empty()))
        return {};
    TElementoXml grupo(*this, "CPFCNPJTomador");
    if (documento)
        grupo.Grupo(AddNodeCNPJCPF("#1", "#1", tomador.CpfCnpj));
    else
        grupo.Texto("NIF", 40, 1, tomador.Nif);
    return grupo;
}

TXmlNode TNFSeW_ISSSaoPaulo::GerarCPFCNPJIntermediario()
{
    TElementoXml grupo(*this, "CPFCNPJIntermediario");
    grupo.Grupo(AddNodeCNPJCPF("#1", "#1", NFSe->Intermediario.Identificacao.CpfCnpj));
    return grupo;
}

TXmlNode TNFSeW_ISSSaoPaulo::GerarEnderecoTomador()
{
    const TEndereco &endereco = NFSe->Tomador.Endereco;
    TElementoXml grupo(*this, "EnderecoTomador", "#2");
    grupo.Grupo(AddNode(tcStr, "#1", "TipoLogradouro", 1, 10, 0, endereco.TipoLogradouro));
    grupo.Texto("Logradouro", 50, 0, endereco.Endereco);
    grupo.Texto("NumeroEndereco", 9, 0, endereco.Numero);
    grupo.Texto("ComplementoEndereco", 30, 0, endereco.Complemento);
    grupo.Texto("Bairro", 50, 0, endereco.Bairro);
    grupo.Texto("Cidade", 10, 0, endereco.CodigoMunicipio);
    grupo.Texto("UF", 2, 0, endereco.UF);
    if (!TomadorNoExterior())
        grupo.Texto("CEP", 8, 0, SoNumeros(endereco.CEP));
    return grupo;
}

TXmlNode TNFSeW_ISSSaoPaulo::GerarXMLIBSCBS(const TIBSCBSDPS &IBSCBS)
{
    TXmlNode grupo = TNFSeWClass::GerarXMLIBSCBS(IBSCBS);
    grupo.AppendChild(GerarXMLImovel(IBSCBS.imovel));
    return grupo;
}

TXmlNode TNFSeW_ISSSaoPaulo::GerarXMLImovel(const TDadosimovel &imovel)
{
    const std::string &obra = NFSe->ConstrucaoCivil.CodigoObra;
    if (!imovel.cCIB.empty() || obra.empty())
        return TNFSeWClass::GerarXMLImovel(imovel);
    TElementoXml grupo(*this, "imovelobra");
    grupo.Texto("inscImobFisc", 30, 0, imovel.inscImobFisc);
    grupo.Texto("cObra", 30, 1, obra);
    return grupo;
}

std::vector<TXmlNode> TNFSeW_ISSSaoPaulo::GerarXMLDocumentos(const TdocumentosCollection &documentos)
{
    std::vector<TXmlNode> lista = TNFSeWClass::GerarXMLDocumentos(documentos);
    for (const TXmlNode documento : lista) {
        TXmlNode tipo = Filho(documento, "tpReeRepRes"); // a number here: "1", not "01"
        tipo.SetContent(std::to_string(TextoParaInteiro(tipo.Content())));
    }
    return lista;
}
