#include "nfse/providers/Infisc/Infisc.h"
#include "dfe/DFeTexto.h"
#include "nfse/layouts/proprios/LinhasDeTexto.h"
#include "nfse/model/ElementoXml.h"

namespace {

constexpr std::size_t MaximoDaLista = 999;

// A CPF, CNPJ or postal code.
std::string SemPontuacao(std::string_view codigo) { return SoLetrasENumeros(codigo, true); }

std::string ChaveDeReferencia(const TNFSe &nota)
{
    const int uf = CodigoUF(nota.Prestador.Endereco.UF);
    return std::to_string(uf == 0 ? -1 : uf) +
           ZerosAEsquerda(SemPontuacao(nota.Prestador.IdentificacaoPrestador.CpfCnpj), 14) + nota.ModeloNFSe +
           ZerosAEsquerda(Maiusculas(nota.SeriePrestacao), 3) + ZerosAEsquerda(nota.Numero, 9) +
           ZerosAEsquerda(nota.cNFSe, 9);
}

const char *RegimeTributario(TnfseRegimeEspecialTributacao regime)
{
    if (regime == retNenhum || regime == retLucroReal || regime == retLucroPresumido)
        return "3";
    return regime == retMicroempresarioEmpresaPP ? "2" : "1";
}

// The description with the class of the service, which one that was read has already, behind the code of the service.
std::string DescricaoComClasse(const TItemServicoCollectionItem &item)
{
    const std::string codigo = item.CodServ + " - ", classe = " (Class.: " + item.ItemListaServico + ")";
    const std::string descricao = item.Descricao.substr(item.Descricao.starts_with(codigo) ? codigo.size() : 0);
    return item.ItemListaServico.empty() || descricao.ends_with(classe) ? descricao : descricao + classe;
}

// A long text is as many elements as it needs.
void TextoEmPartes(TElementoXml &no, std::string_view nome, std::size_t tamanho, std::string_view texto)
{
    if (!texto.empty())
        for (const std::string &parte : DividirEmLinhas(texto, tamanho))
            no.Texto(nome, 100, 1, parte);
}

} // namespace

bool TNFSeW_Infisc::GerarXml()
{
    if (NFSe->Numero.empty()) // it is the company that numbers the NFS-e
        NFSe->Numero = NFSe->IdentificacaoRps.Numero;
    NFSe->InfID.ID = NFSe->Numero;
    NFSe->refNF = ChaveDeReferencia(*NFSe);

    TXmlNode raiz = CreateElement("NFS-e");
    Document.SetRoot(raiz);
    raiz.AppendChild(GerarInfNFSe());
    return true;
}

TXmlNode TNFSeW_Infisc::GerarInfNFSe()
{
    TXmlNode infNFSe = CreateElement("infNFSe");
    infNFSe.SetAttribute("versao", FpAOwner->ConfigWebServices.VersaoDados);
    TElementoXml no(*this, infNFSe);
    no.Grupo(GerarIdentificacao());
    no.Grupo(GerarPrestador());
    no.Grupo(GerarTomador());
    if (!NFSe->ConstrucaoCivil.Endereco.Endereco.empty())
        no.Grupo(GerarDadosObra());
    if (!NFSe->Transportadora.xCpfCnpjTrans.empty())
        no.Grupo(GerarTransportadora());
    GerarDetalhes(no);
    if (Layout11() && NFSe->Despesa.Count() > 0)
        no.Grupo(GerarDespesas());
    no.Grupo(GerarTotal());
    if (NFSe->CondicaoPagamento.Parcelas.Count() > 0)
        no.Grupo(GerarParcelas());
    if (Layout11()) {
        no.Texto("infAdicLT", 100, 1, NFSe->Servico.MunicipioIncidencia);
        TextoEmPartes(no, "infAdic", 250, NFSe->OutrasInformacoes);
        no.Texto("infAdicAT", 1, 1, NFSe->infAdicAT == snSim ? "1" : "0");
    } else if (!Aparar(NFSe->OutrasInformacoes).empty()) {
        no.Grupo(GerarObservacoes());
    }
    return no;
}

