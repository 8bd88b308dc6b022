/*
 * Mixes two 32-bit hashes, optionally starting from a seed drawn once per process.
 */
#include "core/utils/HashUtils.h"

namespace BX::Core {

int32_t HashUtils::CombineImpl(int32_t h1, int32_t h2) {
    // Unsigned arithmetic wraps on overflow, where signed would be undefined. For h1 = 1 and h2 =
    // 2, the result is (32 + 1) ^ 2 = 35.
    const auto hash = static_cast<uint32_t>(h1);
    return static_cast<int32_t>((std::rotl(hash, 5) + hash) ^ static_cast<uint32_t>(h2));
}

int32_t HashUtils::Combine(int32_t h1, int32_t h2) {
    static const auto seed = static_cast<int32_t>(std::random_device()());
    return CombineImpl(CombineImpl(seed, h1), h2);
}

}
