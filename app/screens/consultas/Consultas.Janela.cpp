#include "app/screens/consultas/Consultas.Janela.h"

#include "app/dados/Dm.h"
#include "app/emissao/Dmnfse.h"
#include "app/externos/ServicosPublicos.h"
#include "app/geral/Inscricoes.h"
#include "app/geral/Textos.h"
#include "app/screens/comum/Campos.h"
#include "app/screens/comum/Janela.h"
#include "app/screens/consultas/Consultas.h"

#include <QGridLayout>
#include <QLabel>
#include <QListWidget>
#include <QPushButton>

// ---------------------------------------------------------------- both

TConsulta_cnpj::TConsulta_cnpj(const QString &nome, const QString &titulo, TOperador &operador, QWidget *pai)
    : TJanela(titulo, pai), Operador(operador), Grade(new QGridLayout(this))
{
    setObjectName(nome);
    edtcnpj = new TEdit("edtcnpj", TLetras::Maiusculas, 20);
}

QHBoxLayout *TConsulta_cnpj::montar_botoes()
{
    auto *botoes = new QHBoxLayout;
    botoes->addWidget(btconsultar = botao("btconsultar", "C&onsultar", {}, [this] { btconsultarClick(); }));
    botoes->addStretch();
    botoes->addWidget(btconfirmar = botao("btconfirmar", "&Confirmar", {}, [this] { btconfirmarClick(); }));
    botoes->addWidget(btcancelar = botao("btcancelar", "ESC - Cancelar", {}, [this] { reject(); }));
    return botoes;
}

TEdit *TConsulta_cnpj::campo(int linha, int coluna, const QString &rotulo, const QString &nome, int colunas,
                             QString TCadastro_cliente::*parte)
{
    return Campos.emplace_back(mostrar_campo(Grade, linha, coluna, rotulo, nome, colunas), parte).first;
}

void TConsulta_cnpj::mostrar(const TCadastro_cliente &c)
{
    for (const auto &[edit, parte] : Campos)
        edit->setText(c.*parte);
}

void TConsulta_cnpj::recusar(const QString &texto)
{
    Operador.avisar(texto.section('\n', 0, 0), texto.section('\n', 1));
    edtcnpj->setFocus();
    edtcnpj->selectAll();
}

bool TConsulta_cnpj::completo() const { return !edtcnpj->text().trimmed().isEmpty(); }

void TConsulta_cnpj::btconsultarClick()
{
    // What is shown always belongs to the CNPJ that was asked last.
    Achado = {};
    mostrar(Achado);
    if (!completo())
        return recusar("Falta dados para efetuar a consulta !");
    if (!cnpj_valido(edtcnpj->text()))
        return recusar("O CNPJ digitado é inválido !");
    QString motivo;
    try {
        const auto aviso = Operador.aviso("Consultando o CNPJ...", "Aguarde !");
        motivo = consultar();
    } catch (const std::exception &erro) {
        Operador.bip();
        Operador.alerta_detalhe("Não foi possível consultar o CNPJ.", "* * *",
                                QString::fromUtf8(erro.what()).split('\n'));
        edtcnpj->setFocus();
        return;
    }
    if (!motivo.isEmpty())
        return recusar(motivo);
    mostrar(Achado);
    btconfirmar->setFocus();
}

void TConsulta_cnpj::btconfirmarClick()
{
    if (Achado.nome.isEmpty())
        return recusar("Não foi realizada nenhuma consulta !");
    Achado.consultou = true;
    accept();
}

// ---------------------------------------------------------------- federal register

Tfrmconsultacnpjcaptcha::Tfrmconsultacnpjcaptcha(QWidget *pai, TOperador &operador)
    : TConsulta_cnpj("frmconsultacnpjcaptcha", "Consulta CNPJ", operador, pai)
{
    resize(860, 560);
    edtcnpj->AoEntrar = [this] { btconsultarClick(); };
    using C = TCadastro_cliente;
    rotular(Grade, 0, 0, "Digite o CNPJ:", edtcnpj, 3);
    EditTipo = mostrar_campo(Grade, 0, 3, "Tipo de Empresa", "EditTipo", 3);
    EditPorte = mostrar_campo(Grade, 0, 6, "Porte", "EditPorte", 4);
    EditAbertura = mostrar_campo(Grade, 0, 10, "Abertura", "EditAbertura", 2);
    EditRazaoSocial = campo(1, 0, "Razão Social", "EditRazaoSocial", 7, &C::nome);
    campo(1, 7, "Fantasia", "EditFantasia", 5, &C::fantasia);
    campo(2, 0, "Endereço:", "EditEndereco", 7, &C::endereco);
    campo(2, 7, "Número", "EditNumero", 2, &C::numero);
    campo(2, 9, "Complemento", "EditComplemento", 3, &C::complemento);
    campo(3, 0, "Bairro", "EditBairro", 4, &C::bairro);
    campo(3, 4, "Cidade", "EditCidade", 5, &C::cidade);
    campo(3, 9, "UF", "EditUF", 1, &C::uf);
    campo(3, 10, "CEP", "EditCEP", 2, &C::cep);
    campo(4, 0, "Endereço Eletrônico", "EditEmail", 5, &C::email);
    campo(4, 5, "Telefone", "EditTelefone", 4, &C::fone);
    EditSituacao = mostrar_campo(Grade, 4, 9, "Situação", "EditSituacao", 3);
    EditCNAE1 = mostrar_campo(Grade, 5, 0, "CNAE Principal", "EditCNAE1", 12);
    ListCNAE2 = new QListWidget;
    ListCNAE2->setObjectName("ListCNAE2");
    rotular(Grade, 6, 0, "CNAE Secundário(s)", ListCNAE2, 12);
    Grade->setRowStretch(13, 1);
    for (int coluna = 0; coluna < 12; ++coluna)
        Grade->setColumnStretch(coluna, 1);
    Grade->addLayout(montar_botoes(), 14, 0, 1, 12);
    setTabOrder(edtcnpj, btconsultar);
}

