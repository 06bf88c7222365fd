#include "app/geral/Inscricoes.h"
#include "app/geral/Textos.h"
#include <gtest/gtest.h>

TEST(Documentos, CpfECnpj)
{
    struct TCaso {
        const char *digitado, *formatado;
    };
    for (const TCaso &c : {
             TCaso{"52998224725", "529.982.247-25"},
             TCaso{"529.982.247-25", "529.982.247-25"},
             TCaso{"52998224724", ""},
             TCaso{"11111111111", ""},
             TCaso{"11222333000181", "11.222.333/0001-81"},
             TCaso{"11.222.333/0001-82", ""},
             TCaso{"12abc34501de35", "12.ABC.345/01DE-35"}, // form of 2026
             TCaso{"12.ABC.345/01DE-36", ""},
             TCaso{"00000000000000", ""},
             TCaso{"1122233300018", ""},
         }) {
        SCOPED_TRACE(c.digitado);
        const QString formatado = formatar_documento(c.digitado);
        EXPECT_EQ(documento_valido(c.digitado), *c.formatado != 0);
        EXPECT_EQ((cpf_valido(c.digitado) || cnpj_valido(c.digitado)) ? formatado : QString(""), c.formatado);
    }
    EXPECT_TRUE(documento_valido(""));
}

TEST(Documentos, InscricaoEstadual)
{
    struct TCaso {
        const char *uf, *digitada, *formatada; // null: refused
    };
    for (const TCaso &c : {
             TCaso{"AC", "0100482300112", "01.004.823/001-12"},
             TCaso{"AM", "06.301.154-9", "06.301.154-9"},
             TCaso{"BA", "123456-63", "123456-63"},
             TCaso{"BA", "1234567-48", "1234567-48"},
             TCaso{"BA", "1623456-51", "1623456-51"},
             TCaso{"BA", "5337786-92", "5337786-92"},
             TCaso{"BA", "1234567-49", nullptr},
             TCaso{"CE", "06.105.848-3", "06.105.848-3"},
             TCaso{"DF", "07.468.935/001-97", "07.468.935/001-97"},
             TCaso{"GO", "10.987.654-7", "10.987.654-7"},
             TCaso{"MG", "062.307.904/0081", "062.307.904/0081"},
             TCaso{"MG", "39105610079", "003.910.561/0079"}, // zeros in front dropped
             TCaso{"MG", "0623079040082", nullptr},
             TCaso{"MS", "28.105.553-0", "28.105.553-0"},
             TCaso{"MT", "13.181.988-7", "0013181988-7"},
             TCaso{"PA", "15.999.999-5", "15.999.999-5"},
             TCaso{"PB", "16.092.237-2", "16.092.237-2"},
             TCaso{"PE", "0321418-40", "0321418-40"},
             TCaso{"PE", "18.1.001.0000004-9", "18.1.001.0000004-9"},
             TCaso{"PI", "19.401.448-7", "19.401.448-7"},
             TCaso{"PR", "123.45678-50", "123.45678-50"},
             TCaso{"PR", "1234567851", nullptr},
             TCaso{"RJ", "81.380.02-3", "81.380.02-3"},
             TCaso{"RN", "20.055.199-0", "20.055.199-0"},
             TCaso{"RN", "20.0.040.040-0", "20.0.040.040-0"},
             TCaso{"RO", "0000000062521-3", "0000000062521-3"},
             TCaso{"RO", "101.62521-3", "101.62521-3"},
             TCaso{"RR", "24.003.429-0", "24.003.429-0"},
             TCaso{"RS", "224/3658792", "224/3658792"},
             TCaso{"SC", "255.266.626", "255.266.626"},
             TCaso{"SP", "110.042.490.114", "110.042.490.114"},
             TCaso{"SP", "110042490115", nullptr},
             TCaso{"SP", "P-01100424.3/002", "P-01100424.3/002"},
             TCaso{"TO", "29.01.022783-6", "29.01.022783-6"},
             TCaso{"TO", "29.022.783-6", "29.022.783-6"},
             TCaso{"ES", "123 nova", "123 nova"}, // uncertain rules: as typed
             TCaso{"SP", "isento", "ISENTO"},
             TCaso{"", "110042490114", nullptr},
         }) {
        SCOPED_TRACE(std::string(c.uf) + " " + c.digitada);
        EXPECT_EQ(ie_valida(c.digitada, c.uf), c.formatada != nullptr);
        EXPECT_EQ(formatar_ie(c.digitada, c.uf), QString(c.formatada));
    }
}

TEST(Geral, NumerosComoOOperadorOsEscreve)
{
    struct TCaso {
        const char *texto;
        double valor;
        const char *dinheiro;
    };
    for (const TCaso &c : {
             TCaso{"", 0, "0,00"},
             TCaso{"1.234.567,891", 1234567.891, "1.234.567,89"},
             TCaso{"  12,5", 12.5, "12,50"},
             TCaso{"-1.000,005", -1000.005, "-1.000,01"},
             TCaso{"R$ 999,999", 999.999, "1.000,00"},
         }) {
        SCOPED_TRACE(c.texto);
        EXPECT_DOUBLE_EQ(texto_para_valor(c.texto), c.valor);
        EXPECT_EQ(formatar_valor(c.valor), QString(c.dinheiro).rightJustified(14));
    }
    EXPECT_EQ(formatar_valor5(0.1), "          0,10000");
    EXPECT_EQ(formatar_quantidade_texto("1234,5"), "     1.234,500");
    EXPECT_EQ(valor_para_sql(1234.5), "1234.50000");
    EXPECT_EQ(zeros_esquerda(123456, 4), "3456");
    EXPECT_EQ(digito_ean13("789100031550"), "7");
    EXPECT_EQ(sem_acentos("  São João d'Aliança "), "SAO JOAO D'ALIANCA");
    EXPECT_FALSE(data_valida("31/02/2026"));
    EXPECT_TRUE(data_valida("29/02/2028"));
    EXPECT_EQ(codigo_uf("PR"), 41);
    EXPECT_EQ(codigo_uf("pr"), 0);
}
