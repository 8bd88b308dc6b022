#pragma once

#include "base/Clock.h"
#include "village/session/Calendar.h"

/// Recognises the second click of a double click. Callers ignore that click if the first one has put another widget
/// under the player's finger, or has changed what the widget does.
class DoubleClick {
public:
    /// To be called at the first click.
    void Begin() { m_firstClick = base::Clock::Device().UtcNow(); }
    /// True for a moment after the first click.
    bool IsExpected(std::chrono::milliseconds time = std::chrono::milliseconds(800)) const {
        return IsRecent(m_firstClick, time, base::Clock::Device().UtcNow());
    }
    /// False for a second click. Any other click is a new first one.
    bool TryBegin() {
        if (IsExpected()) return false;
        Begin();
        return true;
    }

private:
    base::DateTime m_firstClick;
};
