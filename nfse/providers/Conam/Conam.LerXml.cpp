#include "nfse/providers/Conam/Conam.h"
#include "dfe/DFeIni.h"
#include "dfe/DFeTexto.h"
#include "nfse/layouts/proprios/TributosRetidos.h"

#include <algorithm>

namespace {

TXmlNode Registro(TXmlNode raiz)
{
    const TXmlNode item = NoOuFilho(raiz, "Reg20Item");
    return item ? item : Filho(raiz, "CompNfse");
}

} // namespace

bool TNFSeR_Conam::LerXml()
{
    // Both are a "Reg20Item"; only that of an issued invoice has its number.
    return LerDocumento(
        [](const std::string &, TXmlNode raiz) { return Filho(Registro(raiz), "NumNf") ? txmlNFSe : txmlRPS; },
        [this](TXmlNode raiz) { return LerXmlRps(Registro(raiz)); },
        [this](TXmlNode raiz) { return LerXmlNfse(Registro(raiz)); });
}

// What both records hold under the same names.
void TNFSeR_Conam::LerComum(TXmlNode no)
{
    NFSe->IdentificacaoRps.Numero = Texto(no, "NumRps");
    NFSe->IdentificacaoRps.Serie = Texto(no, "SerRps");
    NFSe->Servico.ItemListaServico = Texto(no, "CodSrv");
    NFSe->Servico.Discriminacao = RestaurarQuebras(Texto(no, "DiscrSrv"));

    TValores &v = NFSe->Servico.Valores;
    v.ValorServicos = Decimal(no, "VlNFS");
    v.ValorDeducoes = Decimal(no, "VlDed");
    v.JustificativaDeducao = Texto(no, "DiscrDed");
    v.BaseCalculo = Decimal(no, "VlBasCalc");
    v.Aliquota = Decimal(no, "AlqIss");
    v.ValorIss = Decimal(no, "VlIss");
    v.ValorIssRetido = Decimal(no, "VlIssRet");
    for (const TXmlNode item : Filhos(Filho(no, "Reg30"), "Reg30Item"))
        for (const conam::TTributo &tributo : conam::Tributos)
            if (Texto(item, "TributoSigla") == tributo.Sigla) {
                v.*tributo.Aliquota = Decimal(item, "TributoAliquota");
                v.*tributo.Valor = Decimal(item, "TributoValor");
                v.*MarcaDeRetencao(tributo.Valor) = Texto(item, "TributoIdRet") == "SIM" ? snSim : snNao;
                v.tribFed.*tributo.Base = Decimal(item, "TributoBaseCalc");
                if (const std::string cst = Texto(item, "TributoCST"); !cst.empty())
                    LerCodigo(v.tribFed.CST, cst, StrToCST);
            }
    TotalizarValores(v);

    TDadosTomador &t = NFSe->Tomador;
    t.RazaoSocial = Texto(no, "RazSocTom");
    t.Endereco.Endereco = Texto(no, "LogTom");
    t.Endereco.Numero = Texto(no, "NumEndTom");
    t.Endereco.Complemento = Texto(no, "ComplEndTom");
    t.Endereco.Bairro = Texto(no, "BairroTom");
    t.Endereco.xMunicipio = Texto(no, "MunTom");
    t.Endereco.UF = Texto(no, "SiglaUFTom");
    t.Endereco.CEP = Texto(no, "CepTom");
}

