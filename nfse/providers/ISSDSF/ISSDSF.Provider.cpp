#include "nfse/layouts/proprios/ISSDSF.h"

// The layout as it stands, with its service.
template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderISSDSF>(TNFSeX &);
