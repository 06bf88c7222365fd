#pragma once

#include <string>

#include <libxml/xmlerror.h>

// Keeps what libxml2 reports on this thread while the object lives; it would go to the terminal otherwise.
class TErrosXml {
public:
    TErrosXml() : FTratador(xmlStructuredError), FContexto(xmlStructuredErrorContext)
    {
        xmlSetStructuredErrorFunc(this, [](void *erros, xmlError *erro) {
            std::string &primeiro = static_cast<TErrosXml *>(erros)->FPrimeiro;
            if (primeiro.empty() && erro->message) {
                primeiro = erro->message;
                primeiro.erase(primeiro.find_last_not_of('\n') + 1);
            }
        });
    }
    ~TErrosXml() { xmlSetStructuredErrorFunc(FContexto, FTratador); }
    TErrosXml(const TErrosXml &) = delete;
    TErrosXml &operator=(const TErrosXml &) = delete;

    const std::string &Primeiro() const { return FPrimeiro; }

private:
    xmlStructuredErrorFunc FTratador;
    void *FContexto;
    std::string FPrimeiro;
};
