#pragma once

#include "tutorial/steps/TutorialAction.h"
#include "ui/locks/TutorialTargets.h"

/// Points an arrow at the widget that the player has to press next, and follows it. The arrow appears shortly after the
/// widget.
class PointingStep : public TutorialAction {
public:
    void Tick() override;
    RECORD(PointingStep)

protected:
    /// Points at the TutorialMarkerTarget that `component` has registered with this key. The latest target takes
    /// precedence.
    void PointAt(const std::string& key, const TutorialKeyTracker::Component& component);
    void StopPointingAt(const std::string& key);
    void StopPointing();

private:
    struct ArrowTarget {
        std::string Key;
        engine::Handle<engine::SceneObject> Tag; // gives the arrow its position and scale
    };
    void ResetArrow();

    engine::Handle<engine::SceneObject> m_arrow;
    float m_arrowScaleMultiplier = 2; // relative to the scale of the target
    float m_timeToShowArrow = 0.4f;   // seconds

    BXList<ArrowTarget> m_targets;
    float m_timer = 0;
};
