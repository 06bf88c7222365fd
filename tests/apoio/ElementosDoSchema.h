#pragma once

#include "dfe/DFeArquivos.h"
#include "dfe/XmlDocument.h"

#include <map>
#include <set>
#include <string>
#include <vector>

// Every element that a schema allows below a type, with those around it. Documents strike out what they hold; the rest
// is what no test writes. Without this an element that is never written at all would go unnoticed, since the documents
// stay valid and read back as they were written.
class TElementosDoSchema {
public:
    TElementosDoSchema(const std::vector<std::string> &arquivos, const std::string &tipo)
    {
        for (const std::string &arquivo : arquivos) {
            FSchemas.emplace_back().LoadFromXml(LerArquivo(arquivo));
            for (const TXmlNode no : FSchemas.back().Root().NodeList())
                if (no.LocalName() == "complexType" || no.LocalName() == "group")
                    FDefinicoes[ConteudoAtributo(no.AttributeList().Find("name"))] = no;
        }
        Descer(FDefinicoes.at(tipo), "");
    }

    void Riscar(const std::string &xml, const std::string &elemento)
    {
        TXmlDocument documento;
        documento.LoadFromXml(xml);
        Riscar(NoOuFilho(documento.Root(), elemento), std::string());
    }

    std::set<std::string> Faltam;

private:
    void Descer(TXmlNode no, const std::string &caminho)
    {
        for (const TXmlNode filho : no.NodeList()) {
            const auto atributo = [&](const char *nome) {
                const std::string valor = ConteudoAtributo(filho.AttributeList().Find(nome));
                return valor.substr(valor.find(':') + 1);
            };
            std::string aqui = caminho;
            if (filho.LocalName() == "element")
                Faltam.insert(aqui += "/" + atributo("name"));
            Descer(filho, aqui);
            for (const char *nome : {"type", "ref"})
                if (const auto definicao = FDefinicoes.find(atributo(nome)); definicao != FDefinicoes.end())
                    Descer(definicao->second, aqui);
        }
    }
    void Riscar(TXmlNode no, const std::string &caminho)
    {
        for (const TXmlNode filho : no.NodeList()) {
            const std::string aqui = caminho + "/" + std::string(filho.LocalName());
            Faltam.erase(aqui);
            Riscar(filho, aqui);
        }
    }

    std::vector<TXmlDocument> FSchemas;
    std::map<std::string, TXmlNode> FDefinicoes;
};
