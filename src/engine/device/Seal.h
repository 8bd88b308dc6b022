#pragma once

#include "base/Bytes.h"

#include <array>

namespace engine {

using SealKey = std::array<uint8_t, 32>;

/// Encrypts data with AES-256-GCM, so that it can only be read with the key, and changes are detected.
base::Bytes Seal(base::ByteView data, const SealKey& key);
/// Throws CryptographicException if the data was encrypted with another key or was modified.
base::Bytes Unseal(base::ByteView sealed, const SealKey& key);

}
