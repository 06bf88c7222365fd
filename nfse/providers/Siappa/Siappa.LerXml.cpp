#include "nfse/providers/Siappa/Siappa.h"
#include "nfse/layouts/proprios/TributosRetidos.h"

bool TNFSeR_Siappa::LerXml()
{
    return LerDocumento(
        [](const std::string &, TXmlNode raiz) {
            return raiz.LocalName() == "NFS_E_XML" || Filho(raiz, "Detalhes_NFS_e") ? txmlNFSe : txmlRPS;
        },
        [this](TXmlNode raiz) { return LerXmlRps(raiz); }, [this](TXmlNode raiz) { return LerXmlNfse(raiz); });
}

bool TNFSeR_Siappa::LerXmlRps(TXmlNode raiz)
{
    const auto texto = [&](const std::string &nome) { return Texto(raiz, "ws_001_in_" + nome); };
    NFSe->Prestador.IdentificacaoPrestador.CpfCnpj = texto("prest_cnpj");

    TDadosTomador &tomador = NFSe->Tomador;
    tomador.IdentificacaoTomador.CpfCnpj = texto("tom_cpf_cnpj");
    tomador.RazaoSocial = texto("tom_nome_rso");
    tomador.Endereco.TipoLogradouro = texto("tom_end_log_tip");
    tomador.Endereco.Endereco = texto("tom_end_log_des");
    tomador.Endereco.Numero = texto("tom_end_nro");
    tomador.Endereco.Complemento = texto("tom_end_compl");
    tomador.Endereco.Bairro = texto("tom_end_bairro");
    tomador.Endereco.xMunicipio = texto("tom_end_cidade");
    tomador.Endereco.UF = texto("tom_end_uf");
    tomador.Endereco.CEP = texto("tom_end_cep");
    tomador.Contato.Email = texto("tom_e_mail");

    TDadosServico &servico = NFSe->Servico;
    servico.ItemListaServico = texto("nfse_cod_atividade");
    NFSe->OutrasInformacoes = RestaurarQuebras(texto("nfse_desc_resumida"));
    servico.Discriminacao = RestaurarQuebras(texto("nfse_desc_detalhada"));
    servico.Valores.ValorServicos = Decimal(raiz, "ws_001_in_nfse_valor_bruto");
    servico.Valores.ValorDeducoes = Decimal(raiz, "ws_001_in_nfse_valor_deducoes");
    servico.Valores.Aliquota = Decimal(raiz, "ws_001_in_nfse_aliquota_aplicada");
    const std::string &cidade = FpAOwner->ConfigGeral.CodIBGE;
    NFSe->Prestador.Endereco.CodigoMunicipio = cidade;
    servico.CodigoMunicipio = texto("nfse_local_retencao") == "S" ? cidade : CidadeNaoDita;
    return true;
}

bool TNFSeR_Siappa::LerXmlNfse(TXmlNode raiz)
{
    const TXmlNode cabecalho = Filho(raiz, "cabecalho");
    if (!cabecalho)
        return true;
    NFSe->Prestador.IdentificacaoPrestador.CpfCnpj = Texto(cabecalho, "Cab_CNPJ");
    const TXmlNode registro = Filho(Filho(raiz, "Detalhes_NFS_e"), "Reg_NFS_E");
    if (!registro)
        return true;

    NFSe->Competencia = NFSe->DataEmissao =
        TextoParaData(Texto(registro, "NFS_E_DATA_HORA_CAD"), "dd/mm/yyyy hh:nn:ss");
    NFSe->Numero = Texto(registro, "NFS_E_NRO");
    NFSe->SeriePrestacao = Texto(registro, "NFS_E_SERIE");
    NFSe->CodigoVerificacao = Texto(registro, "NFS_E_COD_VALIDACAO");
    NFSe->SituacaoNfse = Texto(registro, "NFS_E_STATUS") == "C" ? snCancelado : snNormal;
    LerTomador(registro);
    NFSe->Servico.Discriminacao = RestaurarQuebras(Texto(registro, "NFS_E_DES_DET"));

    TValores &valores = NFSe->Servico.Valores;
    valores.ValorLiquidoNfse = valores.ValorServicos = Decimal(registro, "NFS_E_VLR_BRUTO");
    valores.ValorIss = Decimal(registro, "NFS_E_VLR_ISSQN");
    valores.BaseCalculo = Decimal(registro, "NFS_E_VLR_BASE_CALC");
    valores.Aliquota = Decimal(registro, "NFS_E_ALQ_APL");
    TotalizarValores(valores);
    NFSe->OutrasInformacoes = RestaurarQuebras(Texto(registro, "NFS_E_DES_RES"));
    LerCampoLink();
    return true;
}

void TNFSeR_Siappa::LerTomador(TXmlNode registro)
{
    TEndereco &endereco = NFSe->Tomador.Endereco;
    NFSe->Tomador.IdentificacaoTomador.CpfCnpj = Texto(registro, "NFS_E_TOM_CPF_CNPJ");
    NFSe->Tomador.RazaoSocial = Texto(registro, "NFS_E_TOM_NOME_RSO");
    endereco.TipoLogradouro = Texto(registro, "NFS_E_TOM_END_TLG");
    endereco.Endereco = Texto(registro, "NFS_E_TOM_END_LOG");
    endereco.Numero = Texto(registro, "NFS_E_TOM_END_NRO");
    endereco.Complemento = Texto(registro, "NFS_E_TOM_END_COM");
    endereco.Bairro = Texto(registro, "NFS_E_TOM_END_BAI");
    endereco.CEP = Texto(registro, "NFS_E_TOM_END_CEP");
    endereco.xMunicipio = Texto(registro, "NFS_E_TOM_END_CID");
    endereco.UF = Texto(registro, "NFS_E_TOM_END_UF");
    endereco.xPais = Texto(registro, "NFS_E_TOM_PAIS_NOM");
}
