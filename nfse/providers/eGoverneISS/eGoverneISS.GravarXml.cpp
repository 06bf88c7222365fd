#include "nfse/providers/eGoverneISS/eGoverneISS.h"
#include "dfe/DFeTexto.h"
#include "dfe/ValorProvisorio.h"
#include "nfse/layouts/proprios/TributosRetidos.h"
#include "nfse/model/ElementoXml.h"
#include "nfse/model/NFSeXTabelas.h"

namespace {

bool ForaDoBrasil(const TEndereco &endereco)
{
    const std::string pais = Aparar(endereco.xPais);
    return !pais.empty() && !IgualSemCaixa(pais, "BRASIL");
}

// Where the service was rendered, as far as that is known: an address in another city would move the tax there.
TEndereco LocalDaPrestacao(const TNFSe &nota)
{
    const TDadosServico &s = nota.Servico;
    if (!Aparar(s.Endereco.Endereco).empty())
        return s.Endereco;
    const bool exterior = s.CodigoMunicipio.empty() || TNFSeWClass::NoExterior(s.CodigoPais, s.UFPrestacao);
    for (const TEndereco &endereco : {nota.Tomador.Endereco, nota.Prestador.Endereco})
        if (exterior ? ForaDoBrasil(endereco) : endereco.CodigoMunicipio == s.CodigoMunicipio)
            return endereco;
    TEndereco cidade;
    cidade.CodigoMunicipio = s.CodigoMunicipio;
    cidade.xMunicipio = s.MunicipioPrestacaoServico;
    cidade.UF = s.UFPrestacao;
    const std::string sigla = CodigoPaisToSiglaISO2(s.CodigoPais);
    cidade.xPais = !exterior ? "Brasil" : !s.xPais.empty() ? s.xPais : !sigla.empty() ? sigla : "Exterior";
    return cidade;
}

} // namespace

bool TNFSeW_eGoverneISS::GerarXml()
{
    const TIdentificacaoRps &rps = NFSe->IdentificacaoRps;
    const TDadosServico &s = NFSe->Servico;
    const TValores &v = s.Valores;
    const TDadosConstrucaoCivil &obra = NFSe->ConstrucaoCivil;
    const TEndereco local = LocalDaPrestacao(*NFSe);
    NFSe->InfID.ID = rps.NumeroESerie();

    PrefixoPadrao = "eis";
    TElementoXml no(*this, "NotaFiscal");
    Document.SetRoot(no);
    PrefixoPadrao = "eis1";
    const auto logico = [&](std::string_view nome, bool valor) { no.Campo(tcBool, nome, 4, 5, 1, valor); };

    no.Campo(tcDe4, "Aliquota", 1, 15, 1, v.Aliquota);
    no.Texto("Atividade", 9, 1, s.ItemListaServico);
    no.Texto("BairroPrestacaoServico", 60, 1, local.Bairro);
    no.Campo(tcStr, "CEPPrestacaoServico", 8, 8, 1, SoNumeros(local.CEP));
    no.Grupo(AddCredencial("#1", "ChaveAutenticacao", 36, 1, ChaveAcesso));
    no.Texto("CidadePrestacaoServico", 100, 1, local.xMunicipio);
    no.Texto("CodObra", 15, 0, obra.CodigoObra);
    no.Campo(tcStr, "CodigoCidadeIBGEPrestacaoServico", 7, 7, 1, local.CodigoMunicipio);
    no.Texto("ComplementoPrestacaoServico", 100, 0, local.Complemento);
    if (!rps.Numero.empty())
        no.Campo(tcDat, "DataRecibo", 1, 10, 0, NFSe->DataEmissaoRps);
    no.Texto("EnderecoPrestacaoServico", 200, 1, local.Endereco);
    no.Texto("EqptoRecibo", 5, 0, NFSe->EqptoRecibo);
    no.Campo(tcStr, "EstadoPrestacaoServico", 2, 2, 1, local.UF);
    logico("Homologacao", Ambiente != taProducao); // both environments have one address: this alone tells them apart
    // The layout has no other place for the description.
    std::string informacoes = NFSe->OutrasInformacoes;
    if (const std::string &descricao = NFSe->Servico.Discriminacao; informacoes.find(descricao) == std::string::npos)
        informacoes = TrocarQuebras(descricao) + (informacoes.empty() ? "" : " ") + informacoes;
    no.Texto("InformacoesAdicionais", 2300, 0, informacoes);
    no.Texto("NotaSubstituida", 10, 0, NFSe->NfseSubstituida);
    const TXmlNode tomador = GerarTomador(); // none without a document, and so no address to write to
    logico("NotificarTomadorPorEmail", tomador && !NFSe->Tomador.Contato.Email.empty());
    no.Texto("NumeroCDC", 15, 0, obra.Art);
    no.Texto("NumeroCei", 15, 0, obra.nCei);
    no.Texto("NumeroPrestacaoServico", 10, 1, local.Numero);
    no.Texto("NumeroRecibo", 15, 0, rps.Numero);
    no.Texto("PaisPrestacaoServico", 100, 1, local.xPais);
    logico("SemIncidenciaISS", ForaDoBrasil(local));
    logico("SimplesNacional", NFSe->OptanteSimplesNacional == snSim);
    logico("SubstituicaoTributaria", v.IssRetido == stRetencao);
    no.Grupo(tomador);
    logico("TomadorEstrangeiro", ForaDoBrasil(NFSe->Tomador.Endereco));
    no.Valor("Valor", 1, v.ValorServicos);
    no.Valor("ValorCSLL", 0, ValorRetido(v, &TValores::ValorCsll));
    no.Valor(Retido(v, &TValores::ValorCofins) ? "ValorCOFINS" : "ValorCofinsProprio", 0, v.ValorCofins);
    no.Valor("ValorDeducao", 1, v.ValorDeducoes);
    no.Valor("ValorINSS", 0, v.ValorInss);
    no.Valor("ValorIR", 0, v.ValorIr);
    no.Valor("ValorOutrosImpostos", 0, v.OutrasRetencoes);
    no.Valor(Retido(v, &TValores::ValorPis) ? "ValorPisPasep" : "ValorPisProprio", 0, v.ValorPis);
    no.Valor("ValorRepasse", 0, v.ValorRepasse);

    no.Texto("ClassTrib", 6, 0, NFSe->IBSCBS.valores.trib.gIBSCBS.cClassTrib);
    no.Texto("CodigoNBS", 14, 0, s.CodigoNBS);
    no.Campo(tcInt, "IdLocalIncidencia", 1, 1, 0, IdLocalIncidenciaToStr(NFSe->IBSCBS.IdLocalIncidencia));
    no.Campo(tcStr, "IndOperacao", 6, 6, 1, NFSe->IBSCBS.cIndOp);
    return true;
}

