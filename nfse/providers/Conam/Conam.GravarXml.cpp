#include "nfse/providers/Conam/Conam.h"
#include "dfe/DFeTexto.h"
#include "nfse/layouts/proprios/TributosRetidos.h"
#include "nfse/model/ElementoXml.h"

namespace {

const char *SimNao(bool sim) { return sim ? "SIM" : "NAO"; }

std::string NomeDoMunicipio(const TEndereco &endereco) { return Trocar(Maiusculas(endereco.xMunicipio), "'", " "); }

Tender EnderecoDe(const TEndereco &e)
{
    return {{0, SoNumeros(e.CEP), e.UF}, {}, e.Endereco, e.Numero, e.Complemento, e.Bairro, e.UF, e.xMunicipio};
}

Tender EnderecoDe(const TenderImovel &e)
{
    return {{0, e.CEP, e.UF}, e.endExt, e.xLgr, e.nro, e.xCpl, e.xBairro, e.UF, e.DescricaoMunicipio};
}

} // namespace

bool TNFSeW_Conam::GerarXml()
{
    Opcoes.DecimalChar = ",";
    const TIdentificacaoRps &id = NFSe->IdentificacaoRps;
    const TValores &v = NFSe->Servico.Valores;
    const bool retido = v.IssRetido == stNenhum
                            ? v.ValorIssRetido > 0
                            : v.IssRetido != stNormal && v.IssRetido != stDevidoForaMunicipioNaoRetido;

    TElementoXml rps(*this, "Reg20Item");
    Document.SetRoot(rps);
    rps.Texto("TipoNFS", 3, 1, id.Tipo == trRPS ? "RPS" : "RPC");
    rps.Texto("NumRps", 9, 1, id.Numero, "Numero do RPS");
    rps.Texto("SerRps", 3, 1, id.Serie.empty() ? "001" : id.Serie, "Serie do RPS");
    rps.Campo(tcDatVcto, "DtEmi", 1, 10, 1, NFSe->DataEmissaoRps);
    rps.Texto("RetFonte", 3, 1, SimNao(retido));
    rps.Texto("CodSrv", 5, 1, NFSe->Servico.ItemListaServico);
    rps.Texto("DiscrSrv", 4000, 1, TrocarQuebras(NFSe->Servico.Discriminacao));
    rps.Campo(tcDe2, "VlNFS", 1, 16, 1, v.ValorServicos);
    rps.Campo(tcDe2, "VlDed", 1, 16, 1, v.ValorDeducoes);
    rps.Texto("DiscrDed", 4000, 1, TrocarQuebras(v.JustificativaDeducao));
    rps.Campo(tcDe2, "VlBasCalc", 1, 16, 1, v.BaseCalculo);
    rps.Campo(tcDe2, "AlqIss", 1, 5, 1, v.Aliquota);
    rps.Campo(tcDe2, "VlIss", 1, 16, 1, v.ValorIss);
    rps.Campo(tcDe2, "VlIssRet", 1, 16, 1, v.ValorIssRetido);
    GerarTomador(rps);
    if (NFSe->LogradouroLocalPrestacaoServico == llpPrestador)
        for (const auto &[nome, minimo, maximo, campo] : conam::LocalPrestacao)
            rps.Campo(tcStr, nome, minimo, maximo, 1, NFSe->Servico.Endereco.*campo);
    rps.Texto("Email1", 120, 1, NFSe->Tomador.Contato.Email);
    if (NFSe->email.Count() > 0)
        rps.Texto("Email2", 120, 1, NFSe->email.Items[0].emailCC);
    if (NFSe->email.Count() > 1)
        rps.Texto("Email3", 120, 1, NFSe->email.Items[1].emailCC);

    NFSe->QtdReg30 = NFSe->QtdReg40 = NFSe->QtdReg50 = 0;
    NFSe->ValReg30 = 0;
    rps.Grupo(GerarReg30());
    rps.Grupo(GerarReg40());
    rps.Grupo(GerarReg50());
    rps.Grupo(GerarReg60());
    return true;
}

