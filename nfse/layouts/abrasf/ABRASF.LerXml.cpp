#include "nfse/layouts/abrasf/ABRASF.LerXml.h"

#include "dfe/DFeIni.h"
#include "dfe/DFeTexto.h"

TXmlNode AcharCompNfse(TXmlNode no)
{
    if (Filho(no, "Nfse"))
        return no;
    for (const char *nome : {"tcCompNfse", "item"})
        if (const TXmlNode filho = Filho(no, nome); Filho(filho, "Nfse"))
            return filho;
    return no;
}

TXmlNode AcharDestino(TXmlNode no, std::initializer_list<std::string_view> nomes)
{
    const TXmlNode dentro = Filho(AcharCompNfse(no), nomes);
    return dentro ? dentro : Filho(no, nomes);
}

TXmlNode AcharConfirmacao(TXmlNode grupo)
{
    for (const char *nome : {"Cancelamento", "Confirmacao", "ConfirmacaoCancelamento"})
        if (const TXmlNode filho = Filho(grupo, nome))
            grupo = filho;
    return grupo;
}

namespace {

bool Negado(TXmlNode no)
{
    const std::string sucesso = Minusculas(LerConteudoTipado(Filho(no, "Sucesso"), tcStr).Texto());
    return sucesso == "false" || sucesso == "0" || sucesso == "n" || sucesso == "nao" || sucesso == "não";
}

bool CancelamentoNegado(TXmlNode confirmacao)
{
    return Negado(confirmacao) || Negado(Filho(confirmacao, "InfConfirmacaoCancelamento"));
}

TDataHora DataConfirmada(TXmlNode no, TTipoCampo formato)
{
    for (const char *nome : {"DataHora", "DataHoraCancelamento", "Datahora"})
        if (const TDataHora data = LerConteudoTipado(Filho(no, nome), formato); !data.Vazia())
            return data;
    return {};
}

} // namespace

TDataHora DataDoCancelamentoABRASF(TXmlNode grupo, TTipoCampo formato)
{
    const TXmlNode confirmacao = AcharConfirmacao(grupo);
    if (CancelamentoNegado(confirmacao))
        return {};
    const TDataHora data = DataConfirmada(Filho(confirmacao, "InfConfirmacaoCancelamento"), formato);
    return data.Vazia() ? DataConfirmada(confirmacao, formato) : data;
}

std::string IdDoElemento(TXmlNode no)
{
    if (!no)
        return {};
    const TXMLAttributeList atributos = no.AttributeList();
    for (std::size_t i = 0; i < atributos.Count(); ++i)
        if (IgualSemCaixa(atributos[i].Name(), "id"))
            return ConteudoAtributo(atributos[i]);
    return {};
}

// ---------------------------------------------------------------- frame

bool TNFSeR_ABRASF::LerXml()
{
    const auto esvaziar = [this] {
        NFSe->Clear();
        NFSe->tpXML = tpXML;
    };
    return LerDocumento([this](const std::string &texto, TXmlNode) { return IdentificarTipoXml(texto); },
                        [&](TXmlNode raiz) {
                            esvaziar();
                            return LerXmlRps(raiz);
                        },
                        [&](TXmlNode raiz) {
                            esvaziar();
                            return LerXmlNfse(raiz);
                        });
}

bool TNFSeR_ABRASF::LerXmlNfse(TXmlNode raiz)
{
    const TXmlNode nfse = Filho(AcharCompNfse(raiz), "Nfse");
    LerInfNfse(nfse ? nfse : raiz);
    LerNfseCancelamento(raiz);
    LerNfseSubstituicao(raiz);
    LerCampoLink();
    return true;
}

// ---------------------------------------------------------------- groups

