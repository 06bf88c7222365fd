#include "nfse/layouts/abrasf/ABRASF.LerXml.h"

#include "dfe/DFeIni.h"
#include "dfe/DFeTexto.h"
#include "nfse/model/NFSeXCompletar.h"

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
    const TXmlNode pedido = Filho(confirmacao, {"Pedido", "PedidoCancelamento"});
    const TXmlNode inf = Filho(pedido, "InfPedidoCancelamento");
    const TXmlNode id = Filho(inf, "IdentificacaoNfse");
    c.Pedido.IdentificacaoNfse.Numero = Texto(id, "Numero");
    c.Pedido.IdentificacaoNfse.Cnpj = LerCpfCnpj(id);
    c.Pedido.IdentificacaoNfse.InscricaoMunicipal = Texto(id, "InscricaoMunicipal");
    c.Pedido.IdentificacaoNfse.CodigoMunicipio = Texto(id, "CodigoMunicipio");
    c.Pedido.CodigoCancelamento = Texto(inf, "CodigoCancelamento");

    c.DataHora = DataDoCancelamentoABRASF(grupo, FpAOwner->FpFormatoDataHora);
    c.Sucesso = !c.DataHora.Vazia();
    if (c.Sucesso)
        NFSe->SituacaoNfse = snCancelado;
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

void TNFSeR_ABRASF::LerAtividadeEvento(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, {"Evento", "AtvEvento"});
    if (!grupo)
        return;
    TEvento &evento = NFSe->Servico.Evento;
    evento.xNome = TextoDoFilho(grupo, {"DescricaoEvento", "Nome"});
    evento.idAtvEvt = TextoDoFilho(grupo, {"IdentificacaoEvento", "IdAtvEv"});
    evento.dtIni = ObterConteudo(Filho(grupo, "DataInicio"), tcDat);
    evento.dtFim = ObterConteudo(Filho(grupo, "DataFim"), tcDat);
}

