#include "tutorial/steps/PointingStep.h"

#include "base/Describe.h"
#include "engine/routine/Time.h"

DESCRIBE(PointingStep, Base<TutorialAction>, m_arrow, m_arrowScaleMultiplier, m_timeToShowArrow)

void PointingStep::PointAt(const std::string& key, const KeyWatch::Component& component) {
    m_places.Add({key, engine::As<TutorialMarkerTarget>(component->GetThis(key))->Tag()});
    Aim();
}

void PointingStep::Leave(const std::string& key) {
    m_places.RemoveAll([&](const Place& place) { return place.Key == key; });
    Aim();
}

void PointingStep::StopPointing() {
    m_places.Clear();
    Aim();
}

/// The arrow reappears when it has the right size for its new target.
void PointingStep::Aim() {
    m_arrow->SetActive(false);
    m_arrow->SetLocalScale(Vector3f::zero);
    if (!m_places.empty()) m_arrow->SetPosition(m_places.Last().Tag->Position());
}

void PointingStep::Tick() {
    TutorialAction::Tick();
    if (m_places.empty() || !m_places.Last().Tag) return;
    if (!m_arrow->IsActive()) {
        m_timer += engine::Time::FrameTime();
        if (m_timer <= m_timeToShowArrow) return;
        m_timer = 0;
        m_arrow->SetActive(true);
    }
    const engine::SceneObject& place = *m_places.Last().Tag;
    m_arrow->SetPosition(place.Position());
    m_arrow->SetLocalScale(place.Scale() * m_arrowScaleMultiplier);
}
