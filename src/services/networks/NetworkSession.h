#pragma once

#include "async/Task.h"
#include "base/DateTime.h"
#include "base/HttpMessage.h"
#include "base/Json.h"

/// What a service says when it can't do something.
class NetworkRefusal : public base::Exception {
public:
    NetworkRefusal(std::string code, std::string message) : Exception(std::move(message)), Code(std::move(code)) {}
    const std::string Code;
};

/// The player has signed in at a service with his browser, and the game can ask there in his name. That lasts over the
/// next starts: the token lies with the secrets of this device. Main thread only.
class NetworkSession final : public base::Object {
public:
    /// The service is a name that OutsideServices knows, and the scope is what the game wants to know of the player.
    NetworkSession(std::string service, std::string scope);

    /// Empty when there is none, or it has run out.
    std::string Token() const;
    /// Asks the player. Throws SignInException.
    Duskel::Async::Task<> SignInAsync();
    void SignOut();
    /// The request's address is a path of the service. Throws NetworkRefusal, also when nobody answers, and
    /// JsonException for what can't be read.
    Duskel::Async::Task<base::Json> AskAsync(base::HttpRequest request) const;

private:
    void Keep(std::string token, base::DateTime expires);

    const std::string m_service, m_scope;
    std::string m_token;
    base::DateTime m_expires;
};
