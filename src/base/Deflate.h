#pragma once

#include "base/Bytes.h"

// Compressed data as RFC 1951 has it, with no header or checksum around it.

namespace base {

Bytes Deflate(ByteView data);
/// Throws IOException for damaged or cut data, and for data that would grow beyond `maxSize`.
Bytes Inflate(ByteView compressed, size_t maxSize);

}
