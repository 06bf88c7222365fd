#include "dfe/DFeArquivos.h"
#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

class TNFSeW_ISSGoiania200 : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        FormatoEmissao = tcDatHor;
        NrOcorrCodTribMun_1 = 1;
        NrOcorrValorIss = NrOcorrDescCond = NrOcorrIssRetido = NrOcorrRespRetencao = NrOcorrItemListaServico = -1;
        NrOcorrCodigoCNAE = NrOcorrExigibilidadeISS = NrOcorrMunIncid = NrOcorrCompetencia = -1;
        NrOcorrOptanteSimplesNacional = NrOcorrIncentCultural = -1;
        GerarIDDeclaracao = false;
        GerarIDRps = true;
    }

    void DefinirIDRps() override { NFSe->InfID.ID = "rps" + NFSe->IdentificacaoRps.NumeroESerie(); }
};

class TNFSeR_ISSGoiania200 : public TNFSeR_ABRASFv2 {
public:
    using TNFSeR_ABRASFv2::TNFSeR_ABRASFv2;

protected:
    // The system numbers the cities in its own way. Its list, lines of "code;name;state" whose codes lack the first
    // figure, may lie beside the program.
    void CompletarEndereco(TEndereco &endereco) const override
    {
        const std::string arquivo = JuntarCaminho(PastaDoPrograma(), "CidadesISSGoiania.txt");
        if (endereco.CodigoMunicipio.empty() || !ArquivoExiste(arquivo))
            return;
        const std::string inicio = endereco.CodigoMunicipio.substr(1) + ";";
        for (const std::string &linha : Dividir(LerArquivoTexto(arquivo), '\n')) {
            if (!linha.starts_with(inicio))
                continue;
            std::vector<std::string> campos = Dividir(linha, ';');
            campos.resize(3);
            endereco.xMunicipio = Aparar(campos[1]);
            if (endereco.UF.empty() && Emitida())
                endereco.UF = Aparar(campos[2]);
            return;
        }
    }
};

class TNFSeXWebserviceISSGoiania200 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o;
        o.NameSpace = "http://nfse.goiania.go.gov.br/ws/";
        o.Corpo = "<ws:{op}><ws:ArquivoXML>{msg:texto}</ws:ArquivoXML></ws:{op}>";
        o.Acao = "{ns}{op}";
        o.Declaracoes = {"xmlns:ws=\"{ns}\""};
        o.Retorno = {"{op}Result", "{op}Resposta"};
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml, RetirarEspacosEntreTags};
        o.Linhas = {{tmGerar, "GerarNfse"}, {tmConsultarNFSePorRps, "ConsultarNfseRps"}};
        return o;
    }
};

} // namespace

class TNFSeProviderISSGoiania200 : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_ISSGoiania200,
                                                       TNFSeR_ISSGoiania200, TNFSeXWebserviceISSGoiania200> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigGeral.QuebradeLinha = "\\s\\n";
        ConfigGeral.ModoEnvio = meUnitario;
        ConfigGeral.ConsultaNFSe = false;
        ConfigGeral.ServicosDisponibilizados = {.EnviarUnitario = true, .ConsultarRps = true};
        ConfigAssinar.LoteGerarNFSe = true;
        ConfigAssinar.IncluirURI = false;
        SetXmlNameSpace("http://nfse.goiania.go.gov.br/xsd/nfse_gyn_v02.xsd");
        SetSchema("nfse_gyn_v02.xsd");
        ConfigSchemas.Validar = false;
    }

protected:
    // The one signature covers the whole message, but stands inside "Rps", also where the user has every RPS signed.
    void AssinarEmitir(TNFSeEmiteResponse &Response) override
    {
        Response.ArquivoEnvio = RemoverElemento(Response.ArquivoEnvio, "Signature");
        AssinarMensagem(Response, ConfigAssinar.LoteGerarNFSe, ConfigMsgDados.XmlRps);
    }

    bool VerificarAlerta(const std::string &codigo, const std::string &mensagem,
                         const std::string &correcao) const override
    {
        return codigo == "L000" || TProviderCom::VerificarAlerta(codigo, mensagem, correcao);
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderISSGoiania200>(TNFSeX &);
