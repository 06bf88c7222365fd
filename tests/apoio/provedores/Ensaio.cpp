#include "tests/apoio/provedores/Ensaio.h"

#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeXProviderBase.h"
#include "nfse/providers/Provedores.h"
#include "tests/apoio/provedores/NotaEmIni.h"
#include "tests/apoio/provedores/NotaSimples.h"
#include "tests/apoio/provedores/Operacoes.h"
#include "tests/apoio/provedores/Respostas.h"

#include <map>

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

void PreencherEmitente(TGeralConfNFSe &geral, const TCaso &caso)
{
    TEmitenteConfNFSe &e = geral.Emitente;
    e.CNPJ = "12.345.678/0001-95";
    e.InscMun = "456789";
    e.RazSocial = "Construções Ávila & Filhos";
    TDadosEmitente &d = e.DadosEmitente;
    const std::map<std::string, std::string *> campos{{"CNPJ", &e.CNPJ},
                                                      {"InscMun", &e.InscMun},
                                                      {"CodigoImobiliario", &e.CodigoImobiliario},
                                                      {"RazSocial", &e.RazSocial},
                                                      {"WSUser", &e.WSUser},
                                                      {"WSSenha", &e.WSSenha},
                                                      {"WSFraseSecr", &e.WSFraseSecr},
                                                      {"WSChaveAcesso", &e.WSChaveAcesso},
                                                      {"WSChaveAutoriz", &e.WSChaveAutoriz},
                                                      {"NomeFantasia", &d.NomeFantasia},
                                                      {"InscricaoEstadual", &d.InscricaoEstadual},
                                                      {"Endereco", &d.Endereco},
                                                      {"Numero", &d.Numero},
                                                      {"CEP", &d.CEP},
                                                      {"Bairro", &d.Bairro},
                                                      {"Complemento", &d.Complemento},
                                                      {"Municipio", &d.Municipio},
                                                      {"UF", &d.UF},
                                                      {"CodigoMunicipio", &d.CodigoMunicipio},
                                                      {"Telefone", &d.Telefone},
                                                      {"Email", &d.Email},
                                                      {"CNPJPrefeitura", &geral.CNPJPrefeitura}};
    for (const TCaso::TChave &campo : caso.Campos("Emitente")) {
        if (!campos.contains(campo.Nome))
            throw std::runtime_error(campo.Origem + ": the issuer has no " + campo.Nome);
        *campos.at(campo.Nome) = campo.Valor;
    }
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
    c.WebServices.Tentativas = 2;
    c.Geral.ConsultaLoteAposEnvio = c.Geral.ConsultaAposCancelar = FCaso.Valor("Acompanhar") == "sim";
    PreencherEmitente(c.Geral, FCaso);

    // Of two keys of the city table the first holds.
    std::string codigo = "3550308", chaves;
    for (const TCaso::TChave &campo : FCaso.Campos("Cidade"))
        if (campo.Nome == "Codigo")
            codigo = campo.Valor;
        else
            chaves += campo.Nome + "=" + campo.Valor + "\n";
    chaves +=
        "Provedor=" + FCaso.Sistema + "\nHomRecepcionar={servidor}\nProRecepcionar={servidor}\n[PadraoNacional]\n";
    for (const TInfoMetodo &info : InfoMetodos()) // the national service has several addresses
        if (info.Endereco)
            for (const char *ambiente : {"Hom", "Pro"})
                chaves += ambiente + std::string(info.Chave) + "={servidor}\n";
    c.WebServices.Params = "[" + codigo + "]\n" + Trocar(chaves, "{servidor}", Bancada().Servico.Endereco()) +
                           "[3550308]\nNome=São Paulo\nUF=SP\n[3509502]\nNome=Campinas\nUF=SP\n";
    c.Geral.SetCodigoMunicipio(std::stoi(codigo));
}

void TEnsaio::IncluirNotas()
{
    for (int i = 0; i < TextoParaInteiro(FCaso.Valor("Notas"), 1); ++i) {
        TNFSe &nota = Componente.NotasFiscais.New().NFSe;
        PreencherNotaSimples(nota);
        nota.IdentificacaoRps.Numero = std::to_string(12 + i);
        MudarNota(nota, i + 1, FCaso, Componente.ProvedorSelecionado());
        if (FCaso.Tem("Reforma"))
            PreencherReforma(nota.IBSCBS, FCaso.Valor("Reforma") == "exterior");
    }
}

void TEnsaio::ExecutarAntes(const TCaso &caso)
{
    for (const TCaso &antes : caso.Antes) {
        ExecutarAntes(antes);
        Bancada().Servico.Responder(RespostasDoCaso(antes));
        OperacaoChamada(antes.Operacao).Executar(Componente, antes);
    }
}

const TNFSeWebserviceResponse &TEnsaio::Executar(std::vector<TRespostaDeTeste> respostas)
{
    ExecutarAntes(FCaso);
    Bancada().Servico.Responder(std::move(respostas));
    return OperacaoChamada(FCaso.Operacao).Executar(Componente, FCaso);
}

std::vector<TPedidoRecebido> TEnsaio::Pedidos() const { return Bancada().Servico.Pedidos(); }
