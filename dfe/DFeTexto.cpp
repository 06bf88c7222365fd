#include "dfe/DFeTexto.h"
