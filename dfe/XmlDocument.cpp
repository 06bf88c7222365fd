#include "dfe/XmlDocument.h"
