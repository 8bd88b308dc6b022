#pragma once

#include "game/battle/Forward.h"

struct ICharacterEffectSpeeder;

/// Checks relations and distances between characters and targets.
struct CharacterHelper {
    static bool CharactersAreAlly(const Character& a, const Character& b);
    static bool CharactersAreAlly(const SessionInfo& a, const SessionInfo& b);
    /// `extraReach` is added to the reach. Characters with a torch can reach ships from throwing distance.
    static bool IsCanInteract(const Character& character, base::Ptr<const ITarget> target, float extraReach);
    static bool IsCanInteractTerrain(const Character& character, const ITarget& terrain, float extraReach);
    static bool IsCanInteractRobDoor(const Character& character, const ITarget& door, float extraReach);
    static bool IsCanInteractInteractivObject(const Character& character, const InteractiveObject& object,
                                              float extraReach);
    static bool IsCanInteractCharacter(const Character& character, const ITarget& other, float extraReach);
    static bool IsCanInteractBreakable(const Character& character, const ITarget& breakable, float extraReach);
    static bool IsCanInteractDrakar(const Character& character, const ITarget& drakar, float extraReach);
    static float GetInteractInteractivObjectDistance(InteractiveType type);
};

/// True if the character has a valid target.
bool TargetIsValid(const Character& character);

// The influence of effects on a character's speed, as factors: 1 is normal. Only the strongest slowdown and the
// strongest acceleration count, with one exception.
float GetMaxMovementSpeedReduction(const Character& character);
/// The exception: adds up the strongest figurehead, the strongest battle glyph, the strongest spell glyph and the
/// strongest of all other effects.
float GetMaxMovementSpeedIncrease(const Character& character);
/// Raises `coeff` to the effect's acceleration if that is higher. Here, 0 is normal and 0.5 means 50 % faster.
void TryOverrideSpeedIncreaseCoeff(const ICharacterEffectSpeeder& effect, float& coeff);
float GetCalculatedMovementSpeedCoeff(const Character& character);
float GetMaxAttackSpeedReduction(const Character& character);
float GetMaxAttackSpeedIncrease(const Character& character);
float GetCalculatedAttackSpeedCoeff(const Character& character);
