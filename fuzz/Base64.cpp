/*
 * Aborts if encoding the input and decoding it again changes it, then decodes it as text, which
 * may throw FormatException.
 */
#include "base/Base64.h"

#include "base/Errors.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    const base::ByteView input(data, size);
    if (base::FromBase64(base::ToBase64(input)) != base::ToBytes(input)) std::abort();
    try {
        base::FromBase64(base::AsText(input));
    } catch (const base::FormatException&) {
    }
    return 0;
}
