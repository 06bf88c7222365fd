#include "nfse/layouts/national/PadraoNacional.GravarXml.h"

#include "dfe/DFeTexto.h"
#include "nfse/model/ServicoNacional.h"

namespace {

constexpr std::string_view CidadeNoExterior = "9999999";
// What readers put in the place of an absent taker.
constexpr std::string_view TomadorAusente = "Tomador Não Identificado";

bool Preenchido(std::string_view texto) { return !SemEspacosAoRedor(texto).empty(); }

} // namespace

bool TNFSeW_PadraoNacional::GerarXml()
{
    Configuracao();
    FpVersao = VersaoNFSeToStr(VersaoNFSe);
    ArmazenarIdDPS(std::to_string(CodMunEmit));
    Document.SetRoot(GerarRaiz());
    return true;
}

TXmlNode TNFSeW_PadraoNacional::GerarRaiz()
{
    if (FormDiscriminacao != fdNenhum)
        ConsolidarItens();
    return GerarElementoDPS();
}

TXmlNode TNFSeW_PadraoNacional::CriarRaiz(std::string_view nome)
{
    TXmlNode no = CreateElement(nome);
    no.SetAttribute("versao", FpVersao);
    if (const std::string &xmlns = FpAOwner->ConfigMsgDados.LoteRps.xmlns; !xmlns.empty())
        no.SetNamespace(xmlns, PrefixoPadrao);
    return no;
}

