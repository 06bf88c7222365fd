#include "nfse/layouts/national/PadraoNacional.Provider.h"

#include "dfe/DFeArquivos.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/layouts/national/PadraoNacional.Formas.h"
#include "nfse/model/NFSeXProvedores.h"
#include "nfse/model/ServicoNacional.h"

#include <algorithm>

// ---------------------------------------------------------------- set-up

namespace {

constexpr TCodigo<TnfseRegimeEspecialTributacao> CodigosRegime[] = {
    {retNenhum, "0", "0 - Nenhum"},
    {retCooperativa, "1", "1 - Cooperativa"},
    {retEstimativa, "2", "2 - Estimativa"},
    {retMicroempresaMunicipal, "3", "3 - Microempresa Municipal"},
    {retNotarioRegistrador, "4", "4 - Notário ou Registrador"},
    {retISSQNAutonomos, "5", "5 - Profissional Autônomo"},
    {retSociedadeProfissionais, "6", "6 - Sociedade de Profissionais"},
    {retOutros, "9", "9 - Outros"},
};

} // namespace

void TNFSeProviderPadraoNacional::Configuracao()
{
    TProviderCom::Configuracao();
    const std::string versao = VersaoNFSeToStr(FAOwner.Configuracoes.Geral.Versao());
    MimeType = "application/json";

    ConfigGeral.Layout = loPadraoNacional;
    ConfigGeral.QuebradeLinha = "\\n"; // the two characters
    ConfigGeral.ModoEnvio = meUnitario;
    ConfigGeral.ConsultaLote = false;
    ConfigGeral.FormatoArqEnvio = ConfigGeral.FormatoArqRetorno = tfaJson;
    ConfigGeral.FormatoArqEnvioSoap = ConfigGeral.FormatoArqRetornoSoap = tfaJson;
    TNFSeXServicosDispobilizados &servicos = ConfigGeral.ServicosDisponibilizados;
    servicos.EnviarUnitario = servicos.ConsultarNfseChave = servicos.ConsultarRps = servicos.EnviarEvento = true;
    servicos.ConsultarEvento = servicos.ConsultarDFe = servicos.ConsultarParam = servicos.ObterDANFSE = true;
    ConfigGeral.Particularidades.AtendeReformaTributaria = true;
    Codigos.Usar(CodigosRegime);

    ConfigWebServices.VersaoDados = ConfigWebServices.VersaoAtrib = versao;
    ConfigWebServices.AtribVerLote = "versao";
    SetXmlNameSpace(NsNacional);

    ConfigMsgDados.DadosCabecalho = GetCabecalho();
    ConfigMsgDados.XmlRps.InfElemento = "infDPS";
    ConfigMsgDados.XmlRps.DocElemento = "DPS";
    ConfigMsgDados.EnviarEvento.InfElemento = "infPedReg";
    ConfigMsgDados.EnviarEvento.DocElemento = "pedRegEvento";

    ConfigAssinar.RpsGerarNFSe = true;
    ConfigAssinar.EnviarEvento = true;

    SetSchema("***");
    ConfigSchemas.GerarNFSe = ConfigSchemas.ConsultarNFSe = "DPS_v" + versao + ".xsd";
    ConfigSchemas.ConsultarNFSeRps = ConfigSchemas.ConsultarEvento = ConfigSchemas.GerarNFSe;
    ConfigSchemas.EnviarEvento = "pedRegEvento_v" + versao + ".xsd";
}

// ---------------------------------------------------------------- emission

bool TNFSeProviderPadraoNacional::UsaFormas() const
{
    constexpr TnfseProvedor comFormas[] = {proPadraoNacional, proDSF, proEL,       proInfisc,
                                           proPronim,         proRLZ, proSimplISS, proTiplan};
    return std::ranges::find(comFormas, ConfigGeral.Provedor) != std::end(comFormas);
}

