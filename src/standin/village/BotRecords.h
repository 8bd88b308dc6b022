#pragma once

#include "game/data/records/Statistics.h"
#include "standin/accounts/Players.h"
#include "standin/village/HostVillage.h"

namespace StandIn {

/// Returns statistics for a bot that match its player card: players can look at them in the rankings.
ZR_Core::PlayerStatisticDesc BattlesOf(const PlayerCard& bot);
ZR_Core::PlayerVillageStatisticDesc DeedsAtHomeOf(const PlayerCard& bot);
/// Gives a bot the heroes of its own village, instead of a new player's. Done when somebody looks at them for the first
/// time.
void GiveHeroesOf(const PlayerCard& bot, HostVillage& village);

}
