#pragma once

#include "base/Enum.h"

// Enumerations that many parts of the game use.

namespace ZR_Core::Enums {

/// The values are in Arenas.h.
ENUM_WITHOUT_VALUES(ArenaType, int32_t)
constexpr ArenaType FirstArena{1};

// The values are in PlayerLooks.h.
ENUM_WITHOUT_VALUES(AvatarType, int32_t)
constexpr AvatarType FirstAvatar{1};
ENUM_WITHOUT_VALUES(VIPRingType, int32_t)
ENUM_WITHOUT_VALUES(SmileyType, int32_t)

ENUM(BattleMode, int32_t, RealtimeMultiplayer, Rating, Tutorial = 101, Training, Benchmark, Replay, WeeklyMod)

ENUM(BattleEndReason, int32_t, AllDrakarsDead, AllPlayersDead, TimeLeftDrakars, TimeLeftScore, Parity, TeamSurrendered,
     DeathmatchTargetKilled, Domination)

ENUM(ClanRankType, int32_t, Member, Recruiter, Elder, CoLeader, Leader)

ENUM(CameraInputType, int32_t, First = 1, Second, Third)

ENUM(VillageBuildingType, uint8_t, Undefined, GreatHall, Smithy, Arsenal, Shrine, Drakkar, Knorr, Shipyard, Ting = 9,
     Videzevud, ClanHall)

}

using namespace ZR_Core::Enums;
