#include "nfse/providers/SmarAPD/SmarAPD.h"
#include "dfe/DFeTexto.h"
#include "nfse/model/ElementoXml.h"

bool TNFSeW_SmarAPD::GerarXml()
{
    Opcoes.DecimalChar = ",";
    const TIdentificacaoRps &rps = NFSe->IdentificacaoRps;
    NFSe->InfID.ID = rps.NumeroESerie();

    const TDadosTomador &tomador = NFSe->Tomador;
    const TEndereco &endereco = tomador.Endereco;
    const TDadosTransportadora &transportadora = NFSe->Transportadora;
    const TValores &valores = NFSe->Servico.Valores;
    const bool numerada = TextoParaInteiro(NFSe->Numero) > 0;
    const std::string cpfCnpj = SoLetrasENumeros(tomador.IdentificacaoTomador.CpfCnpj, true);
    const char *pessoa = endereco.CodigoMunicipio == smarapd::CidadeNoExterior ? "O" : cpfCnpj.size() == 11 ? "F" : "J";

    TElementoXml nfd(*this, CreateElement("nfd", FpAOwner->ConfigMsgDados.XmlRps.xmlns, PrefixoPadrao), "#2");
    Document.SetRoot(nfd);
    nfd.Grupo(AddNode(tcStr, "#1", "numeronfd", 1, 12, 1, numerada ? NFSe->Numero : "0"));
    nfd.Texto("codseriedocumento", 12, 1, rps.Serie);
    nfd.Texto("codnaturezaoperacao", 12, 1, NaturezaOperacaoToStr(NFSe->NaturezaOperacao));
    nfd.Texto("codigocidade", 1, 1, "3");
    nfd.Texto("inscricaomunicipalemissor", 11, 1, NFSe->Prestador.IdentificacaoPrestador.InscricaoMunicipal);
    nfd.Campo(tcDatVcto, "dataemissao", 1, 21, 1, NFSe->DataEmissao);
    nfd.Texto("razaotomador", 120, 1, tomador.RazaoSocial);
    nfd.Texto("tppessoa", 1, 1, pessoa);
    nfd.Texto("nomefantasiatomador", 120, 1, tomador.NomeFantasia);
    nfd.Texto("enderecotomador", 50, 1, endereco.Endereco);
    nfd.Texto("numeroendereco", 50, 1, endereco.Numero);
    nfd.Texto("cidadetomador", 50, 1, endereco.xMunicipio);
    nfd.Texto("estadotomador", 50, 1, endereco.UF);
    nfd.Texto("paistomador", 50, 1, endereco.xPais);
    nfd.Texto("fonetomador", 50, 1, tomador.Contato.Telefone);
    nfd.Texto("ceptomador", 8, 1, SoNumeros(endereco.CEP));
    nfd.Texto("bairrotomador", 50, 1, endereco.Bairro);
    nfd.Texto("emailtomador", 50, 1, tomador.Contato.Email);
    nfd.Texto("cpfcnpjtomador", 14, 1, cpfCnpj);
    nfd.Texto("inscricaoestadualtomador", 14, 1, SoNumeros(tomador.IdentificacaoTomador.InscricaoEstadual));
    nfd.Texto("inscricaomunicipaltomador", 14, 0, SoNumeros(tomador.IdentificacaoTomador.InscricaoMunicipal));
    nfd.Texto("observacao", 50, 1, NFSe->OutrasInformacoes);
    nfd.Grupo(GerarTbFatura());
    nfd.Grupo(GerarTbServico());
    nfd.Texto("razaotransportadora", 255, 0, transportadora.xNomeTrans);
    nfd.Texto("cpfcnpjtransportadora", 20, 0, SoLetrasENumeros(transportadora.xCpfCnpjTrans, true));
    nfd.Texto("enderecotransportadora", 255, 0, transportadora.xEndTrans);
    nfd.Texto("tipofrete", 1, 1, "2");
    nfd.Texto("pesoliquido", 1, 1, "0");
    nfd.Texto("pesobruto", 1, 1, "0");
    for (const smarapd::TTributoFederal &tributo : smarapd::TributosFederais)
        nfd.Valor(tributo.NoRps, 1, valores.*tributo.Valor);
    nfd.Texto("descdeducoesconstrucao", 500, 0, valores.JustificativaDeducao);
    nfd.Valor("totaldeducoesconstrucao", 0, valores.ValorDeducoes);
    nfd.Grupo(AddNode(tcBool, "#1", "tributadonomunicipio", 1, 5, 1, NFSe->TipoTributacaoRPS == ttTribnoMun));
    if (!numerada) {
        nfd.Texto("numerort", 2, 1, rps.Numero);
        nfd.Texto("codigoseriert", 2, 1, rps.Serie);
        nfd.Campo(tcDatVcto, "dataemissaort", 1, 21, 1, NFSe->DataEmissaoRps);
    }
    nfd.Texto("fatorgerador", 21, 0, DataParaTexto(NFSe->Competencia, "mmyyyy"));
    return true;
}

TXmlNode TNFSeW_SmarAPD::GerarTbFatura()
{
    const TParcelasCollection &parcelas = NFSe->CondicaoPagamento.Parcelas;
    if (parcelas.Count() == 0)
        return {};
    TElementoXml lista(*this, "tbfatura");
    for (const TParcelasCollectionItem &parcela : parcelas) {
        TElementoXml no(*this, "fatura");
        no.Grupo(AddNode(tcStr, "#55", "numfatura", 1, 12, 1, parcela.Parcela));
        no.Grupo(AddNode(tcDatVcto, "#56", "vencimentofatura", 1, 12, 1, parcela.DataVencimento));
        no.Grupo(AddNode(tcDe2, "#57", "valorfatura", 1, 12, 1, parcela.Valor));
        lista.Grupo(no);
    }
    VerificarOcorrencias("#54", "fatura", parcelas.Count(), 10);
    return lista;
}

TXmlNode TNFSeW_SmarAPD::GerarTbServico()
{
    const TnfseSituacaoTributaria iss = NFSe->Servico.Valores.IssRetido;
    const char *retido = NFSe->NaturezaOperacao == no400            ? "i"
                         : iss == stNormal || iss == stSubstituicao ? "false"
                                                                    : "true";
    TElementoXml lista(*this, "tbservico");
    for (const TItemServicoCollectionItem &item : NFSe->Servico.ItemServico) {
        TElementoXml no(*this, "servico", "#57");
        no.Grupo(AddNode(tcDe2, "#55", "quantidade", 1, 15, 1, item.Quantidade));
        no.Grupo(AddNode(tcStr, "#56", "descricao", 1, 255, 1, item.Descricao));
        no.Texto("codatividade", 20, 1, item.CodServ);
        no.Campo(tcDe4, "valorunitario", 1, 15, 1, item.ValorUnitario);
        no.Valor("aliquota", 1, item.Aliquota);
        no.Texto("impostoretido", 5, 1, retido);
        lista.Grupo(no);
    }
    VerificarOcorrencias("#54", "servico", NFSe->Servico.ItemServico.Count(), 10);
    return lista;
}
