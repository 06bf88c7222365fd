#include "nfse/layouts/national/PadraoNacional.Formas.h"

#include "dfe/DFeArquivos.h"
#include "dfe/DFeBase.h"
#include "dfe/DFeIni.h"
#include "dfe/DFeTexto.h"
#include "dfe/XmlDocument.h"
#include "nfse/core/NFSeXConfiguracoes.h"
#include "nfse/layouts/national/PadraoNacional.Provider.h"

#include <map>
#include <mutex>

namespace {

// All that an edition of the layout changes by name alone stands here.
constexpr TDadosDaForma Formas[] = {
    {TFormaDPS::Antiga, "1.01", "DPS_v1.01.xsd"},
    {TFormaDPS::Nova, "1.01", "DPS_v1.01-2026-11.xsd"},
};

// Codes of the documents that lower the tax base: deductions keep theirs, reimbursements move.
struct TCodigoDeAjuste {
    std::string_view Antigo, Novo;
};
constexpr TCodigoDeAjuste Reembolsos[] = {{"01", "101"}, {"02", "102"}, {"03", "103"}, {"04", "104"}, {"99", "199"}};

[[noreturn]] void SemLugar(const std::string &oQue)
{
    throw EDFeException("O serviço nacional passou a exigir a nova forma da DPS, que não tem lugar para " + oQue +
                        ". Retire esse dado da nota para poder emitir.");
}

[[noreturn]] void Falta(const std::string &oQue)
{
    throw EDFeException("O serviço nacional passou a exigir a nova forma da DPS, que pede " + oQue +
                        ". A nota não tem esse dado e não pode ser emitida.");
}

// Moves and renames elements of one document. What is taken out ends in an element that is never placed.
class TConversor {
public:
    explicit TConversor(const std::string &xml)
    {
        FDocumento.LoadFromXml(xml);
        FRetirados = FDocumento.CreateElement("retirados");
    }

    TXmlNode Raiz() const { return FDocumento.Root(); }
    // New elements stand in no namespace until they are text; those moved below them would declare theirs again.
    std::string Xml() const
    {
        const std::string xml = FDocumento.Xml();
        const std::size_t raiz = xml.find('>');
        return xml.substr(0, raiz) + Trocar(xml.substr(raiz), " xmlns=\"" + std::string(NsNacional) + "\"", "");
    }

    TXmlNode Novo(std::string_view nome, std::string_view texto = {})
    {
        TXmlNode no = FDocumento.CreateElement(nome);
        if (!texto.empty())
            no.SetContent(texto);
        return no;
    }
    void Retirar(TXmlNode no) { FRetirados.AppendChild(no); }

    // The element under another name, in the same place.
    TXmlNode Renomear(TXmlNode pai, TXmlNode no, std::string_view nome)
    {
        if (!no)
            return {};
        TXmlNode novo = Novo(nome);
        pai.InsertBefore(novo, no);
        const std::vector<TXmlNode> filhos(no.NodeList().begin(), no.NodeList().end());
        if (filhos.empty())
            novo.SetContent(no.Content());
        for (const TXmlNode filho : filhos)
            novo.AppendChild(filho);
        Retirar(no);
        return novo;
    }

    // After the last of the named children that is there; in front when none is.
    void InserirDepoisDe(TXmlNode pai, TXmlNode no, std::initializer_list<std::string_view> nomes)
    {
        TXmlNode ultimo;
        for (const std::string_view nome : nomes)
            if (const TXmlNode filho = Filho(pai, nome))
                ultimo = filho;
        if (ultimo)
            pai.InsertAfter(no, ultimo);
        else
            pai.InsertBefore(no, {});
    }

private:
    TXmlDocument FDocumento;
    TXmlNode FRetirados;
};

std::string Texto(TXmlNode no, std::string_view nome)
{
    const TXmlNode filho = Filho(no, nome);
    return filho ? Aparar(filho.Content()) : std::string();
}

// ---------------------------------------------------------------- old to new

class TParaNova {
public:
    explicit TParaNova(const std::string &xml) : C(xml), infDPS(NoOuFilho(C.Raiz(), "infDPS")) {}

