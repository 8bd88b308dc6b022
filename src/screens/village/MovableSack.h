#pragma once

#include "engine/animation/Curve.h"
#include "engine/routine/Routine.h"
#include "game/data/kinds/VillageTypes.h"
#include "ui/panels/UIBehaviour.h"
#include "ui/texts/ZRText.h"

/// Sacks that the player has just bought. They move to the player's other sacks.
class MovableSack final : public UIBehaviourBase {
public:
    using Place = engine::Handle<engine::SceneObject>;

    ActionNative<MovableSack&> EventMoveFinished;

    void OnDeInit() override { StopAllRoutines(); }
    ZR_Core::CraftingResourceType ResourceType() const noexcept { return m_resourceType; }
    int32_t Count() const noexcept { return m_count; }
    void SetResource(ZR_Core::CraftingResourceType type, int32_t amount);
    /// Moves to the target, and takes on its rotation and size on the way. The target may be moving, too.
    void MoveTo(Place target) { StartRoutine(MoveToTargetPoint(std::move(target))); }
    RECORD(MovableSack)

private:
    engine::Routine<> MoveToTargetPoint(Place target);

    engine::Handle<ZRText> m_countLabel;
    engine::Curve m_sackTransitionCurve; // from 0 at the start to 1 at the target, over seconds

    ZR_Core::CraftingResourceType m_resourceType{};
    int32_t m_count = 0;
};
