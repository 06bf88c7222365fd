#include "app/dados/Registros.h"

#include "dfe/DFeTexto.h"
#include <cmath>

QString TRascunho::detalhes() const
{
    QString texto;
    for (const double valor : {aliquotapis, aliquotacofins, valorinss, valorir, valorcsll, outrasretencoes})
        texto += QString::number(valor, 'f', 4) + ' ';
    return texto + outras_infos.trimmed();
}

double TRascunho_linha::vl_total() const { return Arredondar((qtde == 0 ? 1 : qtde) * valor_servico); }
double TRascunho_linha::vl_desconto_condicionado() const { return Arredondar(vl_total() * DescontoCondicionado / 100); }
double TRascunho_linha::vl_desconto_incondicionado() const
{
    return Arredondar(vl_total() * DescontoIncondicionado / 100);
}
double TRascunho_linha::vl_liquido_total() const
{
    return Arredondar(vl_total() - vl_desconto_condicionado() - vl_desconto_incondicionado());
}

double TVenda::vl_descontos_geral() const
{
    if (servicos <= 0 || desconto <= 0)
        return 0;
    const bool em_reais = std::abs(servicos - desconto - total) < 0.005;
    return em_reais ? desconto / servicos * 100 : desconto;
}

double TVenda_linha::total_bruto() const { return Arredondar(valor * qtde); }
double TVenda_linha::total_liquido() const { return Arredondar(vlliquido * qtde); }
