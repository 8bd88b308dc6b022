#pragma once

#include "async/Task.h"
#include "net/core/CmdDesc.h"

namespace BX::Network {

/// Whether a message was handled, and the errors of the handlers that failed. If one handler succeeded and another one
/// failed, IsHandled and IsFailed are both true, and the message counts as failed.
class NetMessageHandleResult {
public:
    static const NetMessageHandleResult NotHandled, Handled;
    /// Splits an AggregateException into its errors.
    static NetMessageHandleResult Failed(std::exception_ptr error);
    /// Returns Handled, or Failed with the exception that `work` throws.
    template <class F> static NetMessageHandleResult Of(F work) {
        try {
            work();
            return Handled;
        } catch (...) {
            return Failed(std::current_exception());
        }
    }

    bool IsHandled() const noexcept { return m_isHandled; }
    bool IsFailed() const noexcept { return !m_exceptions.empty(); }
    const std::vector<std::exception_ptr>& Exceptions() const noexcept { return m_exceptions; }

    /// Combines the results of two handlers for the same message.
    NetMessageHandleResult& operator+=(const NetMessageHandleResult& other);

private:
    constexpr explicit NetMessageHandleResult(bool isHandled) noexcept : m_isHandled(isHandled) {}

    bool m_isHandled;
    std::vector<std::exception_ptr> m_exceptions;
};

}
