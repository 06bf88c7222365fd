#include "tests/apoio/provedores/Ensaio.h"

#include "dfe/DFeIni.h"
#include "nfse/core/NFSeXProviderBase.h"
#include "nfse/providers/Provedores.h"
#include "tests/apoio/provedores/NotaSimples.h"
#include "tests/apoio/provedores/Operacoes.h"

TBancada::TBancada()
{
    TNFSeXProviderManager::Registrar(Provedores());
    const TCertificadoTeste certificado({.Nome = "EMPRESA TESTE", .Autoridade = true});
    Pasta.Gravar("pfx/1A2B3C4D.pfx", certificado.PFX(""));
    Pasta.Gravar("ac.pem", certificado.Certificado());
}

TBancada &Bancada()
{
    static TBancada bancada;
    return bancada;
}

namespace {

// The keys "field=value" of that name as a section; the later of two holds.
TIni Campos(const TCaso &caso, const char *chave)
{
    TIni ini;
    for (const std::string &campo : caso.Valores(chave))
        ini.GravarTexto(chave, campo.substr(0, campo.find('=')), campo.substr(campo.find('=') + 1));
    return ini;
}

} // namespace

TEnsaio::TEnsaio(TCaso caso) : FCaso(std::move(caso))
{
    Configurar();
    if (!Componente.Provider())
        throw std::runtime_error("no provider for this system and version");
    IncluirNotas();
}

void TEnsaio::Configurar()
{
    const std::string pasta = Bancada().Pasta.Caminho();
    TConfiguracoesNFSe &c = Componente.Configuracoes;
    c.WebServices.Ambiente = FCaso.Valor("Ambiente") == "producao" ? taProducao : taHomologacao;
    c.Certificados.PastaCertificados = pasta + "/pfx";
    c.Certificados.NumeroSerie = "1a2b3c4d";
    c.WebServices.QuebradeLinha = "|";
    c.Arquivos.PathSalvar = pasta + "/notas";
    c.Arquivos.PathSchemas = pasta + "/schemas";
    TEmitenteConfNFSe &e = c.Geral.Emitente;
    e.CNPJ = "12.345.678/0001-95";
    e.InscMun = "456789";
    e.RazSocial = "Construções Ávila & Filhos";
    const TIni ini = Campos(FCaso, "Emitente");
    e.RazSocial = ini.LerTexto("Emitente", "RazSocial", e.RazSocial);
    e.WSUser = ini.LerTexto("Emitente", "WSUser");
    e.WSSenha = ini.LerTexto("Emitente", "WSSenha");
    e.WSFraseSecr = ini.LerTexto("Emitente", "WSFraseSecr");
    e.WSChaveAcesso = ini.LerTexto("Emitente", "WSChaveAcesso");
    e.WSChaveAutoriz = ini.LerTexto("Emitente", "WSChaveAutoriz");

    std::string cidade = "[3550308]\nNome=São Paulo\nUF=SP\nProvedor=" + FCaso.Sistema;
    const TIni chaves = Campos(FCaso, "Cidade");
    for (const auto &[nome, valor] : chaves.Chaves("Cidade"))
        cidade.append("\n").append(nome).append("=").append(valor);
    const std::string endereco = "Recepcionar=" + Bancada().Servico.Endereco() + "\n";
    c.WebServices.Params = cidade + "\nHom" + endereco + "Pro" + endereco + "[3509502]\nNome=Campinas\nUF=SP\n";
    c.Geral.SetCodigoMunicipio(3550308);
}

void TEnsaio::IncluirNotas()
{
    PreencherNotaSimples(Componente.NotasFiscais.New().NFSe);
    for (const TCaso::TChave &arquivo : FCaso.Todas("Nota")) {
        TIni nota(Componente.Provider()->GerarIni(Componente.NotasFiscais.Items(0).NFSe));
        const TIni mudancas(LerTudo((arquivo.Pasta / arquivo.Valor).string()));
        for (const std::string &secao : mudancas.Secoes())
            for (const auto &[chave, valor] : mudancas.Chaves(secao))
                nota.GravarTexto(secao, chave, valor);
        Componente.NotasFiscais.Clear();
        Componente.Provider()->LerIni(nota.Texto(), Componente.NotasFiscais.New().NFSe);
    }
    if (FCaso.Tem("Reforma"))
        PreencherReforma(Componente.NotasFiscais.Items(0).NFSe.IBSCBS, FCaso.Valor("Reforma") == "exterior");
}

const TNFSeWebserviceResponse &TEnsaio::Executar(std::vector<TRespostaDeTeste> respostas)
{
    Bancada().Servico.Responder(std::move(respostas));
    return OperacaoChamada(FCaso.Operacao).Executar(Componente, FCaso);
}

std::vector<TPedidoRecebido> TEnsaio::Pedidos() const { return Bancada().Servico.Pedidos(); }