void TNFSeW_Conam::GerarTomador(TElementoXml &rps)
{
    const TDadosTomador &t = NFSe->Tomador;
    std::string documento = SoLetrasENumeros(t.IdentificacaoTomador.CpfCnpj, true);
    if (documento.empty())
        documento = TomadorNoExterior() ? "EXTERIOR" : "CONSUMIDOR";
    const bool consumidor = documento == "CONSUMIDOR", exterior = documento == "EXTERIOR";
    const bool comum = !consumidor && !exterior;
    const TEndereco &cidade = consumidor ? NFSe->Prestador.Endereco : t.Endereco;
    const std::string telefone = consumidor ? "" : SoNumeros(t.Contato.Telefone);

    rps.Texto("CpfCnpTom", 14, 1, documento);
    rps.Texto("RazSocTom", 60, 1, t.RazaoSocial);
    rps.Texto("TipoLogtom", 10, 1, t.Endereco.TipoLogradouro);
    rps.Texto("LogTom", 60, 1, t.Endereco.Endereco);
    rps.Texto("NumEndTom", 10, 1, t.Endereco.Numero);
    rps.Texto("ComplEndTom", 60, 1, t.Endereco.Complemento);
    rps.Texto("BairroTom", 60, 1, t.Endereco.Bairro);
    rps.Texto("MunTom", 60, 1, exterior ? "EXTERIOR" : NomeDoMunicipio(cidade));
    rps.Campo(tcStr, "SiglaUFTom", 2, 2, 1, exterior ? "EX" : cidade.UF);
    rps.Texto("CepTom", 8, 1, comum ? SoNumeros(t.Endereco.CEP) : "");
    rps.Texto("Telefone", 10, 1, UltimosCaracteres(telefone, 8));
    rps.Texto("InscricaoMunicipal", 20, 1, comum ? t.IdentificacaoTomador.InscricaoMunicipal : "");
}

TXmlNode TNFSeW_Conam::GerarReg30()
{
    const TValores &v = NFSe->Servico.Valores;
    TElementoXml reg30(*this, "Reg30");
    for (const conam::TTributo &tributo : conam::Tributos) {
        const double valor = v.*tributo.Valor, base = v.tribFed.*tributo.Base;
        double aliquota = v.*tributo.Aliquota;
        if (aliquota <= 0 && valor <= 0)
            continue;
        if (const double calculada = base > 0 ? base : v.ValorServicos; aliquota <= 0 && calculada > 0)
            aliquota = Arredondar(valor * 100 / calculada);
        const bool pisCofins = tributo.Base == &TtribFed::vBCPisCofins;
        TElementoXml item(*this, "Reg30Item");
        item.Texto("TributoSigla", 6, 1, tributo.Sigla);
        if (pisCofins)
            item.Texto("TributoCST", 2, 1, CSTToStr(v.tribFed.CST));
        item.Texto("TributoIdRet", 3, 1, SimNao(Retido(v, tributo.Valor)));
        if (pisCofins || base > 0)
            item.Campo(tcDe2, "TributoBaseCalc", 1, 16, 1, base);
        item.Campo(tcDe2, "TributoAliquota", 1, 5, 1, aliquota);
        item.Campo(tcDe2, "TributoValor", 1, 16, 1, valor);
        reg30.Grupo(item);
        ++NFSe->QtdReg30;
        NFSe->ValReg30 += valor;
    }
    return NFSe->QtdReg30 > 0 ? reg30 : TXmlNode();
}