    std::string Converter()
    {
        const std::string serie = Texto(infDPS, "serie");
        if (TextoParaInteiro(serie) >= 90000)
            SemLugar("a série " + serie + " (são aceitas as séries até 89999)");
        const TXmlNode serv = Filho(infDPS, "serv");
        ReformaNoCabecalho();
        Servico(serv);
        Deducoes();
        IBSCBS(serv);
        C.Raiz().SetAttribute("versao", DadosDaForma(TFormaDPS::Nova).Versao);
        return C.Xml();
    }

private:
    void ReformaNoCabecalho()
    {
        const TXmlNode grupo = Filho(infDPS, "IBSCBS");
        TXmlNode finNFSe = Filho(grupo, "finNFSe");
        TXmlNode indDest = Filho(grupo, "indDest");
        C.InserirDepoisDe(infDPS, finNFSe ? finNFSe : C.Novo("finNFSe", "0"), {"tpEmit", "cMotivoEmisTI"});
        C.InserirDepoisDe(infDPS, indDest ? indDest : C.Novo("indDest", "0"), {"prest", "toma"});
        if (const TXmlNode dest = Filho(grupo, "dest"))
            C.InserirDepoisDe(infDPS, dest, {"indDest"});
    }

    void Servico(TXmlNode serv)
    {
        if (TXmlNode cServ = Filho(serv, "cServ"))
            cServ.AppendChild(Filho(cServ, "xDescServ"));

        TXmlNode comExt = Filho(serv, "comExt");
        if (!comExt)
            return;
        C.Renomear(comExt, Filho(comExt, "vServMoeda"), "vFatura");
        const auto trocarNumero = [&](const char *antigo, const char *novo, std::size_t tamanho, const char *nome) {
            const TXmlNode no = Filho(comExt, antigo);
            if (no && QuantidadeDeCaracteres(Aparar(no.Content())) != tamanho)
                SemLugar(std::string(nome) + " \"" + Aparar(no.Content()) + "\"; informe o número da " + (novo + 1) +
                         " com " + std::to_string(tamanho) + " caracteres");
            C.Renomear(comExt, no, novo);
        };
        trocarNumero("nDI", "nDUIMP", 15, "a declaração de importação (DI)");
        trocarNumero("nRE", "nDUE", 14, "o registro de exportação (RE)");
    }

    // Deduction documents and reimbursements stand in one list now.
    void Deducoes()
    {
        TXmlNode valores = Filho(infDPS, "valores");
        const TXmlNode vDedRed = Filho(valores, "vDedRed");
        const TXmlNode reembolsos = Filho(Filho(Filho(infDPS, "IBSCBS"), "valores"), "gReeRepRes");
        if (!vDedRed && !reembolsos)
            return;

        TXmlNode ajuste = C.Novo("vAjusteBC");
        C.InserirDepoisDe(valores, ajuste, {"vServPrest", "vDescCondIncond"});
        for (const auto &[antigo, novo] : {std::pair{"pDR", "pAjusteBCISSQN"}, std::pair{"vDR", "vAjusteBCISSQN"}})
            if (const TXmlNode valor = Filho(vDedRed, antigo))
                ajuste.AppendChild(C.Novo(novo, Aparar(valor.Content())));
        TXmlNode lista = C.Novo("documentos");
        for (const TXmlNode doc : Filhos(Filho(vDedRed, "documentos"), "docDedRed"))
            lista.AppendChild(DocumentoDeDeducao(doc));
        for (const TXmlNode doc : Filhos(reembolsos, "documentos"))
            lista.AppendChild(DocumentoDeReembolso(doc));
        if (lista.NodeList().Count() > 0)
            ajuste.AppendChild(lista);
        C.Retirar(vDedRed);
        C.Retirar(reembolsos);
    }

