#include "nfse/tables/CodigosMunicipios.h"

#include <gtest/gtest.h>

#include <fstream>
#include <limits>

TEST(CodigosMunicipios, ConvertemTodosOsParesNosDoisSentidos)
{
    std::ifstream arquivo(PASTA_PROJETO "/data/CodigosMunicipios.txt");
    std::string ibge, tom;
    int pares = 0;
    for (; arquivo >> ibge >> tom; ++pares) {
        ASSERT_EQ(CodIBGEToCodTOM(std::stoi(ibge)), tom);
        ASSERT_EQ(CodTOMToCodIBGE(tom), ibge);
    }
    EXPECT_EQ(pares, 5571);
}

// The program's table was made from this one, which has the names of the cities too.
TEST(CodigosMunicipios, SaoOsPublicados)
{
    std::ifstream arquivo(PASTA_REFERENCIA "/data/municipios.csv");
    std::string ibge, tom, resto;
    if (!std::getline(arquivo, resto))
        GTEST_SKIP() << "list of cities not found in " PASTA_REFERENCIA;
    int pares = 0;
    for (; std::getline(arquivo, ibge, ',') && std::getline(arquivo, tom, ',') && std::getline(arquivo, resto); ++pares)
        EXPECT_EQ(CodIBGEToCodTOM(std::stoi(ibge)), tom) << resto;
    EXPECT_EQ(pares, 5571);
}

TEST(CodigosMunicipios, DaoOTOMDoCodigoIBGE)
{
    struct TCaso {
        std::int32_t IBGE;
        std::string_view TOM;
    };
    for (const TCaso &c : {
             TCaso{1100015, "0033"},
             TCaso{1100106, "0001"},
             TCaso{3304557, "6001"},
             TCaso{3550308, "7107"},
             TCaso{5003157, "9997"},
             TCaso{5101837, "0000"},
             TCaso{5222302, "1068"},
             TCaso{5300108, "9701"},
             // a TOM code stays what it is
             TCaso{1, "1"},
             TCaso{33, "33"},
             TCaso{9999, "9999"},
             // no city
             TCaso{0, ""},
             TCaso{-1, ""},
             TCaso{10000, ""},
             TCaso{1100014, ""},
             TCaso{1100016, ""},
             TCaso{5222303, ""},
             TCaso{5300109, ""},
             TCaso{9999999, ""},
             TCaso{10000000, ""},
             TCaso{std::numeric_limits<std::int32_t>::max(), ""},
             TCaso{std::numeric_limits<std::int32_t>::min(), ""},
         })
        EXPECT_EQ(CodIBGEToCodTOM(c.IBGE), c.TOM) << c.IBGE;
}

TEST(CodigosMunicipios, DaoOIBGEDoCodigoTOM)
{
    struct TCaso {
        std::string_view TOM, IBGE;
    };
    for (const TCaso &c : {
             TCaso{"33", "1100015"},
             TCaso{"  33", "1100015"},
             TCaso{"0", "5101837"},
             TCaso{"9997", "5003157"},
             TCaso{"319", "-1"},
             TCaso{"9996", "-1"},
             TCaso{"9998", "-1"},
             TCaso{"10000", "-1"},
             TCaso{"-1", "-1"},
             TCaso{"99999999999999999999", "-1"},
             // never taken for the city with the code 0000
             TCaso{"", "-1"},
             TCaso{"  ", "-1"},
             TCaso{"33 ", "-1"},
             TCaso{"abc", "-1"},
         })
        EXPECT_EQ(CodTOMToCodIBGE(c.TOM), c.IBGE) << '"' << c.TOM << '"';
}
