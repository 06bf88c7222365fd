#include "nfse/providers/Tiplan/Tiplan203.h"

#include "dfe/DFeTexto.h"
#include "nfse/layouts/abrasf/ABRASF.Identificadores.h"
#include "nfse/model/ElementoXml.h"

void TNFSeW_Tiplan203::Configuracao()
{
    TNFSeW_ABRASFv2::Configuracao();
    NrOcorrCodigoNBS = -1; // GerarServico writes it without its points
}

std::string TNFSeW_Tiplan203::ObterNameSpaceDeclaracao() const { return NS_ABRASF_XSD; }

TXmlNode TNFSeW_Tiplan203::GerarServico()
{
    TXmlNode no = TNFSeW_ABRASFv2::GerarServico();
    no.InsertBefore(AddNode(tcStr, "#32", "CodigoNbs", 1, 9, 0, SoNumeros(NFSe->Servico.CodigoNBS)),
                    Filho(no, "Discriminacao"));
    no.AppendChild(GerarIBSCBSDoServico());
    return no;
}

TXmlNode TNFSeW_Tiplan203::GerarValores()
{
    const TValores &v = NFSe->Servico.Valores;
    TElementoXml no(*this, TNFSeW_ABRASFv2::GerarValores());
    if (const TCST cst = v.tribFed.CST; cst != cstVazio && cst != cst00 && cst != cst08 && cst != cst09) {
        no.Campo(tcStr, "SituacaoTributariaPISCOFINS", 2, 2, 0, CSTToStr(cst));
        no.Valor("AliquotaPis", 0, v.AliquotaPis);
        no.Valor("AliquotaCofins", 0, v.AliquotaCofins);
    }
    return no;
}

TXmlNode TNFSeW_Tiplan203::GerarIBSCBSDoServico()
{
    const TIBSCBSDPS &dados = NFSe->IBSCBS;
    const TgIBSCBS &tributo = dados.valores.trib.gIBSCBS;
    if (dados.dest.xNome.empty() && tributo.cClassTrib.empty())
        return {};
    TElementoXml no(*this, "IBSCBS");
    no.Texto("OperacaoUsoConsumoPessoal", 1, 1, IndicadorParaTexto(dados.ConsumoPessoal));
    no.Campo(tcStr, "Operacao", 6, 6, 1, dados.cIndOp);
    TElementoXml valores(*this, "ValoresTributos");
    valores.Campo(tcStr, "SituacaoTributaria", 3, 3, 1, CSTIBSCBSParaTexto(tributo.CST));
    valores.Campo(tcStr, "ClassificacaoTributaria", 6, 6, 1, tributo.cClassTrib);
    no.Grupo(valores);
    return no;
}
