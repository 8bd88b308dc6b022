#pragma once

#include "game/battle/session/ObjectManager.h"
#include "game/effects/CharacterEffect.h"

/// Makes the effects of a battle, gives them ids that are the same on every peer, ticks and removes them.
class CharacterEffectManager : public ObjectManager<CharacterEffect> {
public:
    explicit CharacterEffectManager(::CharacterManager& characterManager) : CharacterManager(&characterManager) {}

    ActionNative<CharacterEffect&, EffectFinishMode, float> EventEffectFinished;

    const base::Ptr<::CharacterManager> CharacterManager;
    bool HandleEffectChanges = true;
    uint32_t LastEffectUID = 0;

    void Init() override;
    void DeInit() override;
    void Tick() override;
    /// None when somebody else is meant, or when another effect keeps it off. Who isn't in this battle gets none
    /// either, but it takes an id, since other peers may know him.
    base::Ptr<CharacterEffect> Create(IConfigurationPoint& config) override;
    uint32_t ReserveEffectId() { return ++LastEffectUID; }
    base::Ptr<CharacterEffect> TryGetCharacterEffect(uint32_t uid) const;
    /// None for an effect of another class.
    template <class T> base::Ptr<T> TryGetCharacterEffect(uint32_t uid) const {
        return dynamic_cast<T*>(TryGetCharacterEffect(uid).Get());
    }

    /// An empty record of the type's class. Throws NotImplementedException for a type without an effect.
    static base::Ref<ZR_Core::EffectSyncData> CreateSyncData(CharacterEffectType type);
    /// None and an assertion for a category that has no descriptions.
    static base::Ref<const EffectBalanceDesc> GetBalanceDesc(CharacterEffectCategory effectCategory,
                                                             CharacterEffectType effectType, int32_t effectLevel);
    // Its type and one text of JSON.
    static void WriteBalanceDesc(base::BinaryWriter& writer, const EffectBalanceDesc& desc);
    static base::Ref<EffectBalanceDesc> ReadBalanceDesc(base::BinaryReader& reader);
    /// Whom the effect acts on; none for no character.
    static base::Ptr<CharacterHuman> GetTargetSelection(const ZR_Core::EffectActivateDesc& desc);
    /// Has an animated effect drive its character for a tick. False when it has ended or waits.
    static bool Animate(CharacterEffect& effect);
    /// Whether one of the character's effects keeps off such effects.
    static bool IsDispelled(const EffectBalanceDesc& desc, const Character& character);

    void OnCharacterDead(Character& character, const PunchInfo& punch);
    void OnCharacterDeregister(CharacterHuman& character);

protected:
    void OnRegister(CharacterEffect& effect, IConfigurationPoint& config) override;
    void OnDeregister(CharacterEffect& effect) override;
    void DeregisterQueued(CharacterEffect& effect) override;

private:
    /// One that fails ends.
    template <class F> static void Run(CharacterEffect& effect, F run);
    void Abandon(CharacterEffect& effect);

    Subscriptions m_subscriptions;
};
