"""Lists the members of the model's records and the names of their enumerations' values, for CamposDaNota.cpp.

campos.py <output> <header of the records> <headers of enumerations...>
"""

import re
import sys


def ler(caminho):
    with open(caminho, encoding="utf-8") as arquivo:
        return re.sub(r"//.*", "", arquivo.read())


saida, modelo, *outros = sys.argv[1:]
registros = ler(modelo)
linhas = []

for cabecalho in outros:
    for tipo, corpo in re.findall(r"enum class (\w+) \{(.*?)\}", ler(cabecalho), re.S):
        if re.search(rf"\b{tipo}\b", registros):
            nomes = ", ".join(f'"{nome}"' for nome in re.findall(r"\w+", corpo))
            linhas.append(f"std::vector<std::string_view> Nomes({tipo}) {{ return {{{nomes}}}; }}")

for tipo, corpo in re.findall(r"^(?:struct|class) (\w+) \{(.*?)^\};", registros, re.S | re.M):
    linhas.append(f"template <class F> void ParaCadaMembro({tipo} *, F f)\n{{")
    for membros in re.findall(r"^    [\w:<>]+ ([^(;]+);", corpo, re.M):
        for membro in membros.split(","):
            nome = re.search(r"\w+", membro)[0]
            linhas.append(f'    f("{nome}", &{tipo}::{nome});')
    linhas.append("}")

with open(saida, "w", encoding="utf-8") as arquivo:
    arquivo.write("\n".join(linhas) + "\n")