TXmlNode TNFSeW_Infisc::GerarIdentificacao()
{
    TElementoXml no(*this, "Id");
    no.Campo(tcInt, "cNFS-e", 1, 9, 1, NFSe->cNFSe);
    no.Texto("natOp", 50, No100(1), NaturezaOperacaoToStr(NFSe->NaturezaOperacao));
    no.Texto("mod", 2, 1, NFSe->ModeloNFSe);
    no.Texto("serie", 2, 1, NFSe->SeriePrestacao);
    no.Texto("nNFS-e", 9, 1, NFSe->Numero);
    no.Texto("dEmi", 10, 1, DataParaTexto(NFSe->DataEmissao, "yyyy-mm-dd"));
    no.Texto("hEmi", 10, 1, DataParaTexto(NFSe->DataEmissao, "hh:mm"));
    no.Texto("tpNF", 1, 1, "1");
    no.Texto("cMunFG", 7, No100(1), NFSe->Servico.CodigoMunicipio);
    no.Texto("refNF", 39, 1, NFSe->refNF);
    no.Texto("tpImp", 1, 1, "1");
    no.Texto("tpEmis", 1, 1, TipoEmissaoToStr(NFSe->TipoEmissao));
    if (!Layout11()) {
        no.Texto("anulada", 1, 1, "N");
        return no;
    }
    no.Texto("cancelada", 1, 1, NFSe->StatusRps == srCancelado ? "S" : "N");
    no.Texto("canhoto", 1, 1, CanhotoToStr(NFSe->Canhoto));
    no.Texto("ambienteEmi", 1, 1, Ambiente == taProducao ? "1" : "2");
    no.Texto("formaEmi", 1, 1, "2");
    no.Texto("empreitadaGlobal", 1, 1, EmpreitadaGlobalToStr(NFSe->EmpreitadaGlobal));
    no.Campo(tcInt, "codRPS", 0, 1, 0, NFSe->id_sis_legado);
    no.Texto("rps", 1, 0, NFSe->IdentificacaoRps.Numero);
    no.Texto("serierps", 1, 0, NFSe->IdentificacaoRps.Serie);
    no.Texto("dataEmissaoRpsPapel", 1, 0, DataParaTexto(NFSe->DataEmissaoRps, "yyyy-mm-dd"));
    no.Texto("enviarEmail", 1, 0, "N");
    no.Texto("cLocPrestacao", 15, 1, NFSe->Prestador.Endereco.CodigoMunicipio);
    no.Campo(tcInt, "cPaisPrestacao", 1, 4, 1, NFSe->Prestador.Endereco.CodigoPais);
    return no;
}

TXmlNode TNFSeW_Infisc::GerarPrestador()
{
    const TDadosPrestador &prestador = NFSe->Prestador;
    TElementoXml no(*this, Layout11() ? "prest" : "emit");
    no.Texto("CNPJ", 14, 1, SemPontuacao(prestador.IdentificacaoPrestador.CpfCnpj));
    no.Texto("xNome", 100, 1, prestador.RazaoSocial);
    no.Texto("xFant", 60, 0, prestador.NomeFantasia);
    no.Texto("IM", 15, 1, prestador.IdentificacaoPrestador.InscricaoMunicipal);
    no.Texto("xEmail", 50, No11(0), prestador.Contato.Email);
    no.Texto("xSite", 50, No11(0), prestador.Contato.xSite);
    no.Grupo(GerarEndereco("end", prestador.Endereco, 1));
    no.Texto("fone", 100, 1, SoNumeros(prestador.Contato.Telefone));
    no.Texto("IE", 15, 0, prestador.IdentificacaoPrestador.InscricaoEstadual);
    no.Texto("regimeTrib", 1, 1, RegimeTributario(NFSe->RegimeEspecialTributacao));
    return no;
}

TXmlNode TNFSeW_Infisc::GerarTomador()
{
    const TDadosTomador &tomador = NFSe->Tomador;
    const std::string documento = SemPontuacao(tomador.IdentificacaoTomador.CpfCnpj);
    TElementoXml no(*this, "TomS");
    no.Texto(documento.size() == 11 ? "CPF" : "CNPJ", 14, 1, documento);
    no.Texto("xNome", 100, 0, tomador.RazaoSocial);
    if (TEndereco endereco = tomador.Endereco; !endereco.Endereco.empty()) {
        if (endereco.CodigoPais == 0)
            endereco.CodigoPais = CodigoDoBrasil;
        if (endereco.xPais.empty())
            endereco.xPais = "Brasil";
        no.Grupo(GerarEndereco("ender", endereco, 0));
    }
    no.Texto("xEmail", 100, 0, tomador.Contato.Email);
    no.Texto("IE", 15, 0, tomador.IdentificacaoTomador.InscricaoEstadual);
    no.Texto("IM", 15, 0, tomador.IdentificacaoTomador.InscricaoMunicipal);
    no.Texto("fone", 100, 0, SoNumeros(tomador.Contato.Telefone));
    std::string uf;
    if (const std::string nome = ObterNomeMunicipioUF(NFSe->Servico.MunicipioIncidencia, uf); !nome.empty())
        no.Texto("Praca", 60, No100(1), nome + "-" + uf);
    return no;
}

