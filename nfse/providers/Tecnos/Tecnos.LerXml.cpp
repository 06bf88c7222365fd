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
