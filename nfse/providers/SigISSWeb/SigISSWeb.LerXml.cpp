#include "nfse/providers/SigISSWeb/SigISSWeb.h"
#include "dfe/DFeIni.h"
#include "dfe/DFeTexto.h"

#include <algorithm>
#include <utility>

using namespace sigissweb;

bool TNFSeR_SigISSWeb::LerXml()
{
    return LerDocumento(
        [](const std::string &, TXmlNode raiz) { return Filho(raiz, "numero_nf") ? txmlNFSe : txmlRPS; },
        [this](TXmlNode raiz) { return LerXmlRps(raiz); }, [this](TXmlNode raiz) { return LerXmlNfse(raiz); });
}

bool TNFSeR_SigISSWeb::LerXmlRps(TXmlNode ANode)
{
    TNFSe &n = *NFSe;
    LerDadosComuns(ANode);
    n.Servico.Valores.ValorLiquidoNfse = Decimal(ANode, "valor_servico");
    n.Servico.xPais = Texto(ANode, "pais_local_prest");
    LerCampos(ANode, CamposDaObra(n.ConstrucaoCivil));
    n.Intermediario.Identificacao.CpfCnpj = Texto(ANode, "cnpj_cpf_intermediario");
    LerCampos(ANode, CamposDoIntermediario(n.Intermediario));
    DefinirIssNaoDevido();
    return true;
}

bool TNFSeR_SigISSWeb::LerXmlNfse(TXmlNode ANode)
{
    TNFSe &n = *NFSe;
    LerDadosComuns(ANode);
    LerPrestador(ANode);
    n.Numero = Texto(ANode, "numero_nf");
    n.CodigoVerificacao = Texto(ANode, "codigo");
    n.Servico.xItemListaServico = ItemListaServicoDescricao(n.Servico.ItemListaServico);
    n.OptanteSimplesNacional = Texto(ANode, "regime") == "S" ? snSim : snNao;
    n.SituacaoNfse = Texto(ANode, "cancelada") == "S" ? snCancelado : snNormal;

    TValores &v = n.Servico.Valores;
    const bool devidoFora = v.IssRetido == stRetidoForaMunicipio || v.IssRetido == stDevidoForaMunicipioNaoRetido;
    n.NaturezaOperacao = devidoFora ? no2 : no1;
    v.ValorIssRetido = v.IssRetido == stRetencao ? v.ValorIss : 0;
    v.ValorLiquidoNfse = TotalMenosRetencoes(v);
    n.ValoresNfse.ValorLiquidoNfse = v.ValorServicos;
    LerCampoLink();
    return true;
}

void TNFSeR_SigISSWeb::LerDadosComuns(TXmlNode no)
{
    TNFSe &n = *NFSe;
    n.Prestador.IdentificacaoPrestador.CpfCnpj = Texto(no, "cnpj_cpf_prestador");
    LerTomador(no);
    n.SeriePrestacao = Texto(no, "serie");
    n.DataEmissao = ObterConteudo(Filho(no, "data_emissao"), tcDatVcto);
    n.Servico.xFormaPagamento = Texto(no, "forma_de_pagamento");
    n.Servico.Discriminacao = RestaurarQuebras(Texto(no, "descricao"));
    n.Servico.ItemListaServico = Texto(no, "id_codigo_servico");
    LerValores(no);
    n.verAplic = Texto(no, "sistema_gerador");
    n.IdentificacaoRps.Serie = Texto(no, "serie_rps");
    n.IdentificacaoRps.Numero = Texto(no, "rps");
    n.Servico.CodigoNBS = Texto(no, "codigo_nbs");
    n.Servico.MunicipioPrestacaoServico = Texto(no, "cidade_local_prest");
    n.Servico.UFPrestacao = Texto(no, "uf_local_prest");
    LerIBSCBS(no);
    LerDestinatario(no);
}

void TNFSeR_SigISSWeb::LerIBSCBS(TXmlNode no)
{
    TIBSCBSDPS &d = NFSe->IBSCBS;
    d.valores.trib.gIBSCBS.cClassTrib = Texto(no, "c_classtrib");
    d.cIndOp = Texto(no, "ind_op");
    LerCodigo<TIndicador>(d.OperExterior, Texto(no, "exterior_op"), TextoParaIndicador);
    d.OperUF = Texto(no, "uf_local_op");
    if (Texto(no, "n_retencao_piscofins") == "0")
        NFSe->Servico.Valores.tribFed.tpRetPisCofins = trpcRetido;
    d.OperxCidade = Texto(no, "cidade_local_op");
    LerCodigo<TIndicador>(d.ConsumoPessoal, Texto(no, "consumo_pessoal"), TextoParaIndicador);
}

