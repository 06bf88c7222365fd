#include "nfse/providers/EL/EL.h"
#include "dfe/DFeTexto.h"

namespace {

// The numbers of an invoice as the service answers them.
TXmlNode Numeros(TXmlNode raiz) { return Filho(raiz, {"notasFiscais", "nfeRpsNotaFiscal"}); }

} // namespace

bool TNFSeR_EL::LerXml()
{
    return LerDocumento([](const std::string &,
                           TXmlNode raiz) { return NoOuFilho(raiz, "Nfse") || Numeros(raiz) ? txmlNFSe : txmlRPS; },
                        [this](TXmlNode raiz) { return LerXmlRps(raiz); },
                        [this](TXmlNode raiz) { return LerXmlNfse(raiz); });
}

bool TNFSeR_EL::LerXmlNfse(TXmlNode ANode)
{
    if (const TXmlNode numeros = Numeros(ANode)) {
        NFSe->Numero = Texto(numeros, "numero");
        NFSe->IdentificacaoRps.Numero = Texto(numeros, "rpsNumero");
    }
    const TXmlNode nfse = FilhoOuProprio(ANode, "Nfse");
    LerComum(nfse);
    NFSe->Link = RepararLink(NFSe->CodigoVerificacao);
    if (const TXmlNode identificacao = Filho(nfse, "IdentificacaoNfse")) {
        NFSe->Numero = NFSe->InfID.ID = Texto(identificacao, "Numero");
        LerIdentificacaoRps(identificacao, "NumeroRps");
    }
    return true;
}

bool TNFSeR_EL::LerXmlRps(TXmlNode ANode)
{
    LerComum(ANode);
    if (const TXmlNode identificacao = Filho(ANode, "IdentificacaoRps"))
        LerIdentificacaoRps(identificacao, "Numero");
    // "000000000298B2": the number and a series that begins with a letter.
    std::string substituido = Texto(Filho(ANode, "RpsSubstituido"), "Id");
    substituido.erase(0, substituido.find_first_not_of('0'));
    const std::size_t serie = std::min(substituido.find_first_not_of("0123456789"), substituido.size());
    NFSe->RpsSubstituido = {substituido.substr(0, serie), substituido.substr(serie), {}};
    DefinirIssNaoDevido();
    return true;
}

// What both documents hold under the same names.
void TNFSeR_EL::LerComum(TXmlNode no)
{
    NFSe->CodigoVerificacao = Texto(no, "Id");
    NFSe->DataEmissao = ObterConteudo(Filho(no, "DataEmissao"), tcDatHor);
    NFSe->OutrasInformacoes = RestaurarQuebras(Texto(no, "Observacao"));
    NFSe->Servico.CodigoMunicipio = Texto(no, "CodigoMunicipioPrestacao");
    NFSe->SituacaoNfse = snNormal;
    LerCodigo(NFSe->SituacaoNfse, Texto(no, "Status"), StrToStatusNFSe);
    LerCodigo(NFSe->Servico.Valores.IssRetido, Texto(no, "IssRetido"), &INFSeXProvider::StrToSituacaoTributaria);
    if (const TXmlNode prestador = Filho(no, "DadosPrestador"))
        LerDadosPrestador(prestador);
    if (const TXmlNode tomador = Filho(no, "DadosTomador")) {
        LerIdentificacao(Filho(tomador, "IdentificacaoTomador"), NFSe->Tomador.IdentificacaoTomador);
        LerPessoa(tomador, NFSe->Tomador);
    }
    if (const TXmlNode intermediario = Filho(no, "IntermediarioServico")) {
        LerIdentificacao(intermediario, NFSe->Intermediario.Identificacao);
        NFSe->Intermediario.RazaoSocial = Texto(intermediario, "RazaoSocial");
    }
    if (Filho(no, "Servicos"))
        LerServicos(no);
    if (const TXmlNode valores = Filho(no, "Valores"))
        LerValores(valores);
}

void TNFSeR_EL::LerIdentificacaoRps(TXmlNode no, std::string_view tagNumero)
{
    TIdentificacaoRps &rps = NFSe->IdentificacaoRps;
    rps.Numero = Texto(no, tagNumero);
    rps.Serie = Texto(no, "Serie");
    LerCodigo(rps.Tipo, Texto(no, "Tipo"), &INFSeXProvider::StrToTipoRPS);
}

