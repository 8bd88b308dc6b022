#pragma once

#include "base/DateTime.h"
#include "core/events/Event.h"

#include <functional>

namespace ZR_Core::Managers {

/// The clocks of the game logic, in seconds. The program that runs the logic sets them; nothing here reads the system
/// clock.
struct TimeManager {
    static inline ActionNative<> EventTimeScale;

    // Set every frame.
    static inline float DeltaTime = 0.01f;
    static inline float Time = 0;

    static constexpr float FixedDeltaTime = 0.02f;

    // Set by the engine while it runs.
    static inline std::function<float()> FuncRealtimeSinceStartup;
    static inline std::function<int32_t()> FuncFrameCount;
    static inline std::function<void(float)> SetTimeScaleFunc;
    static inline std::function<float()> GetTimeScaleFunc;

    static float TimeScale() { return GetTimeScaleFunc(); }
    static void SetTimeScale(float value);
    static float RealtimeSinceStartup() { return FuncRealtimeSinceStartup(); }
    static int32_t FrameCount() { return FuncFrameCount(); }
    static base::DateTime RealtimeSinceStartupAsDateTime();
    /// The current battle's CurrBattleTime().
    static float BattleHostTime();
};

}

namespace ZR_Core::Controllers {

/// Seconds since the start of a battle, adjusted for the speed and pauses of a replay.
class BattleTimeManager {
public:
    void Init();
    void DeInit();
    void Tick();

    float CurrBattleTime() const;
    /// The real time at which the clock was 0.
    float StartBattleTime() const { return m_startBattleTime; }
    void SetStartBattleTime(float value) { m_startBattleTime = m_previousTimeSinceStartup = value; }
    bool Paused() const { return m_paused; }
    void SetPaused(bool value);
    float Speed() const { return m_speed; }
    void SetSpeed(float value);

private:
    bool m_paused = false;
    float m_startBattleTime = 0;
    float m_pauseStart = 0;
    float m_timeModifier = 0; // time gained by higher speed and lost to pauses
    float m_speed = 1;
    float m_previousTimeSinceStartup = 0;
};

}

using ZR_Core::Managers::TimeManager;
