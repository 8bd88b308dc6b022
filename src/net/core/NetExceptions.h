#pragma once

#include "base/Errors.h"

#include <vector>

// Exceptions for sending, receiving and connecting. HandleFailure.h contains those that handlers throw to reject
// messages.

namespace BX::Network {

/// A message was lost. The base of the next two.
BASE_EXCEPTION(NetMessageTransferException, base::Exception, "The message was not transferred.")
BASE_EXCEPTION(NetMessageSendException, NetMessageTransferException, "The message was not sent.")
/// The expected answer won't arrive.
BASE_EXCEPTION(NetMessageReceiveException, NetMessageTransferException, "The answer did not arrive.")
/// The handlers of a received message failed.
BASE_EXCEPTION(NetMessageHandleException, base::Exception, "The message was not handled.")
/// An error has ended a client connection.
BASE_EXCEPTION(NetLifetimeException, base::Exception, "The connection failed.")
BASE_EXCEPTION(NetworkConnectException, base::Exception, "Failed to connect.")
/// A request has failed. This is the exception that game code gets.
BASE_EXCEPTION(CommandRequestException, base::Exception, "Failed to request.")

/// Combines several errors.
class AggregateException : public base::Exception {
public:
    /// `errors` must not be empty.
    explicit AggregateException(std::vector<std::exception_ptr> errors);
    const std::vector<std::exception_ptr>& InnerExceptions() const noexcept { return m_errors; }

private:
    std::vector<std::exception_ptr> m_errors;
};

}
