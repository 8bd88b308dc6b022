#pragma once

#include <string>

/// Tells the game's support what players are told. Whoever can do that registers itself as
/// SingletonManual<IErrorReports>.
struct IErrorReports {
    virtual ~IErrorReports() = default;
    /// In the background. The type is that of the message board.
    virtual void SendErrorData(const std::string& messageType, const std::string& message,
                               const std::string& fullMessage) = 0;
};
