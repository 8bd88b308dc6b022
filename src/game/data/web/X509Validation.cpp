/*
 * Installs a check that accepts a server certificate if it has no faults or if its SHA-1
 * thumbprint is in one shared set, which is read and changed without a lock.
 */
#include "game/data/web/X509Validation.h"

#include "base/Format.h"
#include "base/Hex.h"
#include "base/HttpTransfer.h"
#include "base/Text.h"
#include "logging/Logger.h"

#include <set>

#include <openssl/sha.h>

namespace HTTP {

namespace {
std::set<std::string>& TrustedThumbprints() {
    static auto& thumbprints = *new std::set<std::string>; // never destroyed: requests still use it at shutdown
    return thumbprints;
}

std::string ThumbprintOf(const base::Bytes& certificate) {
    uint8_t digest[SHA_DIGEST_LENGTH];
    SHA1(certificate.data(), certificate.size(), digest);
    // The set compares text exactly, so the case must match that of the added thumbprints.
    return base::ToUpper(base::ToHex(digest));
}
}

void X509Validation::Init() { base::HttpTransfer::SetCertificateCheck(Validate); }

bool X509Validation::AddTrustedThumbprint(std::string thumbprint) {
    return TrustedThumbprints().insert(std::move(thumbprint)).second;
}

bool X509Validation::RemoveTrustedThumbprint(const std::string& thumbprint) {
    return TrustedThumbprints().erase(thumbprint) > 0;
}

bool X509Validation::Validate(const base::ServerCertificate& server) {
    // A listed thumbprint overrides every fault; it is computed only if there are faults.
    if (server.Faults.empty() || TrustedThumbprints().contains(ThumbprintOf(server.Der))) return true;
    BX::Core::Logger::LogWarning("SSL certificate validation fail, chain statuses: " + base::Join(", ", server.Faults));
    return false;
}

}
