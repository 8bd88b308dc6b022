#pragma once

#include "game/battle/world/InteractiveObject.h"

namespace ZR_Core::Interactive {

/// Fireplaces are part of the scene, so this isn't sent over the network.
struct FireplaceRespawnData : InteractiveObjectRespawnData {
    FireplaceRespawnData() { InteractiveType = ::InteractiveType::Fireplace; }
    bool IsBurning = false;
    float RespawnTime = 0; // the cooldown after each use, in seconds
};
struct FireplaceInfo : InteractiveObjectInfo {
    bool IsBurning = false;
    float CurrRespawnTime = 0;
    WIRE_RECORD(FireplaceInfo)
};

/// A place to light torches. A fireplace that isn't burning can be lit with a torch.
class Fireplace : public InteractiveObject, public IInteractivObjectCooldown {
public:
    ActionNative<Fireplace&, bool> EventChangeBurningState;
    ActionNative<CharacterHuman&> EventFireplaceIgnited;
    ActionNative<bool> EventChangeRespawnState; ///< true when a cooldown begins, false when it ends
    ActionNative<Weapon&, CharacterHuman&, Fireplace&> EventTorchFired; ///< the character has lit the torch

    bool IsBurning = false;
    float CurrRespawnTime = 0;
    float CooldownTimeLeft() const override { return CurrRespawnTime; }
    float CooldownTimeTotal() const override { return m_cooldownTimeTotal; }

    /// Lights a torch for the character.
    void CreateFire(CharacterHuman& human);
    /// Lights the fireplace with the character's torch.
    void IgniteFireplace(CharacterHuman& human);
    /// Starts a cooldown of `extraRespawnTime`, which replaces the current one. IsBurning stays the same.
    void SuppressFire(float extraRespawnTime, CharacterHuman& human);
    void StartCooldown(float cooldownTime);
    void ChangeBurningState(bool isBurning);

    void Init(IConfigurationPoint& configPoint) override;
    void Tick() override;
    void EndProcessInteract(CharacterHuman& character, bool isSuccess) override;
    int32_t GetInteractTask(const CharacterHuman& character, const CharacterTaskIDsHuman& id) const override;
    bool IsInteractableBy(const Character& character) const override;
    bool IsPossibleToInteractBy(const Character& character) const override;
    base::Ref<InteractiveObjectInfo> GetSyncData() const override;
    void ApplySyncData(const InteractiveObjectInfo& info) override;

private:
    float m_respawnTime = 0; // the cooldown after each use; SuppressFire can start a different one
    float m_cooldownTimeTotal = 0;
};

/// Gives the character a torch to carry.
base::Ptr<Weapon> GiveTorch(CharacterHuman& human);

struct TorchRespawnData : InteractiveObjectRespawnData {
    TorchRespawnData() { InteractiveType = ::InteractiveType::Torch; }
    float CooldownTime = 0;
    float AliveTime = 0;
    WIRE_RECORD(TorchRespawnData)
};
struct TorchSyncData : InteractiveObjectInfo {
    Vector3f Position;
    Quaternion Rotation;
    float CooldownTime = 0;
    WIRE_RECORD(TorchSyncData)
};

/// A torch on the ground. It burns out.
class Torch : public InteractiveObject, public IInteractivObjectCooldown {
public:
    ActionNative<Character&> EventPickedUp;
    float AliveTimeLeft = 0;
    float AliveTimeTotal = 0;
    float CooldownTimeLeft() const override { return m_cooldownTimeLeft; }
    float CooldownTimeTotal() const override { return m_cooldownTimeTotal; }
    bool IsExpired() const override { return AliveTimeLeft <= 0; }

    void PickUp(CharacterHuman& target);

    void Init(IConfigurationPoint& configPoint) override;
    void Tick() override;
    void EndProcessInteract(CharacterHuman& character, bool isSuccess) override;
    int32_t GetInteractTask(const CharacterHuman& character, const CharacterTaskIDsHuman& id) const override;
    bool IsInteractableBy(const Character& character) const override;
    bool IsPossibleToInteractBy(const Character& character) const override;
    base::Ref<InteractiveObjectInfo> GetSyncData() const override;
    void ApplySyncData(const InteractiveObjectInfo& info) override;

private:
    float m_cooldownTimeLeft = 0;
    float m_cooldownTimeTotal = 0;
};

}

using ZR_Core::Interactive::TorchRespawnData;
