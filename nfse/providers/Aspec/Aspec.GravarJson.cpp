#include "nfse/providers/Aspec/Aspec.h"

#include "dfe/DFeBase.h"
#include "dfe/DFeTexto.h"
#include "nfse/layouts/proprios/DadosNota.h"
#include "nfse/model/NFSeXTabelas.h"

#include <algorithm>

namespace {

TJsonValor Com(std::string_view nome, TJsonValor valor) { return TJsonValor().Definir(nome, std::move(valor)); }

void GerarDocumento(TJsonValor &json, const std::string &papel, const std::string &cpfCnpj)
{
    json.Definir((SoLetrasENumeros(cpfCnpj).size() == 11 ? "cpfPessoa" : "cnpjPessoa") + papel, cpfCnpj);
}

std::int64_t InteiroObrigatorio(const std::string &texto, std::string_view campo)
{
    const std::int64_t numero = TextoParaInteiro(texto, -1);
    if (numero < 0)
        throw EDFeException(Formatar("%s não é um número inteiro: \"%s\".", {campo, texto}));
    return numero;
}

TJsonValor Entrada(int id, const std::string &codigo) { return Com("id", id).Definir("codigo", codigo); }

std::string SemPontos(std::string_view codigo) { return Trocar(Aparar(codigo), ".", ""); }

} // namespace

bool TNFSeW_Aspec::GerarXml()
{
    const TNFSe &n = *NFSe;
    const TEndereco &local =
        n.LogradouroLocalPrestacaoServico == llpPrestador ? n.Prestador.Endereco : n.Tomador.Endereco;
    const TnfseExigibilidadeISS exigibilidade = n.Servico.ExigibilidadeISS;
    const bool devido = exigibilidade == exiExigivel || exigibilidade == exiISSFixo;
    const char *natureza = n.NaturezaOperacao == no4             ? "IMUNIDADE"
                           : n.NaturezaOperacao == no1 && devido ? "TRIBUTAVEL"
                                                                 : "NAO_INCIDENCIA";
    TJsonValor json;
    GerarDocumento(json, "Prestador", n.Prestador.IdentificacaoPrestador.CpfCnpj);
    GerarTomador(json);
    json.Definir("naturezaOperacao", natureza);
    json.Definir("paisLocalPrestacaoServico", Com("codigoBacen", n.Tomador.Endereco.CodigoPais));
    json.Definir("localPrestacaoServico",
                 Com("codIBGE", InteiroObrigatorio(local.CodigoMunicipio, "O código do município da prestação")));
    GerarClassificacao(json);
    GerarValores(json);
    json.Definir("rpsDataEmissaoStr", DataParaTexto(n.DataEmissaoRps, "dd/mm/yyyy"));
    json.Definir("rpsSerie", n.IdentificacaoRps.Serie);
    json.Definir("rpsNumero", InteiroObrigatorio(n.IdentificacaoRps.Numero, "O número do RPS"));
    json.Definir("tokenRPS", n.ChaveAcesso);
    ConteudoTxt = {"[" + json.Json() + "]"};
    return true;
}

void TNFSeW_Aspec::GerarTomador(TJsonValor &json) const
{
    const TDadosTomador &t = NFSe->Tomador;
    const std::string telefone = SoNumeros(t.Contato.Telefone);
    const std::string ddd = CodigoDeArea(telefone);

    GerarDocumento(json, "Tomador", t.IdentificacaoTomador.CpfCnpj);
    if (t.IdentificacaoTomador.Tipo == tpPF) {
        json.Definir("nomePessoaTomador", Aparar(t.RazaoSocial));
    } else {
        json.Definir("razaoSocialPessoaTomador", Aparar(t.RazaoSocial));
        json.Definir("nomeFantasiaTomador", Aparar(t.NomeFantasia));
    }
    json.Definir("cepEnderecoTomador", Aparar(t.Endereco.CEP));
    json.Definir("ufTomador", Aparar(t.Endereco.UF));
    json.Definir("municipioTomadorIbge", Aparar(t.Endereco.CodigoMunicipio));
    json.Definir("bairroEnderecoTomador", Aparar(t.Endereco.Bairro));
    json.Definir("logradouroEnderecoTomador", Aparar(t.Endereco.Endereco));
    json.Definir("tipoLogradouroEnderecoTomador", "AVENIDA");
    json.Definir("numeroEnderecoTomador", t.Endereco.Numero);
    json.Definir("complementoEnderecoTomador", Aparar(t.Endereco.Complemento));
    json.Definir("inscricaoEstadualTomador", t.IdentificacaoTomador.InscricaoEstadual);
    json.Definir("inscricaoMunicipalTomador", t.IdentificacaoTomador.InscricaoMunicipal);
    json.Definir("dddFixoTomador", ddd);
    json.Definir("telefoneFixoTomador", telefone.substr(ddd.size()));
    json.Definir("emailTomador", Aparar(t.Contato.Email));
}

