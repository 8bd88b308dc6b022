#pragma once

#include "base/Enum.h"
#include "base/Errors.h"

namespace base::wire {

/// Some records say of what type they are, and the same stands before them, where it has decided their class. Who says
/// two things would have one class taken for another.
template <class T> void RequireType(T type, T said) {
    if (said != type)
        throw FormatException("A record of type '" + EnumText(type) + "' says that it is of type '" + EnumText(said) +
                              "'.");
}

}
