#include "nfse/layouts/abrasf/ABRASFv2.h"

namespace {

// The service gives city codes with a wrong check digit, or with none. What is no code at all stays as it came.
std::string ComDigitoCerto(const std::string &codigo)
{
    const std::string ajustado = AjustarDigitoCodigoMunicipio(codigo);
    return SoNumeros(ajustado).empty() ? codigo : ajustado;
}

class TNFSeR_SiapNet200 : public TNFSeR_ABRASFv2 {
public:
    using TNFSeR_ABRASFv2::TNFSeR_ABRASFv2;

protected:
    void LerEnderecoPrestadorServico(TXmlNode no, std::string_view nome) override
    {
        TNFSeR_ABRASFv2::LerEnderecoPrestadorServico(no, nome);
        CorrigirMunicipio(NFSe->Prestador.Endereco);
    }
    void LerEnderecoTomador(TXmlNode no) override
    {
        TNFSeR_ABRASFv2::LerEnderecoTomador(no);
        CorrigirMunicipio(NFSe->Tomador.Endereco);
    }
    void LerServico(TXmlNode no) override
    {
        TNFSeR_ABRASFv2::LerServico(no);
        TDadosServico &s = NFSe->Servico;
        // The city's own service code does not stand in for the item of the national list.
        if (const TXmlNode servico = Filho(no, "Servico"); servico && Texto(servico, "ItemListaServico").empty())
            s.ItemListaServico = s.xItemListaServico = "";
        s.CodigoMunicipio = ComDigitoCerto(s.CodigoMunicipio);
        s.MunicipioPrestacaoServico = CidadeEUF(s.CodigoMunicipio);
        const std::string incidencia = ComDigitoCerto(std::to_string(s.MunicipioIncidencia));
        s.MunicipioIncidencia = static_cast<int>(TextoParaInteiro(incidencia));
        s.xMunicipioIncidencia = CidadeEUF(incidencia);
    }
    // A withheld ISS is still the invoice's ISS, and the total has no tourism tax.
    void DerivarValores() override
    {
        TValores &v = NFSe->Servico.Valores;
        const double iss = v.ValorIss;
        TNFSeR_ABRASFv2::DerivarValores();
        v.ValorIss = iss;
        v.ValorTotalNotaFiscal = Arredondar(v.ValorTotalNotaFiscal - v.ValorTaxaTurismo);
        NFSe->TipoRecolhimento.clear();
    }

private:
    void CorrigirMunicipio(TEndereco &endereco) const
    {
        endereco.CodigoMunicipio = ComDigitoCerto(endereco.CodigoMunicipio);
        CompletarEndereco(endereco);
    }
};

class TNFSeXWebserviceSiapNet200 : public TNFSeXWebserviceSoap11 {
public:
    using TNFSeXWebserviceSoap11::TNFSeXWebserviceSoap11;

protected:
    TOperacoesWS Operacoes() const override
    {
        TOperacoesWS o = OperacoesABRASFv2();
        o.Linha(tmRecepcionar)->Resposta = "RecepcionarLoteRpsResposta";
        o.Reparos = {ConverterEntidadesXml, ApagarDeclaracaoXml, LimparQuebrasDeLinha, RetirarEspacosEntreTags};
        return o;
    }
};

} // namespace

class TNFSeProviderSiapNet200
    : public TProviderCom<TNFSeProviderABRASFv2, TNFSeW_ABRASFv2, TNFSeR_SiapNet200, TNFSeXWebserviceSiapNet200> {
public:
    using TProviderCom::TProviderCom;
    void Configuracao() override
    {
        TProviderCom::Configuracao();
        ConfigAssinar.Rps = ConfigAssinar.LoteRps = ConfigAssinar.RpsGerarNFSe = true;
    }
};

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderSiapNet200>(TNFSeX &);
