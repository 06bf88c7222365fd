#include "nfse/providers/Publica/Publica.h"

#include <algorithm>

void TNFSeR_Publica::LerInfNfse(TXmlNode no)
{
    TNFSeR_ABRASFv1::LerInfNfse(no);
    LerCondicaoPagamento(Filho(no, "InfNfse"));
}

void TNFSeR_Publica::LerCondicaoPagamento(TXmlNode no)
{
    for (const TXmlNode item : Filhos(Filho(no, "CondicaoPagamento"), "Parcelas")) {
        TParcelasCollectionItem &p = NFSe->CondicaoPagamento.Parcelas.New();
        p.Condicao = Texto(item, "Condicao");
        p.Parcela = Texto(item, "Parcela");
        p.Valor = Decimal(item, "Valor");
        p.DataVencimento = ObterConteudo(Filho(item, "DataVencimento"), tcDat);
    }
}

void TNFSeR_Publica::LerConstrucaoCivil(TXmlNode no)
{
    TNFSeR_ABRASFv1::LerConstrucaoCivil(no);
    const TXmlNode obra = Filho(no, "ConstrucaoCivil");
    TDadosConstrucaoCivil &c = NFSe->ConstrucaoCivil;
    c.Tipo = Inteiro(obra, "TipoIdentificacaoObra");
    c.inscImobFisc = Texto(obra, "Cib");

    const TXmlNode endereco = Filho(obra, "EnderecoCompleto");
    TEndereco &e = c.Endereco;
    e.CEP = Texto(endereco, "Cep");
    e.Endereco = Texto(endereco, "Logradouro");
    e.Numero = Texto(endereco, "Numero");
    e.Bairro = Texto(endereco, "Bairro");
    e.CodigoMunicipio = Texto(endereco, "CodigoMunicipio");
    e.Complemento = Texto(endereco, "Complemento");
    e.UF = Texto(endereco, "Uf");
    e.CodigoPais = Inteiro(endereco, "CodigoPais");
}

// The list ends at a section without the instalment's number; an instalment without a date is due at once.
void TNFSeR_Publica::LerINISecaoParcelas(const TIni &ini)
{
    TNFSeR_ABRASFv1::LerINISecaoParcelas(ini);
    auto &parcelas = NFSe->CondicaoPagamento.Parcelas.Items;
    const auto semNumero = [](const TParcelasCollectionItem &p) { return p.Parcela.empty() || p.Parcela == "FIM"; };
    parcelas.erase(std::ranges::find_if(parcelas, semNumero), parcelas.end());
    for (TParcelasCollectionItem &p : parcelas)
        if (p.DataVencimento.Vazia())
            p.DataVencimento = TDataHora::Agora();
}
