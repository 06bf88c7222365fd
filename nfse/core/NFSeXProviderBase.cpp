#include "nfse/core/NFSeXProviderBase.h"

#include "dfe/DFeArquivos.h"
#include "dfe/DFeIni.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/model/NFSeXGravarXml.h"
#include "nfse/model/NFSeXLerXml.h"

extern const std::string_view TomadorNaoIdentificado;
const std::string_view TomadorNaoIdentificado = "Tomador Não Identificado";

TNFSeXProvider::TNFSeXProvider(TNFSeX &componente) : FAOwner(componente) {}

TNFSeXProvider::~TNFSeXProvider() = default;

// ---------------------------------------------------------------- set-up

void TNFSeXProvider::Configuracao()
{
    const TConfiguracoesNFSe &c = FAOwner.Configuracoes;
    ConfigGeral = {};
    ConfigMsgDados = {};
    ConfigAssinar = {};
    ConfigSchemas = {};
    ConfigWebServices = {};
    Codigos = {};
    FSemXMLNameSpace = false;
    ConfigGeral.Provedor = c.Geral.Provedor();
    ConfigGeral.Versao = c.Geral.Versao();
    ConfigGeral.xMunicipio = c.Geral.xMunicipio();
    ConfigGeral.CodIBGE = std::to_string(c.Geral.CodigoMunicipio());
    ConfigGeral.Ambiente = c.WebServices.Ambiente;
    ConfigGeral.TabServicosExt = c.Arquivos.TabServicosExt;
    ConfigGeral.IniTabServicos = c.Arquivos.IniTabServicos;
    ConfigAssinar.Assinaturas = c.Geral.Assinaturas;
    CarregarParams();
}

namespace {

void LerEnderecos(const TIni &tabela, const std::string &secao, const std::string &ambiente, TWebserviceInfo &info)
{
    // An operation without key of its own is served at the address that receives batches; an empty key means none.
    const std::string recepcionar = tabela.LerTexto(secao, ambiente + "Recepcionar");
    for (const TInfoMetodo &metodo : InfoMetodos())
        if (metodo.Endereco) {
            std::string endereco = tabela.LerTexto(secao, ambiente + std::string(metodo.Chave), recepcionar);
            if (!endereco.empty())
                info.*metodo.Endereco = std::move(endereco);
        }
}

void LerNamespaces(const TIni &tabela, const std::string &secao, const std::string &ambiente, TWebserviceInfo &info)
{
    const auto completar = [&](std::string &campo, const char *chave) {
        if (campo.empty())
            campo = tabela.LerTexto(secao, ambiente + chave);
    };
    completar(info.LinkURL, "LinkURL");
    completar(info.NameSpace, "NameSpace");
    completar(info.XMLNameSpace, "XMLNameSpace");
    completar(info.SoapAction, "SoapAction");
}

} // namespace

