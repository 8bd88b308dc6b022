/*
 * Answers three kinds of question about characters: whether two are allied, whether a target is
 * close enough to interact with, and how effects scale movement and attack speed. For reach,
 * IsCanInteract picks a check by target type, and each check compares the distance with a
 * configured radius plus the caller's extra reach. For speed, the functions scan the character's
 * effects afresh on each call, turn the fractions they find into a slowdown factor and an
 * acceleration factor, and multiply the two. Nothing is cached here, so results follow the current
 * settings and effect list.
 */
#include "game/characters/CharacterHelper.h"

#include "base/Errors.h"
#include "game/balance/BalanceManager.h"
#include "game/battle/IMainManager.h"
#include "game/battle/combat/Weapon.h"
#include "game/battle/session/SceneServices.h"
#include "game/battle/session/SessionInfo.h"
#include "game/battle/targeting/DistanceHelper.h"
#include "game/battle/world/InteractiveObject.h"
#include "game/characters/Character.h"
#include "game/data/balance/BattleBalance.h"
#include "game/effects/CharacterEffect.h"

using ZR_Core::Utils::DistanceHelper;

namespace {

// The scenario decides who is allied; the two team ids are not compared here. Both overloads of
// CharactersAreAlly end up here, so they can't disagree about the same pair of teams.
bool AreAllied(TeamType a, TeamType b) {
    return GameProgram().SceneController()->ScenarioManager()->AreTeamsAllied(a, b);
}

}

bool CharacterHelper::CharactersAreAlly(const Character& a, const Character& b) {
    return AreAllied(a.TeamUID(), b.TeamUID());
}
bool CharacterHelper::CharactersAreAlly(const SessionInfo& a, const SessionInfo& b) {
    return AreAllied(a.TeamUID, b.TeamUID);
}

// The radii come from two places: most from the battle settings, those for loot, torches and the
// hammer from the rules.
float CharacterHelper::GetInteractInteractivObjectDistance(InteractiveType type) {
    const ZR_Core::InteractDistances& distances = GameProgram().BattleSettings()->InteractDistances;
    const auto& settings = Rules();
    switch (type) {
    case InteractiveType::Key: return distances.CharacterKey;
    case InteractiveType::Keygate: return distances.CharacterKeygate;
    case InteractiveType::Fireplace: return distances.CharacterFireplace;
    case InteractiveType::Grail: return distances.CharacterGraal;
    case InteractiveType::Loot:
    case InteractiveType::Torch: return settings.CollectLootRadius;
    case InteractiveType::ThorHammer: return settings.CollectThorHammerRadius;
    }
    // A type without a case above ends here. IsCanInteract doesn't catch this, so a new
    // interactive type needs its own radius before characters come near such objects.
    throw base::Exception("Wrong InteractivObjectType " + base::EnumText(type));
}

namespace {

const ZR_Core::InteractDistances& Reach() { return GameProgram().BattleSettings()->InteractDistances; }
// The limit is inclusive: with a radius of 2 and an extra reach of 0.5, a target at exactly 2.5 is
// still within reach.
bool IsWithin(const Character& character, const ITarget& target, float distance) {
    return DistanceHelper::Distance(character, target) <= distance;
}

}

bool CharacterHelper::IsCanInteractTerrain(const Character& character, const ITarget& terrain, float extraReach) {
    return IsWithin(character, terrain, Reach().CharacterTargetPoint + extraReach);
}
// Doors use the same radius as terrain points, so changing CharacterTargetPoint affects both.
bool CharacterHelper::IsCanInteractRobDoor(const Character& character, const ITarget& door, float extraReach) {
    return IsWithin(character, door, Reach().CharacterTargetPoint + extraReach);
}
bool CharacterHelper::IsCanInteractInteractivObject(const Character& character, const InteractiveObject& object,
                                                    float extraReach) {
    return IsWithin(character, object, GetInteractInteractivObjectDistance(object.InteractiveType) + extraReach);
}
bool CharacterHelper::IsCanInteractCharacter(const Character& character, const ITarget& other, float extraReach) {
    return IsWithin(character, other, Reach().CharacterCharacter + extraReach);
}
bool CharacterHelper::IsCanInteractBreakable(const Character& character, const ITarget& breakable, float extraReach) {
    return IsWithin(character, breakable, Reach().CharacterBreakable + extraReach);
}
bool CharacterHelper::IsCanInteractDrakar(const Character& character, const ITarget& drakar, float extraReach) {
    return IsWithin(character, drakar, Reach().CharacterDrakar + extraReach);
}

