#include "nfse/providers/ISSBarueri/ISSBarueri.h"
#include "dfe/DFeTexto.h"

#include <algorithm>
#include <cmath>
#include <mutex>

namespace {

constexpr std::string_view SemTributacao = "VN";
constexpr int CodigoLocalDoBrasil = 1; // in the city's own list

// ---- Fields. Each gives exactly its width, in characters.

// A line break would end the record.
std::string SemControles(std::string_view valor)
{
    std::string texto(valor);
    std::ranges::replace_if(
        texto, [](unsigned char c) { return c < ' ' || c == 0x7F; }, ' ');
    return texto;
}

std::string Brancos(std::size_t largura) { return std::string(largura, ' '); }
std::string Texto(std::size_t largura, std::string_view valor)
{
    return CompletarADireita(SemControles(valor), largura);
}
std::string ADireita(std::size_t largura, std::string_view valor)
{
    return CompletarAEsquerda(SemControles(valor), largura);
}
std::string Numero(std::size_t largura, std::string_view valor) { return ZerosAEsquerda(SemControles(valor), largura); }
std::string Numero(std::size_t largura, std::int64_t valor) { return ZerosAEsquerda(valor, largura); }
std::string Data(TDataHora data) { return Texto(8, DataParaTexto(data, "yyyymmdd")); }

std::int64_t Centavos(double valor) { return std::llround(Arredondar(valor) * 100); }
std::string Valor(std::int64_t centavos) { return Numero(15, centavos); }

std::string Se(bool condicao, const std::string &campo)
{
    return condicao ? campo : Brancos(QuantidadeDeCaracteres(campo));
}

std::string Juntar(std::initializer_list<std::string> campos)
{
    std::string registro;
    for (const std::string &campo : campos)
        registro += campo;
    return registro;
}

std::string Endereco(const TEndereco &endereco)
{
    return Juntar({
        Texto(75, endereco.Endereco),
        Texto(9, endereco.Numero),
        Texto(30, endereco.Complemento),
        Texto(40, endereco.Bairro),
        Texto(40, endereco.xMunicipio),
        Texto(2, endereco.UF),
        Texto(8, SoNumeros(endereco.CEP)),
    });
}

// The records 3 of an invoice: the withheld taxes, and under "VN" what is no part of the service's price.
std::vector<std::pair<std::string_view, std::int64_t>> OutrosValores(const TValores &v)
{
    std::vector<std::pair<std::string_view, std::int64_t>> valores;
    for (const auto &[codigo, valor, informar] :
         std::initializer_list<std::tuple<std::string_view, double, TnfseSimNao>>{
             {"01", v.ValorIr, v.RetidoIr},
             {"02", v.ValorPis, v.RetidoPis},
             {"03", v.ValorCofins, v.RetidoCofins},
             {"04", v.ValorCsll, v.RetidoCsll},
             {"05", v.ValorCpp, v.RetidoCpp},
             {SemTributacao, v.ValorDespesasNaoTributaveis, snSim}})
        if (informar == snSim && valor > 0)
            valores.emplace_back(codigo, Centavos(valor));
    return valores;
}

std::int64_t Retencoes(const TValores &v)
{
    std::int64_t total = 0;
    for (const auto &[codigo, centavos] : OutrosValores(v))
        total += codigo == SemTributacao ? 0 : centavos;
    return total;
}

bool ServicoNoExterior(const TDadosServico &servico)
{
    const int pais = servico.CodigoPais;
    return pais != CodigoLocalDoBrasil &&
           (TNFSeWClass::NoExterior(pais, servico.Endereco.UF) || TNFSeWClass::NoExterior(pais, servico.UFPrestacao));
}

std::string SemZerosAEsquerda(std::string_view numero)
{
    const std::string texto = Aparar(numero);
    return texto.substr(std::min(texto.size(), texto.find_first_not_of('0')));
}

} // namespace

// ---------------------------------------------------------------- the file

bool barueri::LayoutPMB004(const TConfigGeral &configuracao) { return configuracao.Params.TemParametro("PMB004"); }

