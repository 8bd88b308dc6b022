#pragma once

#include "base/Bytes.h"
#include "game/data/metagame/Containers.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"

// Commands with which the servers forward notifications of the metagame service. A container is such a notification.

namespace ZR_MultiplayerCore {

/// From the village host to a player.
struct CmdReceiveContainerDesc : CmdDesc {
    base::Ref<ZR::MetagameService::BaseContainer> Container;
    WIRE_RECORD(CmdReceiveContainerDesc)
};
struct CmdReceiveContainer : CmdEventHandler<CmdReceiveContainerDesc> {
    void Validate() override;
};

// ---- Between servers and the communication server, which doesn't exist among the local servers

// The protocol's default for MessageData is four zero bytes.

struct CmdRetranslateDataDesc : CmdDesc {
    base::Bytes MessageData = base::Bytes(4);
    WIRE_RECORD(CmdRetranslateDataDesc)
};
struct CmdRetranslateDataAnswerDesc : CmdDesc {
    base::Bytes MessageData = base::Bytes(4);
    WIRE_RECORD(CmdRetranslateDataAnswerDesc)
};

}
