// The issued invoice, which some cities want from the company instead of the DPS alone.

#include "nfse/layouts/national/PadraoNacional.GravarXml.h"

#include "dfe/DFeTexto.h"

TXmlNode TNFSeW_PadraoNacional::GerarXmlNFSe()
{
    FpVersao = VersaoNFSeToStr(VersaoNFSe);
    TXmlNode no = CriarRaiz("NFSe");
    no.AppendChild(GerarXMLInfNFSe());
    return no;
}

std::string TNFSeW_PadraoNacional::GerarChaveNFSe() const
{
    const std::string &numero = NFSe->IdentificacaoRps.Numero;
    const std::int64_t codigo = TextoParaInteiro(NFSe->infNFSe.nDFSe.empty() ? numero : NFSe->infNFSe.nDFSe, 1);
    std::string chave = ZerosAEsquerda(MunicipioDoEmitente(), 7) + "1" + TipoEDocumento(DocumentoDoEmitente()) +
                        ZerosAEsquerda(numero, 13) + DataParaTexto(DataHoraEmissao(), "yymm") +
                        ZerosAEsquerda(codigo, 9);
    chave += std::to_string(DigitoModulo11(chave));
    return chave;
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLInfNFSe()
{
    TinfNFSe &nota = NFSe->infNFSe;
    const std::string &numero = NFSe->IdentificacaoRps.Numero;
    std::string uf;

    int municipio = 0;
    std::string nomeMunicipio;
    if (nota.cLocIncid > 0) {
        municipio = nota.cLocIncid;
        nomeMunicipio = nota.xLocIncid;
    } else if (nota.IBSCBS.cLocalidadeIncid > 0) {
        municipio = nota.IBSCBS.cLocalidadeIncid;
        nomeMunicipio = nota.IBSCBS.xLocalidadeIncid;
    } else if (NFSe->Servico.MunicipioIncidencia > 0) {
        municipio = NFSe->Servico.MunicipioIncidencia;
    } else {
        municipio = static_cast<int>(TextoParaInteiro(NFSe->Prestador.Endereco.CodigoMunicipio));
    }
    if (nomeMunicipio.empty())
        nomeMunicipio = ObterNomeMunicipioUF(municipio, uf);

    // The list has the law's items, whose code is the beginning of the national one.
    const std::string &servico = NFSe->Servico.ItemListaServico;
    std::string descricao = ItemListaServicoDescricao(servico);
    if (descricao.empty())
        descricao = ItemListaServicoDescricao(SoNumeros(servico).substr(0, 4));

    TXmlNode no = CreateElement("infNFSe");
    if (const std::string &atributo = FpAOwner->ConfigGeral.Identificador; !atributo.empty())
        no.SetAttribute(atributo, IDNFSeVazio ? std::string() : "NFS" + GerarChaveNFSe());
    no.AppendChild(AddNode(tcStr, "#1", "xLocEmi", 1, 150, 1, ObterNomeMunicipioUF(ObterCodigoMunicipioEmissao(), uf)));
    no.AppendChild(
        AddNode(tcStr, "#1", "xLocPrestacao", 1, 150, 1, ObterNomeMunicipioUF(NFSe->Servico.CodigoMunicipio, uf)));
    no.AppendChild(AddNode(tcStr, "#1", "nNFSe", 1, 13, 1, NrOcorrnNFSe == -1 ? "0" : numero));
    no.AppendChild(AddNode(tcStr, "#1", "cLocIncid", 7, 7, 1, municipio));
    no.AppendChild(AddNode(tcStr, "#1", "xLocIncid", 1, 150, 0, nomeMunicipio));
    no.AppendChild(AddNode(tcStr, "#1", "xTribNac", 1, 600, 1, descricao));
    no.AppendChild(AddNode(tcStr, "#1", "xNBS", 1, 600, 0, nota.xNBS));
    no.AppendChild(GerarVersaoDoAplicativo());
    no.AppendChild(AddNode(tcStr, "#1", "ambGer", 1, 1, 1, "1"));
    no.AppendChild(AddNode(tcStr, "#1", "tpEmis", 1, 1, 1, "2"));
    no.AppendChild(AddNode(tcInt, "#1", "cStat", 1, 3, 1, 100));
    const TDataHora processamento = nota.dhProc.Vazia() ? DataHoraEmissao() : nota.dhProc;
    no.AppendChild(
        AddNode(tcStr, "#1", "dhProc", 25, 25, 1, DataHoraComFuso(processamento, NFSe->Prestador.Endereco.UF)));
    no.AppendChild(AddNode(tcStr, "#1", "nDFSe", 1, 9, 1, nota.nDFSe.empty() ? numero : nota.nDFSe));
    no.AppendChild(GerarXMLEmitente());
    no.AppendChild(GerarXMLValoresNFSe());
    if (VersaoNFSe == ve101)
        no.AppendChild(AddNode(tcStr, "#1", "xOutInf", 1, 2000, 0, NFSe->OutrasInformacoes));
    if (TemIBSCBS(NFSe->IBSCBS)) {
        if (nota.IBSCBS.cLocalidadeIncid == 0) {
            nota.IBSCBS.cLocalidadeIncid = municipio;
            nota.IBSCBS.xLocalidadeIncid = nomeMunicipio;
        }
        no.AppendChild(GerarXMLIBSCBSNFSe(nota.IBSCBS));
    }
    no.AppendChild(GerarXMLDPS());
    return no;
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLEmitente()
{
    const TDadosPrestador &prestador = NFSe->Prestador;
    const TDadosTomador &tomador = NFSe->Tomador;
    const TDadosIntermediario &intermediario = NFSe->Intermediario;
    TXmlNode no = CreateElement("emit");
    const auto gerar = [&](const TIdentificacao &identificacao, const std::string &nome, const std::string &fantasia,
                           const TContato &contato) {
        GerarIdentificacao(no, identificacao);
        no.AppendChild(AddNode(tcStr, "#1", "xNome", 1, 300, 0, nome));
        no.AppendChild(AddNode(tcStr, "#1", "xFant", 1, 150, 0, fantasia));
        no.AppendChild(GerarXMLEnderecoEmitente());
        GerarContato(no, contato);
    };
    if (NFSe->tpEmit == tePrestador)
        gerar(prestador.IdentificacaoPrestador, prestador.RazaoSocial, prestador.NomeFantasia, prestador.Contato);
    else if (NFSe->tpEmit == teTomador)
        gerar(tomador.IdentificacaoTomador, tomador.RazaoSocial, tomador.NomeFantasia, tomador.Contato);
    else
        gerar(intermediario.Identificacao, intermediario.RazaoSocial, {}, intermediario.Contato);
    return no;
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLEnderecoEmitente()
{
    const TEndereco &endereco = NFSe->tpEmit == tePrestador ? NFSe->Prestador.Endereco
                                : NFSe->tpEmit == teTomador ? NFSe->Tomador.Endereco
                                                            : NFSe->Intermediario.Endereco;
    TXmlNode no = CreateElement("enderNac");
    GerarLogradouro(no, endereco);
    no.AppendChild(AddNode(tcStr, "#1", "cMun", 7, 7, 1, endereco.CodigoMunicipio));
    no.AppendChild(AddNode(tcStr, "#1", "UF", 2, 2, 1, endereco.UF));
    no.AppendChild(GerarCEP(endereco));
    return no;
}

TXmlNode TNFSeW_PadraoNacional::GerarXMLValoresNFSe()
{
    const TValores &valores = NFSe->Servico.Valores;
    const TValoresNfse &calculados = NFSe->infNFSe.valores;
    const TtribMun &tribMun = valores.tribMun;
    TXmlNode no = CreateElement("valores");
    no.AppendChild(AddNode(tcDe2, "#1", "vCalcDR", 1, 15, 0, valores.ValorDeducoes));
    if (tribMun.tpBM != tbNenhum) {
        const double reducao = tribMun.tpBM == tbIsencao          ? 0
                               : tribMun.tpBM == tbReducaoBCvalor ? tribMun.vRedBCBM
                                                                  : tribMun.pRedBCBM;
        no.AppendChild(AddNode(tcStr, "#1", "tpBM", 1, 1, 0, tpBMToStr(tribMun.tpBM)));
        no.AppendChild(AddNode(tcDe2, "#1", "vCalcBM", 1, 15, 0, reducao));
    }
    no.AppendChild(AddNode(tcDe2, "#1", "vBC", 1, 15, 0, valores.BaseCalculo));
    no.AppendChild(AddNode(tcDe2, "#1", "pAliqAplic", 1, 3, 0, valores.Aliquota));
    no.AppendChild(AddNode(tcDe2, "#1", "vISSQN", 1, 15, 0, valores.ValorIss));
    no.AppendChild(AddNode(tcDe2, "#1", "vTotalRet", 1, 15, 0,
                           calculados.vTotalRet > 0 ? calculados.vTotalRet : valores.ValorIssRetido));
    no.AppendChild(AddNode(tcDe2, "#1", "vLiq", 1, 15, 1,
                           calculados.ValorLiquidoNfse > 0 ? calculados.ValorLiquidoNfse : valores.ValorLiquidoNfse));
    if (VersaoNFSe == ve100)
        no.AppendChild(AddNode(tcStr, "#1", "xOutInf", 1, 2000, 0, NFSe->OutrasInformacoes));
    return no;
}