// Year (2), day of the year (3), second of the day (5) and a counter (1).
std::string barueri::NovaIdentificacaoRemessa()
{
    static std::mutex trava;
    static std::int64_t ultima = 0;
    const TDataHora agora = TDataHora::Agora();
    const std::int64_t dia = agora.Ano() % 100 * 1000 + agora.DiaDoAno();
    const std::int64_t segundo = agora.Hora() * 3600 + agora.Minuto() * 60 + agora.Segundo();
    const std::lock_guard guarda(trava);
    ultima = std::max(ultima + 1, (dia * 100000 + segundo) * 10);
    return Numero(11, ultima);
}

std::string barueri::RegistroTipo1(const TConfigGeral &configuracao, std::string_view inscricao,
                                   std::string_view remessa)
{
    return Juntar({"1", Texto(7, SoLetrasENumeros(inscricao)), LayoutPMB004(configuracao) ? "PMB004" : "PMB002",
                   Numero(11, remessa)});
}

std::string barueri::RegistroTipo9(const std::string &linhas, const std::vector<const TNFSe *> &notas)
{
    std::int64_t servicos = 0, outros = 0;
    for (const TNFSe *nota : notas) {
        servicos += Centavos(nota->Servico.Valores.ValorServicos);
        for (const auto &[codigo, centavos] : OutrosValores(nota->Servico.Valores))
            outros += centavos;
    }
    return Juntar({"9", linhas, Valor(servicos), Valor(outros)});
}

// ---------------------------------------------------------------- one RPS

bool TNFSeW_ISSBarueri::GerarXml()
{
    const bool cancelado = NFSe->StatusRps == srCancelado;
    if (cancelado) {
        NFSe->IdentificacaoRemessa = barueri::NovaIdentificacaoRemessa();
        ConteudoTxt.push_back(barueri::RegistroTipo1(FpAOwner->ConfigGeral,
                                                     NFSe->Prestador.IdentificacaoPrestador.InscricaoMunicipal,
                                                     NFSe->IdentificacaoRemessa));
    }
    GerarRegistroTipo2();
    GerarRegistroTipo3();
    if (barueri::LayoutPMB004(FpAOwner->ConfigGeral)) {
        GerarRegistroTipo4();
        GerarRegistroTipo5();
    }
    if (cancelado)
        ConteudoTxt.push_back(barueri::RegistroTipo9(Texto(7, std::to_string(ConteudoTxt.size() + 1)), {NFSe}));
    return true;
}

// The comments give the position of each field.
void TNFSeW_ISSBarueri::GerarRegistroTipo2()
{
    const TDadosServico &servico = NFSe->Servico;
    const TDadosTomador &tomador = NFSe->Tomador;
    const std::string documento = SoLetrasENumeros(tomador.IdentificacaoTomador.CpfCnpj, true);
    const bool cancelado = NFSe->StatusRps == srCancelado;
    const std::string motivo = Numero(2, NFSe->CodigoCancelamento);
    // Of the cancellations only that by substitution names an RPS.
    const bool comRps = !cancelado || motivo == "03";
    const std::string rps = comRps ? SemZerosAEsquerda(NFSe->IdentificacaoRps.Numero) : "";
    const std::string nota = cancelado ? std::to_string(TextoParaInteiro(NFSe->Numero)) : "";
    const std::string serie = SemCorte("Série do RPS", NFSe->IdentificacaoRps.Serie, 4);
    const std::string atividade = SemCorte("Código de Atividade", servico.CodigoTributacaoMunicipio, 9);
    const std::string pais = TomadorDeOutroPais() ? Pais("do tomador", tomador.Endereco.CodigoPais) : Brancos(3);
    const char *local = ServicoNoExterior(servico)                                 ? "3"
                        : servico.CodigoMunicipio == FpAOwner->ConfigGeral.CodIBGE ? "1"
                                                                                   : "2";

    ConteudoTxt.push_back(Juntar({
        "2",                                                            // 1
        "RPS  ",                                                        // 2
        Texto(4, serie),                                                // 7
        Brancos(5),                                                     // 11 series of the invoice
        "000" + Numero(7, SemCorte("Número do RPS", rps, 7)),           // 16
        Data(NFSe->DataEmissaoRps),                                     // 26
        "000000",                                                       // 34 time
        cancelado ? "C" : "E",                                          // 40
        Se(cancelado, motivo),                                          // 41
        Se(cancelado, Numero(7, SemCorte("Número da NFS-e", nota, 7))), // 43
        Brancos(5),                                                     // 50
        Se(cancelado, Data(NFSe->DataEmissao)),                         // 55
        Se(cancelado, Texto(180, NFSe->MotivoCancelamento)),            // 63
        Texto(9, atividade),                                            // 243
        local,                                                          // 252
        servico.PrestadoEmViasPublicas ? "1" : "2",                     // 253
        Endereco(servico.Endereco),                                     // 254
        Numero(6, 1),                                   // 458 quantity: the city multiplies the amount by it
        Valor(Centavos(servico.Valores.ValorServicos)), // 464
        Brancos(5),                                     // 479
        Valor(Retencoes(servico.Valores)),              // 484
        documento.size() >= 11 ? "2" : "1",             // 499 Brazilian or foreign
        pais,                                           // 500
        "2",                                            // 503 no export
        documento.size() > 11 ? "2" : "1",              // 504 CNPJ or CPF
        ADireita(14, documento),                        // 505
        Texto(60, tomador.RazaoSocial),                 // 519
        Endereco(tomador.Endereco),                     // 579
        Texto(152, tomador.Contato.Email),              // 783
        Brancos(6 + 15 + 15),                           // 935 number, amount and form of payment of a bill
        Texto(1000, QuebrarDiscriminacao(comRps)),      // 971
    }));
}