TXmlNode TNFSeW_PadraoNacional::GerarElementoDPS()
{
    TXmlNode no = CriarRaiz("DPS");
    no.AppendChild(GerarXMLInfDPS());
    return no;
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLDPS()
{
    ArmazenarIdDPS(MunicipioDoEmitente());
    if (IDDPSVazio)
        NFSe->InfID.ID.clear();
    return GerarElementoDPS();
}

void TNFSeW_PadraoNacional::ArmazenarIdDPS(std::string_view municipio)
{
    NFSe->InfID.ID = "DPS" + GerarIdDPS(municipio, DocumentoDoEmitente(), NFSe->IdentificacaoRps.Serie,
                                        NFSe->IdentificacaoRps.Numero);
}

std::string TNFSeW_PadraoNacional::GerarIdDPS(std::string_view municipio, std::string_view cpfCnpj,
                                              std::string_view serie, std::string_view numero) const
{
    // A number, as in the element of that name: the two must agree.
    return ZerosAEsquerda(municipio, 7) + TipoEDocumento(cpfCnpj) + ZerosAEsquerda(TextoParaInteiro(serie), 5) +
           ZerosAEsquerda(numero, 15);
}

std::string TNFSeW_PadraoNacional::TipoEDocumento(std::string_view cpfCnpj)
{
    // A CNPJ may hold letters; anything else around the numerals is punctuation.
    std::string documento = SoLetrasENumeros(cpfCnpj, true);
    if (documento.size() != 14)
        documento = SoNumeros(documento);
    return (documento.size() == 11 ? "1" : "2") + ZerosAEsquerda(documento, 14);
}

std::string TNFSeW_PadraoNacional::DocumentoDoEmitente() const
{
    return Aparar(CNPJEmitente.empty() ? NFSe->Prestador.IdentificacaoPrestador.CpfCnpj : CNPJEmitente);
}

std::string TNFSeW_PadraoNacional::MunicipioDoEmitente() const
{
    return std::to_string(CodMunEmit != 0 ? CodMunEmit : ObterCodigoMunicipioEmissao());
}

TDataHora TNFSeW_PadraoNacional::DataHoraEmissao() const
{
    return NFSe->DataEmissaoRps.Vazia() ? NFSe->DataEmissao : NFSe->DataEmissaoRps;
}

int TNFSeW_PadraoNacional::ObterCodigoMunicipioEmissao() const
{
    if (const auto codigo = TextoParaInteiro(NFSe->cLocEmi); codigo != 0)
        return static_cast<int>(codigo);
    const TEndereco &endereco = NFSe->tpEmit == teTomador         ? NFSe->Tomador.Endereco
                                : NFSe->tpEmit == teIntermediario ? NFSe->Intermediario.Endereco
                                                                  : NFSe->Prestador.Endereco;
    return static_cast<int>(TextoParaInteiro(endereco.CodigoMunicipio));
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLInfDPS()
{
    const std::string &uf = NFSe->Prestador.Endereco.UF;
    // Where the emission moves to the state's time, the competence must not stay a day ahead of it.
    TDataHora competencia = NFSe->Competencia;
    if (competencia != competencia.SomenteData())
        competencia = DataHoraNaUF(competencia, uf);

    TXmlNode no = CreateElement("infDPS");
    if (const std::string &atributo = FpAOwner->ConfigGeral.Identificador; !atributo.empty())
        no.SetAttribute(atributo, NFSe->InfID.ID);
    no.AppendChild(AddNode(tcStr, "#1", "tpAmb", 1, 1, 1, Ambiente == taProducao ? "1" : "2"));
    no.AppendChild(AddNode(tcStr, "#1", "dhEmi", 25, 25, 1,
                           DataHoraComFuso(PresenteParaOServico(DataHoraEmissao(), uf), uf), "Data de emissão"));
    no.AppendChild(GerarVersaoDoAplicativo());
    no.AppendChild(AddNode(tcInt, "#1", "serie", TamMinimo, 5, 1, NFSe->IdentificacaoRps.Serie));
    no.AppendChild(AddNode(tcStr, "#1", "nDPS", 1, 15, 1, NFSe->IdentificacaoRps.Numero));
    no.AppendChild(AddNode(tcDat, "#1", "dCompet", 10, 10, 1, competencia));
    no.AppendChild(AddNode(tcStr, "#1", "tpEmit", 1, 1, 1, tpEmitToStr(NFSe->tpEmit)));
    no.AppendChild(AddNode(tcStr, "#1", "cMotivoEmisTI", 1, 1, 0, cMotivoEmisTIToStr(NFSe->cMotivoEmisTI)));
    no.AppendChild(AddNode(tcInt, "#1", "cLocEmi", 7, 7, 1, ObterCodigoMunicipioEmissao()));
    no.AppendChild(GerarXMLSubstituicao());
    no.AppendChild(GerarXMLPrestador());
    no.AppendChild(GerarXMLTomador());
    no.AppendChild(GerarXMLIntermediario());
    no.AppendChild(GerarXMLServico());
    no.AppendChild(GerarXMLValoresDPS());
    if (TemIBSCBS(NFSe->IBSCBS))
        no.AppendChild(GerarXMLIBSCBS(NFSe->IBSCBS));
    return no;
}

TXmlNode TNFSeW_PadraoNacional::GerarVersaoDoAplicativo()
{
    return AddNode(tcStr, "#1", "verAplic", 1, 20, 1, NFSe->verAplic.empty() ? VersaoDoAplicativo : NFSe->verAplic);
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLSubstituicao()
{
    const TSubstituicao &subst = NFSe->subst;
    if (!Preenchido(subst.chSubstda))
        return {};
    TXmlNode no = CreateElement("subst");
    no.AppendChild(AddNode(tcStr, "#1", "chSubstda", 1, 50, 1, subst.chSubstda));
    no.AppendChild(AddNode(tcStr, "#1", "cMotivo", 2, 2, 1, cMotivoToStr(subst.cMotivo)));
    no.AppendChild(AddNode(tcStr, "#1", "xMotivo", 15, 255, 0, subst.xMotivo));
    return no;
}

// --- Pieces that groups share

bool TNFSeW_PadraoNacional::TemMunicipio(const TEndereco &endereco)
{
    return Preenchido(endereco.CodigoMunicipio) && endereco.CodigoMunicipio != CidadeNoExterior;
}

bool TNFSeW_PadraoNacional::FicaNoExterior(const TEndereco &endereco)
{
    return endereco.CodigoMunicipio == CidadeNoExterior ||
           (endereco.CodigoPais != 0 && endereco.CodigoPais != CodigoDoBrasil);
}

bool TNFSeW_PadraoNacional::TemEndereco(const TEndereco &endereco)
{
    return (Preenchido(endereco.CodigoMunicipio) || endereco.CodigoPais != 0) &&
           (Preenchido(endereco.CEP) || Preenchido(endereco.Endereco) || Preenchido(endereco.Bairro));
}

void TNFSeW_PadraoNacional::GerarIdentificacao(TXmlNode pai, const TIdentificacao &identificacao)
{
    if (Preenchido(identificacao.CpfCnpj))
        pai.AppendChild(AddNodeCNPJCPF("#1", "#1", identificacao.CpfCnpj));
    else if (Preenchido(identificacao.Nif))
        pai.AppendChild(AddNode(tcStr, "#1", "NIF", 1, 40, 1, identificacao.Nif));
    else
        pai.AppendChild(AddNode(tcStr, "#1", "cNaoNIF", 1, 1, 1, NaoNIFToStr(identificacao.cNaoNIF)));
    pai.AppendChild(AddNode(tcStr, "#1", "CAEPF", 1, 14, 0, identificacao.CAEPF));
    pai.AppendChild(AddNode(tcStr, "#1", "IM", 1, 15, 0, identificacao.InscricaoMunicipal));
}

TXmlNode TNFSeW_PadraoNacional::GerarEndereco(const TEndereco &endereco, TXmlNode lugar)
{
    TXmlNode no = CreateElement("end");
    no.AppendChild(lugar);
    GerarLogradouro(no, endereco);
    return no;
}

void TNFSeW_PadraoNacional::GerarLogradouro(TXmlNode pai, const TEndereco &endereco)
{
    pai.AppendChild(AddNode(tcStr, "#1", "xLgr", 1, 255, 1, endereco.Endereco));
    const TXmlNode numero = AddNode(tcStr, "#1", "nro", 1, 60, 0, endereco.Numero);
    pai.AppendChild(numero ? numero : AddNode(tcStr, "#1", "nro", 1, 60, 1, "S/N"));
    pai.AppendChild(AddNode(tcStr, "#1", "xCpl", 1, 156, 0, endereco.Complemento));
    pai.AppendChild(AddNode(tcStr, "#1", "xBairro", 1, 60, 1, endereco.Bairro));
}

TXmlNode TNFSeW_PadraoNacional::GerarEnderecoNacional(const TEndereco &endereco)
{
    TXmlNode no = CreateElement("endNac");
    no.AppendChild(AddNode(tcStr, "#1", "cMun", 7, 7, 1, endereco.CodigoMunicipio));
    no.AppendChild(GerarCEP(endereco));
    return no;
}

TXmlNode TNFSeW_PadraoNacional::GerarCEP(const TEndereco &endereco)
{
    return AddNode(tcStr, "#1", "CEP", 8, 8, 1, SoNumeros(endereco.CEP));
}

TXmlNode TNFSeW_PadraoNacional::GerarEnderecoExterior(const TEndereco &endereco, bool comPais)
{
    TXmlNode no = CreateElement("endExt");
    if (comPais)
        no.AppendChild(AddNode(tcStr, "#1", "cPais", 2, 2, 1, CodigoPaisToSiglaISO2(endereco.CodigoPais)));
    no.AppendChild(AddNode(tcStr, "#1", "cEndPost", 1, 11, 1, endereco.CEP));
    no.AppendChild(AddNode(tcStr, "#1", "xCidade", 1, 60, 1, endereco.xMunicipio));
    no.AppendChild(AddNode(tcStr, "#1", "xEstProvReg", 1, 60, 1, endereco.UF));
    return no;
}

void TNFSeW_PadraoNacional::GerarContato(TXmlNode pai, const TContato &contato)
{
    // The schema refuses any other number; without one the invoice may go out.
    const std::string telefone = SoNumeros(contato.Telefone);
    if (telefone.size() >= 6 && telefone.size() <= 20)
        pai.AppendChild(AddNode(tcStr, "#1", "fone", 6, 20, 0, telefone));
    pai.AppendChild(AddNode(tcStr, "#1", "email", 1, 80, 0, contato.Email));
}

// --- Provider

TXmlNode TNFSeW_PadraoNacional::GerarXMLPrestador()
{
    const TDadosPrestador &prestador = NFSe->Prestador;
    TXmlNode no = CreateElement("prest");
    GerarIdentificacao(no, prestador.IdentificacaoPrestador);
    if (ComNomeDoPrestador())
        no.AppendChild(AddNode(tcStr, "#1", "xNome", 1, 300, 0, prestador.RazaoSocial));
    if (NFSe->tpEmit != tePrestador)
        no.AppendChild(GerarXMLEnderecoPrestador());
    GerarContato(no, prestador.Contato);
    no.AppendChild(GerarXMLRegimeTributacao());
    return no;
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLEnderecoPrestador()
{
    const TEndereco &endereco = NFSe->Prestador.Endereco;
    if (!Preenchido(endereco.Endereco))
        return {};
    return GerarEndereco(endereco, TemMunicipio(endereco) ? GerarXMLEnderecoNacionalPrestador()
                                                          : GerarXMLEnderecoExteriorPrestador());
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLEnderecoNacionalPrestador()
{
    const TEndereco &endereco = NFSe->Prestador.Endereco;
    return Preenchido(endereco.CEP) ? GerarEnderecoNacional(endereco) : TXmlNode();
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLEnderecoExteriorPrestador()
{
    return GerarEnderecoExterior(NFSe->Prestador.Endereco, true);
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLRegimeTributacao()
{
    TXmlNode no = CreateElement("regTrib");
    no.AppendChild(AddNode(tcStr, "#1", "opSimpNac", 1, 1, 1, OptanteSNToStr(NFSe->OptanteSN),
                           "Indicador do Optante pelo Simples Nacional"));
    if (NFSe->OptanteSN == osnOptanteMEEPP)
        no.AppendChild(AddNode(tcStr, "#1", "regApTribSN", 1, 1, 1, RegimeApuracaoSNToStr(NFSe->RegimeApuracaoSN)));
    no.AppendChild(AddNode(tcStr, "#1", "regEspTrib", 1, 1, 1,
                           FpAOwner->RegimeEspecialTributacaoToStr(NFSe->RegimeEspecialTributacao),
                           "Regime Especial de Tributação do ISSQN"));
    return no;
}

// --- Taker

TXmlNode TNFSeW_PadraoNacional::GerarXMLTomador()
{
    const TDadosTomador &tomador = NFSe->Tomador;
    const TIdentificacao &identificacao = tomador.IdentificacaoTomador;
    if (!Preenchido(tomador.RazaoSocial))
        return {};
    if (tomador.RazaoSocial == TomadorAusente && !Preenchido(identificacao.CpfCnpj) && !Preenchido(identificacao.Nif))
        return {};
    TXmlNode no = CreateElement("toma");
    GerarIdentificacao(no, identificacao);
    no.AppendChild(AddNode(tcStr, "#1", "xNome", 1, 300, 1, tomador.RazaoSocial));
    no.AppendChild(GerarXMLEnderecoTomador());
    GerarContato(no, tomador.Contato);
    return no;
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLEnderecoTomador()
{
    const TEndereco &endereco = NFSe->Tomador.Endereco;
    if (!TemEndereco(endereco))
        return {};
    return GerarEndereco(endereco, TemMunicipio(endereco) ? GerarXMLEnderecoNacionalTomador()
                                                          : GerarXMLEnderecoExteriorTomador());
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLEnderecoNacionalTomador()
{
    return GerarEnderecoNacional(NFSe->Tomador.Endereco);
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLEnderecoExteriorTomador()
{
    return GerarEnderecoExterior(NFSe->Tomador.Endereco, true);
}

// --- Intermediary

TXmlNode TNFSeW_PadraoNacional::GerarXMLIntermediario()
{
    const TDadosIntermediario &intermediario = NFSe->Intermediario;
    if (!Preenchido(intermediario.RazaoSocial))
        return {};
    TXmlNode no = CreateElement("interm");
    GerarIdentificacao(no, intermediario.Identificacao);
    no.AppendChild(AddNode(tcStr, "#1", "xNome", 1, 300, 1, intermediario.RazaoSocial));
    no.AppendChild(GerarXMLEnderecoIntermediario());
    GerarContato(no, intermediario.Contato);
    return no;
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLEnderecoIntermediario()
{
    const TEndereco &endereco = NFSe->Intermediario.Endereco;
    if (!TemEndereco(endereco))
        return {};
    return GerarEndereco(endereco, TemMunicipio(endereco) ? GerarXMLEnderecoNacionalIntermediario()
                                                          : GerarXMLEnderecoExteriorIntermediario());
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLEnderecoNacionalIntermediario()
{
    return GerarEnderecoNacional(NFSe->Intermediario.Endereco);
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLEnderecoExteriorIntermediario()
{
    return GerarEnderecoExterior(NFSe->Intermediario.Endereco, true);
}
