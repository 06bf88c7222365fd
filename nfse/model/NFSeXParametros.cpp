#include "nfse/model/NFSeXParametros.h"

#include "dfe/DFeTexto.h"

namespace {

using W = TWebserviceInfo;
using S = TConfigSchemas;
using M = TConfigMsgDados;

// In the order of TMetodo.
constexpr TInfoMetodo Metodos[] = {
    {tmRecepcionar, "Recepcionar", "Recepcionar", "env-lot", "rec", &W::Recepcionar, &S::Recepcionar, &M::LoteRps},
    {tmConsultarSituacao, "ConsultarSituacao", "Consultar Situação", "con-sit", "sit", &W::ConsultarSituacao,
     &S::ConsultarSituacao, &M::ConsultarSituacao},
    {tmConsultarLote, "ConsultarLote", "Consultar Lote", "con-lot", "lista-nfse-con-lot", &W::ConsultarLote,
     &S::ConsultarLote, &M::ConsultarLote},
    {tmConsultarNFSePorRps, "ConsultarNFSeRps", "Consultar NFSe Por RPS", "con-nfse-rps", "comp-nfse",
     &W::ConsultarNFSeRps, &S::ConsultarNFSeRps, &M::ConsultarNFSeRps},
    {tmConsultarNFSe, "ConsultarNFSe", "Consultar NFSe", "con-nfse", "lista-nfse-con", &W::ConsultarNFSe,
     &S::ConsultarNFSe, &M::ConsultarNFSe},
    {tmConsultarNFSePorFaixa, "ConsultarNFSePorFaixa", "Consultar NFSe Por Faixa", "con-nfse-fai", "lista-nfse-fai",
     &W::ConsultarNFSePorFaixa, &S::ConsultarNFSePorFaixa, &M::ConsultarNFSePorFaixa},
    {tmConsultarNFSeServicoPrestado, "ConsultarNFSeServicoPrestado", "Consultar Serviço Prestado NFSe",
     "con-nfse-ser-pres", "lista-nfse-ser-pres", &W::ConsultarNFSeServicoPrestado, &S::ConsultarNFSeServicoPrestado,
     &M::ConsultarNFSeServicoPrestado},
    {tmConsultarNFSeServicoTomado, "ConsultarNFSeServicoTomado", "Consultar Serviço Tomado NFSe", "con-nfse-ser-tom",
     "lista-nfse-ser-tom", &W::ConsultarNFSeServicoTomado, &S::ConsultarNFSeServicoTomado,
     &M::ConsultarNFSeServicoTomado},
    {tmCancelarNFSe, "CancelarNFSe", "Cancelar", "ped-can", "can", &W::CancelarNFSe, &S::CancelarNFSe,
     &M::CancelarNFSe},
    {tmGerar, "GerarNFSe", "Gerar NFSe", "ger-nfse", "lista-nfse-ger", &W::GerarNFSe, &S::GerarNFSe, &M::GerarNFSe},
    {tmGerarLote, "", "", "request", "response"},
    {tmRecepcionarSincrono, "RecepcionarSincrono", "Recepcionar Síncrono", "env-lot-sinc", "lista-nfse-sinc",
     &W::RecepcionarSincrono, &S::RecepcionarSincrono, &M::LoteRpsSincrono},
    {tmSubstituirNFSe, "SubstituirNFSe", "Substituir NFSe", "ped-sub", "sub", &W::SubstituirNFSe, &S::SubstituirNFSe,
     &M::SubstituirNFSe},
    {tmAbrirSessao, "AbrirSessao", "Abrir Sessão", "abr-ses", "ret-abr", &W::AbrirSessao, &S::AbrirSessao,
     &M::AbrirSessao},
    {tmFecharSessao, "FecharSessao", "Fechar Sessão", "fec-ses", "ret-fec", &W::FecharSessao, &S::FecharSessao,
     &M::FecharSessao},
    {tmTeste, "TesteEnvio", "Teste Envio", "env-lot-teste", "rec-teste", &W::TesteEnvio, &S::Teste, &M::LoteRps},
    {tmTodos, "", "", "request", "response"},
    {tmGerarToken, "GerarToken", "Gerar Token", "ped-token", "ret-token", &W::GerarToken, &S::GerarToken,
     &M::GerarToken},
    {tmEnviarEvento, "EnviarEvento", "Enviar Evento", "env-eve", "eve", &W::EnviarEvento, &S::EnviarEvento,
     &M::EnviarEvento},
    {tmConsultarEvento, "ConsultarEvento", "Consultar Evento", "con-eve", "eve", &W::ConsultarEvento,
     &S::ConsultarEvento, &M::ConsultarEvento},
    {tmConsultarDFe, "ConsultarDFe", "Consultar DFe", "con-dfe", "dfe", &W::ConsultarDFe, &S::ConsultarDFe,
     &M::ConsultarDFe},
    {tmConsultarParam, "ConsultarParam", "Consultar Parâmetro", "con-param", "param", &W::ConsultarParam,
     &S::ConsultarParam, &M::ConsultarParam},
    {tmConsultarSeqRps, "ConsultarSeqRps", "Consultar Sequencial RPS", "con-seqrps", "seqrps", &W::ConsultarSeqRps,
     &S::ConsultarSeqRps, &M::ConsultarSeqRps},
    {tmConsultarLinkNFSe, "ConsultarLinkNFSe", "Consultar Link NFSe", "con-link", "link", &W::ConsultarLinkNFSe,
     &S::ConsultarLinkNFSe, &M::ConsultarLinkNFSe},
    {tmConsultarNFSePorChave, "ConsultarNFSePorChave", "Consultar NFSe Por Chave", "con-nfse-chv", "lista-nfse-chv",
     &W::ConsultarNFSePorChave, &S::ConsultarNFSePorChave, &M::ConsultarNFSePorChave},
    {tmObterDANFSE, "ObterDANFSE", "Obter DANFSE", "con-nfse-chv", "lista-nfse-chv", &W::ObterDANFSE, &S::ObterDANFSE,
     &M::ObterDANFSE},
};

constexpr bool EmOrdem()
{
    std::size_t i = 0;
    for (const TInfoMetodo &m : Metodos)
        if (static_cast<std::size_t>(m.Metodo) != i++)
            return false;
    return i == static_cast<std::size_t>(tmObterDANFSE) + 1;
}
static_assert(EmOrdem());

// The field of an operation, an empty value for operations without one.
template <class T, class R> const T &Campo(const R &registro, T R::*campo)
{
    static const T vazio{};
    return campo ? registro.*campo : vazio;
}

} // namespace

