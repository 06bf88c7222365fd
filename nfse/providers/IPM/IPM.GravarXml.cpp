#include "nfse/providers/IPM/IPM.h"
#include "dfe/DFeTexto.h"
#include "nfse/model/ElementoXml.h"
#include "nfse/tables/CodigosMunicipios.h"

void TNFSeW_IPM::Configuracao()
{
    TNFSeWClass::Configuracao();
    FpGerarID = false;
    FpNrOcorrTagsTomador = 1;
    FpNrOcorrCodigoAtividade = -1;
    NrOcorrindDest = -1;
    GerarDest = GerargReeRepRes = false;
}

void TNFSeW_IPM101::Configuracao()
{
    TNFSeW_IPM::Configuracao();
    FpGerarID = true;
    if (FpAOwner->ConfigGeral.Params.ParamTemValor("GerarTag", "codigo_atividade"))
        FpNrOcorrCodigoAtividade = 1;
}

bool TNFSeW_IPM::GerarXml()
{
    Opcoes.DecimalChar = ",";
    FpNaoGerarGrupoRps = FpAOwner->ConfigGeral.Params.TemParametro("NaoGerarGrupoRps");
    NFSe->InfID.ID = NFSe->IdentificacaoRps.Numero;

    TXmlNode raiz = CreateElement("nfse");
    Document.SetRoot(raiz);
    if (FpGerarID && !FpAOwner->ConfigGeral.Identificador.empty())
        raiz.SetAttribute(FpAOwner->ConfigGeral.Identificador, NFSe->InfID.ID);
    if (FormDiscriminacao != fdNenhum)
        ConsolidarItens();

    const bool teste = Ambiente == taHomologacao && (VersaoNFSe == ve100 || VersaoNFSe == ve101);
    if (!FpNaoGerarGrupoRps)
        raiz.AppendChild(
            AddNode(tcStr, "#2", "identificador", 1, 80, 0,
                    (teste ? "nfseh_" : "nfse_") + NFSe->IdentificacaoRps.Numero + "." + NFSe->IdentificacaoRps.Serie));
    if (teste)
        raiz.AppendChild(AddNode(tcStr, "#3", "nfse_teste", 1, 1, 1, "1"));
    raiz.AppendChild(GerarRps());
    raiz.AppendChild(GerarNF());
    raiz.AppendChild(GerarPrestador());
    raiz.AppendChild(GerarTomador());
    raiz.AppendChild(GerarItens());
    if (TemIBSCBS(NFSe->IBSCBS))
        raiz.AppendChild(GerarXMLIBSCBS(NFSe->IBSCBS));
    raiz.AppendChild(GerarGenericos());
    if (NFSe->SituacaoNfse == snNormal && VersaoNFSe == ve101)
        raiz.AppendChild(GerarFormaPagamento());
    return true;
}

TXmlNode TNFSeW_IPM::GerarRps()
{
    if (FpNaoGerarGrupoRps || TextoParaInteiro(NFSe->IdentificacaoRps.Numero) < 1)
        return {};
    TElementoXml rps(*this, "rps");
    rps.Texto("nro_recibo_provisorio", 12, 1, NFSe->IdentificacaoRps.Numero, "Numero do RPS");
    rps.Texto("serie_recibo_provisorio", 2, 1, NFSe->IdentificacaoRps.Serie, "Serie do RPS");
    rps.Campo(tcDatVcto, "data_emissao_recibo_provisorio", 1, 10, 1, NFSe->DataEmissaoRps, "Data de emissão");
    rps.Campo(tcHor, "hora_emissao_recibo_provisorio", 1, 8, 1, NFSe->DataEmissaoRps, "Hora de emissão");
    return rps;
}

