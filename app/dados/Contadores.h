#pragma once

class TBanco;

// Read and raised in one statement: never the same number twice.
int proximo_dps(TBanco &banco);
int proximo_movimento(TBanco &banco);
int proximo_cliente_sequencial(TBanco &banco);

// For a company that issued with another program before: the number that the next DPS gets.
void definir_proximo_dps(TBanco &banco, int numero);