bool TNFSeR_Conam::LerXmlNfse(TXmlNode ANode)
{
    LerComum(ANode);
    DefinirID();
    NFSe->Numero = Texto(ANode, "NumNf");
    NFSe->SeriePrestacao = Texto(ANode, "SerNf");
    NFSe->SituacaoNfse = Texto(ANode, "SitNf") == "2" ? snCancelado : snNormal;
    NFSe->MotivoCancelamento = Texto(ANode, "MotivoCncNf");
    if (const TDataHora emissao = TextoParaData(TextoDoFilho(ANode, {"DtEmi", "DtEmiNf"})); !emissao.Vazia())
        NFSe->DataEmissao = NFSe->Competencia = emissao;
    NFSe->DataEmissaoRps = TextoParaData(Texto(ANode, "DtEmiRps"));
    NFSe->dhRecebimento = TextoParaData(Texto(ANode, "DtHrGerNf"), {}, TDataHora::Agora());
    NFSe->CodigoVerificacao = Texto(ANode, "CodVernf");
    NFSe->OptanteSimplesNacional = Texto(ANode, "TipoTribPre") == "SN" ? snSim : snNao;
    NFSe->DataOptanteSimplesNacional = TextoParaData(Texto(ANode, "DtAdeSN"), {}, NFSe->DataOptanteSimplesNacional);
    NFSe->Tomador.IdentificacaoTomador.CpfCnpj = Texto(ANode, "CpfCnpjTom");
    NFSe->Servico.xItemListaServico = ItemListaServicoDescricao(NFSe->Servico.ItemListaServico);

    TDadosPrestador &p = NFSe->Prestador;
    p.RazaoSocial = Texto(ANode, "RazSocPre");
    p.IdentificacaoPrestador.CpfCnpj = Texto(ANode, "CpfCnpjPre");
    p.IdentificacaoPrestador.InscricaoEstadual = Texto(ANode, "IEPr");
    p.IdentificacaoPrestador.InscricaoMunicipal = Texto(ANode, "CodCadBic");
    p.Endereco.Endereco = Texto(ANode, "LogPre");
    p.Endereco.Numero = Texto(ANode, "NumEndPre");
    p.Endereco.Bairro = Texto(ANode, "BairroPre");
    p.Endereco.Complemento = Texto(ANode, "ComplEndPre");
    p.Endereco.xMunicipio = Texto(ANode, "MunPre");
    p.Endereco.CEP = Texto(ANode, "CepPre");
    p.Endereco.UF = Texto(ANode, "SiglaUFPre");

    TValores &v = NFSe->Servico.Valores;
    TValoresNfse &emitidos = NFSe->ValoresNfse;
    emitidos.ValorLiquidoNfse = v.ValorLiquidoNfse = Arredondar(v.ValorServicos - v.ValorIssRetido);
    emitidos.BaseCalculo = v.BaseCalculo;
    emitidos.Aliquota = v.Aliquota;
    emitidos.ValorIss = v.ValorIss;
    DefinirRetencao();
    LerCampoLink();
    return true;
}

bool TNFSeR_Conam::LerXmlRps(TXmlNode ANode)
{
    if (!ANode)
        return true;
    LerComum(ANode);
    NFSe->IdentificacaoRps.Tipo = Texto(ANode, "TipoNFS") == "RPS" ? trRPS : trNone;
    // The head of a batch is made of DataEmissao.
    if (const TDataHora emissao = TextoParaData(Texto(ANode, "DtEmi")); !emissao.Vazia())
        NFSe->DataEmissaoRps = NFSe->DataEmissao = emissao;
    NFSe->Servico.Valores.IssRetido = Texto(ANode, "RetFonte") == "NAO" ? stNormal : stRetencao;

    TDadosTomador &t = NFSe->Tomador;
    if (const std::string documento = Texto(ANode, "CpfCnpTom"); !SoNumeros(documento).empty()) // else "CONSUMIDOR"
        t.IdentificacaoTomador.CpfCnpj = documento;
    t.IdentificacaoTomador.InscricaoMunicipal = Texto(ANode, "InscricaoMunicipal");
    t.Endereco.TipoLogradouro = Texto(ANode, "TipoLogtom");
    t.Contato.Telefone = Texto(ANode, "Telefone");
    t.Contato.Email = Texto(ANode, "Email1");
    LerLocalPrestacao(ANode);
    LerReg40(Filho(ANode, "Reg40"));
    LerReg50(Filho(ANode, "Reg50"));
    LerReg60(Filho(ANode, "Reg60_RTC"));
    DefinirIssNaoDevido();

    NFSe->email.Clear();
    for (const char *nome : {"Email2", "Email3"})
        if (const std::string email = Texto(ANode, nome); !email.empty())
            NFSe->email.New().emailCC = email;
    return true;
}

void TNFSeR_Conam::LerLocalPrestacao(TXmlNode no)
{
    NFSe->LogradouroLocalPrestacaoServico = llpTomador;
    if (!Filho(no, "LogLocPre"))
        return;
    // The writer takes it from the service.
    for (const conam::TCampoDoLocal &local : conam::LocalPrestacao)
        NFSe->Prestador.Endereco.*local.Campo = NFSe->Servico.Endereco.*local.Campo = Texto(no, local.Nome);
    if (NFSe->Servico.Endereco.Endereco != NFSe->Tomador.Endereco.Endereco)
        NFSe->LogradouroLocalPrestacaoServico = llpPrestador;
}

