#pragma once

#include "base/Bytes.h"

#include <array>

namespace engine {

using SealKey = std::array<uint8_t, 32>;

/// Encrypts data with AES-256-GCM: only who has the key can read it, and nobody can change it unnoticed.
base::Bytes Seal(base::ByteView data, const SealKey& key);
/// Throws CryptographicException when the data was sealed with another key or has changed since.
base::Bytes Unseal(base::ByteView sealed, const SealKey& key);

}
