#include "base/OpenSsl.h"

#include "base/Errors.h"

#include <openssl/err.h>

namespace base {

void RequireOpenSsl(bool succeeded) {
    if (succeeded) return;
    const char* reason = ERR_reason_error_string(ERR_peek_last_error());
    ERR_clear_error();
    throw reason ? CryptographicException(reason) : CryptographicException();
}

}
