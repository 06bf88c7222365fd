#include "nfse/layouts/abrasf/Deducoes.h"

#include "dfe/DFeTexto.h"
#include "nfse/model/ElementoXml.h"

TXmlNode GerarIdentificacaoDocumentoDeducao(TNFSeWClass &escritor, const TDocDeducaoCollectionItem &documento)
{
    TElementoXml no(escritor, "IdentificacaoDocumentoDeducao");
    if (const TNFSeMun &municipal = documento.NFSeMun; !municipal.cMunNFSeMun.empty()) {
        TElementoXml nfse(escritor, "IdentificacaoNfse");
        nfse.Campo(tcInt, "CodigoMunicipioGerador", 1, 7, 1, municipal.cMunNFSeMun);
        nfse.Campo(tcInt64, "NumeroNfse", 1, 15, 1, municipal.nNFSeMun);
        nfse.Texto("CodigoVerificacao", 9, 0, municipal.cVerifNFSeMun);
        no.Grupo(nfse);
    } else if (!documento.chNFe.empty()) {
        TElementoXml nfe(escritor, "IdentificacaoNfe");
        const std::string &chave = documento.chNFe; // it has the number too
        nfe.Campo(tcInt, "NumeroNfe", 1, 9, 1,
                  documento.nDocFisc.empty() && chave.size() == 44 ? chave.substr(25, 9) : documento.nDocFisc);
        nfe.Campo(tcStr, "UfNfe", 2, 2, 1, SiglaUF(ExtrairUFDaChave(documento.chNFe)));
        nfe.Campo(tcStr, "ChaveAcessoNfe", 44, 44, 0, documento.chNFe);
        no.Grupo(nfe);
    } else {
        TElementoXml outro(escritor, "OutroDocumento");
        outro.Texto("IdentificacaoDocumento", 255, 1, documento.nDoc);
        no.Grupo(outro);
    }
    return no;
}

TXmlNode GerarDadosFornecedor(TNFSeWClass &escritor, const TInfoPessoa &fornecedor, int casasDoPais)
{
    TElementoXml no(escritor, "DadosFornecedor");
    if (!fornecedor.Identificacao.Nif.empty()) {
        TElementoXml exterior(escritor, "FornecedorExterior");
        exterior.Texto("NifFornecedor", 40, 0, fornecedor.Identificacao.Nif);
        exterior.Campo(tcInt, "CodigoPais", casasDoPais, 4, 1, fornecedor.Endereco.CodigoPais); // not the ISO number
        no.Grupo(exterior);
    } else {
        TElementoXml nacional(escritor, "IdentificacaoFornecedor");
        nacional.Grupo(escritor.GerarCPFCNPJ(fornecedor.Identificacao.CpfCnpj));
        no.Grupo(nacional);
    }
    return no;
}