void TNFSeXProvider::CarregarParams()
{
    const TGeralConfNFSe &geral = FAOwner.Configuracoes.Geral;
    const TIni &tabela = FAOwner.TabelaDeCidades();
    const std::string cidade = std::to_string(geral.CodigoMunicipio());
    const std::string &provedor = geral.xProvedor();
    const std::string nacional(SecaoPadraoNacional);
    const struct {
        const char *Nome;
        TWebserviceInfo &Info;
    } ambientes[] = {{"Pro", ConfigWebServices.Producao}, {"Hom", ConfigWebServices.Homologacao}};

    // The national service has one address for every city.
    if (provedor == nacional) {
        for (const auto &ambiente : ambientes) {
            LerEnderecos(tabela, nacional, ambiente.Nome, ambiente.Info);
            LerNamespaces(tabela, nacional, ambiente.Nome, ambiente.Info);
        }
        ConfigGeral.Params.SetTexto(tabela.LerTexto(nacional, "Params"));
        return;
    }

    for (const auto &ambiente : ambientes) {
        // A city may give only some addresses: in its test environment São Paulo takes nothing but test batches.
        LerEnderecos(tabela, cidade, ambiente.Nome, ambiente.Info);
        if (tabela.LerTexto(cidade, std::string(ambiente.Nome) + "Recepcionar").empty())
            LerEnderecos(tabela, provedor, ambiente.Nome, ambiente.Info);
        LerNamespaces(tabela, cidade, ambiente.Nome, ambiente.Info);
        LerNamespaces(tabela, provedor, ambiente.Nome, ambiente.Info);
    }

    ConfigGeral.Params.SetTexto(ParametrosDaCidade(tabela, cidade, provedor));
    if (tabela.LerTexto(cidade, "Params").find('*') != std::string::npos)
        return;

    // These operations of the system are served by the national service.
    TWebserviceInfo nacionais[2];
    for (int i = 0; i < 2; ++i) {
        LerEnderecos(tabela, nacional, ambientes[i].Nome, nacionais[i]);
        LerNamespaces(tabela, nacional, ambientes[i].Nome, nacionais[i]);
    }
    for (const std::string &nome : Dividir(ConfigGeral.Params.ValorParametro("ServicosPadraoNacional"), ',')) {
        const std::string servico = Aparar(nome);
        for (int i = 0; i < 2; ++i) {
            if (IgualSemCaixa(servico, "LinkNFSe"))
                ambientes[i].Info.LinkURL = nacionais[i].LinkURL;
            for (const TInfoMetodo &metodo : InfoMetodos())
                if (metodo.Endereco && IgualSemCaixa(metodo.Chave, servico))
                    ambientes[i].Info.*metodo.Endereco = nacionais[i].*metodo.Endereco;
        }
    }
}

void TNFSeXProvider::SetXmlNameSpace(const std::string &ns)
{
    ConfigMsgDados.SetXmlNameSpace(ns);
    DefaultNameSpaceURI = ns;
}

void TNFSeXProvider::SetSchema(const std::string &nome)
{
    ConfigSchemas.SetSchema(nome);
    ConfigSchemas.Validar = true;
}

void TNFSeXProvider::DefinirMensagem(TMetodo metodo, const std::string &ns, const std::string &schema)
{
    const TInfoMetodo &info = InfoMetodo(metodo);
    (ConfigMsgDados.*info.Elemento).xmlns = ns;
    ConfigSchemas.*info.Schema = schema;
}

void TNFSeXProvider::DefinirMensagens(const std::string &raiz,
                                      std::initializer_list<std::pair<TMetodo, std::string>> schemas)
{
    for (const auto &[metodo, schema] : schemas)
        DefinirMensagem(metodo, raiz + schema, schema);
}

std::string TNFSeXProvider::GetCabecalho(const std::string &ns) const
{
    return "<cabecalho versao=\"" + ConfigWebServices.VersaoAtrib + "\" xmlns=\"" +
           (ns.empty() ? ConfigMsgDados.XmlRps.xmlns : ns) + "\"><versaoDados>" + ConfigWebServices.VersaoDados +
           "</versaoDados></cabecalho>";
}

const TWebserviceInfo &TNFSeXProvider::InfoAmbiente() const
{
    return FAOwner.Configuracoes.WebServices.AmbienteCodigo() == 2 ? ConfigWebServices.Homologacao
                                                                   : ConfigWebServices.Producao;
}

std::string TNFSeXProvider::FaltaNaTabela(std::string_view chave) const
{
    const char *ambiente = FAOwner.Configuracoes.WebServices.AmbienteCodigo() == 2 ? "Hom" : "Pro";
    return Formatar(
        "Não informada a chave %s%s da cidade %s no arquivo NFSeXServicos.ini, favor entrar em contato com a "
        "Prefeitura ou Provedor.",
        {ambiente, chave, ConfigGeral.CodIBGE});
}

std::string TNFSeXProvider::ParametroObrigatorio(TNFSeWebserviceResponse &Response, std::string_view nome) const
{
    std::string valor = ConfigGeral.Params.ValorParametro(nome);
    if (valor.empty())
        Response.Erros.New(X999, Formatar("Não informado o parâmetro %s da cidade %s no arquivo NFSeXServicos.ini, "
                                          "favor entrar em contato com a Prefeitura ou Provedor.",
                                          {nome, ConfigGeral.CodIBGE}));
    return valor;
}

