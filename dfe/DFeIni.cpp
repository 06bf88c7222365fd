#include "dfe/DFeIni.h"
