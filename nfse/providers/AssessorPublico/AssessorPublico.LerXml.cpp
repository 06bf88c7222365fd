#include "nfse/providers/AssessorPublico/AssessorPublico.h"
#include "dfe/DFeIni.h"
#include "dfe/DFeTexto.h"

std::string TNFSeR_AssessorPublico::InscricaoDoPrestador(TXmlNode nota) const
{
    return Texto(nota, "PRESTINSCRICAOMUN");
}

bool TNFSeR_AssessorPublico::LerIni()
{
    TNFSeRClass::LerIni();
    if (tpXML == txmlNFSe)
        LerIniNfse();
    return true;
}

void TNFSeR_AssessorPublico::LerIniNfse()
{
    TIni ini;
    CarregarIniTextoOuArquivo(Arquivo, ini);
    NFSe->InfID.ID = NFSe->Numero;
    if (ini.SecaoExiste("NFSeCancelamento")) {
        LerINISecaoNFSeCancelamento(ini);
        DefinirCancelamento();
        // A status that is given has the last word.
        LerCodigo(NFSe->SituacaoNfse, ini.LerTexto("IdentificacaoNFSe", "StatusNFSe"), StrToStatusNFSe);
    }
    if (ini.SecaoExiste("DadosPrestador"))
        NFSe->OptanteSimplesNacional = snSim; // unless it says otherwise
    LerINISecaoDadosPrestador(ini);

    for (TItemServicoCollectionItem &item : NFSe->Servico.ItemServico) {
        item.ValorTotal = Arredondar(item.Quantidade * item.ValorUnitario);
        item.Tributavel = snSim;
    }
    TValores &valores = NFSe->Servico.Valores;
    if (valores.IssRetido == stRetencao)
        valores.ValorIssRetido = valores.ValorIss;
    else if (valores.IssRetido == stNormal)
        valores.ValorIssRetido = 0;
    Totalizar();
}
