#include "nfse/providers/Equiplano/Equiplano.h"
#include "dfe/DFeTexto.h"
#include "nfse/layouts/proprios/TributosRetidos.h"
#include "nfse/model/ElementoXml.h"

bool TNFSeW_Equiplano::GerarXml()
{
    const std::string numero = SoNumeros(NFSe->IdentificacaoRps.Numero);
    NFSe->InfID.ID = numero + NFSe->IdentificacaoRps.Serie;

    const TValores &valores = NFSe->Servico.Valores;
    TElementoXml rps(*this, CreateElement("rps", FpAOwner->ConfigMsgDados.XmlRps.xmlns));
    Document.SetRoot(rps);
    rps.Campo(tcInt, "nrRps", 1, 15, 1, numero, "Numero do RPS");
    rps.Texto("nrEmissorRps", 1, 1, NFSe->IdentificacaoRps.Serie, "Serie do RPS");
    rps.Campo(tcDatHor, "dtEmissaoRps", 19, 19, 1, NFSe->DataEmissao, "Data e Hora de Emissão");
    rps.Texto("stRps", 1, 1, "1");
    rps.Texto("tpTributacao", 1, 1, NaturezaOperacaoToStr(NFSe->NaturezaOperacao));
    rps.Texto("nrCidadeIbgeServico", 7, 0, NFSe->Servico.CodigoMunicipio);
    rps.Texto("isIssRetido", 1, 1, FpAOwner->SituacaoTributariaToStr(valores.IssRetido));
    rps.Grupo(GerarTomador());
    rps.Grupo(GerarListaServicos());
    rps.Valor("vlTotalRps", 1, valores.ValorServicos);
    rps.Valor("vlLiquidoRps", 1, valores.ValorLiquidoNfse);
    rps.Grupo(GerarRetencoes());
    rps.Grupo(GerarIbsCbs());
    if (valores.DescontoIncondicionado > 0)
        rps.Valor("vlDesconto", 1, valores.DescontoIncondicionado);
    rps.Texto("dsImpostos", 500, 0, valores.dsImpostos);
    return true;
}

TXmlNode TNFSeW_Equiplano::GerarTomador()
{
    const TDadosTomador &tomador = NFSe->Tomador;
    const TIdentificacao &identificacao = tomador.IdentificacaoTomador;
    const TEndereco &endereco = tomador.Endereco;
    const bool exterior = TomadorNoExterior();
    std::string numero = SoLetrasENumeros(identificacao.CpfCnpj, true);
    if (tomador.RazaoSocial.empty() || (numero.empty() && !exterior))
        return {};

    const bool estrangeiro = numero.empty() || !Aparar(identificacao.DocEstrangeiro).empty();
    if (numero.empty())
        numero = identificacao.DocEstrangeiro.empty() ? identificacao.Nif : identificacao.DocEstrangeiro;
    TElementoXml documento(*this, "documento");
    documento.Texto("nrDocumento", 20, 1, numero);
    documento.Texto("tpDocumento", 1, 1, estrangeiro ? "3" : numero.size() == 14 ? "2" : "1");
    documento.Campo(tcStr, "dsDocumentoEstrangeiro", 0, 20, 1, identificacao.DocEstrangeiro);

    TElementoXml no(*this, "tomador");
    if (!numero.empty())
        no.Grupo(documento);
    no.Texto("nmTomador", 80, 1, tomador.RazaoSocial);
    no.Texto("dsEmail", 80, 0, tomador.Contato.Email);
    no.Texto("nrInscricaoEstadual", 20, 0, identificacao.InscricaoEstadual);
    no.Texto("nrInscricaoMunicipal", 20, 0, identificacao.InscricaoMunicipal);
    no.Texto("dsEndereco", 40, 1, endereco.Endereco);
    no.Campo(tcStr, "nrEndereco", 0, 10, 1, endereco.Numero);
    no.Campo(tcStr, "dsComplemento", 0, 60, 1, endereco.Complemento);
    no.Campo(tcStr, "nmBairro", 0, 25, 1, endereco.Bairro);
    if (exterior) {
        no.Campo(tcStr, "nmCidadeEstrangeira", 0, 30, 1, endereco.xMunicipio);
    } else {
        no.Campo(tcStr, "nrCidadeIbge", 0, 7, 1, endereco.CodigoMunicipio);
        no.Campo(tcStr, "nmUf", 0, 2, 1, endereco.UF);
    }
    no.Campo(tcStr, "nmPais", 0, 40, 1, endereco.xPais);
    if (!exterior) // eight figures
        no.Campo(tcStr, "nrCep", 0, 15, 1, SoNumeros(endereco.CEP));
    no.Campo(tcStr, "nrTelefone", 0, 20, 1, tomador.Contato.Telefone);
    return no;
}

