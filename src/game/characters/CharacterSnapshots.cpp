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

using BX::Core::Logger;

// ---- All characters

CharacterRespawnData Character::ToRespawnData() {
    CharacterRespawnData rd;
    rd.IsSyncData = true;
    rd.DBID = DBID;
    rd.AccountID = AccountID();
    rd.RightWeaponInfo.Populate(RightWeapon);
    rd.LeftWeaponInfo.Populate(LeftWeapon);
    rd.Helmet.CopyFrom(HelmetInfo);
    rd.Chest.CopyFrom(ChestInfo);
    const auto addHidden = [](const base::Ptr<Weapon>& weapon, bool& isValid, bool& isRight,
                              ZR_Core::WeaponInfo& info) {
        isValid = static_cast<bool>(weapon);
        if (!weapon) return;
        isRight = weapon->IsRightHand();
        info.Populate(weapon);
    };
    addHidden(HidenWeapon, rd.IsHidenWeaponValid, rd.IsHidenWeaponRightHand, rd.HidenWeaponInfo);
    addHidden(HiddenSecondaryWeapon, rd.IsHiddenSecondaryWeaponValid, rd.IsHiddenSecondaryWeaponRightHand,
              rd.HiddenSecondaryWeaponInfo);
    rd.RPGDamage = RPGDamage;
    rd.Alive = Alive;
    rd.HasUniqueWeapon = HasUniqueWeapon;
    rd.BaseHealth = BaseHealth;
    rd.RPGHealth = RPGHealth;
    rd.ChestHealth = ChestHealth;
    rd.HelmetHealth = HelmetHealth;
    rd.ShieldHealth = ShieldHealth;
    rd.CurrentHealth = HealthController->CurrentHealth();
    rd.Absorb = Absorb;
    if (!CharacterController)
        Logger::LogError(base::Format("CharacterController is null. uid = {0} name = {1} registered = {2} isDead = {3}",
                                      m_uid, Name, m_registered, Dead()));
    rd.Position = CharacterController ? Position() : m_positionCache.Value;
    rd.TargetDir = TargetDirection;
    rd.ControlType = ControlType;
    rd.UID = m_uid;
    rd.TeamUID = TeamUID();
    rd.Name = Name;
    rd.ViewType = ViewType;
    rd.HasTarget = IsFighting();
    rd.TargetType = rd.HasTarget ? Target()->TargetType() : ::TargetType::Character;
    rd.TargetUID = rd.HasTarget ? Target()->UID() : NoUID;
    if (rd.HasTarget) rd.TargetPoint = GetTargetPos();
    rd.SessionInfoIndex = INT32_MAX;
    const auto grail = Grail::FindInBattle();
    rd.HaveGrail = grail && grail->IsAttachedToPriest() && grail->CharacterUID == m_uid;
    const auto weapon = HidenWeapon ? HidenWeapon : MainWeapon(); // not the torch that it is carrying
    rd.TotalDamage = weapon ? weapon->GetDamage() : 0;
    rd.LocomotionSyncData = GetLocomotionInside().ToSyncData();
    return rd;
}

void Character::ApplyRespawnData(const CharacterRespawnData& rd) {
    Absorb = rd.Absorb;
    HealthController->SetInitialValue(rd.CurrentHealth);
    HealthController->Calculator->PrintFormula();
    const auto addHidden = [&](const ZR_Core::WeaponInfo& info, EquipmentItemType item, WeaponHandType hand,
                               bool isRight) {
        const auto weapon = Battle().WeaponManager->CreateWeapon(item, info, ViewType);
        if (!weapon) return;
        AttachWeapon(*weapon, hand, false);
        weapon->SetRightHand(isRight);
        if (!rd.IsSyncData) AddPassiveEffect(info);
    };
    if (rd.IsHidenWeaponValid)
        addHidden(rd.HidenWeaponInfo, EquipmentItemType::RightWeapon, WeaponHandType::HiddenMain,
                  rd.IsHidenWeaponRightHand);
    if (rd.IsHiddenSecondaryWeaponValid)
        addHidden(rd.HiddenSecondaryWeaponInfo, EquipmentItemType::LeftWeapon, WeaponHandType::HiddenSecondary,
                  rd.IsHiddenSecondaryWeaponRightHand);
    const auto torchDamage = static_cast<float>(Rules().TorchDamage);
    for (const auto& weapon : {RightWeapon, LeftWeapon, HidenWeapon, HiddenSecondaryWeapon})
        if (weapon) weapon->SetDamage(weapon->IsTorch() ? torchDamage : rd.TotalDamage);
    RPGDamage = rd.RPGDamage;
    if (rd.LocomotionSyncData.NeedApply) GetLocomotionInside().ApplySyncData(rd.LocomotionSyncData);
}

