#include "nfse/layouts/proprios/RegistrosDeNfse.h"

#include "dfe/DFeTexto.h"

void registros::ProcessarMensagemErros(TXmlNode raiz, TNFSeWebserviceResponse &Response, const std::string &tagLista,
                                       const std::string &tagMensagem)
{
    const TXmlNode lista = raiz.LocalName() == tagLista ? raiz : FilhoOuProprio(raiz, tagLista);
    for (const TXmlNode no : Filhos(lista, tagMensagem)) {
        std::string codigo = TextoDoFilho(no, {"codigo", "Codigo"}), texto = TextoDoFilho(no, "Mensagem");
        if (codigo.empty() && texto.empty())
            continue;
        if (texto.empty()) { // the code may hold both: "00242 - Valor inválido"
            texto = codigo;
            if (codigo.starts_with("XSD Error")) {
                codigo = SoNumeros(Trecho(texto, 11, 5));
                texto = Trecho(texto, 16, texto.size());
            } else if (QuantidadeDeCaracteres(codigo) > 5) {
                codigo = Trecho(texto, 1, 5);
                if (SoNumeros(codigo) == codigo)
                    texto = Trecho(texto, 8, texto.size());
                else if (TextoDoFilho(lista, "situacao_codigo_nfse") == "1")
                    codigo = "00000";
            }
        }
        const bool alerta = codigo == "00000" || codigo == "00001";
        (alerta ? Response.Alertas : Response.Erros).New(codigo, texto);
    }
}

void registros::LerMensagens(TXmlNode no, TNFSeWebserviceResponse &Response)
{
    ProcessarMensagemErros(no, Response, "", "mensagem");
    ProcessarMensagemErros(no, Response, "ListaMensagemRetorno", "MensagemRetorno");
}

bool registros::LerDados(TXmlNode no, TXmlNode rps, TNFSeWebserviceResponse &Response, bool consulta)
{
    std::string numero = TextoDoFilho(no, {"numero_nfse", "numero_nfe"});
    if (numero.empty() && consulta)
        numero = TextoDoFilho(no, "numero");
    if (!NumeroInformado(numero))
        return false;
    Response.NumeroNota = numero;
    Response.SerieNota = TextoDoFilho(no, {"serie_nfse", "serie_nfe"});
    Response.Data = TextoParaData(TextoDoFilho(no, "data_nfse") + " " + TextoDoFilho(no, "hora_nfse"));
    if (Response.Data.Vazia())
        Response.Data = TextoParaData(TextoDoFilho(no, "data_hora_conversao"));
    Response.Situacao = TextoDoFilho(no, "situacao_codigo_nfse");
    Response.DescSituacao = TextoDoFilho(no, {"situacao_descricao_nfse", "situacao"});
    Response.Link = RepararLink(TextoDoFilho(no, "link_nfse"));
    Response.Protocolo = Response.CodigoVerificacao =
        TextoDoFilho(no, {"cod_verificador_autenticidade", "codigo_autenticidade"});
    Response.idNota = TextoDoFilho(no, "chave_acesso_nfse_nacional");
    if (const std::string numeroRps = TextoDoFilho(rps, "nro_recibo_provisorio"); !numeroRps.empty()) {
        Response.NumeroRps = numeroRps;
        Response.SerieRps = TextoDoFilho(rps, "serie_recibo_provisorio");
    }
    return true;
}
