#pragma once

#include "game/battle/Forward.h"

struct ICharacterEffectSpeeder;

/// Who stands with whom, and who is near enough to what.
struct CharacterHelper {
    static bool CharactersAreAlly(const Character& a, const Character& b);
    static bool CharactersAreAlly(const SessionInfo& a, const SessionInfo& b);
    /// `assumption` is what may be added to the reach. Whoever has a torch reaches ships from as far as he throws it.
    static bool IsCanInteract(const Character& character, base::Ptr<const ITarget> target, float assumption);
    static bool IsCanInteractTerrain(const Character& character, const ITarget& terrain, float assumption);
    static bool IsCanInteractRobDoor(const Character& character, const ITarget& door, float assumption);
    static bool IsCanInteractInteractivObject(const Character& character, const InteractiveObject& object,
                                              float assumption);
    static bool IsCanInteractCharacter(const Character& character, const ITarget& other, float assumption);
    static bool IsCanInteractBreakable(const Character& character, const ITarget& breakable, float assumption);
    static bool IsCanInteractDrakar(const Character& character, const ITarget& drakar, float assumption);
    static float GetInteractInteractivObjectDistance(InteractiveType type);
};

bool TargetIsValid(const Character& character);

// How speed effects change a character. Those of one category don't add up.
float GetMaxMovementSpeedReduction(const Character& character);
float GetMaxMovementSpeedIncrease(const Character& character);
/// `coeff` becomes what the effect adds, if that is more.
void TryOverrideSpeedIncreaseCoeff(const ICharacterEffectSpeeder& effect, float& coeff);
float GetCalculatedMovementSpeedCoeff(const Character& character);
float GetMaxAttackSpeedReduction(const Character& character);
float GetMaxAttackSpeedIncrease(const Character& character);
float GetCalculatedAttackSpeedCoeff(const Character& character);