    TXmlNode Documento(const std::string &tipo, const std::string &descricao, const std::string &total,
                       const std::string &aplicado, TXmlNode origem)
    {
        TXmlNode doc = C.Novo("docAjusteBC");
        doc.AppendChild(C.Novo("tpAjusteBC", tipo));
        if (!descricao.empty())
            doc.AppendChild(C.Novo("xTpAjusteBC", CortarCaracteres(descricao, 150)));
        doc.AppendChild(C.Novo("vTotDoc", total));
        doc.AppendChild(C.Novo("vAjusteAplic", aplicado));
        doc.AppendChild(Filho(origem, "dtEmiDoc"));
        doc.AppendChild(Filho(origem, "dtCompDoc"));
        return doc;
    }

    TXmlNode DocumentoDeDeducao(TXmlNode antigo)
    {
        const std::string tipo = Texto(antigo, "tpDedRed");
        if (tipo == "1" || tipo == "3" || tipo == "4")
            SemLugar("a dedução do tipo " + tipo);
        const std::string descricao = Texto(antigo, "xDescOutDed");
        TXmlNode doc =
            Documento(tipo, descricao, Texto(antigo, "vDedutivelRedutivel"), Texto(antigo, "vDeducaoReducao"), antigo);

        const auto nacional = [&](const char *codigo, const std::string &chave) {
            TXmlNode grupo = C.Novo("dFeNacional");
            grupo.AppendChild(C.Novo("tipoChaveDFe", codigo));
            grupo.AppendChild(C.Novo("chaveDFe", chave));
            return grupo;
        };
        if (const std::string chave = Texto(antigo, "chNFSe"); !chave.empty()) {
            doc.AppendChild(nacional("1", chave));
        } else if (const std::string nfe = Texto(antigo, "chNFe"); !nfe.empty()) {
            doc.AppendChild(nacional("2", nfe));
        } else if (const TXmlNode municipal = Filho(antigo, "NFSeMun")) {
            TXmlNode grupo = C.Novo("docFiscalOutro");
            grupo.AppendChild(C.Novo("cMunDocFiscal", Texto(municipal, "cMunNFSeMun")));
            grupo.AppendChild(C.Novo("nDocFiscal", Texto(municipal, "nNFSeMun")));
            grupo.AppendChild(
                C.Novo("xDocFiscal", "NFS-e municipal, verificação " + Texto(municipal, "cVerifNFSeMun")));
            doc.AppendChild(grupo);
        } else if (const std::string outro = Texto(antigo, "nDoc"); !outro.empty()) {
            if (descricao.empty())
                Falta("a descrição do documento de dedução " + outro);
            TXmlNode grupo = C.Novo("docOutro");
            grupo.AppendChild(C.Novo("nDoc", outro));
            grupo.AppendChild(C.Novo("xDoc", descricao));
            doc.AppendChild(grupo);
        } else {
            const TXmlNode nota = Filho(antigo, "NFNFS");
            Falta("o município do documento fiscal de dedução " +
                  (nota ? Texto(nota, "nNFS") : Texto(antigo, "nDocFisc")));
        }
        doc.AppendChild(Filho(antigo, "fornec"));
        return doc;
    }

    TXmlNode DocumentoDeReembolso(TXmlNode antigo)
    {
        std::string tipo = Texto(antigo, "tpReeRepRes");
        for (const TCodigoDeAjuste &codigo : Reembolsos)
            if (codigo.Antigo == tipo) {
                tipo = codigo.Novo;
                break;
            }
        const std::string valor = Texto(antigo, "vlrReeRepRes");
        TXmlNode doc = Documento(tipo, Texto(antigo, "xTpReeRepRes"), valor, valor, antigo);
        for (const char *nome : {"dFeNacional", "docFiscalOutro", "docOutro", "fornec"})
            doc.AppendChild(Filho(antigo, nome));
        return doc;
    }

    void IBSCBS(TXmlNode serv)
    {
        TXmlNode grupo = Filho(infDPS, "IBSCBS");
        if (!grupo)
            return;
        if (TXmlNode imovel = Filho(grupo, "imovel"))
            Imovel(imovel, serv);
        TXmlNode trib = Filho(Filho(grupo, "valores"), "trib");
        if (TXmlNode gIBSCBS = Filho(trib, "gIBSCBS")) {
            for (const char *nome : {"CST", "cClassTrib"})
                trib.InsertBefore(Filho(gIBSCBS, nome), gIBSCBS);
            if (gIBSCBS.NodeList().Count() == 0)
                C.Retirar(gIBSCBS);
        }
    }

