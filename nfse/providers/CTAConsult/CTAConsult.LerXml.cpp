#include "nfse/providers/CTAConsult/CTAConsult.h"
#include "dfe/DFeTexto.h"
#include "nfse/tables/CodigosMunicipios.h"

void TNFSeR_CTAConsult::LerRps(TXmlNode raiz)
{
    TNFSe &n = *NFSe;
    TDadosServico &s = n.Servico;
    const TXmlNode atividade = Filho(raiz, "atividadeExecutada"), local = Filho(atividade, "localPrestacao");
    LerPessoa(Filho(raiz, "prestador"), n.Prestador.IdentificacaoPrestador, n.Prestador);
    LerPessoa(Filho(raiz, "tomador"), n.Tomador.IdentificacaoTomador, n.Tomador);
    n.Tomador.NomeFantasia = Texto(Filho(raiz, "tomador"), "apelido");
    LerPessoa(Filho(raiz, "intermediador"), n.Intermediario.Identificacao, n.Intermediario);
    s.ItemListaServico = NormatizarItemListaServico(Texto(atividade, "codigoServico"));
    s.xItemListaServico = ItemListaServicoDescricao(s.ItemListaServico);
    s.CodigoCnae = Texto(atividade, "codigoAtividade");
    s.Descricao = Texto(atividade, "descricaoAtividade");
    s.UFPrestacao = Texto(local, "codigoEstado");
    s.CodigoMunicipio = CodTOMToCodIBGE(Texto(local, "codigoMunipio"));
    s.MunicipioPrestacaoServico = Texto(local, "descricaoMunicipio");
    LerCodigo(s.Tributacao, Texto(atividade, "tipoTributacao"), &INFSeXProvider::StrToTributacao);
    n.TipoRecolhimento = Texto(atividade, "tipoRecolhimento");
    s.Valores.Aliquota = Decimal(atividade, "aliquota");
    LerCodigo(s.Valores.TipoDeducao, Texto(Filho(raiz, "deducoes"), "tipo"), &INFSeXProvider::StrToTipoDeducao);
    LerDetalhamento(Filho(raiz, "detalhamentoNota"));
}

template <class TPessoa>
void TNFSeR_CTAConsult::LerPessoa(TXmlNode no, TIdentificacao &identificacao, TPessoa &pessoa) const
{
    identificacao.CpfCnpj = TextoDoFilho(no, {"cnpj", "cpf"});
    identificacao.InscricaoMunicipal = Texto(no, "inscricaoMunicipal");
    pessoa.RazaoSocial = Texto(no, "razaoSocial");
    LerEndereco(Filho(no, "endereco"), pessoa.Endereco);
    pessoa.Contato.Email = Texto(no, "email");
    pessoa.Contato.DDD = Texto(no, "telefoneDdd");
    pessoa.Contato.Telefone = Texto(no, "telefoneNumero");
}

void TNFSeR_CTAConsult::LerEndereco(TXmlNode no, TEndereco &endereco) const
{
    if (!no)
        return;
    const std::string rua = Texto(no, "logradouro"); // "Rua das Obras, 100"
    const std::size_t numero = std::min(rua.rfind(','), rua.size());
    endereco.Endereco = Aparar(rua.substr(0, numero));
    endereco.Numero = Aparar(rua.substr(std::min(numero + 1, rua.size())));
    endereco.Complemento = Texto(no, "complemento");
    endereco.Bairro = Texto(no, "bairro");
    endereco.CEP = Texto(no, "cep");
    endereco.xMunicipio = Texto(no, "descricaoMunicipio");
    endereco.UF = Texto(no, "codigoEstado");
    endereco.CodigoMunicipio = CodTOMToCodIBGE(Texto(no, "codigoMunipio"));
}

void TNFSeR_CTAConsult::LerDetalhamento(TXmlNode no)
{
    TDadosServico &s = NFSe->Servico;
    const TXmlNode totais = Filho(no, "totais");
    s.Discriminacao = RestaurarQuebras(Texto(no, "descricaoNota"));
    s.Valores.ValorLiquidoNfse = Decimal(totais, "valotTotalNota");
    s.Valores.ValorServicos = Decimal(totais, "valorTotalServico");
    s.Valores.ValorDeducoes = Decimal(totais, "valorTotalDeducao");
    s.Valores.ValorIss = Decimal(totais, "valorTotalISS");
    for (const TXmlNode servico : Filhos(Filho(no, "itensServico"), "item")) {
        TItemServicoCollectionItem &item = s.ItemServico.New();
        LerCodigo(item.Tributavel, Texto(servico, "tributavel"), &INFSeXProvider::StrToSimNao);
        item.Descricao = Texto(servico, "descricao");
        item.Quantidade = Decimal(servico, "quantidade");
        item.ValorUnitario = Decimal(servico, "valorUnitario");
        item.ValorTotal = Decimal(servico, "valorTotal");
    }
    for (const TXmlNode dados : Filhos(Filho(no, "impostosFederais"), "imposto")) {
        TImpostoCollectionItem &imposto = s.Imposto.New();
        imposto.Codigo = Inteiro(dados, "codigoImposto");
        imposto.Descricao = Texto(dados, "descricaoImposto");
        imposto.Aliquota = Decimal(dados, "aliquota");
        imposto.Valor = Decimal(dados, "valorImposto");
    }
}
