#include "nfse/providers/ISSBarueri/ISSBarueri.h"
#include "dfe/DFeBase.h"
#include "dfe/DFeTexto.h"
#include "nfse/layouts/proprios/TributosRetidos.h"

namespace {

TDataHora DataDoFilho(TXmlNode no, std::string_view nome) { return LerConteudoTipado(Filho(no, nome), tcDatHor); }

// From yyyymmdd and hhnnss.
TDataHora DataEHora(std::string_view data, std::string_view hora = {})
{
    const auto parte = [](std::string_view texto, std::size_t posicao, std::size_t n) {
        return static_cast<int>(TextoParaInteiro(Trecho(texto, posicao, n)));
    };
    return TDataHora::De(parte(data, 1, 4), parte(data, 5, 2), parte(data, 7, 2))
        .SomarSegundos(parte(hora, 1, 2) * 3600 + parte(hora, 3, 2) * 60 + parte(hora, 5, 2));
}

double Centesimos(std::string_view texto) { return static_cast<double>(TextoParaInteiro(texto)) / 100; }

// Of a remittance's record. A number that is not filled is all zeros.
std::string SemZeros(std::string_view linha, std::size_t posicao, std::size_t n)
{
    const std::string texto = Trecho(linha, posicao, n);
    return texto.substr(std::min(texto.size(), texto.find_first_not_of('0')));
}
std::string Codigo(std::string_view linha, std::size_t posicao, std::size_t n)
{
    return SemZeros(linha, posicao, n).empty() ? "" : Trecho(linha, posicao, n);
}

int Pais(std::string_view linha, std::size_t posicao) // by its ISO number
{
    return CodigoISOToCodigoPais(static_cast<int>(TextoParaInteiro(Trecho(linha, posicao, 3))));
}

void LerEnderecoDoRps(std::string_view linha, std::size_t posicao, TEndereco &endereco)
{
    endereco.Endereco = Trecho(linha, posicao, 75);
    endereco.Numero = Trecho(linha, posicao + 75, 9);
    endereco.Complemento = Trecho(linha, posicao + 84, 30);
    endereco.Bairro = Trecho(linha, posicao + 114, 40);
    endereco.xMunicipio = Trecho(linha, posicao + 154, 40);
    endereco.UF = Trecho(linha, posicao + 194, 2);
    endereco.CEP = Trecho(linha, posicao + 196, 8);
}

} // namespace

std::vector<std::string> barueri::Linhas(std::string_view arquivo)
{
    std::vector<std::string> linhas = Dividir(Trocar(arquivo, "\r\n", "\n"), '\n');
    std::erase(linhas, "");
    return linhas;
}

bool barueri::EhRegistroDeRps(std::string_view linha) { return linha.starts_with("2RPS"); }

std::vector<std::string> barueri::NotasDoArquivo(std::string_view arquivo)
{
    std::vector<std::string> notas;
    std::string cabecalho;
    bool emitida = false;
    for (const std::string &linha : Linhas(arquivo)) {
        if (linha[0] == '1')
            cabecalho = linha + "\r\n";
        if (linha[0] == '2') {
            emitida = !EhRegistroDeRps(linha) && TextoParaInteiro(Trecho(linha, 7, 6)) > 0;
            if (emitida)
                notas.push_back(cabecalho);
        }
        if (emitida && linha[0] >= '2' && linha[0] <= '4')
            notas.back() += linha + "\r\n";
    }
    return notas;
}

TXmlNode barueri::NoDaNota(TXmlNode raiz)
{
    if (const TXmlNode lista = Filho(raiz, "ListaNfeServPrestado"))
        return Filho(Filho(Filho(lista, "CompNfeServPrestado"), "NfeServPrestado"), "InfNfeServPrestado");
    return Filho(Filho(raiz, "Nfe"), "InfNFe");
}

std::string barueri::LinkDaNota(const std::string &pagina, const TNFSe &nota)
{
    if (pagina.empty())
        return {};
    return pagina + "?codigoautenticidade=" + CodificarUrl(nota.CodigoVerificacao) +
           "&numdoc=" + CodificarUrl(nota.Tomador.IdentificacaoTomador.CpfCnpj);
}

