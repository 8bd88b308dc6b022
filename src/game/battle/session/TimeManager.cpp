/*
 * Turns real time into a battle clock that can run faster or slower and stand still. Tick and
 * SetPaused collect the deviation from real time in m_timeModifier, and CurrBattleTime adds it to
 * the real time since the start.
 */
#include "game/battle/session/TimeManager.h"

#include "game/battle/IMainManager.h"
#include "game/battle/session/BattleController.h"

namespace ZR_Core::Managers {

void TimeManager::SetTimeScale(float value) {
    SetTimeScaleFunc(value);
    // The event carries no value, so the new scale has to be set before listeners read it.
    EventTimeScale.SafeInvoke();
}

base::DateTime TimeManager::RealtimeSinceStartupAsDateTime() {
    return base::DateTime() + base::TimeSpan::FromMilliseconds(static_cast<double>(RealtimeSinceStartup()) * 1000);
}

float TimeManager::BattleHostTime() { return GameProgram().BattleController()->CurrBattleTime(); }

}

namespace ZR_Core::Controllers {

void BattleTimeManager::Init() { SetStartBattleTime(TimeManager::RealtimeSinceStartup()); }

void BattleTimeManager::DeInit() {
    SetPaused(false);
    SetSpeed(1);
}

void BattleTimeManager::Tick() {
    if (m_paused) return;
    const float now = TimeManager::RealtimeSinceStartup();
    // CurrBattleTime already counts real time once, so this adds the surplus: at speed 3, 2 real
    // seconds add 4, and the clock moves 6.
    m_timeModifier += (now - m_previousTimeSinceStartup) * (m_speed - 1);
    m_previousTimeSinceStartup = now;
}

float BattleTimeManager::CurrBattleTime() const {
    return (m_paused ? m_pauseStart : TimeManager::RealtimeSinceStartup()) - m_startBattleTime + m_timeModifier;
}

void BattleTimeManager::SetPaused(bool value) {
    if (m_paused == value) return;
    m_paused = value;
    const float now = TimeManager::RealtimeSinceStartup();
    if (value) {
        m_pauseStart = now;
        TimeManager::SetTimeScale(0);
    } else {
        // Tick didn't run its calculation during the pause. Without this restart, its next step
        // would multiply the pause by the speed.
        m_previousTimeSinceStartup = now;
        m_timeModifier -= now - m_pauseStart;
        TimeManager::SetTimeScale(m_speed);
    }
}

void BattleTimeManager::SetSpeed(float value) {
    m_speed = value;
    // During a pause, the speed is just stored, and SetPaused(false) applies it.
    if (!m_paused) TimeManager::SetTimeScale(value);
}

}
