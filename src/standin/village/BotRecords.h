#pragma once

#include "game/data/records/Statistics.h"
#include "standin/accounts/Players.h"
#include "standin/village/HostVillage.h"

namespace StandIn {

/// What a bot has done so far, as far as his card tells: whoever meets him in a ranking may look at it.
ZR_Core::PlayerStatisticDesc BattlesOf(const PlayerCard& bot);
ZR_Core::PlayerVillageStatisticDesc DeedsAtHomeOf(const PlayerCard& bot);
/// A bot has a village from when somebody looks at his heroes for the first time. They replace those of a newcomer.
void GiveHeroesOf(const PlayerCard& bot, HostVillage& village);

}
