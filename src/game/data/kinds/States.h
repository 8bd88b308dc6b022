#pragma once

#include "base/Enum.h"

namespace ZR_Core::Enums {

// How players guide teammates: the commands that they choose, the markers that some of these place on the map, and what
// each marker orders the bots to do.

ENUM(CommandType, int32_t, CarryingTorch = 101, CarryingKey, HelpMe, Ok, No, Thanks, Attention = 201, DefendingPoint,
     GoingToPoint, AttackingPoint)
ENUM(MapActionType, int32_t, None, Attack, Avoid, OnMyWay, GetTogether)
ENUM(BattleCommandType, int32_t, None, Attack, Defend, Move, Attention)

ENUM(InputType, int32_t, First = 1, Second, Third, // layouts of touch controls
     Keyboard, Default = Third)

ENUM(GameState, int32_t, Connecting, VillageLoading, Village, MPBattleLoading, MPBattle, TutorialBattleLoading,
     TutorialBattle, SingleBattleLoading, SingleBattle, ReplayBattleLoading, ReplayBattle)

constexpr bool IsCommandOnMap(CommandType type) { return type >= CommandType::Attention; }
/// Returns None for a command that doesn't mark a position on the map.
MapActionType ToMapActionType(CommandType type);
CommandType ToCommandType(MapActionType type);
BattleCommandType ToBattleCommandType(MapActionType type);

/// True for the three layouts of touch controls.
bool IsTouchInput(InputType type);

bool IsBattle(GameState state);
bool IsBattleLoading(GameState state);
/// True for battles that run on this device.
bool IsSingleOrTutorialBattle(GameState state);
bool IsSingleOrTutorialBattleLoading(GameState state);

}

using namespace ZR_Core::Enums;
