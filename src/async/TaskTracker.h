#pragma once

#include "async/Tracker.h"

namespace BX::Core::Asynchrony {

/// Tracks one operation until this object is destroyed.
using TaskSingleTrackScope = Duskel::Async::Track;

/// Lets only one operation run at a time, and lets other functions wait for its end:
///
///   const TaskSingleTrackScope loading = m_loadingTracker.TrackSingly();
class TaskTracker {
public:
    /// Throws AssertionException while another operation is tracked.
    [[nodiscard]] TaskSingleTrackScope TrackSingly();
    /// Returns nullopt while another operation is tracked.
    [[nodiscard]] std::optional<TaskSingleTrackScope> TryTrackSingly() { return m_tracker.TryTrackSingly(); }
    bool IsTracking() const noexcept { return m_tracker.IsTracking(); }
    /// Completes when no operation is tracked. Any number of functions may await it.
    Duskel::Async::Task<> WhenCompleted() const { return m_tracker.WhenCompleted(); }

private:
    Duskel::Async::Tracker m_tracker;
};

}
