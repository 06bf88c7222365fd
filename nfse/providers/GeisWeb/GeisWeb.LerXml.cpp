#include "nfse/providers/GeisWeb/GeisWeb.h"
#include "dfe/DFeTexto.h"

bool TNFSeR_GeisWeb::LerXml()
{
    // The query of a batch names its issued invoices "Rps".
    const auto tipo = [](const std::string &, TXmlNode raiz) {
        return raiz.LocalName() == "Nfse" || Filho(raiz, "IdentificacaoNfse") ? txmlNFSe : txmlRPS;
    };
    return LerDocumento(
        tipo, [this](TXmlNode raiz) { return LerXmlRps(raiz); }, [this](TXmlNode raiz) { return LerXmlNfse(raiz); });
}

bool TNFSeR_GeisWeb::LerXmlNfse(TXmlNode no)
{
    if (const TXmlNode identificacao = Filho(no, "IdentificacaoNfse")) {
        NFSe->Numero = geisweb::NumeroDaNota(no);
        NFSe->CodigoVerificacao = Texto(identificacao, "CodigoVerificacao");
        NFSe->IdentificacaoRps.Numero = Texto(identificacao, "NumeroRps");
    }
    NFSe->dhRecebimento = ObterConteudo(Filho(no, "DataLancamento"), tcDatVcto);
    NFSe->Competencia = ObterConteudo(Filho(no, "Competencia"), tcDatVcto);
    LerCodigo(NFSe->RegimeEspecialTributacao, Texto(no, "Regime"), &INFSeXProvider::StrToRegimeEspecialTributacao);
    NFSe->Link = RepararLink(Texto(no, "LinkConsulta"));
    return LerXmlRps(no);
}

bool TNFSeR_GeisWeb::LerXmlRps(TXmlNode no)
{
    if (const TXmlNode rps = Filho(no, "IdentificacaoRps"))
        NFSe->IdentificacaoRps.Numero = Texto(rps, "NumeroRps");
    NFSe->DataEmissao = ObterConteudo(Filho(no, "DataEmissao"), tcDatVcto);
    // Before the service: its net value is less the INSS.
    if (const TXmlNode impostos = Filho(no, "OutrosImpostos")) {
        for (const auto &[nome, campo] : geisweb::OutrosImpostos)
            NFSe->Servico.Valores.*campo = Decimal(impostos, nome);
        TotalizarValores(NFSe->Servico.Valores);
    }
    LerServico(Filho(no, "Servico"));
    LerPrestadorServico(Filho(no, "PrestadorServico"));
    LerTomadorServico(Filho(no, "TomadorServico"));
    if (const TXmlNode orgao = Filho(no, "OrgaoGerador"))
        NFSe->OrgaoGerador = {Texto(orgao, "CodigoMunicipio"), Texto(orgao, "Uf")};
    NFSe->Servico.CodigoNCM = Texto(no, "NCM");
    NFSe->Servico.CodigoNBS = Texto(no, "NBS");
    NFSe->Servico.CodigoServicoNacional = Texto(no, "CodigoNacional");
    LerXMLValores(Filho(Filho(no, "IBSCBS"), "valores"), NFSe->IBSCBS.valores);
    return true;
}

void TNFSeR_GeisWeb::LerServico(TXmlNode no)
{
    if (!no)
        return;
    TDadosServico &servico = NFSe->Servico;
    LerValores(Filho(no, "Valores"));
    servico.CodigoTributacaoMunicipio = servico.ItemListaServico = Texto(no, "CodigoServico");
    servico.xCodigoTributacaoMunicipio = servico.xItemListaServico =
        ItemListaServicoDescricao(servico.ItemListaServico);
    servico.Discriminacao = RestaurarQuebras(Texto(no, "Discriminacao"));
    const std::string municipio = Texto(no, "MunicipioPrestacaoServico");
    (SoNumeros(municipio).empty() ? servico.MunicipioPrestacaoServico : servico.CodigoMunicipio) = municipio;
    LerCodigo(servico.TipoLancamento, Texto(no, "TipoLancamento"), StrToTipoLancamento);
    NFSe->SituacaoNfse = servico.TipoLancamento == tlCancelado ? snCancelado : snNormal;
}

