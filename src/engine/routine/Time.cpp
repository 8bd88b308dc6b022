/*
 * Keeps scaled game time apart from real time. Advance scales the real time of a frame and adds it
 * to the game time, ConsumeFixedStep works through that total in fixed steps, and Time reads the
 * current FrameClock.
 */
#include "engine/routine/Time.h"

#include "base/Clock.h"
#include "base/Errors.h"
#include "engine/routine/FrameClock.h"
#include "engine/routine/MainThread.h"

namespace engine {

FrameClock::FrameClock() : m_start(base::Clock::Device().Elapsed()) {}

void FrameClock::Advance(base::TimeSpan realTime) {
    ++m_frame;
    m_realFrame = realTime;
    m_gameFrame = base::TimeSpan(std::llround(realTime.Ticks() * m_scale));
    m_game += m_gameFrame;
}

// Takes at most one step per call and leaves the remainder for later calls: if game time is 0.05 s
// ahead, two calls return true and 0.01 s stays.
bool FrameClock::ConsumeFixedStep() noexcept {
    constexpr base::TimeSpan Step(base::TimeSpan::TicksPerSecond / 50);
    if (m_game - m_fixedTime < Step) return false;
    m_fixedTime += Step;
    return true;
}

int32_t Time::Frame() {
    MainThread::Check();
    return FrameClock::Current().m_frame;
}

float Time::FrameTime() { return static_cast<float>(FrameClock::Current().m_gameFrame.TotalSeconds()); }
float Time::RealFrameTime() { return static_cast<float>(FrameClock::Current().m_realFrame.TotalSeconds()); }
double Time::Game() { return FrameClock::Current().m_game.TotalSeconds(); }
double Time::SinceSceneLoad() {
    const FrameClock& clock = FrameClock::Current();
    return (clock.m_game - clock.m_sceneLoad).TotalSeconds();
}
double Time::SinceStart() { return (base::Clock::Device().Elapsed() - FrameClock::Current().m_start).TotalSeconds(); }

float Time::Scale() { return static_cast<float>(FrameClock::Current().m_scale); }
void Time::SetScale(float scale) {
    // Written as a negation so that NaN is rejected too.
    if (!(scale >= 0)) throw base::ArgumentOutOfRangeException("scale");
    FrameClock::Current().m_scale = scale;
}

}
