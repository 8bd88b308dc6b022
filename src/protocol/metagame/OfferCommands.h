#pragma once

#include "game/data/records/VillageRecords.h"
#include "protocol/core/CommandBases.h"

namespace ZR_MultiplayerCore {

// The village host has started or ended a personal offer.

struct CmdRegisterOfferDesc : CmdDesc {
    ZR_Core::PersonalOfferType OfferType = ZR_Core::PersonalOfferType::None;
    base::DateTime FinishTime;
    WIRE_RECORD(CmdRegisterOfferDesc)
};
struct CmdDeregisterOfferDesc : CmdDesc {
    ZR_Core::PersonalOfferType OfferType = ZR_Core::PersonalOfferType::None;
    bool HasBeenUsed = false;
    WIRE_RECORD(CmdDeregisterOfferDesc)
};

// The player has seen an offer. Personal offers lower prices from then on; instant offers are only remembered as seen.

struct CmdViewPersonalOfferDesc : CmdDesc {
    ZR_Core::PersonalOfferType Type = ZR_Core::PersonalOfferType::None;
    WIRE_RECORD(CmdViewPersonalOfferDesc)
};
struct CmdViewInstantOfferDesc : CmdDesc {
    ZR_Core::PersonalOfferType Type{};
    WIRE_RECORD(CmdViewInstantOfferDesc)
};

}
