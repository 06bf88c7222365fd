#include "app/dados/Dm.h"
#include "app/emissao/Dmnfse.h"
#include "app/screens/comum/Espera.h"
#include "app/screens/comum/Janela.h"
#include "app/screens/comum/Mensagens.h"
#include "app/screens/comum/Senha.h"
#include "app/screens/principal/Principal.Janela.h"
#include "nfse/core/NFSeXConfiguracoes.h"
#include "nfse/print/NFSeXDANFSeRL.h"
#include "nfse/providers/Provedores.h"

#include <QApplication>

int main(int argc, char **argv)
{
    QApplication programa(argc, argv);
    QApplication::setApplicationName("nfse");
    QApplication::setApplicationVersion(NFSE_VERSAO);
    aplicar_aparencia();
    try {
        TNFSeXProviderManager::Registrar(Provedores());
        Tdm modulo;
        definir_dm(&modulo);
        // Addresses that changed since this version, or of a stand-in for trials.
        AcrescentarCidadesEServicos(modulo.caminho("NFSeXServicos.ini").toStdString());

        Tdmnfse modulo_nfse(std::make_unique<TNFSeXDANFSeRL>());
        definir_dmnfse(&modulo_nfse);
        modulo.AoEsperar = modulo_nfse.nfse.SSL.AoEsperar = repintar_sem_entrada;
        modulo_nfse.nfse.SSL.AoPedirSenha = pedir_senha_certificado;

        Tfrmprinc principal;
        principal.show();
        return QApplication::exec();
    } catch (const std::exception &e) {
        bip();
        alerta(QString::fromUtf8(e.what()));
        return 1;
    }
}