TXmlNode TNFSeW_Conam::GerarReg40()
{
    TElementoXml reg40(*this, "Reg40");
    const auto incluir = [&](std::string_view sigla, const std::string &conteudo) {
        TElementoXml item(*this, "Reg40Item");
        item.Texto("SiglaCpoAdc", 6, 1, sigla);
        item.Texto("ConteudoCpoAdc", 5, 1, conteudo);
        reg40.Grupo(item);
        ++NFSe->QtdReg40;
    };
    const auto sePreenchido = [&](std::string_view sigla, const std::string &conteudo) {
        if (!conteudo.empty())
            incluir(sigla, conteudo);
    };

    const TDadosServico &s = NFSe->Servico;
    if (s.Valores.DescontoIncondicionado > 0)
        incluir("DESCINCOND", DecimalParaTexto(s.Valores.DescontoIncondicionado, "0.00", Opcoes.DecimalChar));
    sePreenchido("DADOSADICIONAIS", s.InfAdicional);
    sePreenchido("SRV_CNAE", s.CodigoCnae);
    sePreenchido("SRV_ANEXOSN", s.CodigoAnexoCnae);
    sePreenchido("SRV_CTN", s.CodigoServicoNacional);
    sePreenchido("SRV_NBS", s.CodigoNBS);
    sePreenchido("TOM_TPENTGOV", EnteGovParaTexto(NFSe->IBSCBS.tpEnteGov));
    if (TomadorNoExterior()) {
        const TEndereco &tomador = NFSe->Tomador.Endereco;
        incluir("TOMEXT_PAIS", CodigoPaisToSiglaISO2(tomador.CodigoPais));
        incluir("TOMEXT_CODPOST", tomador.CEP);
        incluir("TOMEXT_CIDADE", tomador.xMunicipio);
        incluir("TOMEXT_ESTPROVREG", tomador.UF);
    }
    if (NFSe->QtdReg40 == 0) // a place of service abroad does not open the group by itself
        return {};
    if (NoExterior(s.Endereco.CodigoPais, s.Endereco.UF)) {
        sePreenchido("LOCPREEXT_CODPOST", s.Endereco.CEP);
        sePreenchido("LOCPREEXT_CIDADE", s.Endereco.xMunicipio);
        sePreenchido("LOCPREEXT_ESTPROVREG", s.Endereco.UF);
    }
    return reg40;
}

TXmlNode TNFSeW_Conam::GerarReg50()
{
    const TIBSCBSDPS &reforma = NFSe->IBSCBS;
    const bool temDestinatario = !reforma.dest.xNome.empty();
    TElementoXml reg50(*this, "Reg50");
    // Works and property without an address of their own are taken to be at the recipient's.
    const auto incluir = [&](int tipo, TXmlNode grupo, const Tender &proprio) {
        TElementoXml item(*this, "Reg50Item");
        item.Campo(tcInt, "TipoEnd", 1, 1, 1, tipo);
        item.Grupo(grupo);
        const bool comEndereco = !(proprio.endNac.CEP + proprio.xLgr).empty();
        item.Grupo(GerarEndereco(comEndereco || !temDestinatario ? proprio : reforma.dest.ender));
        reg50.Grupo(item);
        ++NFSe->QtdReg50;
    };
    if (temDestinatario)
        incluir(1, GerarDestinatario(), reforma.dest.ender);
    if (!NFSe->ConstrucaoCivil.nCei.empty())
        incluir(2, GerarObra(), EnderecoDe(NFSe->ConstrucaoCivil.Endereco));
    if (!reforma.imovel.cCIB.empty())
        incluir(3, GerarBensImov(), EnderecoDe(reforma.imovel.ender));
    return NFSe->QtdReg50 > 0 ? reg50 : TXmlNode();
}

TXmlNode TNFSeW_Conam::GerarDestinatario()
{
    const TDadosdaPessoa &dest = NFSe->IBSCBS.dest;
    const std::string documento = UltimosCaracteres(SoLetrasENumeros(dest.CNPJCPF, true), 14);
    const bool empresa = documento.size() > 11;

    TElementoXml no(*this, "Destinatario");
    if (!dest.NIF.empty()) {
        no.Texto("DestTipPes", 1, 1, "E");
        no.Texto("DestNIF", 40, 1, dest.NIF);
    } else if (!documento.empty()) {
        no.Texto("DestTipPes", 1, 1, empresa ? "J" : "F");
        no.Campo(tcStr, "DestCpfCnpj", 0, 14, 1, ZerosAEsquerda(documento, empresa ? 14 : 11));
    } else {
        no.Texto("DestTipPes", 1, 1, "");
        no.Texto("DestNaoNIF", 1, 1, NaoNIFToStr(dest.cNaoNIF));
    }
    no.Texto("DestNome", 300, 1, dest.xNome);
    return no;
}