void TNFSeR_ABRASF::LerNfseCancelamento(TXmlNode no)
{
    const TXmlNode grupo = AcharDestino(no, {"NfseCancelamento", "CancelamentoNfse"});
    if (!grupo)
        return;
    const TXmlNode confirmacao = AcharConfirmacao(grupo);
    TConfirmacaoCancelamento &c = NFSe->NfseCancelamento;
    c.ID = IdDoElemento(confirmacao);
    TXmlNode pedido = Filho(confirmacao, "Pedido");
    if (!pedido)
        pedido = Filho(confirmacao, "PedidoCancelamento");
    const TXmlNode inf = Filho(pedido, "InfPedidoCancelamento");
    const TXmlNode id = Filho(inf, "IdentificacaoNfse");
    c.Pedido.IdentificacaoNfse.Numero = Texto(id, "Numero");
    c.Pedido.IdentificacaoNfse.Cnpj = LerCpfCnpj(id);
    c.Pedido.IdentificacaoNfse.InscricaoMunicipal = Texto(id, "InscricaoMunicipal");
    c.Pedido.IdentificacaoNfse.CodigoMunicipio = Texto(id, "CodigoMunicipio");
    c.Pedido.CodigoCancelamento = Texto(inf, "CodigoCancelamento");

    c.DataHora = CancelamentoNegado(confirmacao) ? TDataHora() : LerDataDaConfirmacao(confirmacao);
    c.Sucesso = !c.DataHora.Vazia();
    if (c.Sucesso)
        NFSe->SituacaoNfse = snCancelado;
}

TDataHora TNFSeR_ABRASF::LerDataConfirmada(TXmlNode no) const
{
    return DataConfirmada(no, FpAOwner->FpFormatoDataHora);
}

void TNFSeR_ABRASF::LerNfseSubstituicao(TXmlNode no)
{
    NFSe->NfseSubstituidora =
        Texto(Filho(AcharDestino(no, {"NfseSubstituicao"}), "SubstituicaoNfse"), "NfseSubstituidora");
    if (!NFSe->NfseSubstituidora.empty())
        NFSe->SituacaoNfse = snSubstituido;
}

void TNFSeR_ABRASF::LerOrgaoGerador(TXmlNode no)
{
    const TXmlNode orgao = Filho(no, "OrgaoGerador");
    NFSe->OrgaoGerador.CodigoMunicipio = Texto(orgao, "CodigoMunicipio");
    NFSe->OrgaoGerador.Uf = Texto(orgao, "Uf");
}

void TNFSeR_ABRASF::LerConstrucaoCivil(TXmlNode no)
{
    if (const TXmlNode obra = Filho(no, {"ConstrucaoCivil", "ContrucaoCivil"})) {
        NFSe->ConstrucaoCivil.CodigoObra = Texto(obra, "CodigoObra");
        NFSe->ConstrucaoCivil.Art = Texto(obra, "Art");
    }
}

void TNFSeR_ABRASF::LerContato(TXmlNode no, TContato &contato)
{
    if (const TXmlNode grupo = Filho(no, "Contato")) {
        contato.Telefone = Texto(grupo, "Telefone");
        contato.Email = Texto(grupo, "Email");
    }
}

void TNFSeR_ABRASF::LerIdentificacaoRps(TXmlNode identificacao, TIdentificacaoRps &rps)
{
    if (!identificacao)
        return;
    rps.Numero = Texto(identificacao, "Numero");
    rps.Serie = Texto(identificacao, "Serie");
    LerCodigo(rps.Tipo, Texto(identificacao, "Tipo"), &INFSeXProvider::StrToTipoRPS);
}

std::string TNFSeR_ABRASF::LerCpfCnpj(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, "CpfCnpj");
    for (const TXmlNode onde : {no, grupo})
        for (const char *nome : {"Cnpj", "Cpf"})
            if (const std::string numero = Texto(onde, nome); !numero.empty())
                return numero;
    return {};
}

// ---------------------------------------------------------------- pieces

void TNFSeR_ABRASF::DerivarValores()
{
    TValores &v = NFSe->Servico.Valores;
    TotalizarValores(v);
    v.RetencoesFederais = Arredondar(v.RetencoesFederais + v.ValorCpp);
    v.ValorTotalNotaFiscal = Arredondar(v.ValorTotalNotaFiscal + v.ValorTaxaTurismo);
    NFSe->TipoRecolhimento = FpAOwner->SituacaoTributariaDescricao(v.IssRetido);
}

