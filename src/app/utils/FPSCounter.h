#pragma once

#include "core/events/Event.h"
#include "game/battle/session/TimeManager.h"

/// Counts frames and reports the frame rate after each interval. Tick must be called once per frame.
class FPSCounter {
public:
    explicit FPSCounter(float updateInterval) : m_updateInterval(updateInterval) {}

    ActionNative<> EventFPSChanged;
    float FPS = 0;

    /// Starts an interval now. Otherwise the first one starts with the program.
    void Begin() {
        m_frames = 0;
        m_lastInterval = TimeManager::RealtimeSinceStartup();
    }
    void Tick() {
        const float now = TimeManager::RealtimeSinceStartup(), passed = now - m_lastInterval;
        m_frames++;
        if (passed <= m_updateInterval) return;
        FPS = float(m_frames) / passed;
        m_frames = 0;
        m_lastInterval = now;
        EventFPSChanged.SafeInvoke();
    }

private:
    const float m_updateInterval; // in seconds of real time
    float m_lastInterval = 0;
    int32_t m_frames = 0;
};
