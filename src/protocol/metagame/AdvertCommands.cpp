/*
 * Describes the JSON messages about adverts: refreshing the list, watching an advert, collecting
 * its reward and having seen new ones. They all use DESCRIBE with a JsonObject and have no binary
 * field list.
 */
#include "protocol/metagame/AdvertCommands.h"

#include "base/Describe.h"

namespace ZR_MultiplayerCore {

// CmdRefreshAdsDesc below also names CmdJsonRequestDesc<> as its base, although the struct derives
// from the variant with its answer type.
DESCRIBE(CmdRefreshAdsAnswerDesc, Base<CmdJsonRequestDesc<>>, JsonObject, Ads)
DESCRIBE(CmdRefreshAdsDesc, Base<CmdJsonRequestDesc<>>, JsonObject)
DESCRIBE(CmdRestoreAdsDescAnswer, Base<CmdJsonRequestDesc<>>, JsonObject, Ads)

DESCRIBE(CmdWatchAdIapDesc, Base<CmdJsonDesc>, JsonObject, Type)
DESCRIBE(CmdWatchAdOfferDesc, Base<CmdJsonDesc>, JsonObject)
DESCRIBE(CmdWatchAdStreakDesc, Base<CmdJsonDesc>, JsonObject, Index)
DESCRIBE(CmdSpeedUpUpgradeForAdDesc, Base<CmdJsonDesc>, JsonObject, BuildingType)
DESCRIBE(CmdSpeedUpCraftForAdDesc, Base<CmdJsonDesc>, JsonObject, BuildingType, ProcessId)

DESCRIBE(CmdCollectAdIapRewardDesc, Base<CmdJsonDesc>, JsonObject, Type)
DESCRIBE(CmdCollectAdOfferRewardDesc, Base<CmdJsonDesc>, JsonObject)
DESCRIBE(CmdCollectAdStreakRewardDesc, Base<CmdJsonDesc>, JsonObject, Index)

DESCRIBE(CmdViewIapDesc, Base<CmdJsonDesc>, JsonObject)
DESCRIBE(CmdViewOfferDesc, Base<CmdJsonDesc>, JsonObject)

}
