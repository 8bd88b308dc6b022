#pragma once

#include "base/Bytes.h"

namespace base {

/// For sources that call OpenSSL: throws CryptographicException with the library's own reason when a call failed.
void RequireOpenSsl(bool succeeded);

Bytes Sha256(ByteView data);

/// A key or a hash of any size from a password: PBKDF2 with SHA-1.
Bytes DeriveKey(std::string_view password, ByteView salt, int32_t iterations, size_t size);

}
