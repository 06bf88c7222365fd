#include "nfse/providers/IPM/IPM.h"
#include "dfe/DFeTexto.h"
#include "nfse/layouts/proprios/TributosRetidos.h"
#include "nfse/tables/CodigosMunicipios.h"

std::string ipm::CortarCodigoHtml(const std::string &texto)
{
    const std::size_t html = texto.find("<codigo_html>");
    return html == std::string::npos ? texto : texto.substr(0, html) + "</retorno>";
}

std::string ipm::AjustarRetorno(std::string_view retorno)
{
    const std::string texto = Aparar(retorno);
    return texto.find('<') == std::string::npos ? ListaDeMensagem(texto, "999", "retorno") : CortarCodigoHtml(texto);
}

std::string TNFSeR_IPM::NormatizarXml(const std::string &texto) const { return ipm::CortarCodigoHtml(texto); }

namespace {

TXmlNode Nota(TXmlNode raiz) { return FilhoOuProprio(raiz, "nfse"); }

// Both documents have the same elements; only the city gives a number.
TtpXML Tipo(TXmlNode raiz)
{
    const TXmlNode nf = Filho(Nota(raiz), "nf");
    for (const char *nome : {"numero", "numero_nfse", "codigo_autenticidade", "cod_verificador_autenticidade"})
        if (!Aparar(Filho(nf, nome).Content()).empty())
            return txmlNFSe;
    return txmlRPS;
}

TDataHora DataEHora(const std::string &data, const std::string &hora)
{
    return TextoParaData(data + " " + hora.substr(0, hora.find('-')), "dd/mm/yyyy hh:nn:ss");
}

std::string CodigoIBGE(std::string_view codigoTOM)
{
    const std::string codigo = CodTOMToCodIBGE(codigoTOM);
    return codigo == "-1" ? "" : codigo;
}

} // namespace

bool TNFSeR_IPM::LerXml()
{
    return LerDocumento([](const std::string &, TXmlNode raiz) { return Tipo(raiz); },
                        [this](TXmlNode raiz) { return LerXmlRps(raiz); },
                        [this](TXmlNode raiz) { return LerXmlNfse(raiz); });
}

bool TNFSeR_IPM::LerXmlNfse(TXmlNode ANode)
{
    const TXmlNode nota = Nota(ANode);
    LerRps(Filho(nota, "rps"));
    LerPrestador(Filho(nota, "prestador")); // first: the taker's kind depends on the provider's city
    LerTomador(Filho(nota, "tomador"));
    LerItens(Filho(nota, "itens"));
    LerNF(Filho(nota, "nf"));
    LerFormaPagamento(Filho(nota, "forma_pagamento"));
    LerXMLIBSCBSDPS(Filho(nota, "IBSCBS"), NFSe->IBSCBS);
    if (const TXmlNode genericos = Filho(nota, "genericos")) {
        NFSe->Genericos.Clear();
        for (const TXmlNode linha : Filhos(genericos, "linha"))
            NFSe->Genericos.New() = {Texto(linha, "titulo"), Texto(linha, "descricao")};
    }
    return true;
}

void TNFSeR_IPM::LerRps(TXmlNode no)
{
    if (!no)
        return;
    NFSe->DataEmissao = NFSe->DataEmissaoRps =
        DataEHora(Texto(no, "data_emissao_recibo_provisorio"), Texto(no, "hora_emissao_recibo_provisorio"));
    NFSe->IdentificacaoRps.Numero = Texto(no, "nro_recibo_provisorio");
    NFSe->IdentificacaoRps.Serie = Texto(no, "serie_recibo_provisorio");
}

void TNFSeR_IPM::LerTomador(TXmlNode no)
{
    if (!no)
        return;
    TDadosTomador &tomador = NFSe->Tomador;
    TEndereco &endereco = tomador.Endereco;
    TIdentificacao &identificacao = tomador.IdentificacaoTomador;
    const auto texto = [&](const char *nome) { return Texto(no, nome); };

    tomador.RazaoSocial = texto("nome_razao_social");
    tomador.NomeFantasia = texto("sobrenome_nome_fantasia");
    LerCodigo(endereco.EnderecoInformado, texto("endereco_informado"), &INFSeXProvider::StrToSimNaoOpc);
    endereco.Endereco = texto("logradouro");
    endereco.Numero = texto("numero_residencia");
    endereco.Complemento = texto("complemento");
    endereco.PontoReferencia = texto("ponto_referencia");
    endereco.Bairro = texto("bairro");
    identificacao.CpfCnpj = SoLetrasENumeros(texto("cpfcnpj"), true);

    const std::string tipo = texto("tipo");
    if (tipo == "E") {
        identificacao.DocEstrangeiro = texto("identificador");
        endereco.UF = texto("estado");
        endereco.xPais = texto("pais");
        endereco.xMunicipio = texto("cidade");
    } else {
        endereco.CodigoMunicipio = CodigoIBGE(texto("cidade"));
        endereco.CEP = texto("cep");
        CompletarMunicipio(endereco);
        const bool juridica = tipo == "J" || tipo == "2";
        if (!identificacao.CpfCnpj.empty())
            identificacao.CpfCnpj = ZerosAEsquerda(identificacao.CpfCnpj, juridica ? 14 : 11);
        identificacao.Tipo = !juridica                                                              ? tpPF
                             : endereco.CodigoMunicipio == NFSe->Prestador.Endereco.CodigoMunicipio ? tpPJdoMunicipio
                                                                                                    : tpPJforaMunicipio;
        identificacao.InscricaoEstadual = texto("ie");
    }
    tomador.Contato.DDD = texto("ddd_fone_comercial");
    tomador.Contato.Telefone = texto("fone_comercial");
    tomador.Contato.Email = texto("email");
}

