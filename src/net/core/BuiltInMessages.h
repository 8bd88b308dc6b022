#pragma once

#include "core/serialization/ObjectGraph.h"
#include "net/core/CmdDesc.h"

// Messages that all servers and clients support, whatever command set they use.

namespace BX::Network {

struct CmdPingDesc : CmdDesc {
    WIRE_RECORD(CmdPingDesc)
};
struct CmdPingAnswerDesc : CmdDesc {
    WIRE_RECORD(CmdPingAnswerDesc)
};

/// The client sends its time, and the host sends it back together with its own.
struct CmdSyncGameTimeDesc : CmdDesc {
    base::DateTime HostTime;
    base::TimeSpan HostSlowdown; ///< how long the host has delayed the request
    base::DateTime ClientTime;
    WIRE_RECORD(CmdSyncGameTimeDesc)
};

/// A single value, such as a number or a text. Nothing sends this at the moment.
struct CmdPayloadDesc : CmdDesc {
    Core::PlainObject Payload;
    bool IsPayloadValid = false; ///< set when reading: an invalid payload doesn't make the message fail
    WIRE_RECORD(CmdPayloadDesc)

private:
    void Clear() override { Payload = {}; }
};

}
