#pragma once

#include <string>

/// Tells the game's support which error messages players see. Registered as SingletonManual<IErrorReports>.
struct IErrorReports {
    virtual ~IErrorReports() = default;
    /// Sends in the background. `messageType` is the type of the message board, and `fullMessage` the details that the
    /// player can open there.
    virtual void SendErrorData(const std::string& messageType, const std::string& message,
                               const std::string& fullMessage) = 0;
};