void TNFSeR_ABRASF::LimitarValorLiquido()
{
    TValores &v = NFSe->Servico.Valores;
    const double liquido = Arredondar(v.ValorServicos - v.RetencoesFederais - v.OutrasRetencoes - v.ValorIssRetido -
                                      v.DescontoIncondicionado - v.DescontoCondicionado);
    if (v.ValorLiquidoNfse == 0 || v.ValorLiquidoNfse > liquido)
        v.ValorLiquidoNfse = liquido;
}

void TNFSeR_ABRASF::CompletarEndereco(TEndereco &endereco) const
{
    const std::string uf = endereco.UF;
    CompletarMunicipio(endereco);
    if (!Emitida())
        endereco.UF = uf;
}

TDataHora TNFSeR_ABRASF::Data(TXmlNode no, std::string_view nome) const
{
    return ObterConteudo(Filho(no, nome), FpAOwner->FpFormatoDataEmissao);
}

std::string TNFSeR_ABRASF::Nome(TXmlNode no, std::string_view nome) const
{
    return Trocar(Texto(no, nome), "&amp;", "&");
}

std::string TNFSeR_ABRASF::CidadeEUF(std::string_view codigoIBGE) const
{
    std::string uf;
    const std::string cidade = ObterNomeMunicipioUF(codigoIBGE, uf);
    return cidade.empty() ? cidade : cidade + "/" + uf;
}

// ---------------------------------------------------------------- INI form

std::string TNFSeR_ABRASF::MarcarQuebras(std::string_view texto) const
{
    const std::string &marca = FpAOwner->ConfigGeral.QuebradeLinha;
    return Trocar(Trocar(Trocar(texto, "\r\n", "\n"), "\r", "\n"), "\n", marca);
}

void TNFSeR_ABRASF::LerINISecaoIdentificacaoNFSe(const TIni &ini)
{
    const std::string id = NFSe->infNFSe.ID, link = NFSe->Link;
    if (ini.LerTexto("IdentificacaoNFSe", "TipoXML") == "NFSe") { // older files
        TIni copia(ini.Texto());
        copia.GravarTexto("IdentificacaoNFSe", "TipoXML", "NFSE");
        TNFSeRClass::LerINISecaoIdentificacaoNFSe(copia);
    } else {
        TNFSeRClass::LerINISecaoIdentificacaoNFSe(ini);
    }
    if (NFSe->infNFSe.ID.empty())
        NFSe->infNFSe.ID = id;
    if (NFSe->Link.empty())
        NFSe->Link = link;
}

void TNFSeR_ABRASF::LerINISecaoIdentificacaoRps(const TIni &ini)
{
    const TDataHora pagamento = NFSe->DataPagamento;
    NFSe->NaturezaOperacao = noNenhum;
    if (ini.SecaoExiste("IdentificacaoRps")) {
        TNFSeRClass::LerINISecaoIdentificacaoRps(ini);
    } else {
        // Without the section the RPS has no identification, whatever the invoice held before.
        TIni vazia;
        vazia.GravarTexto("IdentificacaoRps", "Numero", "");
        TNFSeRClass::LerINISecaoIdentificacaoRps(vazia);
        NFSe->IdentificacaoRps = {};
        NFSe->StatusRps = {};
    }
    if (NFSe->DataPagamento.Vazia())
        NFSe->DataPagamento = pagamento;
}

void TNFSeR_ABRASF::LerINISecaoServico(const TIni &ini)
{
    TNFSeRClass::LerINISecaoServico(ini);
    NFSe->Servico.Discriminacao = MarcarQuebras(NFSe->Servico.Discriminacao);
}

void TNFSeR_ABRASF::LerINISecaoItens(const TIni &ini)
{
    TNFSeRClass::LerINISecaoItens(ini);
    for (TItemServicoCollectionItem &item : NFSe->Servico.ItemServico)
        item.Descricao = MarcarQuebras(item.Descricao);
}
