#pragma once

#include "app/externos/NFe.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXDANFSeClass.h"

#include <memory>
#include <optional>

class Tdm;

// The NFS-e data module: the engine's component with its printer, set up from the tables before each use.
class Tdmnfse {
public:
    explicit Tdmnfse(std::unique_ptr<TNFSeXDANFSeClass> impressor);

    TNFSeX nfse;
    std::unique_ptr<TNFSeXDANFSeClass> danfse;
    TNFe nfe{nfse.SSL, nfse.Configuracoes}; // certificate and environment as nfse has them

    // Company, certificate, environment, folders and printer as they stand in the tables now. Always the national
    // layout: whatever the city, invoices of this program go through the national service. An archived invoice brings
    // the environment that it was sent to: the settings may name the other one now.
    void configurar_componente_nfse(Tdm &dm, std::optional<int> ambiente = {});
};

// The program's one NFS-e module; main() makes it.
Tdmnfse &dmnfse();
void definir_dmnfse(Tdmnfse *modulo);