void TNFSeProviderPadraoNacional::Emite()
{
    TNFSeEmiteResponse &R = FAOwner.WebService.Emite;
    const TConfiguracoesNFSe &c = FAOwner.Configuracoes;
    const int cidade = ConfigGeral.Provedor == proPadraoNacional ? 0 : c.Geral.CodigoMunicipio();
    FForma = FormaEmUso(c, cidade);
    TProviderCom::Emite();
    if (!UsaFormas())
        return;

    const bool algumaEmitida =
        R.Leitura.NotasRecebidas > 0 || NumeroInformado(R.ChaveNotaNacional) ||
        std::ranges::any_of(R.Resumos, [](const auto &resumo) { return NumeroInformado(resumo.Link); });
    if (RecusadaPelaForma(R.Erros) && !algumaEmitida) {
        // No invoice came of it, so the same number may go out again, but once.
        FForma = FForma == TFormaDPS::Antiga ? TFormaDPS::Nova : TFormaDPS::Antiga;
        TProviderCom::Emite();
    }
    // What passed the schema tells the form, even if a rule then refused it.
    bool passou = !R.Link.empty();
    for (const TNFSeEventoCollectionItem &erro : R.Erros)
        passou = passou || (erro.Codigo.starts_with("E") && erro.Codigo != "E1235" && erro.Codigo != "E9999");
    if (passou && !RecusadaPelaForma(R.Erros))
        LembrarForma(c, cidade, FForma);
}

void TNFSeProviderPadraoNacional::EnviarEvento()
{
    // Key, kind and reason make an event; the rest follows.
    TpedRegEvento &pedido = FAOwner.WebService.EnviarEvento.InfEvento.pedRegEvento;
    const TWebServicesConf &c = FAOwner.Configuracoes.WebServices;
    if (pedido.tpAmb == 0)
        pedido.tpAmb = c.AmbienteCodigo();
    if (pedido.verAplic.empty())
        pedido.verAplic = VersaoDoAplicativo;
    if (pedido.dhEvento.Vazia())
        pedido.dhEvento = HoraParaOServico(TDataHora::Agora(), c.UF);
    if (pedido.nPedRegEvento == 0)
        pedido.nPedRegEvento = 1;
    TProviderCom::EnviarEvento();
}

std::string TNFSeProviderPadraoNacional::FormaDeEnvio(const std::string &rps)
{
    return UsaFormas() ? ConverterDPS(rps, FForma) : rps;
}

// The national form has no keys for all the ways of saying something.
std::string TNFSeProviderPadraoNacional::GerarIni(TNFSe &nota)
{
    if (nota.tpXML != txmlRPS)
        return TProviderCom::GerarIni(nota);
    TNFSe completa = NotaCompleta(nota);
    return TProviderCom::GerarIni(completa);
}

void TNFSeProviderPadraoNacional::LerXML(const std::string &xml, TNFSe &nota, TtpXML &tipo, std::string &texto)
{
    TProviderCom::LerXML(ParaFormaAntiga(xml), nota, tipo, texto);
}

void TNFSeProviderPadraoNacional::ValidarSchema(TNFSeWebserviceResponse &Response, TMetodo metodo)
{
    if (metodo != tmGerar && metodo != tmEnviarEvento)
        return;
    const PreservarConfiguracao preservar(*this);
    if (metodo == tmGerar && UsaFormas())
        ConfigSchemas.GerarNFSe = DadosDaForma(FForma).Schema;
    TProviderCom::ValidarSchema(Response, metodo);
}

std::string TNFSeProviderPadraoNacional::MontarCorpoEnvio(const std::string &xml, TMetodo metodo)
{
    if (metodo != tmGerar && metodo != tmEnviarEvento)
        return xml;
    Method = "POST";
    if (metodo == tmGerar) {
        Path = "/nfse";
        return Empacotar("dpsXmlGZipB64", xml);
    }
    Path = "/nfse/" + Chave + "/eventos";
    return Empacotar("pedidoRegistroEventoXmlGZipB64", xml);
}

std::string TNFSeProviderPadraoNacional::EmpacotarLote(std::string_view membro, const std::string &xml,
                                                       TMetodo metodo) const
{
    TJsonValor lista = TJsonValor::Lista();
    const auto incluir = [&](const std::string &documento) {
        lista.Adicionar(CodificarBase64(CompactarGZip(RemoverQuebras(documento))));
    };
    if (metodo == tmGerar)
        for (const TNotaFiscal &nota : FAOwner.NotasFiscais)
            incluir(nota.XmlRps);
    else
        incluir(xml);
    return TJsonValor().Definir(membro, lista).Json();
}

void TNFSeProviderPadraoNacional::PrepararEmitir(TNFSeEmiteResponse &Response)
{
    if (!ConferirQuantidade(Response, "DPS"))
        return;
    const TmodoEnvio modo = Response.ModoEnvio == meAutomatico ? meUnitario : Response.ModoEnvio;
    for (TNotaFiscal &nota : FAOwner.NotasFiscais)
        PrepararRps(nota, AssinaRps(modo));
    TNFSeParamsResponse Params;
    GerarMsgDadosEmitir(Response, Params);
}

