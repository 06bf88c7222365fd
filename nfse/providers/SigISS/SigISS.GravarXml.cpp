#include "nfse/providers/SigISS/SigISS.h"

namespace {

void Quantia(TElementoXml &rps, std::string_view nome, int ocorrencias, double valor)
{
    rps.Campo(tcDe4, nome, 1, 15, ocorrencias, valor);
}

void Data(TElementoXml &rps, std::string_view dia, std::string_view mes, std::string_view ano, TDataHora data)
{
    rps.Texto(dia, 2, 0, DataParaTexto(data, "dd"));
    rps.Texto(mes, 2, 0, DataParaTexto(data, "mm"));
    rps.Texto(ano, 4, 0, DataParaTexto(data, "yyyy"));
}

} // namespace

bool TNFSeW_SigISS::GerarXml()
{
    Opcoes.DecimalChar = ",";
    TXmlNode raiz = CreateElement("GerarNota");
    raiz.SetNamespace(FpAOwner->ConfigMsgDados.XmlRps.xmlns, PrefixoPadrao);
    Document.SetRoot(raiz);

    const std::string id = std::string(15, '0') + NFSe->IdentificacaoRps.NumeroESerie();
    NFSe->InfID.ID = UltimosCaracteres(id, 15);

    TElementoXml rps(*this, "DescricaoRps");
    GerarDescricaoRps(rps);
    raiz.AppendChild(rps);
    return true;
}

void TNFSeW_SigISS::GerarDescricaoRps(TElementoXml &rps)
{
    const TValores &v = NFSe->Servico.Valores;
    const bool conjugada = NFSe->IdentificacaoRps.Tipo == trNFConjugada;
    GerarInscricoes(rps);
    GerarSenha(rps);
    DoPrestador(rps).Texto("crc", 10, 1, NFSe->Prestador.crc);
    DoPrestador(rps).Texto("crc_estado", 2, 1, NFSe->Prestador.crc_estado);
    DoPrestador(rps).Campo(tcDe4, "aliquota_simples", 1, 15, 0, v.AliquotaSN);
    rps.Campo(tcInt, "id_sis_legado", 1, 15, 0, NFSe->id_sis_legado);
    GerarServico(rps);
    GerarDescricaoETomador(rps, true);
    if (!conjugada)
        GerarIdentificacaoRps(rps);
    GerarRpsSubstituido(rps);
    rps.Texto("outro_municipio", 60, 0, NFSe->Servico.xMunicipioIncidencia);
    rps.Texto("cod_outro_municipio", 7, 0, SoNumeros(NFSe->Servico.CodigoMunicipio));
    GerarRetencoes(rps, 1);
    Quantia(rps, "pis", 1, v.ValorPis);
    Quantia(rps, "cofins", 1, v.ValorCofins);
    Quantia(rps, "inss", 1, v.ValorInss);
    Quantia(rps, "irrf", 1, v.ValorIr);
    Quantia(rps, "csll", 1, v.ValorCsll);
    if (conjugada)
        Data(rps, "dia_prest_servico", "mes_prest_servico", "ano_prest_servico", NFSe->DataEmissaoRps);
    GerarNbsEComercioExterior(rps);
}

void TNFSeW_SigISS103::GerarDescricaoRps(TElementoXml &rps)
{
    const TDadosServico &servico = NFSe->Servico;
    const TValores &v = servico.Valores;
    GerarInscricoes(rps);
    DoPrestador(rps).Texto("cpf", 14, 1, SoNumeros(Usuario));
    GerarSenha(rps);
    DoPrestador(rps).Valor("aliquota", 1, v.Aliquota);
    GerarServico(rps);
    Quantia(rps, "ir", 0, v.ValorIr);
    Quantia(rps, "pis", 0, v.ValorPis);
    Quantia(rps, "cofins", 0, v.ValorCofins);
    Quantia(rps, "csll", 0, v.ValorCsll);
    Quantia(rps, "inss", 0, v.ValorInss);
    GerarRetencoes(rps, 0);
    rps.Texto("cod_municipio_prestacao_servico", 7, 0, SoNumeros(servico.CodigoMunicipio), "Código IBGE do município");
    rps.Campo(tcInt, "cod_pais_prestacao_servico", 4, 4, 0, servico.CodigoPais, "Código do País");
    rps.Campo(tcInt, "cod_municipio_incidencia", 7, 7, 0, servico.MunicipioIncidencia, "Municipio de Incidencia");
    GerarDescricaoETomador(rps, false);
    GerarIdentificacaoRps(rps);
    GerarRpsSubstituido(rps);
    GerarNbsEComercioExterior(rps);
}

