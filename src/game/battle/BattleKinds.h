#pragma once

#include "game/data/kinds/Combat.h"

// Small enumerations for battles. If one belongs to a class, the class has a second name for it, such as Team::Type.

namespace ZR_Core::Enums {

FLAGS(TeamType, int32_t, Team1 = 1, Team2 = 2, Neutral = 4) // flags, to say which teams can see a character

/// Everything that can be targeted. Target is a point on the ground.
ENUM(TargetType, uint8_t, Character, Breakable, Drakar, Target, InteractivObject, RobBuilding)

ENUM(InteractiveType, int32_t, Key, Keygate, Fireplace, Grail, Loot, ThorHammer, Torch)

/// Actions that earn points; Lancelots are the knights among the NPCs. SyncAction isn't an action: it marks totals that
/// the battle host has sent.
ENUM(ActionType, int32_t, KillPlayer, AssistKillPlayer, KillLancelot, AssistKillLancelot, KillNeutral, AssitKillNeutral,
     KilledWithGore, KeyFound, GateOpened, TorchFired, FireplaceFired, GrailFound, DrakkarDestroyed, BuildingRobbed,
     DrakkarProtected, ThorHammerOwnership, ControlPointOwnership, AssistWithEffects, SyncAction = 100)

/// BattlePaused is for scenarios. At the moment, none uses it.
ENUM(BattleSessionState, int32_t, WaitPlayers, WaitStartBattle, Battle, BattleFinishing, BattleFinished, BattlePaused)

/// How the hit rules treat a hit.
FLAGS(PunchInfoFlags, int32_t, IgnoreAnimationChecks = 1, IgnorePowerComparison = 2, IgnoreBlockDamageReduction = 4,
      IgnoreStunWhenApplyingShock = 8, HitReactionCantBeCancelled = 16, AlwaysShockWhenBlocked = 32,
      AlwaysShockWhenNotBlocked = 64, NeverShockWhenNotBlocked = 128, ReplaceBlockingReaction = 256,
      PenetrateShield = 512, OverrideHitAsAbility = 1024)

ENUM(AbilityType, int32_t, Primary, Secondary, Fatality)

/// How a player's companion behaves.
ENUM(CompanionMode, int32_t, Aggressive, Passive, Defensive, Undefined)

ENUM(UniqueBehaviourType, int32_t, None, Priest, Knight, Dummy)

ENUM(ThrowEndReason, int32_t, Success, Broken, Cancelled = 3)

/// Attachment points on a character's body.
ENUM(CharacterTags, int32_t, WeaponRight = 1, WeaponLeft, Detected, LootDrop, Target)

ENUM(AttackGraphicEffectType, int32_t, Number, Slash, Prick) // Number means no effect

bool IsWait(BattleSessionState state);
bool IsBattlable(BattleSessionState state);
bool IsAnyFinish(BattleSessionState state);

constexpr bool IsNone(TeamType type) { return type == TeamType{}; }
constexpr bool IsTeam1(TeamType type) { return type == TeamType::Team1; }
constexpr bool IsTeam2(TeamType type) { return type == TeamType::Team2; }
constexpr bool IsNeutral(TeamType type) { return type == TeamType::Neutral; }
/// True if the zones include the team's own zone. Neutral characters have none.
constexpr bool ContainsTeamZone(BattleZone zones, TeamType team) {
    return (IsTeam1(team) && ContainsZone(zones, BattleZone::Team1)) ||
           (IsTeam2(team) && ContainsZone(zones, BattleZone::Team2));
}
/// 0 and 1 for the teams, 2 for neutral. Throws for any other value.
int32_t ToIndex(TeamType type);

/// True if the minimap shows objects of this type.
bool IsVisibleOnMap(InteractiveType type);

}

using namespace ZR_Core::Enums;
