#include "nfse/providers/SigCorp/SigCorp.h"

TTipoCampo SigCorp::FormatoDeData(const TNFSeXConfigParams &params, const std::string &documento)
{
    if (params.ParamTemValor("FormatoData", documento + "MMDDAAAA"))
        return tcDatUSA;
    return params.ParamTemValor("FormatoData", documento + "DDMMAAAA") ? tcDatVcto : tcDatHor;
}

TDataHora TNFSeR_SigCorp203::LerDataEmissaoRps(TXmlNode no)
{
    return ObterConteudo(Filho(no, "DataEmissao"), SigCorp::FormatoDeData(FpAOwner->ConfigGeral.Params, "Rps"));
}

void TNFSeR_SigCorp204::LerServico(TXmlNode no)
{
    TNFSeR_ABRASFv2::LerServico(no);
    const TXmlNode servico = FilhoOuProprio(Filho(no, "Servico"), "tcDadosServico");
    if (!servico)
        return;
    TDadosServico &s = NFSe->Servico;
    LerCodigo(s.Valores.RetidoPis, Texto(servico, "PisRetido"), &INFSeXProvider::StrToSimNao);
    LerCodigo(s.Valores.RetidoCofins, Texto(servico, "CofinsRetido"), &INFSeXProvider::StrToSimNao);
    LerCodigo(s.Valores.RetidoCsll, Texto(servico, "CsllRetido"), &INFSeXProvider::StrToSimNao);
}

void TNFSeR_SigCorp204::LerConstrucaoCivil(TXmlNode no)
{
    const TXmlNode obra = Filho(no, "Obra");
    if (!obra)
        return;
    TDadosConstrucaoCivil &c = NFSe->ConstrucaoCivil;
    c.CodigoObra = Texto(obra, "CodigoObra");
    c.Art = Texto(obra, "Art");
    // An RPS has the address inside the group, an issued invoice may have it beside.
    const TXmlNode dentro = Filho(obra, "EnderecoObra");
    const TXmlNode endereco = dentro ? dentro : Filho(no, "EnderecoObra");
    c.Endereco.Endereco = Texto(endereco, "Logradouro");
    c.Endereco.Numero = Texto(endereco, "Numero");
    c.Endereco.Bairro = Texto(endereco, "Bairro");
    c.Endereco.CEP = Texto(endereco, "Cep");
}
