#pragma once

#include "base/Enum.h"
#include "base/Errors.h"

namespace base::wire {

/// The type of a record precedes it in the data, and selects its class. Some records contain their type again. Throws
/// if the two differ, since the record would then be handled as the wrong class.
template <class T> void RequireType(T type, T readType) {
    if (readType != type)
        throw FormatException("A record of type '" + EnumText(type) + "' contains the type '" + EnumText(readType) +
                              "'.");
}

}