TXmlNode TNFSeW_Infisc::GerarEndereco(std::string_view nome, const TEndereco &endereco, int ocorrencias)
{
    TElementoXml no(*this, nome);
    no.Texto("xLgr", 100, ocorrencias, endereco.Endereco);
    no.Texto("nro", 15, ocorrencias, endereco.Numero);
    no.Texto("xCpl", 100, 0, endereco.Complemento);
    no.Texto("xBairro", 100, ocorrencias, endereco.Bairro);
    no.Texto("cMun", 7, ocorrencias, endereco.CodigoMunicipio);
    no.Texto("xMun", 60, ocorrencias, endereco.xMunicipio);
    no.Texto("UF", 2, ocorrencias, endereco.UF);
    no.Texto("CEP", 8, ocorrencias, SemPontuacao(endereco.CEP));
    no.Campo(tcInt, "cPais", 1, 10, ocorrencias, endereco.CodigoPais);
    no.Texto("xPais", 100, ocorrencias, endereco.xPais);
    return no;
}

TXmlNode TNFSeW_Infisc::GerarDadosObra()
{
    const TDadosConstrucaoCivil &obra = NFSe->ConstrucaoCivil;
    TElementoXml no(*this, "dadosDaObra");
    no.Texto("xLogObra", 100, 1, obra.Endereco.Endereco);
    no.Texto("xComplObra", 100, 1, obra.Endereco.Complemento);
    no.Texto("vNumeroObra", 6, 1, obra.Endereco.Numero);
    no.Texto("xBairroObra", 100, 1, obra.Endereco.Bairro);
    no.Texto("xCepObra", 8, 1, SemPontuacao(obra.Endereco.CEP));
    no.Texto("cCidadeObra", 7, 1, obra.Endereco.CodigoMunicipio);
    no.Texto("xCidadeObra", 60, 1, obra.Endereco.xMunicipio);
    no.Texto("xUfObra", 2, 1, obra.Endereco.UF);
    no.Campo(tcInt, "cPaisObra", 1, 10, 1, obra.Endereco.CodigoPais);
    no.Texto("xPaisObra", 100, 1, obra.Endereco.xPais);
    no.Texto("numeroArt", 12, 0, obra.Art);
    no.Texto("numeroCei", 12, 0, obra.nCei);
    no.Texto("numeroProj", 15, 0, obra.nProj);
    no.Texto("numeroMatri", 15, 0, obra.nMatri);
    return no;
}

TXmlNode TNFSeW_Infisc::GerarTransportadora()
{
    const TDadosTransportadora &t = NFSe->Transportadora;
    TElementoXml no(*this, "transportadora");
    no.Texto("xNomeTrans", 100, 1, t.xNomeTrans);
    no.Texto("xCpfCnpjTrans", 14, 1, SemPontuacao(t.xCpfCnpjTrans));
    no.Texto("xInscEstTrans", 15, 1, t.xInscEstTrans);
    no.Texto("xPlacaTrans", 7, 1, t.xPlacaTrans);
    no.Texto("xEndTrans", 100, 1, t.xEndTrans);
    no.Campo(tcInt, "cMunTrans", 1, 7, 1, t.cMunTrans);
    no.Texto("xMunTrans", 60, 1, t.xMunTrans);
    no.Texto("xUfTrans", 2, 1, t.xUFTrans);
    no.Campo(tcInt, "cPaisTrans", 1, 4, 1, t.cPaisTrans);
    no.Texto("xPaisTrans", 100, 1, t.xPaisTrans);
    no.Campo(tcInt, "vTipoFreteTrans", 1, 1, 1, FreteToStr(t.vTipoFreteTrans));
    return no;
}

void TNFSeW_Infisc::GerarDetalhes(TElementoXml &infNFSe)
{
    int n = 0;
    for (const TItemServicoCollectionItem &item : NFSe->Servico.ItemServico) {
        TElementoXml det(*this, "det");
        det.Texto("nItem", 2, 1, ++n);
        det.Grupo(GerarServico(item));
        if (item.ValorISSST > 0)
            det.Grupo(GerarISSST(item));
        if (TemIBSCBS(NFSe->IBSCBS) || !NFSe->IBSCBS.cIndOp.empty())
            det.Grupo(GerarXMLIBSCBS(NFSe->IBSCBS));
        infNFSe.Grupo(det);
    }
    VerificarOcorrencias("#54", "det", NFSe->Servico.ItemServico.Count(), MaximoDaLista);
}