bool TNFSeR_ISSBarueri::LerXml()
{
    const std::string_view texto = SemEspacosAoRedor(Arquivo);
    if (texto.empty())
        throw EDFeException(Arquivo.empty() ? "Arquivo XML não carregado." : "Arquivo XML vazio.");
    // The rest of the invoice that was sent stays: the answers have only a part of it.
    NFSe->Servico.ItemServico.Clear();
    NFSe->CondicaoPagamento.Parcelas.Clear();

    if (texto.starts_with('<'))
        LerDocumento([](const std::string &, TXmlNode) { return txmlNFSe; }, {},
                     [this](TXmlNode raiz) { return LerXmlNfse(barueri::NoDaNota(raiz)); });
    else
        LerRegistros();
    if (tpXML == txmlRPS)
        return true;
    const TConfigWebServices &servicos = FpAOwner->ConfigWebServices;
    NFSe->Link =
        barueri::LinkDaNota((Ambiente == taProducao ? servicos.Producao : servicos.Homologacao).LinkURL, *NFSe);
    return true;
}

// ---------------------------------------------------------------- the processed file

void TNFSeR_ISSBarueri::LerRegistros()
{
    const std::vector<std::string> notas = barueri::NotasDoArquivo(Arquivo), linhas = barueri::Linhas(Arquivo);
    if (std::ranges::any_of(linhas, barueri::EhRegistroDeRps))
        return LerRegistrosDoRps(linhas);
    if (notas.empty())
        throw EDFeException("O arquivo não contém uma NFS-e emitida.");
    tpXML = NFSe->tpXML = txmlNFSe;
    for (const std::string &linha : barueri::Linhas(notas.front()))
        if (linha[0] == '1')
            NFSe->Prestador.IdentificacaoPrestador.InscricaoMunicipal = Trecho(linha, 2, 7);
        else if (linha[0] == '2')
            LerRegistroTipo2(linha);
        else if (linha[0] == '3')
            LerRegistroTipo3(linha);
        else
            LerRegistroTipo4(linha);

    if (NFSe->Servico.ItemServico.Count() > 0) {
        double soma = 0;
        for (const TItemServicoCollectionItem &item : NFSe->Servico.ItemServico)
            soma += item.ValorTotal;
        NFSe->Servico.Valores.ValorServicos = Arredondar(soma);
    }
    LerItensDaDiscriminacao(NFSe->Servico.Discriminacao);
}

// The invoice.
void TNFSeR_ISSBarueri::LerRegistroTipo2(std::string_view linha)
{
    TDadosTomador &tomador = NFSe->Tomador;
    NFSe->Numero = Trecho(linha, 7, 6);
    NFSe->DataEmissao = DataEHora(Trecho(linha, 13, 8), Trecho(linha, 21, 6));
    NFSe->CodigoVerificacao = Trecho(linha, 27, 24);
    NFSe->IdentificacaoRps.Serie = Trecho(linha, 51, 4);
    NFSe->IdentificacaoRps.Numero = Trecho(linha, 55, 10);
    LerCodigo(NFSe->TipoTributacaoRPS, Trecho(linha, 65, 1), &INFSeXProvider::StrToTipoTributacaoRPS);
    NFSe->Servico.Valores.IssRetido = Trecho(linha, 66, 1) == "S" ? stRetencao : stNormal;
    NFSe->SituacaoNfse = Trecho(linha, 67, 1) == "C" ? snCancelado : snNormal;
    NFSe->NfseCancelamento.DataHora = DataEHora(Trecho(linha, 68, 8));
    NFSe->NfseCancelamento.Sucesso = !NFSe->NfseCancelamento.DataHora.Vazia();
    tomador.IdentificacaoTomador.CpfCnpj = Trecho(linha, 94, 14);
    tomador.RazaoSocial = Trecho(linha, 108, 100);
    tomador.Endereco.Endereco = Trecho(linha, 208, 100);
    tomador.Endereco.Numero = Trecho(linha, 308, 9);
    tomador.Endereco.Complemento = Trecho(linha, 317, 20);
    tomador.Endereco.Bairro = Trecho(linha, 337, 40);
    tomador.Endereco.xMunicipio = Trecho(linha, 377, 40);
    tomador.Endereco.UF = Trecho(linha, 417, 2);
    tomador.Endereco.CEP = Trecho(linha, 419, 8);
    tomador.Endereco.xPais = Trecho(linha, 427, 50);
    tomador.Contato.Email = Trecho(linha, 477, 152);
    NFSe->Servico.Discriminacao = RestaurarQuebras(Trecho(linha, 629, 1000));
}

