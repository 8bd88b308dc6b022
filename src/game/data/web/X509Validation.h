#pragma once

#include "base/ServerCertificate.h"

namespace HTTP {

/// Decides which servers the program's web requests trust: those whose certificate stands for their host and comes from
/// a known authority, and those that the program knows by their certificate.
struct X509Validation {
    /// Makes Validate the check of all requests.
    static void Init();

    /// The thumbprint is the SHA-1 digest of the certificate in upper-case hexadecimal. Both tell whether they changed
    /// anything, and are for the start, before the first request.
    static bool AddTrustedThumbprint(std::string thumbprint);
    static bool RemoveTrustedThumbprint(const std::string& thumbprint);

    static bool Validate(const base::ServerCertificate& server);
};

}
