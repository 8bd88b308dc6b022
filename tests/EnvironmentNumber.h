#pragma once

#include <cstdlib>

/// Returns a number from the environment, as in SEED=7.
inline int EnvironmentNumber(const char* name, int fallback) {
    const char* const text = std::getenv(name);
    return text ? std::atoi(text) : fallback;
}
