#include "dfe/DFeJson.h"
