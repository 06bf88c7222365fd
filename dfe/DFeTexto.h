#pragma once

#include "dfe/DFeDataHora.h"

#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

// Texts are UTF-8. Lengths, positions and widths count characters, never bytes.

// ---- Markup. Each level of markup around a value escapes it once. ----

// A value that is joined into a message built as text: "&", "<", ">" become references.
std::string ValorXml(std::string_view valor);
// <nome atributos>valor</nome>, the value escaped.
std::string Elemento(std::string_view nome, std::string_view valor, std::string_view atributos = {});
// The same, or nothing for an empty value.
std::string ElementoOpcional(std::string_view nome, std::string_view valor);
std::string ElementoData(std::string_view nome, TDataHora data, std::string_view formato = "yyyy-mm-dd");
// An element around content that is XML already; attribute texts begin with a blank.
std::string GrupoXml(const std::string &nome, const std::string &conteudo, const std::string &atributos = {});
// "<" and ">" only; "&" and quotes stay.
std::string EscaparMenorMaior(std::string_view texto);
// A whole document as the text of an element: the receiver gets it back as it was after decoding once.
std::string EmbutirComoTexto(std::string_view documento);
// Repairs the bare "&" and "<" of an answer and drops what XML forbids. References and CDATA stay.
std::string EscaparEComercial(std::string_view texto);
// Turns the documents that an answer carries as text into markup, and the names of HTML's letters into letters. Every
// value says afterwards what it said before, in CDATA too; JSON stays as it is.
// decodificar = false: the five special characters become references. Texts are UTF-8, so the last flag has no effect.
std::string ConverterEntidadesXml(std::string_view texto, bool decodificar, bool utf8 = true);
std::string ConverterEntidadesXml(std::string_view texto); // decodes
// Without the XML declarations that stand outside CDATA.
std::string RetirarDeclaracoesXml(std::string_view texto);
std::string RestaurarEscapes(std::string_view texto); // "&lt;", "&gt;", "&quot;"
// An address read from an answer: many services escape its "&" once too often.
std::string RepararLink(std::string_view link);
std::string EnvolverEmCDATA(std::string_view texto);
std::string RetirarCDATA(std::string_view texto); // a value that needed it is escaped instead
std::string RetirarPrefixos(std::string_view texto);
std::string RetirarPrefixosInformados(std::string_view texto, const std::vector<std::string> &prefixos); // "ns1:"
// Without the blanks and line breaks before and after each tag; those inside a value stay.
std::string RetirarEspacosEntreTags(std::string_view texto);
// "<br>" becomes ";". Line breaks and TABs go from between tags and become a blank inside one; those of a value stay.
std::string LimparQuebrasDeLinha(std::string_view texto);
std::string ApagarDeclaracaoXml(std::string_view texto, bool todas);
std::string ApagarDeclaracaoXml(std::string_view texto); // the first
std::string ExtrairDeclaracaoXml(std::string_view texto);
// With an UTF-8 declaration in front; JSON and text layouts stay as they are.
std::string GarantirXmlUTF8(std::string_view texto);
// Cleans an answer: its declaration is replaced, and only markup gets one.
std::string ConverterXmlParaUTF8(std::string_view texto);
bool TemMarcacaoXml(std::string_view texto);
bool TextoEhJson(std::string_view texto); // by its first and last sign
bool TextoEhPDF(std::string_view texto);
// True when the text could stand inside an element, declarations aside.
bool XmlBemFormado(std::string_view conteudo);
// A plain text, JSON or HTML error as a list of messages.
std::string ListaDeMensagem(std::string_view texto, std::string_view codigo = {}, std::string_view raiz = "a");
// What an HTML page sent in place of an answer says in this piece of it, as a list of messages. Where it says nothing
// the result is a bare page, which a client reports with its HTTP status.
std::string MensagemDaPagina(std::string_view trecho);
// For a trace or a message: "***" in place of every element, attribute, form field, JSON member, parameter or header
// with a secret name (passwords, tokens and keys, and the names given), also of a request quoted in the text, and in
// place of every given value of six characters or more, however it is escaped.
std::string OcultarSegredos(std::string_view texto, const std::vector<std::string> &nomes = {},
                            const std::vector<std::string> &valores = {});
// For an XML or JSON document that is read again: only its own fields with a secret name change.
std::string OcultarCamposSecretos(std::string_view documento, const std::vector<std::string> &nomes = {});

// ---- Elements of a document held as text ----

std::string ConteudoDoElemento(std::string_view texto, std::string_view nome, bool comTags = false,
                               bool aceitarPrefixo = false, bool ignorarCaixa = false);
