/*
 * Carries out the proposals that concern effects by calling the effect itself, or by creating a
 * secondary one, with the current time from effects::Now(). They are defined here so that the
 * header doesn't need the effect classes.
 */
#include "game/characters/LocalCharacterHumanListener.h"

#include "game/effects/InBattle.h"
#include "game/effects/kinds/Deflects.h"
#include "game/effects/kinds/Dodging.h"

void LocalCharacterHumanListener::OnDodgeTriggered(CharacterEffect& effect, Character& attacker,
                                                   CharacterHuman& human) {
    // The cast to a reference throws std::bad_cast for another kind of effect, so the caller must
    // pass a CharacterEffectDodging. The counterblow and parry handlers below have the same
    // precondition for their own types.
    dynamic_cast<CharacterEffectDodging&>(effect).OnCharacterDodgeTriggered(attacker, human, effects::Now());
}
void LocalCharacterHumanListener::OnCounterblowTriggered(CharacterEffect& effect, Character& attacker,
                                                         base::Ptr<ITarget> oldTarget, CharacterHuman& human) {
    dynamic_cast<CharacterEffectCounterblow&>(effect).OnCounterblowTriggered(attacker, base::Ref(oldTarget.Get()),
                                                                             human, effects::Now());
}
void LocalCharacterHumanListener::OnParryTriggered(CharacterEffect& effect, Character& attacker,
                                                   base::Ptr<ITarget> oldTarget, CharacterHuman& human) {
    dynamic_cast<CharacterEffectParry&>(effect).OnParryTriggered(attacker, base::Ref(oldTarget.Get()), human,
                                                                 effects::Now());
}
void LocalCharacterHumanListener::OnCastCharacterEffect(Character& attacker, Character& target,
                                                        CharacterEffect& effect) {
    // Passes UIDs instead of objects, the attacker's first.
    CharacterEffectExtensions::CreateSecondary(effect, attacker.UID(), target.UID(), effects::Now());
}