TXmlNode TNFSeW_Equiplano::GerarListaServicos()
{
    const TDadosServico &servico = NFSe->Servico;
    TElementoXml lista(*this, "listaServicos");
    if (servico.ItemServico.Count() >= 2) {
        for (const TItemServicoCollectionItem &item : servico.ItemServico)
            lista.Grupo(GerarServico(item));
        return lista;
    }
    TItemServicoCollectionItem totais;
    totais.ValorTotal = servico.Valores.ValorServicos;
    totais.Aliquota = servico.Valores.Aliquota;
    totais.ValorDeducoes = servico.Valores.ValorDeducoes;
    totais.BaseCalculo = servico.Valores.BaseCalculo;
    totais.ValorISS = servico.Valores.ValorIss;
    totais.Descricao = TrocarQuebras(servico.Discriminacao);
    lista.Grupo(GerarServico(totais));
    return lista;
}

TXmlNode TNFSeW_Equiplano::GerarServico(const TItemServicoCollectionItem &item)
{
    const TDadosServico &servico = NFSe->Servico;
    TElementoXml no(*this, "servico");
    if (!Aparar(servico.CodigoServicoNacional).empty()) {
        no.Grupo(AddNode(tcStr, "#", "nrServico", 1, 12, 0, servico.CodigoServicoNacional));
        no.Grupo(AddNode(tcStr, "#", "cdNbs", 1, 9, 0, servico.CodigoNBS));
    } else {
        const std::string &codigo = item.CodServ.empty() ? servico.ItemListaServico : item.CodServ;
        const std::string numero = std::to_string(TextoParaInteiro(SoNumeros(codigo)));
        const std::size_t algarismosDoItem = numero.size() >= 4 ? 2 : 1;
        if (numero.size() == 1)
            AdicionarAlerta("#1", "nrServicoSubItem", "Nenhum valor informado");
        no.Campo(tcInt, "nrServicoItem", 1, 2, 1, numero.substr(0, algarismosDoItem));
        no.Campo(tcInt, "nrServicoSubItem", 1, 2, 1, numero.substr(algarismosDoItem, 2));
    }
    no.Valor("vlServico", 1, item.ValorTotal);
    no.Campo(tcDe2, "vlAliquota", 1, 5, 1, item.Aliquota);
    if (item.ValorDeducoes > 0) {
        TElementoXml deducao(*this, "deducao");
        deducao.Valor("vlDeducao", 1, item.ValorDeducoes);
        deducao.Texto("dsJustificativaDeducao", 255, 1, servico.Valores.JustificativaDeducao);
        no.Grupo(deducao);
    }
    no.Valor("vlBaseCalculo", 1, item.BaseCalculo);
    no.Valor("vlIssServico", 1, item.ValorISS);
    no.Texto("dsDiscriminacaoServico", 1024, 1, item.Descricao);
    return no;
}

TXmlNode TNFSeW_Equiplano::GerarRetencoes()
{
    TElementoXml no(*this, "retencoes");
    const TValores &v = NFSe->Servico.Valores;
    for (const auto &[nome, maximo, campo, tributo] : equiplano::Retencoes)
        no.Campo(tcDe2, nome, 1, maximo, 1, !tributo || Retido(v, tributo) ? v.*campo : 0);
    return no;
}

TXmlNode TNFSeW_Equiplano::GerarIbsCbs()
{
    const TIBSCBSDPS &reforma = NFSe->IBSCBS;
    const std::string &cClassTrib = reforma.valores.trib.gIBSCBS.cClassTrib;
    if (Aparar(cClassTrib).empty())
        return {};
    TElementoXml no(*this, "ibsCbs");
    no.Texto("finNFSe", 1, 1, finNFSeToStr(reforma.finNFSe));
    no.Texto("indFinal", 1, 1, indFinalToStr(reforma.indFinal));
    no.Texto("tpOper", 1, NrOcorrtpOper, tpOperGovNFSeToStr(reforma.tpOper));
    no.Texto("tpEnteGov", 1, 0, EnteGovParaTexto(reforma.tpEnteGov));
    no.Texto("indDest", 1, NrOcorrindDest, indDestToStr(reforma.indDest));
    no.Campo(tcStr, "cClassTrib", 6, 6, 1, cClassTrib);
    no.Campo(tcStr, "indOp", 6, 6, 1, reforma.cIndOp);
    return no;
}
