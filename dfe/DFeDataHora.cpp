#include "dfe/DFeDataHora.h"
