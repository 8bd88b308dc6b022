#pragma once

#include <cstdint>

namespace BX::Core {

struct HashUtils {
    /// One hash for two. It differs from one run of the program to the next, so it must not be stored.
    static int32_t Combine(int32_t h1, int32_t h2);
    /// The same without what differs.
    static int32_t CombineImpl(int32_t h1, int32_t h2);
};

}
