#pragma once

#include "base/Object.h"
#include "base/Record.h"
#include "core/serialization/IBinaryData.h"

namespace ZR_Core {

/// A record that several others may hold, also as one of its base classes.
struct SharedRecord : base::Object, base::IRecord {};

/// One that travels, each class in its own form: whoever holds it only knows a base class. WIRE_RECORD sees to that.
struct SharedWireRecord : SharedRecord, BX::Core::IBinaryData {};

}