// An item.
void TNFSeR_ISSBarueri::LerRegistroTipo3(std::string_view linha)
{
    TDadosServico &servico = NFSe->Servico;
    TItemServicoCollectionItem &item = servico.ItemServico.New();
    item.Quantidade = TextoParaDecimal(Trecho(linha, 2, 6), 1);
    servico.Descricao = Trecho(linha, 8, 60);
    item.Descricao = RestaurarQuebras(servico.Descricao);
    item.CodServ = servico.CodigoTributacaoMunicipio = Trecho(linha, 68, 9);
    item.ValorUnitario = Centesimos(Trecho(linha, 77, 15));
    item.Aliquota = servico.Valores.Aliquota = Centesimos(Trecho(linha, 92, 4));
    item.ValorTotal = Arredondar(item.Quantidade * item.ValorUnitario);
}

// A tax withheld, or a value outside the tax base.
void TNFSeR_ISSBarueri::LerRegistroTipo4(std::string_view linha)
{
    using V = TValores;
    using I = TItemServicoCollectionItem;
    constexpr std::tuple<std::string_view, double V::*, TnfseSimNao V::*, double I::*> destinos[] = {
        {"01", &V::ValorIr, &V::RetidoIr, &I::ValorIRRF},
        {"02", &V::ValorPis, &V::RetidoPis, &I::ValorPIS},
        {"03", &V::ValorCofins, &V::RetidoCofins, &I::ValorCOFINS},
        {"04", &V::ValorCsll, &V::RetidoCsll, &I::ValorCSLL},
        {"05", &V::ValorCpp, &V::RetidoCpp, nullptr},
        {"VN", &V::ValorDespesasNaoTributaveis, nullptr, nullptr},
    };
    TDadosServico &servico = NFSe->Servico;
    for (const auto &[codigo, daNota, retido, doItem] : destinos)
        if (codigo == Trecho(linha, 2, 2)) {
            servico.Valores.*daNota = Centesimos(Trecho(linha, 4, 15));
            if (retido)
                servico.Valores.*retido = snSim;
            if (doItem && servico.ItemServico.Count() > 0)
                servico.ItemServico.Items[0].*doItem = servico.Valores.*daNota;
        }
}

// ---------------------------------------------------------------- the remittance

void TNFSeR_ISSBarueri::LerRegistrosDoRps(const std::vector<std::string> &linhas)
{
    tpXML = NFSe->tpXML = txmlRPS;
    for (const std::string &linha : linhas)
        if (linha[0] == '1')
            NFSe->Prestador.IdentificacaoPrestador.InscricaoMunicipal = Trecho(linha, 2, 7);
        else if (linha[0] == '2')
            LerRps(linha);
        else if (linha[0] == '3')
            LerRegistroTipo4(linha); // of the same form
        else if (linha[0] == '4')
            LerReformaDoRps(linha);
        else if (linha[0] == '5')
            LerDestinatarioDoRps(linha);
}

void TNFSeR_ISSBarueri::LerRps(std::string_view linha)
{
    TDadosServico &servico = NFSe->Servico;
    TDadosTomador &tomador = NFSe->Tomador;
    NFSe->IdentificacaoRps = {SemZeros(linha, 16, 10), Trecho(linha, 7, 4), trRPS};
    NFSe->DataEmissaoRps = DataEHora(Trecho(linha, 26, 8));
    if (Trecho(linha, 40, 1) == "C") {
        NFSe->StatusRps = srCancelado;
        NFSe->CodigoCancelamento = Trecho(linha, 41, 2);
        NFSe->Numero = SemZeros(linha, 43, 7);
        NFSe->DataEmissao = DataEHora(Trecho(linha, 55, 8));
        NFSe->MotivoCancelamento = Trecho(linha, 63, 180);
    }
    servico.CodigoTributacaoMunicipio = Trecho(linha, 243, 9);
    LerLocalDoRps(linha);
    servico.Valores.ValorServicos = Centesimos(Trecho(linha, 464, 15));
    servico.Discriminacao = Trocar(Trecho(linha, 971, 1000), "|", "\r\n");

    tomador.IdentificacaoTomador.CpfCnpj = Trecho(linha, 505, 14);
    tomador.RazaoSocial = Trecho(linha, 519, 60);
    LerEnderecoDoRps(linha, 579, tomador.Endereco);
    tomador.Endereco.CodigoPais = Pais(linha, 500);
    tomador.Contato.Email = Trecho(linha, 783, 152);
}

