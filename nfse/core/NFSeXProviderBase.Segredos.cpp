// What keeps passwords, keys and tokens out of files, logs and messages.

#include "nfse/core/NFSeXProviderBase.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"

std::string TNFSeXProvider::Segredo(std::string valor) const
{
    constexpr std::size_t Lembrados = 32; // some systems derive a new one for each request
    std::erase(FSegredos, valor);
    if (FSegredos.size() == Lembrados)
        FSegredos.erase(FSegredos.begin());
    FSegredos.push_back(valor);
    return valor;
}

std::string TNFSeXProvider::SemSegredos(const std::string &texto) const
{
    const TEmitenteConfNFSe &emitente = FAOwner.Configuracoes.Geral.Emitente;
    std::vector<std::string> valores = FSegredos;
    valores.insert(valores.end(),
                   {emitente.WSSenha, emitente.WSFraseSecr, emitente.WSChaveAcesso, emitente.WSChaveAutoriz,
                    FAOwner.WebService.GerarToken.Token, FAOwner.WebService.AbreSessao.HashIdent});
    return OcultarSegredos(texto, ConfigMsgDados.CamposSecretos, valores);
}

std::string TNFSeXProvider::DocumentoSemSegredos(const std::string &documento) const
{
    return OcultarCamposSecretos(documento, ConfigMsgDados.CamposSecretos);
}

std::string TNFSeXProvider::TextoDaMensagem(TXmlNode no) const
{
    if (!no)
        return {};
    const auto semQuebras = [](std::string texto) {
        for (const char *quebra : {"<br>", "<br/>", "<br />"})
            texto = TrocarSemCaixa(texto, quebra, " ");
        return texto;
    };
    if (no.NodeList().Count() == 0)
        return Aparar(semQuebras(no.Content()));
    // In the joined text no name would tell a short password from the rest.
    TXmlDocument semSegredos;
    semSegredos.LoadFromXml(semQuebras(DocumentoSemSegredos(no.OuterXml())));
    return Aparar(semSegredos.Root().Content());
}

void TNFSeXProvider::OcultarNasMensagens(TNFSeWebserviceResponse &Response) const
{
    for (TNFSeEventoCollection *mensagens : {&Response.Erros, &Response.Alertas})
        for (TNFSeEventoCollectionItem &mensagem : *mensagens) {
            mensagem.Descricao = SemSegredos(mensagem.Descricao);
            mensagem.Correcao = SemSegredos(mensagem.Correcao);
        }
}