TXmlNode TNFSeW_IPM::GerarNF()
{
    const TValores &valores = NFSe->Servico.Valores;
    TElementoXml nf(*this, "nf");
    if (NFSe->SituacaoNfse == snCancelado) {
        nf.Campo(tcStr, "numero", 0, 9, 1, NFSe->Numero);
        nf.Texto("situacao", 1, 1, "C");
    }
    nf.Campo(tcDatVcto, "data_fato_gerador", 1, 10, 0, NFSe->Competencia, "Data de emissão");
    nf.Valor("valor_total", 1, valores.ValorServicos, "Valor do Serviço");
    nf.Valor("valor_desconto", 0, valores.DescontoIncondicionado, "Valor do desconto");
    nf.Valor("valor_ir", 1, valores.ValorIr);
    nf.Valor("valor_inss", 0, valores.ValorInss);
    nf.Valor("valor_contribuicao_social", 0, valores.ValorCsll);
    nf.Valor("valor_rps", 0, valores.OutrasRetencoes);
    nf.Grupo(GerarPisCofins());
    nf.Valor("valor_pis", 0, valores.ValorPis, "Valor do PIS");
    nf.Valor("valor_cofins", 0, valores.ValorCofins, "Valor do COFINS");
    nf.Texto("observacao", 1000, 0, NFSe->OutrasInformacoes, "Outras Informações");
    const TgIBSCBS &declarado = NFSe->IBSCBS.valores.trib.gIBSCBS;
    if (declarado.CST != cstNenhum && !declarado.cClassTrib.empty())
        nf.Grupo(ipm::GerarIBSCBSNFSe(*this, NFSe->infNFSe.IBSCBS));
    return nf;
}

TXmlNode TNFSeW_IPM::GerarPisCofins()
{
    const TValores &valores = NFSe->Servico.Valores;
    if (valores.RetidoPis != snNao)
        return {};
    TElementoXml grupo(*this, "pis_cofins", "#");
    grupo.Campo(tcInt, "cst", 1, 2, 1, TextoParaInteiro(CSTPisToStr(valores.CSTPis), 1));
    grupo.Grupo(AddNode(tcStr, "#1", "tipo_retencao", 1, 1, 1, tpRetPisCofinsToStr(valores.tribFed.tpRetPisCofins)));
    grupo.Valor("base_calculo", 0, valores.BaseCalculo);
    grupo.Valor("aliquota_pis", 0, valores.AliquotaPis);
    grupo.Valor("aliquota_cofins", 0, valores.AliquotaCofins);
    return grupo;
}

TXmlNode ipm::GerarIBSCBSNFSe(TXmlWriter &escritor, const TIBSCBSNfse &IBSCBS)
{
    const TvaloresIBSCBS &v = IBSCBS.valores;
    const TgIBS &ibs = IBSCBS.totCIBS.gIBS;
    const TgCBS &cbs = IBSCBS.totCIBS.gCBS;

    struct TCampo {
        const char *Nome;
        int Maximo;
        double Valor;
    };
    const auto grupo = [&](const char *nome, std::initializer_list<TCampo> campos,
                           std::initializer_list<TXmlNode> grupos = {}) -> TXmlNode {
        TElementoXml no(escritor, nome);
        for (const TCampo &campo : campos)
            no.Campo(tcDe2, campo.Nome, 1, campo.Maximo, 1, campo.Valor);
        for (const TXmlNode filho : grupos)
            no.Grupo(filho);
        return no;
    };

    TXmlNode raiz = grupo("IBSCBS", {{"pRedutor", 2, IBSCBS.pRedutor}});
    raiz.AppendChild(escritor.AddNode(tcInt, "#2", "cLocalidadeIncid", 7, 7, 1, IBSCBS.cLocalidadeIncid));
    raiz.AppendChild(grupo(
        "valores", {{"vBC", 15, v.vBC}},
        {grupo("uf",
               {{"pIBSUF", 2, v.uf.pIBSUF}, {"pRedAliqUF", 3, v.uf.pRedAliqUF}, {"pAliqEfetUF", 2, v.uf.pAliqEfetUF}}),
         grupo("mun", {{"pIBSMun", 2, v.mun.pIBSMun},
                       {"pRedAliqMun", 3, v.mun.pRedAliqMun},
                       {"pAliqEfetMun", 2, v.mun.pAliqEfetMun}}),
         grupo("fed", {{"pCBS", 2, v.fed.pCBS},
                       {"pRedAliqCBS", 3, v.fed.pRedAliqCBS},
                       {"pAliqEfetCBS", 2, v.fed.pAliqEfetCBS}})}));
    const TXmlNode gCBS = grupo("gCBS", {},
                                {grupo("gCBSCredPres", {{"pCredPresCBS", 2, cbs.gCBSCredPres.pCredPresCBS},
                                                        {"vCredPresCBS", 15, cbs.gCBSCredPres.vCredPresCBS}}),
                                 escritor.AddNode(tcDe2, "#1", "vDifCBS", 1, 15, 1, cbs.vDifCBS),
                                 escritor.AddNode(tcDe2, "#1", "vCBS", 1, 15, 1, cbs.vCBS)});
    raiz.AppendChild(grupo(
        "totCIBS", {{"vTotNF", 15, IBSCBS.totCIBS.vTotNF}},
        {grupo(
             "gIBS", {{"vIBSTot", 15, ibs.vIBSTot}},
             {grupo("gIBSCredPres", {{"pCredPresIBS", 2, ibs.gIBSCredPres.pCredPresIBS},
                                     {"vCredPresIBS", 15, ibs.gIBSCredPres.vCredPresIBS}}),
              grupo("gIBSUFTot", {{"vDifUF", 15, ibs.gIBSUFTot.vDifUF}, {"vIBSUF", 15, ibs.gIBSUFTot.vIBSUF}}),
              grupo("gIBSMunTot", {{"vDifMun", 15, ibs.gIBSMunTot.vDifMun}, {"vIBSMun", 15, ibs.gIBSMunTot.vIBSMun}})}),
         gCBS}));
    return raiz;
}

