#pragma once

#include "async/Task.h"
#include "base/DateTime.h"

#include <optional>
#include <string>

// Players who log in with an account of an external service send a token or a signature of that service. The servers
// verify it, either by asking the service or by checking the signature. If this fails, the functions return nullopt or
// false, and usually log the reason. Change the settings only at start-up, before the first check.

namespace ZR_Core {

class VKVerificator {
public:
    static inline std::string OAuthUrl, ApiUrl; ///< without a trailing "/"
    static void Init(std::string appID, std::string appSecret);

    /// Returns the ID of the user that the token belongs to.
    static Duskel::Async::Task<std::optional<std::string>> GetVkIdByTokenAsync(std::string token);

private:
    static Duskel::Async::Task<std::string> RequestServiceTokenAsync();
    static Duskel::Async::Task<std::optional<std::string>> CheckAsync(std::string token, std::string serviceToken);
};

class FacebookVerificator {
public:
    static inline std::string GraphUrl; ///< without a trailing "/"
    static inline std::string AppID;    ///< of the game; tokens for other applications are rejected

    /// Returns the ID of the user that the token belongs to.
    static Duskel::Async::Task<std::optional<std::string>> GetFacebookIdByTokenAsync(std::string token);
};

class AppleVerificator {
public:
    static inline std::string Url;   ///< issuer of the tokens, without a trailing "/"; also the base URL of its keys
    static inline std::string AppID; ///< of the game

    struct Identity {
        std::string UserID;
        base::DateTime Expires; ///< can be in the past
    };
    /// Returns the user whom the identity token identifies.
    static Duskel::Async::Task<std::optional<Identity>> ReadIdentityTokenAsync(std::string token);
};

/// The Game Center data that a device sends to identify its player.
struct GameCenterAuth {
    std::string BundleId; ///< bundle of the application
    std::string GameCenterID;
    std::string Name;
    std::string PublicKeyUrl; ///< URL of the certificate for the signature
    std::string Signature;    ///< in Base64, like the salt
    std::string Salt;
    uint64_t Timestamp = 0;
};

class GameCenterVerificator {
public:
    static inline std::string BundleId;        ///< of the game
    static inline std::string CertificateHost; ///< the only host from which certificates are accepted
    static inline std::string Publisher;       ///< to whom the certificates must have been issued

    static Duskel::Async::Task<bool> ValidateSignatureAsync(GameCenterAuth auth);
};

}
