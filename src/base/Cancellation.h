#pragma once

#include "base/Action.h"
#include "base/Errors.h"
#include "base/Object.h"

#include <chrono>
#include <vector>

// An operation takes a CancellationToken and checks it; the code that may cancel the operation owns the
// CancellationSource.

namespace base {

class CancellationState;

/// A callback that is registered for a cancellation. It is unregistered when this object is destroyed or assigned to.
class CancellationRegistration {
public:
    CancellationRegistration() noexcept = default;
    CancellationRegistration(CancellationRegistration&&) noexcept = default;
    CancellationRegistration& operator=(CancellationRegistration&& other) noexcept;
    ~CancellationRegistration() { Dispose(); }

    /// Unregisters the callback. If it is running on another thread, waits until it has finished.
    void Dispose() noexcept;
    /// Unregisters the callback without waiting. Returns false if it has run, is running, or was already unregistered.
    /// For owners that hold a lock which the callback needs.
    bool Unregister() noexcept;

private:
    friend class CancellationToken;
    CancellationRegistration(Ref<CancellationState> state, uint64_t id) noexcept
        : m_state(std::move(state)), m_id(id) {}
    Ref<CancellationState> m_state;
    uint64_t m_id = 0;
};

class CancellationToken {
public:
    /// A token that is never cancelled.
    CancellationToken() noexcept = default;
    /// A token that is already cancelled.
    static CancellationToken Canceled();

    bool CanBeCanceled() const noexcept { return static_cast<bool>(m_state); }
    bool IsCancellationRequested() const noexcept;
    void ThrowIfCancellationRequested() const;
    /// The callback runs inside Cancel, on the cancelling thread, or immediately if the token is already cancelled.
    [[nodiscard]] CancellationRegistration Register(Action callback) const;
    bool operator==(const CancellationToken& other) const noexcept { return m_state == other.m_state; }

private:
    friend class CancellationSource;
    explicit CancellationToken(Ref<CancellationState> state) noexcept : m_state(std::move(state)) {}
    Ref<CancellationState> m_state;
};

class CancellationSource {
public:
    CancellationSource();
    /// Also cancelled when any of the given tokens is.
    explicit CancellationSource(std::initializer_list<CancellationToken> linked);
    CancellationSource(CancellationSource&&) noexcept = default;
    CancellationSource& operator=(CancellationSource&&) noexcept = default;

    CancellationToken Token() const noexcept { return CancellationToken(m_state); }
    bool IsCancellationRequested() const noexcept { return Token().IsCancellationRequested(); }
    /// Runs all callbacks, the last registered first, then rethrows the first exception that a callback threw.
    void Cancel();
    /// Cancels after the given delay, even if this object was destroyed and only tokens are left. A new call replaces
    /// the previous one.
    void CancelAfter(std::chrono::nanoseconds delay) const;
    /// Revokes CancelAfter.
    void StopTimer() const;
    /// Cancels together with `trigger`, as long as the registration exists.
    [[nodiscard]] CancellationRegistration CancelAfter(const CancellationToken& trigger) const;

private:
    Ref<CancellationState> m_state;
    std::vector<CancellationRegistration> m_links;
};

class OperationCanceledException : public Exception {
public:
    explicit OperationCanceledException(std::string message = "The operation was canceled.",
                                        CancellationToken token = {}, std::exception_ptr inner = nullptr)
        : Exception(std::move(message), std::move(inner)), m_token(std::move(token)) {}
    explicit OperationCanceledException(CancellationToken token)
        : OperationCanceledException("The operation was canceled.", std::move(token)) {}
    const CancellationToken& Token() const noexcept { return m_token; }

private:
    CancellationToken m_token;
};

}