void TNFSeR_SigISSWeb::LerDestinatario(TXmlNode no)
{
    const auto texto = [&](const std::string &nome) { return Texto(no, nome + "_destinatario_cbsibs"); };
    TDadosdaPessoa &dest = NFSe->IBSCBS.dest;
    dest.CNPJCPF = texto("cnpj_cpf");
    dest.IE = texto("ie");
    dest.IM = texto("im");
    dest.xNome = texto("razao_social");
    dest.ender.xLgr = texto("endereco");
    dest.ender.nro = texto("numero_ende");
    dest.ender.xCpl = texto("complemento_ende");
    dest.ender.xBairro = texto("bairro");
    dest.ender.endNac.CEP = texto("cep");
    dest.ender.DescricaoMunicipio = texto("cidade");
    dest.ender.UF = texto("uf");
    for (const std::string &codigo : IniParams->Secoes())
        if (IniParams->LerTexto(codigo, "Nome") == dest.ender.DescricaoMunicipio &&
            IniParams->LerTexto(codigo, "UF") == dest.ender.UF && !dest.ender.UF.empty())
            dest.ender.endNac.cMun = static_cast<int>(TextoParaInteiro(codigo));
    dest.xPais = texto("pais");
    dest.email = texto("email");
}

void TNFSeR_SigISSWeb::LerPrestador(TXmlNode no)
{
    TDadosPrestador &p = NFSe->Prestador;
    p.IdentificacaoPrestador.Tipo = Texto(no, "pessoa_prestador") == "J" ? tpPJdoMunicipio : tpPF;
    p.IdentificacaoPrestador.InscricaoEstadual = Texto(no, "ie_prestador");
    p.IdentificacaoPrestador.InscricaoMunicipal = Texto(no, "im_prestador");
    p.RazaoSocial = Texto(no, "razao_social_prestador");
    p.Endereco.Endereco = Texto(no, "endereco_prestador");
    p.Endereco.Numero = Texto(no, "numero_ende_prestador");
    p.Endereco.Bairro = Texto(no, "bairro_prestador");
    p.Endereco.CEP = Texto(no, "cep_prestador");
    p.Endereco.xMunicipio = Texto(no, "cidade_prestador");
    p.Endereco.UF = Texto(no, "uf_prestador");
    p.Contato.Telefone = Texto(no, "fone_prestador");
    p.Contato.Email = Texto(no, "email_prestador");
}

void TNFSeR_SigISSWeb::LerTomador(TXmlNode no)
{
    TIdentificacao &i = NFSe->Tomador.IdentificacaoTomador;
    i.CpfCnpj = Texto(no, "cnpj_cpf_destinatario");
    const bool exterior = Texto(no, "exterior_dest") == "1";
    i.Tipo = exterior                 ? tpPJforaPais
             : i.CpfCnpj.empty()      ? tpPFNaoIdentificada
             : i.CpfCnpj.size() == 14 ? tpPJdoMunicipio
                                      : tpPF;
    i.Nif = exterior ? std::exchange(i.CpfCnpj, {}) : "";
    LerCampos(no, CamposDoTomador(NFSe->Tomador));
}

void TNFSeR_SigISSWeb::LerValores(TXmlNode no)
{
    TValores &v = NFSe->Servico.Valores;
    bool ok = false;
    v.ValorServicos = Quantia(no, "valor_nf");
    v.ValorDeducoes = Quantia(no, "deducao");
    v.IssRetido = TextoParaEnumerado(ok, Texto(no, "iss_retido"), CodigosIssRetido);
    v.Aliquota = Decimal(no, "aliq_iss");
    v.ValorIss = Decimal(no, "valor_iss");
    double base = 0;
    for (const TTributo &tributo : Tributos) {
        const std::string nome = tributo.Nome;
        base = std::max(base, Quantia(no, "bc_" + nome));
        v.*tributo.Aliquota = Decimal(no, "aliq_" + nome);
        v.*tributo.Valor = Quantia(no, "valor_" + nome);
    }
    // The document tells the base only beside a federal tax.
    if (base > 0)
        v.BaseCalculo = base;
    else if (v.BaseCalculo == 0)
        v.BaseCalculo = Arredondar(v.ValorServicos - v.ValorDeducoes);
    TotalizarValores(v);
}

void TNFSeR_SigISSWeb::LerCampos(TXmlNode no, const TCampos &campos) const
{
    for (const TCampo &campo : campos)
        campo.Valor = Texto(no, campo.Nome);
}

// In an issued invoice an amount without comma is in cents.
double TNFSeR_SigISSWeb::Quantia(TXmlNode no, std::string_view nome) const
{
    const std::string texto = Texto(no, nome);
    if (tpXML == txmlRPS || texto.find(',') != std::string::npos)
        return TextoParaDecimal(texto);
    return TextoParaDecimal(SoNumeros(texto)) / 100;
}
