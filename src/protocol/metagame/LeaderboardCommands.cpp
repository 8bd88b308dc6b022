/*
 * Describes the leaderboard messages. The current leaderboards use DESCRIBE_WIRE, while the
 * previous season's leaders use DESCRIBE on top of CmdJsonRequestDesc, where the general and the
 * local request share one answer type.
 */
#include "protocol/metagame/LeaderboardCommands.h"

#include "base/DescribeWire.h"

namespace ZR_MultiplayerCore {

DESCRIBE_WIRE(CmdGetLeaderboardAnswerDesc, Base<CmdRequestDesc<>>, Leaderboard)
DESCRIBE_WIRE(CmdGetLeaderboardDesc, Base<CmdRequestDesc<>>, IsGlobal, IsTrophies)
DESCRIBE_WIRE(CmdGetLeaderboardLeagueAnswerDesc, Base<CmdDesc>, GlobalPlayerLeaderboard)

DESCRIBE(CmdGetPreviousSeasonLeadersAnswerDesc, Base<CmdJsonRequestDesc<>>, JsonObject, PreviousSeasonLeaders)
DESCRIBE(CmdGetPreviousSeasonLeadersDesc, Base<CmdJsonRequestDesc<>>, JsonObject)
DESCRIBE(CmdGetLocalPreviousSeasonLeadersDesc, Base<CmdJsonRequestDesc<>>, JsonObject)

}
