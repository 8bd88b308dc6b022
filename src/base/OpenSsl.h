#pragma once

namespace base {

/// For sources that call OpenSSL: throws CryptographicException with the library's own reason when a call failed.
void RequireOpenSsl(bool succeeded);

}
