#include "dfe/DFeArquivos.h"
