#pragma once

#include "async/Task.h"

#include <optional>

namespace Duskel::Async {

class TrackerState;

/// One operation that a tracker counts until this object is destroyed. It may outlive the tracker.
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

/// Counts running operations, so that their owner can wait until none is left. Thread-safe.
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
    /// Returns nullopt while an operation is tracked.
    [[nodiscard]] std::optional<Async::Track> TryTrackSingly();
    bool IsTracking() const noexcept;
    /// Completes when no operation is tracked. Any number of functions may await it.
    Task<> WhenCompleted() const;

private:
    base::Ref<TrackerState> m_state;
};

}
