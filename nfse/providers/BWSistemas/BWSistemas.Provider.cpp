#include "nfse/layouts/abrasf/ABRASFv2.h"
#include "nfse/model/NFSeXTabelas.h"

namespace {

class TNFSeW_BWSistemas200 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        TributosFederaisMesmoZerados();
        NrOcorrValorDeducoes = NrOcorrOutrasRet = NrOcorrDescIncond = NrOcorrDescCond = 1;
        NrOcorrValorIss = NrOcorrAliquota = NrOcorrRegimeEspecialTributacao = 1;
        NrOcorrCodigoServicoNacional = -1;
    }

protected:
    TXmlNode GerarServico() override
    {
        const TValores &v = NFSe->Servico.Valores;
        TXmlNode no = TNFSeW_ABRASFv2::GerarServico();
        const TXmlNode issRetido = Filho(no, "IssRetido");
        no.InsertBefore(AddNode(tcStr, "#1", "CodSitTribPisCofins", 1, 2, 1, CSTPisToStr(v.CSTPis)), issRetido);
        no.InsertBefore(AddNode(tcStr, "#1", "TipoRetPisCofins", 1, 1, 1, tpRetPisCofinsToStr(v.tpRetPisCofins)),
                        issRetido);
        return no;
    }
};

class TNFSeXWebserviceBWSistemas200 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        const std::string credenciais =
            "<Credenciais><UserName>{usuario}</UserName><Password>{senha}</Password></Credenciais>";
        TOperacoesWS o = SoOferecidas(OperacoesABRASFv2(), Provedor());
        o.Corpo = "<{op2}>" + credenciais + "{msg}</{op2}>";
        o.Acao = "/{op}";
        o.Retorno = {"{resposta}"};
        o.Linha(tmConsultarNFSePorRps)->Corpo = credenciais + "<{op2}>{msg}</{op2}>";
        TLinhaWS &faixa = *o.Linha(tmConsultarNFSePorFaixa);
        faixa.Op = "ConsultarNfseFaixa";
        faixa.Corpo = credenciais + "{msg}";
        o.Reparos = {ConverterEntidadesXml};
        return o;
    }

    // Two messages give their root up for that of the body; the others keep theirs inside it.
    std::string AjustarDados(TMetodo metodo, const std::string &msg) const override
    {
        return metodo == tmGerar || metodo == tmCancelarNFSe ? ConteudoDaRaiz(msg) : msg;
    }
};

} // namespace

class TNFSeProviderBWSistemas200
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_BWSistemas200, TNFSeR_ABRASFv2, TNFSeXWebserviceBWSistemas200> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.ModoEnvio = meUnitario;
        ConfigGeral.ConsultaLote = false;
        ConfigGeral.ServicosDisponibilizados = {.EnviarUnitario = true,
                                                .ConsultarRps = true,
                                                .ConsultarFaixaNfse = true,
                                                .CancelarNfse = true,
                                                .SubstituirNfse = true};
        ConfigSchemas.Validar = false;
        Codigos.Usar(RegimesComNenhum);
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderBWSistemas200>(TNFSeX &);
