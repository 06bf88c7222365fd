// Where the service is rendered, what it is, and the groups of particular services.

#include "nfse/layouts/national/PadraoNacional.GravarXml.h"

TXmlNode TNFSeW_PadraoNacional::GerarXMLServico()
{
    TXmlNode no = CreateElement("serv");
    no.AppendChild(GerarXMLLocalPrestacao());
    no.AppendChild(GerarXMLCodigoServico());
    if (NFSe->Servico.comExt.tpMoeda > 0)
        no.AppendChild(GerarXMLComercioExterior());
    if (VersaoNFSe == ve100)
        no.AppendChild(GerarXMLLocacao());
    if (ObraInformada())
        no.AppendChild(GerarXMLObra());
    no.AppendChild(GerarXMLAtividadeEvento());
    no.AppendChild(GerarXMLInformacoesComplementares());
    return no;
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLLocalPrestacao()
{
    const TDadosServico &servico = NFSe->Servico;
    TXmlNode no = CreateElement("locPrest");
    if (!servico.CodigoMunicipio.empty())
        no.AppendChild(AddNode(tcStr, "#1", "cLocPrestacao", 7, 7, 1, servico.CodigoMunicipio));
    else
        no.AppendChild(AddNode(tcStr, "#1", "cPaisPrestacao", 2, 2, 1, CodigoPaisToSiglaISO2(servico.CodigoPais)));
    return no;
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLCodigoServico()
{
    const TDadosServico &servico = NFSe->Servico;
    TXmlNode no = CreateElement("cServ");
    no.AppendChild(AddNode(tcStr, "#1", "cTribNac", 6, 6, 1,
                           servico.CodigoTributacaoNacional.empty() ? servico.ItemListaServico
                                                                    : servico.CodigoTributacaoNacional));
    no.AppendChild(GerarCodigoTributacaoMunicipal());
    no.AppendChild(AddNode(tcStr, "#1", "xDescServ", 1, 2000, 1, TrocarQuebras(servico.Discriminacao)));
    no.AppendChild(AddNode(tcStr, "#1", "cNBS", 9, 9, 0, servico.CodigoNBS));
    no.AppendChild(AddNode(tcStr, "#1", "cIntContrib", 1, 20, 0, servico.CodigoInterContr));
    return no;
}

TXmlNode TNFSeW_PadraoNacional::GerarCodigoTributacaoMunicipal()
{
    return AddNode(tcStr, "#1", "cTribMun", 3, 3, 0, NFSe->Servico.CodigoTributacaoMunicipio);
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLLocacao()
{
    const TLocacao &locacao = NFSe->Servico.Locacao;
    if (locacao.extensao.empty())
        return {};
    TXmlNode no = CreateElement("lsadppu");
    no.AppendChild(AddNode(tcStr, "#1", "categ", 1, 1, 1, categToStr(locacao.categ)));
    no.AppendChild(AddNode(tcStr, "#1", "objeto", 1, 1, 1, objetoToStr(locacao.objeto)));
    no.AppendChild(AddNode(tcStr, "#1", "extensao", 1, 5, 1, locacao.extensao));
    no.AppendChild(AddNode(tcInt, "#1", "nPostes", 1, 6, 1, locacao.nPostes));
    return no;
}

bool TNFSeW_PadraoNacional::ObraInformada() const
{
    const TDadosConstrucaoCivil &obra = NFSe->ConstrucaoCivil;
    return !obra.CodigoObra.empty() || obra.Cib > 0 || !obra.Endereco.CEP.empty();
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLObra()
{
    const TDadosConstrucaoCivil &obra = NFSe->ConstrucaoCivil;
    TXmlNode no = CreateElement("obra");
    no.AppendChild(AddNode(tcStr, "#1", "inscImobFisc", 1, 30, 0, obra.inscImobFisc));
    if (!obra.CodigoObra.empty())
        no.AppendChild(AddNode(tcStr, "#1", "cObra", 1, 30, 1, obra.CodigoObra));
    else if (obra.Cib >= 1)
        no.AppendChild(AddNode(tcInt, "#1", "cCIB", 8, 8, 1, obra.Cib));
    else
        no.AppendChild(GerarXMLEnderecoObra());
    return no;
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLEnderecoObra()
{
    const TEndereco &endereco = NFSe->ConstrucaoCivil.Endereco;
    return GerarEndereco(endereco, FicaNoExterior(endereco) ? GerarXMLEnderecoExteriorObra() : GerarCEP(endereco));
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLEnderecoExteriorObra()
{
    return GerarEnderecoExterior(NFSe->ConstrucaoCivil.Endereco, false);
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLAtividadeEvento()
{
    const TEvento &evento = NFSe->Servico.Evento;
    if (evento.xNome.empty())
        return {};
    TXmlNode no = CreateElement("atvEvento");
    no.AppendChild(AddNode(tcStr, "#1", "xNome", 1, 255, 1, evento.xNome));
    no.AppendChild(AddNode(tcDat, "#1", "dtIni", 10, 10, 1, evento.dtIni));
    no.AppendChild(AddNode(tcDat, "#1", "dtFim", 10, 10, 1, evento.dtFim));
    if (!evento.idAtvEvt.empty())
        no.AppendChild(AddNode(tcStr, "#1", "idAtvEvt", 1, 30, 1, evento.idAtvEvt));
    else
        no.AppendChild(GerarXMLEnderecoEvento());
    return no;
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLEnderecoEvento()
{
    const TEndereco &endereco = NFSe->Servico.Evento.Endereco;
    return GerarEndereco(endereco, FicaNoExterior(endereco) ? GerarXMLEnderecoExteriorEvento() : GerarCEP(endereco));
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLEnderecoExteriorEvento()
{
    return GerarEnderecoExterior(NFSe->Servico.Evento.Endereco, false);
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLInformacoesComplementares()
{
    const TinfoCompl &info = NFSe->Servico.infoCompl;
    TXmlNode no = CreateElement("infoCompl");
    no.AppendChild(AddNode(tcStr, "#1", "idDocTec", 1, 40, 0, info.idDocTec));
    no.AppendChild(AddNode(tcStr, "#1", "docRef", 1, 255, 0, info.docRef));
    no.AppendChild(AddNode(tcStr, "#1", "xPed", 1, 60, 0, info.xPed));
    no.AppendChild(GerarXMLItensPedido());
    no.AppendChild(AddNode(tcStr, "#1", "xInfComp", 1, 2000, 0, info.xInfComp));
    return no.NodeList().Count() > 0 ? no : TXmlNode();
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLItensPedido()
{
    const TgItemPedCollection &itens = NFSe->Servico.infoCompl.gItemPed;
    if (itens.Count() == 0)
        return {};
    TXmlNode no = CreateElement("gItemPed");
    for (const TgItemPedCollectionItem &item : itens)
        no.AppendChild(AddNode(tcStr, "#1", "xItemPed", 1, 60, 1, item.xItemPed));
    VerificarOcorrencias("#1", "xItemPed", itens.Count(), 99);
    return no;
}