TXmlNode TNFSeW_Infisc::GerarServico(const TItemServicoCollectionItem &item)
{
    const TDadosServico &servico = NFSe->Servico;
    // In the Simples Nacional the tax is stated also when it is zero.
    const int imposto = NFSe->RegimeEspecialTributacao == retSimplesNacional || NFSe->OptanteSimplesNacional == snSim;

    TElementoXml no(*this, "serv");
    no.Texto("cServ", 2, 1, item.CodServ);
    no.Texto("cLCServ", 4, No11(0), SoNumeros(item.CodLCServ)); // a number cannot be empty
    no.Texto("xServ", 12, 1, DescricaoComClasse(item));
    no.Texto("localTributacao", 4, No11(1), servico.MunicipioIncidencia);
    no.Texto("localVerifResServ", 4, No11(1), "1");
    no.Texto("uTrib", 6, 1, item.Unidade);
    no.Valor("qTrib", 1, item.Quantidade);
    no.Campo(Layout11() ? tcDe4 : tcDe3, "vUnit", 1, 15, 1, item.ValorUnitario);
    no.Valor("vServ", 0, item.ValorTotal);
    no.Valor("vDesc", 0, item.DescontoIncondicionado);
    no.Valor("vDed", No11(0), item.ValorDeducoes);
    if (item.ValorISSST == 0)
        no.Valor("vBCISS", imposto, item.BaseCalculo);
    no.Valor("pISS", imposto, item.Aliquota);
    no.Valor("vISS", imposto, item.ValorISS);
    no.Valor("pRed", 0, item.AliqReducao);
    no.Valor("vRed", 0, item.ValorReducao);
    GerarRetencoesDoItem(no, item);
    no.Valor("totalAproxTribServ", 1, item.totalAproxTribServ);
    if (item.ValorPIS > 0 || item.ValorCOFINS > 0)
        no.Texto("tpRetPisCofins", 1, No11(1), tpRetPisCofinsToStr(servico.Valores.tribFed.tpRetPisCofins));
    no.Campo(tcStr, "cNBS", 9, 9, 0, servico.CodigoNBS);
    return no;
}

void TNFSeW_Infisc::GerarRetencoesDoItem(TElementoXml &serv, const TItemServicoCollectionItem &item) const
{
    if (Layout11()) {
        const auto reter = [&](const char *nomeDaBase, double base, const std::string &nome, double aliquota,
                               double valor) {
            if (valor <= 0)
                return;
            serv.Valor(nomeDaBase, 1, base);
            serv.Valor("pRet" + nome, 1, aliquota);
            serv.Valor("vRet" + nome, 1, valor);
        };
        reter("vBCINSS", item.ValorBCINSS, "INSS", item.AliqRetINSS, item.ValorINSS);
        reter("vBCRetIR", item.ValorBCRetIRRF, "IR", item.AliqRetIRRF, item.ValorIRRF);
        reter("vBCCOFINS", item.ValorBCCOFINS, "COFINS", item.AliqRetCOFINS, item.ValorCOFINS);
        reter("vBCCSLL", item.ValorBCCSLL, "CSLL", item.AliqRetCSLL, item.ValorCSLL);
        reter("vBCPISPASEP", item.ValorBCPIS, "PISPASEP", item.AliqRetPIS, item.ValorPIS);
        return;
    }
    const auto reter = [&](const std::string &nome, const char *descricao, double valor) {
        if (valor <= 0)
            return;
        serv.Texto("xRet" + nome, 100, 1, descricao);
        serv.Valor("vRet" + nome, 1, valor);
    };
    if (item.ValorINSS > 0)
        serv.Valor("vRetINSS", 1, item.ValorINSS);
    reter("IRF", "Retenção IRRF", item.ValorIRRF);
    reter("Lei10833-PIS-PASEP", "Retenção PIS", item.ValorPIS);
    reter("Lei10833-COFINS", "Retenção COFINS", item.ValorCOFINS);
    reter("Lei10833-CSLL", "Retenção CSLL", item.ValorCSLL);
}

TXmlNode TNFSeW_Infisc::GerarISSST(const TItemServicoCollectionItem &item)
{
    TElementoXml no(*this, "ISSST");
    no.Valor("vRedBCST", No11(1), 0);
    no.Valor("vBCST", No11(0), item.BaseCalculo);
    no.Campo(tcDe2, "pISSST", 1, 5, No11(0), item.AliqISSST);
    no.Valor("vISSST", 0, item.ValorISSST);
    return no;
}

