#include "base/OpenSsl.h"

#include "base/Errors.h"

#include <openssl/crypto.h>
#include <openssl/err.h>

namespace base {

/// Set before the first use: else the library takes itself down with the program, while other threads may still use it.
[[maybe_unused]] static const int staysToTheEnd = OPENSSL_init_crypto(OPENSSL_INIT_NO_ATEXIT, nullptr);

void RequireOpenSsl(bool succeeded) {
    if (succeeded) return;
    const char* reason = ERR_reason_error_string(ERR_peek_last_error());
    ERR_clear_error();
    throw reason ? CryptographicException(reason) : CryptographicException();
}

}
