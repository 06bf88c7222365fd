#include "nfse/providers/Ginfes/Ginfes.h"

void TNFSeR_Ginfes::LerServico(TXmlNode no)
{
    TNFSeR_ABRASFv1::LerServico(no);
    LerXMLComercioExterior(Filho(no, "Servico"));
}

void TNFSeR_Ginfes::LerValores(TXmlNode no)
{
    TNFSeR_ABRASFv1::LerValores(no);
    const TXmlNode grupo = Filho(no, "Valores");
    if (const TXmlNode trib = Filho(grupo, "trib")) {
        LerXMLTributacaoFederal(trib);
        LerXMLTotalTributos(trib);
    }
    LerIBSCBS(Filho(grupo, "IBSCBS"));
}

void TNFSeR_Ginfes::LerTomadorServico(TXmlNode no)
{
    TNFSeR_ABRASFv1::LerTomadorServico(no);
    const TXmlNode exterior = Filho(Filho(no, {"TomadorServico", "Tomador"}), "EnderecoExterior");
    if (!exterior)
        return;
    TEndereco &e = NFSe->Tomador.Endereco;
    e.CodigoPais = CodigoISOToCodigoPais(Inteiro(exterior, "CodigoPais"));
    e.Endereco = Texto(exterior, "EnderecoCompletoExterior");
    e.CEP = Texto(exterior, "cEndPost");
    e.xMunicipio = Texto(exterior, "xCidade");
    e.UF = Texto(exterior, "xEstProvReg");
}
