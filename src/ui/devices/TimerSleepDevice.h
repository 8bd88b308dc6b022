#pragma once

#include "engine/scene/SceneObject.h"

#include <functional>

/// Keeps the display on, until there has been no input for a while.
class TimerSleepDevice final : public engine::Component {
public:
    /// Returns whether a long download is running, during which the display stays on.
    static inline std::function<bool()> IsDownloading;
    /// Returns whether a replay is running, which the player watches without touching the screen.
    static inline std::function<bool()> IsReplayRunning;

    /// Creates the timer on a new child of `parent`. If the duration is 0 or less, the display stays on permanently.
    static TimerSleepDevice& CreateTimer(float duration, engine::SceneObject& parent);
    /// Restarts the timer.
    void SetDuration(float duration);
    RECORD(TimerSleepDevice)

private:
    void OnFrame() override;
    void Restart();

    float m_timer = 0, m_duration = 0; // in seconds
    bool m_isRun = false;
};