TXmlNode TNFSeW_IPM::GerarPrestador()
{
    TElementoXml prestador(*this, "prestador");
    prestador.Campo(tcStr, "cpfcnpj", 11, 14, 1, SoLetrasENumeros(NFSe->Prestador.IdentificacaoPrestador.CpfCnpj, true),
                    "CNPJ(MF)");
    prestador.Texto("cidade", 9, 0, CodIBGEToCodTOM(NFSe->Prestador.Endereco.CodigoMunicipio));
    return prestador;
}

TXmlNode TNFSeW_IPM::GerarTomador()
{
    const TDadosTomador &t = NFSe->Tomador;
    const TIdentificacao &identificacao = t.IdentificacaoTomador;
    const std::string estrangeiro = Aparar(identificacao.DocEstrangeiro);
    const bool exterior = !estrangeiro.empty();
    const std::string documento = SoLetrasENumeros(identificacao.CpfCnpj, true);
    const bool fisica =
        (identificacao.Tipo == tpPFNaoIdentificada || identificacao.Tipo == tpPF) && documento.size() < 14;
    const int ocorrencias = FpNrOcorrTagsTomador;

    TElementoXml tomador(*this, "tomador");
    tomador.Texto("endereco_informado", 1, 0, FpAOwner->SimNaoOpcToStr(t.Endereco.EnderecoInformado));
    tomador.Texto("tipo", 1, 1, exterior ? "E" : fisica ? "F" : "J");
    if (exterior) {
        tomador.Texto("identificador", 20, 1, estrangeiro);
        tomador.Texto("estado", 100, 1, t.Endereco.UF);
        tomador.Texto("pais", 100, 1, t.Endereco.xPais);
    } else {
        tomador.Texto("cpfcnpj", 14, ocorrencias, documento, "CNPJ(MF)");
        tomador.Campo(tcStr, "ie", 0, 16, ocorrencias, SoNumeros(identificacao.InscricaoEstadual),
                      "Inscrição Estadual");
    }
    tomador.Texto("nome_razao_social", 100, ocorrencias, t.RazaoSocial, "Razão social ou Nome");
    tomador.Texto("sobrenome_nome_fantasia", 100, ocorrencias, t.NomeFantasia);
    tomador.Texto("logradouro", 70, ocorrencias, t.Endereco.Endereco, "Logradouro");
    tomador.Texto("email", 100, ocorrencias, t.Contato.Email);
    tomador.Texto("numero_residencia", 8, 0, t.Endereco.Numero, "Número do Logradouro");
    tomador.Texto("complemento", 50, ocorrencias, t.Endereco.Complemento, "Complemento");
    tomador.Texto("ponto_referencia", 100, ocorrencias, t.Endereco.PontoReferencia);
    tomador.Texto("bairro", 30, ocorrencias, t.Endereco.Bairro, "Bairro");
    if (exterior)
        tomador.Texto("cidade", 100, ocorrencias, t.Endereco.xMunicipio);
    else
        tomador.Texto("cidade", 9, ocorrencias, CodIBGEToCodTOM(t.Endereco.CodigoMunicipio));
    tomador.Texto("cep", 8, ocorrencias, SoNumeros(t.Endereco.CEP));
    tomador.Texto("ddd_fone_comercial", 3, ocorrencias, t.Contato.DDD, "DDD");
    tomador.Texto("fone_comercial", 9, ocorrencias, t.Contato.Telefone);
    tomador.Texto("ddd_fone_residencial", 3, ocorrencias, "");
    tomador.Texto("fone_residencial", 9, ocorrencias, "");
    tomador.Texto("ddd_fax", 3, ocorrencias, "");
    tomador.Texto("fone_fax", 9, ocorrencias, "");
    return tomador;
}

