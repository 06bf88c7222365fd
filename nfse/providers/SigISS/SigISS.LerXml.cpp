#include "nfse/providers/SigISS/SigISS.h"

#include <algorithm>

namespace {

TXmlNode DadosNota(TXmlNode raiz) { return FilhoOuProprio(raiz, "DadosNota"); }

TtpXML Tipo(TXmlNode raiz)
{
    if (Filho(DadosNota(raiz), "nota"))
        return txmlNFSe;
    return raiz.LocalName() == "EspelhoNfse" ? txmlEspelho : txmlRPS;
}

// The day of "May 10 2023 12:00AM" or "10-May-2023", or of a date in figures.
TDataHora DataDoRps(const std::string &texto)
{
    constexpr std::string_view Meses[] = {"jan", "feb", "mar", "apr", "may", "jun",
                                          "jul", "aug", "sep", "oct", "nov", "dec"};
    int ano = 0, mes = 0, dia = 0;
    for (const std::string &parte : Dividir(Trocar(Minusculas(CortarCaracteres(texto, 11)), "-", " "), ' ')) {
        const int numero = static_cast<int>(TextoParaInteiro(parte));
        if (const auto nome = std::ranges::find(Meses, parte); nome != std::end(Meses))
            mes = static_cast<int>(nome - Meses) + 1;
        else if (dia == 0 && numero <= 31)
            dia = numero;
        else if (ano == 0 && numero > 0)
            ano = numero < 100 ? 2000 + numero : numero;
    }
    if (mes == 0)
        return TextoParaData(texto).SomenteData();
    return TDataHora::De(ano == 0 ? 1980 : ano, mes, std::max(dia, 1));
}

} // namespace

bool TNFSeR_SigISS::LerXml()
{
    return LerDocumento([](const std::string &, TXmlNode raiz) { return Tipo(raiz); },
                        [this](TXmlNode raiz) { return LerXmlRps(raiz); },
                        [this](TXmlNode raiz) { return LerXmlNfse(raiz); },
                        [this](TXmlNode raiz) { return LerXmlEspelho(raiz); });
}

// ---------------------------------------------------------------- RPS

bool TNFSeR_SigISS::LerXmlRps(TXmlNode raiz)
{
    if (const TXmlNode no = Filho(raiz, "DadosPrestador"))
        LerDadosPrestador(no);
    if (const TXmlNode no = Filho(raiz, "DescricaoRps"))
        LerDescricaoRps(no);
    return true;
}

void TNFSeR_SigISS::LerDadosPrestador(TXmlNode no)
{
    NFSe->Prestador.crc = Texto(no, "crc");
    NFSe->Prestador.crc_estado = Texto(no, "crc_estado");
    NFSe->Prestador.IdentificacaoPrestador.CpfCnpj = Texto(no, "cnpj");
    NFSe->Servico.Valores.AliquotaSN = Decimal(no, "aliquota_simples");
}

