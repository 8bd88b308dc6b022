#pragma once

#include "core/events/Event.h"
#include "game/data/records/SocialRecords.h"
#include "protocol/AuthorizeType.h"

/// The player's account at another service, which can stand for his account here. Each service that this platform has
/// registers itself with Install.
class SocialNetwork {
public:
    virtual ~SocialNetwork() = default;
    using AuthorizeType = ZR_MultiplayerCore::AuthorizeType;

    /// Null where this platform doesn't have it.
    static base::Ref<SocialNetwork> Find(AuthorizeType type) {
        const auto found = s_all.find(type);
        return found == s_all.end() ? nullptr : found->second;
    }
    static void Install(AuthorizeType type, base::Ref<SocialNetwork> network) { s_all[type] = std::move(network); }
    static void Remove(AuthorizeType type) { s_all.erase(type); }

    /// The one who has logged in there.
    struct Player {
        std::string ID, Name, Token, AvatarURL;
        ZR_Core::GameCenterData GameCenter; ///< that service has no tokens
    };

    ActionNative<> EventUserLogined;
    ActionNative<const std::string&> EventUserLoginFailed; ///< with the reason
    ActionNative<> EventUserLoggedOut;
    /// Asks the player, if it has to. One of the events follows.
    virtual void Login() = 0;
    /// The same without a question: nothing happens when it would need one.
    virtual void TryLogin() = 0;
    virtual void Logout() = 0;
    virtual bool IsLoggedIn() const = 0;
    /// Whether the service still knows the player of the last time.
    virtual void IsSessionValid(Handler<bool> answer) = 0;
    virtual Player CurrentPlayer() const = 0;

private:
    static inline std::map<AuthorizeType, base::Ref<SocialNetwork>> s_all;
};

/// Sign in with Apple. Registered as SingletonManual of this interface where the platform has it.
struct IAppleAuthorization {
    struct Failure {
        int32_t Code = 0;
        std::string Description;
    };
    virtual ~IAppleAuthorization() = default;
    /// One of the handlers is called from a later Update.
    virtual void Login(Handler<const ZR_Core::AppleCredentialsData&> onSuccess, Handler<const Failure&> onFailure) = 0;
    virtual void Update() = 0;
    /// Shows the board for what went wrong.
    virtual void TellFailure(const Failure& failure) = 0;
};
