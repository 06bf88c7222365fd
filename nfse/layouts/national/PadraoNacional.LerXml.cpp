// The frame, the issued invoice and what it does not say itself.

#include "nfse/layouts/national/PadraoNacional.LerXml.h"

#include "dfe/DFeTexto.h"
#include "nfse/model/NFSeXCompletar.h"

#include <algorithm>

bool TNFSeR_PadraoNacional::LerXml()
{
    // Some services put HTML line breaks into the description, which no parser takes.
    if (Arquivo.find("<br") != std::string::npos || Arquivo.find("</br") != std::string::npos)
        Arquivo = LimparQuebrasDeLinha(Arquivo);
    return LerDocumento([this](const std::string &, TXmlNode raiz) { return FoiEmitida(raiz) ? txmlNFSe : txmlRPS; },
                        [this](TXmlNode raiz) { return LerXmlDps(raiz); },
                        [this](TXmlNode raiz) { return LerXmlNfse(raiz); });
}

TXmlNode TNFSeR_PadraoNacional::AcharInfNFSe(TXmlNode raiz)
{
    const TXmlNode nota = Filho(raiz, {"Nfse", "NFSe"});
    return Filho(nota ? nota : raiz, "infNFSe");
}

bool TNFSeR_PadraoNacional::LerXmlNfse(TXmlNode raiz)
{
    LerXMLNFSe(raiz);
    LerCampoLink();
    return true;
}

bool TNFSeR_PadraoNacional::LerXmlDps(TXmlNode raiz)
{
    if (Filho(raiz, "infDPS"))
        NFSe->OutrasInformacoes.clear(); // groups add to it
    LerXMLInfDPS(raiz);
    return true;
}

std::string TNFSeR_PadraoNacional::LerId(TXmlNode no, std::string_view prefixo) const
{
    std::string id = ConteudoAtributo(no.AttributeList().Find("Id"));
    if (id.empty())
        id = ConteudoAtributo(no.AttributeList().Find(FpAOwner->ConfigGeral.Identificador));
    return id.starts_with(prefixo) ? id.substr(prefixo.size()) : id;
}

void TNFSeR_PadraoNacional::LerXMLNFSe(TXmlNode no)
{
    const TXmlNode infNFSe = AcharInfNFSe(no);
    if (!infNFSe)
        return;
    TinfNFSe &nota = NFSe->infNFSe;
    TDadosServico &servico = NFSe->Servico;
    TValores &valores = servico.Valores;

    nota.ID = LerId(infNFSe, "NFS");
    nota.xLocEmi = Texto(infNFSe, "xLocEmi");
    nota.xLocPrestacao = Texto(infNFSe, "xLocPrestacao");
    nota.nNFSe = Texto(infNFSe, "nNFSe");
    nota.cLocIncid = Inteiro(infNFSe, "cLocIncid");
    nota.xLocIncid = Texto(infNFSe, "xLocIncid");
    nota.xTribNac = Texto(infNFSe, "xTribNac");
    nota.xTribMun = Texto(infNFSe, "xTribMun");
    nota.xNBS = Texto(infNFSe, "xNBS");
    nota.verAplic = Texto(infNFSe, "verAplic");
    LerCodigo(nota.ambGer, Texto(infNFSe, "ambGer"), StrToambGer);
    LerCodigo(nota.tpEmis, Texto(infNFSe, "tpEmis"), StrTotpEmis);
    LerCodigo(nota.procEmi, Texto(infNFSe, "procEmi"), StrToprocEmi);
    nota.cStat = Inteiro(infNFSe, "cStat");
    nota.dhProc = ObterConteudo(Filho(infNFSe, "dhProc"), tcDatHor);
    nota.nDFSe = Texto(infNFSe, "nDFSe");

    servico.MunicipioIncidencia = nota.cLocIncid;
    servico.xMunicipioIncidencia = nota.xLocIncid;
    NFSe->DataEmissao = nota.dhProc;
    // Worked out anew: the invoice may be the one that was sent.
    valores.ValorTotalNotaFiscal = 0;

    LerXMLEmitente(infNFSe);
    LerXMLValoresNFSe(infNFSe);
    LerXMLDPS(infNFSe);

    NFSe->Numero = nota.nNFSe;
    NFSe->CodigoVerificacao = nota.ID;
    DerivarValores();

    LerXMLIBSCBSNFSe(Filho(infNFSe, "IBSCBS"), nota.IBSCBS);
    if (nota.IBSCBS.cLocalidadeIncid == 0) {
        nota.IBSCBS.cLocalidadeIncid = nota.cLocIncid;
        nota.IBSCBS.xLocalidadeIncid = nota.xLocIncid;
    }
    DefinirUFDeEmissao();
}

void TNFSeR_PadraoNacional::LerXMLEmitente(TXmlNode no)
{
    const TXmlNode emit = Filho(no, "emit");
    if (!emit)
        return;
    TDadosPessoa &emitente = NFSe->infNFSe.emit;
    emitente.Identificacao.CpfCnpj = ObterCNPJCPF(emit);
    emitente.Identificacao.InscricaoMunicipal = Texto(emit, "IM");
    emitente.RazaoSocial = Texto(emit, "xNome");
    emitente.NomeFantasia = Texto(emit, "xFant");
    LerXMLEnderecoEmitente(emit);
    LerContato(emit, emitente.Contato);
    CopiarEmitente(NFSe->Prestador);
}

