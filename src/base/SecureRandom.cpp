/*
 * Draws random bytes from OpenSSL's generator, through a single function that throws if the
 * generator fails, so no caller continues with an unfilled buffer.
 */
#include "base/SecureRandom.h"

#include "base/Base64.h"
#include "base/OpenSsl.h"

#include <openssl/rand.h>

namespace base {

void FillSecurely(std::span<uint8_t> bytes) {
    RequireOpenSsl(RAND_bytes(bytes.data(), static_cast<int>(bytes.size())) > 0);
}

uint32_t SecureNumber(uint32_t count) {
    // For a count of 10 this is 6: numbers 0 to 5 are drawn again, and the remaining 4294967290
    // are a multiple of 10.
    const uint32_t surplus = (0 - count) % count; // accepting numbers below this would make some results more likely
    uint32_t number;
    do FillSecurely({reinterpret_cast<uint8_t*>(&number), sizeof number});
    while (number < surplus);
    return number % count;
}

std::string NewSecret() {
    uint8_t bytes[32];
    FillSecurely(bytes);
    return ToBase64Url(bytes);
}

}
