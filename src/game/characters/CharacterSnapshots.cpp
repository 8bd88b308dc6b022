/*
 * ToRespawnData copies the live state of a character into a CharacterRespawnData: the base class
 * fills the common fields, and CharacterHuman adds its actions, abilities, combo and movement.
 * Restoring takes two steps. ApplyRespawnData brings back health, hidden weapons, the grail and
 * the active states, and PostApplyRespawnData then finds the target and locks on it. The target
 * can be another character, so it has to exist before the second step. Each CharacterHuman method
 * calls its base version first and builds on the result.
 */
#include "base/Format.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/combat/WeaponManager.h"
#include "game/battle/robbing/RobBuildingController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/session/SessionInfo.h"
#include "game/battle/targeting/LockManager.h"
#include "game/battle/world/Grail.h"
#include "game/characters/CharacterHuman.h"
#include "game/characters/TargetTerrain.h"
#include "game/effects/Abilities.h"
#include "logging/Logger.h"

// Creates snapshots of characters for players who join the battle, and restores characters from them.
// ApplyRespawnData also completes new characters. In their data, IsSyncData is false.

using BX::Core::Logger;

// ---- All characters

CharacterRespawnData Character::ToRespawnData() {
    CharacterRespawnData data;
    data.IsSyncData = true;
    data.DBID = DBID;
    data.AccountID = AccountID();
    data.RightWeaponInfo.Populate(RightWeapon);
    data.LeftWeaponInfo.Populate(LeftWeapon);
    data.Helmet.CopyFrom(HelmetInfo);
    data.Chest.CopyFrom(ChestInfo);
    // For an empty slot only the validity flag is written. The hand and the weapon info keep their
    // defaults, and ApplyRespawnData reads them only if the flag is set.
    const auto addHidden = [](const base::Ptr<Weapon>& weapon, bool& isValid, bool& isRight,
                              ZR_Core::WeaponInfo& info) {
        isValid = static_cast<bool>(weapon);
        if (!weapon) return;
        isRight = weapon->IsRightHand();
        info.Populate(weapon);
    };
    addHidden(HidenWeapon, data.IsHidenWeaponValid, data.IsHidenWeaponRightHand, data.HidenWeaponInfo);
    addHidden(HiddenSecondaryWeapon, data.IsHiddenSecondaryWeaponValid, data.IsHiddenSecondaryWeaponRightHand,
              data.HiddenSecondaryWeaponInfo);
    data.RPGDamage = RPGDamage;
    data.Alive = Alive;
    data.HasUniqueWeapon = HasUniqueWeapon;
    data.BaseHealth = BaseHealth;
    data.RPGHealth = RPGHealth;
    data.ChestHealth = ChestHealth;
    data.HelmetHealth = HelmetHealth;
    data.ShieldHealth = ShieldHealth;
    data.CurrentHealth = HealthController->CurrentHealth();
    data.Absorb = Absorb;
    if (!CharacterController)
        Logger::LogError(base::Format("CharacterController is null. uid = {0} name = {1} registered = {2} isDead = {3}",
                                      m_uid, Name, m_registered, Dead()));
    // Without a controller the position comes from the cache, so a snapshot is still made after
    // the error above is logged.
    data.Position = CharacterController ? Position() : m_positionCache.Value;
    data.TargetDir = TargetDirection;
    data.ControlType = ControlType;
    data.UID = m_uid;
    data.TeamUID = TeamUID();
    data.Name = Name;
    data.ViewType = ViewType;
    data.HasTarget = IsFighting();
    // Without a target, the type and UID are only fillers. PostApplyRespawnData checks HasTarget
    // before it reads them.
    data.TargetType = data.HasTarget ? Target()->TargetType() : ::TargetType::Character;
    data.TargetUID = data.HasTarget ? Target()->UID() : NoUID;
    // Needed for a target on the ground, which is rebuilt from this point. Characters and doors
    // are found again by TargetUID.
    if (data.HasTarget) data.TargetPoint = GetTargetPos();
    // CharacterHuman::ToRespawnData replaces this value if the session info is a SessionInfoAI.
    data.SessionInfoIndex = INT32_MAX; // only characters of the AI have one
    const auto grail = Grail::FindInBattle();
    data.HaveGrail = grail && grail->IsAttachedToPriest() && grail->CharacterUID == m_uid;
    // One damage value stands for all weapons except torches. If a weapon is hidden, its damage is
    // taken instead of that of the weapon in hand.
    const auto weapon = HidenWeapon ? HidenWeapon : MainWeapon(); // not the torch that the character is carrying
    data.TotalDamage = weapon ? weapon->GetDamage() : 0;
    data.LocomotionSyncData = GetLocomotionInside().ToSyncData();
    return data;
}

