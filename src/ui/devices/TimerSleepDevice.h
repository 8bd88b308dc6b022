#pragma once

#include "engine/scene/SceneObject.h"

#include <functional>

/// Keeps the display awake, and leaves that to the system after a while without input.
class TimerSleepDevice final : public engine::Component {
public:
    /// Installed by what loads for long: the player waits for it without a touch.
    static inline std::function<bool()> IsDownloading;
    /// The same for replays, which run without a touch.
    static inline std::function<bool()> IsReplayRunning;

    /// On an object of its own below `parent`. With 0 seconds and less the display stays awake for ever.
    static TimerSleepDevice& CreateTimer(float duration, engine::SceneObject& parent);
    /// Begins to count anew.
    void SetDuration(float duration);
    RECORD(TimerSleepDevice)

private:
    void OnFrame() override;
    void Restart();

    float m_timer = 0, m_duration = 0; // seconds
    bool m_isRun = false;
};
