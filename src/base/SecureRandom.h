#pragma once

#include <cstdint>
#include <span>
#include <string>

namespace base {

// Cryptographically secure random numbers, for passwords, keys and identifiers. Game logic uses BX::Core::RandomUtils,
// which is faster.

void FillSecurely(std::span<uint8_t> bytes);
/// Returns a number from 0 to count - 1, each with the same probability. The count must not be 0.
uint32_t SecureNumber(uint32_t count);
/// Returns 43 URL-safe characters, for use as an access token.
std::string NewSecret();

}