    void Imovel(TXmlNode imovel, TXmlNode serv)
    {
        if (Texto(Filho(serv, "cServ"), "cTribNac").starts_with("9903"))
            Falta("os dados da locação do imóvel (valor total da operação e percentual de copropriedade)");
        const std::string municipio = Texto(Filho(serv, "locPrest"), "cLocPrestacao");
        if (municipio.empty())
            Falta("o município do imóvel");
        if (Filho(Filho(imovel, "end"), "endExt"))
            SemLugar("um imóvel no exterior");
        TXmlNode unidade = C.Novo("gUnidImob");
        const std::vector<TXmlNode> filhos(imovel.NodeList().begin(), imovel.NodeList().end());
        for (const TXmlNode filho : filhos)
            unidade.AppendChild(filho);
        imovel.AppendChild(C.Novo("cMun", municipio));
        imovel.AppendChild(unidade);
    }

    TConversor C;
    TXmlNode infDPS;
};

// ---------------------------------------------------------------- new to old, for reading

class TParaAntiga {
public:
    explicit TParaAntiga(const std::string &xml) : C(xml)
    {
        const TXmlNode infNFSe = NoOuFilho(C.Raiz(), "infNFSe");
        infDPS = infNFSe ? Filho(Filho(infNFSe, "DPS"), "infDPS") : NoOuFilho(C.Raiz(), "infDPS");
        if (infNFSe)
            Emitida(infNFSe);
    }

    std::string Converter()
    {
        Servico();
        TXmlNode grupo = Filho(infDPS, "IBSCBS");
        if (grupo)
            IBSCBS(grupo);
        Deducoes(grupo);
        for (const char *nome : {"finNFSe", "indDest", "dest"}) {
            const TXmlNode no = Filho(infDPS, nome);
            if (!grupo)
                C.Retirar(no);
            else if (std::string_view(nome) == "finNFSe")
                grupo.InsertBefore(no, {});
            else
                C.InserirDepoisDe(grupo, no,
                                  {"finNFSe", "indFinal", "cIndOp", "tpOper", "gRefNFSe", "tpEnteGov", "indDest"});
        }
        return C.Xml();
    }

private:
    void Emitida(TXmlNode infNFSe)
    {
        const TXmlNode valores = Filho(infNFSe, "valores");
        C.Renomear(valores, Filho(valores, "vCalcAjusteBCISSQN"), "vCalcDR");
        const TXmlNode reforma = Filho(Filho(infNFSe, "IBSCBS"), "valores");
        C.Renomear(reforma, Filho(reforma, "vCalcAjusteBCIBSCBS"), "vCalcReeRepRes");
    }

    void Servico()
    {
        const TXmlNode serv = Filho(infDPS, "serv");
        if (TXmlNode cServ = Filho(serv, "cServ"))
            C.InserirDepoisDe(cServ, Filho(cServ, "xDescServ"), {"cTribNac", "cTribMun"});
        const TXmlNode comExt = Filho(serv, "comExt");
        for (const auto &[novo, antigo] :
             {std::pair{"vFatura", "vServMoeda"}, std::pair{"nDUIMP", "nDI"}, std::pair{"nDUE", "nRE"}})
            C.Renomear(comExt, Filho(comExt, novo), antigo);
    }

