#pragma once

#include "protocol/battle/BattleOrder.h"
#include "protocol/lobby/QueueCommands.h"
#include "standin/lobby/Matchmaking.h"
#include "standin/village/Realm.h"

namespace StandIn {

/// Returns both sides of a battle as clients see them. Bots fill the remaining slots.
ZR_MultiplayerCore::QueueTeams TeamsFor(const Realm& realm, const Matchup& matchup);
/// Returns what the battle's host has to know, including what each player brings along and can win.
BattleOrder OrderFor(const Realm& realm, const Matchup& matchup, const ZR_MultiplayerCore::QueueTeams& teams);
/// The probability that the first side wins, in percent.
int32_t ChanceOfFirst(const BattleOrder& order);

}
