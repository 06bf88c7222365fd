#include "dfe/DFeConversao.h"
