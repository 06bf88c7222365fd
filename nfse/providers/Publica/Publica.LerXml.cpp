#include "nfse/providers/Publica/Publica.h"

#include "dfe/DFeIni.h"
#include "nfse/model/NFSeXTabelas.h"
#include "nfse/model/SecaoIni.h"

void TNFSeR_Publica::LerInfNfse(TXmlNode no)
{
    TNFSeR_ABRASFv1::LerInfNfse(no);
    LerCondicaoPagamento(Filho(no, "InfNfse"));
}

void TNFSeR_Publica::LerServico(TXmlNode no)
{
    TNFSeR_ABRASFv1::LerServico(no);
    const TXmlNode servico = Filho(no, "Servico");
    if (!Emitida())
        NFSe->Prestador.Endereco.CodigoPais = Inteiro(servico, "CodigoPais");
    LerXMLComercioExterior(servico);
    int &moeda = NFSe->Servico.comExt.tpMoeda;
    moeda = CodigoISOToCodigoMoeda(moeda);
}

void TNFSeR_Publica::LerValores(TXmlNode no)
{
    TNFSeR_ABRASFv1::LerValores(no);
    const TXmlNode valores = Filho(no, "Valores");
    TValores &v = NFSe->Servico.Valores;
    v.UnidadeServico = Texto(valores, "UnidadeServico");
    LerPisCofins(Filho(Filho(valores, "TributosFederais"), "PisCofins"));
    if (const std::string imunidade = Texto(Filho(valores, "tribMun"), "tpImunidade"); !imunidade.empty()) {
        v.tribMun.tribISSQN = tiImunidade;
        LerCodigo(v.tribMun.tpImunidade, imunidade, StrTotpImunidade);
    }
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

void TNFSeR_Publica::LerImovel(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, "Imovel"), endereco = Filho(grupo, "Endereco");
    TDadosimovel &imovel = NFSe->IBSCBS.imovel;
    imovel.inscImobFisc = Texto(grupo, "InscImob");
    imovel.cCIB = Texto(grupo, "CIB");
    TenderImovel &e = imovel.ender;
    e.CEP = Texto(endereco, "Cep");
    e.xLgr = Texto(endereco, "Logradouro");
    e.nro = Texto(endereco, "Numero");
    e.xBairro = Texto(endereco, "Bairro");
    e.xCpl = Texto(endereco, "Complemento");
    e.endExt.cPais = Inteiro(endereco, "CodigoPais");
    e.UF = Texto(endereco, "Uf");
    e.DescricaoMunicipio = Texto(endereco, "DescricaoMunicipio");
    e.CodigoMunicipio = Inteiro(endereco, "CodigoMunicipio");
}

void TNFSeR_Publica::LerConstrucaoCivil(TXmlNode no)
{
    LerImovel(no); // stands beside the works
    TNFSeR_ABRASFv1::LerConstrucaoCivil(no);
    const TXmlNode obra = Filho(no, "ConstrucaoCivil");
    TDadosConstrucaoCivil &c = NFSe->ConstrucaoCivil;
    c.Tipo = Inteiro(obra, "TipoIdentificacaoObra");
    c.inscImobFisc = Texto(obra, "Cib");

    const TXmlNode endereco = Filho(obra, "EnderecoCompleto");
    TEndereco &e = c.Endereco;
    e.CEP = Texto(endereco, "Cep");
    e.Endereco = endereco ? Texto(endereco, "Logradouro") : Texto(obra, "Endereco");
    e.Numero = Texto(endereco, "Numero");
    e.Bairro = Texto(endereco, "Bairro");
    e.CodigoMunicipio = Texto(endereco, "CodigoMunicipio");
    e.Complemento = Texto(endereco, "Complemento");
    e.UF = Texto(endereco, "Uf");
    e.CodigoPais = Inteiro(endereco, "CodigoPais");
}

// The list ends at a section without the key "Parcela"; an instalment without a date is due at once.
void TNFSeR_Publica::LerINISecaoParcelas(const TIni &ini)
{
    TNFSeR_ABRASFv1::LerINISecaoParcelas(ini);
    auto &parcelas = NFSe->CondicaoPagamento.Parcelas.Items;
    for (std::size_t i = 0; i < parcelas.size(); ++i)
        if (ini.LerTexto(SecaoNumerada("Parcelas", i, 2), "Parcela", "FIM") == "FIM")
            parcelas.resize(i);
        else if (parcelas[i].DataVencimento.Vazia())
            parcelas[i].DataVencimento = TDataHora::Agora();
}
