#pragma once

#include "base/Bytes.h"

#include <string>

namespace base {

/// Two lowercase digits per byte.
std::string ToHex(ByteView bytes);

}
