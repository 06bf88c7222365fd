#pragma once

#include "dfe/DFeConfiguracoes.h"
#include "nfse/model/NFSeXConversao.h"
#include "nfse/model/NFSeXParametros.h"

#include <functional>
#include <string>

class TDataHora;
class TIni;

// The company's data beyond what a request needs, for the printed page and some cities.
struct TDadosEmitente {
    std::string NomeFantasia, InscricaoEstadual, Endereco, Numero, CEP, Bairro, Complemento, Municipio, UF,
        CodigoMunicipio, Telefone, Email;
    bool operator==(const TDadosEmitente &) const = default;
};

struct TEmitenteConfNFSe {
    std::string CNPJ, InscMun, CodigoImobiliario, RazSocial;
    std::string WSUser, WSSenha, WSFraseSecr, WSChaveAcesso, WSChaveAutoriz;
    TDadosEmitente DadosEmitente;
    bool operator==(const TEmitenteConfNFSe &) const = default;
};

class TGeralConfNFSe : public TGeralConf {
public:
    // Set before the city: with the national layout every city gets the national provider.
    TLayoutNFSe LayoutNFSe = TLayoutNFSe::lnfsProvedor;
    std::string CNPJPrefeitura;
    TEmitenteConfNFSe Emitente;
    bool MontarPathSchema = true;
    TLayout Layout = TLayout::loABRASF;
    TAssinaturas Assinaturas = TAssinaturas::taConfigProvedor;
    TFormatoDiscriminacao FormatoDiscriminacao = TFormatoDiscriminacao::fdNenhum;
    bool ConsultaLoteAposEnvio = false;
    bool ConsultaAposCancelar = false;

    // Reads the city's name, state, provider and version, then selects the provider.
    void SetCodigoMunicipio(int codigo);
    int CodigoMunicipio() const { return FCodigoMunicipio; }
    TnfseProvedor Provedor() const { return FProvedor; }
    const std::string &xProvedor() const { return FxProvedor; } // name of the provider's section in the city table
    TVersaoNFSe Versao() const { return FVersao; }
    const std::string &xMunicipio() const { return FxMunicipio; }
    const std::string &xUF() const { return FxUF; }
    bool APIPropria() const { return FAPIPropria; }

    // Copied from the selected provider, for the user's information.
    TNFSeXAutenticacao Autenticacao;
    TNFSeXServicosDispobilizados ServicosDisponibilizados;
    TNFSeXParticularidades Particularidades;

    std::function<const TIni &()> TabelaDeCidades; // set by the component
    std::function<void()> AoSelecionarCidade;      // set by the component

private:
    int FCodigoMunicipio = 0;
    TnfseProvedor FProvedor{};
    std::string FxProvedor, FxMunicipio, FxUF;
    TVersaoNFSe FVersao = TVersaoNFSe::ve100;
    bool FAPIPropria = false;
};

class TArquivosConfNFSe : public TArquivosConf {
public:
    std::string PathGer;                                // requests and answers
    std::string PathRPS, PathNFSe, PathCan, PathEvento; // empty: a folder of its own below PathSalvar
    std::string ArquivoEstado;    // what the engine has learnt of a service; empty: remembered until the program ends
    bool EmissaoPathNFSe = false; // folders by emission date instead of today
    bool NomeLongoNFSe = false;
    bool TabServicosExt = false;
    std::string IniTabServicos;

    // Folders divided as the Separar... settings say; who writes into them makes them.
    std::string GetPathRPS(const TDataHora &data, const std::string &cnpj, const std::string &ie) const;
    std::string GetPathNFSe(const TDataHora &data, const std::string &cnpj, const std::string &ie) const;
    std::string GetPathCan(const TDataHora &data, const std::string &cnpj, const std::string &ie) const;
    std::string GetPathEvento(const TDataHora &data, const std::string &cnpj, const std::string &ie) const;

private:
    std::string Pasta(const std::string &propria, const char *nome, const TDataHora &data, const std::string &cnpj,
                      const std::string &ie) const;
};

std::string ExtensaoDoFormato(TFormatoArq formato); // with its point

class TConfiguracoesNFSe : public TConfiguracoes {
public:
    TGeralConfNFSe Geral;
    TArquivosConfNFSe Arquivos;
};

// ---------------------------------------------------------------- city table

// Name of the national service's section.
inline constexpr std::string_view SecaoPadraoNacional = "PadraoNacional";

// The table carried in the program: 5,571 cities, a section per municipal system, the national service.
const TIni &CidadesEServicos();

// Adds a file of the same form to the program's table: its keys replace the built-in ones. A file that is not there
// changes nothing.
void AcrescentarCidadesEServicos(const std::string &arquivo);

// Parameters of a city: its own, followed by its provider's unless its own hold "*".
std::string ParametrosDaCidade(const TIni &tabela, const std::string &cidade, const std::string &provedor);
