#pragma once

#include <string>
#include <vector>

class TConfiguracoes;
class TDFeSSL;

// The states' services for product invoices (NF-e 4.00): documents in SOAP 1.2 envelopes. Certificate, environment and
// time-out are those of the component whose settings it is given.
class TNFe {
public:
    TNFe(TDFeSSL &ssl, const TConfiguracoes &configuracoes) : FSSL(ssl), FConfiguracoes(configuracoes) {}

    struct TInutilizacao {
        int cStat = 0;
        std::string xMotivo, nProt;
        std::string XML_ProcInutNFe; // request and answer in one document
        bool Homologada() const { return cStat == 102; }
    };

    // Asks the state of the settings to invalidate a range of numbers that were never used. What it answers is then in
    // Inutilizacao; without an answer this raises.
    void Inutiliza(const std::string &cnpj, const std::string &justificativa, int ano, int modelo, int serie,
                   int inicio, int fim);
    TInutilizacao Inutilizacao;

    // A registration in a state's register of taxpayers.
    struct TContribuinte {
        std::string IEAtual, xNome, xFant, xLgr, nro, xCpl, xBairro, xMun, CEP;
    };
    struct TConsultaCadastro {
        int cStat = 0;
        std::string xMotivo;
        std::vector<TContribuinte> InfCad;
    };
    // Asks a state for a company. Only the states of ConsultaCadastroOferecida answer.
    TConsultaCadastro ConsultaCadastro(const std::string &uf, const std::string &cnpj);
    bool ConsultaCadastroOferecida(const std::string &uf) const;

    // Sends a document to a service ("NFeInutilizacao4") of a state and returns the answer's document as it came.
    // Raises when the state has no such service, and with the service's own words when there is no document.
    std::string Executar(const std::string &uf, const std::string &servico, const std::string &operacao,
                         const std::string &documento, const std::string &respostaEsperada);

private:
    TDFeSSL &FSSL;
    const TConfiguracoes &FConfiguracoes;
};
