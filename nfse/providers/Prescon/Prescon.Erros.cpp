#include "nfse/providers/Prescon/Prescon.h"

#include "dfe/DFeTexto.h"

namespace {

using TLinha = std::pair<std::string_view, std::string_view>;

// clang-format off
constexpr TLinha CamposAusentes[] = {
    {"S001", "im"}, {"S002", "NumeroNota"}, {"S003", "DataEmissao"}, {"S004", "NomeTomador"},
    {"S005", "tipoDocTomador"}, {"S006", "documentoTomador"}, {"S007", "InscricaoEstadualTomador"},
    {"S008", "logradouroTomador"}, {"S009", "numeroTomador"}, {"S010", "complementoTomador"},
    {"S011", "bairroTomador"}, {"S012", "cidadeTomador"}, {"S013", "ufTomador"}, {"S014", "PAISTomador"},
    {"S015", "emailTomador"}, {"S016", "logradouroServico"}, {"S017", "CEPTomador"}, {"S018", "numeroServico"},
    {"S019", "complementoServico"}, {"S020", "bairroServico"}, {"S021", "cidadeServico"}, {"S022", "ufServico"},
    {"S023", "issRetido"}, {"S025", "observação"}, {"S026", "INSS"}, {"S027", "IRPJ"}, {"S028", "CSLL"},
    {"S029", "COFINS"}, {"S030", "PISPASEP"}, {"S031", "CEPServico"}, {"S032", "PAISServico"}, {"S033", "descrição"},
    {"S034", "atividade"}, {"S035", "valor"}, {"S037", "deducaoMaterial"},
};
// clang-format on

// "%s" is the number of the invoice, which follows the two letters of the code.
constexpr TLinha Descricoes[] = {
    {"L001", "Usuário ou senha inválidos. Verificar com o responsável do uso do sistema se os dados de usuário e senha "
             "estão corretos"},
    {"L002", "Erro interno. Entrar em contato com o suporte da Prescon Informaática."},
    {"S000", "Erro na estrutura do JSON"},
    {"DT", "Erro na sequência das Data onde %s é o número da NF. Verificar com o responsável pela geração do arquivo "
           "JSON se data de emissão está de forma sequencial."},
    {"NF", "Erro na sequência das Notas Fiscais onde %s é o número da NF. Verificar com o responsável pela geração do  "
           "arquivo JSON se a numeração das notas fiscais estão de forma sequencial."},
    {"S9999", "Erro no formato do arquivo enviado. Verificar se o JSON enviado está de acordo, com os campos definidos "
              "na documentação."},
    {"S045", "Consta numeração no arquivo enviado que já foi gravada no banco de dados. Verificar o arquivo enviado, "
             "se as numerações contidas no JSON enviado encontram-se gravadas no sistema"},
    {"ATV", "Consta no arquivo enviado notas onde o código de atividade mencionada não pertence a empresa. Verificar "
            "as atividades que podem ser utilizadas no envio, no menu->Relatórios->Minhas Atividades, do sistema Web."},
};

} // namespace

std::string Prescon::ObterDescricaoErro(std::string_view retorno)
{
    std::string_view codigo = SemEspacosAoRedor(retorno.substr(0, retorno.find('-'))), numero;
    if ((codigo.starts_with("DT") || codigo.starts_with("NF")) && TextoParaInteiro(codigo.substr(2), -1) >= 0) {
        numero = codigo.substr(2);
        codigo = codigo.substr(0, 2);
    }
    for (const auto &[chave, campo] : CamposAusentes)
        if (chave == codigo)
            return Formatar("Campo %s não encontrado no arquivo JSON", {campo});
    for (const auto &[chave, descricao] : Descricoes)
        if (chave == codigo)
            return Formatar(descricao, {numero});
    if (IgualSemCaixa(codigo, "ERRO"))
        return "Ocorreu um erro no provedor, sem retorno do motivo. Entre em contato com o provedor.";
    return {};
}