void TNFSeR_ISSBarueri::LerLocalDoRps(std::string_view linha)
{
    TDadosServico &servico = NFSe->Servico;
    LerEnderecoDoRps(linha, 254, servico.Endereco);
    servico.PrestadoEmViasPublicas = Trecho(linha, 253, 1) == "1";
    const std::string local = Trecho(linha, 252, 1);
    if (local == "3")
        servico.UFPrestacao = "EX";
    else
        servico.CodigoMunicipio = local == "1" ? FpAOwner->ConfigGeral.CodIBGE : CidadeNaoDita;
}

void TNFSeR_ISSBarueri::LerReformaDoRps(std::string_view linha)
{
    TDadosServico &servico = NFSe->Servico;
    TEndereco &tomador = NFSe->Tomador.Endereco;
    TIBSCBSDPS &IBSCBS = NFSe->IBSCBS;
    TgIBSCBS &gIBSCBS = IBSCBS.valores.trib.gIBSCBS;
    LerCodigo(NFSe->OptanteSN, Trecho(linha, 2, 1), StrToOptanteSN);
    LerCodigo(NFSe->RegimeApuracaoSN, Trecho(linha, 3, 1), StrToRegimeApuracaoSN);
    servico.CodigoPais = Pais(linha, 4);
    servico.CodigoMunicipio = Trecho(linha, 7, 7);
    tomador.CodigoMunicipio = Trecho(linha, 14, 7);
    NFSe->Tomador.IdentificacaoTomador.Nif = Trecho(linha, 21, 40);
    servico.CodigoNBS = Codigo(linha, 61, 9);
    if (const std::string cep = Trecho(linha, 70, 11); !cep.empty())
        tomador.CEP = cep;
    if (const std::string cidade = Trecho(linha, 81, 60); !cidade.empty())
        tomador.xMunicipio = cidade;
    LerCodigo(servico.comExt.vincPrest, Trecho(linha, 141, 1), StrTovincPrest);
    if (const std::string cep = Trecho(linha, 172, 11); !cep.empty())
        servico.Endereco.CEP = cep;
    if (const std::string cidade = Trecho(linha, 183, 60); !cidade.empty())
        servico.Endereco.xMunicipio = cidade;
    servico.Evento.xNome = Trecho(linha, 243, 255);
    servico.Evento.dtIni = DataEHora(Trecho(linha, 498, 8));
    servico.Evento.dtFim = DataEHora(Trecho(linha, 506, 8));
    IBSCBS.cIndOp = Codigo(linha, 515, 6);
    gIBSCBS.cClassTrib = Codigo(linha, 521, 6);
    LerCodigo<TCSTIBSCBS>(gIBSCBS.CST, Trecho(linha, 527, 3), TextoParaCSTIBSCBS);
    LerCodigo<TindFinal>(IBSCBS.indFinal, Trecho(linha, 530, 1), StrToindFinal);
    LerCodigo<TindDest>(IBSCBS.indDest, Trecho(linha, 531, 1), StrToindDest);
}

