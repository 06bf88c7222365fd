#include "tests/apoio/provedores/Casos.h"

#include "dfe/DFeIni.h"
#include "tests/apoio/Apoio.h"

#include <algorithm>

namespace fs = std::filesystem;

bool TCaso::Tem(std::string_view chave) const { return !Todas(chave).empty(); }

std::string TCaso::Valor(std::string_view chave) const
{
    const std::vector<TChave> todas = Todas(chave);
    return todas.empty() ? "" : todas.back().Valor;
}

std::vector<std::string> TCaso::Valores(std::string_view chave) const
{
    std::vector<std::string> valores;
    for (const TChave &c : Todas(chave))
        valores.push_back(c.Valor);
    return valores;
}

std::vector<TCaso::TChave> TCaso::Todas(std::string_view chave) const
{
    std::vector<TChave> todas;
    std::ranges::copy_if(Chaves, std::back_inserter(todas), [&](const TChave &c) { return c.Nome == chave; });
    return todas;
}

TCaso &TCaso::Acrescentar(std::string chave, std::string valor)
{
    Chaves.push_back({std::move(chave), std::move(valor), PastaDosCasos() / Sistema});
    return *this;
}

fs::path PastaDosCasos() { return PASTA_DOS_CASOS; }

std::vector<std::string> ArquivosDeCasos()
{
    std::vector<std::string> arquivos;
    for (const auto &item : fs::recursive_directory_iterator(PastaDosCasos()))
        if (item.path().extension() == ".casos")
            arquivos.push_back(item.path().lexically_relative(PastaDosCasos()).generic_string());
    std::ranges::sort(arquivos);
    return arquivos;
}

TArquivoDeCasos LerCasos(const std::string &arquivo)
{
    const TIni ini(LerTudo((PastaDosCasos() / arquivo).string()));
    TArquivoDeCasos lido;
    lido.Comum.Sistema = fs::path(arquivo).parent_path().string();
    for (const char *secao : {"Cidade", "Emitente"})
        for (const auto &[nome, valor] : ini.Chaves(secao))
            lido.Comum.Acrescentar(secao, std::string(nome) + "=" + std::string(valor));
    for (const std::string &secao : ini.Secoes()) {
        if (secao == "Cidade" || secao == "Emitente")
            continue;
        TCaso &caso = lido.Casos.emplace_back(lido.Comum);
        caso.Nome = secao;
        caso.Operacao = secao.substr(0, secao.find(':'));
        for (const auto &[nome, valor] : ini.Chaves(secao))
            caso.Acrescentar(std::string(nome), std::string(valor));
    }
    return lido;
}

std::string NomeDeTeste(const std::string &arquivo)
{
    std::string nome = fs::path(arquivo).replace_extension().string();
    std::ranges::replace_if(
        nome, [](unsigned char c) { return !std::isalnum(c); }, '_');
    return nome;
}
