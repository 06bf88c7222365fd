#include "nfse/providers/Giap/Giap.h"
#include "dfe/DFeTexto.h"
#include "nfse/core/NFSeXResponses.h"

bool TNFSeR_Giap::LerXml()
{
    // A draft may have a number of its own; code and link come from the service.
    const auto tipo = [](const std::string &, TXmlNode raiz) {
        const TXmlNode dados = Filho(raiz, "dadosPrestador");
        const bool emitida = NumeroInformado(TextoDoFilho(dados, "numeroNota")) &&
                             !TextoDoFilho(dados, {"codigoVerificacao", "link"}).empty();
        return emitida ? txmlNFSe : txmlRPS;
    };
    return LerDocumento(
        tipo, [this](TXmlNode raiz) { return LerXmlRps(raiz); }, [this](TXmlNode raiz) { return LerXmlNfse(raiz); });
}

bool TNFSeR_Giap::LerXmlNfse(TXmlNode ANode)
{
    NFSe->SituacaoNfse = snNormal;
    if (const TXmlNode no = Filho(ANode, "dadosPrestador"))
        LerDadosPrestador(no);
    NFSe->InfID.ID = SoNumeros(NFSe->Numero);
    if (const TXmlNode no = Filho(ANode, "dadosServico"))
        LerDadosServico(no);
    if (const TXmlNode no = Filho(ANode, "dadosTomador"))
        LerDadosTomador(no);
    if (const TXmlNode no = Filho(ANode, "detalheServico"))
        LerDetalheServico(no);
    return true;
}

void TNFSeR_Giap::LerDadosPrestador(TXmlNode no)
{
    NFSe->DataEmissao = NFSe->Competencia = ObterConteudo(Filho(no, "dataEmissao"), tcDatVcto).DataHora();
    NFSe->Prestador.IdentificacaoPrestador.InscricaoMunicipal = Texto(no, "im");
    NFSe->IdentificacaoRps = {Texto(no, "numeroRps"), "", trRPS};
    NFSe->NumeroLote = Texto(no, "loteRps");
    NFSe->Numero = Texto(no, "numeroNota");
    NFSe->CodigoVerificacao = Texto(no, "codigoVerificacao");
    NFSe->Link = Texto(no, "link");
}

void TNFSeR_Giap::LerDadosServico(TXmlNode no) { LerEndereco(no, NFSe->Servico.Endereco); }

void TNFSeR_Giap::LerDadosTomador(TXmlNode no)
{
    TDadosTomador &tomador = NFSe->Tomador;
    tomador.RazaoSocial = Texto(no, "nomeTomador");
    tomador.IdentificacaoTomador.CpfCnpj = Texto(no, "documento");
    tomador.IdentificacaoTomador.InscricaoEstadual = Texto(no, "ie");
    tomador.Contato.Email = Texto(no, "email");
    LerEndereco(no, tomador.Endereco);
    // What the layout does not have is no part of the invoice.
    tomador.IdentificacaoTomador.InscricaoMunicipal = tomador.Contato.Telefone = "";
    tomador.Endereco.TipoLogradouro = tomador.Endereco.TipoBairro = "";
    tomador.Endereco.CodigoMunicipio = "0";
}

void TNFSeR_Giap::LerEndereco(TXmlNode no, TEndereco &endereco)
{
    endereco.Bairro = Texto(no, "bairro");
    endereco.CEP = Texto(no, "cep");
    endereco.xMunicipio = Texto(no, "cidade");
    endereco.Complemento = Texto(no, "complemento");
    endereco.Endereco = Texto(no, "logradouro");
    endereco.Numero = Texto(no, "numero");
    endereco.UF = Texto(no, "uf");
    endereco.xPais = Texto(no, "pais");
}

void TNFSeR_Giap::LerDetalheServico(TXmlNode no)
{
    TValores &v = NFSe->Servico.Valores;
    for (const auto &[nome, campo] : giap::Valores)
        v.*campo = Decimal(no, nome);
    v.ValorPis = Decimal(no, "pisPasep");
    v.Aliquota = Decimal(no, "Aliquota");
    v.AliquotaPis = v.AliquotaCofins = v.AliquotaInss = v.AliquotaIr = v.AliquotaCsll = 0;
    v.IssRetido = stNormal;
    LerCodigo(v.IssRetido, Texto(no, "issRetido"), &INFSeXProvider::StrToSituacaoTributaria);
    NFSe->OutrasInformacoes = RestaurarQuebras(Texto(no, "obs"));
    if (const TXmlNode item = Filho(no, "item"))
        LerItem(item);

    TotalizarValores(v);
    v.ValorIss = Arredondar(v.ValorServicos * v.Aliquota / 100);
    v.ValorLiquidoNfse = Arredondar(v.ValorTotalNotaFiscal - v.ValorDeducoes - v.ValorIssRetido);
    v.BaseCalculo = BaseDoIss(v);
}

void TNFSeR_Giap::LerItem(TXmlNode no)
{
    TDadosServico &servico = NFSe->Servico;
    servico.Valores.Aliquota = Decimal(no, "aliquota");
    servico.CodigoCnae = Texto(no, "cnae");
    servico.CodigoNBS = Texto(no, "nbs");
    servico.ItemListaServico = Texto(no, "codigo");
    servico.xItemListaServico = ObterDescricaoServico(servico.ItemListaServico);
    servico.Discriminacao = RestaurarQuebras(Texto(no, "descricao"));
    servico.Valores.ValorServicos = Decimal(no, "valor");
}