void TNFSeR_SigISS::LerDescricaoRps(TXmlNode no)
{
    LerDadosPrestador(no);
    NFSe->Prestador.IdentificacaoPrestador.InscricaoMunicipal = Texto(no, "ccm");
    NFSe->id_sis_legado = Inteiro(no, "id_sis_legado");
    LerCodigo(NFSe->SituacaoTrib, Texto(no, "situacao"), &INFSeXProvider::StrToSituacaoTrib);
    NFSe->infNFSe.xNBS = Texto(no, "xnbs");

    TDadosServico &servico = NFSe->Servico;
    servico.Discriminacao = RestaurarQuebras(Texto(no, "descricaoNF"));
    servico.CodigoNBS = Texto(no, "dps_serv_cnbs");
    servico.ItemListaServico = NormatizarItemListaServico(Texto(no, "servico"));
    servico.MunicipioIncidencia = static_cast<int>(
        TextoParaInteiro(TextoDoFilho(no, {"cod_municipio_incidencia", "codigo_cidade_local_servico"})));
    servico.xMunicipioIncidencia = Texto(no, "outro_municipio");
    servico.CodigoMunicipio = TextoDoFilho(no, {"cod_municipio_prestacao_servico", "cod_outro_municipio"});
    servico.CodigoPais = Inteiro(no, "cod_pais_prestacao_servico");
    NFSe->ConstrucaoCivil.CodigoObra = Texto(no, "codigo_obra");
    NFSe->ConstrucaoCivil.Art = Texto(no, "obra_art");
    LerValores(no);
    LerComercioExterior(no);

    TDadosTomador &tomador = NFSe->Tomador;
    LerCodigo(tomador.IdentificacaoTomador.Tipo, Texto(no, "tomador_tipo"), &INFSeXProvider::StrToTipoPessoa);
    for (const sigiss::TCampo &campo : sigiss::CamposDoTomador(tomador))
        campo.Valor = Texto(no, campo.Nome);
    CompletarMunicipio(tomador.Endereco);

    NFSe->IdentificacaoRps.Numero = Texto(no, "rps_num");
    NFSe->IdentificacaoRps.Serie = Texto(no, "rps_serie");
    LerCodigo(NFSe->IdentificacaoRps.Tipo, Texto(no, "rps_tipo"), &INFSeXProvider::StrToTipoRPS);
    NFSe->RpsSubstituido.Numero = Texto(no, "rps_substituido");
    NFSe->DataEmissaoRps = TextoParaData(Texto(no, "rps_dia") + "/" + Texto(no, "rps_mes") + "/" + Texto(no, "rps_ano"),
                                         "dd/mm/yyyy", TDataHora::Hoje());
}

void TNFSeR_SigISS::LerValores(TXmlNode no)
{
    const auto valor = [&](std::initializer_list<std::string_view> nomes) {
        return TextoParaDecimal(TextoDoFilho(no, nomes));
    };
    TValores &v = NFSe->Servico.Valores;
    v.ValorServicos = Decimal(no, "valor");
    v.BaseCalculo = Decimal(no, "base");
    v.Aliquota = Decimal(no, "aliquota");
    v.ValorInss = valor({"inss", "valor_inss"});
    v.ValorIr = valor({"irrf", "ir", "valor_ir"});
    v.ValorPis = valor({"pis", "valor_pis"});
    v.ValorCofins = valor({"cofins", "valor_cofins"});
    v.ValorCsll = valor({"csll", "valor_csll"});
    v.ValorIssRetido = Decimal(no, "retencao_iss");
    v.IssRetido = v.ValorIssRetido > 0 ? stRetencao : stNormal;
    LerCodigo(v.RetidoPis, Texto(no, "retencao_pis"), &INFSeXProvider::StrToSimNao);
    LerCodigo(v.RetidoCofins, Texto(no, "retencao_cofins"), &INFSeXProvider::StrToSimNao);
    LerCodigo(v.RetidoCsll, Texto(no, "retencao_csll"), &INFSeXProvider::StrToSimNao);
}

void TNFSeR_SigISS::LerComercioExterior(TXmlNode no)
{
    TComExterior &comExt = NFSe->Servico.comExt;
    LerCodigo(comExt.mdPrestacao, Texto(no, "dps_serv_mdprestacao"), StrTomdPrestacao);
    LerCodigo(comExt.mecAFComexP, Texto(no, "dps_serv_mecafcomexp"), StrTomecAFComexP);
    LerCodigo(comExt.mecAFComexT, Texto(no, "dps_serv_mecafcomext"), StrTomecAFComexT);
    LerCodigo(comExt.vincPrest, Texto(no, "dps_serv_vincprest"), StrTovincPrest);
    comExt.tpMoeda = Inteiro(no, "dps_serv_tpmoeda");
    comExt.vServMoeda = Decimal(no, "dps_serv_vservmoeda");
    LerCodigo(comExt.movTempBens, Texto(no, "dps_serv_movtempbens"), StrToMovTempBens);
    comExt.mdic = Inteiro(no, "dps_serv_mdic");
}

