#include "nfse/providers/GovDigital/GovDigital.h"

#include "dfe/DFeIni.h"
#include "dfe/DFeTexto.h"

void TNFSeR_GovDigital201::LerServico(TXmlNode no)
{
    TNFSeR_ABRASFv2::LerServico(no);
    const TXmlNode servico = Filho(no, "Servico");
    LerXMLImovel(Filho(servico, "Imovel"), NFSe->IBSCBS.imovel);
    LerCodigo(NFSe->IBSCBS.tpOper, Texto(servico, "TpOper"), StrTotpOperGovNFSe);
}

void TNFSeR_GovDigital201::LerXMLImovel(TXmlNode no, TDadosimovel &imovel)
{
    if (!no)
        return;
    imovel.cCIB = Texto(no, "CCIB");
    const TXmlNode endereco = Filho(no, "Endereco"), exterior = Filho(endereco, "EndExt");
    TenderImovel &e = imovel.ender;
    e.xLgr = Texto(endereco, "Endereco");
    e.nro = Texto(endereco, "Numero");
    e.xCpl = Texto(endereco, "Complemento");
    e.xBairro = Texto(endereco, "Bairro");
    e.CodigoMunicipio = Inteiro(endereco, "CodigoMunicipio");
    e.UF = Texto(endereco, "Uf");
    e.CEP = Texto(endereco, "Cep");
    e.endExt.cPais = Inteiro(endereco, "CodigoPais");
    e.endExt.cEndPost = Texto(exterior, "CodigoEndPost");
    e.endExt.xCidade = Texto(exterior, "CidadeExterior");
    e.endExt.xEstProvReg = Texto(exterior, "EstProvRegExterior");
}

void TNFSeR_GovDigital201::LerConstrucaoCivil(TXmlNode no)
{
    TNFSeR_ABRASFv2::LerConstrucaoCivil(no);
    const TXmlNode obra = Filho(no, "ConstrucaoCivil"), endereco = Filho(obra, "Endereco");
    TDadosConstrucaoCivil &c = NFSe->ConstrucaoCivil;
    c.inscImobFisc = Texto(obra, "InscImobFisc");
    c.Cib = Inteiro(obra, "CCIB");
    LerEnderecoSemPais(endereco, c.Endereco);
    c.Endereco.CodigoPais = Inteiro(endereco, "CodigoPais");
}

void TNFSeR_GovDigital201::LerAtividadeEvento(TXmlNode no)
{
    TNFSeR_ABRASFv2::LerAtividadeEvento(no);
    const TXmlNode endereco = Filho(Filho(no, "AtvEvento"), "Endereco"), exterior = Filho(endereco, "EndExt");
    TEndereco &e = NFSe->Servico.Evento.Endereco;
    LerEnderecoSemPais(endereco, e);
    e.CodigoPais = Inteiro(endereco, "CodigoPais");
    if (!exterior)
        return;
    e.CEP = Texto(exterior, "CodigoEndPost");
    e.xMunicipio = Texto(exterior, "CidadeExterior");
    e.UF = Texto(exterior, "EstProvRegExterior");
}

void TNFSeR_GovDigital201::LerINISecaoComercioExterior(const TIni &ini)
{
    constexpr std::string_view Secao = "ComercioExterior";
    if (!ini.SecaoExiste(Secao))
        return;
    TNFSeR_ABRASFv2::LerINISecaoComercioExterior(ini);
    // These two may lack their leading zero.
    TComExterior &c = NFSe->Servico.comExt;
    LerCodigo(c.mecAFComexP, ZerosAEsquerda(ini.LerInteiro(Secao, "mecAFComexP"), 2), StrTomecAFComexP);
    LerCodigo(c.mecAFComexT, ZerosAEsquerda(ini.LerInteiro(Secao, "mecAFComexT"), 2), StrTomecAFComexT);
}

void TNFSeR_GovDigital201::LerINISecaoEvento(const TIni &ini)
{
    if (!ini.SecaoExiste("Evento"))
        return;
    TNFSeR_ABRASFv2::LerINISecaoEvento(ini);
    TEvento &evento = NFSe->Servico.Evento;
    evento.xNome = ini.LerTexto("Evento", "RazaoSocial", evento.xNome);
    for (TDataHora *data : {&evento.dtIni, &evento.dtFim})
        if (data->Vazia())
            *data = TDataHora::Agora();
}
