#pragma once

#include "base/Bytes.h"

// Raw deflate data as in RFC 1951, without a header or checksum.

namespace base {

Bytes Deflate(ByteView data);
/// Throws IOException if the data is damaged or truncated, or if the result would exceed `maxSize`.
Bytes Inflate(ByteView compressed, size_t maxSize);

}
