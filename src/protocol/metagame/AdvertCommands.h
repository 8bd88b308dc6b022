#pragma once

#include "game/data/kinds/Metagame.h"
#include "game/data/kinds/VillageTypes.h"
#include "game/data/records/Ads.h"
#include "protocol/core/CommandBases.h"

// Adverts that give rewards to players who watch them. For each message except CmdRefreshAdsDesc, the host makes the
// same changes as the client.
//
// An "Iap" advert is in the store, an "Offer" appears on screens now and then, and watching a "Streak" advert unlocks
// the next one.

namespace ZR_MultiplayerCore {

struct CmdRefreshAdsAnswerDesc : CmdJsonRequestDesc<> {
    ZR_Core::AdsDesc Ads;
    RECORD(CmdRefreshAdsAnswerDesc)
};
/// Sent when some adverts are available again.
struct CmdRefreshAdsDesc : CmdJsonRequestDesc<CmdRefreshAdsAnswerDesc> {
    RECORD(CmdRefreshAdsDesc)
};
/// Nothing sends this at the moment, and there is no request for it.
struct CmdRestoreAdsDescAnswer : CmdJsonRequestDesc<> {
    ZR_Core::AdsDesc Ads;
    RECORD(CmdRestoreAdsDescAnswer)
};

// ---- Watched adverts

struct CmdWatchAdIapDesc : CmdJsonDesc {
    ZR_Core::IapAdType Type{};
    RECORD(CmdWatchAdIapDesc)
};
struct CmdWatchAdOfferDesc : CmdJsonDesc {
    RECORD(CmdWatchAdOfferDesc)
};
struct CmdWatchAdStreakDesc : CmdJsonDesc {
    int32_t Index = 0; ///< from 1
    RECORD(CmdWatchAdStreakDesc)
};

struct CmdSpeedUpUpgradeForAdDesc : CmdJsonDesc {
    VillageBuildingType BuildingType{};
    RECORD(CmdSpeedUpUpgradeForAdDesc)
};
struct CmdSpeedUpCraftForAdDesc : CmdJsonDesc {
    VillageBuildingType BuildingType{};
    int32_t ProcessId = 0; ///< in that building
    RECORD(CmdSpeedUpCraftForAdDesc)
};

// ---- Claimed rewards

struct CmdCollectAdIapRewardDesc : CmdJsonDesc {
    ZR_Core::IapAdType Type{};
    RECORD(CmdCollectAdIapRewardDesc)
};
struct CmdCollectAdOfferRewardDesc : CmdJsonDesc {
    RECORD(CmdCollectAdOfferRewardDesc)
};
struct CmdCollectAdStreakRewardDesc : CmdJsonDesc {
    int32_t Index = 0;
    RECORD(CmdCollectAdStreakRewardDesc)
};

// ---- The player has seen that there are new adverts

struct CmdViewIapDesc : CmdJsonDesc {
    RECORD(CmdViewIapDesc)
};
struct CmdViewOfferDesc : CmdJsonDesc {
    RECORD(CmdViewOfferDesc)
};

}
