#pragma once

#include "core/collections/BXList.h"
#include "engine/routine/Time.h"

#include <functional>

/// Runs actions on the rendered battle after a delay.
class DelayRendererController {
public:
    /// `delay` is in seconds of game time. The action has to check that the objects it changes still exist.
    void AddAction(float delay, std::function<void()> action) { m_actions.Add({delay, std::move(action)}); }

    /// Actions may add others, whose delay starts in this frame.
    void Tick() {
        for (int32_t i = 0; i < m_actions.Count();) {
            if ((m_actions[i].Time -= engine::Time::FrameTime()) > 0) {
                i++;
                continue;
            }
            const std::function<void()> action = std::move(m_actions[i].Action);
            m_actions.RemoveAt(i);
            action();
        }
    }

private:
    struct ActionWithTime {
        float Time;
        std::function<void()> Action;
    };
    BXList<ActionWithTime> m_actions;
};
