#pragma once

#include "protocol/battle/BattleSetup.h"
#include "protocol/lobby/QueueCommands.h"
#include "servers/lobby/Matchmaking.h"
#include "servers/village/Realm.h"

namespace GameServers {

/// Returns both sides of a battle as clients see them. Bots fill the remaining slots.
ZR_MultiplayerCore::QueueTeams MakeTeams(const Realm& realm, const Matchup& matchup);
/// Returns what the battle's host has to know, including what each player brings along and can win.
BattleSetup MakeBattleSetup(const Realm& realm, const Matchup& matchup, const ZR_MultiplayerCore::QueueTeams& teams);
/// The probability that the first side wins, in percent.
int32_t FirstTeamWinChance(const BattleSetup& setup);

}
