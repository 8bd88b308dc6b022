#pragma once

#include "tutorial/steps/TutorialAction.h"
#include "ui/locks/TutorialTargets.h"

/// An arrow points at what the player has to press next, wherever that goes. It appears a moment after that has come.
class PointingStep : public TutorialAction {
public:
    void Tick() override;
    RECORD(PointingStep)

protected:
    /// At the TutorialMarkerTarget of a key, as long as that is there. What has come last is next.
    void PointAt(const std::string& key, const KeyWatch::Component& component);
    void Leave(const std::string& key);
    void StopPointing();

private:
    struct Place {
        std::string Key;
        engine::Handle<engine::SceneObject> Tag;
    };
    void Aim();

    engine::Handle<engine::SceneObject> m_arrow;
    float m_arrowScaleMultiplier = 2; // of the scale of what it points at
    float m_timeToShowArrow = 0.4f;   // seconds

    BXList<Place> m_places;
    float m_timer = 0;
};
