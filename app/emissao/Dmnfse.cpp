#include "app/emissao/Dmnfse.h"

#include "app/dados/Configuracoes.h"
#include "app/dados/Dm.h"

namespace {

Tdmnfse *Modulo = nullptr;

// A number outside the table leaves the setting as it was.
template <class T, std::size_t N> void escolher(int numero, const T (&valores)[N], auto definir)
{
    if (numero >= 0 && numero < static_cast<int>(N))
        definir(valores[numero]);
}

std::string texto(const QString &t) { return t.toStdString(); }

} // namespace

Tdmnfse &dmnfse() { return *Modulo; }
void definir_dmnfse(Tdmnfse *modulo) { Modulo = modulo; }

Tdmnfse::Tdmnfse(std::unique_ptr<TNFSeXDANFSeClass> impressor) : danfse(std::move(impressor))
{
    nfse.DANFSE = danfse.get();
}

void Tdmnfse::configurar_componente_nfse(Tdm &dm, std::optional<int> ambiente)
{
    const TSistema sistema = ler_sistema(dm.banco());
    const TConfig_nf confignf = ler_confignf(dm.banco());
    const TPath path = dm.ler_path();
    const TConf_nf conf = ler_confnf(dm);
    TConfiguracoesNFSe &c = nfse.Configuracoes;

    c.Certificados.NumeroSerie = texto(confignf.serie);
    c.Certificados.ArquivoPFX = texto(path.certificado_arquivo);
    c.Certificados.PastaCertificados = texto(dm.caminho("certificados"));

    escolher(conf.SSLCryptLib, {cryNone, cryOpenSSL, cryCapicom, cryWinCrypt},
             [&](auto v) { c.Geral.SSLCryptLib = v; });
    escolher(conf.SSLHttpLib, {httpNone, httpWinINet, httpWinHttp, httpOpenSSL, httpSockets},
             [&](auto v) { c.Geral.SSLHttpLib = v; });
    escolher(conf.SSLLib, {libNone, libOpenSSL, libCapicom, libCapicomSoap, libWinCrypt, libCustom},
             [&](auto v) { c.Geral.SetSSLLib(v); });
    escolher(conf.SSLXmlSignLib, {xsNone, xsXmlSec, xsMsXml, xsMsXmlCapicom, xsLibXml2},
             [&](auto v) { c.Geral.SSLXmlSignLib = v; });
    escolher(conf.NFCE_NFE_TLS_Protocolo, {LT_all, LT_SSLv2, LT_SSLv3, LT_TLSv1, LT_TLSv1_1, LT_TLSv1_2, LT_SSHv2},
             [&](auto v) { c.WebServices.SSLType = v; });
    nfse.SSL.SSLType = c.WebServices.SSLType;
    nfse.SSL.SSLCryptLib = c.Geral.SSLCryptLib;
    nfse.SSL.SSLHttpLib = c.Geral.SSLHttpLib;
    nfse.SSL.SSLXmlSignLib = c.Geral.SSLXmlSignLib;

    c.Geral.Salvar = c.Geral.ExibirErroSchema = true;
    c.Geral.FormaEmissao = teNormal;
    c.Geral.FormatoDiscriminacao = fdNenhum;
    c.Geral.ConsultaLoteAposEnvio = c.Geral.ConsultaAposCancelar = true;
    c.Geral.CNPJPrefeitura = texto(sistema.cnpjprefeitura);

    TEmitenteConfNFSe emitente;
    emitente.CNPJ = texto(sistema.cnpj);
    emitente.InscMun = texto(sistema.im);
    emitente.RazSocial = texto(sistema.razao);
    emitente.DadosEmitente = {texto(sistema.fantasia),    texto(sistema.ie),       texto(sistema.endereco),
                              texto(sistema.nro),         texto(sistema.cep),      texto(sistema.bairro),
                              texto(sistema.complemento), texto(sistema.cidade),   texto(sistema.uf),
                              texto(sistema.idcidade),    texto(sistema.telefone), texto(sistema.email)};
    c.Geral.Emitente = emitente;

    c.WebServices.QuebradeLinha = ";";
    c.WebServices.Ambiente = ambiente.value_or(confignf.ambiente()) == 0 ? taHomologacao : taProducao;
    c.WebServices.Visualizar = path.nfse_preview;
    c.WebServices.Salvar = true;
    c.WebServices.UF = texto(sistema.uf);
    // A computer may be set to another time, and there the month may have ended already.
    c.WebServices.SetFusoHorario({fusoPorUF, {}});
    c.WebServices.AguardarConsultaRet = conf.AguardarConsultaRet;
    c.WebServices.Tentativas = conf.Tentativas;
    c.WebServices.IntervaloTentativas = conf.IntervaloTentativas;
    c.WebServices.TimeOut = conf.TimeOut;

    c.Arquivos.NomeLongoNFSe = c.Arquivos.Salvar = c.Arquivos.SepararPorMes = true;
    c.Arquivos.SepararPorCNPJ = c.Arquivos.SepararPorModelo = false;
    c.Arquivos.SepararPorAno = c.Arquivos.SepararPorDia = false;
    c.Arquivos.PathSchemas = texto(dm.caminho("schemas"));
    c.Arquivos.PathGer = texto(dm.caminho("logs"));
    c.Arquivos.PathSalvar = texto(path.NFSe_Pasta_xml);
    c.Arquivos.ArquivoEstado = texto(dm.caminho("servicos.ini"));

    if (danfse) {
        danfse->TipoDANFSE = tpPadraoNacional;
        danfse->Logo = texto(path.nfse_pasta_logo_prefeitura);
        danfse->PathPDF = texto(dm.caminho("documentos/nfse/pdf/"));
        danfse->Prestador.Logo = danfse->LogoNFSe = texto(path.nfse_pasta_logo);
        danfse->ExpandeLogoMarcaConfig.Altura = danfse->ExpandeLogoMarcaConfig.Largura = 5;
        danfse->MargemDireita = danfse->MargemEsquerda = danfse->MargemSuperior = danfse->MargemInferior = 5.0;
        danfse->ImprimeCanhoto = path.nfse_imprimir_canhoto;
        danfse->CasasDecimais.Aliquota = 3;
        danfse->Impressora = texto(path.NFse_Nome_Impressora);
        danfse->MostraPreview = path.nfse_preview;
        // The printer is shared: what the last print set must not show on the next one.
        danfse->Producao = c.WebServices.Ambiente == taProducao ? snSim : snNao;
        danfse->Cancelada = false;
    }

    // The layout first: it decides which provider the city gets.
    c.Geral.LayoutNFSe = lnfsPadraoNacionalv101;
    bool ok = false;
    const int cidade = sistema.idcidade.toInt(&ok);
    if (!ok)
        throw EDFeException("Informe a cidade da empresa em Configurações.");
    c.Geral.SetCodigoMunicipio(cidade);
}