    void IBSCBS(TXmlNode grupo)
    {
        TXmlNode trib = Filho(Filho(grupo, "valores"), "trib");
        if (trib) {
            TXmlNode gIBSCBS = Filho(trib, "gIBSCBS");
            if (!gIBSCBS) {
                gIBSCBS = C.Novo("gIBSCBS");
                trib.AppendChild(gIBSCBS);
            }
            for (const char *nome : {"cClassTrib", "CST"})
                gIBSCBS.InsertBefore(Filho(trib, nome), {});
        }
        TXmlNode imovel = Filho(grupo, "imovel");
        const TXmlNode unidade = Filho(imovel, "gUnidImob");
        if (!unidade)
            return;
        for (const char *nome : {"inscImobFisc", "cCIB", "end"})
            imovel.AppendChild(Filho(unidade, nome));
        for (const char *nome : {"cMun", "gLocacao"})
            C.Retirar(Filho(imovel, nome));
        for (const TXmlNode outra : Filhos(imovel, "gUnidImob"))
            C.Retirar(outra);
    }

    void Deducoes(TXmlNode grupo)
    {
        TXmlNode valores = Filho(infDPS, "valores");
        const TXmlNode ajuste = Filho(valores, "vAjusteBC");
        if (!ajuste)
            return;
        TXmlNode vDedRed = C.Novo("vDedRed");
        TXmlNode documentos = C.Novo("documentos");
        TXmlNode reembolsos = C.Novo("gReeRepRes");
        for (const auto &[novo, antigo] : {std::pair{"pAjusteBCISSQN", "pDR"}, std::pair{"vAjusteBCISSQN", "vDR"}})
            if (const TXmlNode valor = Filho(ajuste, novo))
                vDedRed.AppendChild(C.Novo(antigo, Aparar(valor.Content())));
        for (const TXmlNode doc : Filhos(Filho(ajuste, "documentos"), "docAjusteBC")) {
            const std::string tipo = Texto(doc, "tpAjusteBC");
            if (tipo.size() == 3)
                reembolsos.AppendChild(Reembolso(doc, tipo));
            else
                documentos.AppendChild(Deducao(doc, tipo));
        }
        if (documentos.NodeList().Count() > 0)
            vDedRed.AppendChild(documentos);
        if (vDedRed.NodeList().Count() > 0)
            valores.InsertBefore(vDedRed, ajuste);
        C.Retirar(ajuste);
        if (TXmlNode reforma = Filho(grupo, "valores"); reforma && reembolsos.NodeList().Count() > 0)
            reforma.InsertBefore(reembolsos, {});
    }

    TXmlNode Deducao(TXmlNode novo, const std::string &tipo)
    {
        TXmlNode doc = C.Novo("docDedRed");
        const TXmlNode nacional = Filho(novo, "dFeNacional");
        const TXmlNode fiscal = Filho(novo, "docFiscalOutro");
        if (nacional)
            doc.AppendChild(
                C.Novo(Texto(nacional, "tipoChaveDFe") == "1" ? "chNFSe" : "chNFe", Texto(nacional, "chaveDFe")));
        else if (fiscal)
            doc.AppendChild(C.Novo("nDocFisc", Texto(fiscal, "nDocFiscal")));
        else
            doc.AppendChild(C.Novo("nDoc", Texto(Filho(novo, "docOutro"), "nDoc")));
        doc.AppendChild(C.Novo("tpDedRed", tipo));
        if (const std::string descricao = Texto(novo, "xTpAjusteBC"); !descricao.empty())
            doc.AppendChild(C.Novo("xDescOutDed", descricao));
        doc.AppendChild(Filho(novo, "dtEmiDoc"));
        doc.AppendChild(C.Novo("vDedutivelRedutivel", Texto(novo, "vTotDoc")));
        doc.AppendChild(C.Novo("vDeducaoReducao", Texto(novo, "vAjusteAplic")));
        doc.AppendChild(Filho(novo, "fornec"));
        return doc;
    }

    TXmlNode Reembolso(TXmlNode novo, const std::string &tipo)
    {
        TXmlNode doc = C.Novo("documentos");
        for (const char *nome : {"dFeNacional", "docFiscalOutro", "docOutro", "fornec", "dtEmiDoc", "dtCompDoc"})
            doc.AppendChild(Filho(novo, nome));
        std::string codigo = "99";
        for (const TCodigoDeAjuste &c : Reembolsos)
            if (c.Novo == tipo)
                codigo = c.Antigo;
        doc.AppendChild(C.Novo("tpReeRepRes", codigo));
        if (const std::string descricao = Texto(novo, "xTpAjusteBC"); !descricao.empty())
            doc.AppendChild(C.Novo("xTpReeRepRes", descricao));
        doc.AppendChild(C.Novo("vlrReeRepRes", Texto(novo, "vAjusteAplic")));
        return doc;
    }