const TInfoMetodo &InfoMetodo(TMetodo metodo) { return Metodos[static_cast<std::size_t>(metodo)]; }
std::span<const TInfoMetodo> InfoMetodos() { return Metodos; }

const TDocElement &TConfigMsgDados::Elemento(TMetodo metodo) const { return Campo(*this, InfoMetodo(metodo).Elemento); }
const std::string &TConfigSchemas::Nome(TMetodo metodo) const { return Campo(*this, InfoMetodo(metodo).Schema); }
const std::string &TWebserviceInfo::Endereco(TMetodo metodo) const { return Campo(*this, InfoMetodo(metodo).Endereco); }

TConfigAssinar &TConfigAssinar::EmissaoECancelamento()
{
    Rps = LoteRps = RpsGerarNFSe = CancelarNFSe = true;
    return *this;
}

void TConfigMsgDados::SetXmlNameSpace(const std::string &uri)
{
    XmlRps.xmlns = uri;
    for (const TInfoMetodo &m : Metodos)
        if (m.Elemento)
            (this->*m.Elemento).xmlns = uri;
}

void TConfigSchemas::SetSchema(const std::string &nome)
{
    for (const TInfoMetodo &m : Metodos)
        if (m.Schema)
            this->*m.Schema = nome;
    Validar = true;
}

void TNFSeXConfigParams::SetTexto(const std::string &texto)
{
    FTexto = texto;
    FItens.clear();
    for (const std::string &item : Dividir(texto, '|')) {
        const std::size_t separador = item.find_first_of(":=");
        if (separador != std::string::npos)
            FItens.emplace_back(Aparar(item.substr(0, separador)), Aparar(item.substr(separador + 1)));
    }
}

const std::string *TNFSeXConfigParams::Procurar(std::string_view nome) const
{
    for (const auto &[chave, valor] : FItens)
        if (!chave.empty() && IgualSemCaixa(chave, SemEspacosAoRedor(nome)))
            return &valor;
    return nullptr;
}

bool TNFSeXConfigParams::TemParametro(std::string_view nome) const { return Procurar(nome) != nullptr; }

std::string TNFSeXConfigParams::ValorParametro(std::string_view nome) const
{
    const std::string *valor = Procurar(nome);
    return valor ? *valor : std::string();
}

bool TNFSeXConfigParams::ParamTemValor(std::string_view nome, std::string_view valor) const
{
    const std::string *atual = Procurar(nome);
    return atual && ContemSemCaixa(*atual, valor);
}
