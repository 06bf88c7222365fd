#include "nfse/providers/ISSLencois/ISSLencois.h"
#include "dfe/DFeTexto.h"

bool TNFSeR_ISSLencois::LerXml()
{
    return LerDocumento([](const std::string &, TXmlNode raiz) { return Filho(raiz, "PASNF") ? txmlRPS : txmlNFSe; },
                        [this](TXmlNode raiz) { return LerXmlRps(raiz); },
                        [this](TXmlNode raiz) { return LerXmlNfse(raiz); });
}

// What both shapes hold under the same names.
void TNFSeR_ISSLencois::LerValores(TXmlNode no)
{
    TValores &v = NFSe->Servico.Valores;
    v.ValorServicos = Decimal(no, "ValorTotal");
    v.ValorDeducoes = Decimal(no, "ValorDeducao");
    v.Aliquota = ObterConteudo(Filho(no, "Aliquota"), tcDe6);
    v.ValorIr = Decimal(no, "RetencaoIRRF");
    v.ValorInss = Decimal(no, "RetencaoINSS");
    v.ValorPis = Decimal(no, "RetencaoPIS");
    v.ValorCofins = Decimal(no, "RetencaoCOFINS");
    v.ValorCsll = Decimal(no, "RetencaoCSLL");
}

void TNFSeR_ISSLencois::LerRua(TXmlNode no, TEndereco &endereco)
{
    endereco.Endereco = Texto(no, "Logradouro");
    endereco.Numero = Texto(no, "Numero");
    endereco.Complemento = Texto(no, "Complemento");
    endereco.Bairro = Texto(no, "Bairro");
}

// ---------------------------------------------------------------- RPS

bool TNFSeR_ISSLencois::LerXmlRps(TXmlNode ANode)
{
    TDadosServico &s = NFSe->Servico;
    NFSe->Prestador.IdentificacaoPrestador.InscricaoMunicipal = Texto(ANode, "InscricaoMunicipal");
    LerPASNF(Filho(ANode, "PASNF"));
    LerTomador(Filho(ANode, "Tomador"));
    s.CodigoMunicipio = Texto(ANode, "CidadeExecucao");
    s.Descricao = Texto(ANode, "Descricao");
    s.Discriminacao = RestaurarQuebras(s.Descricao);
    LerValores(ANode);
    LerRetencoes(ANode);
    LerRecolhimentoFora(Filho(ANode, "RecolhimentoFora"));
    return true;
}

void TNFSeR_ISSLencois::LerPASNF(TXmlNode no)
{
    NFSe->Numero = Texto(no, "Numero");
    NFSe->DataEmissao = ObterConteudo(Filho(no, "Data"), tcDat);
}

void TNFSeR_ISSLencois::LerTomador(TXmlNode no)
{
    if (!no)
        return;
    TDadosTomador &t = NFSe->Tomador;
    t.IdentificacaoTomador.CpfCnpj = Texto(no, "CPF_CNPJ");
    t.RazaoSocial = Texto(no, "Nome");
    LerEnderecoTomador(Filho(no, "Endereco"));
    t.Contato.Email = Texto(no, "Email");
}

void TNFSeR_ISSLencois::LerEnderecoTomador(TXmlNode no)
{
    if (!no)
        return;
    TEndereco &endereco = NFSe->Tomador.Endereco;
    LerRua(no, endereco);
    endereco.CodigoMunicipio = Texto(no, "Municipio");
    CompletarMunicipio(endereco);
}

void TNFSeR_ISSLencois::LerRecolhimentoFora(TXmlNode no)
{
    if (!no)
        return;
    TDadosServico &s = NFSe->Servico;
    // Where the service is rendered or, when that is the issuer's city, where the taker is.
    const bool aqui = s.CodigoMunicipio.empty() || s.CodigoMunicipio == FpAOwner->ConfigGeral.CodIBGE;
    s.MunicipioIncidencia =
        static_cast<int>(TextoParaInteiro(aqui ? NFSe->Tomador.Endereco.CodigoMunicipio : s.CodigoMunicipio));
    s.ResponsavelRetencao = Texto(no, "Obrigacao") == "1" ? rtTomador : rtPrestador;
    NFSe->Servico.Valores.Aliquota = ObterConteudo(Filho(no, "Aliquota"), tcDe6);
}

// ---------------------------------------------------------------- issued invoice

bool TNFSeR_ISSLencois::LerXmlNfse(TXmlNode ANode)
{
    const bool cancelada = Texto(ANode, "Situacao") == "0";
    NFSe->SituacaoNfse = cancelada ? snCancelado : snNormal;
    NFSe->StatusRps = cancelada ? srCancelado : srNormal;
    NFSe->Numero = Texto(ANode, "Numero");
    NFSe->DataEmissao = NFSe->Competencia = ObterConteudo(Filho(ANode, "EmissaoData"), tcDat).DataHora();
    NFSe->CodigoVerificacao = Texto(ANode, "CodigoValidacao");
    NFSe->NfseSubstituida.clear();
    NFSe->RegimeEspecialTributacao = retNenhum;
    NFSe->RpsSubstituido = {"", "", trRPS};
    LerPrestador(Filho(ANode, "Prestador"));
    LerPAS(Filho(ANode, "PAS"));
    NFSe->Servico.Discriminacao = RestaurarQuebras(Texto(ANode, "Descricao"));
    LerTomadorDaNfse(Filho(ANode, "Tomador"));

    TValores &v = NFSe->Servico.Valores;
    v.BaseCalculo = Decimal(ANode, "BaseDeCalculo");
    v.ValorIss = Decimal(ANode, "ValorISS");
    LerValores(ANode);
    TotalizarValores(v); // before PIS and COFINS that are not withheld
    LerRetencoes(ANode);
    v.ValorLiquidoNfse = TotalMenosRetencoes(v);

    const TXmlNode cancelamento = Filho(ANode, "Cancelamento");
    TConfirmacaoCancelamento &c = NFSe->NfseCancelamento;
    c.DataHora = ObterConteudo(Filho(cancelamento, "DataCancelamento"), tcDat);
    c.Sucesso = !c.DataHora.Vazia();
    c.Pedido.CodigoCancelamento = Texto(cancelamento, "MotivoCodigo");

    LerInformacoes(Filho(ANode, "Informacoes"));
    NFSe->NomeArq = NFSe->Numero + "-nfse.xml";
    LerCampoLink();
    return true;
}