void TNFSeProviderPadraoNacional::GerarMsgDadosEmitir(TNFSeEmiteResponse &Response, TNFSeParamsResponse &)
{
    Response.ArquivoEnvio.clear();
    for (const TNotaFiscal &nota : FAOwner.NotasFiscais)
        Response.ArquivoEnvio += nota.XmlRps;
}

// ---------------------------------------------------------------- queries: the whole request is the path

void TNFSeProviderPadraoNacional::DefinirConsulta(TNFSeWebserviceResponse &Response, const std::string &caminho)
{
    Path = caminho;
    Method = "GET";
    MimeType = "application/json"; // also in the systems that take XML
    Response.ArquivoEnvio = Path;
}

void TNFSeProviderPadraoNacional::DefinirConsulta(TNFSeWebserviceResponse &Response, const std::string &caminho,
                                                  const std::string &chave, const TErroDoMotor &semChave)
{
    if (chave.empty())
        Response.Erros.New(semChave);
    else
        DefinirConsulta(Response, caminho + chave);
}

void TNFSeProviderPadraoNacional::SepararIdDPS(TNFSeConsultaNFSeporRpsResponse &Response)
{
    if (Response.idRps.size() != 45)
        return;
    Response.SerieRps = std::to_string(TextoParaInteiro(Response.idRps.substr(25, 5)));
    Response.NumeroRps = std::to_string(TextoParaInteiro(Response.idRps.substr(30)));
}

std::string TNFSeProviderPadraoNacional::IdDaDPS(const std::string &serie, const std::string &numero)
{
    const TGeralConfNFSe &geral = FAOwner.Configuracoes.Geral;
    return "DPS" + CriarConfigurado<TNFSeW_PadraoNacional>(*this)->GerarIdDPS(std::to_string(geral.CodigoMunicipio()),
                                                                              geral.Emitente.CNPJ, serie, numero);
}

void TNFSeProviderPadraoNacional::PrepararConsultaNFSeporRps(TNFSeConsultaNFSeporRpsResponse &Response)
{
    if (Response.idRps.empty() && !Response.NumeroRps.empty()) {
        if (Response.SerieRps.empty()) {
            Response.Erros.New(X103);
            return;
        }
        Response.idRps = IdDaDPS(Response.SerieRps, Response.NumeroRps);
    }
    DefinirConsulta(Response, "/dps/", Response.idRps, X126);
}

void TNFSeProviderPadraoNacional::PrepararConsultaNFSeporChave(TNFSeConsultaNFSeResponse &Response)
{
    Response.Metodo = tmConsultarNFSePorChave;
    DefinirConsulta(Response, "/nfse/", Response.InfConsultaNFSe.ChaveNFSe, X118);
}

void TNFSeProviderPadraoNacional::PrepararConsultarEvento(TNFSeConsultarEventoResponse &Response)
{
    if (Response.ChaveNFSe.empty()) {
        Response.Erros.New(X118);
        return;
    }
    std::string caminho = "/nfse/" + Response.ChaveNFSe + "/eventos";
    const std::string tipo = SoNumeros(tpEventoToStr(Response.tpEvento));
    if (Response.nSeqEvento != 0) {
        FpTipoConsultaEvento = 3;
        caminho += "/" + tipo + "/" + ZerosAEsquerda(Response.nSeqEvento, 3);
    } else if (Response.tpEvento == teNenhum) {
        FpTipoConsultaEvento = 1;
    } else {
        FpTipoConsultaEvento = 2;
        caminho += "/" + tipo;
    }
    DefinirConsulta(Response, caminho);
}

void TNFSeProviderPadraoNacional::PrepararConsultarDFe(TNFSeConsultarDFeResponse &Response)
{
    if (!Response.ChaveNFSe.empty())
        DefinirConsulta(Response, "/NFSe/" + Response.ChaveNFSe + "/Eventos");
    else if (!Response.Cnpj.empty())
        DefinirConsulta(Response, "/DFe/" + std::to_string(Response.NSU) + "?cnpjConsulta=" + Response.Cnpj);
    else
        DefinirConsulta(Response, "/DFe/" + std::to_string(Response.NSU));
}

