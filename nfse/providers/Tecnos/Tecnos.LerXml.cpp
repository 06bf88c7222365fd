#include "nfse/providers/Tecnos/Tecnos.h"

#include "dfe/DFeIni.h"

bool TNFSeR_Tecnos201::LerXmlNfse(TXmlNode raiz)
{
    TNFSeR_ABRASFv2::LerXmlNfse(raiz);
    // An issued invoice has this code the other way round.
    NFSe->OptanteSimplesNacional = NFSe->OptanteSimplesNacional == snSim ? snNao : snSim;
    return true;
}

bool TNFSeR_Tecnos201::LerXmlRps(TXmlNode raiz)
{
    const TXmlNode declaracao = NoOuFilho(raiz, "tcDeclaracaoPrestacaoServico");
    return TNFSeR_ABRASFv2::LerXmlRps(declaracao ? declaracao : raiz);
}

void TNFSeR_Tecnos201::LerInfDeclaracaoPrestacaoServico(TXmlNode no)
{
    TNFSeR_ABRASFv2::LerInfDeclaracaoPrestacaoServico(no);
    const TXmlNode inf = NoOuFilho(no, "InfDeclaracaoPrestacaoServico");
    const TXmlNode d = inf ? inf : no;
    TIBSCBSDPS &reforma = NFSe->IBSCBS;
    LerCodigo<TtpEnteGov>(reforma.tpEnteGov, Texto(d, "TipoEnteGovernamental"), TextoParaEnteGov);
    LerCodigo(reforma.tpOper, Texto(d, "TipoOperacao"), StrTotpOperGovNFSe);
    LerCodigo(reforma.indDest, Texto(d, "IndicadorDestinatarioServico"), StrToindDest);
    LerDestinatario(Filho(d, "Destinatario"), reforma.dest);
    LerImovel(Filho(d, "Imovel"), reforma.imovel);
}

void TNFSeR_Tecnos201::LerDestinatario(TXmlNode no, TDadosdaPessoa &dest)
{
    const TXmlNode endereco = Filho(no, "endereco");
    dest.CNPJCPF = LerCpfCnpj(no);
    LerCodigo(dest.cNaoNIF, Texto(no, "motivoNaoNif"), StrToNaoNIF);
    dest.xNome = Texto(no, "nome");
    dest.fone = Texto(no, "fone");
    dest.email = Texto(no, "email");
    dest.ender.endNac.cMun = Inteiro(endereco, "codigo_municipio");
    dest.ender.endNac.CEP = Texto(endereco, "cep");
    LerEnderecoExterior(endereco, dest.ender.endExt);
    dest.ender.xLgr = Texto(endereco, "endereco");
    dest.ender.nro = Texto(endereco, "numero");
    dest.ender.xCpl = Texto(endereco, "complemento");
    dest.ender.xBairro = Texto(endereco, "bairro");
}

void TNFSeR_Tecnos201::LerImovel(TXmlNode no, TDadosimovel &imovel)
{
    imovel.inscImobFisc = Texto(no, "inscImobFisc");
    imovel.cCIB = Texto(no, "cib");
    imovel.ender.CEP = Texto(no, "cep");
    imovel.ender.xLgr = Texto(no, "logradouro");
    imovel.ender.nro = Texto(no, "numero");
    imovel.ender.xCpl = Texto(no, "complemento");
    imovel.ender.xBairro = Texto(no, "bairro");
    LerEnderecoExterior(no, imovel.ender.endExt);
}

void TNFSeR_Tecnos201::LerEnderecoExterior(TXmlNode no, TendExt &endereco)
{
    endereco.cPais = SiglaISO2ToCodigoPais(Texto(no, "codigo_pais"));
    endereco.cEndPost = Texto(no, "codigo_postal_exterior");
    endereco.xCidade = Texto(no, "cidade_exterior");
    endereco.xEstProvReg = Texto(no, "estado_exterior");
}

void TNFSeR_Tecnos201::LerServico(TXmlNode no)
{
    TNFSeR_ABRASFv2::LerServico(no);
    const TXmlNode servico = FilhoOuProprio(Filho(no, "Servico"), "tcDadosServico");
    if (!servico)
        return;
    NFSe->Servico.xPed = Texto(servico, "xPed");
    NFSe->Servico.nItemPed = Texto(servico, "nItemPed");
    LerCodigo<TindFinal>(NFSe->IBSCBS.indFinal, Texto(servico, "IndicadorConsumidorFinal"), StrToindFinal);
}

void TNFSeR_Tecnos201::LerValores(TXmlNode no)
{
    TNFSeR_ABRASFv2::LerValores(no);
    const TXmlNode valores = Filho(no, "Valores");
    if (!valores)
        return;
    Tvalorestrib &v = NFSe->IBSCBS.valores;
    v.IbsMunicipal = Decimal(valores, "IbsMunicipal");
    v.ValorIbsMunicipal = Decimal(valores, "ValorIbsMunicipal");
    v.IbsEstadual = Decimal(valores, "IbsEstadual");
    v.ValorIbsEstadual = Decimal(valores, "ValorIbsEstadual");
    v.Cbs = Decimal(valores, "Cbs");
    v.ValorCbs = Decimal(valores, "ValorCbs");
}

void TNFSeR_Tecnos201::LerConstrucaoCivil(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, "ConstrucaoCivil");
    if (!grupo)
        return;
    TDadosConstrucaoCivil &c = NFSe->ConstrucaoCivil;
    c.LocalConstrucao = Texto(grupo, "LocalConstrucao");
    c.CodigoObra = Texto(grupo, "CodigoObra");
    c.Art = Texto(grupo, "Art");
    LerCodigo(c.ReformaCivil, Texto(grupo, "ReformaCivil"), &INFSeXProvider::StrToSimNao);
    c.Cib = Inteiro(grupo, "Cib");
    c.Endereco.UF = Texto(grupo, "EstadoObra");
    c.Endereco.CodigoMunicipio = Texto(grupo, "CidadeObra");
    c.Endereco.Endereco = Texto(grupo, "EnderecoObra");
    c.Endereco.Numero = Texto(grupo, "NumeroObra");
    c.Endereco.Bairro = Texto(grupo, "BairroObra");
    c.Endereco.CEP = Texto(grupo, "CepObra");
    c.Endereco.Complemento = Texto(grupo, "ComplementoObra");
}

void TNFSeR_Tecnos201::LerINISecaoConstrucaoCivil(const TIni &ini)
{
    TNFSeR_ABRASFv2::LerINISecaoConstrucaoCivil(ini);
    if (ini.SecaoExiste("ConstrucaoCivil"))
        NFSe->ConstrucaoCivil.Endereco.Numero = ini.LerTexto("ConstrucaoCivil", "Numero", "0");
}