TXmlNode TNFSeW_Infisc::GerarDespesas()
{
    TElementoXml lista(*this, "despesas");
    for (const TDespesaCollectionItem &despesa : NFSe->Despesa) {
        TElementoXml no(*this, "despesa");
        no.Texto("nItemDesp", 100, 1, despesa.nItemDesp);
        no.Texto("xDesp", 100, 1, despesa.xDesp);
        no.Campo(tcDat, "dDesp", 1, 15, 1, despesa.dDesp);
        no.Valor("vDesp", 1, despesa.vDesp);
        lista.Grupo(no);
    }
    VerificarOcorrencias("#54", "despesa", NFSe->Despesa.Count(), MaximoDaLista);
    return lista;
}

TXmlNode TNFSeW_Infisc::GerarTotal()
{
    const TValores &v = NFSe->Servico.Valores;
    TElementoXml no(*this, "total");
    no.Valor("vReemb", No100(1), 0);
    no.Valor("vServ", 0, v.ValorServicos);
    no.Valor("vDesc", 0, v.DescontoIncondicionado);
    no.Valor("vOutro", No100(0), v.OutrosDescontos);
    no.Valor("vtNF", 1, v.ValorServicos);
    no.Valor("vtLiq", 1, v.ValorLiquidoNfse);
    no.Valor("totalAproxTrib", 0, v.totalAproxTrib);
    if (v.ValorIr + v.ValorPis + v.ValorCofins + v.ValorCsll + v.ValorInss > 0)
        no.Grupo(GerarRetencoes());
    no.Valor("vtLiqFaturas", No11(0), v.ValorLiquidoNfse);
    no.Grupo(GerarISS());
    return no;
}

TXmlNode TNFSeW_Infisc::GerarRetencoes()
{
    const TValores &v = NFSe->Servico.Valores;
    const std::tuple<const char *, const char *, const char *, double> retencoes[] = {
        {"xRetIRF", "Retenção IRRF", "vRetIR", v.ValorIr},
        {"xRetLei10833-PIS-PASEP", "Retenção PIS", "vRetPISPASEP", v.ValorPis},
        {"xRetLei10833-COFINS", "Retenção COFINS", "vRetCOFINS", v.ValorCofins},
        {"xRetLei10833-CSLL", "Retenção CSLL", "vRetCSLL", v.ValorCsll},
        {"xRetINSS", "Retenção INSS", "vRetINSS", v.ValorInss},
    };
    TElementoXml no(*this, "Ret");
    for (const auto &[nomeDaDescricao, descricao, nome, valor] : retencoes)
        if (valor > 0) {
            no.Texto(nomeDaDescricao, 100, No100(1), descricao);
            no.Valor(nome, 1, valor);
        }
    return no;
}

TXmlNode TNFSeW_Infisc::GerarISS()
{
    const TValores &v = NFSe->Servico.Valores;
    TElementoXml no(*this, "ISS");
    if (v.IssRetido == stNormal) {
        double base = 0, imposto = 0;
        for (const TItemServicoCollectionItem &item : NFSe->Servico.ItemServico) {
            base += item.BaseCalculo;
            imposto += item.ValorISS;
        }
        no.Valor("vBCISS", 0, base);
        no.Valor("vISS", 0, imposto);
    } else if (v.IssRetido == stRetencao) {
        no.Valor("vBCSTISS", 0, v.ValorServicos);
        no.Valor("vSTISS", 0, v.ValorIssRetido);
    }
    return no;
}

TXmlNode TNFSeW_Infisc::GerarParcelas()
{
    const TParcelasCollection &parcelas = NFSe->CondicaoPagamento.Parcelas;
    const char *nome = Layout11() ? "fat" : "dup";
    TElementoXml lista(*this, Layout11() ? "faturas" : "cobr");
    int n = 0;
    for (const TParcelasCollectionItem &parcela : parcelas) {
        TElementoXml no(*this, nome);
        no.Texto("nItem", 9, No11(1), ++n);
        no.Texto(Layout11() ? "nFat" : "nDup", 9, 1, parcela.Parcela);
        no.Campo(tcDat, "dVenc", 1, 10, 1, parcela.DataVencimento);
        no.Valor(Layout11() ? "vFat" : "vDup", 1, parcela.Valor);
        no.Texto("bBol", 1, No100(1), "2");
        lista.Grupo(no);
    }
    VerificarOcorrencias("#54", nome, parcelas.Count(), MaximoDaLista);
    return lista;
}

TXmlNode TNFSeW_Infisc::GerarObservacoes()
{
    TElementoXml no(*this, "Observacoes");
    TextoEmPartes(no, "xinf", 100, Aparar(NFSe->OutrasInformacoes));
    return no;
}
