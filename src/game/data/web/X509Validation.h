#pragma once

#include "base/ServerCertificate.h"

namespace HTTP {

/// Decides which servers the program's web requests trust: those with a certificate that matches the host and was
/// issued by a known authority, and those whose certificate is explicitly trusted.
struct X509Validation {
    /// Installs Validate as the check for all requests.
    static void Init();

    /// `thumbprint` is the SHA-1 digest of the certificate in upper-case hexadecimal. Both functions return true if
    /// they changed anything. Call them at start-up, before the first request.
    static bool AddTrustedThumbprint(std::string thumbprint);
    static bool RemoveTrustedThumbprint(const std::string& thumbprint);

    static bool Validate(const base::ServerCertificate& server);
};

}
