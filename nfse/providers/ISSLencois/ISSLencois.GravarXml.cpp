#include "nfse/providers/ISSLencois/ISSLencois.h"
#include "dfe/DFeTexto.h"
#include "nfse/layouts/proprios/TributosRetidos.h"
#include "nfse/model/ElementoXml.h"

bool TNFSeW_ISSLencois::GerarXml()
{
    TXmlNode raiz = CreateElement("Nota");
    raiz.SetNamespace(FpAOwner->ConfigMsgDados.XmlRps.xmlns, PrefixoPadrao);
    Document.SetRoot(raiz);
    NFSe->InfID.ID = NFSe->IdentificacaoRps.NumeroESerie();

    const TValores &v = NFSe->Servico.Valores;
    TElementoXml nota(*this, raiz, "#");
    nota.Texto("Versao", 3, 1, VersaoDoLayout);
    nota.Texto("InscricaoMunicipal", 5, 1, NFSe->Prestador.IdentificacaoPrestador.InscricaoMunicipal);
    nota.Grupo(GerarPASNF());
    nota.Grupo(GerarTomador());
    nota.Texto("CidadeExecucao", 7, 0, NFSe->Servico.CodigoMunicipio);
    nota.Texto("Descricao", 1000, 1, TrocarQuebras(NFSe->Servico.Discriminacao));
    nota.Valor("ValorTotal", 1, v.ValorServicos);
    nota.Valor("ValorDeducao", 1, v.ValorDeducoes);
    nota.Campo(tcDe6, "Aliquota", 1, 7, 1, v.Aliquota);
    nota.Valor("ValorPIS", 1, v.ValorPis);
    nota.Valor("ValorCOFINS", 1, v.ValorCofins);
    nota.Valor("RetencaoIRRF", 1, v.ValorIr);
    nota.Valor("RetencaoINSS", 1, v.ValorInss);
    nota.Valor("RetencaoPIS", 1, ValorRetido(v, &TValores::ValorPis));
    nota.Valor("RetencaoCOFINS", 1, ValorRetido(v, &TValores::ValorCofins));
    nota.Valor("RetencaoCSLL", 1, ValorRetido(v, &TValores::ValorCsll));
    nota.Campo(tcInt, "EnviarEmail", 1, 1, 1, 1);
    nota.Campo(tcInt, "TributacaoISS", 1, 1, 1, 0);
    nota.Grupo(GerarRecolhimentoFora());
    return true;
}

TXmlNode TNFSeW_ISSLencois::GerarPASNF()
{
    TElementoXml no(*this, "PASNF");
    no.Texto("Numero", 5, 1, NFSe->Numero.empty() ? NFSe->IdentificacaoRps.Numero : NFSe->Numero);
    no.Campo(tcDat, "Data", 10, 10, 1, NFSe->DataEmissao);
    return no;
}

TXmlNode TNFSeW_ISSLencois::GerarTomador()
{
    const TDadosTomador &t = NFSe->Tomador;
    TElementoXml no(*this, "Tomador");
    if (t.IdentificacaoTomador.CpfCnpj.empty() && t.RazaoSocial.empty() && t.Endereco.Endereco.empty() &&
        t.Contato.Telefone.empty() && t.Contato.Email.empty())
        return no;

    const bool prestadorEmpresa = SoLetrasENumeros(NFSe->Prestador.IdentificacaoPrestador.CpfCnpj).size() > 11;
    if (t.Endereco.UF != "EX")
        no.Campo(tcStr, "CPF_CNPJ", 11, 14, 1, SoLetrasENumeros(t.IdentificacaoTomador.CpfCnpj, true));
    no.Texto("Nome", 50, 0, t.RazaoSocial);
    no.Grupo(GerarEndereco());
    no.Texto("Email", 50, 1, t.Contato.Email);
    no.Texto("Particular", 1, 1, prestadorEmpresa ? "0" : "1");
    return no;
}

TXmlNode TNFSeW_ISSLencois::GerarEndereco()
{
    const TEndereco &e = NFSe->Tomador.Endereco;
    TElementoXml no(*this, "Endereco");
    no.Texto("Logradouro", 55, 1, e.Endereco);
    no.Texto("Numero", 15, 1, e.Numero);
    no.Texto("Complemento", 25, 1, e.Complemento);
    no.Texto("Bairro", 75, 1, e.Bairro);
    no.Campo(tcStr, "Municipio", 7, 7, 1, SoNumeros(e.CodigoMunicipio));
    return no;
}

TXmlNode TNFSeW_ISSLencois::GerarRecolhimentoFora()
{
    if (NFSe->Servico.MunicipioIncidencia <= 0 || NFSe->Servico.MunicipioIncidencia == CodMunEmit)
        return {};
    TElementoXml no(*this, "RecolhimentoFora");
    no.Campo(tcDe6, "Aliquota", 1, 8, 1, NFSe->Servico.Valores.Aliquota);
    no.Campo(tcInt, "Obrigacao", 1, 1, 1, NFSe->Servico.ResponsavelRetencao == rtTomador ? 1 : 0);
    return no;
}
