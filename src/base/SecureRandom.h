#pragma once

#include <cstdint>
#include <span>
#include <string>

namespace base {

// Random numbers that nobody can foresee, for passwords, keys and identifiers. Games of chance use
// BX::Core::RandomUtils, which is faster.

void FillSecurely(std::span<uint8_t> bytes);
/// Each number from 0 to count - 1 with the same chance. The count must not be 0.
uint32_t SecureNumber(uint32_t count);
/// 43 letters that can stand in an address, for who proves something with them.
std::string NewSecret();

}
