#pragma once

#include "game/battle/world/InteractiveObject.h"
#include "game/data/balance/EffectBalance.h"

namespace ZR_Core::Interactive {

using HammerEffects = BXList<base::Ref<EffectBalanceDesc>>;

struct ThorHammerInfo : InteractiveObjectInfo {
    Vector3f Position;
    Quaternion Rotation;
    HammerEffects CharacterEffects;
    float CooldownTime = 0; // seconds until it can be picked up
    WIRE_RECORD(ThorHammerInfo)
};
struct ThorHammerRespawnData : InteractiveObjectRespawnData {
    ThorHammerRespawnData() { InteractiveType = ::InteractiveType::ThorHammer; }
    HammerEffects CharacterEffects;
    float CooldownTime = 0;         // seconds until it can be picked up
    int32_t DroppedByAccountId = 0; // 0 if it comes from the scene
    WIRE_RECORD(ThorHammerRespawnData)
};

/// Gives its effects to the character that picks it up. It is dropped when that character dies.
class ThorHammer : public InteractiveObject, public IInteractivObjectCooldown {
public:
    ActionNative<Character&> EventPickedUp;
    HammerEffects CharacterEffects;
    int32_t DroppedByAccountId = 0; ///< 0 if it comes from the scene
    float CooldownTimeLeft() const override { return m_cooldownTimeLeft; }
    float CooldownTimeTotal() const override { return m_cooldownTimeTotal; }

    /// Called on each participant's machine when the character has picked up the hammer.
    void ApplyThorEffect(CharacterHuman& target);

    void Init(IConfigurationPoint& configPoint) override;
    void Tick() override;
    void EndProcessInteract(CharacterHuman& character, bool isSuccess) override;
    int32_t GetInteractTask(const CharacterHuman& character, const CharacterTaskIDsHuman& id) const override;
    bool IsInteractableBy(const Character& character) const override;
    base::Ref<InteractiveObjectInfo> GetSyncData() const override;
    void ApplySyncData(const InteractiveObjectInfo& info) override;

private:
    float m_cooldownTimeLeft = 0;
    float m_cooldownTimeTotal = 0;
};

}

using ZR_Core::Interactive::ThorHammerRespawnData;
