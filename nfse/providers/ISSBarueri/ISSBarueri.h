#pragma once

#include "nfse/model/NFSeXGravarXml.h"
#include "nfse/model/NFSeXLerXml.h"

#include <vector>

// The records of fixed width that an RPS has in a remittance; those of a cancelled one are a whole file. Names and
// addresses are cut to their fields. An alert tells of a value that may not be cut: such an RPS is not sent.
class TNFSeW_ISSBarueri : public TNFSeWClass {
public:
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override;

private:
    void GerarRegistroTipo2();
    void GerarRegistroTipo3();
    void GerarRegistroTipo4();
    void GerarRegistroTipo5();
    bool TomadorDeOutroPais() const;
    std::string Pais(std::string_view deQue, int codigoPais); // one that nobody named keeps the RPS from being sent
    std::string CamposDoDestinatario() const;
    std::string QuebrarDiscriminacao(bool inteira);
    std::string SemCorte(std::string_view campo, const std::string &valor, std::size_t largura);
};

// An issued invoice, by its records in the processed file or its XML; or an RPS, by those of the remittance, which are
// others.
class TNFSeR_ISSBarueri : public TNFSeRClass {
public:
    using TNFSeRClass::TNFSeRClass;
    bool LerXml() override;

private:
    void LerRegistros();
    void LerRegistroTipo2(std::string_view linha);
    void LerRegistroTipo3(std::string_view linha);
    void LerRegistroTipo4(std::string_view linha);

    void LerRegistrosDoRps(const std::vector<std::string> &linhas);
    void LerRps(std::string_view linha);
    void LerLocalDoRps(std::string_view linha);
    void LerReformaDoRps(std::string_view linha);
    void LerDestinatarioDoRps(std::string_view linha);

    bool LerXmlNfse(TXmlNode no);
    void LerPrestadorServico(TXmlNode no);
    void LerDeclaracaoServicoPrestado(TXmlNode no);
    void LerRps(TXmlNode no);
    void LerServicoPrestado(TXmlNode no);
    void LerValoresServicoPrestado(TXmlNode no);
    void LerFatura(TXmlNode no);
    void LerTomadorServico(TXmlNode no);
    void LerEndereco(TXmlNode no, TEndereco &endereco) const;
    void LerValoresNfe(TXmlNode no);
    void LerCancelamentoNFe(TXmlNode no);
};

namespace barueri {

// ---- The remittance

bool LayoutPMB004(const TConfigGeral &configuracao);
// The city refuses a file whose identification it has seen: each is higher than the one before.
std::string NovaIdentificacaoRemessa();
std::string RegistroTipo1(const TConfigGeral &configuracao, std::string_view inscricao, std::string_view remessa);
// linhas: the file's count, already in its seven positions.
std::string RegistroTipo9(const std::string &linhas, const std::vector<const TNFSe *> &notas);

// ---- The answers

std::vector<std::string> Linhas(std::string_view arquivo);
// A refused remittance comes back with the records that were sent.
bool EhRegistroDeRps(std::string_view linha);
// Each invoice of a processed file as a file of its own: the header, its record 2 and its records 3 and 4.
std::vector<std::string> NotasDoArquivo(std::string_view arquivo);
// The element that holds the invoice, in the XML of its page or in a CompNfe.
TXmlNode NoDaNota(TXmlNode raiz);
// Empty when the city table has no page.
std::string LinkDaNota(const std::string &pagina, const TNFSe &nota);

} // namespace barueri