// ---------------------------------------------------------------- issued invoice

bool TNFSeR_SigISS::LerXmlNfse(TXmlNode raiz)
{
    const TXmlNode no = DadosNota(raiz);
    const std::string status = Texto(no, "StatusNFe");
    NFSe->dhRecebimento = TDataHora::Agora();
    NFSe->id_sis_legado = Inteiro(no, "id_sis_legado");
    NFSe->CodigoVerificacao = Texto(no, "autenticidade");
    NFSe->Numero = Texto(no, "nota");
    NFSe->DataEmissao = TextoParaData(SoNumeros(Texto(no, "dt_conversao")).substr(0, 14), "yyyymmddhhnnss");
    NFSe->DataEmissaoRps = DataDoRps(Texto(no, "emissao_rps"));
    NFSe->Link = sigiss::LinkImpressao(no);
    NFSe->SituacaoNfse = status == "Cancelada" || status == "2" ? snCancelado : snNormal;
    NFSe->OptanteSimplesNacional = Texto(no, "OpcaoSimples") == "NAO" ? snNao : snSim;

    TDadosServico &servico = NFSe->Servico;
    servico.ItemListaServico = Texto(no, "servico");
    servico.xItemListaServico = ItemListaServicoDescricao(servico.ItemListaServico);
    servico.Discriminacao = RestaurarQuebras(Texto(no, "descricao"));

    TValores &v = servico.Valores;
    v.BaseCalculo = v.ValorServicos = NFSe->ValoresNfse.ValorLiquidoNfse = Decimal(no, "valor");
    NFSe->ValoresNfse.BaseCalculo = Decimal(no, "base");
    v.Aliquota = NFSe->ValoresNfse.Aliquota = Decimal(no, "aliquota_atividade");
    v.ValorIss = NFSe->ValoresNfse.ValorIss = Decimal(no, "iss");
    v.IssRetido = Texto(no, "ISSRetido") == "NAO" ? stNormal : stRetencao;
    if (v.IssRetido == stRetencao) // the element then holds the amount
        v.ValorIssRetido = Decimal(no, "ISSRetido");
    TotalizarComLiquido(v);

    LerPartesDaNota(no);
    return true;
}

void TNFSeR_SigISS::LerPartesDaNota(TXmlNode no)
{
    const auto lerParte = [&](auto &parte, std::string_view nomes) {
        const auto texto = [&](std::string_view campo) { return Texto(no, Formatar(nomes, {campo})); };
        parte.RazaoSocial = texto("razao");
        parte.Endereco.Endereco = texto("endereco");
        parte.Endereco.Numero = texto("numero");
        parte.Endereco.Complemento = texto("complemento");
        parte.Endereco.Bairro = texto("bairro");
        parte.Endereco.xMunicipio = texto("cidade");
        parte.Endereco.UF = texto("estado");
        parte.Endereco.CEP = texto("cep");
        parte.Contato.Email = texto("email");
    };
    lerParte(NFSe->Prestador, "prestador_%s");
    lerParte(NFSe->Tomador, "%s_tomador");
    NFSe->Tomador.IdentificacaoTomador.CpfCnpj = Texto(no, "cnpj_tomador");
}

// ---------------------------------------------------------------- mirror

bool TNFSeR_SigISS::LerXmlEspelho(TXmlNode raiz)
{
    const TXmlNode nfse = Filho(raiz, "Nfse");
    if (const TXmlNode no = Filho(nfse, "IdentificacaoNfse"))
        LerIdentificacaoNfse(no);
    if (const TXmlNode no = Filho(nfse, "DadosNfse"))
        LerDadosNfse(no);
    return true;
}

