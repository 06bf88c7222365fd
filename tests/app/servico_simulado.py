"""Goes through the operations and refusals of scripts/servico_simulado as a client of the national service."""

import base64
import gzip
import http.client
import json
import re
import ssl
import subprocess
import sys
import tempfile
import time
import unittest
from datetime import datetime, timedelta, timezone
from pathlib import Path

from lxml import etree

PROJETO = Path(__file__).resolve().parents[2]
PUBLICADOS = PROJETO.parent / "shared" / "schemas" / "nacional"
NS = "http://www.sped.fazenda.gov.br/nfse"
DS = "http://www.w3.org/2000/09/xmldsig#"
CNPJ = "11222333000181"


def agora(segundos=-120):
    return (datetime.now(timezone(timedelta(hours=-3))) + timedelta(seconds=segundos)).isoformat(timespec="seconds")


def assinar(pasta, texto, informacao, identificador):
    modelo = (f'<Signature xmlns="{DS}"><SignedInfo><CanonicalizationMethod Algorithm="http://www.w3.org/TR/2001/REC-xml-c14n-20010315"/>'
              f'<SignatureMethod Algorithm="{DS}rsa-sha1"/><Reference URI="#{identificador}"><Transforms><Transform Algorithm='
              f'"{DS}enveloped-signature"/><Transform Algorithm="http://www.w3.org/TR/2001/REC-xml-c14n-20010315"/></Transforms>'
              f'<DigestMethod Algorithm="{DS}sha1"/><DigestValue/></Reference></SignedInfo><SignatureValue/><KeyInfo><X509Data>'
              "<X509Certificate/></X509Data></KeyInfo></Signature>")
    fim = texto.rindex("</")
    arquivo = Path(pasta, "assinar.xml")
    arquivo.write_text(texto[:fim] + modelo + texto[fim:], encoding="utf-8")
    pem = Path(pasta, "empresa.pem")
    return subprocess.run(["xmlsec1", "--sign", "--id-attr:Id", f"{NS}:{informacao}", "--privkey-pem", f"{pem},{pem}", arquivo],
                          check=True, capture_output=True).stdout


def dps(numero, forma="antiga", cnpj=CNPJ, trocas=()):
    """A plain invoice; each swap (old, new) changes its text before it is signed."""
    nova = forma == "nova"
    identificador = f"DPS35503082{cnpj}00001{numero:015d}"
    servico = "<xDescServ>Consultoria &amp; projeto</xDescServ>"
    nbs = "<cNBS>114011100</cNBS>"
    tributos = "<CST>000</CST><cClassTrib>000001</cClassTrib>"
    texto = (
        f'<?xml version="1.0" encoding="UTF-8"?><DPS xmlns="{NS}" versao="1.01"><infDPS Id="{identificador}"><tpAmb>2</tpAmb>'
        f"<dhEmi>{agora()}</dhEmi><verAplic>Teste</verAplic><serie>1</serie><nDPS>{numero}</nDPS><dCompet>{agora()[:10]}</dCompet>"
        f"<tpEmit>1</tpEmit>{'<finNFSe>0</finNFSe>' if nova else ''}<cLocEmi>3550308</cLocEmi><prest><CNPJ>{cnpj}</CNPJ><regTrib>"
        "<opSimpNac>1</opSimpNac><regEspTrib>0</regEspTrib></regTrib></prest><toma><CPF>12345678909</CPF><xNome>Ana Sá</xNome><end>"
        "<endNac><cMun>3550308</cMun><CEP>01001000</CEP></endNac><xLgr>Praça da Sé</xLgr><nro>1</nro><xBairro>Sé</xBairro></end></toma>"
        f"{'<indDest>0</indDest>' if nova else ''}<serv><locPrest><cLocPrestacao>3550308</cLocPrestacao></locPrest><cServ>"
        f"<cTribNac>170101</cTribNac>{nbs + servico if nova else servico + nbs}</cServ></serv><valores><vServPrest><vServ>1000.00</vServ>"
        "</vServPrest><trib><tribMun><tribISSQN>1</tribISSQN><tpRetISSQN>1</tpRetISSQN></tribMun><totTrib><pTotTrib><pTotTribFed>0"
        "</pTotTribFed><pTotTribEst>0</pTotTribEst><pTotTribMun>0</pTotTribMun></pTotTrib></totTrib></trib></valores><IBSCBS>"
        f"{'' if nova else '<finNFSe>0</finNFSe>'}<indFinal>0</indFinal><cIndOp>100301</cIndOp>{'' if nova else '<indDest>0</indDest>'}"
        f"<valores><trib>{tributos if nova else '<gIBSCBS>' + tributos + '</gIBSCBS>'}</trib></valores></IBSCBS></infDPS></DPS>")
    for antes, depois in trocas:
        assert antes in texto, antes
        texto = texto.replace(antes, depois, 1)
    return texto, identificador


