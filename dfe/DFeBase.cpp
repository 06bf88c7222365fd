#include "dfe/DFeBase.h"