// A null target and a target type without a case both count as out of reach.
bool CharacterHelper::IsCanInteract(const Character& character, base::Ptr<const ITarget> target, float extraReach) {
    if (!target) return false;
    switch (target->TargetType()) {
    case TargetType::Target: return IsCanInteractTerrain(character, *target, extraReach);
    case TargetType::RobBuilding: return IsCanInteractRobDoor(character, *target, extraReach);
    case TargetType::InteractivObject:
        // The cast is unchecked. It relies on InteractivObject being reported only by objects that
        // really are an InteractiveObject.
        return IsCanInteractInteractivObject(character, static_cast<const InteractiveObject&>(*target), extraReach);
    case TargetType::Character: return IsCanInteractCharacter(character, *target, extraReach);
    case TargetType::Breakable: return IsCanInteractBreakable(character, *target, extraReach);
    case TargetType::Drakar:
        return IsCanInteractDrakar(character, *target,
                                   extraReach + (character.HasTorch() ? Weapon::TorchThrowDistance() : 0));
    }
    return false;
}

bool TargetIsValid(const Character& character) { return character.Target() && character.Target()->IsValid(); }

// ---- Speed

namespace {

/// The strongest slowdown and the strongest acceleration among speed effects; 0 if there is none.
struct SpeedRange {
    // Both start at 0, so Slowest can't rise above 0 and Fastest can't fall below it, whatever the
    // effects return.
    float Slowest = 0;
    float Fastest = 0;
};
// `get` chooses the movement or the attack fraction, and effects that don't change speed are
// skipped. Fractions of -0.3, -0.5 and 0.2 give Slowest = -0.5 and Fastest = 0.2.
template <class Get> SpeedRange GetSpeedRange(const Character& character, Get get) {
    SpeedRange range;
    for (const auto& effect : character.CharacterEffects)
        if (const auto* speeder = effect->As<ICharacterEffectSpeeder>()) {
            range.Slowest = Mathf::Min(range.Slowest, get(*speeder));
            range.Fastest = Mathf::Max(range.Fastest, get(*speeder));
        }
    return range;
}
float GetMovementFraction(const ICharacterEffectSpeeder& speeder) { return speeder.MovementAccelerateFraction(); }
float GetAttackFraction(const ICharacterEffectSpeeder& speeder) { return speeder.AttackAccelerateFraction(); }

}

float GetMaxMovementSpeedReduction(const Character& character) {
    return 1 + GetSpeedRange(character, GetMovementFraction).Slowest;
}

void TryOverrideSpeedIncreaseCoeff(const ICharacterEffectSpeeder& effect, float& coeff) {
    coeff = Mathf::Max(coeff, effect.MovementAccelerateFraction());
}

float GetMaxMovementSpeedIncrease(const Character& character) {
    float others = 0, battleGlyph = 0, spellGlyph = 0, drakkarHead = 0;
    for (const auto& effect : character.CharacterEffects) {
        const auto* speeder = effect->As<ICharacterEffectSpeeder>();
        if (!speeder) continue;
        const CharacterEffectCategory category = effect->CharacterEffectCategory();
        // This has to be a reference: the call below raises the chosen category's maximum in
        // place.
        float& largest = category == CharacterEffectCategory::DrakkarHead   ? drakkarHead
                         : category == CharacterEffectCategory::SpellGlyph  ? spellGlyph
                         : category == CharacterEffectCategory::BattleGlyph ? battleGlyph
                                                                            : others;
        TryOverrideSpeedIncreaseCoeff(*speeder, largest);
    }
    return 1 + others + battleGlyph + spellGlyph + drakkarHead;
}

// The factors are multiplied, so a slowdown also cuts into the acceleration: 0.5 * 1.4 = 0.7.
float GetCalculatedMovementSpeedCoeff(const Character& character) {
    return GetMaxMovementSpeedReduction(character) * GetMaxMovementSpeedIncrease(character);
}

float GetMaxAttackSpeedReduction(const Character& character) {
    return 1 + GetSpeedRange(character, GetAttackFraction).Slowest;
}
float GetMaxAttackSpeedIncrease(const Character& character) {
    return 1 + GetSpeedRange(character, GetAttackFraction).Fastest;
}
// A slowdown of -0.2 and an acceleration of 0.25 cancel out: 0.8 * 1.25 = 1.
float GetCalculatedAttackSpeedCoeff(const Character& character) {
    return GetMaxAttackSpeedReduction(character) * GetMaxAttackSpeedIncrease(character);
}
