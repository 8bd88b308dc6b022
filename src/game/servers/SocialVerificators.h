#pragma once

#include "async/Task.h"
#include "base/DateTime.h"

#include <optional>
#include <string>

// A player who logs in with an account of another service brings a token or a signature of that service. Servers ask
// the service itself, or check its signature, whose it is. What can't be confirmed gives none, and the log tells why.
// The settings are for the start, before the first check.

namespace ZR_Core {

class VKVerificator {
public:
    static inline std::string OAuthUrl, ApiUrl; ///< without a "/" at the end
    static void Init(std::string appID, std::string appSecret);

    /// The id of the user who has the token.
    static Duskel::Async::Task<std::optional<std::string>> GetVkIdByTokenAsync(std::string token);

private:
    static Duskel::Async::Task<std::string> RequestServiceTokenAsync();
    static Duskel::Async::Task<std::optional<std::string>> CheckAsync(std::string token, std::string serviceToken);
};

class FacebookVerificator {
public:
    static inline std::string GraphUrl; ///< without a "/" at the end
    static inline std::string AppID;    ///< the game's. Tokens for other applications prove nothing here.

    /// The id of the user who has the token.
    static Duskel::Async::Task<std::optional<std::string>> GetFacebookIdByTokenAsync(std::string token);
};

class AppleVerificator {
public:
    static inline std::string Url; ///< who must have issued the tokens; its keys are below it. Without a "/" at the end
    static inline std::string AppID; ///< the game's

    struct Identity {
        std::string UserID;
        base::DateTime Expires; ///< it may have
    };
    /// Whom the identity token names.
    static Duskel::Async::Task<std::optional<Identity>> ReadIdentityTokenAsync(std::string token);
};

/// What a device has from Game Center to prove who plays on it.
struct GameCenterAuth {
    std::string BundleId; ///< of the application
    std::string GameCenterID;
    std::string Name;
    std::string PublicKeyUrl; ///< where the certificate lies that belongs to the signature
    std::string Signature;    ///< in Base64, like the salt
    std::string Salt;
    uint64_t Timestamp = 0;
};

class GameCenterVerificator {
public:
    static inline std::string BundleId;        ///< of the game
    static inline std::string CertificateHost; ///< the only one from which certificates are taken
    static inline std::string Publisher;       ///< to whom they must be issued

    static Duskel::Async::Task<bool> ValidateSignatureAsync(GameCenterAuth auth);
};

}
