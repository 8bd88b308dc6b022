#pragma once

#include "base/Bytes.h"
#include "base/Enum.h"
#include "services/social/SocialNetwork.h"

#include <variant>

/// The credentials that the player gets from Sign in with Apple.
struct AppleCredential {
    /// The player has used a password that the device has saved.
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

/// Sign in with Apple: converts the data of the platform for the game.
struct AuthorizationUtils {
    /// Resets and fills the record, then returns it.
    static ZR_Core::AppleCredentialsData& FromCredentials(ZR_Core::AppleCredentialsData& record,
                                                          const AppleCredential& credential);
    /// Shows the player an error message, unless they have cancelled the login.
    static void HandleAppleLoginError(const IAppleAuthorization::Failure& error);

    // Error codes from Apple.
    static constexpr int32_t Unknown = 1000, Canceled = 1001, Failed = 1004;
};
