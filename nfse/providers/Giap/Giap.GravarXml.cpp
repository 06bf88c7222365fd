#include "nfse/providers/Giap/Giap.h"
#include "dfe/DFeTexto.h"
#include "nfse/model/ElementoXml.h"

namespace {

std::string ComHifen(const std::string &cep)
{
    return cep.size() == 8 && SoNumeros(cep) == cep ? cep.substr(0, 5) + "-" + cep.substr(5) : cep;
}

} // namespace

void TNFSeW_Giap::Configuracao()
{
    TNFSeWClass::Configuracao();
    FormatoAliq = FpAOwner->ConfigGeral.Params.TemParametro("Aliquota4Casas") ? tcDe4 : tcDe2;
}

bool TNFSeW_Giap::GerarXml()
{
    NFSe->InfID.ID = NFSe->IdentificacaoRps.NumeroESerie();

    TElementoXml nota(*this, "notaFiscal");
    Document.SetRoot(nota);
    nota.Grupo(GerarDadosPrestador());
    nota.Grupo(GerarDadosServico());
    nota.Grupo(GerarDadosTomador());
    nota.Grupo(GerarDetalheServico());
    return true;
}

TXmlNode TNFSeW_Giap::GerarDadosPrestador()
{
    const TDataHora emissao = NFSe->DataEmissaoRps.Vazia() ? NFSe->DataEmissao : NFSe->DataEmissaoRps;
    TElementoXml no(*this, "dadosPrestador");
    no.Campo(tcDatVcto, "dataEmissao", 1, 21, 1, emissao);
    no.Texto("im", 11, 1, NFSe->Prestador.IdentificacaoPrestador.InscricaoMunicipal);
    no.Campo(tcInt, "numeroRps", 1, 11, 1, NFSe->IdentificacaoRps.Numero);
    no.Texto("loteRps", 11, 0, NFSe->NumeroLote);
    no.Texto("numeroNota", 11, 0, NFSe->Numero);
    no.Texto("codigoVerificacao", 11, 0, NFSe->CodigoVerificacao);
    no.Texto("link", 11, 0, NFSe->Link);
    return no;
}

TXmlNode TNFSeW_Giap::GerarDadosServico()
{
    const TEndereco &endereco = NFSe->Servico.Endereco;
    TElementoXml no(*this, "dadosServico");
    no.Texto("bairro", 25, 1, endereco.Bairro);
    no.Texto("cep", 9, 1, ComHifen(endereco.CEP));
    no.Texto("cidade", 30, 1, endereco.xMunicipio);
    no.Texto("complemento", 30, 0, endereco.Complemento);
    no.Texto("logradouro", 50, 1, endereco.Endereco);
    no.Texto("numero", 10, 1, endereco.Numero);
    no.Texto("pais", 9, 1, endereco.xPais);
    no.Texto("uf", 2, 1, endereco.UF);
    return no;
}

TXmlNode TNFSeW_Giap::GerarDadosTomador()
{
    const TDadosTomador &tomador = NFSe->Tomador;
    const TEndereco &endereco = tomador.Endereco;
    const std::string documento = SoLetrasENumeros(tomador.IdentificacaoTomador.CpfCnpj, true);
    TElementoXml no(*this, "dadosTomador");
    no.Texto("bairro", 25, 1, endereco.Bairro);
    no.Texto("cep", 9, 1, ComHifen(endereco.CEP));
    no.Texto("cidade", 50, 1, endereco.xMunicipio);
    no.Texto("complemento", 30, 0, endereco.Complemento);
    no.Texto("documento", 14, 1, documento);
    no.Texto("email", 14, 1, tomador.Contato.Email);
    no.Texto("ie", 14, 0, SoNumeros(tomador.IdentificacaoTomador.InscricaoEstadual));
    no.Texto("logradouro", 50, 1, endereco.Endereco);
    no.Texto("nomeTomador", 120, 1, tomador.RazaoSocial);
    no.Texto("numero", 10, 1, endereco.Numero);
    no.Texto("pais", 9, 1, endereco.xPais);
    no.Texto("tipoDoc", 1, 1, documento.size() == 11 ? "F" : "J");
    no.Texto("uf", 2, 1, endereco.UF);
    return no;
}

TXmlNode TNFSeW_Giap::GerarDetalheServico()
{
    const TValores &valores = NFSe->Servico.Valores;
    TElementoXml no(*this, "detalheServico");
    for (const auto &[nome, campo] : giap::Valores)
        no.Valor(nome, 1, valores.*campo);
    no.Texto("issRetido", 1, 1, FpAOwner->SituacaoTributariaToStr(valores.IssRetido));
    no.Grupo(GerarItem());
    no.Grupo(AddNode(tcStr, "#1", "obs", 1, 4000, 1, TrocarQuebras(NFSe->OutrasInformacoes), {}, false));
    no.Valor("pisPasep", 1, valores.ValorPis);
    return no;
}

TXmlNode TNFSeW_Giap::GerarItem()
{
    const TDadosServico &servico = NFSe->Servico;
    TElementoXml no(*this, "item");
    no.Campo(FormatoAliq, "aliquota", 1, 15, 1, servico.Valores.Aliquota);
    no.Campo(tcInt, "cnae", 1, 8, 0, SoNumeros(servico.CodigoCnae));
    no.Campo(tcInt, "codigo", 1, 4, 1, SoNumeros(servico.ItemListaServico));
    no.Campo(tcInt, "nbs", 1, 9, 0, SoNumeros(servico.CodigoNBS));
    no.Grupo(AddNode(tcStr, "#1", "descricao", 1, 4000, 1, TrocarQuebras(servico.Discriminacao), {}, false));
    no.Valor("valor", 1, servico.Valores.ValorServicos);
    return no;
}

