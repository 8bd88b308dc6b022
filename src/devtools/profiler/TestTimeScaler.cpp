/*
 * Sets the game's time scale after a click on one of the buttons that OnGui shows. The click also
 * activates the object and starts the countdown of the pause.
 */
#include "devtools/profiler/TestTimeScaler.h"

#include "base/Describe.h"
#include "engine/routine/Time.h"
#include "engine/scene/SceneObject.h"

DESCRIBE(TestTimeScaler, Base<engine::Component>, m_timeScale, m_usePause, m_pauseTime, m_objects)

void TestTimeScaler::OnStarted() {
    engine::DevGui::Current().Add(*this);
    if (m_usePause) engine::Time::SetScale(0);
}

void TestTimeScaler::OnGui(engine::DevGui& gui) {
    if (m_started) return;
    const auto area = gui.Area({0, 0, 300, 600});
    for (const auto& object : m_objects) {
        if (!gui.Button("GO " + object->Name() + " (SceneObject)")) continue;
        m_started = true;
        m_startTime = engine::Time::SinceStart();
        object->SetActive(true);
    }
}

void TestTimeScaler::OnFrame() {
    const bool isPaused = m_usePause && engine::Time::SinceStart() < m_startTime + m_pauseTime;
    // Repeated in each frame, so it replaces scales set elsewhere. After a click at 10 s with a
    // pause of 2 s, it begins at 12 s.
    if (m_started && !isPaused) engine::Time::SetScale(m_timeScale);
}
