#pragma once

#include "game/data/kinds/Metagame.h"
#include "game/data/kinds/VillageTypes.h"
#include "game/data/records/Ads.h"
#include "protocol/core/CommandBases.h"

// Adverts that give something to who watches them. The host does the same as the client with each message.

namespace ZR_MultiplayerCore {

struct CmdRefreshAdsAnswerDesc : CmdJsonRequestDesc<> {
    ZR_Core::AdsDesc Ads;
    RECORD(CmdRefreshAdsAnswerDesc)
};
/// Sent when some of them are due again.
struct CmdRefreshAdsDesc : CmdJsonRequestDesc<CmdRefreshAdsAnswerDesc> {
    RECORD(CmdRefreshAdsDesc)
};
struct CmdRestoreAdsDescAnswer : CmdJsonRequestDesc<> {
    ZR_Core::AdsDesc Ads;
    RECORD(CmdRestoreAdsDescAnswer)
};

// ---- One has been watched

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

/// Something in the village takes less time for it.
struct CmdSpeedUpUpgradeForAdDesc : CmdJsonDesc {
    VillageBuildingType BuildingType{};
    RECORD(CmdSpeedUpUpgradeForAdDesc)
};
struct CmdSpeedUpCraftForAdDesc : CmdJsonDesc {
    VillageBuildingType BuildingType{};
    int32_t ProcessId = 0; ///< in that building
    RECORD(CmdSpeedUpCraftForAdDesc)
};

// ---- Its reward is taken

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

// ---- The player has seen what there is

struct CmdViewIapDesc : CmdJsonDesc {
    RECORD(CmdViewIapDesc)
};
struct CmdViewOfferDesc : CmdJsonDesc {
    RECORD(CmdViewOfferDesc)
};

}