void TNFSeW_ISSBarueri::GerarRegistroTipo3()
{
    for (const auto &[codigo, centavos] : OutrosValores(NFSe->Servico.Valores))
        ConteudoTxt.push_back(Juntar({"3", std::string(codigo), Valor(centavos)}));
}

bool TNFSeW_ISSBarueri::TomadorDeOutroPais() const
{
    return TomadorNoExterior() && NFSe->Tomador.Endereco.CodigoPais != CodigoLocalDoBrasil;
}

// A cancellation only repeats what the city has.
std::string TNFSeW_ISSBarueri::Pais(std::string_view deQue, int codigoPais)
{
    const int iso = CodigoPaisToCodigoISO(codigoPais);
    if (iso == 0 && NFSe->StatusRps != srCancelado)
        ListaDeAlertas.push_back(Formatar("informe o país %s.", {deQue}));
    return Numero(3, iso);
}

void TNFSeW_ISSBarueri::GerarRegistroTipo4()
{
    const TDadosServico &servico = NFSe->Servico;
    const TEndereco &tomador = NFSe->Tomador.Endereco;
    const std::string &nif = NFSe->Tomador.IdentificacaoTomador.Nif;
    const TgIBSCBS &gIBSCBS = NFSe->IBSCBS.valores.trib.gIBSCBS;
    const bool exterior = ServicoNoExterior(servico), tomadorNoExterior = TomadorDeOutroPais();
    const std::string pais = exterior ? Pais("da prestação do serviço", servico.CodigoPais) : Brancos(3);
    const bool meEpp = NFSe->OptanteSN == osnOptanteMEEPP;

    ConteudoTxt.push_back(Juntar({
        "4",                                                                  // 1
        Texto(1, OptanteSNToStr(NFSe->OptanteSN)),                            // 2
        Se(meEpp, Texto(1, RegimeApuracaoSNToStr(NFSe->RegimeApuracaoSN))),   // 3
        pais,                                                                 // 4
        Texto(7, servico.CodigoMunicipio),                                    // 7
        Texto(7, tomador.CodigoMunicipio),                                    // 14
        ADireita(40, nif),                                                    // 21
        Numero(9, SoNumeros(servico.CodigoNBS)),                              // 61
        Se(tomadorNoExterior, ADireita(11, tomador.CEP)),                     // 70
        Se(tomadorNoExterior, ADireita(60, tomador.xMunicipio)),              // 81
        Se(!nif.empty(), Texto(1, vincPrestToStr(servico.comExt.vincPrest))), // 141
        Brancos(30),                                                          // 142
        Se(exterior, ADireita(11, servico.Endereco.CEP)),                     // 172
        Se(exterior, ADireita(60, servico.Endereco.xMunicipio)),              // 183
        ADireita(255, servico.Evento.xNome),                                  // 243
        Data(servico.Evento.dtIni),                                           // 498
        Data(servico.Evento.dtFim),                                           // 506
        Brancos(1),                                                           // 514 reason of a substitution
        Numero(6, NFSe->IBSCBS.cIndOp),                                       // 515
        Numero(6, gIBSCBS.cClassTrib),                                        // 521
        Texto(3, CSTIBSCBSParaTexto(gIBSCBS.CST)),                            // 527
        Texto(1, indFinalToStr(NFSe->IBSCBS.indFinal)),                       // 530
        Texto(1, indDestToStr(NFSe->IBSCBS.indDest)),                         // 531
    }));
}

