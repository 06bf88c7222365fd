#include "nfse/providers/DBSeller/DBSeller204.h"

// Abroad it is the letters, at home the number.
int TNFSeR_DBSeller204::LerCodigoPaisTomador(TXmlNode no)
{
    const int pais = SiglaISO2ToCodigoPais(Texto(no, "CodigoPais"));
    return pais != 0 ? pais : TNFSeR_ABRASFv2::LerCodigoPaisTomador(no);
}

void TNFSeR_DBSeller204::LerValores(TXmlNode no)
{
    TNFSeR_ABRASFv2::LerValores(no);
    if (const TXmlNode valores = Filho(no, "Valores"))
        NFSe->Servico.Valores.ValorRecebido = Decimal(valores, "vReceb");
}

void TNFSeR_DBSeller204::LerIntermediarioServico(TXmlNode no)
{
    TNFSeR_ABRASFv2::LerIntermediarioServico(no);
    const TXmlNode grupo = Filho(no, "Intermediario");
    if (!grupo)
        return;
    TDadosIntermediario &i = NFSe->Intermediario;
    TEndereco &e = i.Endereco;
    e.CEP = TextoDoFilho(grupo, {"cEndPost", "Cep"});
    e.Endereco = Texto(grupo, "xLgr");
    e.Numero = Texto(grupo, "nro");
    e.Complemento = Texto(grupo, "xCpl");
    e.Bairro = Texto(grupo, "xBairro");
    e.CodigoPais = Inteiro(grupo, "cPais");
    e.xMunicipio = Texto(grupo, "xCidade");
    e.UF = Texto(grupo, "xEstProvReg");
    i.Identificacao.Nif = Texto(grupo, "NIF");
    i.Contato.Telefone = Texto(grupo, "fone");
    i.Contato.Email = Texto(grupo, "email");
}
