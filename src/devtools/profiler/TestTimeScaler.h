#pragma once

#include "core/collections/BXList.h"
#include "engine/devgui/DevGui.h"
#include "engine/scene/Component.h"

/// For test scenes: shows a button for each of its objects. A click activates the object, and from then on the game
/// runs at another speed. Optionally the game is paused until some time after the click.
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
