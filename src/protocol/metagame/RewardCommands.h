#pragma once

#include "game/data/records/BonusRecords.h"
#include "game/data/records/RewardGrants.h"
#include "game/data/records/Stacks.h"
#include "protocol/core/CommandBases.h"

// Daily rewards, chests, and bonuses from the servers.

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

/// The player has accepted these bonuses.
struct CmdAcceptBonusesDesc : CmdDesc {
    BXList<int32_t> Bonuses;
    WIRE_RECORD(CmdAcceptBonusesDesc)
};

// ---- The Videzevud's chests

/// Sent by the host when it has changed the player's chests or bonuses. Rewards that the player didn't claim in time
/// become bonuses.
struct CmdGenerateVidezevudOfferingsAnswerDesc : CmdJsonDesc {
    BXList<ZR_Core::VidezevudChest> AllChests;
    base::TimeSpan UntilNextGenerationTime;
    int32_t CountOpenPoints = 0; ///< victories of this day, which unlock chests
    // The bonuses that were added and removed since the last message. Optional.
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
