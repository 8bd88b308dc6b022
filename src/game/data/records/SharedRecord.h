#pragma once

#include "base/Object.h"
#include "base/Record.h"
#include "core/serialization/IBinaryData.h"

namespace ZR_Core {

/// A record with shared ownership, which can be held as one of its base classes.
struct SharedRecord : base::Object, base::IRecord {};

/// A shared record that is sent over the network. WIRE_RECORD makes sure that each class is written in its own format,
/// even if only a base class is known.
struct SharedWireRecord : SharedRecord, BX::Core::IBinaryData {};

}
