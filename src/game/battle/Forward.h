#pragma once

#include "base/Object.h"
#include "game/battle/BattleKinds.h"

// Forward declarations of battle classes, for headers that only refer to them.
//
// Ownership: the battle controller owns the registries, and the registries own the objects of the battle with
// base::Ref. Objects that leave a registry are kept until the battle ends. Within a battle, everything else therefore
// refers to them with base::Ptr, even to characters that died long ago; call IsValid or look up the UID to check
// whether an object still takes part. Only targets are held with base::Ref<ITarget>, because a point on the ground is
// owned by whatever aims at it. Pass references, in events too, unless the object can be absent; then use base::Ptr.
//
// Decisions: where the battle logic runs (IMainManager::IsLocalBattleLogic), objects propose changes through events,
// most of which have names that begin with EventMP. The session listens and makes sure that the matching On… operation
// is called: immediately in a local battle, or through a command on every client of a battle host.

class AttacksInfo;
class AutoAttackController;
class BotManager;
class Character;
class CharacterComboController;
class CharacterComboControllerDesc;
class CharacterEffect;
class CharacterEffectManager;
class CharacterHealthController;
class CharacterHuman;
class CharacterLocomotion;
class CharacterLocomotionDesc;
class CharacterLocomotionHuman;
class CharacterLocomotionStateHuman;
class CharacterManager;
class CharacterModeController;
class CharacterModeControllerHuman;
class CharacterModeControllerHumanDead;
class CharacterModeControllerHumanNormal;
class CharacterStateControllerHuman;
class CharacterTask;
class CharacterTaskDispatcher;
class CharacterTaskIDsHuman;
class CharacterTaskTransit;
class HealthController;
class HitProcessingRuleSet;
class MapAction;
class RobDoorTarget;
class TargetTerrain;

namespace ZR_Core {
class Ability;
class AccountGameplayInfo;
class BattleSessionSettings;
class Fatality;
class FatalitySessionState;
class Glyph;
class PassiveAbilityDesc;
class SessionController;
class SessionInfo;
class SessionInfoAI;
class SessionInfoPlayer;
class SpringboardController;
class Team;
struct CharacterRespawnData;
struct EffectBalanceDesc;
struct IAbility;
struct InventoryItemInfo;
struct WeaponInfo;
}
namespace ZR_Core::GameSession {
class BattleSessionBase;
}
namespace ZR_Core::Controllers {
class BattleController;
class BattleSmileyController;
class BattleStatisticsController;
class BattleTimeManager;
class ChangeSoulController;
class CharacterLogController;
class FatalityController;
class FireAlertController;
class LootController;
class MapActionController;
class RobBuildingController;
class ScoreController;
class ScoreItem;
class StatisticsController;
}
namespace ZR_Core::Managers {
class BreakableManager;
class DrakarManager;
class InteractivObjectManager;
class TargetController;
class WeaponManager;
}
namespace ZR_Core::Targeting {
class Distributor;
class LockManager;
}
namespace ZR_Core::Punch {
class Punchable;
struct PunchInfo;
}
namespace ZR_Core::Weapons {
class ThrowingInfo;
class ThrowingManager;
class Weapon;
}
namespace ZR_Core::Interactive {
class Fireplace;
class Grail;
class InteractiveObject;
struct InteractiveObjectRespawnData;
struct LootRespawnData;
class Key;
class KeyGate;
class LootObject;
class ThorHammer;
class Torch;
}
namespace ZR_Core::Rob {
class RobBuilding;
}
namespace ZR_Core::World {
class BreakableBase;
class BreakableGate;
class Drakar;
class DrakarCharacter;
}
namespace ZR_Core::Interfaces {
class ITarget;
struct ICharacterArrow;
struct ICharacterController;
struct INavMeshAgent;
struct IScenarioManager;
struct ISceneController;
}

using ZR_Core::Ability;
using ZR_Core::AccountGameplayInfo;
using ZR_Core::BattleSessionSettings;
using ZR_Core::CharacterRespawnData;
using ZR_Core::EffectBalanceDesc;
using ZR_Core::Fatality;
using ZR_Core::FatalitySessionState;
using ZR_Core::Glyph;
using ZR_Core::IAbility;
using ZR_Core::InventoryItemInfo;
using ZR_Core::SessionController;
using ZR_Core::SessionInfo;
using ZR_Core::SessionInfoAI;
using ZR_Core::SessionInfoPlayer;
using ZR_Core::SpringboardController;
using ZR_Core::Team;
using ZR_Core::WeaponInfo;
using ZR_Core::Controllers::BattleController;
using ZR_Core::Controllers::BattleSmileyController;
using ZR_Core::Controllers::BattleStatisticsController;
using ZR_Core::Controllers::BattleTimeManager;
using ZR_Core::Controllers::ChangeSoulController;
using ZR_Core::Controllers::CharacterLogController;
using ZR_Core::Controllers::FatalityController;
using ZR_Core::Controllers::FireAlertController;
using ZR_Core::Controllers::LootController;
using ZR_Core::Controllers::MapActionController;
using ZR_Core::Controllers::RobBuildingController;
using ZR_Core::Controllers::ScoreController;
using ZR_Core::Controllers::ScoreItem;
using ZR_Core::Controllers::StatisticsController;
using ZR_Core::GameSession::BattleSessionBase;
using ZR_Core::Interactive::Fireplace;
using ZR_Core::Interactive::Grail;
using ZR_Core::Interactive::InteractiveObject;
using ZR_Core::Interactive::Key;
using ZR_Core::Interactive::KeyGate;
using ZR_Core::Interactive::LootObject;
using ZR_Core::Interactive::ThorHammer;
using ZR_Core::Interactive::Torch;
using ZR_Core::Interfaces::ICharacterArrow;
using ZR_Core::Interfaces::ICharacterController;
using ZR_Core::Interfaces::INavMeshAgent;
using ZR_Core::Interfaces::IScenarioManager;
using ZR_Core::Interfaces::ISceneController;
using ZR_Core::Interfaces::ITarget;
using ZR_Core::Managers::BreakableManager;
using ZR_Core::Managers::DrakarManager;
using ZR_Core::Managers::InteractivObjectManager;
using ZR_Core::Managers::TargetController;
using ZR_Core::Managers::WeaponManager;
using ZR_Core::Punch::Punchable;
using ZR_Core::Punch::PunchInfo;
using ZR_Core::Rob::RobBuilding;
using ZR_Core::Targeting::Distributor;
using ZR_Core::Targeting::LockManager;
using ZR_Core::Weapons::ThrowingInfo;
using ZR_Core::Weapons::ThrowingManager;
using ZR_Core::Weapons::Weapon;
using ZR_Core::World::BreakableBase;
using ZR_Core::World::BreakableGate;
using ZR_Core::World::Drakar;
using ZR_Core::World::DrakarCharacter;
