#pragma once

#include <string>
#include <string_view>

namespace CIGA {

// What an HTML page sent in place of an answer says in this piece of it, as a list of messages. Where it says nothing
// the result is a bare page, which the client reports with its HTTP status.
std::string MensagemDaPagina(std::string_view trecho);

} // namespace CIGA