std::string ConteudoDaRaiz(std::string_view xml);
// The next four work on the first element of that local name and return the text as it is when there is none.
std::string Reembrulhar(std::string_view texto, std::string_view nome, std::string_view atributos = {});
std::string InserirNoElemento(std::string_view texto, std::string_view nome, std::string_view parte,
                              bool noFim = false);
std::string RemoverElemento(std::string_view texto, std::string_view nome);
std::string InserirAntes(std::string_view texto, std::string_view marca, std::string_view parte);
std::string TextoEntre(std::string_view texto, std::string_view inicio, std::string_view fim);
std::string ObterIdElemento(std::string_view xml, std::string_view elemento, std::string_view atributo = "Id");

// ---- Texts ----

std::string LimparTexto(bool RetirarEspacos, std::string_view texto, bool RetirarAcentos,
                        std::string_view QuebraLinha = ";", bool TrocarQuebra = true);
std::string RemoverAcentos(std::string_view texto);
std::string RemoverQuebras(std::string_view texto);
std::string SoNumeros(std::string_view texto);
std::string SoLetrasENumeros(std::string_view texto, bool maiusculas = false);
std::string CompletarADireita(std::string_view texto, std::size_t n, char preenchimento = ' ');
std::string CompletarAEsquerda(std::string_view texto, std::size_t n, char preenchimento = ' ');
std::string ZerosAEsquerda(std::string_view texto, std::size_t n);
std::string ZerosAEsquerda(std::int64_t numero, std::size_t n);
// Part of a text from a position that counts from 1, trimmed.
std::string Trecho(std::string_view texto, std::size_t posicao, std::size_t n);
std::size_t QuantidadeDeCaracteres(std::string_view texto);
std::string CortarCaracteres(std::string_view texto, std::size_t n); // the first n characters
std::string UltimosCaracteres(std::string_view texto, std::size_t n);
// Pieces of n characters, the last one shorter; "" gives one empty piece.
std::vector<std::string> DividirEmPartes(std::string_view texto, std::size_t n);

std::string Aparar(std::string_view texto); // without blanks and control characters around it
std::string_view SemEspacosAoRedor(std::string_view texto);
std::string Minusculas(std::string_view texto); // accented Latin letters too
std::string Maiusculas(std::string_view texto);
bool IgualSemCaixa(std::string_view a, std::string_view b);
bool ContemSemCaixa(std::string_view texto, std::string_view parte);
std::string Trocar(std::string_view texto, std::string_view de, std::string_view para); // every occurrence
std::string TrocarSemCaixa(std::string_view texto, std::string_view de, std::string_view para);
std::vector<std::string> Dividir(std::string_view texto, char separador); // parts are not trimmed; "" gives none
// Each "%s" takes the next value.
std::string Formatar(std::string_view modelo, std::initializer_list<std::string_view> valores);

// ---- Numbers ----

// Half away from zero, after taking the value to 15 significant figures: 1.005 gives 1.01.
double Arredondar(double valor, int casas = 2);
// "0" is a figure always written, "#" one written when needed: "0.00##", "#.00". No grouping.
std::string DecimalParaTexto(double valor, std::string_view formato = "0.00", std::string_view separador = ".");
// 15 significant figures, without exponent and closing zeros.
std::string NumeroParaTexto(double valor, std::string_view separador = ".");
// Tolerant: a text that does not convert gives the default. Decimals take "." and ",", the last one separates.
std::int64_t TextoParaInteiro(std::string_view texto, std::int64_t padrao = 0);
double TextoParaDecimal(std::string_view texto, double padrao = 0);

// ---- Bytes ----

// A text from outside: by its byte-order mark, the encoding of its XML declaration, the given charset, else UTF-8 when
// valid, else Windows-1252.
std::string DeBytes(std::string_view bytes, std::string_view charset = {});
// The way back: in the encoding that the text's own XML declaration names, else UTF-8.
std::string ParaBytes(std::string_view texto);
std::string ParaAnsi(std::string_view texto); // Windows-1252, "?" for what it lacks
bool Utf8Valido(std::string_view bytes);
std::string CodificarUrl(std::string_view texto);
std::string AutorizacaoBasic(std::string_view usuario, std::string_view senha);
// Letters, numerals, "-", "_" and "."; anything else is dropped, so that no name leaves its folder.
std::string NomeDeArquivoSeguro(std::string_view nome);

// ---- Codes ----

// Of a code without punctuation, with weights that grow from the right. A letter counts by its place after "0".
int DigitoModulo11(std::string_view codigo, int pesoMaximo = 9);
std::string ExtrairChaveDoId(std::string_view id);
int ExtrairUFDaChave(std::string_view chave);
std::string SiglaUF(int codigo);      // unlisted: empty
int CodigoUF(std::string_view sigla); // unlisted: 0
std::string AjustarDigitoCodigoMunicipio(std::string_view codigo);