void Character::PostApplyRespawnData(const CharacterRespawnData& rd) {
    ReceivePunch.ApplySyncData(rd.ReceivePunchSyncData);
}

// ---- Human characters

CharacterRespawnData CharacterHuman::ToRespawnData() {
    CharacterRespawnData rd = Character::ToRespawnData();
    if (rd.HasTarget) rd.IsRunToTarget = m_stateController->IsRunToTarget;
    rd.ActiveActions = m_stateController->GetActiveStates();
    if (const auto* ai = dynamic_cast<const SessionInfoAI*>(SessionInfo.Get()))
        rd.SessionInfoIndex = ai->SessionInfoIndex;
    for (const auto& ability : Abilities) {
        rd.AbilityLevels.Add(ability->Level);
        rd.AbilityLastActivateTimes.Add(ability->LastActivateTime);
    }
    ComboController().GetRespawnComboSync(rd.AppliedComboActions);
    if (const auto task = m_locomotion->TaskDispatcher().GetCurrentTask())
        rd.ComboActionCurrentTime = task->GetCurrentTime();
    rd.StunningTime = StunningTime();
    rd.NeedMoveToPointAfterSpawn = m_stateController->IsMoveToPoint();
    if (rd.NeedMoveToPointAfterSpawn) rd.MoveTargetPoint = m_stateController->TargetMovePoint()->Position();
    rd.NPCLevel = NPCLevel;
    rd.SelectedAIMode = CompanionMode;
    return rd;
}

void CharacterHuman::ApplyRespawnData(const CharacterRespawnData& rd) {
    Character::ApplyRespawnData(rd);
    if (rd.HaveGrail) {
        m_grail = Grail::FindInBattle();
        if (ViewType == CharacterViewType::Priest && m_grail && (m_grail->IsAttachedToPriest() || m_grail->IsInitial()))
            m_grail->AttachToPriest(UID());
    }
    UpdateArmingType();
    for (const uint8_t action : rd.ActiveActions)
        m_stateController->SetState(static_cast<CharacterAction>(action), true);
    ComboController().ApplyRespawnData(rd.AppliedComboActions);
    SetStunningTime(rd.StunningTime);
    HealthController->SetInitialValue(rd.CurrentHealth);
    if (IsPlayer()) HealthController->Calculator->PrintFormula();
}

void CharacterHuman::PostApplyRespawnData(const CharacterRespawnData& rd) {
    Character::PostApplyRespawnData(rd);
    if (!rd.HasTarget) return;
    base::Ref<ITarget> target;
    if (rd.TargetType > ::TargetType::RobBuilding)
        throw base::Exception("Unknown targetType " + base::EnumText(rd.TargetType));
    if (rd.TargetType == ::TargetType::Target)
        target = base::Make<TargetTerrain>(rd.TargetPoint);
    else if (rd.TargetType == ::TargetType::RobBuilding)
        target = base::Make<RobDoorTarget>(
            *Battle().RobBuildingController->GetRobBuildingByID(static_cast<int32_t>(rd.TargetUID)));
    else
        target = base::Ref<ITarget>(Battle().TargetController->TryGetUidTarget(rd.TargetUID).Get());
    if (target) Battle().LockManager->Lock(*this, target);
    m_locomotion->ModeNormal->RunToTarget(rd.IsRunToTarget);
}
