#include "nfse/providers/XTRTecnologia/XTRTecnologia.h"

#include "dfe/DFeTexto.h"

void TNFSeR_XTRTecnologia::LerAtividade(const TJsonValor &atividade)
{
    TLeitor::LerAtividade(atividade);
    NFSe->Servico.xItemListaServico.clear();
}

bool TNFSeR_XTRTecnologia::LerJsonRps(const TJsonValor &json)
{
    if (!json.Tem("nrrps"))
        return TLeitor::LerJsonRps(json);
    TNFSe &n = *NFSe;
    TDadosServico &s = n.Servico;
    n.IdentificacaoRps.Numero = json["nrrps"].Texto();
    n.DataEmissao = TextoParaData(json["data_emissao"].Texto());
    n.Competencia = TDataHora::De(json["ano"].Inteiro(), json["mes"].Inteiro(), 1);
    n.OutrasInformacoes = json["obs"].Texto();
    n.ConstrucaoCivil.CodigoObra = json["codigo_obra"].Texto();
    n.ConstrucaoCivil.Art = json["nr_art"].Texto();
    s.ItemListaServico = NormatizarItemListaServico(json["cod_issqn"].Texto());
    s.CodigoCnae = json["cod_cnae"].Texto();
    s.MunicipioPrestacaoServico = json["local"].Texto();
    s.Valores.ValorServicos = json["valor_nota"].Decimal();
    for (const auto &[nome, campo] : xtr::Valores)
        s.Valores.*campo = json[nome].Decimal();
    LerCodigo(n.TipoTributacaoRPS, json["modalidade"].Texto(), &INFSeXProvider::StrToTipoTributacaoRPS);
    if (json["modalidade"].Texto().empty() && s.Valores.ValorIss == 0) // immunity has no code
        n.TipoTributacaoRPS = ttTribnoMunImune;
    DefinirIssNaoDevido();
    LerTomador(json);
    for (const TJsonValor &servico : json["itens"]) {
        TItemServicoCollectionItem &item = s.ItemServico.New();
        item.Descricao = servico["descricao"].Texto();
        item.ValorTotal = servico["valor_total"].Decimal();
        item.Tributavel = servico["tributavel"].Texto() == "N" ? snNao : snSim;
    }
    return true;
}

void TNFSeR_XTRTecnologia::LerTomador(const TJsonValor &json)
{
    TDadosTomador &t = NFSe->Tomador;
    t.RazaoSocial = json["nome_tomador"].Texto();
    t.IdentificacaoTomador.InscricaoMunicipal = json["tinscricao"].Texto();
    t.IdentificacaoTomador.CpfCnpj = json["tcnpjcpf"].Texto();
    t.Endereco.Endereco = json["tlogradouro"].Texto();
    t.Endereco.Numero = json["tnumero"].Texto();
    t.Endereco.Complemento = json["tcomplemento"].Texto();
    t.Endereco.Bairro = json["tbairro"].Texto();
    t.Endereco.xMunicipio = json["tcidade"].Texto();
    t.Endereco.UF = json["tuf"].Texto();
    if (const int cep = json["tcep"].Inteiro())
        t.Endereco.CEP = ZerosAEsquerda(cep, 8);
    t.Contato.Email = json["temail"].Texto();
    t.Contato.Telefone = json["tfone"].Texto();
}
