"""HTTP or HTTPS server for tests. Writes its port, then answers on loopback until it is killed.

/eco        what was received, as JSON
/lento      never answers
/cai        reads the request and drops the connection
/status/N   an answer with that status
/ir/PATH    redirects to /PATH
CONNECT     refused, as by a proxy that wants a password
/pedidos    how many requests came, this one aside
/arquivo/N  the file N of the folder; the request is kept beside it as N.json, in the form of /eco
/resposta…  the same with the file "resposta", whatever follows
"""
import argparse
import base64
import gzip
import http.server
import json
import os
import socket
import ssl
import struct
import sys
import threading
import time

pedidos = 0
trava = threading.Lock()


class Atendente(http.server.BaseHTTPRequestHandler):
    protocol_version = "HTTP/1.1"

    def atender(self):
        global pedidos
        corpo = self.rfile.read(int(self.headers.get("Content-Length") or 0))
        if self.path == "/pedidos":
            return self.responder(200, str(pedidos).encode())
        with trava:
            pedidos += 1
        if self.command == "CONNECT":
            self.responder(407, b"")
        elif self.path == "/lento":
            time.sleep(600)
        elif self.path == "/cai":
            self.close_connection = True
            self.connection.setsockopt(socket.SOL_SOCKET, socket.SO_LINGER, struct.pack("ii", 1, 0))
            self.connection.close()
        elif self.path.startswith("/status/"):
            self.responder(int(self.path[8:11]), b"<html><body>Erro</body></html>")
        elif self.path.startswith("/ir/"):
            self.responder(302, b"", {"Location": self.path[3:]})
        elif self.path == "/gzip":
            self.responder(200, gzip.compress(b"compactado"), {"Content-Encoding": "gzip"})
        else:
            eco = self.descrever(corpo)
            if not self.path.startswith(("/arquivo/", "/resposta")):
                return self.responder(200, json.dumps(eco).encode())
            nome = os.path.basename(self.path) if self.path.startswith("/arquivo/") else "resposta"
            nome = os.path.join(opcoes.pasta, nome)
            with open(nome + ".json", "w") as arquivo:
                json.dump(eco, arquivo)
            with open(nome, "rb") as arquivo:
                self.responder(200, arquivo.read())

    def descrever(self, corpo):
        certificado = self.connection.getpeercert() if isinstance(self.connection, ssl.SSLSocket) else None
        return {
            "metodo": self.command,
            "caminho": self.path,
            "cabecalhos": {nome.lower(): valor for nome, valor in self.headers.items()},
            "corpo": base64.b64encode(corpo).decode(),
            "certificado": certificado["subject"][0][0][1] if certificado else "",
            "tls": self.connection.version() if isinstance(self.connection, ssl.SSLSocket) else "",
        }

    def responder(self, status, corpo, cabecalhos={}):
        self.send_response(status)
        self.send_header("Content-Length", str(len(corpo)))
        self.send_header("Content-Type", "application/octet-stream")
        for nome, valor in cabecalhos.items():
            self.send_header(nome, valor)
        self.end_headers()
        if self.command != "HEAD":
            self.wfile.write(corpo)

    def __getattr__(self, nome):
        if nome.startswith("do_"):
            return self.atender
        raise AttributeError(nome)

    def log_message(self, *args):
        pass


class Servidor(http.server.ThreadingHTTPServer):
    daemon_threads = True
    contexto = None

    # The handshake belongs to the request's thread: a client that refuses it must not hold up the others.
    def finish_request(self, conexao, endereco):
        if self.contexto:
            conexao = self.contexto.wrap_socket(conexao, server_side=True)
        super().finish_request(conexao, endereco)

    def handle_error(self, conexao, endereco):
        pass


opcoes = argparse.ArgumentParser()
opcoes.add_argument("--certificado")
opcoes.add_argument("--clientes")
opcoes.add_argument("--tls")
opcoes.add_argument("--pasta")
opcoes = opcoes.parse_args()

servidor = Servidor(("127.0.0.1", 0), Atendente)
if opcoes.certificado:
    servidor.contexto = ssl.SSLContext(ssl.PROTOCOL_TLS_SERVER)
    servidor.contexto.load_cert_chain(opcoes.certificado)
    if opcoes.clientes:
        servidor.contexto.load_verify_locations(opcoes.clientes)
        servidor.contexto.verify_mode = ssl.CERT_REQUIRED
    if opcoes.tls:
        versao = getattr(ssl.TLSVersion, "TLSv" + opcoes.tls.replace(".", "_").replace("1_0", "1"))
        servidor.contexto.set_ciphers("DEFAULT:@SECLEVEL=0")
        servidor.contexto.minimum_version = versao
        servidor.contexto.maximum_version = versao
print(servidor.server_address[1], flush=True)
sys.stdout.close()
servidor.serve_forever()
