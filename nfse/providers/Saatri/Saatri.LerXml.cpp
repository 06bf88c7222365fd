#include "nfse/providers/Saatri/Saatri.h"

void TNFSeR_Saatri203::LerInfDeclaracaoPrestacaoServico(TXmlNode no)
{
    TNFSeR_ABRASFv2::LerInfDeclaracaoPrestacaoServico(no);
    const TXmlNode inf = NoOuFilho(no, "InfDeclaracaoPrestacaoServico");
    const TXmlNode grupo = Filho(inf ? inf : no, "IbsCbs");
    if (!grupo)
        return;
    NFSe->IBSCBS.indFinal = Texto(grupo, "IndicadorFinalidade") == "1" ? ifSim : ifNao;
    LerCodigo(NFSe->IBSCBS.indDest, Texto(grupo, "IndicadorDestino"), StrToindDest);
    TIBSCBSNfse &apurado = NFSe->infNFSe.IBSCBS;
    apurado.cLocalidadeIncid = Inteiro(grupo, "MunicipioIncidencia");
    TvaloresIBSCBS &v = apurado.valores;
    v.vBC = Decimal(grupo, "BaseCalculo");
    const auto tributo = [&](std::string_view nome, double &aliquota, double &reducao, double &efetiva, double &valor) {
        const TXmlNode imposto = Filho(grupo, nome);
        aliquota = Decimal(imposto, "Percentual");
        reducao = Decimal(imposto, "PercRedAliq");
        efetiva = Decimal(imposto, "PercAliqEfet");
        valor = Decimal(imposto, "Valor");
    };
    TtotCIBS &total = apurado.totCIBS;
    tributo("IbsMunicipal", v.mun.pIBSMun, v.mun.pRedAliqMun, v.mun.pAliqEfetMun, total.gIBS.gIBSMunTot.vIBSMun);
    tributo("IbsEstadual", v.uf.pIBSUF, v.uf.pRedAliqUF, v.uf.pAliqEfetUF, total.gIBS.gIBSUFTot.vIBSUF);
    tributo("Cbs", v.fed.pCBS, v.fed.pRedAliqCBS, v.fed.pAliqEfetCBS, total.gCBS.vCBS);
}
