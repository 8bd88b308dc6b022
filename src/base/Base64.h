#pragma once

#include "base/Bytes.h"

#include <string>

namespace base {

/// Standard alphabet with padding, in one line.
std::string ToBase64(ByteView bytes);
/// Blanks and line breaks are skipped; throws FormatException for anything else that isn't Base64.
Bytes FromBase64(std::string_view text);

}
