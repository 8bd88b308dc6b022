#pragma once

#include "game/data/records/Statistics.h"
#include "servers/accounts/Players.h"
#include "servers/village/HostVillage.h"

namespace GameServers {

/// Returns statistics for a bot that match its player card: players can look at them in the rankings.
ZR_Core::PlayerStatisticDesc MakeBattleStatistics(const PlayerCard& bot);
ZR_Core::PlayerVillageStatisticDesc MakeVillageStatistics(const PlayerCard& bot);
/// Replaces the heroes in a bot's village, which are those of a new player, with heroes that match its player card.
/// Called whenever a player looks at them, but has an effect only the first time.
void CreateBotHeroes(const PlayerCard& bot, HostVillage& village);

}