void TNFSeR_GeisWeb::LerValores(TXmlNode no)
{
    if (!no)
        return;
    TValores &v = NFSe->Servico.Valores;
    v.ValorServicos = Decimal(no, "ValorServicos");
    v.BaseCalculo = Decimal(no, "BaseCalculo");
    v.Aliquota = Decimal(no, "Aliquota");
    v.ValorIss = Decimal(no, "IssDevido");
    v.ValorIssRetido = Decimal(no, "IssRetido");
    v.ValorLiquidoNfse = Arredondar(v.ValorServicos - v.ValorInss - v.ValorIssRetido);
    TotalizarValores(v);
}

void TNFSeR_GeisWeb::LerPrestadorServico(TXmlNode no)
{
    if (!no)
        return;
    TDadosPrestador &prestador = NFSe->Prestador;
    if (const TXmlNode identificacao = Filho(no, "IdentificacaoPrestador")) {
        prestador.IdentificacaoPrestador.CpfCnpj = Texto(identificacao, "CnpjCpf");
        prestador.IdentificacaoPrestador.InscricaoMunicipal = Texto(identificacao, "InscricaoMunicipal");
    }
    prestador.RazaoSocial = Texto(no, "RazaoSocial");
    LerEndereco(Filho(no, "Endereco"), prestador.Endereco);
    if (const TXmlNode contato = Filho(no, "Contato")) {
        prestador.Contato.Telefone = Texto(contato, "Telefone");
        prestador.Contato.Email = Texto(contato, "Email");
    }
}

void TNFSeR_GeisWeb::LerTomadorServico(TXmlNode no)
{
    if (!no)
        return;
    TDadosTomador &tomador = NFSe->Tomador;
    if (const TXmlNode identificacao = Filho(no, "IdentificacaoTomador")) {
        tomador.IdentificacaoTomador.CpfCnpj = Texto(identificacao, "CnpjCpf");
        tomador.IdentificacaoTomador.Nif = Texto(identificacao, "NIF");
        LerCodigo(tomador.IdentificacaoTomador.cNaoNIF, Texto(identificacao, "NaoNIF"), StrToNaoNIF);
    }
    tomador.RazaoSocial = Texto(no, "RazaoSocial");
    const TXmlNode endereco = Filho(no, "Endereco");
    LerEndereco(endereco, tomador.Endereco);
    tomador.Contato.Telefone = Texto(endereco, "Telefone");
    tomador.Contato.Email = Texto(endereco, "Email");
    // The taker's city comes as its code, alone or behind the name.
    if (const std::string codigo = SoNumeros(Texto(endereco, "Cidade")); !codigo.empty()) {
        tomador.Endereco.CodigoMunicipio = codigo;
        tomador.Endereco.xMunicipio.clear();
        CompletarMunicipio(tomador.Endereco);
    }
}

void TNFSeR_GeisWeb::LerEndereco(TXmlNode no, TEndereco &endereco)
{
    if (!no)
        return;
    endereco.Endereco = Texto(no, "Rua");
    endereco.Numero = Texto(no, "Numero");
    endereco.Bairro = Texto(no, "Bairro");
    endereco.xMunicipio = Texto(no, "Cidade");
    endereco.UF = Texto(no, "Estado");
    endereco.CEP = Texto(no, "Cep");
    endereco.xPais = Texto(no, "Pais");
}

void TNFSeR_GeisWeb::LerXMLgIBSCBS(TXmlNode no, TgIBSCBS &gIBSCBS)
{
    if (!no)
        return;
    TNFSeRClass::LerXMLgIBSCBS(no, gIBSCBS);
    // The CST is not sent: it is what the classification begins with.
    LerCodigo(gIBSCBS.CST, gIBSCBS.cClassTrib.substr(0, 3), TextoParaCSTIBSCBS);
    TtotCIBS &totais = NFSe->infNFSe.IBSCBS.totCIBS;
    totais.gIBS.vIBSTot = Decimal(no, "Ibs");
    totais.gCBS.vCBS = Decimal(no, "Cbs");
}
