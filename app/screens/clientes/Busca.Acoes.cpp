#include "app/screens/clientes/Busca.Acoes.h"

#include "app/dados/Clientes.h"
#include "app/geral/Inscricoes.h"
#include "app/geral/Operador.h"
#include "app/geral/Textos.h"
#include "dfe/XmlDocument.h"

int importar_emitente_nfe(TBanco &banco, TOperador &operador, const std::string &xml)
{
    TXmlDocument documento;
    std::string causa;
    try {
        documento.LoadFromXml(xml);
    } catch (const std::exception &erro) {
        causa = "\n" + std::string(erro.what());
    }
    // As it was sent, or with the tax office's protocol around it.
    const TXmlNode emitente = Filho(Filho(NoOuFilho(documento.Root(), "NFe"), "infNFe"), "emit");
    const TXmlNode endereco = Filho(emitente, "enderEmit");
    const auto ler = [](TXmlNode no, const char *nome) { return aparado(Filho(no, nome).Content()); };
    const QString cnpj = ler(emitente, "CNPJ"), cnpj_ou_cpf = cnpj.isEmpty() ? ler(emitente, "CPF") : cnpj;
    if (cnpj_ou_cpf.isEmpty())
        throw std::runtime_error("O arquivo escolhido não é uma NF-e com emitente." + causa);

    if (const int registrado = localizar_cliente(banco, cnpj_ou_cpf)) {
        operador.alerta("O emitente desta NF-e já está no cadastro.");
        return registrado;
    }
    TCliente novo;
    novo.nome = ler(emitente, "xNome");
    novo.fantasia = ler(emitente, "xFant");
    novo.endereco = ler(endereco, "xLgr");
    novo.numero = ler(endereco, "nro");
    novo.complemento = ler(endereco, "xCpl");
    novo.bairro = ler(endereco, "xBairro");
    const QString cep = so_numeros(ler(endereco, "CEP"));
    novo.cep = cep.isEmpty() ? cep : zeros_esquerda(cep.toLongLong(), 8);
    novo.cidade = ler(endereco, "xMun");
    novo.uf = ler(endereco, "UF");
    novo.cnpj = formatar_documento(cnpj_ou_cpf);
    novo.ie = ler(emitente, "IE");
    novo.fone = ler(endereco, "fone");
    novo.fornecedor = true;
    return inserir_cliente(banco, novo);
}