// Further fields, each under its own name.
void TNFSeR_Conam::LerReg40(TXmlNode reg40)
{
    TDadosServico &s = NFSe->Servico;
    TEndereco &tomador = NFSe->Tomador.Endereco;
    const std::pair<std::string_view, std::string *> campos[] = {
        {"DADOSADICIONAIS", &s.InfAdicional},
        {"SRV_CNAE", &s.CodigoCnae},
        {"SRV_ANEXOSN", &s.CodigoAnexoCnae},
        {"SRV_CTN", &s.CodigoServicoNacional},
        {"SRV_NBS", &s.CodigoNBS},
        {"TOMEXT_CODPOST", &tomador.CEP},
        {"TOMEXT_CIDADE", &tomador.xMunicipio},
        {"TOMEXT_ESTPROVREG", &tomador.UF},
        {"LOCPREEXT_CODPOST", &s.Endereco.CEP},
        {"LOCPREEXT_CIDADE", &s.Endereco.xMunicipio},
        {"LOCPREEXT_ESTPROVREG", &s.Endereco.UF},
    };
    for (const TXmlNode item : Filhos(reg40, "Reg40Item")) {
        const std::string sigla = Texto(item, "SiglaCpoAdc"), conteudo = Texto(item, "ConteudoCpoAdc");
        if (const auto campo = std::ranges::find(campos, sigla, &std::pair<std::string_view, std::string *>::first);
            campo != std::end(campos))
            *campo->second = conteudo;
        else if (sigla == "DESCINCOND")
            s.Valores.DescontoIncondicionado = TextoParaDecimal(conteudo);
        else if (sigla == "TOM_TPENTGOV")
            LerCodigo(NFSe->IBSCBS.tpEnteGov, conteudo, TextoParaEnteGov);
        else if (sigla == "TOMEXT_PAIS")
            tomador.CodigoPais = SiglaISO2ToCodigoPais(conteudo);
    }
}

// Recipient, works and property, with the address of each.
void TNFSeR_Conam::LerReg50(TXmlNode reg50)
{
    TDadosdaPessoa &dest = NFSe->IBSCBS.dest;
    TDadosConstrucaoCivil &obra = NFSe->ConstrucaoCivil;
    TDadosimovel &imovel = NFSe->IBSCBS.imovel;
    for (const TXmlNode item : Filhos(reg50, "Reg50Item")) {
        Tender ender;
        LerEndereco(Filho(item, "Endereco"), ender);
        if (const TXmlNode no = Filho(item, "Destinatario")) {
            dest.NIF = Texto(no, "DestNIF");
            dest.CNPJCPF = Texto(no, "DestCpfCnpj");
            LerCodigo(dest.cNaoNIF, Texto(no, "DestNaoNIF"), StrToNaoNIF);
            dest.xNome = Texto(no, "DestNome");
            dest.ender = ender;
        } else if (const TXmlNode dados = Filho(item, "Obra")) {
            obra.LocalConstrucao = Texto(dados, "ObraIdLocal");
            obra.DataInicio = ObterConteudo(Filho(dados, "ObraDtInicio"), tcDatVcto);
            obra.nCei = Texto(dados, "ObraCEICNO");
            obra.CodigoObra = Texto(dados, "ObraCodPre");
            obra.Endereco.CEP = ender.endNac.CEP;
            obra.Endereco.Endereco = ender.xLgr;
            obra.Endereco.Numero = ender.nro;
            obra.Endereco.Complemento = ender.xCpl;
            obra.Endereco.Bairro = ender.xBairro;
        } else if (const TXmlNode bens = Filho(item, "BensImov")) {
            imovel.cCIB = Texto(bens, "BensImobCIB");
            imovel.ender.CEP = ender.endNac.CEP;
            imovel.ender.endExt = ender.endExt;
            imovel.ender.xLgr = ender.xLgr;
            imovel.ender.nro = ender.nro;
            imovel.ender.xCpl = ender.xCpl;
            imovel.ender.xBairro = ender.xBairro;
        }
    }
}

void TNFSeR_Conam::LerEndereco(TXmlNode no, Tender &ender) const
{
    ender.endNac.CEP = Texto(no, "EndCEP");
    ender.endExt = {SiglaISO2ToCodigoPais(Texto(no, "EndExtPais")), Texto(no, "EndExtCodPost"),
                    Texto(no, "EndExtCidade"), Texto(no, "EndExtEstProvReg")};
    ender.xLgr = Texto(no, "EndLog");
    ender.nro = Texto(no, "EndNum");
    ender.xCpl = Texto(no, "EndCompl");
    ender.xBairro = Texto(no, "EndBairro");
}

void TNFSeR_Conam::LerReg60(TXmlNode reg60)
{
    if (!reg60)
        return;
    TIBSCBSDPS &reforma = NFSe->IBSCBS;
    TgIBSCBS &g = reforma.valores.trib.gIBSCBS;
    const TXmlNode classe = Filho(reg60, "gIBSCBS"), regular = Filho(reg60, "gTribReg"), dif = Filho(reg60, "gDif");
    LerCodigo(reforma.finNFSe, Texto(reg60, "Finalidade"), StrTofinNFSe);
    reforma.indFinal = Texto(reg60, "IndConsFin") == "SIM" ? ifSim : ifNao;
    reforma.indDest =
        Texto(reg60, "IndDest") == "SIM" ? idTomadorAdquirenteDestinatarioIguais : idTomadorAdquirenteIguais;
    reforma.IndOpeOne = Texto(reg60, "IndOpeOne") == "SIM" ? tiSim : tiNao;
    reforma.cIndOp = Texto(reg60, "IndCodOpe");
    reforma.vlrReeRepRes = Decimal(reg60, "VlReeRepRes");
    LerCodigo(g.CST, Texto(classe, "CST"), TextoParaCSTIBSCBS);
    g.cClassTrib = Texto(classe, "CClassTrib");
    LerCodigo(g.cCredPres, Texto(classe, "CCodCredPres"), TextoParaCredPres);
    LerCodigo(g.gTribRegular.CSTReg, Texto(regular, "CST"), TextoParaCSTIBSCBS);
    g.gTribRegular.cClassTribReg = Texto(regular, "CClassTrib");
    g.gDif = {Decimal(dif, "PDifUF"), Decimal(dif, "PDifMun"), Decimal(dif, "PDifCBS")};
}

