#pragma once

#include "base/Errors.h"

namespace BX::Network {

enum class NetTransportCloseStatus : int32_t;

/// Thrown by handlers of received messages. Any other exception closes the connection with an internal error.
class HandleFailure : public base::Exception {
public:
    class NotValid;
    class Rejected;

private:
    using Exception::Exception;
};

/// The message is ignored. Servers may also disconnect the sender, see DisconnectService.
class HandleFailure::NotValid : public HandleFailure {
public:
    explicit NotValid(std::string message = {}, std::exception_ptr inner = nullptr)
        : HandleFailure(std::move(message), std::move(inner)) {}
};

/// The connection is closed with this status and description. The peer doesn't get the exception's message.
class HandleFailure::Rejected : public HandleFailure {
public:
    Rejected(NetTransportCloseStatus status, std::string description, std::string message)
        : HandleFailure(std::move(message)), Status(status), Description(std::move(description)) {}
    Rejected(NetTransportCloseStatus status, const std::string& description)
        : Rejected(status, description, description) {}

    const NetTransportCloseStatus Status;
    const std::string Description;
};

/// The message is invalid. Handlers throw the subclass in protocol/core/, whose text contains the message's type.
class ValidateException : public HandleFailure::NotValid {
public:
    explicit ValidateException(std::string message) : NotValid(std::move(message)) {}
};

}
