#include "nfse/layouts/proprios/ISSDSF.h"
#include "dfe/DFeSSL.h"
#include "dfe/DFeTexto.h"
#include "nfse/model/ElementoXml.h"
#include "nfse/tables/CodigosMunicipios.h"

using namespace issdsf;

namespace {

constexpr TCodigo<TnfseSituacaoTributaria> CodigosRetido[] = {{stNormal, "N"}, {stRetencao, "S"}};

std::string Serie(const TIdentificacaoRps &rps) { return rps.Serie.empty() ? "NF" : rps.Serie; }

std::string ValorAssinado(double valor) { return ZerosAEsquerda(SoNumeros(DecimalParaTexto(valor)), 15); }

std::string Atividade(const TDadosServico &servico) { return CompletarADireita(SoNumeros(servico.CodigoCnae), 9, '0'); }

// The number has room for eight figures only: the ninth of a mobile stays with the area code.
void GerarTelefone(TElementoXml &rps, const std::string &deQuem, const std::string &telefone)
{
    const std::string numeros = SoNumeros(telefone);
    const std::size_t antes = numeros.size() > 8 ? numeros.size() - 8 : 0;
    rps.Campo(tcStr, "DDD" + deQuem, 0, 3, 1, antes == 2 || antes == 3 ? numeros.substr(0, antes) : "");
    rps.Campo(tcStr, "Telefone" + deQuem, 0, 8, 1, numeros.substr(antes));
}

} // namespace

std::string issdsf::CamposAssinados(const TNFSe &nota, const TCamposAssinados &campos)
{
    const TValores &valores = nota.Servico.Valores;
    return ParaAnsi(ZerosAEsquerda(nota.Prestador.IdentificacaoPrestador.InscricaoMunicipal, 11) +
                    CompletarADireita(campos.Serie, 5) + ZerosAEsquerda(nota.IdentificacaoRps.Numero, 12) +
                    DataParaTexto(campos.Data, "yyyymmdd") + CompletarADireita(campos.Tributacao, 2) + campos.Situacao +
                    EnumeradoParaTexto(valores.IssRetido, CodigosRetido) + ValorAssinado(campos.Valor) +
                    ValorAssinado(valores.ValorDeducoes) + ZerosAEsquerda(campos.Atividade, 10) + campos.Tomador);
}

// The city works it out again from the elements, so it takes them as they are written.
std::string TNFSeW_ISSDSF::Assinatura() const
{
    const TDadosServico &servico = NFSe->Servico;
    const std::string campos = CamposAssinados(
        *NFSe, {.Serie = Serie(NFSe->IdentificacaoRps),
                .Data = NFSe->DataEmissaoRps,
                .Tributacao = FpAOwner->TributacaoToStr(servico.Tributacao),
                .Situacao = EnumeradoParaTexto(NFSe->StatusRps, CodigosSituacao),
                .Valor = servico.Valores.ValorServicos - servico.Valores.ValorDeducoes,
                .Atividade = Atividade(servico),
                .Tomador = ZerosAEsquerda(SoLetrasENumeros(NFSe->Tomador.IdentificacaoTomador.CpfCnpj, true), 14)});
    return TDFeSSL::Resumo(campos, dgstSHA1, outHexa);
}

