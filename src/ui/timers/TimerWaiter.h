#pragma once

#include "engine/routine/Time.h"
#include "ui/panels/Panel.h"

namespace BX::Core::Engine::UILegacy {

/// Is done after a number of seconds in real time, since game time can be paused.
class TimerWaiter final : public IWaiter {
public:
    explicit TimerWaiter(float seconds) : m_timer(seconds) {}
    engine::Routine<> Wait() override {
        for (float elapsed = 0; elapsed < m_timer; elapsed += engine::Time::RealFrameTime())
            co_await engine::NextFrame();
        m_isDone = true;
    }
    bool IsDone() const override { return m_isDone; }

private:
    const float m_timer;
    bool m_isDone = false;
};

}

using BX::Core::Engine::UILegacy::TimerWaiter;
