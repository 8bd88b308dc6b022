#pragma once

#include "game/battle/combat/CharacterConfiguration.h"
#include "game/battle/combat/PunchInfo.h"
#include "game/battle/robbing/LocomotionSyncData.h"

namespace ZR_Core {

/// The data from which a character is created: a new one, or a copy of an existing one for a player who joins the
/// battle.
struct CharacterRespawnData : Interfaces::ITargetConfigurationPoint {
    bool IsSyncData = false; // a copy of an existing character, whose effects are sent separately
    bool Alive = false;
    bool HasUniqueWeapon = false;
    int32_t DBID = 0;
    int32_t AccountID = 0;
    float BaseHealth = 0;
    float ChestHealth = 0;
    float HelmetHealth = 0;
    float ShieldHealth = 0; // from the weapons and the shield in its hands
    float CurrentHealth = 0;
    float RPGHealth = 0;   // what the hero's dice add to BaseHealth
    float Absorb = 0;      // damage that protective effects can still absorb
    float TotalDamage = 0; // of its weapons
    float RPGDamage = 0;   // its own, without weapons
    Vector3f Position;
    Vector3f TargetDir;
    CharacterControlType ControlType{};
    uint32_t UID = NoUID;
    TeamType TeamUID{};
    std::string Name;
    CharacterViewType ViewType{};
    BXList<uint8_t> ActiveActions;
    bool HasTarget = false;
    ::TargetType TargetType{};
    uint32_t TargetUID = 0;
    Vector3f TargetPoint;
    bool IsRunToTarget = false;
    int32_t SessionInfoIndex = 0; // among the player's companions; INT32_MAX for other characters
    BXList<int32_t> AbilityLevels;
    BXList<float> AbilityLastActivateTimes;
    BXList<int32_t> AppliedComboActions;
    float ComboActionCurrentTime = 0;
    WeaponInfo RightWeaponInfo;
    WeaponInfo LeftWeaponInfo;
    InventoryItemInfo Helmet;
    InventoryItemInfo Chest;
    ::LocomotionSyncData LocomotionSyncData;
    bool IsHidenWeaponValid = false; // hidden weapons are put away, for example to carry a torch
    bool IsHidenWeaponRightHand = false;
    WeaponInfo HidenWeaponInfo;
    bool IsHiddenSecondaryWeaponValid = false;
    bool IsHiddenSecondaryWeaponRightHand = false;
    WeaponInfo HiddenSecondaryWeaponInfo;
    float StunningTime = 0;
    NPCConfigurationData NPCConfig; // only sent for neutral characters
    bool HaveGrail = false;
    bool NeedMoveToPointAfterSpawn = false;
    Vector3f MoveTargetPoint;
    int32_t NPCLevel = -1;
    PunchInfoSyncData ReceivePunchSyncData;
    CompanionMode SelectedAIMode{};
    std::string RespawnPointName; // not sent
    WIRE_RECORD(CharacterRespawnData)

    bool IsNPC() const { return TeamUID == TeamType::Neutral; }
    uint32_t GetUID() const override { return UID; }
    /// Copies the parts that are sent over the network.
    void CopyFrom(const CharacterRespawnData& data);
    CharacterRespawnData Clone() const;
    std::string ToString() const;
};

}
