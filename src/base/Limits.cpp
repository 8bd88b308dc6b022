/*
 * Shortens UTF-8 text to a byte limit, stepping back over continuation bytes.
 */
#include "base/Limits.h"

namespace base {

std::string Limits::Truncate(std::string text, size_t size) {
    size = std::min(size, text.size());
    while (size < text.size() && (text[size] & 0xC0) == 0x80) --size;
    text.resize(size);
    return text;
}

}
