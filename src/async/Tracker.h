#pragma once

#include "async/Task.h"

#include <optional>

namespace Duskel::Async {

class TrackerState;

/// One operation that a tracker counts, until this object ends. The tracker may go before.
class Track {
public:
    Track(Track&&) noexcept = default;
    Track& operator=(Track other) noexcept;
    ~Track();

private:
    friend class Tracker;
    explicit Track(base::Ref<TrackerState> state) noexcept;
    base::Ref<TrackerState> m_state;
};

/// Counts operations that run, so that their owner can wait until none is left. Any thread.
///
///   FireAndForget Connection::BeginReceive() {
///       const Track track = m_tracker.Track();
///       ...
///   }
///   Task<> Connection::DisposeAsync() { return m_tracker.WhenCompleted(); }
class Tracker {
public:
    Tracker();

    [[nodiscard]] Async::Track Track();
    /// None while anything is tracked.
    [[nodiscard]] std::optional<Async::Track> TryTrackSingly();
    bool IsTracking() const noexcept;
    /// Ends once nothing is tracked. Any number may wait.
    Task<> WhenCompleted() const;

private:
    base::Ref<TrackerState> m_state;
};

}
