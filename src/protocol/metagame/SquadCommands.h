#pragma once

#include "game/data/kinds/Items.h"
#include "game/data/kinds/Metagame.h"
#include "game/data/kinds/States.h"
#include "protocol/core/CmdEventHandler.h"
#include "protocol/core/CommandBases.h"

// The ship's crew, figurehead, ring and input types for the next battle. These messages have no answer.

namespace ZR_MultiplayerCore {

struct CmdMoveCharactersDesc : CmdDesc {
    BXList<int32_t> CharactersToDrakkar;
    BXList<int32_t> CharactersFromDrakkar;
    WIRE_RECORD(CmdMoveCharactersDesc)
};
/// Sent by the host when the player's trial of these heroes has ended.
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
/// The input types of this device, for a host that doesn't know them yet.
struct CmdSetValidInputTypesDesc : CmdDesc {
    ::CameraInputType CameraInputType = ::CameraInputType::First;
    ::InputType InputType = ::InputType::Default;
    WIRE_RECORD(CmdSetValidInputTypesDesc)
};

}
