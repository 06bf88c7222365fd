#pragma once

#include "nfse/layouts/abrasf/ABRASFv1.GravarXml.h"
#include "nfse/layouts/abrasf/ABRASFv1.LerXml.h"

// ABRASF 1.00 with four groups of its own for the tax reform.
class TNFSeW_SpeedGov : public TNFSeW_ABRASFv1 {
public:
    using TNFSeW_ABRASFv1::TNFSeW_ABRASFv1;
    void Configuracao() override;

protected:
    TXmlNode GerarInfRps() override;
    TXmlNode GerarServico() override;
    TXmlNode GerarValores() override;
    TXmlNode GerarDestinatario() override;

private:
    TXmlNode GerarDadosDPS();
    TXmlNode GerarControleIBSCBS();
    TXmlNode GerarIBSCBS();
};

class TNFSeR_SpeedGov : public TNFSeR_ABRASFv1 {
public:
    using TNFSeR_ABRASFv1::TNFSeR_ABRASFv1;

protected:
    bool LerXmlRps(TXmlNode raiz) override;
    void LerInfNfse(TXmlNode no) override;
    void LerServico(TXmlNode no) override;
    void LerDestinatario(TXmlNode no) override;

private:
    // Each takes the parent of its group.
    void LerDadosDPS(TXmlNode no);
    void LerControleIBSCBS(TXmlNode no);
    void LerIBSCBS(TXmlNode no);
};

namespace SpeedGov {

struct TValorDaReforma {
    std::string_view Nome;
    int Tamanho;
    double &Valor;
};

// The rates and amounts of "IBSCBS" that are both written and read, in their order.
inline std::vector<TValorDaReforma> ValoresDaReforma(TNFSe &n)
{
    auto &declarados = n.IBSCBS.valores;
    auto &calculados = n.infNFSe.IBSCBS.valores;
    return {
        {"IBSUFAliquota", 5, declarados.IbsEstadual},
        {"IBSMunAliquota", 5, declarados.IbsMunicipal},
        {"CBSAliquota", 5, declarados.Cbs},
        {"IBSUFValor", 15, declarados.ValorIbsEstadual},
        {"IBSMunValor", 15, declarados.ValorIbsMunicipal},
        {"CBSValor", 15, declarados.ValorCbs},
        {"IBSUFPercReducao", 15, calculados.uf.pRedAliqUF},
        {"IBSMunPercReducao", 15, calculados.mun.pRedAliqMun},
        {"CBSPercReducao", 15, calculados.fed.pRedAliqCBS},
        {"IBSUFAliquotaEfetiva", 15, calculados.uf.pAliqEfetUF},
        {"IBSMunAliquotaEfetiva", 15, calculados.mun.pAliqEfetMun},
        {"CBSAliquotaEfetiva", 15, calculados.fed.pAliqEfetCBS},
    };
}

} // namespace SpeedGov