void TNFSeR_ISSLencois::LerEndereco(TXmlNode no, TEndereco &endereco)
{
    LerRua(no, endereco);
    endereco.CodigoMunicipio = Texto(no, "CidadeIBGE");
    endereco.xMunicipio = Texto(no, "Cidade");
    endereco.UF = Texto(no, "Estado");
    endereco.CEP = Texto(no, "Cep");
}

void TNFSeR_ISSLencois::LerPrestador(TXmlNode no)
{
    if (!no)
        return;
    TDadosPrestador &p = NFSe->Prestador;
    p.IdentificacaoPrestador.CpfCnpj = Texto(no, "Inscricao");
    p.IdentificacaoPrestador.InscricaoMunicipal = Texto(no, "InscricaoMunicipal");
    p.RazaoSocial = Texto(no, "RazaoSocial");
    p.NomeFantasia = Texto(no, "NomeFantasia");
    NFSe->OptanteSimplesNacional = Texto(no, "SuperSimples") == "0" ? snNao : snSim;
    if (const TXmlNode endereco = Filho(no, "Endereco")) {
        LerEndereco(endereco, p.Endereco);
        p.Endereco.CodigoPais = CodigoDoBrasil;
        p.Endereco.xPais = "BRASIL";
        NFSe->OrgaoGerador = {p.Endereco.CodigoMunicipio, p.Endereco.UF};
    }

    TDadosServico &s = NFSe->Servico;
    s.MunicipioIncidencia = static_cast<int>(TextoParaInteiro(p.Endereco.CodigoMunicipio));
    if (const TXmlNode atividade = Filho(no, "Atividade")) {
        s.ItemListaServico = Texto(atividade, "Codigo");
        s.xItemListaServico = Texto(atividade, "Descricao");
        s.CodigoMunicipio = Texto(atividade, "CidadeExecucao");
    }
}

void TNFSeR_ISSLencois::LerPAS(TXmlNode no)
{
    if (!no)
        return;
    NFSe->IdentificacaoRps = {Texto(no, "Numero"), "", trRPS};
    NFSe->DataEmissaoRps = ObterConteudo(Filho(no, "DataGeracao"), tcDat);
    NFSe->dhRecebimento = ObterConteudo(Filho(no, "DataProcessamento"), tcDatHor);
}

void TNFSeR_ISSLencois::LerTomadorDaNfse(TXmlNode no)
{
    if (!no)
        return;
    TDadosTomador &t = NFSe->Tomador;
    t.IdentificacaoTomador.CpfCnpj = Texto(no, "Inscricao");
    t.IdentificacaoTomador.InscricaoMunicipal = Texto(no, "InscricaoMunicipal");
    t.RazaoSocial = Texto(no, "Nome");
    t.Contato.Email = Texto(no, "Email");
    t.Contato.Telefone.clear();
    t.Endereco.TipoLogradouro.clear();

    const TXmlNode endereco = Filho(no, "Endereco");
    if (!endereco)
        return;
    LerEndereco(endereco, t.Endereco);
    const std::string &cidade = t.Endereco.CodigoMunicipio;
    if (Texto(endereco, "TipoPessoa") != "1")
        t.IdentificacaoTomador.Tipo = tpPF;
    else if (cidade.empty() || cidade == NFSe->Prestador.Endereco.CodigoMunicipio)
        t.IdentificacaoTomador.Tipo = tpPJdoMunicipio;
    else
        t.IdentificacaoTomador.Tipo = tpPJforaMunicipio;
}

// The amounts read so far are the withheld ones. PIS and COFINS that are not withheld stand in other elements.
void TNFSeR_ISSLencois::LerRetencoes(TXmlNode no)
{
    TValores &v = NFSe->Servico.Valores;
    const auto retido = [](double valor) { return valor > 0 ? snSim : snNao; };
    v.RetidoIr = retido(v.ValorIr);
    v.RetidoInss = retido(v.ValorInss);
    v.RetidoPis = retido(v.ValorPis);
    v.RetidoCofins = retido(v.ValorCofins);
    v.RetidoCsll = retido(v.ValorCsll);
    if (v.RetidoPis == snNao)
        v.ValorPis = Decimal(no, "ValorPIS");
    if (v.RetidoCofins == snNao)
        v.ValorCofins = Decimal(no, "ValorCOFINS");
}

void TNFSeR_ISSLencois::LerInformacoes(TXmlNode no)
{
    std::string linhas;
    for (const TXmlNode informacao : Filhos(no, "Informacao"))
        linhas += "\r\n" + Aparar(informacao.Content());
    if (!linhas.empty())
        NFSe->InformacoesComplementares = RestaurarQuebras(Aparar(linhas));
}
