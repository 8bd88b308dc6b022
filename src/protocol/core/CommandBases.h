#pragma once

#include "base/RecordJson.h"
#include "net/core/CmdDesc.h"

// The base classes of large groups of commands.

namespace ZR_MultiplayerCore {

using BX::Network::CmdDesc;
using BX::Network::CmdRequestDesc;
using BX::Network::CmdResponseDesc;

/// A command that is sent as one JSON text. Derived classes need no binary format, so they use RECORD instead of
/// WIRE_RECORD, and DESCRIBE without WIRE.
struct CmdJsonDesc : CmdDesc {
    WIRE_RECORD(CmdJsonDesc)
};

/// Like CmdJsonDesc, for requests and their answers. A request derives from CmdJsonRequestDesc<T>, where T is the class
/// of its answer. If the answer is also sent as JSON, T derives from CmdJsonRequestDesc<>. The number of the request is
/// sent before the text, and also in the text if the class is marked JsonObject.
template <class TResponse = void> struct CmdJsonRequestDesc;
template <> struct CmdJsonRequestDesc<> : CmdRequestDesc<> {
    WIRE_RECORD(CmdJsonRequestDesc)

protected:
    /// The format of the text.
    virtual const base::JsonStyle& Style() const { return base::CompactJson; }
};
template <class TResponse> struct CmdJsonRequestDesc : CmdJsonRequestDesc<> { using Response = TResponse; };

/// A player's action in the village.
struct CmdTimeDesc : CmdDesc {
    base::DateTime Time; ///< when the player did it
    WIRE_RECORD(CmdTimeDesc)
};

/// A server may reject a command of this kind as invalid even though the sender did nothing wrong.
struct CmdAllowValidationFailDesc : CmdDesc {
    WIRE_RECORD(CmdAllowValidationFailDesc)
};

struct PingResponse : CmdResponseDesc {
    WIRE_RECORD(PingResponse)
};
/// Answered by the village host, the lobby and battle hosts, for clients that measure the delay.
struct PingRequest : CmdRequestDesc<PingResponse> {
    WIRE_RECORD(PingRequest)
};

}
