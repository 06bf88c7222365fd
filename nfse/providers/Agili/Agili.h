#pragma once

#include "nfse/model/NFSeXGravarXml.h"
#include "nfse/model/NFSeXLerXml.h"

class TElementoXml;

namespace agili {

// Situations of an issued invoice.
inline constexpr int Emitida = -8, Cancelada = -2;

} // namespace agili

class TNFSeW_Agili : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    void Configuracao() override;
    bool GerarXml() override;

private:
    TXmlNode GerarInfDeclaracaoPrestacaoServico();
    TXmlNode GerarIdentificacaoPrestador();
    TXmlNode GerarRps();
    TXmlNode GerarDadosTomador();
    TXmlNode GerarIdentificacao(std::string_view nome, const TIdentificacao &identificacao);
    TXmlNode GerarEndereco(const TEndereco &endereco);
    TXmlNode GerarEnderecoExterior(const TEndereco &endereco);
    TXmlNode GerarPais(const TEndereco &endereco);
    TXmlNode GerarContato(const TContato &contato);
    TXmlNode GerarIntermediario();
    TXmlNode GerarConstrucaoCivil();
    TXmlNode GerarCodigo(std::string_view grupo, const std::string &codigo);
    TXmlNode GerarMunicipioDoServico(std::string_view nome);
    void GerarAtividade(TElementoXml &no);
    void GerarValores(TElementoXml &no);
    TXmlNode GerarListaServico();
    TXmlNode GerarDadosProfissionalParceiro(const TDadosProfissionalParceiro &parceiro);

    std::string FpAtividadeEconomica; // the element that names the activity in version 1.00
    int FpNrOcorrCodigoCnae = 1, FpNrOcorrItemLei116 = 1;
};

class TNFSeR_Agili : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override;
    bool LerIni() override;

protected:
    void LerINISecaoIdentificacaoRps(const TIni &ini) override;
    void LerINISecaoPrestador(const TIni &ini) override;
    void LerINISecaoServico(const TIni &ini) override;
    void LerINISecaoValores(const TIni &ini) override;
    void LerINISecaoItens(const TIni &ini) override;

private:
    bool LerXmlNfse(TXmlNode no);
    bool LerXmlRps(TXmlNode no);
    void LerDadosPrestador(TXmlNode no);
    void LerDeclaracao(TXmlNode no);
    void LerRps(TXmlNode no);
    void LerDadosTomador(TXmlNode no);
    void LerIdentificacao(TXmlNode no, TIdentificacao &identificacao) const;
    void LerEndereco(TXmlNode no, TEndereco &endereco) const;
    void LerContato(TXmlNode no, TContato &contato) const;
    void LerListaServico(TXmlNode no);
    void LerDadosProfissionalParceiro(TXmlNode no, TDadosProfissionalParceiro &parceiro) const;
    void LerValores(TXmlNode no);
    void DerivarValores();
};
