#include "app/externos/NFe.h"

#include "dfe/DFeIni.h"
#include "dfe/DFeSSL.h"
#include "dfe/DFeTexto.h"
#include "dfe/XmlDocument.h"
#include "nfse/core/NFSeXConfiguracoes.h"

extern const std::string_view arquivo_nfe_servicos;

namespace {

constexpr char NsNFe[] = "http://www.portalfiscal.inf.br/nfe";
constexpr char ServicoCadastro[] = "CadConsultaCadastro4";

std::string endereco(const std::string &uf, const std::string &servico, bool producao)
{
    const std::string chave = (producao ? "Pro" : "Hom") + servico;
    static const TIni tabela{std::string(arquivo_nfe_servicos)};
    // A changed address stands in the same file as those of the cities.
    return CidadesEServicos().LerTexto("NFe-" + uf, chave, tabela.LerTexto(uf, chave));
}

} // namespace

std::string TNFe::Executar(const std::string &uf, const std::string &servico, const std::string &operacao,
                           const std::string &documento, const std::string &respostaEsperada)
{
    const std::string ns = std::string(NsNFe) + "/wsdl/" + servico;
    THttpPedido pedido;
    pedido.URL = endereco(uf, servico, FConfiguracoes.WebServices.AmbienteCodigo() == 1);
    if (pedido.URL.empty())
        throw EDFeException("A SEFAZ de " + (uf.empty() ? "(UF não informada)" : uf) + " não oferece o serviço " +
                            servico + ".");
    pedido.Metodo = "POST";
    pedido.TipoConteudo = "application/soap+xml; charset=utf-8; action=\"" + ns + "/" + operacao + "\"";
    pedido.Corpo = "<?xml version=\"1.0\" encoding=\"UTF-8\"?>"
                   "<soap12:Envelope xmlns:soap12=\"http://www.w3.org/2003/05/soap-envelope\"><soap12:Body>"
                   "<nfeDadosMsg xmlns=\"" +
                   ns + "\">" + documento + "</nfeDadosMsg></soap12:Body></soap12:Envelope>";
    const THttpResposta resposta = FSSL.Enviar(std::move(pedido), true);

    const std::string texto = DeBytes(resposta.Corpo);
    const std::string retorno = ConteudoDoElemento(texto, respostaEsperada, true, true);
    if (!retorno.empty())
        return retorno;
    std::string motivo = ConteudoDoElemento(texto, "Text", false, true); // of a SOAP fault
    if (motivo.empty())
        motivo = "HTTP " + std::to_string(resposta.Status);
    throw EDFeException("A SEFAZ de " + uf + " não respondeu ao pedido como previsto: " + Aparar(motivo));
}

void TNFe::Inutiliza(const std::string &cnpj, const std::string &justificativa, int ano, int modelo, int serie,
                     int inicio, int fim)
{
    Inutilizacao = {};
    const TWebServicesConf &conf = FConfiguracoes.WebServices;
    const std::string aa = ZerosAEsquerda(ano % 100, 2), uf = std::to_string(conf.UFCodigo());
    const std::string id = "ID" + uf + aa + cnpj + ZerosAEsquerda(modelo, 2) + ZerosAEsquerda(serie, 3) +
                           ZerosAEsquerda(inicio, 9) + ZerosAEsquerda(fim, 9);
    const std::string pedido = std::string("<inutNFe xmlns=\"") + NsNFe + "\" versao=\"4.00\"><infInut Id=\"" + id +
                               "\">" + Elemento("tpAmb", std::to_string(conf.AmbienteCodigo())) +
                               Elemento("xServ", "INUTILIZAR") + Elemento("cUF", uf) + Elemento("ano", aa) +
                               Elemento("CNPJ", cnpj) + Elemento("mod", ZerosAEsquerda(modelo, 2)) +
                               Elemento("serie", std::to_string(serie)) + Elemento("nNFIni", std::to_string(inicio)) +
                               Elemento("nNFFin", std::to_string(fim)) + Elemento("xJust", Aparar(justificativa)) +
                               "</infInut></inutNFe>";
    const std::string assinado = FSSL.Assinar(pedido, "inutNFe", "infInut", "", "", "", "Id");
    const std::string retorno = Executar(conf.UF, "NFeInutilizacao4", "nfeInutilizacaoNF", assinado, "retInutNFe");

    TXmlDocument documento;
    documento.LoadFromXml(retorno);
    const TXmlNode infInut = Filho(documento.Root(), "infInut");
    Inutilizacao.cStat = LerConteudoTipado(Filho(infInut, "cStat"), tcInt);
    Inutilizacao.xMotivo = LerConteudoTipado(Filho(infInut, "xMotivo"), tcStr).Texto();
    Inutilizacao.nProt = LerConteudoTipado(Filho(infInut, "nProt"), tcStr).Texto();
    Inutilizacao.XML_ProcInutNFe = std::string("<?xml version=\"1.0\" encoding=\"UTF-8\"?><ProcInutNFe xmlns=\"") +
                                   NsNFe + "\" versao=\"4.00\">" + ApagarDeclaracaoXml(assinado) + retorno +
                                   "</ProcInutNFe>";
}

bool TNFe::ConsultaCadastroOferecida(const std::string &uf) const
{
    return !endereco(uf, ServicoCadastro, FConfiguracoes.WebServices.AmbienteCodigo() == 1).empty();
}

TNFe::TConsultaCadastro TNFe::ConsultaCadastro(const std::string &uf, const std::string &cnpj)
{
    const std::string pedido = std::string("<ConsCad xmlns=\"") + NsNFe + "\" versao=\"2.00\"><infCons>" +
                               Elemento("xServ", "CONS-CAD") + Elemento("UF", uf) + Elemento("CNPJ", cnpj) +
                               "</infCons></ConsCad>";
    TXmlDocument documento;
    documento.LoadFromXml(Executar(uf, ServicoCadastro, "consultaCadastro", pedido, "retConsCad"));
    const TXmlNode infCons = Filho(documento.Root(), "infCons");
    const auto texto = [](const TXmlNode &no, const char *nome) {
        return LerConteudoTipado(Filho(no, nome), tcStr).Texto();
    };
    TConsultaCadastro consulta;
    consulta.cStat = LerConteudoTipado(Filho(infCons, "cStat"), tcInt);
    consulta.xMotivo = texto(infCons, "xMotivo");
    for (const TXmlNode &infCad : Filhos(infCons, "infCad")) {
        const TXmlNode ender = Filho(infCad, "ender");
        TContribuinte c{texto(infCad, "IEAtual"), texto(infCad, "xNome"), texto(infCad, "xFant"),
                        texto(ender, "xLgr"),     texto(ender, "nro"),    texto(ender, "xCpl"),
                        texto(ender, "xBairro"),  texto(ender, "xMun"),   texto(ender, "CEP")};
        if (c.IEAtual.empty()) // given only when it has changed
            c.IEAtual = texto(infCad, "IE");
        consulta.InfCad.push_back(std::move(c));
    }
    return consulta;
}
