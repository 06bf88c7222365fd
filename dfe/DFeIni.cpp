#include "dfe/DFeIni.h"

#include "dfe/DFeArquivos.h"
#include "dfe/DFeBase.h"
#include "dfe/DFeTexto.h"

#include <algorithm>

void TIni::Carregar(std::string texto)
{
    FTextos.clear();
    FSecoes.clear();
    FIndice.clear();
    std::string_view resto = FTextos.emplace_back(std::move(texto));
    if (resto.starts_with("\xEF\xBB\xBF"))
        resto.remove_prefix(3);
    std::size_t atual = std::string::npos;
    while (!resto.empty()) {
        const auto fim = resto.find('\n');
        const std::string_view linha = SemEspacosAoRedor(resto.substr(0, fim));
        resto.remove_prefix(fim == std::string_view::npos ? resto.size() : fim + 1);
        if (linha.empty() || linha.front() == ';')
            continue;
        if (linha.front() == '[') {
            const auto colchete = linha.find(']');
            if (colchete != std::string_view::npos)
                atual = static_cast<std::size_t>(&ProcurarOuCriar(SemEspacosAoRedor(linha.substr(1, colchete - 1))) -
                                                 FSecoes.data());
            continue;
        }
        const auto igual = linha.find('=');
        if (igual == std::string_view::npos || atual == std::string::npos)
            continue;
        FSecoes[atual].Chaves.emplace_back(SemEspacosAoRedor(linha.substr(0, igual)),
                                           SemEspacosAoRedor(linha.substr(igual + 1)));
    }
}

std::string TIni::Texto() const
{
    std::string saida;
    for (const auto &secao : FSecoes) {
        if (!saida.empty())
            saida += '\n';
        saida.append("[").append(secao.Nome).append("]\n");
        for (const auto &[chave, valor] : secao.Chaves)
            saida.append(chave).append("=").append(valor).append("\n");
    }
    return saida;
}

const TIni::TSecao *TIni::Procurar(std::string_view secao) const
{
    const auto achada = FIndice.find(Minusculas(SemEspacosAoRedor(secao)));
    return achada == FIndice.end() ? nullptr : &FSecoes[achada->second];
}

TIni::TSecao &TIni::ProcurarOuCriar(std::string_view secao)
{
    const auto [achada, nova] = FIndice.try_emplace(Minusculas(secao), FSecoes.size());
    if (nova)
        FSecoes.push_back({secao, {}});
    return FSecoes[achada->second];
}

bool TIni::SecaoExiste(std::string_view secao) const { return Procurar(secao) != nullptr; }

const std::vector<TIni::TChave> &TIni::Chaves(std::string_view secao) const
{
    static const std::vector<TChave> Nenhuma;
    const TSecao *achada = Procurar(secao);
    return achada ? achada->Chaves : Nenhuma;
}

std::vector<std::string> TIni::Secoes() const
{
    std::vector<std::string> nomes;
    for (const auto &secao : FSecoes)
        nomes.emplace_back(secao.Nome);
    return nomes;
}

namespace {

template <class T> auto ProcurarChave(T &chaves, std::string_view nome)
{
    nome = SemEspacosAoRedor(nome);
    return std::find_if(chaves.begin(), chaves.end(), [&](const auto &c) { return IgualSemCaixa(c.first, nome); });
}

} // namespace

bool TIni::ChaveExiste(std::string_view secao, std::string_view chave) const
{
    const auto &chaves = Chaves(secao);
    return ProcurarChave(chaves, chave) != chaves.end();
}

std::string TIni::LerTexto(std::string_view secao, std::string_view chave, std::string_view padrao) const
{
    const auto &chaves = Chaves(secao);
    const auto achada = ProcurarChave(chaves, chave);
    return std::string(achada == chaves.end() ? padrao : achada->second);
}

std::int64_t TIni::LerInteiro(std::string_view secao, std::string_view chave, std::int64_t padrao) const
{
    return TextoParaInteiro(LerTexto(secao, chave), padrao);
}

double TIni::LerDecimal(std::string_view secao, std::string_view chave, double padrao) const
{
    return TextoParaDecimal(LerTexto(secao, chave), padrao);
}

TDataHora TIni::LerDataHora(std::string_view secao, std::string_view chave, TDataHora padrao) const
{
    return TextoParaData(LerTexto(secao, chave), "dd/mm/yyyy", padrao);
}

std::string_view TIni::Guardar(std::string_view texto) { return FTextos.emplace_back(texto); }

void TIni::GravarTexto(std::string_view secao, std::string_view chave, std::string_view valor)
{
    const std::string nomeDaSecao = Aparar(secao);
    TSecao &destino = SecaoExiste(nomeDaSecao) ? ProcurarOuCriar(nomeDaSecao) : ProcurarOuCriar(Guardar(nomeDaSecao));
    std::string linha = Aparar(valor);
    if (linha.find_first_of("\r\n") != std::string::npos)
        linha = Trocar(Trocar(Trocar(linha, "\r\n", "\n"), "\r", "\n"), "\n", QuebradeLinha);
    const auto achada = ProcurarChave(destino.Chaves, chave);
    if (achada != destino.Chaves.end())
        achada->second = Guardar(linha);
    else
        destino.Chaves.emplace_back(Guardar(SemEspacosAoRedor(chave)), Guardar(linha));
}

void TIni::GravarInteiro(std::string_view secao, std::string_view chave, std::int64_t valor)
{
    GravarTexto(secao, chave, std::to_string(valor));
}

void TIni::GravarDataHora(std::string_view secao, std::string_view chave, TDataHora valor)
{
    const bool soData = valor == valor.SomenteData();
    GravarTexto(secao, chave, DataParaTexto(valor, soData ? "dd/mm/yyyy" : "dd/mm/yyyy hh:nn:ss"));
}

void CarregarIniTextoOuArquivo(const std::string &textoOuArquivo, TIni &ini)
{
    const auto tem = [&](char c) { return textoOuArquivo.find(c) != std::string::npos; };
    if (tem('[') && tem(']') && tem('=')) {
        ini.Carregar(textoOuArquivo);
        return;
    }
    const std::string nome = Aparar(textoOuArquivo);
    if (nome.empty() || nome.size() > 4096 || nome.front() == '<' ||
        nome.find_first_of(std::string_view("\r\n\0", 3)) != std::string::npos)
        throw EDFeException("String INI informada não é válida.");
    if (!ArquivoExiste(nome))
        throw EDFeException(Formatar("Arquivo: %s não encontrado.", {nome}));
    ini.Carregar(LerArquivoTexto(nome));
}
