#include "tests/apoio/provedores/NotaEmIni.h"

#include "dfe/DFeIni.h"
#include "nfse/model/NFSeXGravarXml.h"
#include "nfse/model/NFSeXLerXml.h"
#include "tests/apoio/Apoio.h"
#include "tests/apoio/provedores/CamposDaNota.h"

#include <map>

namespace {

struct TCodigosGerais : INFSeXProvider {
    std::string HTTPGet(const std::string &) override { return {}; }
};

struct TEscritorGeral : TNFSeWClass {
    using TNFSeWClass::TNFSeWClass;
    bool GerarXml() override { return false; }
};

// Each key is "Section.key=value" or the name of an INI file.
std::string ComMudancas(const std::string &texto, const std::vector<TCaso::TChave> &chaves)
{
    TIni ini(texto);
    for (const TCaso::TChave &c : chaves) {
        const std::size_t ponto = c.Valor.find('.'), igual = c.Valor.find('=');
        if (igual != std::string::npos) {
            ini.GravarTexto(c.Valor.substr(0, ponto), c.Valor.substr(ponto + 1, igual - ponto - 1),
                            c.Valor.substr(igual + 1));
            continue;
        }
        const TIni mudancas(LerTudo((c.Pasta / c.Valor).string()));
        for (const std::string &secao : mudancas.Secoes())
            for (const auto &[chave, valor] : mudancas.Chaves(secao))
                ini.GravarTexto(secao, chave, valor);
    }
    return ini.Texto();
}

std::vector<TCaso::TChave> DaNota(const TCaso &caso, const char *chave, int numero)
{
    std::vector<TCaso::TChave> chaves;
    for (TCaso::TChave c : caso.Todas(chave))
        if (TirarNumeroDaNota(c.Valor) == numero)
            chaves.push_back(c);
    return chaves;
}

std::map<std::string, std::string> CamposDoIni(const std::string &ini)
{
    TNFSe nota;
    TCodigosGerais codigos;
    TNFSeRClass leitor(codigos);
    leitor.NFSe = &nota;
    leitor.Arquivo = ini;
    leitor.LerIni();
    std::map<std::string, std::string> campos;
    for (const TCampo &campo : CamposDaNota(nota))
        campos[campo.Caminho] = campo.Valor;
    return campos;
}

} // namespace

std::string IniGeral(TNFSe &nota)
{
    TCodigosGerais codigos;
    TEscritorGeral escritor(codigos);
    escritor.NFSe = &nota;
    return escritor.GerarIni();
}

int TirarNumeroDaNota(std::string &valor)
{
    if (valor.size() < 2 || valor[1] != ':' || valor[0] < '1' || valor[0] > '9')
        return 1;
    const int numero = valor[0] - '0';
    valor.erase(0, 2);
    return numero;
}

void MudarNota(TNFSe &nota, int numero, const TCaso &caso, TNFSeXProvider &provedor)
{
    if (const auto chaves = DaNota(caso, "Nota", numero); !chaves.empty()) {
        // Only what the keys change is taken over: the way through the INI form may change more.
        const std::string ini = IniGeral(nota);
        const std::map<std::string, std::string> antes = CamposDoIni(ini);
        for (const auto &[caminho, valor] : CamposDoIni(ComMudancas(ini, chaves)))
            if (!antes.contains(caminho) || antes.at(caminho) != valor)
                DefinirCampo(nota, {caminho, valor});
    }
    if (const auto chaves = DaNota(caso, "Ini", numero); !chaves.empty())
        provedor.LerIni(ComMudancas(provedor.GerarIni(nota), chaves), nota);
    for (const TCaso::TChave &c : DaNota(caso, "Dado", numero))
        for (const TCampo &campo : CamposDaArvore(LerArvore(c.Valor)))
            DefinirCampo(nota, campo);
}
