/*
 * Separates an effect's proposal that something should happen from the way it is carried out. The
 * effect is handed over as the first argument of the matching callback, together with the values
 * that the operation needs, and the implementation then decides when and where that operation
 * runs. Callbacks for capabilities that different effects can share take the base class
 * CharacterEffect, while those for one kind of effect take its own class. The interface declares
 * no data members, so what a callback needs to know must come from its arguments or from the
 * effect itself.
 */
#pragma once

#include "game/effects/CharacterEffect.h"

// Forward declarations are enough because the callbacks take these classes only by reference. Code
// that calls a member of one of them must include its full header.
class CharacterEffectArea;
class CharacterEffectDew;
class CharacterEffectFearWave;
class CharacterEffectJerk;
class CharacterEffectLightningBase;
class CharacterEffectProvocation;
class CharacterEffectSpearBase;
class CharacterEffectSpirit;

/// Carries out the proposals of effects. The comment above each function names the operation that is called:
/// immediately if the battle runs only in this program, otherwise through a command to all participants.
struct ICharacterEffectListener {
    // The virtual destructor lets an implementation be deleted through a pointer to the interface.
    virtual ~ICharacterEffectListener() = default;

    // ICharacterEffectInvisibility: OnPartialInvisibilityFromEffectChanged
    virtual void OnCharacterEffectInvisibilityChanged(CharacterEffect& effect, bool state) = 0;
    // ICharacterEffectInvisibility: OnSyncInvisibilityEffectPosition
    virtual void OnCharacterEffectSyncInvisibilityEffectPosition(CharacterEffect& effect, Vector3f position) = 0;
    // ICharacterEffectAura: OnAuraApplied
    virtual void OnCharacterEffectAuraApplied(CharacterEffect& effect, const BXList<uint32_t>& targets) = 0;
    // ICharacterEffectAura: EventInvisibleEffectShown, but only for the owner's enemies
    virtual void OnCharacterEffectAuraEffectPlayed(CharacterEffect& effect, Vector3f position) = 0;
    // ICharacterEffectSyncRotation: sets SyncDirection, but only on the clients of an online battle
    virtual void OnCharacterEffectSyncRotation(CharacterEffect& effect) = 0;
    // ICharacterEffectLateCooldown: CharacterEffectExtensions::CooldownStart
    virtual void OnCharacterEffectCooldownStart(CharacterEffect& effect) = 0;
    // OnJerkTargeted
    virtual void OnCharacterEffectJerkTargeted(CharacterEffectJerk& effect) = 0;
    // StartTask
    virtual void OnCharacterEffectJerkStart(CharacterEffectJerk& effect) = 0;
    // BreakAllEnemyAttacksAndApplyEffect
    virtual void OnNeedBreakAllEnemyAttacksAndApplyEffect(CharacterEffectFearWave& effect,
                                                          const BXList<base::Ptr<CharacterHuman>>& characters) = 0;
    // OnTargetsMagneted
    virtual void OnCharacterEffectProvocationTargeted(CharacterEffectProvocation& effect,
                                                      const BXList<uint32_t>& targets) = 0;
    // OnTargetFireplaceSelected
    virtual void OnCharacterEffectTargetFireplaceSelected(CharacterEffectDew& effect, Fireplace& targetFireplace) = 0;
    // OnAreaTargetsSelected
    virtual void OnCharacterEffectAreaTargetsSelected(CharacterEffectArea& effect,
                                                      const BXList<base::Ptr<CharacterHuman>>& targets) = 0;
    // OnSpiritReachedTarget
    virtual void OnCharacterEffectSpiritReachedTarget(CharacterEffectSpirit& effect, int32_t targetIndex) = 0;
    // OnTargetFound
    virtual void OnCharacterEffectSpearTargeted(CharacterEffectSpearBase& effect) = 0;
    // OnMissed
    virtual void OnCharacterEffectLightningMissed(CharacterEffectLightningBase& effect, Vector3f position) = 0;
    // OnFinished
    virtual void OnCharacterEffectFinished(CharacterEffect& effect, FinishMode mode, float finishTime) = 0;
    // ICharacterEffectSecondaryEffect: OnSecondaryEffectTriggered
    virtual void OnCharacterEffectSecondaryEffectTriggered(CharacterEffect& effect) = 0;
};

/// Answers each proposal immediately, as in a battle that runs only in this program.
class LocalCharacterEffectListener : public ICharacterEffectListener {
public:
    // The callbacks of the interface are pure virtual, so a new one makes this class abstract
    // until it is overridden here too. The keyword override turns a signature that has drifted
    // from the interface into a compile error.
    void OnCharacterEffectInvisibilityChanged(CharacterEffect& effect, bool state) override;
    void OnCharacterEffectSyncInvisibilityEffectPosition(CharacterEffect& effect, Vector3f position) override;
    // Targets are plain numbers here and in OnCharacterEffectProvocationTargeted, whereas the fear
    // wave and area callbacks pass pointers to the characters themselves. The two forms can't be
    // exchanged.
    void OnCharacterEffectAuraApplied(CharacterEffect& effect, const BXList<uint32_t>& targets) override;
    void OnCharacterEffectAuraEffectPlayed(CharacterEffect& effect, Vector3f position) override;
    // Deliberately does nothing: the direction is set only on the clients of an online battle, and
    // a battle that runs only in this program has none.
    void OnCharacterEffectSyncRotation(CharacterEffect& effect) override {}
    void OnCharacterEffectCooldownStart(CharacterEffect& effect) override;
    void OnCharacterEffectJerkTargeted(CharacterEffectJerk& effect) override;
    void OnCharacterEffectJerkStart(CharacterEffectJerk& effect) override;
    void OnNeedBreakAllEnemyAttacksAndApplyEffect(CharacterEffectFearWave& effect,
                                                  const BXList<base::Ptr<CharacterHuman>>& characters) override;
    void OnCharacterEffectProvocationTargeted(CharacterEffectProvocation& effect,
                                              const BXList<uint32_t>& targets) override;
    void OnCharacterEffectTargetFireplaceSelected(CharacterEffectDew& effect, Fireplace& targetFireplace) override;
    void OnCharacterEffectAreaTargetsSelected(CharacterEffectArea& effect,
                                              const BXList<base::Ptr<CharacterHuman>>& targets) override;
    void OnCharacterEffectSpiritReachedTarget(CharacterEffectSpirit& effect, int32_t targetIndex) override;
    void OnCharacterEffectSpearTargeted(CharacterEffectSpearBase& effect) override;
    void OnCharacterEffectLightningMissed(CharacterEffectLightningBase& effect, Vector3f position) override;
    // The finish time is an argument, so the caller determines the moment at which the effect ends
    // and the listener needs no clock reading of its own.
    void OnCharacterEffectFinished(CharacterEffect& effect, FinishMode mode, float finishTime) override;
    void OnCharacterEffectSecondaryEffectTriggered(CharacterEffect& effect) override;
};
