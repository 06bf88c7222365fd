#include "nfse/providers/NFSeBrasil/NFSeBrasil.h"

#include "dfe/DFeTexto.h"

void TNFSeW_NFSeBrasil::Configuracao()
{
    TNFSeW_ABRASFv1::Configuracao();
    FormatoAliq = tcDe2;
    NrOcorrInscEstTomador = 0;
    NrOcorrComplTomador = NrOcorrFoneTomador = NrOcorrEmailTomador = NrOcorrCodigoCnae = 1;
    TributosFederaisMesmoZerados();
    NrOcorrAliquota = NrOcorrValorDeducoes = NrOcorrValorIss = 1;
    NrOcorrOutrasRet = NrOcorrDescIncond = NrOcorrDescCond = 1;
    NrOcorrBaseCalc = NrOcorrValLiq = NrOcorrOptanteSN = NrOcorrIncentCult = NrOcorrValorISSRetido_1 = -1;
}

bool TNFSeW_NFSeBrasil::GerarXml()
{
    FormDiscriminacao = fdNenhum; // the items never become the description
    return TNFSeW_ABRASFv1::GerarXml();
}

void TNFSeW_NFSeBrasil::DefinirIDRps() { NFSe->InfID.ID = NFSe->IdentificacaoRps.Numero; }

TXmlNode TNFSeW_NFSeBrasil::GerarServico()
{
    TXmlNode no = TNFSeW_ABRASFv1::GerarServico();
    const TXmlNode discriminacao = Filho(no, "Discriminacao");
    no.InsertBefore(Filho(no, "CodigoCnae"), discriminacao); // moves behind the city's code
    no.InsertAfter(AddNode(tcStr, "#33", "Observacoes", 1, 2000, 0, TrocarQuebras(NFSe->OutrasInformacoes),
                           "Discriminação do Serviço"),
                   discriminacao);
    return no;
}

TXmlNode TNFSeW_NFSeBrasil::GerarTomador()
{
    TXmlNode no = TNFSeW_ABRASFv1::GerarTomador();
    if (!no)
        return no;
    const TContato &c = NFSe->Tomador.Contato;
    no.AppendChild(AddNode(tcStr, "#46", "Email", 1, 80, NrOcorrEmailTomador, c.Email, "Endereço de E-mail"));
    no.AppendChild(AddNode(tcStr, "#47", "Telefone", 1, 11, NrOcorrFoneTomador, SoNumeros(c.Telefone), "Telefone"));
    return no;
}

TXmlNode TNFSeW_NFSeBrasil::GerarIdentificacaoTomador()
{
    return NFSe->Tomador.Endereco.UF == "EX" ? TXmlNode() : TNFSeW_ABRASFv1::GerarIdentificacaoTomador();
}

std::vector<TXmlNode> TNFSeW_NFSeBrasil::GerarMunicipioUFPaisTomador()
{
    const TEndereco &e = NFSe->Tomador.Endereco;
    return {AddNode(tcStr, "#43", "CodigoMunicipio", 1, 7, 0, e.CodigoMunicipio, "Código IBGE do município"),
            AddNode(tcStr, "#44", "Uf", 1, 2, 0, e.UF, "Sigla da UF")};
}
