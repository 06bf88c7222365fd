#include "nfse/providers/Prescon/Prescon.h"

#include "dfe/DFeJson.h"
#include "dfe/DFeTexto.h"

bool TNFSeR_Prescon::LerXml()
{
    if (TextoEhJson(Arquivo)) {
        LerRps();
        return true;
    }
    return LerDocumento([](const std::string &, TXmlNode) { return txmlNFSe; }, {},
                        [this](TXmlNode raiz) { return LerXmlNfse(raiz); });
}

void TNFSeR_Prescon::LerRps()
{
    tpXML = NFSe->tpXML = txmlRPS;
    const TJsonValor notas = TJsonValor::Ler(Arquivo);
    const TJsonValor &json = notas.EhLista() ? notas[0] : notas;
    TNFSe &n = *NFSe;
    n.Prestador.IdentificacaoPrestador.InscricaoMunicipal = json["im"].Texto();
    n.Numero = json["NumeroNota"].Texto();
    n.DataEmissao = json["DataEmissao"].DataHora();
    n.OutrasInformacoes = json["observacao"].Texto();
    const std::string regime = json["tipoEnquadramento"].Texto();
    n.OptanteSimplesNacional = regime == "N" ? snSim : snNao;
    n.OptanteMEISimei = regime == "E" ? snSim : snNao;
    n.FrmRec = json["tipoIss"].Texto() == "M" ? frmFixoMensal : TFrmRec{};

    const auto lerEndereco = [&](const std::string &de, TEndereco &endereco) {
        endereco.Endereco = json["logradouro" + de].Texto();
        endereco.Numero = json["numero" + de].Texto();
        endereco.Complemento = json["complemento" + de].Texto();
        endereco.Bairro = json["bairro" + de].Texto();
        endereco.xMunicipio = json["cidade" + de].Texto();
        endereco.UF = json["uf" + de].Texto();
        endereco.xPais = json["PAIS" + de].Texto();
        endereco.CEP = json["CEP" + de].Texto();
    };
    TDadosTomador &tomador = n.Tomador;
    const std::string tipo = json["tipoDocTomador"].Texto();
    tomador.RazaoSocial = json["NomeTomador"].Texto();
    tomador.IdentificacaoTomador.CpfCnpj = json["documentoTomador"].Texto();
    tomador.IdentificacaoTomador.InscricaoEstadual = json["InscricaoEstadualTomador"].Texto();
    tomador.IdentificacaoTomador.Tipo = tipo == "F" ? tpPF : tipo == "E" ? tpPJforaPais : tpPJforaMunicipio;
    lerEndereco("Tomador", tomador.Endereco);
    tomador.Contato.Email = json["emailTomador"].Texto();
    lerEndereco("Servico", n.ConstrucaoCivil.Endereco);

    TDadosServico &servico = n.Servico;
    TValores &v = servico.Valores;
    servico.Discriminacao = json["descricao"].Texto();
    servico.ItemListaServico = NormatizarItemListaServico(json["atividade"].Texto());
    v.IssRetido = json["issRetido"].Texto() == "1" ? stRetencao : stNormal;
    if (json["devidoNoLocal"].Texto() == "1")
        servico.ResponsavelRetencao = rtTomador;
    v.ValorInss = json["INSS"].Decimal();
    v.ValorIr = json["IRPJ"].Decimal();
    v.ValorCsll = json["CSLL"].Decimal();
    v.ValorCofins = json["COFINS"].Decimal();
    v.ValorPis = json["PISPASEP"].Decimal();
    v.ValorServicos = json["valor"].Decimal();
    v.Aliquota = json["aliquota"].Decimal();
    v.DescontoCondicionado = json["descontoCondicional"].Decimal();
    v.DescontoIncondicionado = json["descontoIncondicional"].Decimal();
    v.ValorDeducoes = json["valorDeducao"].Decimal();
    v.BaseCalculo = json["baseCalculo"].Decimal();
    v.ValorIss = json["valorIss"].Decimal();
    v.ValorLiquidoNfse = json["valorTotalNota"].Decimal();
    if (const double materiais = json["deducaoMaterial"].Decimal(); materiais > 0) {
        n.DeducaoMateriais = snSim;
        LerMateriais(materiais);
    }
    DefinirIssNaoDevido();
}

TXmlNode TNFSeR_Prescon::Cabecalho(TXmlNode raiz) { return Filho(raiz, {"NfeCabecario", "NfeCabecalho"}); }

