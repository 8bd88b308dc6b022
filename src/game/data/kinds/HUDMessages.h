#pragma once

#include "base/Enum.h"

/// The messages in the battle feed. The appearance of each type is defined by a HUDMessageSettings; the key of its text
/// is "HUDMessage_" plus its name.
ENUM(HUDMessageType, int32_t, Undefined, BattleStarted, BattleFinished, PlayerKilled = 100, CharacterKilled,
     CharacterAssistedInKill, PlayerAvenged, BerserkerCommittedSuicide, CommittedValhallaSuicide, DrakkarProtected,
     PlayerKilledWithThorhammer, CharacterKilledWithThorhammer, PlayerRobsBuilding = 200, ThiefRobsBuilding,
     PlayerFindsKey = 300, PlayerOpensGate = 303, TimerOpenGate, PlayerFiresFireplace = 402, PlayerFiresDrakkar,
     FriendlyDrakkarBurned, EnemyDrakkarBurned, PlayerDrakkarBurned, PlayerLostTorch, ThorHammerAppeared = 450,
     PlayerPickUpThorHammer, PlayerDropThorHammer, PlayerPerformsKillstreak = 500, PlayerPerformsDeathstreak,
     FriendlyTeamDomination, EnemyTeamDomination, PlayerSubmittedToSurrender = 600, PlayerUnsubmittedToSurrender,
     TeamSubmittedToSurrender, FriendlyTeamSurrendered, EnemyTeamSurrendered, WaitingForTeamRebirth,
     PlayerTakeGrail = 700, PlayerCollectedCoins, FriendlyTeamBurnedAllDrakkars = 800, FriendlyTeamBurnedMoreDrakkars,
     FriendlyTeamAquiredMorePoints, AllEnemyPlayersKilled, EnemyDeathmatchTargetKilled, YourDeathmatchTargetKilled,
     FriendlyTeamHeldAllPlaces, EnemyTeamBurnedAllDrakkars = 810, EnemyTeamBurnedMoreDrakkars,
     EnemyTeamAquiredMorePoints, AllFriendlyPlayersKilled, EnemyTeamHeldAllPlaces, BattleTimeLeft = 820,
     BattleTimerLeftTimer, Draw = 850)

/// The areas that show messages, one at a time in each.
ENUM(HUDMessageContainerType, int32_t, Undefined, Important = 10, Unimportant = 20, Header = 30)
