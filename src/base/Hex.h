#pragma once

#include "base/Bytes.h"

#include <string>

namespace base {

/// Two lowercase digits a byte.
std::string ToHex(ByteView bytes);

}