bool TNFSeR_Prescon::LerXmlNfse(TXmlNode raiz)
{
    const TXmlNode cabecalho = Cabecalho(raiz);
    if (!cabecalho)
        return true;
    NFSe->Numero = Texto(cabecalho, "numeroNota");
    NFSe->DataEmissao = NFSe->Competencia = TextoParaData(Texto(cabecalho, "dataEmissao"), "dd/mm/yyyy");
    NFSe->CodigoVerificacao = Texto(cabecalho, "codigoAutenticacao");
    if (Texto(cabecalho, "notacancelada") == "1")
        NFSe->SituacaoNfse = snCancelado;

    if (const TXmlNode no = Filho(raiz, "DadosPrestador")) {
        LerDadosPrestador(no);
        LerLocalServico(no);
    }
    if (const TXmlNode no = Filho(raiz, "DadosTomador"))
        LerDadosTomador(no);
    if (const TXmlNode no = Filho(raiz, "DetalhesServico"))
        LerDetalhesServico(no);
    if (const TXmlNode no = Filho(raiz, "Totais"))
        LerTotais(no);
    LerCampoLink();
    return true;
}

void TNFSeR_Prescon::LerEndereco(TXmlNode no, std::string_view rua, std::string_view cidade, TEndereco &endereco) const
{
    endereco.Endereco = Texto(no, rua);
    endereco.Numero = Texto(no, "numero");
    endereco.Complemento = Texto(no, "complemento");
    endereco.Bairro = Texto(no, "bairro");
    endereco.xMunicipio = Texto(no, cidade);
    endereco.UF = Texto(no, "uf");
    endereco.CEP = Texto(no, "cep");
}

void TNFSeR_Prescon::LerDadosPrestador(TXmlNode no)
{
    TDadosPrestador &p = NFSe->Prestador;
    p.RazaoSocial = p.NomeFantasia = Texto(no, "razaoSocial");
    p.IdentificacaoPrestador.CpfCnpj = Texto(no, "documento");
    p.IdentificacaoPrestador.InscricaoMunicipal = Texto(no, "im");
    LerEndereco(no, "endereco", "municipio", p.Endereco);
    p.Contato.Telefone = Texto(no, "tel");
}

void TNFSeR_Prescon::LerDadosTomador(TXmlNode no)
{
    TDadosTomador &t = NFSe->Tomador;
    t.RazaoSocial = t.NomeFantasia = Texto(no, "razaoSocial");
    t.IdentificacaoTomador.CpfCnpj = Texto(no, "documento");
    t.IdentificacaoTomador.InscricaoEstadual = Texto(no, "ie");
    LerEndereco(no, "logradouro", "cidade", t.Endereco);
    t.Contato.Email = Texto(no, "email");
}

void TNFSeR_Prescon::LerLocalServico(TXmlNode no)
{
    LerEndereco(no, "logradouro", "cidade", NFSe->ConstrucaoCivil.Endereco);
    NFSe->ConstrucaoCivil.Endereco.xPais = Texto(no, "pais");
}

void TNFSeR_Prescon::LerDetalhesServico(TXmlNode no)
{
    TDadosServico &servico = NFSe->Servico;
    servico.ItemListaServico = Texto(no, "codigo");
    servico.xItemListaServico = ItemListaServicoDescricao(servico.ItemListaServico);
    servico.Discriminacao = RestaurarQuebras(Texto(no, "descricao"));
    TValores &v = servico.Valores;
    v.ValorServicos = Decimal(no, "valorServico");
    v.Aliquota = TextoParaDecimal(Trocar(Texto(no, "aliquota"), "%", ""));
    v.ValorInss = Decimal(no, "inss");
    v.ValorIr = Decimal(no, "ir");
    v.ValorCsll = Decimal(no, "csll");
    v.ValorCofins = Decimal(no, "cofins");
    v.ValorPis = Decimal(no, "pispasep");
    v.RetencoesFederais = Arredondar(v.ValorInss + v.ValorIr + v.ValorCsll + v.ValorCofins + v.ValorPis);
    v.IssRetido = Texto(no, "issretido") == "0" ? stNormal : stRetencao;
    NFSe->OutrasInformacoes = RestaurarQuebras(Texto(no, "obs"));
}

void TNFSeR_Prescon::LerTotais(TXmlNode no)
{
    TValores &v = NFSe->Servico.Valores;
    v.DescontoCondicionado = Decimal(no, "descontoCondicional");
    v.DescontoIncondicionado = Decimal(no, "descontoIncondicional");
    v.ValorDeducoes = Decimal(no, "valorDeducao");
    v.BaseCalculo = Decimal(no, "BaseCalculo");
    v.ValorIss = Decimal(no, "valorIss");
    v.ValorLiquidoNfse = Decimal(no, "valorLiquidoNota");
    if (const double materiais = Decimal(no, "deducaoMaterial"); materiais > 0)
        LerMateriais(materiais);
}

void TNFSeR_Prescon::LerMateriais(double valor)
{
    NFSe->Servico.Deducao.Clear(); // the invoice that was sent has it already
    TDeducaoCollectionItem &deducao = NFSe->Servico.Deducao.New();
    deducao.TipoDeducao = tdMateriais;
    deducao.ValorDeduzir = valor;
}
