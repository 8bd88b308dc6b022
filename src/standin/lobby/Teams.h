#pragma once

#include "protocol/battle/BattleOrder.h"
#include "protocol/lobby/QueueCommands.h"
#include "standin/lobby/Matchmaking.h"
#include "standin/village/Realm.h"

namespace StandIn {

/// The two sides of a battle as clients are shown them. Bots take the places that are left.
ZR_MultiplayerCore::QueueTeams TeamsFor(const Realm& realm, const Matchup& matchup);
/// What the battle's host has to know of them, with all that players bring along and can win.
BattleOrder OrderFor(const Realm& realm, const Matchup& matchup, const ZR_MultiplayerCore::QueueTeams& teams);
/// How likely the first side wins, in percent.
int32_t ChanceOfFirst(const BattleOrder& order);

}
