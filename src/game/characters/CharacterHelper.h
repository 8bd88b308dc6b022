#pragma once

#include "game/battle/Forward.h"

/// Who stands with whom, and who is near enough to what.
struct CharacterHelper {
    static bool CharactersAreAlly(const Character& a, const Character& b);
    static bool CharactersAreAlly(const SessionInfo& a, const SessionInfo& b);
    /// `assumption` is what may be added to the reach.
    static bool IsCanInteract(const Character& character, base::Ptr<const ITarget> target, float assumption);
    static float GetInteractInteractivObjectDistance(InteractiveType type);
};

bool TargetIsValid(const Character& character);

// How speed effects change a character. Those of one category don't add up.
float GetMaxMovementSpeedReduction(const Character& character);
float GetMaxMovementSpeedIncrease(const Character& character);
float GetCalculatedMovementSpeedCoeff(const Character& character);
float GetMaxAttackSpeedReduction(const Character& character);
float GetMaxAttackSpeedIncrease(const Character& character);
float GetCalculatedAttackSpeedCoeff(const Character& character);
