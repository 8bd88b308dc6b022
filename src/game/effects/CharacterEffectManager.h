#pragma once

#include "game/battle/session/ObjectManager.h"
#include "game/effects/CharacterEffect.h"

/// Creates the effects of a battle, assigns them IDs that are the same on all machines, and updates and removes them.
class CharacterEffectManager : public ObjectManager<CharacterEffect> {
public:
    explicit CharacterEffectManager(::CharacterManager& characterManager) : CharacterManager(&characterManager) {}

    ActionNative<CharacterEffect&, FinishMode, float> EventEffectFinished; ///< why and when it ended

    const base::Ptr<::CharacterManager> CharacterManager;
    bool HandleEffectChanges = true; ///< calls CharacterEffect::HandleEffectChange; off while the battle ends
    uint32_t LastEffectUID = 0;

    void Init() override;
    void DeInit() override;
    void Tick() override;
    /// Returns null if another effect protects the target, or if the effect is an experience card for another hero.
    /// Also returns null if the target doesn't exist on this machine. This still uses up an ID, because the target may
    /// exist on other machines.
    base::Ptr<CharacterEffect> Create(IConfigurationPoint& config) override;
    uint32_t ReserveEffectId() { return ++LastEffectUID; }
    base::Ptr<CharacterEffect> TryGetCharacterEffect(uint32_t uid) const;
    /// Returns null if the effect is of another class.
    template <class T> base::Ptr<T> TryGetCharacterEffect(uint32_t uid) const {
        return dynamic_cast<T*>(TryGetCharacterEffect(uid).Get());
    }

    /// Creates an empty record of the type's class. Throws NotImplementedException if the type has no effect.
    static base::Ref<ZR_Core::EffectSyncData> CreateSyncData(CharacterEffectType type);
    /// Returns null and logs an assertion if the category has no descriptions.
    static base::Ref<const EffectBalanceDesc> GetBalanceDesc(CharacterEffectCategory effectCategory,
                                                             CharacterEffectType effectType, int32_t effectLevel);
    // The binary form of a description is its type, followed by a JSON text.
    static void WriteBalanceDesc(base::BinaryWriter& writer, const EffectBalanceDesc& desc);
    static base::Ref<EffectBalanceDesc> ReadBalanceDesc(base::BinaryReader& reader);
    /// The character that the effect acts on, or null if there is none.
    static base::Ptr<CharacterHuman> GetTargetSelection(const ZR_Core::EffectActivateDesc& desc);
    /// Lets an animated effect drive its character for one tick. Returns false if the effect has ended or is waiting.
    static bool Animate(CharacterEffect& effect);
    /// True if one of the character's effects prevents effects of this type.
    static bool IsDispelled(const EffectBalanceDesc& desc, const Character& character);

    void OnCharacterDead(Character& character, const PunchInfo& punch);
    void OnCharacterDeregister(CharacterHuman& character);

protected:
    void OnRegister(CharacterEffect& effect, IConfigurationPoint& config) override;
    void OnDeregister(CharacterEffect& effect) override;
    void DeregisterQueued(CharacterEffect& effect) override;

private:
    /// If `run` throws, the effect ends.
    template <class F> static void Run(CharacterEffect& effect, F run);
    /// Removes an effect that has failed, without running any more of its code.
    void Abandon(CharacterEffect& effect);

    Subscriptions m_subscriptions;
};
