#pragma once

#include "base/Bytes.h"

#include <string>

namespace base {

/// Standard alphabet with padding, in one line.
std::string ToBase64(ByteView bytes);
/// As it can stand in an address: with "-" and "_", and without padding.
std::string ToBase64Url(ByteView bytes);
/// Throws like FromBase64.
Bytes FromBase64Url(std::string_view text);
/// Blanks and line breaks are skipped; throws FormatException for anything else that isn't Base64.
Bytes FromBase64(std::string_view text);

}
