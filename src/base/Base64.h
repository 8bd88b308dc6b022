#pragma once

#include "base/Bytes.h"

#include <string>

namespace base {

/// Uses the standard alphabet with padding, without line breaks.
std::string ToBase64(ByteView bytes);
/// Uses the URL-safe alphabet, with "-" and "_", and no padding.
std::string ToBase64Url(ByteView bytes);
/// Reads the URL-safe alphabet without padding. Throws FormatException for an invalid text.
Bytes FromBase64Url(std::string_view text);
/// Skips white space and line breaks. Throws FormatException for anything else that isn't Base64.
Bytes FromBase64(std::string_view text);

}
