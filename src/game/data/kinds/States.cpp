/*
 * Translates between chat commands, map markers and bot orders through one table, and groups input
 * types and game states. The table is searched by marker or by command, so a new marker needs just
 * one row to work in both directions. The state tests for battles and for their loading phases
 * mirror each other and never overlap.
 */
#include "game/data/kinds/States.h"

#include "base/Errors.h"

namespace ZR_Core::Enums {

namespace {
struct MapAction {
    MapActionType Action;
    CommandType Command;
    BattleCommandType BattleCommand;
};
// Each marker and each command may appear in just one row, because a search stops at the first
// match.
constexpr MapAction MapActions[] = {
    {MapActionType::Attack, CommandType::AttackingPoint, BattleCommandType::Attack},
    {MapActionType::Avoid, CommandType::Attention, BattleCommandType::Attention},
    {MapActionType::OnMyWay, CommandType::GoingToPoint, BattleCommandType::Move},
    {MapActionType::GetTogether, CommandType::DefendingPoint, BattleCommandType::Defend},
};

// Throws for None, which has no row. The returned reference stays valid because the table lives as
// long as the program.
const MapAction& Find(MapActionType type) {
    const auto* found = std::ranges::find(MapActions, type, &MapAction::Action);
    // An old text, which lacks a space.
    if (found == std::end(MapActions)) throw base::Exception(base::EnumText(type) + "is not map action type.");
    return *found;
}
}

MapActionType ToMapActionType(CommandType type) {
    const auto* found = std::ranges::find(MapActions, type, &MapAction::Command);
    // Having no row is normal here: a command such as Thanks gives None, whereas the opposite
    // conversions throw.
    return found == std::end(MapActions) ? MapActionType::None : found->Action;
}

CommandType ToCommandType(MapActionType type) { return Find(type).Command; }

BattleCommandType ToBattleCommandType(MapActionType type) { return Find(type).BattleCommand; }

// Default equals Third, so it counts as touch input; Keyboard (4) lies just outside.
bool IsTouchInput(InputType type) { return type >= InputType::First && type <= InputType::Third; }

bool IsBattle(GameState state) { return state == GameState::MPBattle || IsSingleOrTutorialBattle(state); }

bool IsBattleLoading(GameState state) {
    return state == GameState::MPBattleLoading || IsSingleOrTutorialBattleLoading(state);
}

bool IsSingleOrTutorialBattle(GameState state) {
    return state == GameState::TutorialBattle || state == GameState::SingleBattle || state == GameState::ReplayBattle;
}

bool IsSingleOrTutorialBattleLoading(GameState state) {
    return state == GameState::TutorialBattleLoading || state == GameState::SingleBattleLoading ||
           state == GameState::ReplayBattleLoading;
}

}
