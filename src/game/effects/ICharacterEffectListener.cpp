/*
 * Passes each event about an effect on to the effect object itself, which then carries out the
 * local reaction. Events that can come from different classes arrive as a CharacterEffect and go
 * through As to the interface that handles them; the others already have the concrete type. Some
 * handlers take their arguments from fields of the effect, so these have to be filled in before
 * the event is raised.
 */
#include "game/effects/ICharacterEffectListener.h"

#include "game/effects/Abilities.h"
#include "game/effects/InBattle.h"
#include "game/effects/kinds/Healing.h"
#include "game/effects/kinds/Jerk.h"
#include "game/effects/kinds/Provocation.h"
#include "game/effects/kinds/Spear.h"
#include "game/effects/kinds/Spirits.h"
#include "game/effects/kinds/Strikes.h"

void LocalCharacterEffectListener::OnCharacterEffectInvisibilityChanged(CharacterEffect& effect, bool state) {
    // The result of As is used without a test, here and in the other handlers that call it, so
    // such an event may be raised only for effects that implement the interface.
    effect.As<ICharacterEffectInvisibility>()->OnPartialInvisibilityFromEffectChanged(state);
}
void LocalCharacterEffectListener::OnCharacterEffectSyncInvisibilityEffectPosition(CharacterEffect& effect,
                                                                                   Vector3f position) {
    effect.As<ICharacterEffectInvisibility>()->OnSyncInvisibilityEffectPosition(position);
}
void LocalCharacterEffectListener::OnCharacterEffectAuraApplied(CharacterEffect& effect,
                                                                const BXList<uint32_t>& targets) {
    effect.As<ICharacterEffectAura>()->OnAuraApplied(targets);
}
// Plays no part in how the aura works: it only raises a static event for the display. With an
// owner in team 1, a player in team 2 gets the event and a player in team 1 does not.
void LocalCharacterEffectListener::OnCharacterEffectAuraEffectPlayed(CharacterEffect& effect, Vector3f position) {
    if (GameProgram().IsHost()) return; // a host displays nothing
    // Enemies see where the invisible owner is.
    if (effect.Owner()->TeamUID() != Session().GetPlayerTeam().TeamUID)
        ICharacterEffectAura::EventInvisibleEffectShown.SafeInvoke(effect.As<ICharacterEffectAura>()->InvisibleEffect(),
                                                                   position);
}
void LocalCharacterEffectListener::OnCharacterEffectCooldownStart(CharacterEffect& effect) {
    // The start comes from the effect and not from the current time, so CooldownStartTime() has to
    // be valid before this event.
    CharacterEffectExtensions::CooldownStart(effect, effect.As<ICharacterEffectLateCooldown>()->CooldownStartTime());
}
void LocalCharacterEffectListener::OnCharacterEffectJerkTargeted(CharacterEffectJerk& effect) {
    // Target, position and AttackWithoutRun are read from the effect, so they have to be set
    // first.
    effect.OnJerkTargeted(*effect.Owner(), effect.JerkTarget, effect.TargetPosition, effect.AttackWithoutRun);
}
void LocalCharacterEffectListener::OnCharacterEffectJerkStart(CharacterEffectJerk& effect) {
    effect.StartTask(effect.FirstAnimStartTime);
}
void LocalCharacterEffectListener::OnNeedBreakAllEnemyAttacksAndApplyEffect(
    CharacterEffectFearWave& effect, const BXList<base::Ptr<CharacterHuman>>& characters) {
    // Uses the time at which the event is handled, unlike OnCharacterEffectFinished, which passes
    // on the time it is given.
    effect.BreakAllEnemyAttacksAndApplyEffect(characters, effects::Now());
}
void LocalCharacterEffectListener::OnCharacterEffectProvocationTargeted(CharacterEffectProvocation& effect,
                                                                        const BXList<uint32_t>& targets) {
    effect.OnTargetsMagneted(targets);
}
void LocalCharacterEffectListener::OnCharacterEffectTargetFireplaceSelected(CharacterEffectDew& effect,
                                                                            Fireplace& targetFireplace) {
    effect.OnTargetFireplaceSelected(targetFireplace);
}
void LocalCharacterEffectListener::OnCharacterEffectAreaTargetsSelected(
    CharacterEffectArea& effect, const BXList<base::Ptr<CharacterHuman>>& targets) {
    effect.OnAreaTargetsSelected(targets);
}
void LocalCharacterEffectListener::OnCharacterEffectSpiritReachedTarget(CharacterEffectSpirit& effect,
                                                                        int32_t targetIndex) {
    effect.OnSpiritReachedTarget(targetIndex);
}
void LocalCharacterEffectListener::OnCharacterEffectSpearTargeted(CharacterEffectSpearBase& effect) {
    // ThrowTarget has to be assigned before the event, as it is the only source of the target
    // here.
    effect.OnTargetFound(effect.ThrowTarget);
}
void LocalCharacterEffectListener::OnCharacterEffectLightningMissed(CharacterEffectLightningBase& effect,
                                                                    Vector3f position) {
    effect.OnMissed(position);
}
void LocalCharacterEffectListener::OnCharacterEffectFinished(CharacterEffect& effect, FinishMode mode,
                                                             float finishTime) {
    effect.OnFinished(mode, finishTime);
}
void LocalCharacterEffectListener::OnCharacterEffectSecondaryEffectTriggered(CharacterEffect& effect) {
    effect.As<ICharacterEffectSecondaryEffect>()->OnSecondaryEffectTriggered();
}
