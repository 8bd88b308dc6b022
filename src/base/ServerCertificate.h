#pragma once

#include "base/Bytes.h"

#include <functional>
#include <string>
#include <vector>

struct ssl_ctx_st; // an OpenSSL context

namespace base {

/// The certificate that a server presents during the TLS handshake, and the faults that the standard verification
/// finds.
struct ServerCertificate {
    std::string Host; ///< the requested host: a name or an address
    Bytes Der;
    std::vector<std::string> Faults; ///< in the name, the dates and the full certificate chain; empty if it is valid
};

/// Replaces the standard verification: returns true to accept the server.
using CertificateCheck = std::function<bool(const ServerCertificate&)>;

/// For code that opens TLS connections. `check` must exist until all connections of the context have completed their
/// handshake.
void UseCertificateCheck(ssl_ctx_st* context, const std::string& host, const CertificateCheck& check);

}