// Creates only the hidden weapons. RightWeapon and LeftWeapon must be attached before this call if
// they are to receive their damage here.
void Character::ApplyRespawnData(const CharacterRespawnData& data) {
    Absorb = data.Absorb;
    HealthController->SetInitialValue(data.CurrentHealth);
    HealthController->Calculator->PrintFormula();
    const auto addHidden = [&](const ZR_Core::WeaponInfo& info, EquipmentItemType item, WeaponHandType hand,
                               bool isRight) {
        const auto weapon = Battle().WeaponManager->CreateWeapon(item, info, ViewType);
        if (!weapon) return;
        // The arming type is left alone here because CharacterHuman::ApplyRespawnData updates it
        // once, after both hidden weapons are in place.
        AttachWeapon(*weapon, hand, /*updateArmingType*/ false);
        weapon->SetRightHand(isRight);
        if (!data.IsSyncData) AddPassiveEffect(info); // snapshots of effects are sent separately
    };
    if (data.IsHidenWeaponValid)
        addHidden(data.HidenWeaponInfo, EquipmentItemType::RightWeapon, WeaponHandType::HiddenMain,
                  data.IsHidenWeaponRightHand);
    if (data.IsHiddenSecondaryWeaponValid)
        addHidden(data.HiddenSecondaryWeaponInfo, EquipmentItemType::LeftWeapon, WeaponHandType::HiddenSecondary,
                  data.IsHiddenSecondaryWeaponRightHand);
    const auto torchDamage = static_cast<float>(Rules().TorchDamage);
    // Runs after the hidden weapons are attached so that they are included. With a TotalDamage of
    // 120, a torch in the hand gets TorchDamage and the hidden sword gets 120.
    for (const auto& weapon : {RightWeapon, LeftWeapon, HidenWeapon, HiddenSecondaryWeapon})
        if (weapon) weapon->SetDamage(weapon->IsTorch() ? torchDamage : data.TotalDamage);
    RPGDamage = data.RPGDamage;
    if (data.LocomotionSyncData.NeedApply) GetLocomotionInside().ApplySyncData(data.LocomotionSyncData);
}

void Character::PostApplyRespawnData(const CharacterRespawnData& data) {
    ReceivePunch.ApplySyncData(data.ReceivePunchSyncData); // clears it: snapshots contain no hits
}

// ---- Human characters

CharacterRespawnData CharacterHuman::ToRespawnData() {
    CharacterRespawnData data = Character::ToRespawnData();
    if (data.HasTarget) data.IsRunToTarget = m_stateController->IsRunToTarget;
    data.ActiveActions = m_stateController->GetActiveStates();
    // The cast gives null for other kinds of session info, and the index then stays INT32_MAX.
    if (const auto* ai = dynamic_cast<const SessionInfoAI*>(SessionInfo.Get()))
        data.SessionInfoIndex = ai->SessionInfoIndex;
    // The two lists run in parallel: entry i of both belongs to ability i, so they must be filled
    // in the same loop.
    for (const auto& ability : Abilities) {
        data.AbilityLevels.Add(ability->Level);
        data.AbilityLastActivateTimes.Add(ability->LastActivateTime);
    }
    ComboController().GetRespawnComboSync(data.AppliedComboActions);
    // Without a running locomotion task, the time keeps its default.
    if (const auto task = m_locomotion->TaskDispatcher().GetCurrentTask())
        data.ComboActionCurrentTime = task->GetCurrentTime();
    data.StunningTime = StunningTime();
    data.NeedMoveToPointAfterSpawn = m_stateController->IsMoveToPoint();
    if (data.NeedMoveToPointAfterSpawn) data.MoveTargetPoint = m_stateController->TargetMovePoint()->Position();
    data.NPCLevel = NPCLevel;
    data.SelectedAIMode = CompanionMode;
    return data;
}

void CharacterHuman::ApplyRespawnData(const CharacterRespawnData& data) {
    Character::ApplyRespawnData(data);
    // m_grail is set for any view type, but only a priest attaches it, and only if the grail is
    // still in its initial state or already with a priest.
    if (data.HaveGrail) {
        m_grail = Grail::FindInBattle();
        if (ViewType == CharacterViewType::Priest && m_grail && (m_grail->IsAttachedToPriest() || m_grail->IsInitial()))
            m_grail->AttachToPriest(UID());
    }
    // Comes after the base call, which attached the hidden weapons without updating the arming
    // type.
    UpdateArmingType();
    for (const uint8_t action : data.ActiveActions)
        m_stateController->SetState(static_cast<CharacterAction>(action), true);
    ComboController().ApplyRespawnData(data.AppliedComboActions);
    SetStunningTime(data.StunningTime);
    HealthController->SetInitialValue(data.CurrentHealth); // effects may have raised the maximum
    if (IsPlayer()) HealthController->Calculator->PrintFormula();
}

void CharacterHuman::PostApplyRespawnData(const CharacterRespawnData& data) {
    Character::PostApplyRespawnData(data);
    if (!data.HasTarget) return;
    base::Ref<ITarget> target;
    // Relies on RobBuilding being the last enum value handled here. A new target type placed after
    // it is rejected until this method supports it.
    if (data.TargetType > ::TargetType::RobBuilding)
        throw base::Exception("Unknown targetType " + base::EnumText(data.TargetType));
    // A ground target is made anew from its point. For a door, the UID is the ID of the house:
    // house 7 was saved with TargetUID 7 and is looked up as 7. Anything else is searched by UID,
    // and the result may be null.
    if (data.TargetType == ::TargetType::Target)
        target = base::Make<TargetTerrain>(data.TargetPoint);
    else if (data.TargetType == ::TargetType::RobBuilding)
        target = base::Make<RobDoorTarget>(
            *Battle().RobBuildingController->GetRobBuildingByID(static_cast<int32_t>(data.TargetUID)));
    else
        target = base::Ref<ITarget>(Battle().TargetController->TryGetUidTarget(data.TargetUID).Get());
    if (target) Battle().LockManager->Lock(*this, target);
    m_locomotion->ModeNormal->RunToTarget(data.IsRunToTarget);
}