void TNFSeR_ISSBarueri::LerDestinatarioDoRps(std::string_view linha)
{
    TIBSCBSDPS &IBSCBS = NFSe->IBSCBS;
    TDadosdaPessoa &dest = IBSCBS.dest;
    Tender &ender = dest.ender;
    LerCodigo<TcCredPres>(IBSCBS.valores.trib.gIBSCBS.cCredPres, Trecho(linha, 2, 2), TextoParaCredPres);
    LerCodigo<TtpEnteGov>(IBSCBS.tpEnteGov, Trecho(linha, 4, 1), TextoParaEnteGov);
    LerCodigo<TtpOperGovNFSe>(IBSCBS.tpOper, Trecho(linha, 5, 1), StrTotpOperGovNFSe);
    dest.CNPJCPF = Codigo(linha, 219, 14);
    dest.xNome = Trecho(linha, 233, 60);
    ender.xLgr = Trecho(linha, 293, 75);
    ender.nro = Trecho(linha, 368, 9);
    ender.xCpl = Trecho(linha, 377, 30);
    ender.xBairro = Trecho(linha, 407, 40);
    ender.endNac.cMun = static_cast<int>(TextoParaInteiro(Trecho(linha, 487, 7)));
    ender.UF = Trecho(linha, 494, 2);
    ender.endExt.cPais = Pais(linha, 496);
    ender.endNac.CEP = Codigo(linha, 499, 8);
    dest.email = Trecho(linha, 507, 80);
    dest.NIF = Trecho(linha, 587, 40);
    ender.endExt.xEstProvReg = Trecho(linha, 627, 11);
    ender.endExt.cEndPost = Trecho(linha, 638, 60);
}

// ---------------------------------------------------------------- XML

bool TNFSeR_ISSBarueri::LerXmlNfse(TXmlNode no)
{
    NFSe->SituacaoNfse = snNormal;
    NFSe->Numero = Texto(no, "NumeroNfe");
    NFSe->SeriePrestacao = Texto(no, "SerieNfe");
    NFSe->CodigoVerificacao = Texto(no, "CodigoVerificacao");
    NFSe->DataEmissao = DataDoFilho(no, "DataEmissao");
    LerPrestadorServico(Filho(no, "PrestadorServico"));
    if (const TXmlNode declaracao = Filho(no, "DeclaracaoServicoPrestado"))
        LerDeclaracaoServicoPrestado(Filho(declaracao, "InfDeclaracaoServicoPrestado"));
    else
        LerDeclaracaoServicoPrestado(Filho(Filho(no, "DeclaracaoPrestacaoServico"), "InfDeclaracaoPrestacaoServico"));
    LerValoresNfe(Filho(no, "ValoresNfe"));
    TotalizarValores(NFSe->Servico.Valores);
    LerCancelamentoNFe(Filho(no, "CancelamentoNFe"));
    return true;
}

void TNFSeR_ISSBarueri::LerPrestadorServico(TXmlNode no)
{
    if (!no)
        return;
    TDadosPrestador &prestador = NFSe->Prestador;
    const TXmlNode identificacao = Filho(no, "IdentificacaoPrestador");
    prestador.RazaoSocial = Texto(no, "RazaoSocial");
    prestador.IdentificacaoPrestador.InscricaoMunicipal = Texto(identificacao, "InscricaoMunicipal");
    if (const TXmlNode documento = Filho(identificacao, "CpfCnpj"))
        prestador.IdentificacaoPrestador.CpfCnpj = Texto(documento, "Cnpj");
    LerEndereco(Filho(no, "Endereco"), prestador.Endereco);
}

void TNFSeR_ISSBarueri::LerDeclaracaoServicoPrestado(TXmlNode no)
{
    if (!no)
        return;
    NFSe->Competencia = DataDoFilho(no, "Competencia");
    LerRps(Filho(no, "Rps"));
    LerServicoPrestado(Filho(no, {"ServicoPrestado", "Servico"}));
    LerTomadorServico(Filho(no, "TomadorServico"));
    LerCodigo(NFSe->RegimeEspecialTributacao, Texto(no, "RegimeEspecialTributacao"),
              &INFSeXProvider::StrToRegimeEspecialTributacao);
}

void TNFSeR_ISSBarueri::LerRps(TXmlNode no)
{
    if (!no)
        return;
    const TXmlNode identificacao = Filho(no, "IdentificacaoRps");
    NFSe->IdentificacaoRps = {Texto(identificacao, "Numero"), Texto(identificacao, "Serie"), trRPS};
    NFSe->DataEmissaoRps = DataDoFilho(no, "DataEmissao");
}

