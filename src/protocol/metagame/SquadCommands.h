#pragma once

#include "game/data/kinds/Items.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/kinds/States.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"

// With whom and with what a player goes into his next battle. The host stores it and doesn't answer.

namespace ZR_MultiplayerCore {

struct CmdMoveCharactersDesc : CmdDesc {
    BXList<int32_t> CharactersToDrakkar;
    BXList<int32_t> CharactersFromDrakkar;
    WIRE_RECORD(CmdMoveCharactersDesc)
};
/// From the host.
struct CmdRemoveCharactersDesc : CmdDesc {
    BXList<int32_t> CharactersIDs;
    WIRE_RECORD(CmdRemoveCharactersDesc)
};

struct CmdSetupDrakkarHeadDesc : CmdDesc {
    DrakkarHeadType HeadType{};
    WIRE_RECORD(CmdSetupDrakkarHeadDesc)
};
struct CmdSetupRingDesc : CmdDesc {
    VIPRingType RingType{};
    WIRE_RECORD(CmdSetupRingDesc)
};
/// What the player uses on this device, for a host that doesn't know it yet.
struct CmdSetValidInputTypesDesc : CmdDesc {
    ::CameraInputType CameraInputType = ::CameraInputType::First;
    ::InputType InputType = ::InputType::Default;
    WIRE_RECORD(CmdSetValidInputTypesDesc)
};

}
