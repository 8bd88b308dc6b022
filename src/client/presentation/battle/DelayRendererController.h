#pragma once

#include "core/collections/BXList.h"
#include "engine/routine/Time.h"

#include <functional>

/// Does things to the picture of a battle a while later.
class DelayRendererController {
public:
    /// In seconds of the game's time. The action has to see for itself whether what it changes is still there.
    void AddAction(float delay, std::function<void()> action) { m_actions.Add({delay, std::move(action)}); }

    /// Actions may add others, which count from this frame on.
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
