#include "nfse/providers/Prescon/Prescon.h"

#include "dfe/DFeJson.h"
#include "dfe/DFeTexto.h"
#include "nfse/model/NFSeXTabelas.h"

namespace {

std::string Logradouro(const TEndereco &endereco) { return Aparar(endereco.TipoLogradouro + " " + endereco.Endereco); }

double DeducaoMaterial(const TNFSe &n)
{
    if (n.DeducaoMateriais == snSim)
        for (const TDeducaoCollectionItem &deducao : n.Servico.Deducao)
            if (deducao.TipoDeducao == tdMateriais)
                return deducao.ValorDeduzir;
    return 0;
}

} // namespace

bool TNFSeW_Prescon::GerarXml()
{
    const TNFSe &n = *NFSe;
    const TDadosTomador &t = n.Tomador;
    const TEndereco &local = n.ConstrucaoCivil.Endereco;
    const TValores &v = n.Servico.Valores;
    const bool retido = v.IssRetido != stNormal && v.IssRetido != stNenhum;
    const bool devidoNoLocal = retido && n.Servico.ResponsavelRetencao == rtTomador &&
                               t.Endereco.CodigoMunicipio != n.Prestador.Endereco.CodigoMunicipio;

    TJsonValor json;
    json.Definir("im", n.Prestador.IdentificacaoPrestador.InscricaoMunicipal);
    json.Definir("NumeroNota", n.Numero);
    json.Definir("DataEmissao", DataParaTexto(n.DataEmissao, "yyyy-mm-dd"));
    json.Definir("NomeTomador", t.RazaoSocial);
    json.Definir("tipoDocTomador", LetraDoTipoDePessoa(t.IdentificacaoTomador.Tipo));
    json.Definir("documentoTomador", t.IdentificacaoTomador.CpfCnpj);
    json.Definir("InscricaoEstadualTomador", t.IdentificacaoTomador.InscricaoEstadual);
    json.Definir("logradouroTomador", Logradouro(t.Endereco));
    json.Definir("numeroTomador", t.Endereco.Numero);
    json.Definir("complementoTomador", t.Endereco.Complemento);
    json.Definir("bairroTomador", t.Endereco.Bairro);
    json.Definir("cidadeTomador", t.Endereco.xMunicipio);
    json.Definir("ufTomador", t.Endereco.UF);
    json.Definir("PAISTomador", t.Endereco.xPais);
    json.Definir("emailTomador", t.Contato.Email);
    json.Definir("logradouroServico", Logradouro(local));
    json.Definir("CEPTomador", t.Endereco.CEP);
    json.Definir("numeroServico", local.Numero);
    json.Definir("complementoServico", local.Complemento);
    json.Definir("bairroServico", local.Bairro);
    json.Definir("cidadeServico", local.xMunicipio);
    json.Definir("ufServico", local.UF);
    json.Definir("issRetido", retido ? "1" : "0");
    json.Definir("devidoNoLocal", devidoNoLocal ? "1" : "0");
    json.Definir("observacao", n.OutrasInformacoes);
    json.Definir("INSS", v.ValorInss);
    json.Definir("IRPJ", v.ValorIr);
    json.Definir("CSLL", v.ValorCsll);
    json.Definir("COFINS", v.ValorCofins);
    json.Definir("PISPASEP", v.ValorPis);
    json.Definir("CEPServico", local.CEP);
    json.Definir("PAISServico", local.xPais);
    json.Definir("descricao", n.Servico.Discriminacao);
    json.Definir("atividade", FormatarItemServico(n.Servico.ItemListaServico, filsSemFormatacaoSemZeroEsquerda));
    json.Definir("valor", v.ValorServicos);
    json.Definir("aliquota", v.Aliquota);
    json.Definir("deducaoMaterial", DeducaoMaterial(n));
    json.Definir("descontoCondicional", v.DescontoCondicionado);
    json.Definir("descontoIncondicional", v.DescontoIncondicionado);
    json.Definir("valorDeducao", v.ValorDeducoes);
    json.Definir("baseCalculo", v.BaseCalculo);
    json.Definir("valorIss", v.ValorIss);
    json.Definir("valorTotalNota", v.ValorLiquidoNfse);
    json.Definir("tipoEnquadramento", n.OptanteSimplesNacional == snSim ? "N" : n.OptanteMEISimei == snSim ? "E" : "");
    json.Definir("tipoIss", n.FrmRec == frmFixoMensal ? "M" : "F");
    json.Definir("hashMd5", "");
    ConteudoTxt = {"[" + json.Json() + "]"};
    return true;
}
