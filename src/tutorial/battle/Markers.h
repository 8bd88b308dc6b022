#pragma once

#include "tutorial/steps/Bases.h"

/// Puts a mark on something in the arena, until another step ends it. PathDrawerTutorialAction leads the player there.
class BattleMarkerTutorialAction : public HoldStep {
public:
    /// On what it hangs. None: it stands at the root of the scene.
    virtual engine::Handle<engine::SceneObject> GetTag() const = 0;
    /// Where the player has to go.
    virtual BXList<Vector3f> GetPositions() const = 0;
    RECORD(BattleMarkerTutorialAction)

protected:
    void Hold() override;
    void LetGo() override;

    engine::Handle<engine::SceneObject> m_marker; // may be none

private:
    bool m_mayAlreadyBeCompleted = false; // then nothing is shown
};