    TConversor C;
    TXmlNode infDPS;
};

} // namespace

const TDadosDaForma &DadosDaForma(TFormaDPS forma) { return Formas[forma == TFormaDPS::Nova]; }

TFormaDPS FormaDaDPS(const std::string &xml)
{
    // In the old form the element stands in the IBS/CBS group, behind the provider.
    const std::size_t marca = xml.find("<finNFSe");
    return marca != std::string::npos && marca < xml.find("<prest") ? TFormaDPS::Nova : TFormaDPS::Antiga;
}

std::string ConverterDPS(const std::string &xml, TFormaDPS forma)
{
    if (FormaDaDPS(xml) == forma)
        return xml;
    const std::string convertida = forma == TFormaDPS::Nova ? TParaNova(xml).Converter() : TParaAntiga(xml).Converter();
    return ExtrairDeclaracaoXml(xml) + convertida;
}

std::string ParaFormaAntiga(const std::string &documento) { return ConverterDPS(documento, TFormaDPS::Antiga); }

bool RecusadaPelaForma(const TNFSeEventoCollection &erros)
{
    for (const TNFSeEventoCollectionItem &erro : erros)
        if (erro.Codigo == "E1235")
            for (const std::string &texto : {erro.Descricao, erro.Correcao})
                if (texto.find("finNFSe") != std::string::npos || texto.find("indDest") != std::string::npos)
                    return true;
    return false;
}

// ---------------------------------------------------------------- the form in use

namespace {

struct TFormasEmUso {
    std::mutex Trava;
    // The test environment of the national service has made the change; production and the cities are to follow.
    std::map<std::string, TFormaDPS> PorServico{{"Homologacao", TFormaDPS::Nova}};
};

TFormasEmUso &EmUso()
{
    static TFormasEmUso formas;
    return formas;
}

std::string Chave(const TConfiguracoesNFSe &c, int cidade)
{
    return std::string(c.WebServices.Ambiente == taHomologacao ? "Homologacao" : "Producao") +
           (cidade == 0 ? "" : std::to_string(cidade));
}

constexpr char Secao[] = "FormaDaDPS";

} // namespace

TFormaDPS FormaEmUso(const TConfiguracoesNFSe &c, int cidade)
{
    const std::string chave = Chave(c, cidade);
    const std::lock_guard guarda(EmUso().Trava);
    if (ArquivoExiste(c.Arquivos.ArquivoEstado)) {
        const std::string forma = TIni(LerArquivoTexto(c.Arquivos.ArquivoEstado)).LerTexto(Secao, chave);
        if (!forma.empty())
            return forma == "nova" ? TFormaDPS::Nova : TFormaDPS::Antiga;
    }
    const auto &formas = EmUso().PorServico;
    const auto forma = formas.find(chave);
    return forma == formas.end() ? TFormaDPS::Antiga : forma->second;
}

void LembrarForma(const TConfiguracoesNFSe &c, int cidade, TFormaDPS forma)
{
    if (FormaEmUso(c, cidade) == forma)
        return;
    const std::string chave = Chave(c, cidade);
    const std::lock_guard guarda(EmUso().Trava);
    EmUso().PorServico[chave] = forma;
    const std::string &arquivo = c.Arquivos.ArquivoEstado;
    if (arquivo.empty())
        return;
    try {
        TIni ini(ArquivoExiste(arquivo) ? LerArquivoTexto(arquivo) : std::string());
        ini.GravarTexto(Secao, chave, forma == TFormaDPS::Nova ? "nova" : "antiga");
        GravarArquivo(arquivo, ini.Texto());
    } catch (const EDFeException &) {
        // The invoice is issued; the next one asks the service again.
    }
}