// 010101000 as 01.01.01.000, the form in which the service names a code.
std::string TNFSeProviderPadraoNacional::CodigoDoServico(const std::string &codigo)
{
    const std::string n = SoNumeros(codigo);
    return Trecho(n, 1, 2) + "." + Trecho(n, 3, 2) + "." + Trecho(n, 5, 2) + "." + Trecho(n, 7, 3);
}

void TNFSeProviderPadraoNacional::PrepararConsultarParam(TNFSeConsultarParamResponse &Response)
{
    std::string caminho = "/parametrizacao/" + std::to_string(Response.CodigoMunicipio);
    const std::string codigo = CodigoDoServico(Response.CodigoServico);
    const std::string data = DataParaTexto(Response.Competencia, "mm-dd-yyyy");
    switch (Response.tpParamMunic) {
    case pmAliquota:
        caminho += "/" + codigo + "/" + data + "/aliquota";
        break;
    case pmHistoricoAliquota:
        caminho += "/" + codigo + "/historicoaliquotas";
        break;
    case pmConvenio:
        caminho += "/convenio";
        break;
    case pmRegimesEspeciais:
        caminho += "/" + codigo + "/" + data + "/regimes_especiais";
        break;
    case pmRetencoes:
        caminho += "/" + data + "/retencoes";
        break;
    case pmBeneficios:
        caminho += "/" + Response.NumeroBeneficio + "/" + data + "/beneficio";
        break;
    }
    DefinirConsulta(Response, caminho);
}

void TNFSeProviderPadraoNacional::PrepararObterDANFSE(TNFSeObterDANFSEResponse &Response)
{
    Response.Metodo = tmObterDANFSE;
    DefinirConsulta(Response, "/danfse/", Response.ChaveNFSe, X118);
}

// ---------------------------------------------------------------- events

void TNFSeProviderPadraoNacional::AssinarNFSeEEvento()
{
    ConfigMsgDados.XmlRps.InfElemento = "infNFSe";
    ConfigMsgDados.XmlRps.DocElemento = "NFSe";
    ConfigMsgDados.EnviarEvento.InfElemento = "infEvento";
    ConfigMsgDados.EnviarEvento.DocElemento = "evento";
}

TModeloDeEvento TNFSeProviderPadraoNacional::EventoComNumero(const TpedRegEvento &pedido)
{
    return {.RejeicaoEmInfRej = true,
            .SemChave = X004,
            .nDFSe = "<nDFSe>" + NumeroDaChave(pedido.chNFSe) + "</nDFSe>",
            .SufixoIdEvento = ZerosAEsquerda(pedido.nPedRegEvento, 3),
            .nSeqEvento = "1",
            .PedidoComXmlns = false,
            .IdDoEvento = true};
}

std::string TNFSeProviderPadraoNacional::NumeroDaChave(const std::string &chave)
{
    return std::to_string(TextoParaInteiro(Trecho(chave, 24, 13)));
}

std::string TNFSeProviderPadraoNacional::AutorDoEvento(const std::string &prefixo) const
{
    return GetCpfCnpj(Emitente().CNPJ, prefixo, "CNPJAutor", "CPFAutor");
}

std::string TNFSeProviderPadraoNacional::DataHoraDoEvento(const TDataHora &data) const
{
    return DataHoraComFuso(data, FAOwner.Configuracoes.WebServices.UF, true);
}

TModeloDeEvento TNFSeProviderPadraoNacional::ModeloDeEvento(const TpedRegEvento &) const { return {}; }

std::string TNFSeProviderPadraoNacional::MotivoDoEvento(const TpedRegEvento &pedido, const TModeloDeEvento &m) const
{
    const auto motivo = [&](std::size_t figuras) {
        const std::string codigo = std::to_string(pedido.cMotivo);
        return Elemento(m.Prefixo + "cMotivo", ZerosAEsquerda(codigo, std::max(figuras, codigo.size()))) +
               ElementoOpcional(m.Prefixo + "xMotivo", LimparTexto(true, pedido.xMotivo, true, " "));
    };
    if (!m.ComMotivo)
        return {};
    switch (pedido.tpEvento) {
    case teCancelamento:
    case teAnaliseParaCancelamento:
        return motivo(1);
    case teCancelamentoSubstituicao:
        return motivo(2) + Elemento(m.Prefixo + "chSubstituta", pedido.chSubstituta);
    case teRejeicaoPrestador:
    case teRejeicaoTomador:
    case teRejeicaoIntermediario:
        return m.RejeicaoEmInfRej ? "<" + m.Prefixo + "infRej>" + motivo(1) + "</" + m.Prefixo + "infRej>" : motivo(1);
    default:
        return {};
    }
}