void TNFSeW_ISSBarueri::GerarRegistroTipo5()
{
    const TIBSCBSDPS &IBSCBS = NFSe->IBSCBS;
    ConteudoTxt.push_back(Juntar({
        "5",                                                                     // 1
        ADireita(2, CredPresParaTexto(IBSCBS.valores.trib.gIBSCBS.cCredPres)),   // 2
        Numero(1, EnteGovParaTexto(IBSCBS.tpEnteGov)),                           // 4
        Texto(1, tpOperGovNFSeToStr(IBSCBS.tpOper)),                             // 5
        Brancos(50),                                                             // 6 an invoice referred to
        Brancos(8 + 150) + "000",                                                // 56 a leased good
        "0",                                                                     // 217 no donation
        "2",                                                                     // 218 not foreign
        Se(IBSCBS.indDest == idTomadorAdquirenteIguais, CamposDoDestinatario()), // 219
    }));
}

std::string TNFSeW_ISSBarueri::CamposDoDestinatario() const
{
    const TDadosdaPessoa &dest = NFSe->IBSCBS.dest;
    const Tender &ender = dest.ender;
    std::string uf;
    return Juntar({
        Numero(14, SoLetrasENumeros(dest.CNPJCPF, true)),          // 219
        ADireita(60, dest.xNome),                                  // 233
        ADireita(75, ender.xLgr),                                  // 293
        ADireita(9, ender.nro),                                    // 368
        ADireita(30, ender.xCpl),                                  // 377
        ADireita(40, ender.xBairro),                               // 407
        ADireita(40, ObterNomeMunicipioUF(ender.endNac.cMun, uf)), // 447
        Numero(7, ender.endNac.cMun),                              // 487
        ADireita(2, ender.UF),                                     // 494
        Numero(3, CodigoPaisToCodigoISO(ender.endExt.cPais)),      // 496
        Numero(8, SoNumeros(ender.endNac.CEP)),                    // 499
        ADireita(80, dest.email),                                  // 507
        ADireita(40, dest.NIF),                                    // 587
        ADireita(11, ender.endExt.xEstProvReg),                    // 627
        ADireita(60, ender.endExt.cEndPost),                       // 638
    });
}

// At most 13 lines of 100 characters. "|" parts them, so the text itself may hold none. It need not be whole
// where it only repeats that of an issued invoice, which could otherwise not be cancelled.
std::string TNFSeW_ISSBarueri::QuebrarDiscriminacao(bool inteira)
{
    constexpr std::size_t Largura = 100, MaximoDeLinhas = 13;
    std::string texto = Trocar(TrocarQuebras(NFSe->Servico.Discriminacao), "|", " ");
    texto = Trocar(Trocar(texto, "\r\n", "\n"), "\r", "\n");
    texto.erase(texto.find_last_not_of(" \n") + 1);

    std::string quebrada;
    std::size_t linhas = 0;
    for (const std::string &paragrafo : Dividir(texto, '\n'))
        for (const std::string &linha : DividirEmPartes(paragrafo, Largura))
            if (++linhas <= MaximoDeLinhas)
                quebrada += (linhas > 1 ? "|" : "") + linha;
    if (!inteira)
        return quebrada;
    if (linhas > MaximoDeLinhas)
        ListaDeAlertas.push_back("Discriminação do Serviço: o layout de Barueri aceita até 13 linhas.");
    return SemCorte("Discriminação do Serviço", quebrada, 1000);
}

std::string TNFSeW_ISSBarueri::SemCorte(std::string_view campo, const std::string &valor, std::size_t largura)
{
    if (QuantidadeDeCaracteres(valor) > largura)
        ListaDeAlertas.push_back(
            Formatar("%s: o layout de Barueri aceita até %s caracteres.", {campo, std::to_string(largura)}));
    return valor;
}
