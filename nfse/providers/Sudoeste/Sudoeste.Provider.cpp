#include "nfse/layouts/abrasf/ABRASFv2.h"
#include "nfse/model/ElementoXml.h"

namespace {

class TNFSeW_Sudoeste202 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        NrOcorrCodigoNBS = -1;
        GerarIDRps = true;
        AliquotaComoFracao();
    }
    bool GerarXml() override
    {
        // Two places, unless the rate is a fraction that they would change: 0.035 must not become 0.04.
        const double aliquota = NormatizarAliquota(NFSe->Servico.Valores.Aliquota, DivAliq100);
        FormatoAliq = DivAliq100 && Arredondar(aliquota, 2) != Arredondar(aliquota, 4) ? tcDe4 : tcDe2;
        return TNFSeW_ABRASFv2::GerarXml();
    }
};

class TNFSeW_Sudoeste302 : public TNFSeW_Sudoeste202 {
public:
    using TNFSeW_Sudoeste202::TNFSeW_Sudoeste202;

protected:
    TXmlNode GerarServico() override
    {
        const TgIBSCBS &tributos = NFSe->IBSCBS.valores.trib.gIBSCBS;
        TElementoXml no(*this, TNFSeW_Sudoeste202::GerarServico());
        no.Texto("cNBS", 9, 0, NFSe->Servico.CodigoNBS);
        no.Campo(tcStr, "CST", 3, 3, 0, CSTIBSCBSParaTexto(tributos.CST));
        no.Campo(tcStr, "cClassTrib", 6, 6, 0, tributos.cClassTrib);
        no.Texto("cIndOp", 6, 0, NFSe->IBSCBS.cIndOp);
        return no;
    }
};

class TNFSeXWebserviceSudoeste202 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2DefaultNamespace();
        o.Reparos = {[](std::string_view t) { return Aparar(Trocar(t, "@@RETORNO", "")); }, ConverterEntidadesXml,
                     ApagarDeclaracaoXml, RetirarEspacosEntreTags, RetirarPrefixos};
        return o;
    }
};

} // namespace

class TNFSeProviderSudoeste202
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_Sudoeste202, TNFSeR_ABRASFv2, TNFSeXWebserviceSudoeste202> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.CancPreencherMotivo = ConfigGeral.ConsultaPorFaixaPreencherNumNfseFinal = true;
        DefinirVersao("2.02");
    }

protected:
    // The list, its "Erro" and their message may each be missing: what stands around them then holds the texts.
    void ProcessarMensagemErros(TXmlNode raiz, TNFSeWebserviceResponse &Response) override
    {
        const std::size_t antes = Response.Erros.Count();
        for (const TXmlNode lista : FilhosOuProprio(raiz, "ListaMensagemRetorno"))
            for (const TXmlNode erro : FilhosOuProprio(lista, "Erro"))
                for (const TXmlNode mensagem : FilhosOuProprio(erro, "MensagemRetorno"))
                    LerErro(mensagem, Response);
        if (Response.Erros.Count() == antes)
            TProviderCom::ProcessarMensagemErros(raiz, Response); // the lists of a batch
    }

private:
    static void LerErro(TXmlNode no, TNFSeWebserviceResponse &Response)
    {
        const std::string codigo = TextoDoFilho(no, {"Codigo", "ErroID"});
        const std::string descricao = TextoDoFilho(no, {"Mensagem", "ErroMensagem"});
        const std::string correcao = TextoDoFilho(no, {"Correcao", "ErroSolucao"});
        if (!(codigo + descricao + correcao).empty())
            Response.Erros.New(codigo, descricao, correcao);
    }
};

class TNFSeProviderSudoeste302
    : public TProviderCom<TNFSeProviderSudoeste202, TNFSeW_Sudoeste302, TNFSeR_ABRASFv2, TNFSeXWebserviceSudoeste202> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigWebServices.VersaoDados = ConfigWebServices.VersaoAtrib = "3.02"; // the header stays at 2.02
        ConfigSchemas.Validar = false;
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSudoeste202>(TNFSeX &);
template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSudoeste302>(TNFSeX &);
