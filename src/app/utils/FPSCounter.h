#pragma once

#include "core/events/Event.h"
#include "game/battle/session/TimeManager.h"

/// Counts frames, and tells after each interval how many a second there were. Tick it once a frame.
class FPSCounter {
public:
    explicit FPSCounter(float updateInterval) : m_updateInterval(updateInterval) {}

    ActionNative<> EventFPSChanged;
    float FPS = 0;

    /// The first interval began with the program, unless it begins here.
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
    const float m_updateInterval; // seconds of real time
    float m_lastInterval = 0;
    int32_t m_frames = 0;
};