QString Tfrmconsultacnpjcaptcha::consultar()
{
    const TEmpresa empresa = consultar_empresa(dm(), edtcnpj->text());
    if (!empresa.encontrada)
        return empresa.motivo;
    Achado = empresa.cadastro;
    Achado.ie.clear(); // this register has none
    edtcnpj->setText(Achado.cnpj);
    EditTipo->setText(empresa.tipo);
    EditPorte->setText(empresa.porte);
    EditAbertura->setText(empresa.abertura);
    EditSituacao->setText(empresa.situacao);
    EditCNAE1->setText(empresa.cnae1);
    ListCNAE2->addItems(empresa.cnae2);
    return {};
}

void Tfrmconsultacnpjcaptcha::mostrar(const TCadastro_cliente &c)
{
    TConsulta_cnpj::mostrar(c);
    if (!c.nome.isEmpty())
        return;
    for (TEdit *edit : {EditTipo, EditPorte, EditAbertura, EditSituacao, EditCNAE1})
        edit->clear();
    ListCNAE2->clear();
}

void consultar_cnpj_receita(const QString &cnpj, TCadastro_cliente &cadastro, QWidget *pai, TOperador &operador)
{
    Tfrmconsultacnpjcaptcha janela(pai, operador);
    janela.edtcnpj->setText(formatar_cnpj(cnpj));
    if (janela.exec() == QDialog::Accepted)
        cadastro = janela.cadastro();
}

// ---------------------------------------------------------------- a state's register

Tfrmbuscacnpjsefaz::Tfrmbuscacnpjsefaz(QWidget *pai, TOperador &operador)
    : TConsulta_cnpj("frmbuscacnpjsefaz", "Consulta CNPJ na SEFAZ", operador, pai)
{
    resize(760, 360);
    edtuf = new TEdit("edtuf", TLetras::Maiusculas, 2);
    edtuf->AoEntrar = [this] { btconsultarClick(); };
    Grade->addWidget(novo_titulo("Consultar CNPJ na SEFAZ"), 0, 0, 1, 12);
    using C = TCadastro_cliente;
    rotular(Grade, 1, 0, "CNPJ", edtcnpj, 4);
    rotular(Grade, 1, 4, "UF", edtuf, 1);
    campo(1, 5, "RG/Insc.Estadual", "edtie", 7, &C::ie);
    edtnome = campo(2, 0, "Nome", "edtnome", 7, &C::nome);
    campo(2, 7, "Nome fantasia / Apelido", "edtfantasia", 5, &C::fantasia);
    campo(3, 0, "CEP", "edtcep", 2, &C::cep);
    campo(3, 2, "Endereço", "edtendereco", 6, &C::endereco);
    campo(3, 8, "Número", "edtnumero", 2, &C::numero);
    campo(3, 10, "Complemento", "edtcomplemento", 2, &C::complemento);
    campo(4, 0, "Bairro", "edtbairro", 6, &C::bairro);
    campo(4, 6, "Cidade", "edtcidade", 6, &C::cidade);
    for (int coluna = 0; coluna < 12; ++coluna)
        Grade->setColumnStretch(coluna, 1);
    Grade->setRowStretch(10, 1);
    Grade->addLayout(montar_botoes(), 11, 0, 1, 12);
}

bool Tfrmbuscacnpjsefaz::completo() const { return TConsulta_cnpj::completo() && !edtuf->text().trimmed().isEmpty(); }

QString Tfrmbuscacnpjsefaz::consultar()
{
    const std::string uf = edtuf->text().toStdString();
    dmnfse().configurar_componente_nfse(dm());
    if (!dmnfse().nfe.ConsultaCadastroOferecida(uf))
        return "A SEFAZ de " + edtuf->text() + " não oferece a consulta de cadastro.";
    const TNFe::TConsultaCadastro consulta =
        dmnfse().nfe.ConsultaCadastro(uf, so_documento(edtcnpj->text()).toStdString());
    if (consulta.InfCad.empty())
        return "A SEFAZ de " + edtuf->text() + " respondeu: " + q(consulta.xMotivo);
    const auto texto = [](const std::string &valor) { return q(valor).toUpper(); };
    const TNFe::TContribuinte &c = consulta.InfCad.front();
    Achado.cnpj = formatar_cnpj(edtcnpj->text());
    Achado.uf = edtuf->text();
    Achado.ie = texto(c.IEAtual);
    Achado.nome = texto(c.xNome);
    Achado.fantasia = texto(c.xFant);
    Achado.endereco = texto(c.xLgr);
    Achado.numero = texto(c.nro);
    Achado.complemento = texto(c.xCpl);
    Achado.bairro = texto(c.xBairro);
    Achado.cidade = texto(c.xMun);
    // Sent as a number by some states, without the zero in front.
    Achado.cep = c.CEP.empty() ? QString() : formatar_cep(q(c.CEP).rightJustified(8, '0'));
    return {};
}

void consultar_cnpj_sefaz(const QString &cnpj, const QString &uf, TCadastro_cliente &cadastro, QWidget *pai,
                          TOperador &operador)
{
    Tfrmbuscacnpjsefaz janela(pai, operador);
    janela.edtcnpj->setText(cnpj);
    janela.edtuf->setText(uf);
    if (janela.exec() == QDialog::Accepted)
        cadastro = janela.cadastro();
}
