#pragma once

#include "async/Tracker.h"

namespace BX::Core::Asynchrony {

/// One tracked operation, until this object ends.
using TaskSingleTrackScope = Duskel::Async::Track;

/// Lets one operation run at a time, and others wait for its end:
///
///   const TaskSingleTrackScope loading = m_loadingTracker.TrackSingly();
class TaskTracker {
public:
    /// Throws AssertionException while another operation is tracked.
    [[nodiscard]] TaskSingleTrackScope TrackSingly();
    /// None while another operation is tracked.
    [[nodiscard]] std::optional<TaskSingleTrackScope> TryTrackSingly() { return m_tracker.TryTrackSingly(); }
    bool IsTracking() const noexcept { return m_tracker.IsTracking(); }
    /// Ends once nothing is tracked. Any number may wait.
    Duskel::Async::Task<> WhenCompleted() const { return m_tracker.WhenCompleted(); }

private:
    Duskel::Async::Tracker m_tracker;
};

}
