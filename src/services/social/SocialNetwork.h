#pragma once

#include "core/events/Event.h"
#include "game/data/records/SocialRecords.h"
#include "protocol/AuthorizeType.h"

/// The player's account at another service, such as Facebook, with which they can log in to the game. Each service that
/// this platform supports registers itself with Install.
class SocialNetwork {
public:
    virtual ~SocialNetwork() = default;
    using AuthorizeType = ZR_MultiplayerCore::AuthorizeType;

    /// Null if this platform doesn't support the service.
    static base::Ref<SocialNetwork> Find(AuthorizeType type) {
        const auto found = s_all.find(type);
        return found == s_all.end() ? nullptr : found->second;
    }
    static void Install(AuthorizeType type, base::Ref<SocialNetwork> network) { s_all[type] = std::move(network); }
    static void Remove(AuthorizeType type) { s_all.erase(type); }

    /// The logged-in user.
    struct Player {
        std::string ID, Name, Token, AvatarURL;
        ZR_Core::GameCenterData GameCenter; ///< only set for Game Center, which has no tokens
    };

    ActionNative<> EventUserLogined;
    ActionNative<const std::string&> EventUserLoginFailed; ///< passes the reason
    ActionNative<> EventUserLoggedOut;
    /// Asks the player to sign in if necessary. Raises one of the events.
    virtual void Login() = 0;
    /// Logs in without asking the player; does nothing if that isn't possible.
    virtual void TryLogin() = 0;
    virtual void Logout() = 0;
    virtual bool IsLoggedIn() const = 0;
    /// Checks whether the service still accepts the last session.
    virtual void IsSessionValid(Handler<bool> answer) = 0;
    virtual Player CurrentPlayer() const = 0;

private:
    static inline std::map<AuthorizeType, base::Ref<SocialNetwork>> s_all;
};

/// Sign in with Apple. Registered as SingletonManual of this interface if the platform supports it.
struct IAppleAuthorization {
    struct Failure {
        int32_t Code = 0;
        std::string Description;
    };
    virtual ~IAppleAuthorization() = default;
    /// Calls one of the handlers in a later frame.
    virtual void Login(Handler<const ZR_Core::AppleCredentialsData&> onSuccess, Handler<const Failure&> onFailure) = 0;
    virtual void Update() = 0; ///< called in each frame
    /// Shows the message board for the error.
    virtual void ShowFailure(const Failure& failure) = 0;
};