void TNFSeW_SigISS::GerarInscricoes(TElementoXml &rps)
{
    const TIdentificacao &prestador = NFSe->Prestador.IdentificacaoPrestador;
    rps.Texto("ccm", 15, 0, SoNumeros(prestador.InscricaoMunicipal));
    DoPrestador(rps).Texto("cnpj", 14, 1, sigiss::SemPontuacao(prestador.CpfCnpj));
}

void TNFSeW_SigISS::GerarSenha(TElementoXml &rps) { rps.Grupo(AddCredencial("#2", "senha", 10, 1, Senha, "Senha")); }

void TNFSeW_SigISS::GerarServico(TElementoXml &rps)
{
    rps.Texto("servico", 15, 1, SoNumeros(NFSe->Servico.ItemListaServico));
    rps.Texto("codigo_obra", 15, 0, NFSe->ConstrucaoCivil.CodigoObra, "Código da Obra");
    rps.Texto("obra_art", 15, 0, NFSe->ConstrucaoCivil.Art, "Arte");
    rps.Texto("situacao", 2, 1, FpAOwner->SituacaoTribToStr(NFSe->SituacaoTrib));
    Quantia(rps, "valor", 1, NFSe->Servico.Valores.ValorServicos);
    Quantia(rps, "base", 1, NFSe->Servico.Valores.BaseCalculo);
}

void TNFSeW_SigISS::GerarDescricaoETomador(TElementoXml &rps, bool comFantasia)
{
    rps.Texto("descricaoNF", 150, 1, TrocarQuebras(NFSe->Servico.Discriminacao));
    rps.Texto("tomador_tipo", 1, 1, FpAOwner->TipoPessoaToStr(NFSe->Tomador.IdentificacaoTomador.Tipo));
    for (const sigiss::TCampo &c : sigiss::CamposDoTomador(NFSe->Tomador, comFantasia))
        rps.Texto(c.Nome, c.Maximo, c.Ocorrencias, c.Forma ? c.Forma(c.Valor) : c.Valor);
}

void TNFSeW_SigISS::GerarIdentificacaoRps(TElementoXml &rps)
{
    rps.Texto("rps_num", 15, 0, SoNumeros(NFSe->IdentificacaoRps.Numero));
    rps.Texto("rps_serie", 3, 0, NFSe->IdentificacaoRps.Serie);
    rps.Texto("rps_tipo", 1, 0, FpAOwner->TipoRPSToStr(NFSe->IdentificacaoRps.Tipo));
    Data(rps, "rps_dia", "rps_mes", "rps_ano", NFSe->DataEmissaoRps);
}

void TNFSeW_SigISS::GerarRpsSubstituido(TElementoXml &rps)
{
    rps.Texto("rps_substituido", 15, 1, SoNumeros(NFSe->RpsSubstituido.Numero), "Numero do RPS Substituido");
}

void TNFSeW_SigISS::GerarRetencoes(TElementoXml &rps, int ocorrenciasDoIss)
{
    const TValores &v = NFSe->Servico.Valores;
    Quantia(rps, "retencao_iss", ocorrenciasDoIss, v.ValorIssRetido);
    rps.Texto("retencao_pis", 1, 0, FpAOwner->SimNaoToStr(v.RetidoPis), "Valor do PIS");
    rps.Texto("retencao_cofins", 1, 0, FpAOwner->SimNaoToStr(v.RetidoCofins), "Valor do COFINS");
    rps.Texto("retencao_csll", 1, 0, FpAOwner->SimNaoToStr(v.RetidoCsll), "Valor do CSLL");
}

void TNFSeW_SigISS::GerarNbsEComercioExterior(TElementoXml &rps)
{
    const TComExterior &comExt = NFSe->Servico.comExt;
    rps.Texto("xnbs", 200, 0, NFSe->infNFSe.xNBS);
    rps.Campo(tcStr, "dps_serv_cnbs", 9, 9, 0, NFSe->Servico.CodigoNBS);
    rps.Texto("dps_serv_mdprestacao", 1, 0, mdPrestacaoToStr(comExt.mdPrestacao));
    rps.Campo(tcStr, "dps_serv_mecafcomexp", 2, 2, 0, mecAFComexPToStr(comExt.mecAFComexP));
    rps.Campo(tcStr, "dps_serv_mecafcomext", 2, 2, 0, mecAFComexTToStr(comExt.mecAFComexT));
    rps.Texto("dps_serv_vincprest", 1, 0, vincPrestToStr(comExt.vincPrest));
    rps.Campo(tcInt, "dps_serv_tpmoeda", 1, 1, 0, comExt.tpMoeda);
    rps.Valor("dps_serv_vservmoeda", 0, comExt.vServMoeda);
    rps.Texto("dps_serv_movtempbens", 1, 0, MovTempBensToStr(comExt.movTempBens));
    rps.Campo(tcInt, "dps_serv_mdic", 1, 1, 0, comExt.mdic);
}
