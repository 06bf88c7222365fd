#include "nfse/providers/SigCorp/SigCorp.h"

#include "nfse/model/ElementoXml.h"

void TNFSeW_SigCorp203::Configuracao()
{
    TNFSeW_ABRASFv2::Configuracao();
    DiscriminacaoAposCodigos();
    FormatoAliq = tcDe2;
    TributosFederaisMesmoZerados();
    NrOcorrValorIss = NrOcorrDescIncond = NrOcorrDescCond = 1;
}

void TNFSeW_SigCorp204::Configuracao()
{
    TNFSeW_ABRASFv2::Configuracao();
    FormatoAliq = tcDe2;
    NrOcorrInformacoesComplemetares = 0;
    NrOcorrCepTomador = NrOcorrAliquota = 1;
    NrOcorrCodigoPaisTomador = NrOcorrCodigoServicoNacional = -1;
    TagTomador = "TomadorServico";
}

TXmlNode TNFSeW_SigCorp204::GerarInfDeclaracaoPrestacaoServico()
{
    TElementoXml no(*this, TNFSeW_ABRASFv2::GerarInfDeclaracaoPrestacaoServico());
    no.Grupo(GerarXMLIBSCBSNFSe(NFSe->infNFSe.IBSCBS));
    return no;
}

TXmlNode TNFSeW_SigCorp204::GerarServico()
{
    const TValores &v = NFSe->Servico.Valores;
    TXmlNode no = TNFSeW_ABRASFv2::GerarServico();
    TXmlNode anterior = Filho(no, "IssRetido");
    for (const auto &[nome, retido] :
         {std::pair{"PisRetido", v.RetidoPis}, {"CofinsRetido", v.RetidoCofins}, {"CsllRetido", v.RetidoCsll}}) {
        no.InsertAfter(AddNode(tcStr, "#20", nome, 1, 1, 0, FpAOwner->SimNaoToStr(retido)), anterior);
        anterior = Filho(no, nome);
    }
    no.AppendChild(AddNode(tcStr, "#32", "cNBS", 1, 9, 0, NFSe->Servico.CodigoNBS));
    return no;
}

// The works are named by their code, else by their address.
TXmlNode TNFSeW_SigCorp204::GerarConstrucaoCivil()
{
    const TDadosConstrucaoCivil &c = NFSe->ConstrucaoCivil;
    if (c.CodigoObra.empty() && c.Endereco.Endereco.empty())
        return {};
    TElementoXml obra(*this, "Obra");
    if (!c.CodigoObra.empty()) {
        obra.Texto("CodigoObra", 15, 1, c.CodigoObra, "Código da Obra");
        return obra;
    }
    TElementoXml endereco(*this, "EnderecoObra");
    endereco.Texto("Logradouro", 100, 1, c.Endereco.Endereco);
    endereco.Texto("Numero", 10, 0, c.Endereco.Numero);
    endereco.Texto("Bairro", 100, 1, c.Endereco.Bairro);
    endereco.Texto("Cep", 10, 1, c.Endereco.CEP);
    obra.Grupo(endereco);
    return obra;
}
