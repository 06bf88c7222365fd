#pragma once

#include "nfse/core/NFSeXConfiguracoes.h"
#include "tests/apoio/Apoio.h"

#include <filesystem>

// A state's NF-e service that checks what it gets (sefaz.py). Components use it for that state from now on.
class TSefazTeste {
public:
    // autoridade: the certificate that the signer's must come from.
    TSefazTeste(const std::string &uf, const std::string &autoridade)
        : Schemas(std::string(PASTA_REFERENCIA) + "/schemas/nfe/4.00/"),
          Servidor(IniciarPrograma("sefaz.py", {"--autoridade", autoridade, "--schema",
                                                ComSchemas() ? Schemas + "inutNFe_v4.00.xsd" : "", "--schema-cadastro",
                                                ComSchemas() ? Schemas + "consCad_v2.00.xsd" : ""}))
    {
        const std::string endereco = "http://127.0.0.1:" + std::to_string(Servidor->Porta()) + "/";
        AcrescentarCidadesEServicos(
            Pasta.Gravar("NFSeXServicos.ini", "[NFe-" + uf + "]\nHomNFeInutilizacao4=" + endereco +
                                                  "\nHomCadConsultaCadastro4=" + endereco + "\n"));
    }
    bool ComSchemas() const { return std::filesystem::exists(Schemas); } // the published ones

    const std::string Schemas;

private:
    TPastaTemporaria Pasta;
    std::unique_ptr<TServidor> Servidor;
};