void TNFSeR_ABRASF::LerEnderecoSemPais(TXmlNode grupo, TEndereco &e)
{
    e.Endereco = TextoDoFilho(grupo, {"Endereco", "EnderecoDescricao", "Logradouro"});
    e.TipoLogradouro = Texto(grupo, "TipoLogradouro");
    e.Numero = Texto(grupo, "Numero");
    e.Complemento = Texto(grupo, "Complemento");
    e.Bairro = Texto(grupo, "Bairro");
    e.CodigoMunicipio = TextoDoFilho(grupo, {"CodigoMunicipio", "Cidade"});
    e.xMunicipio = Texto(grupo, "Municipio");
    e.UF = TextoDoFilho(grupo, {"Uf", "Estado"});
    e.CEP = Texto(grupo, "Cep");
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

// ---------------------------------------------------------------- taxes

void TNFSeR_ABRASF::LerCodigosDoServico(TXmlNode servico)
{
    TDadosServico &s = NFSe->Servico;
    s.CodigoNBS = TextoDoFilho(servico, {"cNBS", "CodigoNBS", "NumeroNbs", "CodigoNbs"});
    s.CodigoTributacaoNacional = Texto(servico, "CodigoTributacaoNacional");
    s.CodigoInterContr = Texto(servico, "cIntContrib");
    s.CodigoMunicipioLocalPrestacao =
        ObterConteudo(Filho(servico, {"MunicipioPrestacao", "CodigoMunicipioLocalPrestacao"}), tcInt);
    const TXmlNode reforma = Filho(servico, "IBSCBS");
    LerCodigosIBSCBS(servico, reforma);
    if (Filho(reforma, "valores"))
        LerIBSCBS(reforma);
}

// The code of the operation and the class of IBS and CBS. An issued invoice has each in one field; an RPS in that from
// which its system writes the element.
void TNFSeR_ABRASF::LerCodigosIBSCBS(TXmlNode servico, TXmlNode grupo)
{
    const auto ler = [](std::string &campo, TXmlNode no, std::initializer_list<std::string_view> nomes) {
        if (const std::string codigo = TextoDoFilho(no, nomes); !codigo.empty())
            campo = codigo;
    };
    TDadosServico &s = NFSe->Servico;
    TgIBSCBS &tributo = NFSe->IBSCBS.valores.trib.gIBSCBS;
    std::string &operacao = NFSe->IBSCBS.cIndOp;
    ler(operacao, servico, {"cIndOp", "IndicadorOperacao", "IndOp"});
    ler(tributo.cClassTrib, servico, {"cClassTrib", "CclassTrib"});
    ler(Emitida() ? operacao : s.INDOP, servico, {"CIndOp", "CodigoINDOP"});
    // A class that stands alone may be named as the regular one.
    ler(Emitida() ? tributo.cClassTrib : s.cClassTrib, servico, {"CClassTrib", "CodigoClassTrib", "CClassTribReg"});
    if (Filho(servico, "CClassTrib"))
        ler(tributo.gTribRegular.cClassTribReg, servico, {"CClassTribReg"});

    ler(operacao, grupo, {"IndicadorOperacao", "Operacao"});
    LerCodigo<TIndicador>(NFSe->IBSCBS.ConsumoPessoal, Texto(grupo, "OperacaoUsoConsumoPessoal"), TextoParaIndicador);
    const TXmlNode valores = FilhoOuProprio(grupo, "ValoresTributos");
    ler(tributo.cClassTrib, valores, {"ClassificacaoTributaria"});
    for (const std::string &cst : {Texto(servico, "CST"), Texto(valores, "SituacaoTributaria")})
        if (!cst.empty())
            LerCodigo<TCSTIBSCBS>(tributo.CST, cst, TextoParaCSTIBSCBS);
}

void TNFSeR_ABRASF::LerIBSCBS(TXmlNode grupo)
{
    if (!grupo)
        return;
    const TXmlNode valores = Filho(grupo, "valores");
    const TXmlNode apurado = FilhoOuProprio(grupo, "resumo");
    const bool temApurado =
        Filho(apurado, {"cLocalidadeIncid", "totCIBS"}) || Filho(valores, {"cLocalidadeIncid", "vBC", "uf"});
    if (!temApurado || Filho(valores, "trib"))
        LerXMLIBSCBSDPS(grupo, NFSe->IBSCBS);
    if (!temApurado)
        return;
    TIBSCBSNfse &nfse = NFSe->infNFSe.IBSCBS;
    LerXMLIBSCBSNFSe(apurado, nfse);
    // Some systems have these two one level further down.
    if (nfse.cLocalidadeIncid == 0) {
        nfse.cLocalidadeIncid = Inteiro(valores, "cLocalidadeIncid");
        ObterNomeMunicipioUF(nfse.cLocalidadeIncid, nfse.UFLocalidadeIncid);
    }
    if (nfse.pRedutor == 0)
        nfse.pRedutor = Decimal(valores, "pRedutor");
}

void TNFSeR_ABRASF::LerPisCofins(TXmlNode no)
{
    TValores &v = NFSe->Servico.Valores;
    TtribFed &t = v.tribFed;
    // Each has two fields: from which of them an RPS is written differs too.
    if (const std::string cst =
            TextoDoFilho(no, {"CSTPisCofins", "CstPisCofins", "CodSitTribPisCofins", "SituacaoTributariaPISCOFINS",
                              "CodigoSituacaoTributariaPisCofins", "PisCofinsCst", "CST"});
        cst.size() == 2) { // that of IBS and CBS has three figures
        LerCodigo(v.CSTPis, cst, StrToCSTPis);
        LerCodigo(t.CST, cst, StrToCST);
    }
    if (const std::string retencao = TextoDoFilho(no, {"TpRetPisCofins", "tpRetPisCofins", "TipoRetPisCofins",
                                                       "TipoRetencaoPisCofins", "RetencaoPisCofinsCsll"});
        !retencao.empty()) {
        LerCodigo(v.tpRetPisCofins, retencao, StrTotpRetPisCofins);
        LerCodigo(t.tpRetPisCofins, retencao, StrTotpRetPisCofins);
    }
    const auto valor = [&](double &campo, double &doGrupo, std::initializer_list<std::string_view> nomes) {
        const double lido = ObterConteudo(Filho(no, nomes), tcDe2);
        if (lido != 0 && t.CST != cstVazio) // else the group is made of the other fields
            doGrupo = lido;
        if (campo == 0)
            campo = lido;
    };
    valor(v.BaseCalculoPisCofins, t.vBCPisCofins,
          {"ValorBaseCalculoPisCofins", "BaseCalculoPisCofins", "BcPisCofins", "VlBcPisCofins"});
    valor(v.AliquotaPis, t.pAliqPis,
          {"AliquotaPis", "AliquotaPisProprio", "PercentualAliquotaPis", "AliqPis", "PAliqPis"});
    valor(v.AliquotaCofins, t.pAliqCofins,
          {"AliquotaCofins", "AliquotaCofinsProprio", "PercentualAliquotaCofins", "AliqCofins", "PAliqCofins"});
}

void TNFSeR_ABRASF::LerRegime(TXmlNode no)
{
    using P = INFSeXProvider;
    TNFSe &n = *NFSe;
    LerCodigo<TnfseNaturezaOperacao>(n.NaturezaOperacao, Texto(no, "NaturezaOperacao"), StrToNaturezaOperacao);
    LerCodigo(n.RegimeEspecialTributacao, Texto(no, "RegimeEspecialTributacao"), &P::StrToRegimeEspecialTributacao);
    LerCodigo(n.OptanteSimplesNacional, Texto(no, "OptanteSimplesNacional"), &P::StrToSimNao);
    LerCodigo(n.IncentivadorCultural, TextoDoFilho(no, {"IncentivadorCultural", "IncentivoFiscal"}), &P::StrToSimNao);
}

// ---------------------------------------------------------------- pieces

void TNFSeR_ABRASF::DerivarValores()
{
    TValores &v = NFSe->Servico.Valores;
    TotalizarValores(v);
    // The three contributions may stand there without being withheld: where the invoice has a code for it, that
    // decides.
    const TContribuicoesRetidas retidas = ContribuicoesRetidas(v.tpRetPisCofins, true);
    v.RetencoesFederais = Arredondar(v.RetencoesFederais + v.ValorCpp - (retidas.Pis ? 0 : v.ValorPis) -
                                     (retidas.Cofins ? 0 : v.ValorCofins) - (retidas.Csll ? 0 : v.ValorCsll));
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