TXmlNode TNFSeW_Conam::GerarObra()
{
    const TDadosConstrucaoCivil &obra = NFSe->ConstrucaoCivil;
    TElementoXml no(*this, "Obra");
    no.Texto("ObraIdLocal", 1, 1, obra.LocalConstrucao);
    no.Campo(tcDatVcto, "ObraDtInicio", 10, 10, 1, obra.DataInicio);
    no.Texto("ObraCEICNO", 30, 1, obra.nCei);
    no.Texto("ObraCodPre", 20, 1, obra.CodigoObra);
    return no;
}

TXmlNode TNFSeW_Conam::GerarBensImov()
{
    TElementoXml no(*this, "BensImov");
    no.Texto("BensImobCIB", 1, 1, NFSe->IBSCBS.imovel.cCIB);
    return no;
}

TXmlNode TNFSeW_Conam::GerarEndereco(const Tender &ender)
{
    TElementoXml no(*this, "Endereco");
    if (!ender.endNac.CEP.empty()) {
        no.Campo(tcStr, "EndCEP", 8, 8, 1, ender.endNac.CEP);
    } else {
        no.Campo(tcStr, "EndExtPais", 2, 2, 1, CodigoPaisToSiglaISO2(ender.endExt.cPais));
        no.Texto("EndExtCodPost", 11, 1, ender.endExt.cEndPost);
        no.Texto("EndExtCidade", 60, 1, ender.endExt.xCidade);
        no.Texto("EndExtEstProvReg", 60, 1, ender.endExt.xEstProvReg);
    }
    no.Texto("EndLog", 255, 1, ender.xLgr);
    no.Texto("EndNum", 60, 1, ender.nro);
    no.Texto("EndCompl", 156, 0, ender.xCpl);
    no.Texto("EndBairro", 60, 1, ender.xBairro);
    return no;
}

TXmlNode TNFSeW_Conam::GerarReg60()
{
    const TIBSCBSDPS &reforma = NFSe->IBSCBS;
    const TgIBSCBS &g = reforma.valores.trib.gIBSCBS;
    const auto classificacao = [this](std::string_view nome, TCSTIBSCBS cst, const std::string &classe) {
        TElementoXml grupo(*this, nome);
        grupo.Campo(tcStr, "CST", 3, 3, 1, CSTIBSCBSParaTexto(cst));
        grupo.Campo(tcStr, "CClassTrib", 6, 6, 1, classe);
        return grupo;
    };

    TElementoXml no(*this, "Reg60_RTC");
    no.Texto("Finalidade", 1, 1, finNFSeToStr(reforma.finNFSe));
    no.Texto("IndConsFin", 1, 1, SimNao(reforma.indFinal == ifSim));
    no.Texto("IndDest", 1, 1, SimNao(reforma.indDest == idTomadorAdquirenteDestinatarioIguais));
    no.Texto("IndOpeOne", 1, 1, SimNao(reforma.IndOpeOne == tiSim));
    no.Campo(tcStr, "IndCodOpe", 6, 6, 1, reforma.cIndOp);
    no.Valor("VlReeRepRes", 0, reforma.vlrReeRepRes);
    TElementoXml gIBSCBS = classificacao("gIBSCBS", g.CST, g.cClassTrib);
    gIBSCBS.Campo(tcStr, "CCodCredPres", 2, 2, 0, CredPresParaTexto(g.cCredPres));
    no.Grupo(gIBSCBS);
    if (g.gTribRegular.CSTReg != cstNenhum)
        no.Grupo(classificacao("gTribReg", g.gTribRegular.CSTReg, g.gTribRegular.cClassTribReg));
    if (g.gDif.pDifUF != 0 || g.gDif.pDifMun != 0 || g.gDif.pDifCBS != 0) {
        TElementoXml gDif(*this, "gDif");
        gDif.Valor("PDifUF", 1, g.gDif.pDifUF);
        gDif.Valor("PDifMun", 1, g.gDif.pDifMun);
        gDif.Valor("PDifCBS", 1, g.gDif.pDifCBS);
        no.Grupo(gDif);
    }
    return no;
}
