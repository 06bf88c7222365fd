#include "nfse/providers/SigISSWeb/SigISSWeb.h"

sigissweb::TCampos sigissweb::CamposDoTomador(TDadosTomador &tomador)
{
    return {{"ie_destinatario", 1, 16, tomador.IdentificacaoTomador.InscricaoEstadual},
            {"im_destinatario", 1, 16, tomador.IdentificacaoTomador.InscricaoMunicipal},
            {"razao_social_destinatario", 1, 60, tomador.RazaoSocial},
            {"endereco_destinatario", 1, 60, tomador.Endereco.Endereco},
            {"numero_ende_destinatario", 1, 10, tomador.Endereco.Numero},
            {"complemento_ende_destinatario", 1, 60, tomador.Endereco.Complemento},
            {"bairro_destinatario", 1, 60, tomador.Endereco.Bairro},
            {"cep_destinatario", 1, 8, tomador.Endereco.CEP},
            {"cidade_destinatario", 1, 60, tomador.Endereco.xMunicipio},
            {"uf_destinatario", 2, 2, tomador.Endereco.UF},
            {"pais_destinatario", 1, 60, tomador.Endereco.xPais},
            {"fone_destinatario", 1, 10, tomador.Contato.Telefone, 0},
            {"email_destinatario", 1, 100, tomador.Contato.Email}};
}

sigissweb::TCampos sigissweb::CamposDoIntermediario(TDadosIntermediario &intermediario)
{
    return {{"ie_intermediario", 1, 14, intermediario.Identificacao.InscricaoEstadual},
            {"im_intermediario", 1, 14, intermediario.Identificacao.InscricaoMunicipal},
            {"razao_social_intermediario", 1, 60, intermediario.RazaoSocial},
            {"endereco_intermediario", 1, 60, intermediario.Endereco.Endereco},
            {"numero_ende_intermediario", 1, 60, intermediario.Endereco.Numero},
            {"complemento_ende_intermediario", 1, 60, intermediario.Endereco.Complemento},
            {"bairro_intermediario", 1, 60, intermediario.Endereco.Bairro},
            {"cep_intermediario", 1, 60, intermediario.Endereco.CEP},
            {"cidade_intermediario", 1, 60, intermediario.Endereco.xMunicipio},
            {"uf_intermediario", 2, 2, intermediario.Endereco.UF},
            {"pais_intermediario", 1, 60, intermediario.Endereco.xPais},
            {"fone_intermediario", 1, 60, intermediario.Contato.Telefone},
            {"email_intermediario", 1, 60, intermediario.Contato.Email}};
}

sigissweb::TCampos sigissweb::CamposDaObra(TDadosConstrucaoCivil &obra)
{
    return {{"cep_obra", 9, 9, obra.Endereco.CEP},
            {"cidade_obra", 1, 60, obra.Endereco.xMunicipio},
            {"uf_obra", 2, 2, obra.Endereco.UF},
            {"bairro_obra", 1, 60, obra.Endereco.Bairro},
            {"logradouro_obra", 1, 60, obra.Endereco.Endereco},
            {"logradouro_numero_obra", 1, 10, obra.Endereco.Numero},
            {"insc_imobiliaria_fiscal_obra", 1, 60, obra.Art},
            {"cno_obra", 1, 60, obra.CodigoObra}};
}
