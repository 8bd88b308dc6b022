#pragma once

#include "game/data/records/BonusRecords.h"
#include "game/data/records/RewardGrants.h"
#include "game/data/records/Stacks.h"
#include "protocol/core/CommandBases.h"

// What a player gets for coming back: rewards for each day, chests, and bonuses that the servers grant.

namespace ZR_MultiplayerCore {

struct CmdTakeDailyRewardAnswerDesc : CmdJsonRequestDesc<> {
    ZR_Core::RewardApplyDesc RewardApplyDesc;
    RECORD(CmdTakeDailyRewardAnswerDesc)
};
struct CmdTakeDailyRewardDesc : CmdJsonRequestDesc<CmdTakeDailyRewardAnswerDesc> {
    int32_t Day = 0; ///< from 1
    ZR_Core::RewardActivateDesc RewardActivateDesc;
    RECORD(CmdTakeDailyRewardDesc)
};

/// The player has accepted these.
struct CmdAcceptBonusesDesc : CmdDesc {
    BXList<int32_t> Bonuses;
    WIRE_RECORD(CmdAcceptBonusesDesc)
};

// ---- The chests of the Videzevud

/// From the host, whenever there are new ones, and when something waits for the player whose own time has ended.
struct CmdGenerateVidezevudOfferingsAnswerDesc : CmdJsonDesc {
    BXList<ZR_Core::VidezevudChest> AllChests;
    base::TimeSpan UntilNextGenerationTime;
    int32_t CountOpenPoints = 0;
    // What waits for him since he has last heard of it, and what doesn't any more. Other hosts may leave them out.
    BXList<ZR_Core::BonusTransmitterDesc> Bonuses;
    BXList<int32_t> GoneBonuses;
    RECORD(CmdGenerateVidezevudOfferingsAnswerDesc)
};

struct CmdCollectVidezevudOfferingsAnswerDesc : CmdJsonRequestDesc<> {
    ZR_Core::VidezevudChest CollectedChest;
    RECORD(CmdCollectVidezevudOfferingsAnswerDesc)
};
struct CmdCollectVidezevudOfferingsDesc : CmdJsonRequestDesc<CmdCollectVidezevudOfferingsAnswerDesc> {
    int32_t ChestLevel = -1;
    RECORD(CmdCollectVidezevudOfferingsDesc)
};

}