std::string TNFSeXProvider::DaCidade(const std::string &valor, std::optional<std::string_view> publicado,
                                     std::string_view chave) const
{
    if (valor.empty() && !publicado)
        throw EDFeException(FaltaNaTabela(chave));
    return valor.empty() ? std::string(*publicado) : valor;
}

std::string TNFSeXProvider::NameSpaceDaCidade(std::optional<std::string_view> publicado) const
{
    return DaCidade(InfoAmbiente().NameSpace, publicado, "NameSpace");
}

std::string TNFSeXProvider::SoapActionDaCidade(std::optional<std::string_view> publicada) const
{
    return DaCidade(InfoAmbiente().SoapAction, publicada, "SoapAction");
}

std::string TNFSeXProvider::XMLNameSpaceDaCidade(std::optional<std::string_view> publicado)
{
    const std::string &daCidade = InfoAmbiente().XMLNameSpace;
    FSemXMLNameSpace = daCidade.empty() && !publicado;
    return daCidade.empty() ? std::string(publicado.value_or("")) : daCidade;
}

std::string TNFSeXProvider::GetWebServiceURL(TMetodo metodo) const { return InfoAmbiente().Endereco(metodo); }

std::string TNFSeXProvider::EnderecoObrigatorio(TMetodo metodo) const
{
    std::string url = GetWebServiceURL(metodo);
    if (url.empty())
        throw EDFeException(
            ConfigGeral.Ambiente == taProducao
                ? "Não informado a URL de Produção, favor entrar em contato com a Prefeitura ou Provedor."
                : "Não informado a URL de Homologação, favor entrar em contato com a Prefeitura ou Provedor.");
    return url;
}

std::string TNFSeXProvider::GetSchemaPath() const
{
    const TGeralConfNFSe &geral = FAOwner.Configuracoes.Geral;
    std::string pasta = JuntarCaminho(FAOwner.Configuracoes.Arquivos.PathSchemas,
                                      geral.APIPropria() ? std::string(SecaoPadraoNacional) : geral.xProvedor());
    pasta = JuntarCaminho(pasta, VersaoNFSeToStr(ConfigGeral.Versao));
    if (ConfigSchemas.PastaPorCidade)
        pasta = JuntarCaminho(pasta, ConfigGeral.CodIBGE);
    if (ConfigSchemas.PastaPorAmbiente)
        pasta = JuntarCaminho(pasta, ConfigGeral.Ambiente == taProducao ? "Producao" : "Homologacao");
    return JuntarCaminho(pasta, "");
}

std::string TNFSeXProvider::HTTPGet(const std::string &url) { return FAOwner.SSL.HTTPGet(url); }

void TNFSeXProvider::NaoImplementado(std::string_view passo) const
{
    FAOwner.SetStatus(stNFSeIdle);
    throw EDFeException(Formatar(ServicoNaoImplementado, {passo}));
}

// ---------------------------------------------------------------- documents

void TNFSeXProvider::GerarXml(TNFSe &nota, std::string &xml, std::vector<std::string> &alertas)
{
    const std::unique_ptr<TNFSeWClass> escritor = CriarEscritorXml(nota);
    ConfigurarEscritor(*escritor);
    escritor->GerarXml();
    xml.clear();
    if (escritor->ConteudoTxt.empty()) {
        xml = escritor->Document.Xml();
        // A line-break mark spelled as references is meant as such, and must be so before it is signed.
        if (const std::string &marca = ConfigGeral.QuebradeLinha; marca.starts_with('&'))
            xml = Trocar(xml, ValorXml(marca), EscaparEComercial(marca));
    }
    for (const std::string &linha : escritor->ConteudoTxt)
        xml += linha + "\r\n";
    alertas.clear();
    for (const std::string &alerta : escritor->ListaDeAlertas)
        alertas.push_back(SemSegredos(alerta)); // one may quote the value of a password
}

