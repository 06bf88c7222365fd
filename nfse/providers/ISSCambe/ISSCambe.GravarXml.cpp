#include "nfse/providers/ISSCambe/ISSCambe.h"
#include "dfe/DFeTexto.h"
#include "nfse/model/ElementoXml.h"

bool TNFSeW_ISSCambe::GerarXml()
{
    Opcoes.QuebraLinha = "\r\n";
    Opcoes.RetirarEspacos = false;
    TElementoXml declaracao(*this, "declaracaoPrestacaoServico");
    Document.SetRoot(declaracao);
    declaracao.Grupo(GerarRPS());
    declaracao.Grupo(GerarPrestador());
    declaracao.Grupo(GerarTomador());
    declaracao.Grupo(GerarDemaisDados());
    return true;
}

TXmlNode TNFSeW_ISSCambe::GerarRPS()
{
    if (NFSe->IdentificacaoRps.Numero.empty())
        return {};
    TElementoXml no(*this, "RPS");
    no.Texto("RPSNumero", 10, 1, NFSe->IdentificacaoRps.Numero);
    no.Campo(tcDat, "RPSDataEmissao", 1, 10, 1, NFSe->DataEmissao);
    return no;
}

TXmlNode TNFSeW_ISSCambe::GerarPrestador()
{
    TElementoXml no(*this, "dadosPrestador");
    no.Texto("prestadorCMC", 9, 1, NFSe->Prestador.IdentificacaoPrestador.InscricaoMunicipal);
    return no;
}

TXmlNode TNFSeW_ISSCambe::GerarTomador()
{
    const TDadosTomador &t = NFSe->Tomador;
    TElementoXml no(*this, "dadosTomador");
    no.Texto("tipoTomador", 1, 1, FpAOwner->TipoPessoaToStr(t.IdentificacaoTomador.Tipo));
    no.Texto("tomadorCPFCNPJ", 14, 0, t.IdentificacaoTomador.CpfCnpj);
    no.Texto("tomadorInscricaoEstadual", 15, 0, t.IdentificacaoTomador.InscricaoEstadual);
    no.Texto("tomadorCMC", 9, 0, t.IdentificacaoTomador.InscricaoMunicipal);
    no.Texto("tomadorRazaoSocial", 60, 0, t.RazaoSocial);
    no.Texto("tomadorLogradouro", 40, 0, t.Endereco.Endereco);
    no.Texto("tomadorNumero", 6, 0, t.Endereco.Numero);
    no.Texto("tomadorComplemento", 30, 0, t.Endereco.Complemento);
    no.Texto("tomadorBairro", 40, 0, t.Endereco.Bairro);
    no.Texto("tomadorCEP", 8, 0, SoNumeros(t.Endereco.CEP));
    no.Texto("tomadorMunicipio", 9, 0, SoNumeros(t.Endereco.CodigoMunicipio));
    no.Texto("tomadorUF", 2, 0, t.Endereco.UF);
    no.Texto("tomadorEmail", 50, 0, t.Contato.Email);
    no.Campo(tcInt, "tomadorPais", 1, 5, 0, t.Endereco.CodigoPais);
    return no;
}

TXmlNode TNFSeW_ISSCambe::GerarDemaisDados()
{
    const TDadosServico &s = NFSe->Servico;
    const TValores &v = s.Valores;
    TElementoXml no(*this, "demaisDados");
    no.Texto("servicoISS", 9, 1, SoNumeros(s.ItemListaServico));
    no.Texto("codigoObra", 15, 0, NFSe->ConstrucaoCivil.CodigoObra);
    no.Texto("ART", 20, 0, NFSe->ConstrucaoCivil.Art);
    no.Texto("incentivoFiscal", 5, 1, "false");
    no.Texto("optanteSimplesNacional", 5, 1, NFSe->OptanteSimplesNacional == snSim ? "true" : "false");
    no.Campo(FormatoAliq, "aliquota", 1, 6, 1, NormatizarAliquota(v.Aliquota, DivAliq100));
    no.Texto("ISSDevido", 1, 1, FpAOwner->SituacaoTribToStr(NFSe->SituacaoTrib));
    no.Campo(tcInt, "paisPrestacao", 1, 5, 0, s.CodigoPais);
    no.Texto("municipioPrestacao", 9, 0, s.CodigoMunicipio);
    no.Valor("servicoValor", 1, v.ValorServicos);
    no.Valor("valorBaseCalculo", 1, v.BaseCalculo);
    no.Texto("tipoDeducao", 1, 1, "1");
    no.Valor("valorDeducao", 1, v.ValorDeducoes);
    no.Valor("valorIR", 1, v.ValorIr);
    no.Valor("valorPIS", 1, v.ValorPis);
    no.Valor("valorCOFINS", 1, v.ValorCofins);
    no.Valor("valorCSLL", 1, v.ValorCsll);
    no.Valor("valorINSS", 1, v.ValorInss);
    no.Texto("servicoDiscriminacao", 1400, 0, TrocarQuebras(s.Discriminacao));
    return no;
}