void TNFSeR_IPM::LerPrestador(TXmlNode no)
{
    if (!no)
        return;
    TDadosPrestador &prestador = NFSe->Prestador;
    prestador.IdentificacaoPrestador.CpfCnpj = ZerosAEsquerda(SoLetrasENumeros(Texto(no, "cpfcnpj"), true), 14);
    prestador.Endereco.CodigoMunicipio = CodigoIBGE(Texto(no, "cidade"));
    CompletarMunicipio(prestador.Endereco);
}

void TNFSeR_IPM::LerItens(TXmlNode no)
{
    if (!no)
        return;
    TDadosServico &servico = NFSe->Servico;
    TValores &valores = servico.Valores;
    valores.ValorIssRetido = valores.BaseCalculo = valores.ValorIss = valores.ValorInss = 0;
    valores.Aliquota = valores.DescontoIncondicionado = 0;
    servico.ItemServico.Clear();

    std::vector<TXmlNode> lista = Filhos(no, "lista");
    if (lista.empty())
        lista = Filhos(no, "item");
    for (const TXmlNode origem : lista) {
        const auto texto = [&](const char *nome) { return Texto(origem, nome); };
        const auto numero = [&](const char *nome) { return Decimal(origem, nome); };
        TItemServicoCollectionItem &item = servico.ItemServico.New();
        LerCodigo(item.TribMunPrestador, texto("tributa_municipio_prestador"), &INFSeXProvider::StrToSimNao);
        item.CodMunPrestacao = CodigoIBGE(texto("codigo_local_prestacao_servico"));
        if (tpXML == txmlRPS && item.CodMunPrestacao.empty()) // abroad
            item.CodMunPrestacao = CidadeNaoDita;
        item.ItemListaServico = texto("codigo_item_lista_servico");
        item.xItemListaServico = ItemListaServicoDescricao(item.ItemListaServico);
        LerCodigo(item.TipoUnidade, texto("unidade_codigo"), StrToUnidade);
        if (const std::string atividade = texto("codigo_atividade"); !atividade.empty())
            item.CodigoCnae = ZerosAEsquerda(atividade, 9);
        item.CodigoNBS = texto("codigo_nbs");
        item.Descricao = RestaurarQuebras(texto("descritivo"));
        item.SituacaoTributaria = Inteiro(origem, "situacao_tributaria");
        item.CodCNO = texto("cno");

        item.Quantidade = numero("unidade_quantidade");
        item.ValorUnitario = numero("unidade_valor_unitario");
        item.Aliquota = numero("aliquota_item_lista_servico");
        item.ValorTributavel = item.BaseCalculo = numero("valor_tributavel");
        item.ValorDeducoes = numero("valor_deducao");
        item.ValorISSRetido = numero("valor_issrf");
        item.DescontoIncondicionado = numero("valor_desconto_incondicional");
        if (item.Quantidade == 0)
            item.Quantidade = 1;
        if (item.ValorUnitario == 0)
            item.ValorUnitario = item.ValorTributavel;
        item.ValorTotal = Arredondar(item.ValorUnitario * item.Quantidade);
        item.ValorISS = Arredondar(item.Aliquota * item.BaseCalculo / 100);

        valores.Aliquota = item.Aliquota;
        valores.ValorIssRetido += item.ValorISSRetido;
        valores.BaseCalculo += item.BaseCalculo;
        valores.ValorIss += item.ValorISS;
        valores.DescontoIncondicionado += item.DescontoIncondicionado;
        valores.ValorInss += numero("valor_inss");
    }
    if (valores.ValorIssRetido > 0)
        valores.IssRetido = stRetencao;
    if (lista.empty())
        return;

    const auto municipio = [this](const std::string &codigo) {
        std::string uf;
        const std::string nome = ObterNomeMunicipioUF(codigo, uf);
        return nome.empty() ? "" : nome + "/" + uf;
    };
    const TItemServicoCollectionItem &primeiro = servico.ItemServico.Items[0];
    servico.CodigoMunicipio = primeiro.CodMunPrestacao;
    servico.MunicipioPrestacaoServico = municipio(servico.CodigoMunicipio);
    const std::string &incidencia =
        primeiro.TribMunPrestador == snNao ? NFSe->Tomador.Endereco.CodigoMunicipio : servico.CodigoMunicipio;
    servico.MunicipioIncidencia = static_cast<int>(TextoParaInteiro(incidencia));
    servico.xMunicipioIncidencia = municipio(incidencia);
}