void TNFSeXProvider::ConfigurarEscritor(TNFSeWClass &escritor) const
{
    const TConfiguracoesNFSe &c = FAOwner.Configuracoes;
    const TEmitenteConfNFSe &emitente = c.Geral.Emitente;
    escritor.Ambiente = c.WebServices.Ambiente;
    escritor.CodMunEmit = c.Geral.CodigoMunicipio();
    escritor.CNPJPrefeitura = c.Geral.CNPJPrefeitura;
    escritor.CNPJEmitente = emitente.CNPJ;
    escritor.Usuario = emitente.WSUser;
    escritor.Senha = emitente.WSSenha;
    escritor.ChaveAcesso = emitente.WSChaveAcesso;
    escritor.ChaveAutoriz = emitente.WSChaveAutoriz;
    escritor.FraseSecreta = emitente.WSFraseSecr;
    escritor.Provedor = ConfigGeral.Provedor;
    escritor.VersaoNFSe = ConfigGeral.Versao;
    escritor.IniParams = &FAOwner.TabelaDeCidades();
    escritor.FormDiscriminacao = c.Geral.FormatoDiscriminacao;
    escritor.Opcoes.FormatoAlerta = c.Geral.FormatoAlerta;
    escritor.Opcoes.RetirarAcentos = c.Geral.RetirarAcentos;
    escritor.Opcoes.RetirarEspacos = c.Geral.RetirarEspacos;
    escritor.Opcoes.IdentarXML = c.Geral.IdentarXML;
    escritor.Opcoes.QuebraLinha = c.WebServices.QuebradeLinha;
}

void TNFSeXProvider::LerXML(const std::string &xml, TNFSe &nota, TtpXML &tipo, std::string &texto)
{
    const std::unique_ptr<TNFSeRClass> leitor = CriarLeitorXml(nota);
    leitor->Arquivo = xml;
    leitor->Ambiente = FAOwner.Configuracoes.WebServices.Ambiente;
    leitor->Provedor = ConfigGeral.Provedor;
    leitor->IniParams = &FAOwner.TabelaDeCidades();
    leitor->LerXml();
    tipo = leitor->tpXML;
    texto = leitor->Arquivo;
    // Not in an RPS: there the text would be sent.
    if (tipo == txmlNFSe && nota.Tomador.RazaoSocial.empty())
        nota.Tomador.RazaoSocial = TomadorNaoIdentificado;
}

std::string TNFSeXProvider::GerarIni(TNFSe &nota)
{
    const std::unique_ptr<TNFSeWClass> escritor = CriarEscritorXml(nota);
    ConfigurarEscritor(*escritor);
    return escritor->GerarIni();
}

void TNFSeXProvider::LerIni(const std::string &iniOuArquivo, TNFSe &nota)
{
    const std::unique_ptr<TNFSeRClass> leitor = CriarLeitorXml(nota);
    leitor->Arquivo = iniOuArquivo;
    leitor->Ambiente = FAOwner.Configuracoes.WebServices.Ambiente;
    leitor->Provedor = ConfigGeral.Provedor;
    leitor->IniParams = &FAOwner.TabelaDeCidades();
    leitor->LerIni();
}

// ---------------------------------------------------------------- files

namespace {

std::string ComExtensao(const std::string &arquivo, TFormatoArq formato)
{
    return formato == tfaXml ? arquivo : arquivo.substr(0, arquivo.rfind('.')) + ExtensaoDoFormato(formato);
}

} // namespace

std::string TNFSeXProvider::GravarDocumento(const std::string &arquivo, const std::string &texto,
                                            TFormatoArq formato) const
{
    const std::string nome = ComExtensao(arquivo, formato);
    GravarArquivo(nome, ParaBytes(texto));
    return nome;
}

