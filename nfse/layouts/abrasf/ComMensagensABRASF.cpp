#include "nfse/layouts/abrasf/ComMensagensABRASF.Corpo.h"

template class TComMensagensABRASF<TNFSeXProvider>;
