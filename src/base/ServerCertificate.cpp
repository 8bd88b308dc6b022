/*
 * Lets the program's own check decide whether a TLS server is accepted. UseCertificateCheck stores
 * the expected host and the check in an OpenSSL context. During the handshake OpenSSL calls
 * Verify, which runs the standard verification, collects its faults, and passes them to the check
 * with the host and the certificate. The check's answer alone decides, even if there are faults.
 */
#include "base/ServerCertificate.h"

#include "base/OpenSsl.h"
#include "base/Unhandled.h"

#include <openssl/ssl.h>

namespace base {

namespace {
int RecordFault(int isFine, X509_STORE_CTX* chain) {
    auto& faults = *static_cast<std::vector<std::string>*>(X509_STORE_CTX_get_app_data(chain));
    if (!isFine) faults.emplace_back(X509_verify_cert_error_string(X509_STORE_CTX_get_error(chain)));
    return 1; // continue, to find all faults
}

/// Runs the standard verification without stopping at the first fault.
std::vector<std::string> FindFaults(X509_STORE_CTX* chain) {
    std::vector<std::string> faults;
    X509_STORE_CTX_set_app_data(chain, &faults);
    X509_STORE_CTX_set_verify_cb(chain, RecordFault);
    // Verification can also fail without a call to RecordFault. The error is then added here, so
    // that a failure never looks like an empty list.
    if (X509_verify_cert(chain) <= 0 && faults.empty())
        faults.emplace_back(X509_verify_cert_error_string(X509_STORE_CTX_get_error(chain)));
    return faults;
}

Bytes ToDer(const X509* certificate) {
    // With a null target, i2d_X509 only returns the size. The second call advances the pointer it
    // gets, hence the copy in `next`.
    Bytes der(i2d_X509(certificate, nullptr));
    uint8_t* next = der.data();
    i2d_X509(certificate, &next);
    return der;
}

std::string HostOf(X509_STORE_CTX* chain) {
    X509_VERIFY_PARAM* parameters = X509_STORE_CTX_get0_param(chain);
    if (const char* name = X509_VERIFY_PARAM_get0_host(parameters, 0)) return name;
    // Unlike the name above, this text is allocated for the caller, who must free it.
    const std::unique_ptr<char, void (*)(char*)> address(X509_VERIFY_PARAM_get1_ip_asc(parameters),
                                                         [](char* text) { OPENSSL_free(text); });
    return address ? address.get() : "";
}

int Verify(X509_STORE_CTX* chain, void* check) noexcept {
    const std::vector<std::string> faults = FindFaults(chain);
    const ServerCertificate server{HostOf(chain), ToDer(X509_STORE_CTX_get0_cert(chain)), faults};
    // Stays false unless the check returns true, so a check that throws can't accept the server.
    bool isAccepted = false;
    Unhandled::Run(UnhandledKind::Thread, [&] { isAccepted = (*static_cast<const CertificateCheck*>(check))(server); });
    X509_STORE_CTX_set_error(chain, isAccepted ? X509_V_OK : X509_V_ERR_APPLICATION_VERIFICATION);
    return isAccepted;
}
}

void UseCertificateCheck(ssl_ctx_st* context, const std::string& host, const CertificateCheck& check) {
    X509_VERIFY_PARAM* parameters = SSL_CTX_get0_param(context);
    // This fails for anything but an IP address, and the host is then matched as a name.
    const bool isAddress = X509_VERIFY_PARAM_set1_ip_asc(parameters, host.c_str());
    if (!isAddress) RequireOpenSsl(X509_VERIFY_PARAM_set1_host(parameters, host.c_str(), host.size()));
    // The context keeps just the pointer to the check, not a copy.
    SSL_CTX_set_cert_verify_callback(context, Verify, const_cast<CertificateCheck*>(&check));
    SSL_CTX_set_options(context, SSL_OP_NO_RENEGOTIATION); // it would call the check, which may be destroyed by then
}

}
