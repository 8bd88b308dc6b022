/*
 * Runs registered callbacks once when a source is cancelled, by hand, by a timer or by a linked
 * token. Sources, tokens and registrations share one reference-counted CancellationState, whose
 * mutex guards the list of callbacks. Callbacks run without that lock, so they may register,
 * unregister or cancel again. A registration that comes too late to remove its callback can wait
 * for it through m_runningId and m_callbackEnded.
 */
#include "base/Cancellation.h"

#include "base/Timer.h"

namespace base {

class CancellationState : public Object {
public:
    bool IsCanceled() const noexcept { return m_canceled.load(std::memory_order_acquire); }

    /// Returns the callback's ID, or 0 if the state is already cancelled; the caller then keeps `callback`.
    uint64_t Add(Action& callback) {
        std::lock_guard guard(m_mutex);
        // Cancel sets the flag under the same lock, so a callback is either in the list before
        // Cancel empties it, or refused here and run by Register.
        if (IsCanceled()) return 0;
        m_callbacks.emplace_back(++m_lastId, std::move(callback));
        return m_lastId;
    }

    bool Remove(uint64_t id) noexcept {
        Action removed; // destroyed after the lock is released, since the destructors of its captures may need the lock
        std::lock_guard guard(m_mutex);
        const auto found = std::ranges::find(m_callbacks, id, &Callback::first);
        if (found == m_callbacks.end()) return false;
        removed = std::move(found->second);
        m_callbacks.erase(found);
        return true;
    }

    void WaitFor(uint64_t id) noexcept {
        std::unique_lock guard(m_mutex);
        // This also applies to the other callbacks of the same Cancel: they run one after another
        // on this thread, so waiting would never end.
        if (m_cancelingThread == std::this_thread::get_id()) return; // a callback can't wait for itself
        m_callbackEnded.wait(guard, [&] { return m_runningId != id; });
    }

    void Cancel() {
        std::exception_ptr failure;
        std::unique_lock guard(m_mutex);
        // A second caller returns at once, even if the first one is still running callbacks.
        if (IsCanceled()) return;
        m_canceled.store(true, std::memory_order_release);
        m_cancelingThread = std::this_thread::get_id();
        while (!m_callbacks.empty()) {
            // Taken out before the lock is released, so Remove can no longer find it and reports
            // false while it runs.
            auto [id, callback] = std::move(m_callbacks.back());
            m_callbacks.pop_back();
            m_runningId = id;
            guard.unlock();
            try {
                callback();
            } catch (...) {
                if (!failure) failure = std::current_exception();
            }
            // Destroys the captures before m_runningId is reset, so that they are gone when
            // WaitFor returns, and without the lock, which their destructors may need.
            callback = nullptr;
            guard.lock();
            m_runningId = 0;
            m_callbackEnded.notify_all();
        }
        m_cancelingThread = {};
        guard.unlock();
        if (failure) std::rethrow_exception(failure);
    }

    void CancelAfter(std::chrono::nanoseconds delay) {
        std::lock_guard guard(m_mutex);
        if (!m_timer)
            m_timer.emplace([weak = Weak(this)](Timer::Period period) {
                if (const auto self = weak.Lock(); self && self->IsCurrent(period)) self->Cancel();
            });
        m_period = m_timer->Start(delay);
    }

    void StopTimer() {
        std::lock_guard guard(m_mutex);
        // The timer isn't stopped; its callback finds another period in IsCurrent and does
        // nothing. This relies on Start never returning 0.
        m_period = 0;
    }

private:
    /// False if the timer was restarted or stopped while it was expiring.
    bool IsCurrent(Timer::Period period) {
        std::lock_guard guard(m_mutex);
        return period == m_period;
    }

    using Callback = std::pair<uint64_t, Action>;
    std::mutex m_mutex;
    std::atomic<bool> m_canceled = false;
    std::vector<Callback> m_callbacks;
    uint64_t m_lastId = 0;
    uint64_t m_runningId = 0;
    std::thread::id m_cancelingThread;
    std::condition_variable m_callbackEnded;
    std::optional<Timer> m_timer;
    Timer::Period m_period = 0;
};

CancellationRegistration& CancellationRegistration::operator=(CancellationRegistration&& other) noexcept {
    if (this == &other) return *this;
    // May wait for the old callback, so the caller must not hold a lock which that callback needs.
    Dispose();
    m_state = std::move(other.m_state);
    m_id = other.m_id;
    return *this;
}

void CancellationRegistration::Dispose() noexcept {
    // Moving the state out makes a second call do nothing.
    const Ref<CancellationState> state = std::move(m_state);
    if (state && !state->Remove(m_id)) state->WaitFor(m_id);
}

bool CancellationRegistration::Unregister() noexcept {
    const Ref<CancellationState> state = std::move(m_state);
    return state && state->Remove(m_id);
}

CancellationToken CancellationToken::Canceled() {
    // Never deleted, so the token can still be used while static objects are destroyed at exit.
    static const CancellationToken& token = *new CancellationToken([] {
        auto state = Make<CancellationState>();
        state->Cancel();
        return state;
    }());
    return token;
}

bool CancellationToken::IsCancellationRequested() const noexcept { return m_state && m_state->IsCanceled(); }

void CancellationToken::ThrowIfCancellationRequested() const {
    if (IsCancellationRequested()) throw OperationCanceledException(*this);
}

CancellationRegistration CancellationToken::Register(Action callback) const {
    if (!m_state) return {};
    if (const uint64_t id = m_state->Add(callback)) return CancellationRegistration(m_state, id);
    // Add has left the callback untouched, since it moves it only on success. An exception from it
    // reaches the caller of Register.
    callback();
    return {};
}

CancellationSource::CancellationSource() : m_state(Make<CancellationState>()) {}

CancellationSource::CancellationSource(std::initializer_list<CancellationToken> linked) : CancellationSource() {
    for (const CancellationToken& token : linked) m_links.push_back(CancelAfter(token));
}

void CancellationSource::Cancel() {
    const Ref<CancellationState> state = m_state; // a callback may destroy or replace this source
    state->Cancel();
}

void CancellationSource::CancelAfter(std::chrono::nanoseconds delay) const { m_state->CancelAfter(delay); }

void CancellationSource::StopTimer() const { m_state->StopTimer(); }

CancellationRegistration CancellationSource::CancelAfter(const CancellationToken& trigger) const {
    return trigger.Register([state = m_state] { state->Cancel(); });
}

}