// ---------------------------------------------------------------- layout 1.01

void TNFSeW_Giap101::Configuracao()
{
    TNFSeW_ABRASFv1::Configuracao();
    TributosFederaisMesmoZerados();
    NrOcorrValorIss = 1;
    DivAliq100 = !FpAOwner->ConfigGeral.Params.TemParametro("NaoDividir100");
    PrefixoPadrao = "ns4";
    GerarTagTomadorMesmoVazia = AliquotaNoSimplesNacional = true;
}

bool TNFSeW_Giap101::GerarXml()
{
    if (NFSe->tpXML != txmlNFSe)
        return TNFSeW_ABRASFv1::GerarXml();

    TXmlNode raiz = CreateElement("CompNfse"), nfse = CreateElement("Nfse");
    raiz.SetNamespace(FpAOwner->ConfigMsgDados.XmlRps.xmlns, PrefixoPadrao);
    Document.SetRoot(raiz);
    raiz.AppendChild(nfse);
    nfse.AppendChild(GerarInfNfse());
    return true;
}

TXmlNode TNFSeW_Giap101::GerarInfNfse()
{
    TElementoXml no(*this, "InfNfse");
    no.Texto("Numero", 15, 1, NFSe->Numero);
    no.Texto("CodigoVerificacao", 15, 1, NFSe->CodigoVerificacao);
    no.Campo(FormatoEmissao, "DataEmissao", 19, 19, 1, NFSe->DataEmissao);
    no.Grupo(GerarIdentificacaoRps());
    no.Campo(FormatoEmissao, "DataEmissaoRps", 19, 19, 1, NFSe->DataEmissao);
    no.Texto("NaturezaOperacao", 3, NrOcorrNaturezaOperacao, NaturezaOperacaoToStr(NFSe->NaturezaOperacao));
    no.Texto("OptanteSimplesNacional", 1, NrOcorrOptanteSN, FpAOwner->SimNaoToStr(NFSe->OptanteSimplesNacional));
    no.Texto("IncentivadorCultural", 1, NrOcorrIncentCult, FpAOwner->SimNaoToStr(NFSe->IncentivadorCultural));
    no.Campo(FormatoEmissao, "Competencia", 19, 19, 1, NFSe->Competencia);
    no.Grupo(GerarServico());
    no.Grupo(GerarPrestadorServico());
    no.Grupo(GerarTomador());
    no.Grupo(GerarOrgaoGerador());
    no.Grupo(GerarConstrucaoCivil());
    return no;
}

TXmlNode TNFSeW_Giap101::GerarPrestadorServico()
{
    const TDadosPrestador &prestador = NFSe->Prestador;
    TElementoXml identificacao(*this, "IdentificacaoPrestador");
    if (!prestador.IdentificacaoPrestador.CpfCnpj.empty())
        identificacao.Grupo(GerarCPFCNPJ(prestador.IdentificacaoPrestador.CpfCnpj));
    identificacao.Texto("InscricaoMunicipal", 15, NrOcorrInscMunTomador,
                        prestador.IdentificacaoPrestador.InscricaoMunicipal);

    TElementoXml endereco(*this, "Endereco");
    endereco.Texto("Endereco", 125, 0, prestador.Endereco.Endereco);
    endereco.Texto("Numero", 10, 0, prestador.Endereco.Numero);
    endereco.Texto("Complemento", 60, NrOcorrComplTomador, prestador.Endereco.Complemento);
    endereco.Texto("Bairro", 60, 0, prestador.Endereco.Bairro);
    endereco.Campo(tcStr, "CodigoMunicipio", 7, 7, 0, SoNumeros(prestador.Endereco.CodigoMunicipio));
    endereco.Campo(tcStr, "Uf", 2, 2, 0, prestador.Endereco.UF);
    endereco.Campo(tcStr, "Cep", 8, 8, 0, SoNumeros(prestador.Endereco.CEP));

    TElementoXml no(*this, "PrestadorServico");
    no.Grupo(identificacao);
    no.Texto("RazaoSocial", 60, 1, prestador.RazaoSocial);
    no.Texto("NomeFantasia", 60, 1, prestador.NomeFantasia);
    no.Grupo(endereco);
    if (!prestador.Contato.Telefone.empty() || !prestador.Contato.Email.empty()) {
        TElementoXml contato(*this, "Contato");
        contato.Texto("Telefone", 11, NrOcorrFoneTomador, SoNumeros(prestador.Contato.Telefone));
        contato.Texto("Email", 80, NrOcorrEmailTomador, prestador.Contato.Email);
        no.Grupo(contato);
    }
    return no;
}

TXmlNode TNFSeW_Giap101::GerarOrgaoGerador()
{
    const TIdentificacaoOrgaoGerador &orgao = NFSe->OrgaoGerador;
    if (orgao.CodigoMunicipio.empty() && orgao.Uf.empty())
        return {};
    TElementoXml no(*this, "OrgaoGerador");
    no.Campo(tcStr, "CodigoMunicipio", 7, 7, 1, orgao.CodigoMunicipio);
    no.Campo(tcStr, "Uf", 2, 2, 1, orgao.Uf);
    return no;
}
