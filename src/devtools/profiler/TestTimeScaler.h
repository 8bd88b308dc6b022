#pragma once

#include "core/collections/BXList.h"
#include "engine/devgui/DevGui.h"
#include "engine/scene/Component.h"

/// For test scenes: shows a button for each object in `m_objects`. A click activates the object and changes the speed
/// of the game. With `m_usePause`, the game is paused from the start until `m_pauseTime` after the click.
class TestTimeScaler final : public engine::Component, public engine::IDeveloperTool {
public:
    RECORD(TestTimeScaler)

private:
    void OnStarted() override;
    void OnFrame() override;
    void OnGui(engine::DevGui& gui) override;

    // Set by designers.
    float m_timeScale = 1;
    bool m_usePause = false;
    float m_pauseTime = 0; // in real seconds
    BXList<engine::Handle<engine::SceneObject>> m_objects;

    bool m_started = false;
    double m_startTime = 0;
};
