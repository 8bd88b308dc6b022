#include "base/Text.h"
#include "game/battle/IMainManager.h"
#include "game/battle/combat/WeaponManager.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/Character.h"
#include "game/characters/animation/CharacterComboController.h"
#include "game/characters/animation/CharacterLocomotionManager.h"
#include "game/characters/locomotion/CharacterLocomotion.h"

// How a character joins a battle, is updated and leaves.

namespace {

CharacterControlType ControlTypeOf(const SessionInfo& info) {
    if (dynamic_cast<const SessionInfoAI*>(&info)) return CharacterControlType::PlayerAI;
    if (info.IsBot()) return CharacterControlType::Bot;
    const bool isLocal = !GameProgram().IsReplay() && GameProgram().Session()->IsLocalSessionInfo(info);
    return isLocal ? CharacterControlType::LocalPlayer : CharacterControlType::RemotePlayer;
}

/// NPCs have no controlling player.
void AssignController(Character& character, bool isNPC) {
    character.SessionInfo = isNPC ? nullptr : GameProgram().Session()->GetSessionInfoByCharacter(character.UID());
    if (character.SessionInfo) {
        character.SessionInfo->SetCharacterExist(true);
        character.SessionInfo->CurrentGameState = SessionInfo::GameState::Fight;
    }
    character.ControlType = isNPC ? CharacterControlType::NPC : ControlTypeOf(*character.SessionInfo);
}

std::string NameFor(const Character& character) {
    return base::ToLower("character_" + base::EnumText(character.ControlType) + "_" +
                         base::EnumText(character.ViewType)) +
           "_team_" + base::EnumText(character.TeamUID()) + "_uid_" + base::ToText(character.UID());
}

void GiveEquipment(Character& character, const CharacterRespawnData& data) {
    character.HelmetInfo = data.Helmet;
    character.ChestInfo = data.Chest;
    const auto attach = [&](const ZR_Core::WeaponInfo& info, EquipmentItemType item, WeaponHandType hand) {
        if (info.WeaponType == WeaponType::Number) return; // no weapon
        if (const auto weapon = Battle().WeaponManager->CreateWeapon(item, info, character.ViewType))
            character.AttachWeapon(*weapon, hand, /*updateArmingType*/ false);
    };
    attach(data.RightWeaponInfo, EquipmentItemType::RightWeapon, WeaponHandType::Right);
    attach(data.LeftWeaponInfo, EquipmentItemType::LeftWeapon, WeaponHandType::Left);
    character.HasUniqueWeapon = data.HasUniqueWeapon;
}

void SetHealth(Character& character, const CharacterRespawnData& data) {
    character.Alive = data.Alive;
    character.BaseHealth = data.BaseHealth;
    character.ChestHealth = data.ChestHealth;
    character.HelmetHealth = data.HelmetHealth;
    character.ShieldHealth = data.ShieldHealth;
    character.RPGHealth = data.RPGHealth;
    character.HealthController->SetInitialValue(data.CurrentHealth);
}

}

void Character::Init(IConfigurationPoint& config) {
    auto& data = PointAs<CharacterRespawnData>(config);
    m_positionCache = {};
    m_rotationCache = {};
    m_directionCache = {};
    DBID = data.DBID;
    ViewType = data.ViewType;
    TemplateName = GetTemplateName(ViewType);
    AssignController(*this, data.ControlType == CharacterControlType::NPC);

    CreateControllerFunc.SafeInvoke(*this, data);
    if (GameProgram().IsRemoteBattleLogic()) {
        m_hostPosition = Position();
        UseHostPosition = true;
    }
    TargetDirection = data.TargetDir;
    Name = NameFor(*this);

    m_attacksInfo = &CharacterLocomotionManager::Instance().GetAttacksInfo(ViewType);
    m_comboController->Init(*this);
    InitLocomotion();

    HealthController = base::Make<CharacterHealthController>(*this);
    HealthController->Init();
    HealthController->EventLoggingHealthCallstacks += Method<&Character::OnLoggingHealthCallstacks>(this);
    SetGodMode(ViewType == CharacterViewType::Priest); // hits don't hurt priests, but can make them drop the grail

    m_objectPositionProvider = base::Make<ObjectPositionProvider>();
    m_moveTargetProvider = base::Make<MoveTargetProvider>();
    ChooseOpponentProvider();
    GiveEquipment(*this, data);

    const IMapZoneController& zones = GameProgram().SceneController()->ScenarioManager()->Zones();
    // A character belongs to the zone in which it spawned. For players' characters that spawned before this player
    // joined, that zone is no longer known. So they get none, and are always active.
    m_battleZone = data.IsSyncData && !IsNPC() ? BattleZone{} : zones.GetZoneInPoint(Position());
    m_enableTick = m_battleZone == BattleZone{} || ContainsAnyZone(zones.ActiveZones(), m_battleZone);

    SetHealth(*this, data);
    m_registered = true;
    InvisibilityRangeModifier = 1;
    if (!IsNPC())
        if (const auto drakar = Battle().DrakarManager->GetCharacterDrakar(*this))
            drakar->GetCharacter(DBID).SetState(DrakarCharacterState::InBattle);
}

void Character::ChooseOpponentProvider() {
    const bool isControlledByAI = IsPlayerAI() || IsNPC();
    m_opponentProvider =
        isControlledByAI ? base::Ptr<ObjectPositionProvider>(m_moveTargetProvider) : m_objectPositionProvider;
}

void Character::DeInit() {
    for (const auto& weapon : {LeftWeapon, RightWeapon}) {
        if (!weapon) continue;
        DetachWeapon(weapon);
        Battle().WeaponManager->DestroyWeapon(*weapon);
    }
    HealthController->EventLoggingHealthCallstacks -= Method<&Character::OnLoggingHealthCallstacks>(this);
    HealthController->DeInit();
    GetLocomotionInside().DeInit();
    m_comboController->DeInit();
    DestroyControllerFunc.SafeInvoke(*this);
    CharacterController = nullptr;
    NavMeshAgent = nullptr;
    if (!IsNPC() && SessionInfo->CharacterUID() == m_uid) { // another character may already use this SessionInfo
        SessionInfo->SetCharacterUID(NoUID);
        SessionInfo->SetCharacterExist(false);
        SessionInfo->CurrentGameState = SessionInfo::GameState::Equip;
    }
    // Without this, two characters that target each other would never be deleted.
    m_objectPositionProvider->SetTarget(nullptr);
    m_moveTargetProvider->SetTarget(nullptr);
    m_registered = false;
}

void Character::Tick() {
    m_positionCache.IsValid = m_rotationCache.IsValid = m_directionCache.IsValid = false;
    if (!m_enableTick) m_firstTick = false; // outside the active zones, this was the only tick
}

void Character::LateTick() {
    if (!IsTicking()) return;
    if (m_renderVisible || !GameProgram().IsRemoteBattleLogic())
        GetLocomotionInside().CalculateMovement();
    else
        GetLocomotionInside().HackCalculateMovement(); // cheaper, since the character is out of sight
}

/// In Init, one active zone is enough. Here, all zones of the character must be active: a closed hall is also part of
/// the village, but its guards wait until the hall is opened. They spawn before either zone is active, so Init doesn't
/// enable them.
void Character::EnableByZone(BattleZone) {
    m_enableTick =
        ContainsZone(GameProgram().SceneController()->ScenarioManager()->Zones().ActiveZones(), m_battleZone);
}
