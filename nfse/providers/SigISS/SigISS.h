#pragma once

#include "dfe/DFeTexto.h"
#include "nfse/model/ElementoXml.h"
#include "nfse/model/NFSeXGravarXml.h"
#include "nfse/model/NFSeXLerXml.h"

// Layouts 1.00 and 1.01: the call "GerarNota", a flat list of parameters with the password among them.
class TNFSeW_SigISS : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;

protected:
    virtual void GerarDescricaoRps(TElementoXml &rps);

    // Runs of elements that all layouts have.
    TElementoXml DoPrestador(TXmlNode rps) { return {*this, rps, "#2"}; }
    void GerarInscricoes(TElementoXml &rps);
    void GerarSenha(TElementoXml &rps);
    void GerarServico(TElementoXml &rps);
    void GerarDescricaoETomador(TElementoXml &rps, bool comFantasia);
    void GerarIdentificacaoRps(TElementoXml &rps);
    void GerarRpsSubstituido(TElementoXml &rps);
    void GerarRetencoes(TElementoXml &rps, int ocorrenciasDoIss);
    void GerarNbsEComercioExterior(TElementoXml &rps);
};

class TNFSeW_SigISS103 : public TNFSeW_SigISS {
public:
    using TNFSeW_SigISS::TNFSeW_SigISS;

protected:
    void GerarDescricaoRps(TElementoXml &rps) override;
};

// Of all layouts: the RPS, the issued invoice of 1.00 and 1.01, and the mirror of 1.03.
class TNFSeR_SigISS : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override;
    bool LerXmlRps(TXmlNode raiz);
    bool LerXmlNfse(TXmlNode raiz);
    bool LerXmlEspelho(TXmlNode raiz);

private:
    void LerDadosPrestador(TXmlNode no);
    void LerDescricaoRps(TXmlNode no);
    void LerValores(TXmlNode no);
    void LerComercioExterior(TXmlNode no);
    void LerPartesDaNota(TXmlNode no);
    void LerIdentificacaoNfse(TXmlNode no);
    void LerDadosNfse(TXmlNode no);
    void LerEnderecoDoEspelho(TXmlNode no, const std::string &parte, TEndereco &endereco);
};

namespace sigiss {

struct TCampo {
    std::string_view Nome;
    int Maximo, Ocorrencias;
    std::string &Valor;
    std::string (*Forma)(std::string_view) = nullptr; // in which it is written
};

inline std::string SemPontuacao(std::string_view cpfCnpj) { return SoLetrasENumeros(cpfCnpj, true); }

// The taker of an RPS, for writer and reader.
inline std::vector<TCampo> CamposDoTomador(TDadosTomador &t, bool comFantasia = true)
{
    return {{"tomador_cnpj", 15, 1, t.IdentificacaoTomador.CpfCnpj, SemPontuacao},
            {"tomador_email", 100, 0, t.Contato.Email},
            {"tomador_ie", 15, 0, t.IdentificacaoTomador.InscricaoEstadual},
            {"tomador_im", 15, 0, t.IdentificacaoTomador.InscricaoMunicipal},
            {"tomador_razao", 100, 1, t.RazaoSocial},
            {"tomador_fantasia", 100, comFantasia ? 1 : -1, t.NomeFantasia},
            {"tomador_endereco", 100, 1, t.Endereco.Endereco},
            {"tomador_numero", 100, 1, t.Endereco.Numero},
            {"tomador_complemento", 50, 0, t.Endereco.Complemento},
            {"tomador_bairro", 100, 1, t.Endereco.Bairro},
            {"tomador_CEP", 8, 1, t.Endereco.CEP, SoNumeros},
            {"tomador_cod_cidade", 7, 1, t.Endereco.CodigoMunicipio, SoNumeros},
            {"tomador_fone", 15, 0, t.Contato.Telefone}};
}

inline std::string LinkImpressao(TXmlNode no) { return RepararLink(TextoDoFilho(no, "LinkImpressao")); }

} // namespace sigiss
