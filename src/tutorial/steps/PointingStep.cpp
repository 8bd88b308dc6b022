/*
 * Lets the arrow follow the last entry of a target list. Derived steps add and remove entries,
 * each change hides the arrow, and Tick shows it again after a delay.
 */
#include "tutorial/steps/PointingStep.h"

#include "base/Describe.h"
#include "engine/routine/Time.h"

DESCRIBE(PointingStep, Base<TutorialAction>, m_arrow, m_arrowScaleMultiplier, m_timeToShowArrow)

void PointingStep::PointAt(const std::string& key, const TutorialKeyTracker::Component& component) {
    m_targets.Add({key, engine::As<TutorialMarkerTarget>(component->GetThis(key))->Tag()});
    ResetArrow();
}

void PointingStep::StopPointingAt(const std::string& key) {
    m_targets.RemoveAll([&](const ArrowTarget& target) { return target.Key == key; });
    ResetArrow();
}

void PointingStep::StopPointing() {
    m_targets.Clear();
    ResetArrow();
}

/// Hides the arrow. Tick shows it again, in the right size for its new target.
void PointingStep::ResetArrow() {
    m_arrow->SetActive(false);
    m_arrow->SetLocalScale(Vector3f::zero);
    if (!m_targets.empty()) m_arrow->SetPosition(m_targets.Last().Tag->Position());
}

void PointingStep::Tick() {
    TutorialAction::Tick();
    // The widget may be gone while its key is still listed, so Tag is checked in each frame.
    if (m_targets.empty() || !m_targets.Last().Tag) return;
    if (!m_arrow->IsActive()) {
        m_timer += engine::Time::FrameTime();
        // With the default 0.4 and frames of 0.25 s, the timer reaches 0.25 and waits, then 0.5
        // and shows the arrow.
        if (m_timer <= m_timeToShowArrow) return;
        m_timer = 0;
        m_arrow->SetActive(true);
    }
    const engine::SceneObject& target = *m_targets.Last().Tag;
    m_arrow->SetPosition(target.Position());
    m_arrow->SetLocalScale(target.Scale() * m_arrowScaleMultiplier);
}
