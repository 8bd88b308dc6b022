#include "base/Timer.h"

#include "base/Clock.h"
#include "base/SyncContext.h"
#include "base/Thread.h"
#include "base/ThreadPool.h"
#include "base/Unhandled.h"

#include <pthread.h>

namespace base {

class Timer::State : public Object {
public:
    using TimersByExpiry = std::multimap<std::chrono::nanoseconds, State*>;

    explicit State(std::function<void(Period)> callback) : Callback(std::move(callback)) {
        TimersByExpiry timers;
        Spare = timers.extract(timers.emplace(0, this));
    }

    const std::function<void(Period)> Callback;

    // The members below are protected by the queue's mutex.
    Period Current = 0; // incremented by each Start and Stop
    std::chrono::nanoseconds Interval{};
    std::optional<TimersByExpiry::iterator> QueuePosition; // set while the timer is queued
    TimersByExpiry::node_type Spare; // set while it isn't queued, so that starting a timer never allocates
    bool IsExpired = false;          // the callback is due
    bool IsPosted = false;           // the callback is queued or running, on the pool or in RunDue
    std::thread::id Caller;          // the thread that runs the callback
};

/// All timers in order of expiry, and the thread that waits for the first one.
class Timer::Queue {
public:
    static Queue& Get() {
        static Queue& queue = *new Queue;
        return queue;
    }

    Period Start(State& timer, std::chrono::nanoseconds delay, std::chrono::nanoseconds interval) {
        std::lock_guard guard(m_mutex);
        EndPeriod(timer);
        timer.Interval = interval;
        Insert(timer, Now() + std::min(delay, MaxDelay));
        return timer.Current;
    }

    void Stop(State& timer) {
        std::lock_guard guard(m_mutex);
        EndPeriod(timer);
    }

    void WaitForCallback(State& timer) {
        std::unique_lock lock(m_mutex);
        if (timer.Caller == std::this_thread::get_id()) return; // the callback can't wait for itself
        m_callbackEnded.wait(lock, [&] { return timer.Caller == std::thread::id(); });
    }

    void SetManual(bool isManual) {
        std::lock_guard guard(m_mutex);
        m_isManual = isManual;
        m_wakeUp.notify_one();
    }

    std::optional<std::chrono::nanoseconds> NextDue() {
        std::lock_guard guard(m_mutex);
        if (m_timers.empty()) return std::nullopt;
        return m_timers.begin()->first;
    }

    void RunDue() {
        std::unique_lock lock(m_mutex);
        while (Ref<State> timer = PopExpired()) {
            if (std::exchange(timer->IsPosted, true)) continue;
            lock.unlock();
            const SyncContextScope noContext(nullptr); // as on the thread pool
            CallBack(*timer);
            timer = nullptr; // released outside the lock, since the callback may own other timers
            lock.lock();
        }
    }

private:
    static constexpr std::chrono::nanoseconds MaxDelay = std::chrono::hours(24 * 365 * 100);
    static std::chrono::nanoseconds Now() { return Clock::Device().Elapsed(); }

    Queue() {
        // Otherwise a forked process could never lock the mutex if another thread held it at the time of the fork.
        pthread_atfork([] { Get().m_mutex.lock(); }, [] { Get().m_mutex.unlock(); }, [] { Get().m_mutex.unlock(); });
        Thread::Start("timers", [this] { Work(); });
    }

    void Work() {
        std::unique_lock lock(m_mutex);
        for (;;) {
            if (m_isManual || m_timers.empty()) {
                m_wakeUp.wait(lock);
            } else if (const Ref<State> timer = PopExpired()) {
                if (!std::exchange(timer->IsPosted, true)) ThreadPool::Post([this, timer] { CallBack(*timer); });
            } else {
                m_wakeUp.wait_for(lock, m_timers.begin()->first - Now());
            }
        }
    }

    Ref<State> PopExpired() {
        const auto now = Now();
        if (m_timers.empty() || m_timers.begin()->first > now) return nullptr;
        const auto [due, timer] = *m_timers.begin();
        Remove(*timer);
        if (timer->Interval.count() > 0) Insert(*timer, std::max(due + timer->Interval, now));
        timer->IsExpired = true;
        return Ref<State>(timer);
    }

    void CallBack(State& timer) {
        std::unique_lock lock(m_mutex);
        while (std::exchange(timer.IsExpired, false)) {
            const Period period = timer.Current;
            timer.Caller = std::this_thread::get_id();
            lock.unlock();
            Unhandled::Run(UnhandledKind::Timer, [&] { timer.Callback(period); });
            lock.lock();
            timer.Caller = {};
            m_callbackEnded.notify_all();
        }
        timer.IsPosted = false;
    }

    void EndPeriod(State& timer) {
        ++timer.Current;
        timer.IsExpired = false;
        if (timer.QueuePosition) Remove(timer);
    }

    void Insert(State& timer, std::chrono::nanoseconds due) {
        timer.Spare.key() = due;
        timer.QueuePosition = m_timers.insert(std::move(timer.Spare));
        if (timer.QueuePosition == m_timers.begin()) m_wakeUp.notify_one();
    }

    void Remove(State& timer) {
        timer.Spare = m_timers.extract(*timer.QueuePosition);
        timer.QueuePosition.reset();
    }

    std::mutex m_mutex;
    std::condition_variable m_wakeUp;
    std::condition_variable m_callbackEnded;
    State::TimersByExpiry m_timers;
    bool m_isManual = false;
};

Timer::Timer(std::function<void(Period)> callback) : m_state(Make<State>(std::move(callback))) {}

Timer::~Timer() {
    if (!m_state) return;
    Stop();
    Queue::Get().WaitForCallback(*m_state);
}

Timer::Period Timer::Start(std::chrono::nanoseconds delay, std::chrono::nanoseconds interval) {
    return Queue::Get().Start(*m_state, delay, interval);
}

void Timer::Stop() noexcept { Queue::Get().Stop(*m_state); }

ManualTimers::ManualTimers() { Timer::Queue::Get().SetManual(true); }

ManualTimers::~ManualTimers() { Timer::Queue::Get().SetManual(false); }

std::optional<std::chrono::nanoseconds> ManualTimers::NextDue() const { return Timer::Queue::Get().NextDue(); }

void ManualTimers::RunDue() { Timer::Queue::Get().RunDue(); }

}
