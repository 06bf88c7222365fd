#include "dfe/DFeSSL.h"
#include "tests/apoio/Apoio.h"

#include <filesystem>

#include <gmock/gmock.h>

using testing::AllOf;
using testing::HasSubstr;

namespace {

const std::string Principal = R"(<?xml version="1.0" encoding="UTF-8"?>
<xs:schema xmlns:xs="http://www.w3.org/2001/XMLSchema" xmlns="urn:nota" targetNamespace="urn:nota"
    elementFormDefault="qualified">
  <xs:include schemaLocation="tipos%20simples.xsd"/>
  <xs:import namespace="urn:outro" schemaLocation="http://schemas.invalid/x/outro.xsd"/>
  <xs:element name="nota"><xs:complexType><xs:sequence>
    <xs:element name="serie" type="TSerie"/>
    <xs:element name="valor" type="xs:decimal" minOccurs="0"/>
  </xs:sequence></xs:complexType></xs:element>
</xs:schema>)";

const std::string Tipos = R"(<xs:schema xmlns:xs="http://www.w3.org/2001/XMLSchema">
  <xs:simpleType name="TSerie"><xs:restriction base="xs:string">
    <xs:pattern value="^(?:[0-9]{1,3}|[^0-9$][$])$"/>
  </xs:restriction></xs:simpleType></xs:schema>)";

const std::string Outro = R"(<xs:schema xmlns:xs="http://www.w3.org/2001/XMLSchema" targetNamespace="urn:outro"/>)";

class Validacao : public testing::Test {
protected:
    bool Validar(const std::string &xml, const std::string &schema)
    {
        return SSL.Validar(xml, schema, Mensagem, &Situacao);
    }

    TPastaTemporaria Pasta;
    TConfiguracoes Configuracoes;
    TDFeSSL SSL{Configuracoes};
    std::string Mensagem;
    TSituacaoSchema Situacao = ssUsado;
};

TEST_F(Validacao, PadroesComAncorasTambemEmArquivosIncluidos)
{
    const std::string schema = Pasta.Gravar("esquemas ção/nota.xsd", Principal);
    Pasta.Gravar("esquemas ção/tipos simples.xsd", Tipos);
    Pasta.Gravar("esquemas ção/outro.xsd", Outro);
    struct TCaso {
        const char *Serie;
        bool Valida;
    };
    for (const TCaso &c :
         {TCaso{"900", true}, TCaso{"A$", true}, TCaso{"9000", false}, TCaso{"^900$", false}, TCaso{"$$", false}}) {
        const std::string xml = std::string("<nota xmlns=\"urn:nota\"><serie>") + c.Serie + "</serie></nota>";
        EXPECT_EQ(Validar(xml, schema), c.Valida) << c.Serie << ": " << Mensagem;
        EXPECT_EQ(Situacao, ssUsado);
        EXPECT_EQ(Mensagem.empty(), c.Valida);
    }
    EXPECT_FALSE(Validar("<nota xmlns=\"urn:nota\"><serie>1</serie><valor>1,5</valor><x/></nota>", schema));
    EXPECT_THAT(Mensagem, AllOf(HasSubstr("Elemento 'valor': '1,5' não é um valor válido"),
                                HasSubstr("Elemento 'x': Este elemento não é esperado aqui.")));
    EXPECT_FALSE(Validar("<nota", schema));
    EXPECT_THAT(Mensagem, HasSubstr("não é um XML válido"));
    EXPECT_EQ(Situacao, ssUsado);
}

TEST_F(Validacao, SchemaQueNaoServeNaoCondenaODocumento)
{
    EXPECT_FALSE(Validar("<a/>", Pasta.Caminho() + "/falta.xsd"));
    EXPECT_EQ(Situacao, ssAusente);
    EXPECT_THAT(Mensagem, HasSubstr(Pasta.Caminho() + "/falta.xsd"));

    for (const std::string &conteudo : {std::string("lixo"), std::string(), Principal}) { // the last lacks its types
        const std::string schema = Pasta.Gravar("ruim" + std::to_string(conteudo.size()) + ".xsd", conteudo);
        EXPECT_FALSE(Validar("<a/>", schema));
        EXPECT_EQ(Situacao, ssInvalido);
        EXPECT_THAT(Mensagem, HasSubstr(schema));
    }
}

std::string_view DoPrograma(std::string_view nome)
{
    return nome == "Nota/nota.xsd"            ? std::string_view(Principal)
           : nome == "Nota/tipos simples.xsd" ? std::string_view(Tipos)
                                              : std::string_view();
}

TEST_F(Validacao, SchemasQueOProgramaTraz)
{
    const std::string xml = "<nota xmlns=\"urn:nota\"><serie>900</serie></nota>";
    EXPECT_TRUE(SSL.Validar(xml, "Nota/nota.xsd", Mensagem, &Situacao, &DoPrograma)) << Mensagem;
    EXPECT_FALSE(SSL.Validar("<x/>", "Nota/nota.xsd", Mensagem, &Situacao, &DoPrograma));
    EXPECT_EQ(Situacao, ssUsado);
    EXPECT_FALSE(SSL.Validar(xml, "Nota/outra.xsd", Mensagem, &Situacao, &DoPrograma));
    EXPECT_EQ(Situacao, ssAusente);
}

TEST_F(Validacao, SchemasNacionaisPublicados)
{
    const std::string pasta = std::string(PASTA_REFERENCIA) + "/schemas/nacional/1.01/";
    if (!std::filesystem::exists(pasta)) {
        GTEST_SKIP() << "published schemas not at hand: " << pasta;
    }
    for (const char *arquivo : {"DPS_v1.01.xsd", "NFSe_v1.01.xsd", "pedRegEvento_v1.01.xsd", "evento_v1.01.xsd"}) {
        EXPECT_FALSE(Validar("<DPS xmlns=\"http://www.sped.fazenda.gov.br/nfse\"/>", pasta + arquivo));
        EXPECT_EQ(Situacao, ssUsado) << arquivo << Mensagem;
    }
}

} // namespace
