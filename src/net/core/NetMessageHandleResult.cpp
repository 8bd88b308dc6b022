#include "net/core/NetMessageHandleResult.h"

#include "net/core/NetExceptions.h"

namespace BX::Network {

// Never destroyed, since other threads may still handle messages while the process ends.
[[clang::no_destroy]] constinit const NetMessageHandleResult NetMessageHandleResult::NotHandled(false);
[[clang::no_destroy]] constinit const NetMessageHandleResult NetMessageHandleResult::Handled(true);

NetMessageHandleResult NetMessageHandleResult::Failed(std::exception_ptr error) {
    NetMessageHandleResult result(false);
    if (const auto* aggregate = base::ErrorAs<AggregateException>(error))
        result.m_exceptions = aggregate->InnerExceptions();
    else
        result.m_exceptions.push_back(std::move(error));
    return result;
}

NetMessageHandleResult& NetMessageHandleResult::operator+=(const NetMessageHandleResult& other) {
    m_isHandled |= other.m_isHandled;
    m_exceptions.insert(m_exceptions.end(), other.m_exceptions.begin(), other.m_exceptions.end());
    return *this;
}

}
