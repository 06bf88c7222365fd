#include "nfse/providers/Siappa/Siappa.h"
#include "dfe/DFeTexto.h"
#include "nfse/model/ElementoXml.h"

// Without a code for the place of the service, the taker's city stands for it.
bool TNFSeW_Siappa::PrestadoNoMunicipio() const
{
    const std::string &local = NFSe->Servico.CodigoMunicipio;
    return NFSe->Prestador.Endereco.CodigoMunicipio ==
           (local.size() == 7 ? local : NFSe->Tomador.Endereco.CodigoMunicipio);
}

bool TNFSeW_Siappa::GerarXml()
{
    NFSe->InfID.ID = NFSe->IdentificacaoRps.Numero;

    const TDadosTomador &tomador = NFSe->Tomador;
    const TEndereco &endereco = tomador.Endereco;
    const TDadosServico &servico = NFSe->Servico;
    const std::string cnpj = SoLetrasENumeros(NFSe->Prestador.IdentificacaoPrestador.CpfCnpj, true);
    const std::string documento = SoLetrasENumeros(tomador.IdentificacaoTomador.CpfCnpj, true);
    const std::string resumo = NFSe->OutrasInformacoes.empty() ? "VIDE DESCRICAO DETALHADA" : NFSe->OutrasInformacoes;
    const bool noMunicipio = PrestadoNoMunicipio();

    TElementoXml no(*this, "Sdt_ws_001_in_gera_nfse_token");
    Document.SetRoot(no);
    const auto credencial = [&](const char *nome, int maximo, const std::string &valor) {
        no.Grupo(AddNode(tcStrOrig, "#1", nome, 1, maximo, 1, valor, {}, false));
    };
    credencial("ws_001_in_prest_insc_seq", 8, Usuario);
    no.Campo(tcStr, "ws_001_in_prest_cnpj", 14, 14, 1, cnpj);
    credencial("ws_001_in_prest_ws_senha", 20, Senha);
    credencial("ws_001_in_prest_ws_token", 20, ChaveAutoriz);
    no.Texto("ws_001_in_tom_nat", 1, 1, documento.size() > 11 ? "J" : "F");
    no.Campo(tcStr, "ws_001_in_tom_cpf_cnpj", 11, 14, 1, documento);
    no.Texto("ws_001_in_tom_nome_rso", 50, 1, tomador.RazaoSocial);
    no.Texto("ws_001_in_tom_end_log_tip", 3, 1, endereco.TipoLogradouro);
    no.Texto("ws_001_in_tom_end_log_des", 50, 1, endereco.Endereco);
    no.Texto("ws_001_in_tom_end_nro", 5, 1, endereco.Numero);
    no.Texto("ws_001_in_tom_end_compl", 20, 1, endereco.Complemento);
    no.Texto("ws_001_in_tom_end_bairro", 20, 1, endereco.Bairro);
    no.Texto("ws_001_in_tom_end_cidade", 50, 1, endereco.xMunicipio);
    no.Campo(tcStr, "ws_001_in_tom_end_uf", 2, 2, 1, endereco.UF);
    no.Campo(tcStr, "ws_001_in_tom_end_cep", 8, 8, 1, endereco.CEP);
    no.Texto("ws_001_in_tom_e_mail", 100, 0, tomador.Contato.Email);
    no.Texto("ws_001_in_nfse_cod_atividade", 4, 1, servico.ItemListaServico);
    no.Texto("ws_001_in_nfse_desc_resumida", 100, 1, resumo);
    no.Texto("ws_001_in_nfse_desc_detalhada", 1000, 1, TrocarQuebras(servico.Discriminacao));
    no.Campo(tcDe2, "ws_001_in_nfse_valor_bruto", 1, 18, 1, servico.Valores.ValorServicos);
    no.Campo(tcDe2, "ws_001_in_nfse_valor_deducoes", 1, 18, 0, servico.Valores.ValorDeducoes);
    no.Texto("ws_001_in_nfse_local_retencao", 1, 1, noMunicipio ? "S" : "N");
    no.Campo(tcDe2, "ws_001_in_nfse_aliquota_aplicada", 1, 8, noMunicipio ? -1 : 0, servico.Valores.Aliquota);
    no.Texto("ws_001_in_nfse_opcao_envio_e_mail", 1, 1, tomador.Contato.Email.empty() ? "N" : "S");
    no.Texto("ws_001_in_opcao_execucao", 1, 1, siappa::OpcaoDeExecucao(Ambiente));
    return true;
}