TXmlNode TNFSeW_IPM::GerarItens()
{
    const TDadosServico &servico = NFSe->Servico;
    TXmlNode itens = CreateElement("itens");
    for (const TItemServicoCollectionItem &item : servico.ItemServico) {
        TElementoXml lista(*this, "lista", "#");
        lista.Texto("tributa_municipio_prestador", 1, 1, FpAOwner->SimNaoToStr(item.TribMunPrestador));
        lista.Texto("codigo_local_prestacao_servico", 9, 1, CodIBGEToCodTOM(item.CodMunPrestacao));
        lista.Texto("unidade_codigo", 9, 0, UnidadeToStr(item.TipoUnidade));
        lista.Campo(tcDe10, "unidade_quantidade", 1, 15, 0, item.Quantidade);
        lista.Campo(tcDe10, "unidade_valor_unitario", 1, 15, 0, item.ValorUnitario);
        lista.Texto("codigo_item_lista_servico", 9, 1, SoNumeros(item.ItemListaServico));
        lista.Texto("codigo_nbs", 9, 0, SoNumeros(Aparar(item.CodigoNBS).empty() ? servico.CodigoNBS : item.CodigoNBS));
        lista.Texto("codigo_atividade", 9, FpNrOcorrCodigoAtividade, SoNumeros(item.CodigoCnae));
        lista.Texto("descritivo", 1000, 1,
                    TrocarQuebras(item.Descricao.empty() ? servico.Discriminacao : item.Descricao));
        lista.Campo(tcDe4, "aliquota_item_lista_servico", 1, 15, 1,
                    item.Aliquota == 0 ? servico.Valores.Aliquota : item.Aliquota);
        lista.Campo(tcInt, "situacao_tributaria", 1, 4, 1, item.SituacaoTributaria);
        lista.Valor("valor_tributavel", 0, item.ValorTributavel);
        lista.Valor("valor_deducao", 0, item.ValorDeducoes);
        lista.Valor("valor_desconto_incondicional", 0, item.DescontoIncondicionado);
        lista.Valor("valor_issrf", item.SituacaoTributaria == 3 || item.SituacaoTributaria == 4 ? 1 : 0,
                    item.ValorISSRetido, "Valor do Imposto sobre Serviço");
        lista.Texto("cno", 15, 0, item.CodCNO);
        itens.AppendChild(lista);
    }
    VerificarOcorrencias("#", "lista", servico.ItemServico.Count(), 10);
    return itens;
}

TXmlNode TNFSeW_IPM::GerarGenericos()
{
    if (NFSe->Genericos.Count() == 0)
        return {};
    TXmlNode genericos = CreateElement("genericos");
    for (const TGenericosCollectionItem &item : NFSe->Genericos) {
        TElementoXml linha(*this, "linha", "#");
        linha.Texto("titulo", 50, 0, item.Titulo, "Título do campo livre");
        linha.Texto("descricao", 200, 0, item.Descricao, "Conteúdo do campo livre.");
        genericos.AppendChild(linha);
    }
    VerificarOcorrencias("#", "linha", NFSe->Genericos.Count(), 10);
    return genericos;
}

TXmlNode TNFSeW_IPM::GerarFormaPagamento()
{
    TElementoXml forma(*this, "forma_pagamento", "#");
    forma.Texto("tipo_pagamento", 1, 1, FpAOwner->CondicaoPagToStr(NFSe->CondicaoPagamento.Condicao));
    forma.Grupo(GerarParcelas());
    return forma;
}

TXmlNode TNFSeW_IPM::GerarParcelas()
{
    const TCondicaoPagamento &condicao = NFSe->CondicaoPagamento;
    if (condicao.QtdParcela < 1)
        return {};
    TXmlNode parcelas = CreateElement("parcelas");
    for (const TParcelasCollectionItem &item : condicao.Parcelas) {
        TElementoXml parcela(*this, "parcela", "#");
        parcela.Texto("numero", 2, 1, item.Parcela);
        parcela.Valor("valor", 1, item.Valor);
        parcela.Campo(tcDatVcto, "data_vencimento", 10, 10, 1, item.DataVencimento);
        parcelas.AppendChild(parcela);
    }
    VerificarOcorrencias("#", "parcela", condicao.Parcelas.Count(), 10);
    return parcelas;
}
