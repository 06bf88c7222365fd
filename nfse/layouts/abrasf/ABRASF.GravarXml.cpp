#include "nfse/layouts/abrasf/ABRASF.GravarXml.h"

#include "dfe/DFeTexto.h"

void TNFSeW_ABRASF::AliquotaComoFracao() { DivAliq100 = !FpAOwner->ConfigGeral.Params.TemParametro("NaoDividir100"); }

void TNFSeW_ABRASF::TributosFederaisMesmoZerados()
{
    NrOcorrValorPis = NrOcorrValorCofins = NrOcorrValorInss = NrOcorrValorIr = NrOcorrValorCsll = 1;
}

TXmlNode TNFSeW_ABRASF::IniciarRps(bool comNameSpace)
{
    TXmlNode raiz = CreateElement("Rps");
    if (const std::string &uri = FpAOwner->ConfigMsgDados.XmlRps.xmlns; comNameSpace && !uri.empty())
        raiz.SetNamespace(uri, PrefixoPadrao);
    Document.SetRoot(raiz);
    if (FormDiscriminacao != fdNenhum)
        ConsolidarItens();
    return raiz;
}

TXmlNode TNFSeW_ABRASF::GerarRpsSubstituido()
{
    const TIdentificacaoRps &rps = NFSe->RpsSubstituido;
    TXmlNode no = CreateElement("RpsSubstituido");
    no.AppendChild(AddNode(tcStr, "#1", "Numero", 1, 15, 1, SoNumeros(rps.Numero), "Numero do RPS Substituido"));
    no.AppendChild(AddNode(tcStr, "#2", "Serie", 1, 5, 1, rps.Serie, "Serie do RPS Substituido"));
    no.AppendChild(AddNode(tcStr, "#3", "Tipo", 1, 1, 1, FpAOwner->TipoRPSToStr(rps.Tipo), "Tipo do RPS Substituido"));
    return no;
}

bool TNFSeW_ABRASF::TomadorVazio() const
{
    const TDadosTomador &t = NFSe->Tomador;
    return t.IdentificacaoTomador.CpfCnpj.empty() && t.RazaoSocial.empty() && t.Endereco.Endereco.empty() &&
           t.Contato.Telefone.empty() && t.Contato.Email.empty();
}

bool TNFSeW_ABRASF::EnderecoDoTomadorVazio() const
{
    const TEndereco &e = NFSe->Tomador.Endereco;
    return (e.Endereco + e.Numero + e.Bairro + e.CodigoMunicipio + e.UF + e.CEP).empty();
}

TXmlNode TNFSeW_ABRASF::GerarIdentificacaoTomador()
{
    const TIdentificacao &id = NFSe->Tomador.IdentificacaoTomador;
    TXmlNode no = CreateElement("IdentificacaoTomador");
    if (!id.CpfCnpj.empty())
        no.AppendChild(GerarCPFCNPJ(id.CpfCnpj));
    no.AppendChild(AddNode(tcStr, "#37", "InscricaoMunicipal", 1, 15, NrOcorrInscMunTomador, id.InscricaoMunicipal,
                           "Inscrição Municipal"));
    no.AppendChild(AddNode(tcStr, "#38", "InscricaoEstadual", 1, 20, NrOcorrInscEstTomador, id.InscricaoEstadual,
                           "Inscrição Estadual"));
    return no;
}

TXmlNode TNFSeW_ABRASF::GerarContatoTomador()
{
    const TContato &c = NFSe->Tomador.Contato;
    if (c.Telefone.empty() && c.Email.empty())
        return {};
    TXmlNode no = CreateElement("Contato");
    no.AppendChild(AddNode(tcStr, "#46", "Telefone", 1, 11, NrOcorrFoneTomador, SoNumeros(c.Telefone), "Telefone"));
    no.AppendChild(AddNode(tcStr, "#47", "Ddd", 1, 3, NrOcorrDDD, c.DDD, "DDD"));
    no.AppendChild(AddNode(tcStr, "#48", "TipoTelefone", 1, 2, NrOcorrTipoTelefone, c.TipoTelefone, "Tipo Telefone"));
    no.AppendChild(AddNode(tcStr, "#47", "Email", 1, 80, NrOcorrEmailTomador, c.Email, "Endereço de E-mail"));
    return no;
}
