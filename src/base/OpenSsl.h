#pragma once

#include "base/Bytes.h"

namespace base {

/// For code that calls OpenSSL: if a call failed, throws CryptographicException with the library's error message.
void RequireOpenSsl(bool succeeded);

Bytes Sha256(ByteView data);

/// Derives a key or hash of any size from a password: PBKDF2 with SHA-1.
Bytes DeriveKey(std::string_view password, ByteView salt, int32_t iterations, size_t size);

}
