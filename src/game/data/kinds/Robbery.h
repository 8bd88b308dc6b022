#pragma once

#include "base/Enum.h"

namespace ZR_Core::Enums {

/// The goods that players get from robbing a house.
ENUM(RobbedGoodType, int32_t, Undefined, Valor, Silver, Gold, Materials, Runes)

}

using namespace ZR_Core::Enums;
