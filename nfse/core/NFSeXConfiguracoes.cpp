#include "nfse/core/NFSeXConfiguracoes.h"

#include "dfe/DFeArquivos.h"
#include "dfe/DFeBase.h"
#include "dfe/DFeDataHora.h"
#include "dfe/DFeIni.h"
#include "dfe/DFeTexto.h"
#include "nfse/model/NFSeXProvedores.h"

extern const std::string_view NFSeXServicos;

// ---------------------------------------------------------------- city table

namespace {

TIni &Tabela()
{
    static TIni tabela{std::string(NFSeXServicos)};
    return tabela;
}

} // namespace

const TIni &CidadesEServicos() { return Tabela(); }

void AcrescentarCidadesEServicos(const std::string &arquivo)
{
    if (!ArquivoExiste(arquivo))
        return;
    const TIni acrescimo(LerArquivoTexto(arquivo));
    for (const std::string &secao : acrescimo.Secoes())
        for (const auto &[chave, valor] : acrescimo.Chaves(secao))
            Tabela().GravarTexto(secao, chave, valor);
}

void TGeralConfNFSe::SetCodigoMunicipio(int codigo)
{
    const TIni &tabela = TabelaDeCidades ? TabelaDeCidades() : CidadesEServicos();
    const std::string cidade = std::to_string(codigo);
    FCodigoMunicipio = codigo;
    FxMunicipio = tabela.LerTexto(cidade, "Nome");
    FxUF = tabela.LerTexto(cidade, "UF");
    FAPIPropria = false;

    if (LayoutNFSe == lnfsPadraoNacionalv101) {
        FxProvedor = SecaoPadraoNacional;
        FProvedor = proPadraoNacional;
        FVersao = ve101;
    } else {
        FxProvedor = tabela.LerTexto(cidade, "Provedor");
        bool ok = false;
        FProvedor = StrToProvedor(ok, FxProvedor);
        if (!ok)
            FProvedor = proNenhum;
        std::string versao = tabela.LerTexto(cidade, "Versao");
        if (versao.empty())
            versao = tabela.LerTexto(FxProvedor, "Versao", "1.00");
        FVersao = StrToVersaoNFSe(ok, versao);
        if (!ok && FProvedor != proNenhum)
            throw EDFeException("A versão \"" + versao + "\" do provedor " + FxProvedor + ", cidade " + cidade +
                                ", não é conhecida.");
        const TNFSeXConfigParams parametros(ParametrosDaCidade(tabela, cidade, FxProvedor));
        FAPIPropria = (FVersao == ve100 || FVersao == ve101) && parametros.TemParametro("APIPropria");
    }
    if (AoSelecionarCidade)
        AoSelecionarCidade();
}

std::string ParametrosDaCidade(const TIni &tabela, const std::string &cidade, const std::string &provedor)
{
    const std::string daCidade = tabela.LerTexto(cidade, "Params");
    if (daCidade.find('*') != std::string::npos)
        return daCidade;
    const std::string doProvedor = tabela.LerTexto(provedor, "Params");
    return daCidade.empty() || doProvedor.empty() ? daCidade + doProvedor : daCidade + "|" + doProvedor;
}

// ---------------------------------------------------------------- folders

std::string TArquivosConfNFSe::Pasta(const std::string &propria, const char *nome, const TDataHora &data,
                                     const std::string &cnpj, const std::string &ie) const
{
    std::string pasta = propria.empty() ? PathSalvar : propria;
    const auto descer = [&pasta](bool separar, const std::string &parte) {
        const std::string limpa = NomeDeArquivoSeguro(parte);
        if (separar && !limpa.empty())
            pasta = JuntarCaminho(pasta, limpa);
    };
    descer(SepararPorCNPJ, SoLetrasENumeros(cnpj, true));
    descer(SepararPorIE, SoLetrasENumeros(ie, true));
    descer(SepararPorModelo, "NFSe");
    descer(SepararPorAno, DataParaTexto(data, "yyyy"));
    descer(SepararPorMes, DataParaTexto(data, "yyyymm"));
    descer(SepararPorDia, DataParaTexto(data, "dd"));
    return propria.empty() ? JuntarCaminho(pasta, nome) : pasta;
}

std::string TArquivosConfNFSe::GetPathRPS(const TDataHora &data, const std::string &cnpj, const std::string &ie) const
{
    return Pasta(PathRPS, "Recibos", data, cnpj, ie);
}

std::string TArquivosConfNFSe::GetPathNFSe(const TDataHora &data, const std::string &cnpj, const std::string &ie) const
{
    return Pasta(PathNFSe, "Notas", data, cnpj, ie);
}

std::string TArquivosConfNFSe::GetPathCan(const TDataHora &data, const std::string &cnpj, const std::string &ie) const
{
    return Pasta(PathCan, "Can", data, cnpj, ie);
}

std::string TArquivosConfNFSe::GetPathEvento(const TDataHora &data, const std::string &cnpj,
                                             const std::string &ie) const
{
    return Pasta(PathEvento, "Eventos", data, cnpj, ie);
}

std::string ExtensaoDoFormato(TFormatoArq formato)
{
    return formato == tfaJson ? ".json" : formato == tfaTxt ? ".txt" : ".xml";
}
