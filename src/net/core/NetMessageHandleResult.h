#pragma once

#include "async/Task.h"
#include "net/core/CmdDesc.h"

namespace BX::Network {

/// Whether anybody handled a message, and the errors of those who failed. Both may be: then it counts as failed.
class NetMessageHandleResult {
public:
    static const NetMessageHandleResult NotHandled, Handled;
    /// The errors inside an AggregateException count each for itself.
    static NetMessageHandleResult Failed(std::exception_ptr error);
    /// Handled, or failed with what `work` throws.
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

    /// What two handlings of one message come to.
    NetMessageHandleResult& operator+=(const NetMessageHandleResult& other);

private:
    constexpr explicit NetMessageHandleResult(bool isHandled) noexcept : m_isHandled(isHandled) {}

    bool m_isHandled;
    std::vector<std::exception_ptr> m_exceptions;
};

}
