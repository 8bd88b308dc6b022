#pragma once

#include "base/Action.h"
#include "base/Errors.h"
#include "base/Object.h"

#include <chrono>
#include <vector>

// An operation takes a CancellationToken and looks at it; who wants to end the operation holds the CancellationSource.

namespace base {

class CancellationState;

/// A callback that waits for a cancellation. It is taken back when this object ends or is assigned to.
class CancellationRegistration {
public:
    CancellationRegistration() noexcept = default;
    CancellationRegistration(CancellationRegistration&&) noexcept = default;
    CancellationRegistration& operator=(CancellationRegistration&& other) noexcept;
    ~CancellationRegistration() { Dispose(); }

    /// Takes the callback back. When it runs on another thread just now, waits until it has ended.
    void Dispose() noexcept;
    /// Takes the callback back without waiting: false when it has run, runs now or was taken back before.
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
    /// A token that is cancelled already.
    static CancellationToken Canceled();

    bool CanBeCanceled() const noexcept { return static_cast<bool>(m_state); }
    bool IsCancellationRequested() const noexcept;
    void ThrowIfCancellationRequested() const;
    /// The callback runs inside Cancel, on its thread; at once when the token is cancelled already.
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
    /// Cancelled with any of the given tokens too.
    explicit CancellationSource(std::initializer_list<CancellationToken> linked);
    CancellationSource(CancellationSource&&) noexcept = default;
    CancellationSource& operator=(CancellationSource&&) noexcept = default;

    CancellationToken Token() const noexcept { return CancellationToken(m_state); }
    bool IsCancellationRequested() const noexcept { return Token().IsCancellationRequested(); }
    /// Runs all callbacks, the last registered first, then throws what the first failing one threw.
    void Cancel();
    /// Cancels after that time, also when this object has gone and only tokens are left. The last call counts.
    void CancelAfter(std::chrono::nanoseconds delay) const;
    /// Takes CancelAfter back.
    void StopTimer() const;
    /// Cancels together with `trigger` while the registration lives.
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