void TNFSeR_IPM::LerNF(TXmlNode no)
{
    if (!no)
        return;
    const auto texto = [&](const char *nome) { return Texto(no, nome); };
    const auto valor = [&](const char *nome) { return Decimal(no, nome); };
    const auto data = [&](const char *nome) { return TextoParaData(texto(nome), "dd/mm/yyyy"); };

    NFSe->Numero = texto("numero");
    NFSe->CodigoVerificacao = texto("codigo_autenticidade");
    if (NFSe->CodigoVerificacao.empty())
        NFSe->CodigoVerificacao = texto("cod_verificador_autenticidade");
    NFSe->ChaveAcesso = texto("chave_acesso_nfse_nacional");
    NFSe->Link = RepararLink(texto("link_nfse"));
    NFSe->Competencia = data("data_fato_gerador");
    if (NFSe->Competencia.Vazia())
        NFSe->Competencia = data("data_fato");
    if (NFSe->Numero.empty() && !texto("numero_nfse").empty()) {
        NFSe->Numero = texto("numero_nfse");
        NFSe->SeriePrestacao = texto("serie_nfse");
        const TDataHora emissao = DataEHora(texto("data_nfse"), texto("hora_nfse"));
        if (!emissao.Vazia())
            NFSe->DataEmissao = emissao;
    }
    NFSe->SituacaoNfse = snNormal;
    if (texto("situacao") == "C")
        NFSe->SituacaoNfse = snCancelado;
    else
        LerCodigo(NFSe->SituacaoNfse, texto("situacao_codigo_nfse"), StrToStatusNFSe);
    NFSe->OutrasInformacoes = RestaurarQuebras(texto("observacao"));

    TValores &valores = NFSe->Servico.Valores;
    valores.ValorServicos = valor("valor_total");
    valores.ValorIr = valor("valor_ir");
    valores.ValorInss = valor("valor_inss");
    valores.ValorCsll = valor("valor_contribuicao_social");
    valores.ValorPis = valor("valor_pis");
    valores.ValorCofins = valor("valor_cofins");
    valores.OutrasRetencoes = valor("valor_rps");
    if (const TXmlNode contribuicoes = Filho(no, "pis_cofins")) {
        const std::string retencao = Texto(contribuicoes, "tipo_retencao");
        if (tpXML != txmlRPS || !retencao.empty()) // an RPS without PIS and COFINS says "1" too
            LerCodigo(valores.CSTPis, ZerosAEsquerda(Texto(contribuicoes, "cst"), 2), StrToCSTPis);
        LerCodigo(valores.tribFed.tpRetPisCofins, retencao, StrTotpRetPisCofins);
        valores.AliquotaPis = Decimal(contribuicoes, "aliquota_pis");
        valores.AliquotaCofins = Decimal(contribuicoes, "aliquota_cofins");
        if (valores.BaseCalculo == 0)
            valores.BaseCalculo = Decimal(contribuicoes, "base_calculo");
    } else if (tpXML == txmlRPS) {
        valores.RetidoPis = snSim; // the group is written unless PIS is withheld
    }
    if (valores.DescontoIncondicionado == 0)
        valores.DescontoIncondicionado = valor("valor_desconto");
    TotalizarComLiquido(valores);
    LerXMLIBSCBSNFSe(Filho(no, "IBSCBS"), NFSe->infNFSe.IBSCBS);
}

void TNFSeR_IPM::LerFormaPagamento(TXmlNode no)
{
    if (!no)
        return;
    TCondicaoPagamento &condicao = NFSe->CondicaoPagamento;
    LerCodigo(condicao.Condicao, Texto(no, "tipo_pagamento"), &INFSeXProvider::StrToCondicaoPag);
    condicao.Parcelas.Clear();
    for (const TXmlNode origem : Filhos(Filho(no, "parcelas"), "parcela")) {
        TParcelasCollectionItem &parcela = condicao.Parcelas.New();
        parcela.Parcela = Texto(origem, "numero");
        parcela.Valor = Decimal(origem, "valor");
        parcela.DataVencimento = TextoParaData(Texto(origem, "data_vencimento"), "dd/mm/yyyy");
    }
    condicao.QtdParcela = static_cast<int>(condicao.Parcelas.Count());
}
