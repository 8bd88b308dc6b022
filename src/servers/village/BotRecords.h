#pragma once

#include "game/data/records/Statistics.h"
#include "servers/accounts/Players.h"
#include "servers/village/HostVillage.h"

namespace GameServers {

/// Returns statistics for a bot that match its player card: players can look at them in the rankings.
ZR_Core::PlayerStatisticDesc MakeBattleStatistics(const PlayerCard& bot);
ZR_Core::PlayerVillageStatisticDesc MakeVillageStatistics(const PlayerCard& bot);
/// Gives a bot the heroes of its own village, instead of a new player's. Called whenever a player looks at
/// them, but has an effect only the first time.
void CreateBotHeroes(const PlayerCard& bot, HostVillage& village);

}