TXmlNode TNFSeW_eGoverneISS::GerarTomador()
{
    const TDadosTomador &t = NFSe->Tomador;
    const std::string documento = SoLetrasENumeros(t.IdentificacaoTomador.CpfCnpj, true);
    if (documento.empty())
        return {};
    const std::string telefone = SoNumeros(t.Contato.Telefone);

    TElementoXml no(*this, "Tomador");
    const TValorProvisorio<std::string> prefixo(PrefixoPadrao, "eis2");
    no.Texto(documento.size() < 12 ? "CPF" : "CNPJ", 14, 1, documento);
    no.Texto("DDD", 3, 0, CodigoDeArea(telefone));
    no.Texto("Email", 120, 0, t.Contato.Email);
    no.Grupo(GerarEndereco());
    no.Texto("InscricaoMunicipal", 11, 0, t.IdentificacaoTomador.InscricaoMunicipal);
    no.Texto("Nome", 120, 0, t.RazaoSocial);
    no.Texto("Telefone", 8, 0, UltimosCaracteres(telefone, 8));
    return no;
}

TXmlNode TNFSeW_eGoverneISS::GerarEndereco()
{
    const TEndereco &e = NFSe->Tomador.Endereco;
    TElementoXml no(*this, "Endereco");
    no.Texto("Bairro", 50, 1, e.Bairro);
    no.Texto("CEP", 8, 1, SoNumeros(e.CEP));
    no.Texto("Cidade", 50, 1, e.xMunicipio);
    no.Campo(tcStr, "CodigoCidadeIBGE", 7, 7, 1, e.CodigoMunicipio);
    no.Texto("Complemento", 30, 0, e.Complemento);
    no.Campo(tcStr, "Estado", 2, 2, 1, e.UF);
    no.Texto("Logradouro", 50, 1, e.Endereco);
    no.Texto("Numero", 9, 1, e.Numero);
    no.Texto("Pais", 8, 1, e.xPais);
    no.Texto("TipoLogradouro", 10, 0, e.TipoLogradouro);
    return no;
}