std::string TNFSeProviderPadraoNacional::DadosDoPedido(const TpedRegEvento &pedido, const TModeloDeEvento &m) const
{
    const std::string &p = m.Prefixo;
    return Elemento(p + "tpAmb", std::to_string(pedido.tpAmb)) + Elemento(p + "verAplic", pedido.verAplic) +
           Elemento(p + "dhEvento", DataHoraDoEvento(pedido.dhEvento)) + AutorDoEvento(p) +
           Elemento(p + "chNFSe", pedido.chNFSe) + ElementoOpcional(p + "nPedRegEvento", m.nPedRegEvento);
}

std::string TNFSeProviderPadraoNacional::GerarPedRegEvento(TpedRegEvento &pedido, const TModeloDeEvento &m) const
{
    const std::string tipo = tpEventoToStr(pedido.tpEvento);
    const std::string &p = m.Prefixo;
    pedido.ID = pedido.chNFSe + SoNumeros(tipo);
    return "<" + p + "pedRegEvento" + (m.PedidoComXmlns ? " xmlns=\"" + ConfigMsgDados.EnviarEvento.xmlns + "\"" : "") +
           " versao=\"" + ConfigWebServices.VersaoAtrib + "\"><" + p + "infPedReg " + ConfigGeral.Identificador +
           "=\"PRE" + pedido.ID + m.SufixoId + "\">" + DadosDoPedido(pedido, m) + "<" + p + tipo + ">" +
           Elemento(p + "xDesc", tpEventoDescricao(pedido.tpEvento)) + MotivoDoEvento(pedido, m) + "</" + p + tipo +
           "></" + p + "infPedReg></" + p + "pedRegEvento>";
}

std::string TNFSeProviderPadraoNacional::EnvolverEvento(TpedRegEvento &pedido, const std::string &pedRegEvento,
                                                        const TModeloDeEvento &m) const
{
    const std::string &p = m.Prefixo;
    const std::string id = pedido.ID + m.SufixoIdEvento;
    if (m.IdDoEvento)
        pedido.ID = id;
    return "<" + p + "evento xmlns" + (p.empty() ? "" : ":" + p.substr(0, p.size() - 1)) + "=\"" +
           ConfigMsgDados.EnviarEvento.xmlns + "\" versao=\"" +
           (m.Versao.empty() ? ConfigWebServices.VersaoAtrib : m.Versao) + "\"><" + p + "infEvento " +
           ConfigGeral.Identificador + "=\"EVT" + id + "\">" + Elemento(p + "verAplic", pedido.verAplic) +
           Elemento(p + "ambGer", m.ambGer) + Elemento(p + "nSeqEvento", m.nSeqEvento) +
           Elemento(p + "dhProc", DataHoraDoEvento(pedido.dhEvento)) + m.nDFSe + pedRegEvento + "</" + p +
           "infEvento></" + p + "evento>";
}

void TNFSeProviderPadraoNacional::GuardarPedidoEvento(TNFSeEnviarEventoResponse &Response, const std::string &xml)
{
    const TpedRegEvento &pedido = Response.InfEvento.pedRegEvento;
    Response.ArquivoEnvio = RemoverQuebras(GarantirXmlUTF8(xml));
    Chave = pedido.chNFSe;
    Response.PathNome = SalvarEvento(pedido.ID + "-pedRegEvento", Response.ArquivoEnvio, pedido.dhEvento);
}

void TNFSeProviderPadraoNacional::PrepararEnviarEvento(TNFSeEnviarEventoResponse &Response)
{
    TpedRegEvento &pedido = Response.InfEvento.pedRegEvento;
    const TModeloDeEvento modelo = ModeloDeEvento(pedido);
    if (pedido.chNFSe.empty()) {
        Response.Erros.New(modelo.SemChave);
        return;
    }
    const std::string pedRegEvento = GerarPedRegEvento(pedido, modelo);
    GuardarPedidoEvento(Response, modelo.nDFSe.empty() ? pedRegEvento : EnvolverEvento(pedido, pedRegEvento, modelo));
}

template std::unique_ptr<TNFSeXProvider> Criar<TNFSeProviderPadraoNacional>(TNFSeX &);
