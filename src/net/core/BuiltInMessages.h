#pragma once

#include "core/serialization/ObjectGraph.h"
#include "net/core/CmdDesc.h"

// Messages that every server and client knows, whatever command set they use.

namespace BX::Network {

struct CmdPingDesc : CmdDesc {
    WIRE_RECORD(CmdPingDesc)
};
struct CmdPingAnswerDesc : CmdDesc {
    WIRE_RECORD(CmdPingAnswerDesc)
};

/// The client sends its time, and the host answers with the same and its own.
struct CmdSyncGameTimeDesc : CmdDesc {
    base::DateTime HostTime;
    base::TimeSpan HostSlowdown; ///< how long the host held the request up
    base::DateTime ClientTime;
    WIRE_RECORD(CmdSyncGameTimeDesc)
};

struct CmdPayloadDesc : CmdDesc {
    Core::PlainObject Payload;
    bool IsPayloadValid = false; ///< set by reading; a payload that can't be read doesn't fail the message
    WIRE_RECORD(CmdPayloadDesc)

private:
    void Clear() override { Payload = {}; }
};

}