void TNFSeR_ISSBarueri::LerServicoPrestado(TXmlNode no)
{
    if (!no)
        return;
    TDadosServico &servico = NFSe->Servico;
    servico.CodigoTributacaoMunicipio = Texto(no, "CodigoServico");
    servico.Descricao = RestaurarQuebras(Texto(no, "DescricaoServico"));
    servico.Discriminacao = RestaurarQuebras(Texto(no, "Discriminacao"));
    NFSe->InformacoesComplementares = Texto(no, "ObservacaoLocalTributado");
    LerCodigo(servico.Valores.IssRetido, std::to_string(Inteiro(no, "IssRetido")),
              &INFSeXProvider::StrToSituacaoTributaria);
    LerValoresServicoPrestado(FilhoOuProprio(no, "ValoresServicoPrestado"));
    LerFatura(Filho(no, "Fatura"));
}

void TNFSeR_ISSBarueri::LerValoresServicoPrestado(TXmlNode no)
{
    TValores &valores = NFSe->Servico.Valores;
    valores.ValorIss = Decimal(no, "ValorIss");
    valores.Aliquota = Decimal(no, "Aliquota");
    valores.ValorServicos = Decimal(no, "ValorServicos");
    valores.ValorPis = Decimal(no, "ValorPis");
    valores.ValorCofins = Decimal(no, "ValorCofins");
    valores.ValorIr = Decimal(no, "ValorIr");
    valores.ValorCsll = Decimal(no, "ValorCsll");
    valores.ValorTotalTributos = Decimal(no, "ValTotTributos");
}

void TNFSeR_ISSBarueri::LerFatura(TXmlNode no)
{
    if (!no)
        return;
    NFSe->FormaPagamento = Inteiro(no, "FormaPagamentoFatura");
    TParcelasCollectionItem &parcela = NFSe->CondicaoPagamento.Parcelas.New();
    parcela.Parcela = Texto(no, "NumeroFatura");
    parcela.Valor = Decimal(no, "ValorFatura");
}

void TNFSeR_ISSBarueri::LerTomadorServico(TXmlNode no)
{
    if (!no)
        return;
    TDadosTomador &tomador = NFSe->Tomador;
    const TXmlNode identificacao = Filho(no, "IdentificacaoTomador");
    tomador.RazaoSocial = Texto(no, "RazaoSocial");
    tomador.IdentificacaoTomador.InscricaoMunicipal = Texto(identificacao, "InscricaoMunicipal");
    if (const TXmlNode documento = Filho(identificacao, "CpfCnpj"))
        tomador.IdentificacaoTomador.CpfCnpj = TextoDoFilho(documento, {"Cnpj", "Cpf"});
    tomador.Contato.Email = Texto(Filho(no, "Contato"), "Email");
    if (const TXmlNode endereco = Filho(no, "Endereco")) {
        LerEndereco(endereco, tomador.Endereco);
        tomador.Endereco.Complemento = Texto(endereco, "ComplementoEndereco");
    }
}

void TNFSeR_ISSBarueri::LerEndereco(TXmlNode no, TEndereco &endereco) const
{
    if (!no)
        return;
    endereco.Endereco = Texto(no, "Endereco");
    endereco.Numero = Texto(no, "NumeroEndereco");
    endereco.Bairro = Texto(no, "Bairro");
    endereco.CEP = Texto(no, "Cep");
    endereco.UF = Texto(no, "Uf");
    endereco.xMunicipio = Texto(no, "Cidade");
}

// What the city has reckoned replaces what was declared.
void TNFSeR_ISSBarueri::LerValoresNfe(TXmlNode no)
{
    if (!no)
        return;
    TValores &valores = NFSe->Servico.Valores;
    valores.BaseCalculo = Decimal(no, "BaseCalculo");
    valores.Aliquota = Decimal(no, "Aliquota");
    valores.ValorIss = Decimal(no, "ValorIss");
    valores.ValorLiquidoNfse = Decimal(no, "ValorLiquidoNfe");
}

void TNFSeR_ISSBarueri::LerCancelamentoNFe(TXmlNode no)
{
    NFSe->NfseCancelamento.DataHora = DataDoFilho(no, "DataCancelamento");
    NFSe->NfseCancelamento.Sucesso = !NFSe->NfseCancelamento.DataHora.Vazia();
    if (!NFSe->NfseCancelamento.Sucesso)
        return;
    NFSe->MotivoCancelamento = Texto(no, "MotivoCancelamento");
    NFSe->SituacaoNfse = snCancelado;
}