void TNFSeR_Conam::DefinirID() { NFSe->InfID.ID = NFSe->IdentificacaoRps.NumeroESerie(); }

// In an issued invoice the tax is either withheld or due, never both.
void TNFSeR_Conam::DefinirRetencao()
{
    TValores &v = NFSe->Servico.Valores;
    v.IssRetido = v.ValorIssRetido > 0 ? stRetencao : stNormal;
    if (v.IssRetido == stRetencao)
        v.ValorIss = 0;
}

// ---------------------------------------------------------------- INI form

bool TNFSeR_Conam::LerIni()
{
    TNFSeRClass::LerIni();
    if (tpXML == txmlNFSe)
        TotalizarValores(NFSe->Servico.Valores);
    return true;
}

void TNFSeR_Conam::LerINISecaoIdentificacaoRps(const TIni &ini)
{
    const std::string_view secao = "IdentificacaoRps";
    if (!ini.SecaoExiste(secao))
        return;
    TNFSeRClass::LerINISecaoIdentificacaoRps(ini);
    NFSe->IdentificacaoRps.Numero = ini.LerTexto(secao, "Numero", "0");
    NFSe->IdentificacaoRps.Serie = ini.LerTexto(secao, "Serie", "0");
    if (NFSe->DataEmissaoRps.Vazia())
        NFSe->DataEmissaoRps = NFSe->DataEmissao;
    if (tpXML == txmlNFSe)
        DefinirID();
}

void TNFSeR_Conam::LerINISecaoServico(const TIni &ini)
{
    const std::string_view secao = "Servico";
    if (!ini.SecaoExiste(secao))
        return;
    TNFSeRClass::LerINISecaoServico(ini);
    TDadosServico &s = NFSe->Servico;
    s.Discriminacao = RestaurarQuebras(s.Discriminacao);
    s.CodigoServicoNacional = ini.LerTexto(secao, "CodigoCTN", s.CodigoServicoNacional);
    s.Endereco.CodigoPais = static_cast<int>(ini.LerInteiro(secao, "CodigoPais", CodigoDoBrasil));
    s.Endereco.xPais = ini.LerTexto(secao, "xPais", "BRASIL");
    if (std::string uf; s.Endereco.xMunicipio.empty())
        s.Endereco.xMunicipio = ObterNomeMunicipioUF(s.Endereco.CodigoMunicipio, uf);
}

void TNFSeR_Conam::LerINISecaoValores(const TIni &ini)
{
    if (!ini.SecaoExiste("Valores"))
        return;
    TNFSeRClass::LerINISecaoValores(ini);
    TValores &v = NFSe->Servico.Valores;
    if (tpXML == txmlNFSe)
        DefinirRetencao();
    else if (v.ValorIssRetido > 0 &&
             ini.LerTexto("Valores", "ISSRetido").empty()) // this form may give the amount alone
        v.IssRetido = stRetencao;
}

void TNFSeR_Conam::LerINISecaoPrestador(const TIni &ini)
{
    if (ini.SecaoExiste("Prestador"))
        NFSe->OptanteSimplesNacional = snSim; // unless the section says otherwise
    TNFSeRClass::LerINISecaoPrestador(ini);
}

void TNFSeR_Conam::LerINISecaoValoresNFSe(const TIni &ini)
{
    if (!ini.SecaoExiste("ValoresNFSe"))
        return;
    TNFSeRClass::LerINISecaoValoresNFSe(ini);
    TValores &v = NFSe->Servico.Valores;
    TValoresNfse &emitidos = NFSe->ValoresNfse;
    v.BaseCalculo = emitidos.BaseCalculo;
    v.Aliquota = emitidos.Aliquota;
    // The key may hold the gross value, as the service gives it; one that is net already is not reduced again.
    if (v.ValorServicos == 0)
        v.ValorServicos = emitidos.ValorLiquidoNfse;
    if (emitidos.ValorLiquidoNfse == v.ValorServicos)
        emitidos.ValorLiquidoNfse = Arredondar(v.ValorServicos - v.ValorIssRetido);
}
