#pragma once

#include "base/Object.h"
#include "base/Record.h"

namespace ZR_Core {

/// A record that several others may hold, also as one of its base classes.
struct SharedRecord : base::Object, base::IRecord {};

}
