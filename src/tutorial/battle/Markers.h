#pragma once

#include "tutorial/steps/Bases.h"

/// Places a marker on something in the arena until another step ends this one. PathDrawerTutorialAction can draw a path
/// to the marker.
class BattleMarkerTutorialAction : public OverrideStep {
public:
    /// The object that the marker is attached to, or null for the root of the scene.
    virtual engine::Handle<engine::SceneObject> GetTag() const = 0;
    /// The positions that the player has to reach.
    virtual BXList<Vector3f> GetPositions() const = 0;
    RECORD(BattleMarkerTutorialAction)

protected:
    void Apply() override;
    void Revert() override;

    engine::Handle<engine::SceneObject> m_marker; // optional

private:
    bool m_mayAlreadyBeCompleted = false; // true: IsAlreadyCompleted is checked before the marker is shown
};
