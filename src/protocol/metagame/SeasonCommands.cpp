/*
 * Names the fields of the season, battle pass and league messages for the descriptions that RECORD
 * declares in the structs. RECORD itself is given only the struct's name, so a field that is added
 * to a struct has to be added to its list here too. Messages with fields of their own put
 * JsonObject before them.
 */
#include "protocol/metagame/SeasonCommands.h"

#include "base/Describe.h"

namespace ZR_MultiplayerCore {

// Base is CmdJsonRequestDesc<> even for requests, which derive from CmdJsonRequestDesc with their
// answer's type.
DESCRIBE(CmdGetSeasonAnswerDesc, Base<CmdJsonRequestDesc<>>, JsonObject, SeasonNumber, FinishSeasonTime,
         NewSeasonViewed, PreviousSeasonPlace, BattlePassCommandDesc, LeagueCommandDesc)
DESCRIBE(CmdGetSeasonDesc, Base<CmdJsonRequestDesc<>>)
DESCRIBE(CmdViewNewSeasonDesc, Base<CmdJsonRequestDesc<>>)

DESCRIBE(CmdGetBattlePassAnswerDesc, Base<CmdJsonRequestDesc<>>, JsonObject, Desc)
DESCRIBE(CmdGetBattlePassDesc, Base<CmdJsonRequestDesc<>>)
DESCRIBE(CmdTakeBattlePassRewardAnswerDesc, Base<CmdJsonRequestDesc<>>, JsonObject, RewardApplyDesc)
DESCRIBE(CmdTakeBattlePassRewardDesc, Base<CmdJsonRequestDesc<>>, JsonObject, Level, Premium, RewardActivateDesc)
DESCRIBE(CmdTakeBattlePassCacheAnswerDesc, Base<CmdJsonRequestDesc<>>, JsonObject, CacheResourceType, CacheCount)
DESCRIBE(CmdTakeBattlePassCacheDesc, Base<CmdJsonRequestDesc<>>, JsonObject)
DESCRIBE(CmdBattlePassOpenNextLevelAnswerDesc, Base<CmdJsonRequestDesc<>>, JsonObject, LastOpenLevel)
DESCRIBE(CmdBattlePassOpenNextLevelDesc, Base<CmdJsonRequestDesc<>>)

DESCRIBE(CmdGetLeagueAnswerDesc, Base<CmdJsonRequestDesc<>>, JsonObject, Desc)
DESCRIBE(CmdGetLeagueDesc, Base<CmdJsonRequestDesc<>>)
DESCRIBE(CmdTakeLeagueRewardAnswerDesc, Base<CmdJsonRequestDesc<>>, JsonObject, RewardApplyDesc)
DESCRIBE(CmdTakeLeagueRewardDesc, Base<CmdJsonRequestDesc<>>, JsonObject, LeagueNumber, RewardIndex, RewardActivateDesc)
DESCRIBE(CmdProcessExtraLeagueRewardDesc, Base<CmdJsonDesc>, JsonObject, AdViewed, LeagueReward)

}
