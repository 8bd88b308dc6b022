/*
 * Measures distances between targets. The plain versions use positions, while Distance also takes
 * the size of characters into account.
 */
#include "game/battle/targeting/DistanceHelper.h"

#include "game/characters/Character.h"
#include "game/characters/locomotion/CharacterLocomotion.h"

namespace ZR_Core::Utils {

float DistanceHelper::CalcDist(const ITarget& from, const ITarget& to) {
    return CalcDist(from.Position(), to.Position());
}

int32_t DistanceHelper::CompareDistance(const ITarget& from, const ITarget& to, float distance) {
    return CompareDistance(from.Position(), to.Position(), distance);
}

float DistanceHelper::Distance(const Character& from, const ITarget& to) {
    float distance = 0;
    // Checked first, so a character is measured from its center and radius even if `from` is
    // aiming at it.
    if (to.TargetType() == TargetType::Character)
        distance = CalcDist(from, to) - static_cast<const Character&>(to).Locomotion().GetCharacterRadius();
    else if (from.Target() == &to) // `from` may aim at a certain point of `to`
        distance = CalcDist(from.Position(), from.GetTargetPos());
    else
        distance = CalcDist(from, to);
    // With centers 3 apart and radii of 0.5 and 1, the result is 1.5. Overlapping characters get
    // 0, not a negative distance.
    return Mathf::Max(distance - from.Locomotion().GetCharacterRadius(), 0.0f);
}

}
