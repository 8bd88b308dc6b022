#pragma once

#include "base/RecordJson.h"
#include "net/core/CmdDesc.h"

// What whole families of commands are built on.

namespace ZR_MultiplayerCore {

using BX::Network::CmdDesc;
using BX::Network::CmdRequestDesc;
using BX::Network::CmdResponseDesc;

/// Its body is one JSON text of the whole command. A derived class needs no binary form of its own, so it has RECORD in
/// place of WIRE_RECORD, and DESCRIBE alone.
struct CmdJsonDesc : CmdDesc {
    WIRE_RECORD(CmdJsonDesc)
};

/// The same for requests and their answers, with the number of the request before the text, and again in the text of a
/// class that is marked JsonObject. CmdJsonRequestDesc<T> is answered by a T.
template <class TResponse = void> struct CmdJsonRequestDesc;
template <> struct CmdJsonRequestDesc<> : CmdRequestDesc<> {
    WIRE_RECORD(CmdJsonRequestDesc)

protected:
    /// How its text is written. Another style has dates as texts.
    virtual const base::JsonStyle& Style() const { return base::CompactJson; }
};
template <class TResponse> struct CmdJsonRequestDesc : CmdJsonRequestDesc<> { using Response = TResponse; };

/// A change of the village, stamped with the client's time.
struct CmdTimeDesc : CmdDesc {
    base::DateTime Time;
    WIRE_RECORD(CmdTimeDesc)
};

/// A server may find a command of this kind invalid without blame for the sender.
struct CmdAllowValidationFailDesc : CmdDesc {
    WIRE_RECORD(CmdAllowValidationFailDesc)
};

struct PingResponse : CmdResponseDesc {
    WIRE_RECORD(PingResponse)
};
struct PingRequest : CmdRequestDesc<PingResponse> {
    WIRE_RECORD(PingRequest)
};

}
