#pragma once

// A city of each ABRASF version with invented companies, for the tests of these layouts.

#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXProviderCom.h"
#include "nfse/layouts/abrasf/ABRASF.Operacoes.h"
#include "nfse/layouts/abrasf/ABRASFv1.GravarXml.h"
#include "nfse/layouts/abrasf/ABRASFv1.LerXml.h"
#include "nfse/layouts/abrasf/ABRASFv1.Provider.h"
#include "nfse/layouts/abrasf/ABRASFv2.GravarXml.h"
#include "nfse/layouts/abrasf/ABRASFv2.LerXml.h"
#include "nfse/layouts/abrasf/ABRASFv2.Provider.h"
#include "nfse/model/NFSeXProvedores.h"

namespace abrasf {

// What a test asks of its city, besides the version.
struct TCidade {
    bool Assinar = false;
    std::string Schema = {}; // file that every message is validated against; empty: none
    std::string Prefixo = {}, PrefixoTS = {};
    bool SemId = false;
    bool Direta = false; // 1.00: a single invoice is answered at once
};
inline TCidade Cidade;

// 2.0x as the published schemas want it, where that differs from what most cities take.
class TEscritor2x : public TNFSeW_ABRASFv2 {
public:
    using TNFSeW_ABRASFv2::TNFSeW_ABRASFv2;
    void Configuracao() override
    {
        TNFSeW_ABRASFv2::Configuracao();
        NrOcorrCodigoServicoNacional = -1;
        if (FpAOwner->ConfigGeral.Versao == ve204) {
            TagTomador = "TomadorServico";
            FormatoAliq = tcDe2;
        } else {
            NrOcorrCodigoNBS = -1;
        }
    }
};

template <class TOperacoes> TOperacoesWS ComTextos(TOperacoes operacoes)
{
    const TOperacoesWS textos = OperacoesABRASFv2();
    TOperacoesWS o = operacoes();
    o.Corpo = textos.Corpo;
    o.Acao = textos.Acao;
    o.Retorno = textos.Retorno;
    o.Declaracoes = textos.Declaracoes;
    o.Reparos = textos.Reparos;
    return o;
}

class TCliente1x : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = ComTextos(OperacoesABRASFv1);
        for (const TMetodo metodo : {tmGerar, tmRecepcionarSincrono})
            o.Linhas.push_back({.Metodo = metodo, .Op = "GerarNfse", .Resposta = "GerarNfseResposta"});
        return o;
    }
};

class TCliente2x : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2();
        o.Linhas.push_back({.Metodo = tmTeste, .Op = "TesteEnvio", .Resposta = "EnviarLoteRpsResposta"});
        return o;
    }
};

template <class TBase> class TProvedor : public TBase {
public:
    using TBase::TBase;
    void Configuracao() override
    {
        TBase::Configuracao();
        this->ConfigGeral.ServicosDisponibilizados.TestarEnvio = true;
        if (this->ConfigGeral.Versao == ve204)
            this->ConfigMsgDados.GerarPrestadorLoteRps = this->ConfigGeral.ConsultaPorFaixaPreencherNumNfseFinal = true;
        if (Cidade.Assinar) {
            TConfigAssinar &a = this->ConfigAssinar;
            a.Rps = a.LoteRps = a.RpsGerarNFSe = a.RpsSubstituirNFSe = a.CancelarNFSe = true;
        }
        this->ConfigMsgDados.Prefixo = Cidade.Prefixo;
        this->ConfigMsgDados.PrefixoTS = Cidade.PrefixoTS;
        if (Cidade.SemId)
            this->ConfigGeral.Identificador.clear();
        this->SetSchema(Cidade.Schema);
        this->ConfigSchemas.Validar = !Cidade.Schema.empty();
    }
};

class TProvedor1x
    : public TProvedor<TProviderCom<TNFSeProviderABRASFv1, TNFSeW_ABRASFv1, TNFSeR_ABRASFv1, TCliente1x>> {
public:
    using TProvedor::TProvedor;

protected:
    void PrepararEmitir(TNFSeEmiteResponse &Response) override
    {
        if (Cidade.Direta && Response.ModoEnvio == meUnitario)
            PrepararEmissaoDireta(Response, ConfigMsgDados.GerarNFSe, false);
        else if (Cidade.Direta && Response.ModoEnvio == meLoteSincrono)
            PrepararEmissaoDireta(Response, ConfigMsgDados.LoteRpsSincrono, true);
        else
            TProvedor::PrepararEmitir(Response);
    }
};
using TProvedor2x = TProvedor<TProviderCom<TNFSeProviderABRASFv2, TEscritor2x, TNFSeR_ABRASFv2, TCliente2x>>;

