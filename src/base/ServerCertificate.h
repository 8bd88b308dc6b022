#pragma once

#include "base/Bytes.h"

#include <functional>
#include <string>
#include <vector>

struct ssl_ctx_st; // an OpenSSL context

namespace base {

/// What a server shows of itself when a secure connection begins, and what the usual check finds wrong with it.
struct ServerCertificate {
    std::string Host; ///< whom we asked for: a name or an address
    Bytes Der;
    std::vector<std::string> Faults; ///< of name, dates and the whole chain of issuers; empty when all is well
};

/// Decides on a server in place of the usual check: true lets the connection go on.
using CertificateCheck = std::function<bool(const ServerCertificate&)>;

/// For code that opens secure connections. `check` must live until the connections of the context have shaken hands.
void UseCertificateCheck(ssl_ctx_st* context, const std::string& host, const CertificateCheck& check);

}
