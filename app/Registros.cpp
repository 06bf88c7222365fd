#include "app/Registros.h"

#include <cmath>

double TVenda::vl_descontos_geral() const
{
    if (servicos <= 0 || desconto <= 0)
        return 0;
    const bool em_reais = std::abs(servicos - desconto - total) < 0.005;
    return em_reais ? desconto / servicos * 100 : desconto;
}
