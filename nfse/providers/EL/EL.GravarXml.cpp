#include "nfse/providers/EL/EL.h"
#include "dfe/DFeTexto.h"
#include "nfse/model/ElementoXml.h"

namespace {

void IncluirDocumento(TElementoXml &no, const TIdentificacao &identificacao, int minimo)
{
    const std::string documento = SoLetrasENumeros(identificacao.CpfCnpj, true);
    no.Campo(tcStr, "CpfCnpj", minimo, 14, 1, documento);
    no.Texto("IndicacaoCpfCnpj", 1, 1, documento.size() > 11 ? "2" : "1");
    no.Texto("InscricaoMunicipal", 15, 0, identificacao.InscricaoMunicipal);
}

} // namespace

void TNFSeW_EL::Configuracao()
{
    TNFSeWClass::Configuracao();
    const TNFSeXConfigParams &params = FpAOwner->ConfigGeral.Params;
    FormItemLServico =
        params.TemParametro("NaoFormatarItemServico") ? filsComFormatacaoSemZeroEsquerda : filsNaoSeAplica;
    DivAliq100 = !params.TemParametro("NaoDividir100");
}

bool TNFSeW_EL::GerarXml()
{
    const std::string id = NFSe->IdentificacaoRps.NumeroESerie();
    NFSe->InfID.ID = UltimosCaracteres(std::string(15, '0') + id, 15);

    const TDadosServico &servico = NFSe->Servico;
    TElementoXml rps(*this, "Rps");
    Document.SetRoot(rps);
    rps.Texto("Id", 15, 1, NFSe->InfID.ID);
    rps.Texto("LocalPrestacao", 1, 1, NFSe->Prestador.Endereco.CodigoMunicipio == servico.CodigoMunicipio ? "2" : "1");
    rps.Texto("IssRetido", 1, 1, FpAOwner->SituacaoTributariaToStr(servico.Valores.IssRetido));
    rps.Campo(tcDatHor, "DataEmissao", 19, 19, 1, NFSe->DataEmissao, "Data e Hora de Emissão");
    rps.Grupo(GerarIdentificacaoRps());
    rps.Grupo(GerarDadosPrestador());
    rps.Grupo(GerarDadosTomador());
    rps.Grupo(GerarIntermediarioServico());
    rps.Grupo(GerarServicos());
    rps.Grupo(GerarValores());
    rps.Grupo(GerarRpsSubstituido());
    rps.Texto("Observacao", 255, 0, NFSe->OutrasInformacoes);
    rps.Texto("Status", 1, 1, FpAOwner->StatusRPSToStr(NFSe->StatusRps));
    rps.Campo(tcStr, "CodigoMunicipioPrestacao", 7, 7, 0, SoNumeros(servico.CodigoMunicipio));
    return true;
}

TXmlNode TNFSeW_EL::GerarIdentificacaoRps()
{
    const TIdentificacaoRps &rps = NFSe->IdentificacaoRps;
    TElementoXml no(*this, "IdentificacaoRps");
    no.Texto("Numero", 15, 1, SoNumeros(rps.Numero), "Numero do RPS");
    no.Texto("Serie", 5, 1, rps.Serie, "Serie do RPS");
    no.Texto("Tipo", 1, 1, FpAOwner->TipoRPSToStr(rps.Tipo), "Tipo do RPS");
    return no;
}

TXmlNode TNFSeW_EL::GerarDadosPrestador()
{
    const TDadosPrestador &prestador = NFSe->Prestador;
    TElementoXml no(*this, "DadosPrestador");
    no.Grupo(GerarIdentificacao("IdentificacaoPrestador", prestador.IdentificacaoPrestador));
    no.Texto("RazaoSocial", 115, 0, prestador.RazaoSocial);
    no.Texto("NomeFantasia", 115, 0, prestador.NomeFantasia);
    no.Texto("IncentivadorCultural", 1, 1, FpAOwner->SimNaoToStr(NFSe->IncentivadorCultural));
    no.Texto("OptanteSimplesNacional", 1, 1, FpAOwner->SimNaoToStr(NFSe->OptanteSimplesNacional));
    no.Texto("NaturezaOperacao", 1, 1, NaturezaOperacaoToStr(NFSe->NaturezaOperacao));
    no.Campo(tcInt, "RegimeEspecialTributacao", 1, 1, 1,
             FpAOwner->RegimeEspecialTributacaoToStr(NFSe->RegimeEspecialTributacao));
    no.Grupo(GerarEndereco(prestador.Endereco));
    no.Grupo(GerarContato(prestador.Contato));
    return no;
}

