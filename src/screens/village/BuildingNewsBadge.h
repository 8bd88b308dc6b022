#pragma once

#include "screens/village/VillageBuildingBubbleBehaviour.h"

/// A badge on a building's sign: a chest is ready at the offerings, or the player hasn't seen a contest yet.
class BuildingNewsBadge final : public UIBehaviourBase {
public:
    void OnInit() override { m_sign = GetObject().Get<VillageBuildingBubbleBehaviour>(); }
    void Tick() override;
    RECORD(BuildingNewsBadge)

private:
    engine::Handle<engine::SceneObject> m_badge;
    engine::Handle<VillageBuildingBubbleBehaviour> m_sign; // beside it
};
