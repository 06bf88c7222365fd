#include "tests/apoio/provedores/Linhas.h"

#include "dfe/DFeTexto.h"
#include "nfse/model/NFSeXProvedores.h"
#include "tests/apoio/provedores/Ensaio.h"

namespace {

bool Atende(const TLinhaDeProvedor &linha, const TCaso &caso)
{
    try {
        const TLinhaDeProvedor *achada =
            TNFSeXProviderManager::LinhaDaCidade(TEnsaio(caso).Componente.Configuracoes.Geral);
        return achada->Versao == linha.Versao && achada->APIPropria == linha.APIPropria;
    } catch (const std::exception &) {
        return false;
    }
}

} // namespace

std::string NomeDaLinha(const TLinhaDeProvedor &linha)
{
    return SoLetrasENumeros(ProvedorToStr(linha.Provedor)) +
           (linha.Versao ? "_" + SoNumeros(VersaoNFSeToStr(*linha.Versao)) : "") +
           (linha.APIPropria.value_or(false) ? "_Nacional" : "");
}

bool LinhaNacional(const TLinhaDeProvedor &linha)
{
    return linha.APIPropria.value_or(false) || linha.Provedor == proPadraoNacional;
}

std::optional<TArquivoDeCasos> CasosDaLinha(const TLinhaDeProvedor &linha)
{
    const std::string sistema = ProvedorToStr(linha.Provedor);
    std::optional<TArquivoDeCasos> todos;
    for (const std::string &arquivo : ArquivosDeCasos()) {
        if (!IgualSemCaixa(std::filesystem::path(arquivo).parent_path().string(), sistema))
            continue;
        TArquivoDeCasos lido = LerCasos(arquivo);
        if (!Atende(linha, lido.Comum))
            continue;
        if (!todos) {
            todos = lido;
            continue;
        }
        if (lido.Casos.size() > todos->Casos.size()) // the main one comes first
            std::swap(lido, *todos);
        todos->Casos.insert(todos->Casos.end(), lido.Casos.begin(), lido.Casos.end());
    }
    for (const TVersaoNFSe versao : {ve101, ve100, ve200, ve302}) {
        TCaso cidade;
        cidade.Sistema = sistema;
        cidade.Acrescentar("Cidade", "Versao=" + VersaoNFSeToStr(linha.Versao.value_or(versao)));
        if (linha.APIPropria.value_or(false))
            cidade.Acrescentar("Cidade", "Params=APIPropria:");
        if (!todos && Atende(linha, cidade))
            todos = {cidade, {}};
    }
    return todos;
}
