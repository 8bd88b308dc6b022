#pragma once

#include "game/battle/Forward.h"

struct ICharacterEffectSpeeder;

/// Checks relations and distances between characters and targets.
struct CharacterHelper {
    static bool CharactersAreAlly(const Character& a, const Character& b);
    static bool CharactersAreAlly(const SessionInfo& a, const SessionInfo& b);
    /// `assumption` is added to the reach. Characters with a torch can reach ships from throwing distance.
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

// The effect of speed effects on a character. Effects of the same category don't add up.
float GetMaxMovementSpeedReduction(const Character& character);
float GetMaxMovementSpeedIncrease(const Character& character);
/// Raises `coeff` to the value of the effect if that is higher.
void TryOverrideSpeedIncreaseCoeff(const ICharacterEffectSpeeder& effect, float& coeff);
float GetCalculatedMovementSpeedCoeff(const Character& character);
float GetMaxAttackSpeedReduction(const Character& character);
float GetMaxAttackSpeedIncrease(const Character& character);
float GetCalculatedAttackSpeedCoeff(const Character& character);
