#include "nfse/providers/ISSFortaleza/ISSFortaleza.h"

#include "nfse/model/NFSeXTabelas.h"

bool TNFSeR_ISSFortaleza::LerXmlRps(TXmlNode raiz)
{
    const bool lido = TNFSeR_ABRASFv1::LerXmlRps(raiz);
    LerGruposNacionais(Filho(raiz, "InfRps"));
    return lido;
}

void TNFSeR_ISSFortaleza::LerInfNfse(TXmlNode no)
{
    TNFSeR_ABRASFv1::LerInfNfse(no);
    LerGruposNacionais(Filho(no, "InfNfse"));
}

void TNFSeR_ISSFortaleza::LerGruposNacionais(TXmlNode no)
{
    LerXMLIBSCBSDPS(Filho(no, NomeIBSCBS("IBSCBS")), NFSe->IBSCBS);
    LerXMLComercioExterior(no);
    int &moeda = NFSe->Servico.comExt.tpMoeda;
    moeda = CodigoISOToCodigoMoeda(moeda);
}

void TNFSeR_ISSFortaleza::LerConstrucaoCivil(TXmlNode no)
{
    TNFSeR_ABRASFv1::LerConstrucaoCivil(no);
    LerEnderecoDoLocal(Filho(no, "ConstrucaoCivil"), NFSe->ConstrucaoCivil.Endereco);
}

void TNFSeR_ISSFortaleza::LerAtividadeEvento(TXmlNode no)
{
    const TXmlNode grupo = Filho(no, "Eventos");
    TEvento &evento = NFSe->Servico.Evento;
    evento.xNome = Texto(grupo, "NomeEvento");
    evento.dtIni = ObterConteudo(Filho(grupo, "DataInicioEvento"), tcDat);
    evento.dtFim = ObterConteudo(Filho(grupo, "DataFimEvento"), tcDat);
    evento.idAtvEvt = Texto(grupo, "IdentificacaoEvento");
    LerEnderecoDoLocal(grupo, evento.Endereco);
}

// Of the works or the event, where state and postal code may be spelled in capitals.
void TNFSeR_ISSFortaleza::LerEnderecoDoLocal(TXmlNode no, TEndereco &endereco)
{
    LerEndereco(no, endereco);
    const TXmlNode grupo = Filho(no, "Endereco");
    if (endereco.UF.empty())
        endereco.UF = Texto(grupo, "UF");
    if (endereco.CEP.empty())
        endereco.CEP = Texto(grupo, "CEP");
}

// ---------------------------------------------------------------- IBS and CBS, where more than the names differ

void TNFSeR_ISSFortaleza::LerXMLDestinatario(TXmlNode no, TDadosdaPessoa &dest)
{
    TNFSeR_ABRASFv1::LerXMLDestinatario(no, dest);
    if (dest.CNPJCPF.empty())
        dest.CNPJCPF = LerCpfCnpj(no);
    dest.fone = Texto(Filho(no, "Contato"), "Telefone");
    dest.email = Texto(Filho(no, "Contato"), "Email");
}

void TNFSeR_ISSFortaleza::LerXMLEnderecoDestinatario(TXmlNode no, Tender &ender)
{
    TNFSeR_ABRASFv1::LerXMLEnderecoDestinatario(no, ender);
    ender.endNac.cMun = Inteiro(no, "CodigoMunicipio");
    ender.endNac.UF = Texto(no, "Uf");
    ender.endNac.CEP = Texto(no, "Cep");
}

void TNFSeR_ISSFortaleza::LerXMLEnderecoImovel(TXmlNode no, TenderImovel &ender)
{
    TNFSeR_ABRASFv1::LerXMLEnderecoImovel(no, ender);
    ender.CodigoMunicipio = Inteiro(no, "CodigoMunicipio");
    ender.UF = Texto(no, "Uf");
    ender.CEP = Texto(no, "Cep");
}

void TNFSeR_ISSFortaleza::LerXMLfornec(TXmlNode no, TDadosdaPessoa &fornec)
{
    TNFSeR_ABRASFv1::LerXMLfornec(no, fornec);
    if (fornec.CNPJCPF.empty())
        fornec.CNPJCPF = LerCpfCnpj(no);
}
