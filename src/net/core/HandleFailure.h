#pragma once

#include "base/Errors.h"

namespace BX::Network {

enum class NetTransportCloseStatus : int32_t;

/// Thrown by handlers of received messages. Any other error closes the connection as an internal one.
class HandleFailure : public base::Exception {
public:
    class NotValid;
    class Rejected;

    const std::string& Description() const noexcept { return Message(); }

private:
    using Exception::Exception;
};

/// The message is ignored.
class HandleFailure::NotValid : public HandleFailure {
public:
    explicit NotValid(std::string message = {}, std::exception_ptr inner = nullptr)
        : HandleFailure(std::move(message), std::move(inner)) {}
};

/// The connection is closed with this status, and the description as its reason.
class HandleFailure::Rejected : public HandleFailure {
public:
    Rejected(NetTransportCloseStatus status, std::string description)
        : HandleFailure(std::move(description)), Status(status) {}
    const NetTransportCloseStatus Status;
};

class ValidateException : public HandleFailure::NotValid {
public:
    explicit ValidateException(std::string message) : NotValid(std::move(message)) {}
};

}