void TNFSeR_PadraoNacional::LerXMLEnderecoEmitente(TXmlNode no)
{
    const TXmlNode enderNac = Filho(no, "enderNac");
    if (!enderNac)
        return;
    TEndereco &endereco = NFSe->infNFSe.emit.Endereco;
    LerLogradouro(enderNac, endereco);
    endereco.CodigoMunicipio = Texto(enderNac, "cMun");
    endereco.UF = Texto(enderNac, "UF");
    endereco.CEP = Texto(enderNac, "CEP");
    CompletarMunicipio(endereco);
}

void TNFSeR_PadraoNacional::CopiarEmitente(TDadosPrestador &prestador)
{
    const TDadosPessoa &emitente = NFSe->infNFSe.emit;
    prestador.IdentificacaoPrestador.CpfCnpj = emitente.Identificacao.CpfCnpj;
    prestador.IdentificacaoPrestador.InscricaoMunicipal = emitente.Identificacao.InscricaoMunicipal;
    prestador.RazaoSocial = emitente.RazaoSocial;
    prestador.NomeFantasia = emitente.NomeFantasia;
    prestador.Endereco.Endereco = emitente.Endereco.Endereco;
    prestador.Endereco.Numero = emitente.Endereco.Numero;
    prestador.Endereco.Complemento = emitente.Endereco.Complemento;
    prestador.Endereco.Bairro = emitente.Endereco.Bairro;
    prestador.Endereco.UF = emitente.Endereco.UF;
    prestador.Endereco.CEP = emitente.Endereco.CEP;
    prestador.Endereco.CodigoMunicipio = emitente.Endereco.CodigoMunicipio;
    prestador.Endereco.xMunicipio = emitente.Endereco.xMunicipio;
    prestador.Contato.Telefone = emitente.Contato.Telefone;
    prestador.Contato.Email = emitente.Contato.Email;
}

void TNFSeR_PadraoNacional::LerXMLValoresNFSe(TXmlNode no)
{
    TValoresNfse &lidos = NFSe->infNFSe.valores;
    TValores &valores = NFSe->Servico.Valores;
    const TXmlNode grupo = Filho(no, "valores");
    lidos.vCalcDR = Decimal(grupo, "vCalcDR");
    lidos.tpBM = Texto(grupo, "tpBM");
    lidos.vCalcBM = Decimal(grupo, "vCalcBM");
    lidos.BaseCalculo = Decimal(grupo, "vBC");
    lidos.Aliquota = Decimal(grupo, "pAliqAplic");
    lidos.ValorIss = Decimal(grupo, "vISSQN");
    lidos.vTotalRet = Decimal(grupo, "vTotalRet");
    lidos.ValorLiquidoNfse = Decimal(grupo, "vLiq");
    NFSe->OutrasInformacoes = RestaurarQuebras(Texto(grupo, "xOutInf"));

    valores.BaseCalculo = lidos.BaseCalculo;
    valores.Aliquota = lidos.Aliquota;
    valores.ValorIss = lidos.ValorIss;
    valores.ValorIssRetido = lidos.ValorIss; // until the DPS says whether it is withheld
    valores.RetencoesFederais = lidos.vTotalRet;
    LerCodigo(valores.tribMun.tpBM, lidos.tpBM, StrTotpBM); // the DPS does not repeat it
    valores.ValorLiquidoNfse = lidos.ValorLiquidoNfse;
    if (NFSe->OutrasInformacoes.empty()) // where version 1.01 has it
        NFSe->OutrasInformacoes = RestaurarQuebras(Texto(no, "xOutInf"));
}

void TNFSeR_PadraoNacional::DerivarValores()
{
    TValores &valores = NFSe->Servico.Valores;
    const TValoresNfse &lidos = NFSe->infNFSe.valores;
    if (valores.BaseCalculo == 0)
        valores.BaseCalculo = lidos.BaseCalculo;
    // The total that the service names has the withheld ISS in it, the sum of the federal taxes has not.
    const double federais = valores.RetencoesFederais == 0
                                ? SomarRetencoesFederais()
                                : std::max(0.0, Arredondar(valores.RetencoesFederais - valores.ValorIssRetido));
    valores.RetencoesFederais = federais;
    const double descontos = valores.DescontoIncondicionado + valores.DescontoCondicionado;
    if (valores.ValorLiquidoNfse == 0)
        valores.ValorLiquidoNfse =
            Arredondar(valores.ValorServicos - federais - valores.OutrasRetencoes - valores.ValorIssRetido - descontos);
    if (valores.ValorTotalNotaFiscal == 0)
        valores.ValorTotalNotaFiscal = Arredondar(valores.ValorServicos - descontos);
}

double TNFSeR_PadraoNacional::SomarRetencoesFederais() const
{
    const TValores &valores = NFSe->Servico.Valores;
    const TContribuicoesRetidas retidas = ContribuicoesRetidas(valores.tribFed.tpRetPisCofins, valores.ValorCsll != 0);
    return Arredondar(valores.ValorInss + valores.ValorIr + (retidas.Pis ? valores.ValorPis : 0) +
                      (retidas.Cofins ? valores.ValorCofins : 0) + (retidas.Csll ? valores.ValorCsll : 0));
}

void TNFSeR_PadraoNacional::DefinirUFDeEmissao()
{
    TinfNFSe &nota = NFSe->infNFSe;
    std::string uf;
    ObterNomeMunicipioUF(NFSe->cLocEmi, uf);
    // An unlisted city: whoever lives there knows the state.
    for (const TEndereco *endereco :
         {&NFSe->Emitente.Endereco, &NFSe->Prestador.Endereco, &NFSe->Tomador.Endereco, &NFSe->Intermediario.Endereco})
        if (uf.empty() && !nota.xLocEmi.empty() && endereco->xMunicipio == nota.xLocEmi)
            uf = endereco->UF;
    if (!uf.empty())
        nota.UFLocEmi = uf;
}
