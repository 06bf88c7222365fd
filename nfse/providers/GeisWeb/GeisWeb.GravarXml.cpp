#include "nfse/providers/GeisWeb/GeisWeb.h"
#include "dfe/DFeTexto.h"
#include "nfse/model/ElementoXml.h"

void TNFSeW_GeisWeb::Configuracao()
{
    TNFSeWClass::Configuracao();
    GerargReeRepRes = false;
}

bool TNFSeW_GeisWeb::GerarXml()
{
    TXmlNode raiz = CreateElement("Rps");
    raiz.SetNamespace(FpAOwner->ConfigMsgDados.LoteRps.xmlns);
    Document.SetRoot(raiz);

    TElementoXml rps(*this, raiz);
    rps.Grupo(GerarIdentificacaoRps());
    rps.Campo(tcDatVcto, "DataEmissao", 1, 10, 1, NFSe->DataEmissao);
    rps.Grupo(GerarServico());
    rps.Grupo(GerarPrestadorServico());
    rps.Grupo(GerarTomadorServico());
    rps.Grupo(GerarOrgaoGerador());
    rps.Grupo(GerarOutrosImpostos());
    if (VersaoNFSe == ve101) {
        rps.Texto("NCM", 10, 1, NFSe->Servico.CodigoNCM);
        rps.Texto("NBS", 10, 1, NFSe->Servico.CodigoNBS);
        rps.Campo(tcStr, "CodigoNacional", 6, 6, 1, NFSe->Servico.CodigoServicoNacional);
        if (NFSe->IBSCBS.valores.trib.gIBSCBS.CST != cstNenhum)
            rps.Grupo(GerarXMLIBSCBS(NFSe->IBSCBS));
    }
    return true;
}

TXmlNode TNFSeW_GeisWeb::GerarIdentificacaoRps()
{
    TElementoXml no(*this, "IdentificacaoRps");
    no.Campo(tcInt, "NumeroRps", 1, 8, 1, NFSe->IdentificacaoRps.Numero);
    return no;
}

TXmlNode TNFSeW_GeisWeb::GerarServico()
{
    const TDadosServico &servico = NFSe->Servico;
    TElementoXml valores(*this, "Valores");
    valores.Campo(tcDe2, "ValorServicos", 1, 13, 1, servico.Valores.ValorServicos);
    valores.Campo(tcDe2, "BaseCalculo", 1, 13, 1, servico.Valores.BaseCalculo);
    valores.Campo(tcDe2, "Aliquota", 1, 13, 1, servico.Valores.Aliquota);

    TElementoXml no(*this, "Servico");
    no.Grupo(valores);
    no.Texto("CodigoServico", 4, 1, SoNumeros(servico.ItemListaServico));
    no.Texto("TipoLancamento", 1, 1, TipoLancamentoToStr(servico.TipoLancamento));
    no.Texto("Discriminacao", 1500, 1, TrocarQuebras(servico.Discriminacao));
    no.Texto("MunicipioPrestacaoServico", 100, 1, servico.MunicipioPrestacaoServico);
    return no;
}

TXmlNode TNFSeW_GeisWeb::GerarPrestadorServico()
{
    TElementoXml identificacao(*this, "IdentificacaoPrestador");
    identificacao.Texto("CnpjCpf", 14, 1, NFSe->Prestador.IdentificacaoPrestador.CpfCnpj);
    identificacao.Texto("InscricaoMunicipal", 16, 1, NFSe->Prestador.IdentificacaoPrestador.InscricaoMunicipal);
    identificacao.Texto("Regime", 1, 1, FpAOwner->RegimeEspecialTributacaoToStr(NFSe->RegimeEspecialTributacao));

    TElementoXml no(*this, "PrestadorServico");
    no.Grupo(identificacao);
    return no;
}

TXmlNode TNFSeW_GeisWeb::GerarTomadorServico()
{
    const TIdentificacao &id = NFSe->Tomador.IdentificacaoTomador;
    TElementoXml identificacao(*this, "IdentificacaoTomador");
    identificacao.Texto("CnpjCpf", 14, 1, id.CpfCnpj);
    if (VersaoNFSe == ve101) {
        identificacao.Texto("NIF", 40, 0, id.Nif);
        if (id.cNaoNIF != tnnNaoInformado)
            identificacao.Texto("NaoNIF", 1, 0, NaoNIFToStr(id.cNaoNIF));
    }

    TElementoXml no(*this, "TomadorServico");
    no.Grupo(identificacao);
    no.Texto("RazaoSocial", 100, 1, NFSe->Tomador.RazaoSocial);
    no.Grupo(GerarEnderecoTomador());
    return no;
}

TXmlNode TNFSeW_GeisWeb::GerarEnderecoTomador()
{
    const TEndereco &endereco = NFSe->Tomador.Endereco;
    TElementoXml no(*this, "Endereco");
    no.Texto("Rua", 60, 1, endereco.Endereco);
    no.Texto("Numero", 10, 1, endereco.Numero);
    no.Texto("Bairro", 50, 1, endereco.Bairro);
    no.Texto("Cidade", 40, 1, endereco.CodigoMunicipio);
    no.Texto("Estado", 2, 1, endereco.UF);
    no.Texto("Cep", 11, 1, endereco.CEP);
    if (VersaoNFSe == ve101) {
        no.Texto("Pais", 11, 0, endereco.xPais);
        no.Texto("ProvReg", 11, 0, ".");
    }
    no.Texto("Telefone", 11, 0, NFSe->Tomador.Contato.Telefone);
    no.Texto("Email", 100, 0, NFSe->Tomador.Contato.Email);
    return no;
}

TXmlNode TNFSeW_GeisWeb::GerarOrgaoGerador()
{
    TElementoXml no(*this, "OrgaoGerador");
    no.Texto("CodigoMunicipio", 10, 1, NFSe->Prestador.Endereco.CodigoMunicipio);
    no.Texto("Uf", 2, 1, NFSe->Prestador.Endereco.UF);
    return no;
}

TXmlNode TNFSeW_GeisWeb::GerarOutrosImpostos()
{
    TElementoXml no(*this, "OutrosImpostos");
    for (const auto &[nome, campo] : geisweb::OutrosImpostos)
        no.Campo(tcDe2, nome, 1, 13, 1, NFSe->Servico.Valores.*campo);
    return no;
}

TXmlNode TNFSeW_GeisWeb::GerarXMLIBSCBS(const TIBSCBSDPS &IBSCBS)
{
    TElementoXml no(*this, TagIBSCBS);
    no.Grupo(GerarXMLValores(IBSCBS.valores));
    return no;
}

TXmlNode TNFSeW_GeisWeb::GerarXMLgIBSCBS(const TgIBSCBS &gIBSCBS)
{
    const TtotCIBS &totais = NFSe->infNFSe.IBSCBS.totCIBS;
    TElementoXml no(*this, "gIBSCBS");
    no.Campo(tcStr, "cClassTrib", 6, 6, 1, gIBSCBS.cClassTrib);
    no.Valor("Ibs", 1, totais.gIBS.vIBSTot);
    no.Valor("Cbs", 1, totais.gCBS.vCBS);
    no.Grupo(GerarXMLgTribRegular(gIBSCBS.gTribRegular));
    return no;
}

TXmlNode TNFSeW_GeisWeb::GerarXMLgTribRegular(const TgTribRegular &gTribRegular)
{
    TElementoXml no(*this, "gTribRegular");
    no.Campo(tcStr, "cClassTribReg", 6, 6, 1, gTribRegular.cClassTribReg);
    return no;
}
