#pragma once

#include <cstdint>

namespace BX::Core {

struct HashUtils {
    /// Combines two hashes. The result differs between runs of the program, so it must not be stored.
    static int32_t Combine(int32_t h1, int32_t h2);
    /// Combines two hashes without the random seed: the result is the same in each run.
    static int32_t CombineImpl(int32_t h1, int32_t h2);
};

}
