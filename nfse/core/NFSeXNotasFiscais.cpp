#include "nfse/core/NFSeXNotasFiscais.h"

#include "dfe/DFeArquivos.h"
#include "dfe/DFeBase.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeX.h"
#include "nfse/core/NFSeXDANFSeClass.h"
#include "nfse/core/NFSeXProviderBase.h"

namespace {

TNFSeXDANFSeClass &Impressor(TNFSeX &componente)
{
    if (!componente.DANFSE)
        throw ENFSeException("Nenhum impressor de DANFSE associado ao componente");
    return *componente.DANFSE;
}

} // namespace

TNotaFiscal::TNotaFiscal(TNFSeX &componente) : FComponente(componente) {}

std::string TNotaFiscal::XmlNfse() const
{
    if (!FXmlNfse.starts_with('<') || FXmlNfse.starts_with("<?xml"))
        return FXmlNfse;
    return "<?xml version=\"1.0\" encoding=\"UTF-8\"?>" + FXmlNfse;
}

void TNotaFiscal::SetXmlNfse(const std::string &xml)
{
    TtpXML tipo{};
    std::string texto;
    FComponente.ProvedorSelecionado().LerXML(xml, NFSe, tipo, texto);
    FXmlNfse = xml;
}

std::string TNotaFiscal::QuebradeLinha() const
{
    const TNFSeXProvider *provedor = FComponente.Provider();
    return provedor ? provedor->ConfigGeral.QuebradeLinha : ";";
}

const TEmitenteConfNFSe &TNotaFiscal::Emitente() const { return FComponente.Configuracoes.Geral.Emitente; }

const std::string &TNotaFiscal::GerarXML()
{
    TNFSeXProvider &provedor = FComponente.ProvedorSelecionado();
    TNFSe completa = provedor.NotaCompleta(NFSe);
    provedor.GerarXml(completa, XmlRps, Alertas);
    TNFSeXProvider::DevolverIdentificacao(NFSe, completa);
    return XmlRps;
}

void TNotaFiscal::LerXML(const std::string &xml)
{
    TtpXML tipo{};
    std::string texto;
    FComponente.ProvedorSelecionado().LerXML(xml, NFSe, tipo, texto);
    // A cleaned tax document would lose its signature: the text is kept as it was given.
    switch (tipo) {
    case txmlNFSe:
        FXmlNfse = xml;
        break;
    case txmlEspelho: // the issued document, where the city gives no other
        XmlEspelho = FXmlNfse = xml;
        break;
    case txmlRPS:
        XmlRps = xml;
        break;
    }
}

TNotasFiscais::TNotasFiscais(TNFSeX &componente) : FComponente(componente) {}

TNotaFiscal &TNotasFiscais::New() { return FItens.emplace_back(FComponente); }

TNotaFiscal &TNotasFiscais::Adicionar(TNotaFiscal nota)
{
    FItens.push_back(std::move(nota));
    return FItens.back();
}

void TNotasFiscais::Clear() { FItens.clear(); }

TNotaFiscal &TNotasFiscais::Items(int indice)
{
    if (indice < 0 || indice >= Count())
        IndiceForaDaLista(static_cast<std::size_t>(indice), FItens.size());
    return FItens[static_cast<std::size_t>(indice)];
}

bool TNotasFiscais::LoadFromString(const std::string &texto, bool gerarRps)
{
    const std::string xml = texto.starts_with("\xEF\xBB\xBF") ? texto.substr(3) : texto;
    if (SemEspacosAoRedor(xml).empty())
        return false;
    TNotaFiscal nota(FComponente);
    nota.LerXML(xml);
    const TNFSe &lida = nota.NFSe;
    if ((lida.Numero + lida.IdentificacaoRps.Numero + lida.Link).empty() && lida.Servico.Valores.ValorServicos == 0)
        throw EDFeException("O texto não é uma nota nem um RPS do provedor desta cidade: falta o número e o valor.");
    if (gerarRps)
        nota.GerarXML();
    Adicionar(std::move(nota));
    return true;
}

bool TNotasFiscais::MesmoNumero(std::string_view a, std::string_view b)
{
    // A long answer asks this of every pair of its invoices, and the last figure tells most of them apart.
    if (!a.empty() && !b.empty() && a.back() != b.back() && a.back() > ' ' && b.back() > ' ')
        return false;
    const auto normal = [](std::string_view texto) {
        texto = SemEspacosAoRedor(texto);
        if (texto.find_first_not_of("0123456789") == std::string_view::npos)
            while (texto.size() > 1 && texto.front() == '0')
                texto.remove_prefix(1);
        return texto;
    };
    return normal(a) == normal(b);
}

TNotaFiscal *TNotasFiscais::FindByRps(const std::string &numero, const std::string &serie)
{
    if (SemEspacosAoRedor(numero).empty())
        return nullptr;
    TNotaFiscal *primeira = nullptr;
    for (TNotaFiscal &nota : FItens) {
        const TIdentificacaoRps &rps = nota.NFSe.IdentificacaoRps;
        if (!MesmoNumero(rps.Numero, numero))
            continue;
        if (!serie.empty() && MesmoNumero(rps.Serie, serie))
            return &nota;
        if (!primeira)
            primeira = &nota;
    }
    return primeira;
}

TNotaFiscal *TNotasFiscais::FindByNFSe(const std::string &numero)
{
    if (SemEspacosAoRedor(numero).empty())
        return nullptr;
    for (TNotaFiscal &nota : FItens)
        if (MesmoNumero(nota.NFSe.Numero, numero))
            return &nota;
    return nullptr;
}

TNotaFiscal *TNotasFiscais::FindByCnpjCpfSerieRps(const std::string &cnpjCpf, const std::string &serie,
                                                  const std::string &numero)
{
    const std::string documento = SoLetrasENumeros(cnpjCpf, true);
    for (TNotaFiscal &nota : FItens) {
        const TIdentificacaoRps &rps = nota.NFSe.IdentificacaoRps;
        if (SoLetrasENumeros(nota.NFSe.Prestador.IdentificacaoPrestador.CpfCnpj, true) == documento &&
            MesmoNumero(rps.Serie, serie) && MesmoNumero(rps.Numero, numero))
            return &nota;
    }
    return nullptr;
}

void TNotasFiscais::GravarXML(const std::string &arquivo)
{
    int n = 0;
    for (const TNotaFiscal &nota : FItens) {
        std::string nome = arquivo;
        if (++n > 1) // several invoices never overwrite each other
            nome.insert(nome.ends_with(".xml") ? nome.size() - 4 : nome.size(), "-" + std::to_string(n));
        GravarArquivo(nome, ParaBytes(nota.TemXmlNfse()
                                          ? nota.XmlNfse()
                                          : FComponente.ProvedorSelecionado().DocumentoSemSegredos(nota.XmlRps)));
    }
}

void TNotasFiscais::Imprimir()
{
    FComponente.SetStatus(stNFSeImprimir);
    try {
        for (TNotaFiscal &nota : FItens)
            Impressor(FComponente).ImprimirDANFSe(nota);
    } catch (...) {
        FComponente.SetStatus(stNFSeIdle);
        throw;
    }
    FComponente.SetStatus(stNFSeIdle);
}

void TNotasFiscais::ImprimirPDF()
{
    for (TNotaFiscal &nota : FItens)
        Impressor(FComponente).ImprimirDANFSePDF(nota);
}