bool TNFSeW_ISSDSF::GerarXml()
{
    Opcoes.SuprimirDecimais = true;
    Opcoes.DecimalChar = ".";
    NFSe->InfID.ID = "Rps_" + NFSe->IdentificacaoRps.Numero;

    const TDadosPrestador &prestador = NFSe->Prestador;
    const TDadosTomador &tomador = NFSe->Tomador;
    const TEndereco &endereco = tomador.Endereco;
    const TDadosServico &servico = NFSe->Servico;
    const TValores &valores = servico.Valores;
    const int cancelado = NFSe->StatusRps == srCancelado ? 1 : 0;

    TXmlNode raiz = CreateElement("RPS");
    raiz.SetAttribute(FpAOwner->ConfigGeral.Identificador, NFSe->InfID.ID);
    Document.SetRoot(raiz);
    TElementoXml rps(*this, raiz);
    rps.Texto("Assinatura", 2000, 1, Assinatura());
    rps.Texto("InscricaoMunicipalPrestador", 11, 1, prestador.IdentificacaoPrestador.InscricaoMunicipal);
    rps.Texto("RazaoSocialPrestador", 120, 1, prestador.RazaoSocial);
    rps.Texto("TipoRPS", 3, 1, "RPS");
    rps.Texto("SerieRPS", 2, 1, Serie(NFSe->IdentificacaoRps));
    rps.Texto("NumeroRPS", 12, 1, NFSe->IdentificacaoRps.Numero);
    rps.Campo(tcDatHor, "DataEmissaoRPS", 1, 21, 1, NFSe->DataEmissaoRps);
    rps.Texto("SituacaoRPS", 1, 1, EnumeradoParaTexto(NFSe->StatusRps, CodigosSituacao));
    if (const TIdentificacaoRps &substituido = NFSe->RpsSubstituido; !substituido.Numero.empty()) {
        rps.Campo(tcStr, "SerieRPSSubstituido", 0, 2, 1, Serie(substituido));
        rps.Campo(tcStr, "NumeroRPSSubstituido", 0, 12, 1, substituido.Numero);
    }
    rps.Texto("NumeroNFSeSubstituida", 12, 0, NFSe->NfseSubstituida);
    rps.Texto("SeriePrestacao", 2, 1, NFSe->SeriePrestacao.empty() ? "99" : NFSe->SeriePrestacao);
    // The city goes by it before the CPF/CNPJ: that of another city would be another company.
    const bool daCidade = endereco.CodigoMunicipio == FpAOwner->ConfigGeral.CodIBGE;
    rps.Campo(tcStr, "InscricaoMunicipalTomador", 0, 11, 1,
              daCidade ? tomador.IdentificacaoTomador.InscricaoMunicipal : "");
    rps.Texto("CPFCNPJTomador", 14, 1, SoLetrasENumeros(tomador.IdentificacaoTomador.CpfCnpj, true));
    rps.Texto("RazaoSocialTomador", 120, 1, tomador.RazaoSocial);
    rps.Campo(tcStr, "DocTomadorEstrangeiro", 0, 20, 0, tomador.IdentificacaoTomador.DocEstrangeiro);
    rps.Campo(tcStr, "TipoLogradouroTomador", 0, 10, 1, endereco.TipoLogradouro);
    rps.Texto("LogradouroTomador", 50, 1, endereco.Endereco);
    rps.Texto("NumeroEnderecoTomador", 9, 1, endereco.Numero);
    rps.Texto("ComplementoEnderecoTomador", 30, 0, endereco.Complemento);
    rps.Campo(tcStr, "TipoBairroTomador", 0, 10, 1, endereco.TipoBairro);
    rps.Texto("BairroTomador", 50, 1, endereco.Bairro);
    rps.Texto("CidadeTomador", 10, 0, CodIBGEToCodTOM(endereco.CodigoMunicipio));
    rps.Texto("CidadeTomadorDescricao", 50, 1, endereco.xMunicipio);
    rps.Texto("CEPTomador", 8, 1, SoNumeros(endereco.CEP));
    rps.Texto("EmailTomador", 60, 1, tomador.Contato.Email);
    rps.Texto("InscricaoMunicipalObra", 11, 0, NFSe->ConstrucaoCivil.Endereco.CodigoMunicipio);
    rps.Texto("ServicoObra", 2, 0, NFSe->ConstrucaoCivil.CodigoObra);
    rps.Texto("CodigoAtividade", 9, 1, Atividade(servico));
    rps.Campo(tcStr, "CodigoServico", 4, 5, VersaoNFSe == ve101 ? 0 : -1, SoNumeros(servico.ItemListaServico));
    rps.Campo(tcDe4, "AliquotaAtividade", 1, 11, 1, valores.Aliquota);
    rps.Texto("TipoRecolhimento", 1, 1, EnumeradoParaTexto(valores.IssRetido, CodigosRecolhimento));
    rps.Texto("MunicipioPrestacao", 10, 1, CodIBGEToCodTOM(servico.CodigoMunicipio));
    std::string uf;
    const std::string cidade = ObterNomeMunicipioUF(servico.CodigoMunicipio, uf);
    rps.Texto("MunicipioPrestacaoDescricao", 30, 1, cidade.empty() ? servico.MunicipioPrestacaoServico : cidade);
    rps.Texto("Operacao", 1, 1, OperacaoToStr(servico.Operacao));
    rps.Texto("Tributacao", 1, 1, FpAOwner->TributacaoToStr(servico.Tributacao));
    for (const TTributoFederal &tributo : TributosFederais)
        rps.Valor(std::string("Valor") + tributo.Nome, 1, valores.*tributo.Valor);
    for (const TTributoFederal &tributo : TributosFederais)
        rps.Campo(tcDe4, std::string("Aliquota") + tributo.Nome, 1, 6, 1, valores.*tributo.Aliquota);
    rps.Texto("DescricaoRPS", 1500, 1, NFSe->OutrasInformacoes);
    GerarTelefone(rps, "Prestador", prestador.Contato.Telefone);
    GerarTelefone(rps, "Tomador", tomador.Contato.Telefone);
    rps.Campo(tcStr, "MotCancelamento", cancelado, 80, cancelado, NFSe->MotivoCancelamento);
    rps.Campo(tcStr, "CPFCNPJIntermediario", 0, 14, 0,
              SoLetrasENumeros(NFSe->Intermediario.Identificacao.CpfCnpj, true));
    rps.Grupo(GerarDeducoes());
    rps.Grupo(GerarItens());
    return true;
}