std::string TNFSeXProvider::NomeSemOutroDocumento(const std::string &arquivo, const TNFSe &nota, TFormatoArq formato)
{
    const std::string nome = ComExtensao(arquivo, formato);
    if (!ArquivoExiste(nome))
        return arquivo;
    TNFSe gravada;
    try {
        TtpXML tipo{};
        std::string texto;
        LerXML(LerArquivoTexto(nome), gravada, tipo, texto);
    } catch (const std::exception &) {
        return arquivo; // cut off when it was written, or of a layout that is not read back
    }
    const auto outro = [](const std::string &a, const std::string &b) {
        return !a.empty() && !b.empty() && !TNotasFiscais::MesmoNumero(a, b);
    };
    const std::string cnpj = SoLetrasENumeros(nota.Prestador.IdentificacaoPrestador.CpfCnpj, true);
    const TIdentificacaoRps &rps = nota.IdentificacaoRps;
    if (!outro(gravada.Numero, nota.Numero) && !outro(gravada.CodigoVerificacao, nota.CodigoVerificacao) &&
        !outro(gravada.IdentificacaoRps.Numero, rps.Numero) && !outro(gravada.IdentificacaoRps.Serie, rps.Serie) &&
        !outro(SoLetrasENumeros(gravada.Prestador.IdentificacaoPrestador.CpfCnpj, true), cnpj))
        return arquivo;
    std::string sufixo;
    for (const std::string &parte : {rps.Serie, cnpj})
        sufixo += "-" + NomeDeArquivoSeguro(parte);
    const std::size_t fim = arquivo.rfind('-'); // before "-nfse.xml"
    return arquivo.substr(0, fim) + sufixo + arquivo.substr(fim);
}

std::string TNFSeXProvider::IdDoArquivo(const TNFSe &nota) const
{
    const std::string numero = nota.Numero.empty() ? nota.IdentificacaoRps.Numero : nota.Numero;
    if (!FAOwner.Configuracoes.Arquivos.NomeLongoNFSe)
        return NomeDeArquivoSeguro(numero + nota.IdentificacaoRps.Serie);
    const TDadosPrestador &prestador = nota.Prestador;
    const std::string uf = prestador.Endereco.UF.empty() ? FAOwner.Configuracoes.Geral.xUF() : prestador.Endereco.UF;
    const std::string &cnpj = prestador.IdentificacaoPrestador.CpfCnpj;
    return NomeDeArquivoSeguro(MontarChaveNFSe(
        CodigoUF(uf), SoLetrasENumeros(cnpj.empty() ? FAOwner.Configuracoes.Geral.Emitente.CNPJ : cnpj, true), 56,
        TextoParaInteiro(SoNumeros(numero)), nota.DataEmissao)); // "2026/15" is a number too
}

void TNFSeXProvider::SalvarXmlRps(TNotaFiscal &nota)
{
    const TArquivosConfNFSe &arquivos = FAOwner.Configuracoes.Arquivos;
    if (!arquivos.Salvar || arquivos.PathSalvar.empty())
        return;
    if (nota.NomeArqRps.empty()) {
        const TIdentificacao &emissor = nota.NFSe.Prestador.IdentificacaoPrestador;
        nota.NomeArqRps = NomeSemOutroDocumento(
            JuntarCaminho(arquivos.GetPathRPS(TDataHora::Hoje(), emissor.CpfCnpj, emissor.InscricaoMunicipal),
                          NomeDeArquivoSeguro(nota.NFSe.IdentificacaoRps.Numero + nota.NFSe.IdentificacaoRps.Serie) +
                              "-rps.xml"),
            nota.NFSe, ConfigGeral.FormatoArqRecibo);
    }
    nota.NomeArqRps = GravarDocumento(nota.NomeArqRps, DocumentoSemSegredos(nota.XmlRps), ConfigGeral.FormatoArqRecibo);
}