void TNFSeR_EL::LerDadosPrestador(TXmlNode no)
{
    LerCodigo<TnfseNaturezaOperacao>(NFSe->NaturezaOperacao, Texto(no, "NaturezaOperacao"), StrToNaturezaOperacao);
    LerCodigo(NFSe->RegimeEspecialTributacao, Texto(no, "RegimeEspecialTributacao"),
              &INFSeXProvider::StrToRegimeEspecialTributacao);
    LerCodigo(NFSe->OptanteSimplesNacional, Texto(no, "OptanteSimplesNacional"), &INFSeXProvider::StrToSimNao);
    LerCodigo(NFSe->IncentivadorCultural, Texto(no, "IncentivadorCultural"), &INFSeXProvider::StrToSimNao);
    LerIdentificacao(Filho(no, "IdentificacaoPrestador"), NFSe->Prestador.IdentificacaoPrestador);
    LerPessoa(no, NFSe->Prestador);
}

template <class TPessoa> void TNFSeR_EL::LerPessoa(TXmlNode no, TPessoa &pessoa)
{
    pessoa.RazaoSocial = Texto(no, "RazaoSocial");
    pessoa.NomeFantasia = Texto(no, "NomeFantasia");
    if (const TXmlNode grupo = Filho(no, "Endereco")) {
        TEndereco &endereco = pessoa.Endereco;
        endereco.TipoLogradouro = Texto(grupo, "LogradouroTipo");
        endereco.Endereco = Texto(grupo, "Logradouro");
        endereco.Numero = Texto(grupo, "LogradouroNumero");
        endereco.Complemento = Texto(grupo, "LogradouroComplemento");
        endereco.Bairro = Texto(grupo, "Bairro");
        endereco.CodigoMunicipio = Texto(grupo, "CodigoMunicipio");
        endereco.xMunicipio = Texto(grupo, "Municipio");
        endereco.UF = Texto(grupo, "Uf");
        endereco.CEP = Texto(grupo, "Cep");
    }
    if (const TXmlNode contato = Filho(no, "Contato")) {
        pessoa.Contato.Telefone = Texto(contato, "Telefone");
        pessoa.Contato.Email = Texto(contato, "Email");
    }
}

void TNFSeR_EL::LerIdentificacao(TXmlNode no, TIdentificacao &identificacao)
{
    if (!no)
        return;
    identificacao.CpfCnpj = Texto(no, "CpfCnpj");
    identificacao.InscricaoMunicipal = Texto(no, "InscricaoMunicipal");
    identificacao.InscricaoEstadual = Texto(no, "InscricaoEstadual");
}

// The items stand in "Servicos", or each is a "Servicos" itself.
void TNFSeR_EL::LerServicos(TXmlNode no)
{
    std::vector<TXmlNode> itens = Filhos(Filho(no, "Servicos"), "Servico");
    if (itens.empty())
        itens = Filhos(no, "Servicos");
    TDadosServico &servico = NFSe->Servico;
    servico.ItemServico.Clear();
    for (const TXmlNode lido : itens) {
        if (lido.NodeList().Count() == 0)
            continue;
        TItemServicoCollectionItem &item = servico.ItemServico.New();
        item.CodigoCnae = Texto(lido, "CodigoCnae");
        item.CodLCServ = Texto(lido, "CodigoServico116");
        item.CodServ = Texto(lido, "CodigoServicoMunicipal");
        item.Quantidade = Decimal(lido, "Quantidade");
        item.Unidade = Texto(lido, "Unidade");
        item.Descricao = RestaurarQuebras(Texto(lido, "Descricao"));
        item.Aliquota = Arredondar(NormatizarAliquota(Decimal(lido, "Aliquota")), 4);
        item.ValorUnitario = Decimal(lido, "ValorServico");
        item.ValorISS = Decimal(lido, "ValorIssqn");
        item.ValorDeducoes = Decimal(lido, "ValorDesconto");
        item.ValorTotal = Arredondar(item.Quantidade * item.ValorUnitario);

        servico.ItemListaServico = NormatizarItemListaServico(SoNumeros(item.CodLCServ));
        servico.xItemListaServico = ItemListaServicoDescricao(servico.ItemListaServico);
        servico.CodigoCnae = item.CodigoCnae;
        double &aliquota = servico.Valores.Aliquota; // the one that all items have
        aliquota = servico.ItemServico.Count() == 1 || item.Aliquota == aliquota ? item.Aliquota : 0;
    }
}

void TNFSeR_EL::LerValores(TXmlNode no)
{
    TValores &valores = NFSe->Servico.Valores;
    for (const auto &[nome, campo] : el::Valores)
        valores.*campo = Decimal(no, nome);
    if (valores.OutrasRetencoes == 0)
        valores.OutrasRetencoes = Decimal(no, "OutrasRetencoes");
    valores.BaseCalculo = Arredondar(valores.ValorServicos - valores.ValorDeducoes);
    TotalizarValores(valores);
}
