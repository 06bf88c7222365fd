#pragma once

class TBanco;

// Makes the tables of an empty database and brings older ones up to date, one workstation at a time.
void preparar_estrutura(TBanco &banco);
void preparar_estrutura_estacao(TBanco &banco);
