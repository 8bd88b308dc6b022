#pragma once

#include "services/analytics/Client.h"
#include "services/social/BXSocialNetwork.h"
#include "services/social/ISocialNetworks.h"

/// The player's Facebook account.
class BXFacebook final : public BXSocialNetwork<BXFacebook>, public IFacebook, public BX::Analytics::Client::IAppLinks {
public:
    static constexpr const char* Name = "Facebook";
    static constexpr const char* SessionProbe = "graph/me";
    BXFacebook() : BXSocialNetwork(AuthorizeType::Facebook, "facebook", "public_profile,user_friends") {}

    // ---- Requests. These log errors and throw base::Exception.

    Task<PlayerInfo> RequestPlayerInfo();
    /// Friends who also play the game, limited to one page of results.
    Task<BXList<uint64_t>> RequestFriendsIDs();
    struct LongLivedToken {
        std::string Token;
        base::DateTime Expires;
    };
    /// For developers only: the players' version of the game doesn't have the secret.
    Task<LongLivedToken> ExtendAccessToken(std::string appID, std::string appSecret);

    // ---- Dialogs, which open in the browser and report their result with events.

    ActionNative<const std::string&> EventGameDialogSucceeded; ///< passes the result as JSON
    ActionNative<const std::string&> EventGameDialogFailed;
    void ShowShareDialog(const std::string& title, const std::string& description, const std::string& imageURL,
                         const std::string& contentURL);
    /// Invites friends. Long texts are truncated.
    void ShowGameRequestDialog(const std::string& title, const std::string& message, bool onlyAppNonUsers);

    // ---- Interfaces

    void LogEvent(const std::string& name, const EventParams& params) override { LogEvent(name, std::nullopt, params); }
    void LogEvent(const std::string& name, std::optional<float> valueToSum, const EventParams& params);
    void FetchDeferredAppLinkData(Handler<const Link&> onLink) override { BeginFetchLink(std::move(onLink)); }

private:
    using FireAndForget = Duskel::Async::FireAndForget;
    Task<base::Json> Graph(std::string path);
    FireAndForget BeginShare(base::HttpForm fields);
    FireAndForget BeginGameRequest(base::HttpForm fields);
    FireAndForget BeginFetchLink(Handler<const Link&> onLink);
    void NotifyFriendsInvited(const base::Json& result);

    const BX::Core::Registered<IFacebook, IAppLinks> m_registered{*this};
};
