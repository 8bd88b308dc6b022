#pragma once

#include "game/battle/session/ObjectManager.h"
#include "game/effects/CharacterEffect.h"

/// Makes the effects of a battle, gives them ids that are the same on every peer, ticks and removes them.
class CharacterEffectManager : public ObjectManager<CharacterEffect> {
public:
    explicit CharacterEffectManager(::CharacterManager& characterManager);

    ActionNative<CharacterEffect&, EffectFinishMode, float> EventEffectFinished;

    const base::Ptr<::CharacterManager> CharacterManager;
    bool HandleEffectChanges = true;
    uint32_t LastEffectUID = 0;

    void Init() override;
    void DeInit() override;
    void Tick() override;
    /// None when the target's other effects, or who he is, keep it off.
    base::Ptr<CharacterEffect> Create(IConfigurationPoint& config) override;
    uint32_t ReserveEffectId() { return ++LastEffectUID; }
    base::Ptr<CharacterEffect> TryGetCharacterEffect(uint32_t uid) const;

    /// An empty record of the kind of effect. Throws NotImplementedException for a type without one.
    static base::Ref<ZR_Core::EffectSyncData> CreateSyncData(CharacterEffectType type);
    static void WriteBalanceDesc(base::BinaryWriter& writer, const EffectBalanceDesc& desc);
    static base::Ref<EffectBalanceDesc> ReadBalanceDesc(base::BinaryReader& reader);
    /// Whom the effect acts on; none for no character.
    static base::Ptr<CharacterHuman> GetTargetSelection(const ZR_Core::EffectActivateDesc& desc);

    void OnCharacterDead(Character& character, const PunchInfo& punch);
    void OnCharacterDeregister(CharacterHuman& character);

protected:
    void OnRegister(CharacterEffect& effect, IConfigurationPoint& config) override;
    void OnDeregister(CharacterEffect& effect) override;
};