void TNFSeXProvider::SalvarXmlNfse(TNotaFiscal &nota)
{
    const TArquivosConfNFSe &arquivos = FAOwner.Configuracoes.Arquivos;
    const TIdentificacao &emissor = nota.NFSe.Prestador.IdentificacaoPrestador;
    const TDataHora data =
        arquivos.EmissaoPathNFSe && !nota.NFSe.DataEmissao.Vazia() ? nota.NFSe.DataEmissao : TDataHora::Hoje();
    nota.NomeArq = JuntarCaminho(arquivos.GetPathNFSe(data, emissor.CpfCnpj, emissor.InscricaoMunicipal),
                                 IdDoArquivo(nota.NFSe) + "-nfse.xml");
    nota.Confirmada = true;
    if (!arquivos.Salvar || arquivos.PathSalvar.empty())
        return;
    nota.NomeArq = NomeSemOutroDocumento(nota.NomeArq, nota.NFSe, ConfigGeral.FormatoArqNota);
    const std::string texto = nota.TemXmlNfse()         ? nota.XmlNfse()
                              : nota.XmlEspelho.empty() ? DocumentoSemSegredos(nota.XmlRps)
                                                        : nota.XmlEspelho;
    nota.NomeArq = GravarDocumento(nota.NomeArq, texto, ConfigGeral.FormatoArqNota);
}

namespace {

// Folder of a document that belongs to the company as a whole.
std::string PastaDoEmitente(const TConfiguracoesNFSe &c,
                            std::string (TArquivosConfNFSe::*pasta)(const TDataHora &, const std::string &,
                                                                    const std::string &) const,
                            const TDataHora &data)
{
    return (c.Arquivos.*pasta)(data, c.Geral.Emitente.CNPJ, c.Geral.Emitente.InscMun);
}

} // namespace

std::string TNFSeXProvider::SalvarXmlNfseNome(const std::string &nome, const std::string &texto)
{
    const TConfiguracoesNFSe &c = FAOwner.Configuracoes;
    const std::string arquivo = JuntarCaminho(PastaDoEmitente(c, &TArquivosConfNFSe::GetPathNFSe, TDataHora::Hoje()),
                                              NomeDeArquivoSeguro(nome) + "-nfse.xml");
    return c.Arquivos.Salvar ? GravarDocumento(arquivo, texto, ConfigGeral.FormatoArqNota) : arquivo;
}

std::string TNFSeXProvider::SalvarPDFNfse(const std::string &nome, const std::string &bytes)
{
    const TConfiguracoesNFSe &c = FAOwner.Configuracoes;
    std::string arquivo = JuntarCaminho(PastaDoEmitente(c, &TArquivosConfNFSe::GetPathNFSe, TDataHora::Hoje()),
                                        NomeDeArquivoSeguro(nome) + "-nfse.pdf");
    GravarArquivo(arquivo, bytes);
    return arquivo;
}

std::string TNFSeXProvider::SalvarEvento(const std::string &nome, const std::string &texto, const TDataHora &data)
{
    const TConfiguracoesNFSe &c = FAOwner.Configuracoes;
    const std::string arquivo =
        JuntarCaminho(PastaDoEmitente(c, &TArquivosConfNFSe::GetPathEvento, data.Vazia() ? TDataHora::Hoje() : data),
                      NomeDeArquivoSeguro(nome) + ".xml");
    return c.Arquivos.Salvar ? GravarDocumento(arquivo, texto, ConfigGeral.FormatoArqEvento) : arquivo;
}

std::string TNFSeXProvider::SalvarCancelamento(const std::string &nome, const std::string &texto)
{
    const TConfiguracoesNFSe &c = FAOwner.Configuracoes;
    const std::string arquivo = JuntarCaminho(PastaDoEmitente(c, &TArquivosConfNFSe::GetPathCan, TDataHora::Hoje()),
                                              NomeDeArquivoSeguro(nome) + ".xml");
    return c.Arquivos.Salvar ? GravarDocumento(arquivo, texto, tfaXml) : arquivo;
}

TNotaFiscal &TNFSeXProvider::CarregarXmlNfse(TNotaFiscal *nota, const std::string &xml, const std::string &leitura)
{
    TNotaFiscal nova(FAOwner);
    TNotaFiscal &alvo = nota ? *nota : nova;
    TtpXML tipo{};
    std::string texto;
    LerXML(leitura, alvo.NFSe, tipo, texto);
    alvo.GuardarXmlNfse(xml);
    return nota ? *nota : FAOwner.NotasFiscais.Adicionar(std::move(nova));
}
