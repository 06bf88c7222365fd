"""Stand-in for a state's NF-e services. Writes its port, then answers SOAP 1.2 on loopback until killed.

Number invalidation: it refuses a request whose envelope, schema or signature is wrong. Numbers below 900 are invalidated once; 900 and up are
refused by rule, 998 gets a SOAP fault, 999 no answer.
Register of taxpayers: it knows 11.222.333/0001-81, with two registrations, and has a SOAP fault for 00.000.000/0001-91.
"""
import argparse
import http.server
import os
import subprocess
import tempfile

from lxml import etree
from xml.sax.saxutils import escape

SOAP = "http://www.w3.org/2003/05/soap-envelope"
WSDL = "http://www.portalfiscal.inf.br/nfe/wsdl/NFeInutilizacao4"
WSDL_CADASTRO = "http://www.portalfiscal.inf.br/nfe/wsdl/CadConsultaCadastro4"
NFE = "http://www.portalfiscal.inf.br/nfe"

opcoes = argparse.ArgumentParser()
opcoes.add_argument("--autoridade", required=True)
opcoes.add_argument("--schema", default="")
opcoes.add_argument("--schema-cadastro", default="")
opcoes = opcoes.parse_args()
schema = etree.XMLSchema(etree.parse(opcoes.schema)) if opcoes.schema else None
schema_cadastro = etree.XMLSchema(etree.parse(opcoes.schema_cadastro)) if opcoes.schema_cadastro else None
inutilizados = set()


def conferir(texto, tipo):
    if not tipo.startswith("application/soap+xml") or f'action="{WSDL}/nfeInutilizacaoNF"' not in tipo:
        return None, f"Content-Type {tipo}"
    raiz = etree.fromstring(texto)
    dados = raiz.find(f"{{{SOAP}}}Body/{{{WSDL}}}nfeDadosMsg")
    if raiz.tag != f"{{{SOAP}}}Envelope" or dados is None or len(dados) != 1:
        return None, "Envelope"
    # As it was signed: taken out as text, since the envelope's namespaces would become part of it.
    assinado = texto[texto.index(b"<inutNFe"):texto.index(b"</nfeDadosMsg>")]
    pedido = etree.fromstring(assinado)
    if schema is not None and not schema.validate(pedido):
        return None, str(schema.error_log.last_error)
    with tempfile.NamedTemporaryFile(suffix=".xml") as arquivo:
        arquivo.write(assinado)
        arquivo.flush()
        feito = subprocess.run(["xmlsec1", "--verify", f"--id-attr:Id", f"{NFE}:infInut", "--trusted-pem",
                                opcoes.autoridade, arquivo.name], capture_output=True)
    return pedido, "" if feito.returncode == 0 else "Assinatura: " + feito.stderr.decode(errors="replace")


def contribuinte(ie, nome):
    return (f"<infCad><IE>{ie}</IE><CNPJ>11222333000181</CNPJ><UF>PR</UF><cSit>1</cSit><indCredNFe>1</indCredNFe>"
            f"<indCredCTe>4</indCredCTe><xNome>{escape(nome)}</xNome><ender><xLgr>Rua da Paz</xLgr><nro>10</nro>"
            "<xBairro>Centro</xBairro><cMun>4106902</cMun><xMun>Curitiba</xMun><CEP>80010000</CEP></ender></infCad>")


def consultar_cadastro(texto):
    dados = etree.fromstring(texto).find(f"{{{SOAP}}}Body/{{{WSDL_CADASTRO}}}nfeDadosMsg")
    pedido = dados[0]
    if schema_cadastro is not None and not schema_cadastro.validate(pedido):
        return f"<cStat>215</cStat><xMotivo>{escape(str(schema_cadastro.error_log.last_error)[:255])}</xMotivo>"
    cnpj = pedido.findtext(f"{{{NFE}}}infCons/{{{NFE}}}CNPJ")
    if cnpj == "00000000000191":
        return ""
    if cnpj != "11222333000181":
        return "<cStat>259</cStat><xMotivo>Rejeicao: CNPJ da consulta nao cadastrado como contribuinte na UF</xMotivo>"
    return ("<cStat>112</cStat><xMotivo>Consulta cadastro com mais de uma ocorrencia</xMotivo>"
            + contribuinte("1234567850", "Padaria São José & Filhos") + contribuinte("1234567869", "Filial"))


class Atendente(http.server.BaseHTTPRequestHandler):
    def do_POST(self):
        texto = self.rfile.read(int(self.headers["Content-Length"]))
        if f'action="{WSDL_CADASTRO}/consultaCadastro"' in self.headers.get("Content-Type", ""):
            achado = consultar_cadastro(texto)
            return self.responder(200, f'<nfeResultMsg xmlns="{WSDL_CADASTRO}"><retConsCad xmlns="{NFE}" versao="2.00">'
                                       f"<infCons>{achado}</infCons></retConsCad></nfeResultMsg>") if achado \
                else self.falhar()
        pedido, erro = conferir(texto, self.headers.get("Content-Type", ""))
        dado = lambda nome: pedido.findtext(f"{{{NFE}}}infInut/{{{NFE}}}{nome}")
        numero = int(dado("nNFIni")) if pedido is not None else 0
        if numero == 999:
            self.close_connection = True
            return self.connection.close()
        if numero == 998:
            return self.falhar()
        if erro:
            cstat, motivo = "215", f"Rejeicao: Falha no pedido ({erro})"
        elif numero >= 900:
            cstat, motivo = "241", "Rejeicao: Um numero da faixa ja foi utilizado"
        elif numero in inutilizados:
            cstat, motivo = "563", "Rejeicao: Ja existe pedido de inutilizacao com a mesma faixa de inutilizacao"
        else:
            inutilizados.add(numero)
            cstat, motivo = "102", "Inutilizacao de numero homologado"
        protocolo = "<nProt>141260000000001</nProt>" if cstat == "102" else ""
        faixa = "".join(f"<{n}>{dado(n)}</{n}>" for n in ("ano", "CNPJ", "mod", "serie", "nNFIni", "nNFFin")) \
            if cstat == "102" else ""
        self.responder(200, f'<nfeResultMsg xmlns="{WSDL}"><retInutNFe xmlns="{NFE}" versao="4.00"><infInut><tpAmb>2</tpAmb>'
                            f"<verAplic>TESTE1</verAplic><cStat>{cstat}</cStat><xMotivo>{escape(motivo[:255])}</xMotivo><cUF>41</cUF>"
                            f"{faixa}<dhRecbto>2026-05-04T10:00:00-03:00</dhRecbto>{protocolo}</infInut></retInutNFe>"
                            "</nfeResultMsg>")

    def falhar(self):
        self.responder(500, f'<s:Fault xmlns:s="{SOAP}"><s:Code><s:Value>s:Receiver</s:Value></s:Code><s:Reason>'
                            '<s:Text xml:lang="pt">Servico paralisado</s:Text></s:Reason></s:Fault>')

    def responder(self, status, corpo):
        texto = (f'<?xml version="1.0" encoding="utf-8"?><s:Envelope xmlns:s="{SOAP}"><s:Body>{corpo}</s:Body>'
                 "</s:Envelope>").encode()
        self.send_response(status)
        self.send_header("Content-Type", "application/soap+xml; charset=utf-8")
        self.send_header("Content-Length", str(len(texto)))
        self.end_headers()
        self.wfile.write(texto)

    def log_message(self, *args):
        pass


servidor = http.server.ThreadingHTTPServer(("127.0.0.1", 0), Atendente)
print(servidor.server_address[1], flush=True)
os.close(1)
servidor.serve_forever()