class Simulador:
    """A running stand-in and a client of it."""

    def __init__(self, pasta, *opcoes):
        self.pasta = Path(pasta)
        self.processo = subprocess.Popen(
            [PROJETO / "scripts" / "servico_simulado", "--pasta", pasta, "--certificado", self.pasta / "empresa.pfx", "--cnpj", CNPJ,
             "--ate-fechar", *opcoes], stdin=subprocess.PIPE, stdout=subprocess.PIPE, text=True)
        self.porta = int(self.processo.stdout.readline().rsplit(":", 1)[1])
        self.tls = ssl.create_default_context(cafile=self.pasta / "ac.pem")
        self.anonimo = ssl.create_default_context(cafile=self.pasta / "ac.pem")
        self.tls.load_cert_chain(self.pasta / "empresa.pem")

    def parar(self):
        self.processo.stdin.close()
        self.processo.wait(10)
        self.processo.stdout.close()

    def pedir(self, metodo, caminho, corpo=None, tls=None, prazo=10):
        ligacao = http.client.HTTPSConnection("127.0.0.1", self.porta, context=tls or self.tls, timeout=prazo)
        try:
            ligacao.request(metodo, caminho, None if corpo is None else json.dumps(corpo))
            resposta = ligacao.getresponse()
            texto = resposta.read().decode()
            json_ = resposta.headers["Content-Type"].startswith("application/json")
            return resposta.status, json.loads(texto) if json_ and texto else texto
        finally:
            ligacao.close()

    def controle(self, **mudancas):
        status, estado = self.pedir("POST", "/controle", mudancas, self.anonimo)
        assert status == 200, estado
        return estado

    def emitir(self, numero, xml=None, **dados):
        if xml is None:
            texto, identificador = dps(numero, **dados)
            xml = assinar(self.pasta, texto, "infDPS", identificador)
        return self.pedir("POST", "/SefinNacional/nfse", {"dpsXmlGZipB64": empacotar(xml)})

    def evento(self, chave, tipo="101101", grupo="<xDesc>Cancelamento de NFS-e</xDesc><cMotivo>1</cMotivo><xMotivo>Valor digitado errado</xMotivo>"):
        texto = (f'<?xml version="1.0" encoding="UTF-8"?><pedRegEvento xmlns="{NS}" versao="1.01"><infPedReg Id="PRE{chave}{tipo}"><tpAmb>2</tpAmb>'
                 f"<verAplic>Teste</verAplic><dhEvento>{agora()}</dhEvento><CNPJAutor>{CNPJ}</CNPJAutor><chNFSe>{chave}</chNFSe>"
                 f"<e{tipo}>{grupo}</e{tipo}></infPedReg></pedRegEvento>")
        xml = assinar(self.pasta, texto, "infPedReg", f"PRE{chave}{tipo}")
        return self.pedir("POST", f"/SefinNacional/nfse/{chave}/eventos", {"pedidoRegistroEventoXmlGZipB64": empacotar(xml)})


