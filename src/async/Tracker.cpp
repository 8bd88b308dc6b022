/*
 * Counts operations in a TrackerState shared by the Tracker and its Tracks, so a Track can still
 * exit after its Tracker is gone. The first WhenCompleted call of a busy period creates a task,
 * later calls return the same one, and the Exit that reaches zero completes it. That Exit also
 * takes the task out of the state, so the next busy period gets a new one.
 */
#include "async/Tracker.h"

#include "async/ConcurrentTask.h"

namespace Duskel::Async {

class TrackerState : public base::Object {
public:
    bool IsTracking() const noexcept { return m_count.load(std::memory_order_acquire) > 0; }

    void Enter() noexcept { m_count.fetch_add(1, std::memory_order_relaxed); }
    bool TryEnterSingly() noexcept {
        int32_t none = 0;
        return m_count.compare_exchange_strong(none, 1, std::memory_order_acq_rel);
    }
    void Exit() {
        std::unique_lock guard(m_mutex);
        // fetch_sub returns the old count: 2 means that one operation is left, 1 that this was the
        // last.
        if (m_count.fetch_sub(1, std::memory_order_acq_rel) > 1) return;
        const auto whenCompleted = std::move(m_whenCompleted);
        // Complete can resume waiting coroutines inside the call, and they may use this tracker
        // again, which would deadlock on the held mutex.
        guard.unlock();
        if (whenCompleted) whenCompleted->Complete();
    }

    Task<> WhenCompleted() {
        std::lock_guard guard(m_mutex);
        if (!IsTracking()) return {};
        if (!m_whenCompleted) m_whenCompleted = base::Make<WaitingTask>();
        return *m_whenCompleted;
    }

private:
    using WaitingTask = ConcurrentTaskBase<EmptyTaskResult, EmptyTaskOutcome>;
    std::atomic<int32_t> m_count = 0; // only decremented under the mutex, so that WhenCompleted can't miss the end
    std::mutex m_mutex;
    base::Ref<WaitingTask> m_whenCompleted; // set while some function is waiting
};

Track::Track(base::Ref<TrackerState> state) noexcept : m_state(std::move(state)) {}

Track& Track::operator=(Track other) noexcept {
    // The previous state leaves in the parameter, whose destructor then exits the old operation.
    std::swap(m_state, other.m_state);
    return *this;
}

Track::~Track() {
    if (m_state) m_state->Exit();
}

Tracker::Tracker() : m_state(base::Make<TrackerState>()) {}

Async::Track Tracker::Track() {
    m_state->Enter();
    return Async::Track(m_state);
}

std::optional<Async::Track> Tracker::TryTrackSingly() {
    if (!m_state->TryEnterSingly()) return std::nullopt;
    return Async::Track(m_state);
}

bool Tracker::IsTracking() const noexcept { return m_state->IsTracking(); }

Task<> Tracker::WhenCompleted() const { return m_state->WhenCompleted(); }

}