inline void Usar(TNFSeX &componente, const std::string &versao, const TCidade &cidade = {},
                 const std::string &endereco = "http://127.0.0.1:9/servico")
{
    static const TLinhaDeProvedor tabela[] = {{proBetha, ve100, Qualquer, Criar<TProvedor1x>},
                                              {proBetha, Qualquer, Qualquer, Criar<TProvedor2x>}};
    TNFSeXProviderManager::Registrar(tabela);
    Cidade = cidade;
    TConfiguracoesNFSe &c = componente.Configuracoes;
    c.Geral.Emitente.CNPJ = "12.345.678/0001-95";
    c.Geral.Emitente.InscMun = "45.678-9";
    c.Geral.RetirarAcentos = false;
    c.WebServices.QuebradeLinha = "|";
    c.WebServices.Params = "[3550308]\nNome=São Paulo\nUF=SP\nProvedor=Betha\nVersao=" + versao +
                           "\nHomRecepcionar=" + endereco + "\n[3509502]\nNome=Campinas\nUF=SP\n";
    c.Geral.SetCodigoMunicipio(3550308);
    componente.ProvedorSelecionado().Configuracao(); // a kept provider does not know of the test's settings
}

inline void Preencher(TNFSe &n, const std::string &numero = "12")
{
    n.IdentificacaoRps.Numero = numero;
    n.IdentificacaoRps.Serie = "A1";
    n.DataEmissao = TDataHora::De(2026, 11, 5, 14, 30, 0);
    n.Competencia = TDataHora::De(2026, 11, 1);
    n.NaturezaOperacao = no1;
    n.RegimeEspecialTributacao = retSociedadeProfissionais;
    n.OptanteSimplesNacional = snSim;
    n.RpsSubstituido = {"7", "A1", trRPS};
    n.Prestador.IdentificacaoPrestador.CpfCnpj = "12345678000195";
    n.Prestador.IdentificacaoPrestador.InscricaoMunicipal = "456789";

    TDadosTomador &t = n.Tomador;
    t.IdentificacaoTomador.CpfCnpj = "11222333000181";
    t.IdentificacaoTomador.InscricaoMunicipal = "998877";
    t.RazaoSocial = "Moinho Serra Azul & Cia";
    t.Endereco.Endereco = "Rua do Moinho";
    t.Endereco.Numero = "7";
    t.Endereco.Complemento = "Fundos";
    t.Endereco.Bairro = "Centro";
    t.Endereco.CodigoMunicipio = "3509502";
    t.Endereco.UF = "SP";
    t.Endereco.CEP = "13010-002";
    t.Endereco.CodigoPais = 1058;
    t.Contato.Telefone = "(19) 3333-4444";
    t.Contato.Email = "contato@serraazul.example";
    n.Intermediario.Identificacao.CpfCnpj = "12345678909";
    n.Intermediario.RazaoSocial = "Corretora Boa Vista";
    n.Intermediario.CodigoMunicipio = "3509502";
    n.ConstrucaoCivil.CodigoObra = "OB-1";
    n.ConstrucaoCivil.Art = "ART-9";

    TDadosServico &s = n.Servico;
    s.ItemListaServico = "07.02";
    s.CodigoCnae = "4120-4/00";
    s.CodigoTributacaoMunicipio = "70201";
    s.Discriminacao = "Reforma do moinho|Primeira etapa: telhado";
    s.CodigoMunicipio = "3550308";
    s.MunicipioIncidencia = 3550308;
    s.ExigibilidadeISS = exiExigivel;
    s.ResponsavelRetencao = rtTomador;
    s.Valores.ValorServicos = 1500.5;
    s.Valores.ValorDeducoes = 100;
    s.Valores.ValorPis = 9.75;
    s.Valores.ValorIss = 70.03;
    s.Valores.Aliquota = 5;
    s.Valores.IssRetido = stRetencao;
    s.Valores.DescontoCondicionado = 10;
}

} // namespace abrasf