// The service takes the ids of its own catalogues in place of the codes; each answer narrows the next question. The
// codes are for the company, which could not open its RPS again without them: they are not sent.
void TNFSeW_Aspec::GerarClassificacao(TJsonValor &json) const
{
    const std::string base = EnderecoBase();
    const TDadosServico &servico = NFSe->Servico;
    const std::int64_t item = TextoParaInteiro(CortarCaracteres(servico.ItemListaServico, 2));
    if (item <= 0)
        throw EDFeException("ID do item de servico nao informado.");

    const int idSubitem =
        ConsultarId(base + "/consultarSubitensServico?ise=" + std::to_string(item), "cnt", servico.ItemListaServico);
    const int idNBS = ConsultarId(base + "/consultarNBS", "codigo", servico.CodigoNBS);
    const std::string nbs = std::to_string(idNBS);
    const std::string &indOp = NFSe->IBSCBS.cIndOp, &classTrib = NFSe->IBSCBS.valores.trib.gIBSCBS.cClassTrib;
    const int idIndOp = ConsultarId(base + "/consultarINDOP?nbsId=" + nbs, "codigo", indOp);
    const int idClassTrib = ConsultarId(
        base + "/consultarClassTrib?nbsId=" + nbs + "&indopId=" + std::to_string(idIndOp), "codigo", classTrib);

    json.Definir("servico", Entrada(idSubitem, servico.ItemListaServico));
    json.Definir("nbs", Entrada(idNBS, servico.CodigoNBS));
    json.Definir("indop", Entrada(idIndOp, indOp));
    json.Definir("classTrib", Entrada(idClassTrib, classTrib));
}

void TNFSeW_Aspec::GerarValores(TJsonValor &json) const
{
    const TValores &v = NFSe->Servico.Valores;
    json.Definir("aliquota", v.Aliquota);
    json.Definir("issRetidoPeloTomador", v.IssRetido == stRetencao ? "RETIDO_TOMADOR" : "NAO_RETIDO");
    json.Definir("discriminacaoServico", NFSe->Servico.Discriminacao);
    json.Definir("valorTotal", v.ValorServicos);
    json.Definir("valorDeducoes", v.ValorDeducoes);
    json.Definir("descontoCondicionado", v.DescontoCondicionado);
    json.Definir("descontoIncondicionado", v.DescontoIncondicionado);
    json.Definir("valorBaseCalculo", v.BaseCalculo);
    if (v.ValorPis > 0)
        json.Definir("pisPasep", v.ValorPis);
    if (v.ValorCofins > 0)
        json.Definir("cofins", v.ValorCofins);
    if (v.ValorCsll > 0)
        json.Definir("csll", v.ValorCsll);
    if (v.ValorPis > 0 || v.ValorCofins > 0 || v.ValorCsll > 0) {
        json.Definir("situacaoTributariaPisCofins", Com("id", CSTToStr(v.tribFed.CST)));
        json.Definir("tipoRetencao", Com("id", tpRetPisCofinsToStr(v.tribFed.tpRetPisCofins)));
    }
    json.Definir("inss", v.ValorInss);
    json.Definir("irrf", v.ValorIr);
}

// The catalogues exist in production only.
std::string TNFSeW_Aspec::EnderecoBase() const
{
    constexpr std::string_view Emitir = "/emitir";
    const std::string &url = FpAOwner->ConfigWebServices.Producao.GerarNFSe;
    if (url.empty())
        throw EDFeException("URL base do webservice Aspec não configurada.");
    return Minusculas(url).ends_with(Emitir) ? url.substr(0, url.size() - Emitir.size()) : url;
}

int TNFSeW_Aspec::ConsultarId(const std::string &url, std::string_view chave, const std::string &codigo) const
{
    if (Aparar(codigo).empty())
        throw EDFeException("Codigo nao informado para consulta.");
    const std::string resposta = Aparar(DeBytes(FpAOwner->HTTPGet(url)));
    if (resposta.empty())
        throw EDFeException(Formatar("Resposta vazia ao consultar. URL=%s", {url}));

    const TJsonValor catalogo = TJsonValor::Ler(resposta);
    const auto entrada = std::ranges::find(catalogo, SemPontos(codigo),
                                           [&](const TJsonValor &e) { return SemPontos(e[chave].Texto()); });
    if (entrada == catalogo.end() || (*entrada)["id"].Inteiro() == 0)
        throw EDFeException(Formatar("Codigo nao encontrado na consulta. Codigo=%s, URL=%s", {codigo, url}));
    return (*entrada)["id"].Inteiro();
}
