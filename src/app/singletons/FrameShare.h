#pragma once

#include "base/Thread.h"

/// How long something that isn't urgent may hold up a frame. Long lists are filled with it, many rows a frame on a
/// quick device:
///
///     for (const FrameShare share; IsRowMissing() && share.IsLeft();) AddRow();
///
/// An asynchronous function waits for the next frame when nothing is left, and begins another share.
class FrameShare {
public:
    bool IsLeft() const { return base::Thread::Clock::now() - m_start < Length; }

private:
    static constexpr auto Length = std::chrono::milliseconds(4);
    base::Thread::Clock::time_point m_start = base::Thread::Clock::now();
};
