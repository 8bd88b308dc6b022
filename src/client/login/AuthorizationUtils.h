#pragma once

#include "base/Bytes.h"
#include "base/Enum.h"
#include "services/networks/SocialNetwork.h"

#include <variant>

/// What the player proves himself with after he has signed in with Apple.
struct AppleCredential {
    /// The player has let the device fill in a password that it keeps for him.
    struct Keychain {
        std::string User, Password;
    };
    struct AppleID {
        INNER_ENUM(RealUserStatus, int32_t, Unsupported, Unknown, LikelyReal)
        base::Bytes AuthorizationCode, IdentityToken;
        RealUserStatus Status = RealUserStatus::Unsupported;
        std::string State, Email, FullName;
        BXList<std::string> Scopes;
    };
    std::string User;
    std::variant<std::monostate, Keychain, AppleID> Proof;
};

/// Sign in with Apple, between the platform and the game.
struct AuthorizationUtils {
    /// Fills the record anew, and gives it back.
    static ZR_Core::AppleCredentialsData& FromCredentials(ZR_Core::AppleCredentialsData& record,
                                                          const AppleCredential& credential);
    /// Tells the player what went wrong, unless he has cancelled it himself.
    static void HandleAppleLoginError(const IAppleAuthorization::Failure& error);

    // Codes of Apple.
    static constexpr int32_t Unknown = 1000, Canceled = 1001, Failed = 1004;
};
