#pragma once

#include "base/Errors.h"

#include <vector>

// What sending, receiving and connecting fail with. How a handler refuses a message is in HandleFailure.h.

namespace BX::Network {

/// A message did not get there; the base of the next two.
BASE_EXCEPTION(NetMessageTransferException, base::Exception, "The message was not transferred.")
BASE_EXCEPTION(NetMessageSendException, NetMessageTransferException, "The message was not sent.")
/// An awaited answer will not come.
BASE_EXCEPTION(NetMessageReceiveException, NetMessageTransferException, "The answer did not arrive.")
/// The handlers of a received message failed.
BASE_EXCEPTION(NetMessageHandleException, base::Exception, "The message was not handled.")
/// A client connection ended by an error.
BASE_EXCEPTION(NetLifetimeException, base::Exception, "The connection failed.")
BASE_EXCEPTION(NetworkConnectException, base::Exception, "Failed to connect.")
/// A request did not complete. This is what game code sees.
BASE_EXCEPTION(CommandRequestException, base::Exception, "Failed to request.")

/// Several errors as one.
class AggregateException : public base::Exception {
public:
    /// There must be at least one.
    explicit AggregateException(std::vector<std::exception_ptr> errors);
    const std::vector<std::exception_ptr>& InnerExceptions() const noexcept { return m_errors; }

private:
    std::vector<std::exception_ptr> m_errors;
};

}