TXmlNode TNFSeW_ISSDSF::GerarDeducoes()
{
    TDeducaoCollection deducoes = NFSe->Servico.Deducao;
    // The signature holds the amount: the document must say it too.
    if (const double valor = NFSe->Servico.Valores.ValorDeducoes; deducoes.Count() == 0 && valor != 0) {
        TDeducaoCollectionItem &deducao = deducoes.New();
        deducao.DeducaoPor = dpValor;
        deducao.ValorDeduzir = valor;
    }
    if (deducoes.Count() == 0)
        return {};
    TElementoXml lista(*this, "Deducoes");
    for (const TDeducaoCollectionItem &deducao : deducoes) {
        TElementoXml no(*this, "Deducao", "#");
        no.Texto("DeducaoPor", 20, 1, FpAOwner->DeducaoPorToStr(deducao.DeducaoPor));
        no.Campo(tcStr, "TipoDeducao", 0, 30, 1, TipoDeducaoToStr(deducao.TipoDeducao));
        no.Campo(tcStr, "CPFCNPJReferencia", 0, 14, 0, SoLetrasENumeros(deducao.CpfCnpjReferencia, true));
        no.Campo(tcStr, "NumeroNFReferencia", 0, 10, 0, deducao.NumeroNFReferencia);
        no.Campo(tcDe2, "ValorTotalReferencia", 0, 18, 0, deducao.ValorTotalReferencia);
        no.Campo(tcDe2, "PercentualDeduzir", 0, 18, 1, deducao.PercentualDeduzir);
        no.Campo(tcDe2, "ValorDeduzir", 0, 18, 1, deducao.ValorDeduzir);
        lista.Grupo(no);
    }
    VerificarOcorrencias("#", "Deducao", deducoes.Count(), 10);
    return lista;
}

TXmlNode TNFSeW_ISSDSF::GerarItens()
{
    const TItemServicoCollection &itens = NFSe->Servico.ItemServico;
    if (itens.Count() == 0)
        return {};
    TElementoXml lista(*this, "Itens");
    for (const TItemServicoCollectionItem &item : itens) {
        TElementoXml no(*this, "Item", "#");
        no.Texto("DiscriminacaoServico", 80, 1, item.Descricao);
        no.Campo(tcDe4, "Quantidade", 1, 15, 1, item.Quantidade);
        no.Campo(tcDe4, "ValorUnitario", 1, 20, 1, item.ValorUnitario);
        no.Campo(tcDe2, "ValorTotal", 1, 18, 1, item.ValorTotal);
        no.Texto("Tributavel", 1, 0, EnumeradoParaTexto(item.Tributavel, CodigosTributavel));
        lista.Grupo(no);
    }
    VerificarOcorrencias("#", "Item", itens.Count(), 10);
    return lista;
}
