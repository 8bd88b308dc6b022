/*
 * Implements the capsule's collision exceptions and the points that other logic asks for by tag.
 */
#include "arena/bridge/EngineCharacterController.h"

#include "base/Errors.h"

namespace Vevozu::Engine {

// Does nothing if the other controller isn't of this class.
void EngineCharacterController::IgnoreCollision(ICharacterController& other, bool ignore) {
    if (const auto* capsule = dynamic_cast<EngineCharacterController*>(&other))
        engine::Collider::Ignore(*Controller, *capsule->Controller, ignore);
}

Vector3f EngineCharacterController::GetPositionByTag(CharacterTags tag) const {
    if (ExternalTagContainer) return ExternalTagContainer->GetPositionByTag(tag);
    const engine::Bounds box = Controller->Box();
    switch (tag) {
    case CharacterTags::WeaponRight:
    case CharacterTags::WeaponLeft:
    case CharacterTags::Detected:
    case CharacterTags::Target: return box.Center;
    // The middle of the box's underside: a center of (2, 1, 3) with a lowest Y of 0 gives (2, 0,
    // 3).
    case CharacterTags::LootDrop: return {box.Center.X, box.Min().Y, box.Center.Z};
    default: throw base::ArgumentOutOfRangeException("tag", "Unknown character tag!");
    }
}

}