def empacotar(xml):
    return base64.b64encode(gzip.compress(xml)).decode()


def abrir(pacote):
    return gzip.decompress(base64.b64decode(pacote))


def digito(chave):
    resto = sum((ord(c) - 48) * (2 + i % 8) for i, c in enumerate(reversed(chave[:-1]))) % 11
    return str(0 if resto < 2 else 11 - resto)


def codigos(resposta):
    erros = resposta.get("erros") or [resposta["erro"]]
    return [e["codigo"] for e in erros]


class TesteServicoSimulado(unittest.TestCase):
    @classmethod
    def setUpClass(cls):
        cls.pasta = tempfile.TemporaryDirectory()
        cls.s = Simulador(cls.pasta.name)

    @classmethod
    def tearDownClass(cls):
        cls.s.parar()
        cls.pasta.cleanup()

    def setUp(self):
        self.s.controle(forma="antiga", ordens=[], atraso_eventos=0, cancelamento_direto=True, eventos_publicado=False)
        # A number of its own for each test.
        TesteServicoSimulado.numero = getattr(TesteServicoSimulado, "numero", 0) + 100
        self.n = TesteServicoSimulado.numero

    def conferir_xml(self, xml, forma, arquivo, informacao):
        if PUBLICADOS.is_dir():
            schema = etree.XMLSchema(file=str(PUBLICADOS / forma / arquivo))
            schema.assertValid(etree.fromstring(xml))
        guardado = self.s.pasta / "conferir.xml"
        guardado.write_bytes(xml)
        for onde, quem in (("/*/*[local-name()='Signature']", informacao), ("//*[local-name()='DPS']/*[local-name()='Signature']", "infDPS")):
            if quem == "infDPS" and informacao != "infNFSe":
                continue
            feito = subprocess.run(["xmlsec1", "--verify", "--insecure", "--id-attr:Id", f"{NS}:{quem}", "--node-xpath", onde, guardado],
                                   capture_output=True, text=True)
            self.assertEqual(feito.returncode, 0, feito.stderr)

    def test_emite_e_consulta_nas_duas_formas(self):
        for forma, edicao, cnpj in (("antiga", "1.01", CNPJ), ("nova", "2026-11", "12ABC34501DE35")):
            with self.subTest(forma):
                self.s.controle(forma=forma)
                status, resposta = self.s.emitir(self.n, forma=forma, cnpj=cnpj)
                self.assertEqual(status, 201, resposta)
                chave = resposta["chaveAcesso"]
                self.assertRegex(chave, rf"^355030822{cnpj}\d{{13}}{agora(0)[2:4]}{agora(0)[5:7]}\d{{10}}$")
                self.assertEqual(chave[-1], digito(chave))
                xml = abrir(resposta["nfseXmlGZipB64"])
                self.conferir_xml(xml, edicao, "NFSe_v1.01.xsd", "infNFSe")
                self.assertIn(b"<vLiq>1000.00</vLiq>", xml)
                self.assertEqual(self.s.pedir("GET", f"/SefinNacional/dps/{resposta['idDps']}")[1]["chaveAcesso"], chave)
                self.assertEqual(self.s.pedir("HEAD", f"/SefinNacional/dps/{resposta['idDps']}")[0], 200)
                self.assertEqual(abrir(self.s.pedir("GET", f"/SefinNacional/nfse/{chave}")[1]["nfseXmlGZipB64"]), xml)
                status, resposta = self.s.emitir(self.n, forma=forma, cnpj=cnpj)
                self.assertEqual((status, codigos(resposta)), (400, ["E0014"]))
                self.assertEqual(self.s.evento(chave)[0], 201)

    def test_recusa_a_outra_forma_com_as_palavras_do_servico(self):
        self.s.controle(forma="nova")
        status, resposta = self.s.emitir(self.n)
        self.assertEqual((status, codigos(resposta)), (400, ["E1235"]))
        self.assertRegex(resposta["erros"][0]["complemento"], "'infDPS'.* has invalid child element 'cLocEmi'.*expected: 'cMotivoEmisTI, finNFSe'")
        self.s.controle(forma="antiga")
        status, resposta = self.s.emitir(self.n, forma="nova")
        self.assertRegex(resposta["erros"][0]["complemento"], "invalid child element 'finNFSe'")
        self.assertEqual(self.s.emitir(self.n)[0], 201)

    def test_recusas(self):
        retido = ("<tpRetISSQN>1<", "<tpRetISSQN>2<")
        casos = [
            ("E0004", [('Id="DPS3550308', 'Id="DPS3550309')]),
            ("E0008", [(agora()[:17], agora(3600)[:17])]),
            ("E0121", [("</CNPJ><regTrib>", "</CNPJ><xNome>Empresa</xNome><regTrib>")]),
            ("E0120", [("</CNPJ><regTrib>", "</CNPJ><IM>0000</IM><regTrib>")]),
            ("E0226", [("<CPF>12345678909</CPF>", "<cNaoNIF>0</cNaoNIF>")]),
            ("E0242", [("<CPF>12345678909</CPF>", "<NIF>99</NIF>")]),
            ("E0240", [("01001000", "90001000")]),
            ("E0316", [("<cNBS>114011100<", "<cNBS>999999999<")]),
            ("E0315", [("</cTribNac>", "</cTribNac><cTribMun>000</cTribMun>")]),
            ("E0322", [("<cNBS>114011100</cNBS>", "")]),
            ("E0162", [("<regEspTrib>", "<regApTribSN>1</regApTribSN><regEspTrib>")]),
            ("E0237", [retido, ("<end><endNac><cMun>3550308</cMun><CEP>01001000</CEP></endNac><xLgr>Praça da Sé</xLgr><nro>1</nro><xBairro>Sé</xBairro></end>", "")]),
            ("E0588", [retido, ("<regEspTrib>0", "<regEspTrib>5")]),
            ("E0390", [("170101", "120101")]),
            ("E0932", [("100301", "020101")]),
            ("E0712", [("<opSimpNac>1", "<opSimpNac>3"), ("<regEspTrib>", "<regApTribSN>1</regApTribSN><regEspTrib>"),
                       ("<pTotTrib><pTotTribFed>0</pTotTribFed><pTotTribEst>0</pTotTribEst><pTotTribMun>0</pTotTribMun></pTotTrib>", "<indTotTrib>0</indTotTrib>")]),
            ("E1229", [(' encoding="UTF-8"', "")]),
            ("E1235", [("<vServ>1000.00", "<vServ>1000,00")]),
            ("E1235", [("Ana Sá<", "Ana Sá <")]),
        ]
        for codigo, trocas in casos:
            with self.subTest(codigo, trocas=trocas):
                texto, identificador = dps(self.n, trocas=trocas)
                identificador = re.search(r'Id="(\w+)"', texto)[1]
                xml = assinar(self.s.pasta, texto, "infDPS", identificador)
                if codigo == "E1229":
                    xml = xml.replace(b' encoding="UTF-8"', b"")
                status, resposta = self.s.emitir(self.n, xml)
                self.assertEqual((status, codigos(resposta)), (400, [codigo]), resposta)
        texto, identificador = dps(self.n)
        xml = assinar(self.s.pasta, texto, "infDPS", identificador)
        for estragado in (texto.encode(), xml.replace(b"1000.00", b"1.00")):
            self.assertEqual(codigos(self.s.emitir(self.n, estragado)[1]), ["E0714"])
        status, resposta = self.s.pedir("POST", "/SefinNacional/nfse", {"dpsXmlGZipB64": empacotar(xml)}, self.s.anonimo)
        self.assertEqual(status, 403)
        self.assertEqual(self.s.pedir("GET", f"/SefinNacional/dps/{identificador}")[1]["erro"]["codigo"], "E2404")

    def test_ordens(self):
        notas = self.s.controle()["notas"]
        self.s.controle(ordens=[{"acao": "derrubar"}])
        with self.assertRaises((ConnectionError, http.client.HTTPException, ssl.SSLError)):
            self.s.emitir(self.n)
        self.assertEqual(self.s.pedir("GET", f"/SefinNacional/dps/{dps(self.n)[1]}")[0], 200)
        self.assertEqual(self.s.controle()["notas"], notas + 1)

        self.s.controle(ordens=[{"acao": "derrubar", "quando": "antes"}, {"acao": "responder", "quando": "antes"},
                                {"acao": "responder", "status": 502, "corpo": "<html>proxy</html>"},
                                {"acao": "rejeitar", "operacao": "emissao", "erros": [{"codigo": "E0116"}, {"codigo": "E0008"}]}])
        with self.assertRaises((ConnectionError, http.client.HTTPException, ssl.SSLError)):
            self.s.emitir(self.n + 1)
        self.assertEqual(self.s.emitir(self.n + 1)[0], 500)
        self.assertEqual(self.s.controle()["notas"], notas + 1)
        self.assertEqual(self.s.emitir(self.n + 1), (502, "<html>proxy</html>"))
        self.assertEqual(self.s.controle()["notas"], notas + 2)
        self.assertEqual(self.s.pedir("GET", f"/SefinNacional/dps/{dps(self.n + 1)[1]}")[0], 200)
        self.assertEqual(codigos(self.s.emitir(self.n + 2)[1]), ["E0116", "E0008"])

        self.s.controle(ordens=[{"acao": "demorar", "segundos": 2, "vezes": 0}])
        with self.assertRaises(TimeoutError):
            self.s.pedir("GET", "/contribuintes/DFe/0", prazo=0.5)
        self.assertEqual(len(self.s.controle()["ordens"]), 1)
        self.assertEqual(self.s.pedir("POST", "/controle", {"ordens": [{"acao": "x"}]})[0], 400)

    def test_eventos(self):
        chave = self.s.emitir(self.n)[1]["chaveAcesso"]
        consulta = f"/SefinNacional/nfse/{chave}/eventos/101101/001"
        self.assertEqual(self.s.pedir("GET", consulta)[0], 404)
        self.s.controle(cancelamento_direto=False)
        self.assertEqual(codigos(self.s.evento(chave)[1]), ["E0823"])
        self.s.controle(cancelamento_direto=True, atraso_eventos=1)
        status, resposta = self.s.evento(chave)
        self.assertEqual(status, 201, resposta)
        evento = abrir(resposta["eventoXmlGZipB64"])
        self.conferir_xml(evento, "1.01", "evento_v1.01.xsd", "infEvento")
        self.assertEqual(self.s.pedir("GET", consulta)[0], 404)
        time.sleep(1.1)
        status, resposta = self.s.pedir("GET", consulta)
        self.assertEqual(abrir(base64.b64decode(resposta["eventos"][0]["arquivoXml"])), evento)
        self.s.controle(eventos_publicado=True)
        self.assertEqual(abrir(self.s.pedir("GET", consulta)[1]["eventoXmlGZipB64"]), evento)
        self.assertEqual(codigos(self.s.evento(chave)[1]), ["E0840"])
        self.assertEqual(self.s.pedir("GET", f"/SefinNacional/nfse/{chave}/eventos")[0], 405)
        self.assertEqual(self.s.pedir("GET", f"/SefinNacional/nfse/{chave}/eventos/101101")[0], 404)

        # A pending analysis blocks a cancellation, and the invoice is valid until the tax office grants it.
        analisada = self.s.emitir(self.n + 3)[1]["chaveAcesso"]
        self.s.controle(atraso_eventos=0)
        self.assertEqual(self.s.evento(analisada, "101103", "<xDesc>Solicitação de Análise Fiscal para Cancelamento de NFS-e</xDesc>"
                                       "<cMotivo>1</cMotivo><xMotivo>Valor digitado errado</xMotivo>")[0], 201)
        self.assertEqual(codigos(self.s.evento(analisada)[1]), ["E0840"])
        self.s.controle(fisco={"chave": analisada, "tipo": "105104"})
        resposta = self.s.pedir("GET", f"/SefinNacional/nfse/{analisada}/eventos/105104/1")[1]
        self.conferir_xml(abrir(resposta["eventoXmlGZipB64"]), "1.01", "evento_v1.01.xsd", "infEvento")

        nova = self.s.emitir(self.n + 1)[1]["chaveAcesso"]
        trocas = [("</cLocEmi>", f"</cLocEmi><subst><chSubstda>{nova}</chSubstda><cMotivo>99</cMotivo><xMotivo>Tomador errado na nota</xMotivo></subst>")]
        self.assertEqual(self.s.emitir(self.n + 2, trocas=trocas)[0], 201)
        resposta = self.s.pedir("GET", f"/SefinNacional/nfse/{nova}/eventos/105102/1")[1]
        self.conferir_xml(abrir(resposta["eventoXmlGZipB64"]), "1.01", "evento_v1.01.xsd", "infEvento")

    def test_distribuicao_parametros_e_danfse(self):
        chave = self.s.emitir(self.n)[1]["chaveAcesso"]
        self.s.evento(chave)
        nsu, documentos = 0, []
        while (resposta := self.s.pedir("GET", f"/contribuintes/DFe/{nsu}?cnpjConsulta={CNPJ}"))[0] == 200:
            documentos += resposta[1]["LoteDFe"]
            nsu = documentos[-1]["NSU"]
        self.assertEqual(resposta[1]["StatusProcessamento"], "NENHUM_DOCUMENTO_LOCALIZADO")
        desta = [d for d in documentos if d["ChaveAcesso"] == chave]
        self.assertEqual([(d["TipoDocumento"], d["TipoEvento"]) for d in desta], [("NFSE", None), ("EVENTO", "CANCELAMENTO")])
        self.assertIn(chave.encode(), abrir(desta[1]["ArquivoXml"]))
        self.assertEqual(len(self.s.pedir("GET", f"/contribuintes/NFSe/{chave}/Eventos")[1]["LoteDFe"]), 1)
        self.assertEqual(self.s.pedir("GET", "/contribuintes/DFe/0?cnpjConsulta=99888777000100")[1]["Erros"][0]["Codigo"], "E2245")

        self.assertEqual(self.s.pedir("GET", "/parametrizacao/3550308/convenio")[1]["parametrosConvenio"]["aderenteAmbienteNacional"], 1)
        status, resposta = self.s.pedir("GET", "/parametrizacao/3550308/01.01.01.000/12-01-2026/aliquota")
        self.assertEqual(resposta["aliquotas"]["01.01.01.000"][0]["Aliq"], 2.0)
        self.s.controle(sem_convenio=["3550308"])
        self.assertEqual(self.s.pedir("GET", "/parametrizacao/3550308/convenio")[0], 404)
        self.assertEqual(self.s.pedir("GET", f"/danfse/{chave}")[1]["status"], 404)

    def test_guarda_o_que_emitiu(self):
        with tempfile.TemporaryDirectory() as pasta:
            primeiro = Simulador(pasta)
            chave = primeiro.emitir(1)[1]["chaveAcesso"]
            primeiro.parar()
            segundo = Simulador(pasta, "--controle", '{"forma": "nova"}')
            try:
                estado = segundo.controle()
                self.assertEqual((estado["chaves"], estado["forma"]), ([chave], "nova"))
                self.assertEqual(segundo.pedir("GET", f"/SefinNacional/nfse/{chave}")[0], 200)
            finally:
                segundo.parar()


if __name__ == "__main__":
    unittest.main(argv=sys.argv[:1])