void TNFSeR_SigISS::LerIdentificacaoNfse(TXmlNode no)
{
    NFSe->dhRecebimento = NFSe->DataEmissao = ObterConteudo(Filho(no, "DataEmissao"), tcDat);
    NFSe->Numero = Texto(no, "Numero");
    NFSe->CodigoVerificacao = Texto(no, "CodigoVerificacao");
    NFSe->Link = sigiss::LinkImpressao(no);
    NFSe->SituacaoNfse = Texto(no, "StatusNfse") == "1" ? snNormal : snCancelado;
}

void TNFSeR_SigISS::LerDadosNfse(TXmlNode no)
{
    TDadosPrestador &prestador = NFSe->Prestador;
    prestador.RazaoSocial = Texto(no, "PrestadorRazaoSocial");
    prestador.NomeFantasia = Texto(no, "PrestadorNomeFantasia");
    prestador.IdentificacaoPrestador.InscricaoMunicipal = Texto(no, "PrestadorInscricaoMunicipal");
    prestador.IdentificacaoPrestador.CpfCnpj = Texto(no, "PrestadorCnpj");
    prestador.IdentificacaoPrestador.InscricaoEstadual = Texto(no, "PrestadorInscricaoEstadual");
    LerEnderecoDoEspelho(no, "Prestador", prestador.Endereco);

    TValores &v = NFSe->Servico.Valores;
    v.ValorLiquidoNfse = NFSe->ValoresNfse.ValorLiquidoNfse = Decimal(no, "ValorLiquidoNfse");
    v.BaseCalculo = NFSe->ValoresNfse.BaseCalculo = Decimal(no, "BaseCalculo");
    v.Aliquota = NFSe->ValoresNfse.Aliquota = Decimal(no, "Aliquota");
    v.ValorIss = NFSe->ValoresNfse.ValorIss = Decimal(no, "ValorIss");
    v.ValorServicos = Decimal(no, "ValorServicos");
    v.ValorIr = Decimal(no, "ValorIr");
    v.ValorPis = Decimal(no, "ValorPis");
    v.ValorCofins = Decimal(no, "ValorCofins");
    v.ValorCsll = Decimal(no, "ValorCsll");
    v.ValorInss = Decimal(no, "ValorInss");
    v.IssRetido = Texto(no, "IssRetido") == "false" ? stNormal : stRetencao;
    TotalizarValores(v);

    TDadosTomador &tomador = NFSe->Tomador;
    tomador.NomeFantasia = tomador.RazaoSocial = Texto(no, "TomadorRazaoSocial");
    tomador.IdentificacaoTomador.CpfCnpj = Texto(no, "TomadorCpfCnpj");
    tomador.IdentificacaoTomador.InscricaoEstadual = Texto(no, "TomadorInscricaoEstadual");
    tomador.IdentificacaoTomador.InscricaoMunicipal = Texto(no, "TomadorInscricaoMunicipal");
    LerEnderecoDoEspelho(no, "Tomador", tomador.Endereco);

    NFSe->Servico.Discriminacao = RestaurarQuebras(Texto(no, "Discriminacao"));
    NFSe->OutrasInformacoes = RestaurarQuebras(Texto(no, "Observacoes"));
    NFSe->OptanteSimplesNacional = Texto(no, "OptanteSimplesNacional") == "true" ? snSim : snNao;
}

void TNFSeR_SigISS::LerEnderecoDoEspelho(TXmlNode no, const std::string &parte, TEndereco &endereco)
{
    endereco.Endereco = Texto(no, parte + "Endereco");
    endereco.Numero = Texto(no, parte + "Numero");
    endereco.Complemento = Texto(no, parte + "Complemento");
    endereco.Bairro = Texto(no, parte + "Bairro");
    endereco.CodigoMunicipio = Texto(no, parte + "CodigoMunicipio");
    endereco.UF = Texto(no, parte + "Uf");
    endereco.CEP = Texto(no, parte + "Cep");
    CompletarMunicipio(endereco);
}
