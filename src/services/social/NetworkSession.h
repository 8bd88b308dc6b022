#pragma once

#include "async/Task.h"
#include "base/DateTime.h"
#include "base/HttpMessage.h"
#include "base/Json.h"

/// An error reported by a service.
class SocialNetworkException : public base::Exception {
public:
    SocialNetworkException(std::string code, std::string message)
        : Exception(std::move(message)), Code(std::move(code)) {}
    const std::string Code;
};

/// The player's session at a service, after signing in with the browser. The game can send requests on behalf of the
/// player. The session survives restarts of the game: the token is stored with the secrets of this device. Main thread
/// only.
class NetworkSession final : public base::Object {
public:
    /// `service` is a name in the settings of external services, `scope` the permissions that the game requests.
    NetworkSession(std::string service, std::string scope);

    /// Empty if there is no token or it has expired.
    std::string Token() const;
    /// Asks the player to sign in. Throws SignInException.
    Duskel::Async::Task<> SignInAsync();
    void SignOut();
    /// The URL of the request is a path of the service. Throws SocialNetworkException, also if there is no response,
    /// and JsonException if the response can't be parsed.
    Duskel::Async::Task<base::Json> RequestAsync(base::HttpRequest request) const;

private:
    void SaveToken(std::string token, base::DateTime expires);

    const std::string m_service, m_scope;
    std::string m_token;
    base::DateTime m_expires;
};