TXmlNode TNFSeW_EL::GerarDadosTomador()
{
    const TDadosTomador &tomador = NFSe->Tomador;
    TElementoXml no(*this, "DadosTomador");
    no.Grupo(GerarIdentificacao("IdentificacaoTomador", tomador.IdentificacaoTomador));
    no.Texto("RazaoSocial", 115, 0, tomador.RazaoSocial);
    no.Texto("NomeFantasia", 115, 0, tomador.NomeFantasia);
    no.Grupo(GerarEndereco(tomador.Endereco));
    no.Grupo(GerarContato(tomador.Contato));
    return no;
}

TXmlNode TNFSeW_EL::GerarIntermediarioServico()
{
    const TDadosIntermediario &intermediario = NFSe->Intermediario;
    if (intermediario.RazaoSocial.empty() && intermediario.Identificacao.CpfCnpj.empty())
        return {};
    TElementoXml no(*this, "IntermediarioServico");
    no.Texto("RazaoSocial", 115, 0, intermediario.RazaoSocial);
    IncluirDocumento(no, intermediario.Identificacao, 14);
    return no;
}

TXmlNode TNFSeW_EL::GerarIdentificacao(std::string_view nome, const TIdentificacao &identificacao)
{
    TElementoXml no(*this, nome);
    IncluirDocumento(no, identificacao, 11);
    return no;
}

TXmlNode TNFSeW_EL::GerarEndereco(const TEndereco &endereco)
{
    TElementoXml no(*this, "Endereco");
    no.Texto("LogradouroTipo", 125, 0, endereco.TipoLogradouro);
    no.Texto("Logradouro", 125, 0, endereco.Endereco);
    no.Texto("LogradouroNumero", 10, 0, endereco.Numero);
    no.Texto("LogradouroComplemento", 60, 0, endereco.Complemento);
    no.Texto("Bairro", 60, 0, endereco.Bairro);
    no.Campo(tcStr, "CodigoMunicipio", 7, 7, 0, SoNumeros(endereco.CodigoMunicipio));
    no.Texto("Municipio", 100, 0, endereco.xMunicipio);
    no.Campo(tcStr, "Uf", 2, 2, 1, endereco.UF);
    no.Campo(tcStr, "Cep", 8, 8, 0, SoNumeros(endereco.CEP));
    return no;
}

TXmlNode TNFSeW_EL::GerarContato(const TContato &contato)
{
    TElementoXml no(*this, "Contato");
    no.Texto("Telefone", 11, 0, SoNumeros(contato.Telefone));
    no.Texto("Email", 80, 1, contato.Email);
    return no;
}

TXmlNode TNFSeW_EL::GerarServicos()
{
    TElementoXml servicos(*this, "Servicos");
    for (const TItemServicoCollectionItem &item : NFSe->Servico.ItemServico) {
        TElementoXml no(*this, "Servico", "#");
        no.Texto("CodigoCnae", 7, 0, item.CodigoCnae);
        no.Texto("CodigoServico116", 5, 1, FormatarItemServico(item.CodLCServ, FormItemLServico));
        no.Texto("CodigoServicoMunicipal", 20, 1, item.CodServ);
        no.Campo(tcDe2, "Quantidade", 1, 5, 1, item.Quantidade);
        no.Texto("Unidade", 20, 1, item.Unidade);
        no.Texto("Descricao", 255, 1, item.Descricao);
        no.Campo(FormatoAliq, "Aliquota", 1, 5, 1, NormatizarAliquota(item.Aliquota, DivAliq100));
        no.Campo(tcDe4, "ValorServico", 1, 15, 1, item.ValorUnitario);
        no.Campo(tcDe4, "ValorIssqn", 1, 15, 1, item.ValorISS);
        no.Valor("ValorDesconto", 0, item.ValorDeducoes);
        servicos.Grupo(no);
    }
    VerificarOcorrencias("#", "Servico", NFSe->Servico.ItemServico.Count(), 50);
    return servicos;
}

TXmlNode TNFSeW_EL::GerarValores()
{
    TElementoXml no(*this, "Valores");
    for (const auto &[nome, campo] : el::Valores)
        no.Campo(tcDe4, nome, 1, 15, campo == &TValores::ValorServicos ? 1 : 0, NFSe->Servico.Valores.*campo);
    return no;
}

TXmlNode TNFSeW_EL::GerarRpsSubstituido()
{
    const TIdentificacaoRps &rps = NFSe->RpsSubstituido;
    if (rps.Numero.empty())
        return {};
    TElementoXml no(*this, "RpsSubstituido");
    no.Texto("Id", 15, 1, ZerosAEsquerda(Aparar(rps.NumeroESerie()), 15));
    return no;
}
