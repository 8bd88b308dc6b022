#pragma once

#include "core/utils/Singleton.h"
#include "services/analytics/Client.h"
#include "services/networks/ISocialNetworks.h"
#include "services/networks/NetworkSession.h"
#include "services/networks/SocialNetwork.h"

/// The player's account at Facebook. Main thread only.
class BXFacebook final : public BX::Core::Singleton<BXFacebook>,
                         public SocialNetwork,
                         public IFacebook,
                         public BX::Analytics::Client::IAppLinks {
public:
    template <class T = void> using Task = Duskel::Async::Task<T>;

    struct PlayerInfo {
        uint64_t IDLong = 0;
        std::string Name;
        std::string AvatarURI; ///< none when he has no picture of his own
        std::string ID() const { return base::ToText(IDLong); }
        RECORD(PlayerInfo)
    };
    std::optional<PlayerInfo> CurPlayerInfo; ///< none while he isn't logged in

    // ---- Who he is

    /// Asks him only when the last session has ended.
    void Login() override { BeginLogin(true); }
    void TryLogin() override { BeginLogin(false); }
    /// Asks him in any case.
    void ForceLogin() { BeginSignIn(); }
    void Logout() override;
    bool IsLoggedIn() const override { return CurPlayerInfo.has_value(); }
    void IsSessionValid(Handler<bool> answer) override { BeginCheck(std::move(answer)); }
    std::string AccessToken() const { return m_session->Token(); }
    Player CurrentPlayer() const override;

    // ---- What else he has there. These throw base::Exception.

    Task<PlayerInfo> RequestPlayerInfo();
    /// Those who play; at most as many as one answer has.
    Task<BXList<uint64_t>> RequestFriendsIDs();
    struct LongLivedToken {
        std::string Token;
        base::DateTime Expires;
    };
    /// For developers: players' programs don't have the secret.
    Task<LongLivedToken> ExtendAccessToken(std::string appID, std::string appSecret);

    // ---- Dialogs, which his browser shows. Their events tell how they end.

    ActionNative<const std::string&> EventGameDialogSucceeded; ///< with the result in JSON
    ActionNative<const std::string&> EventGameDialogFailed;
    void ShowShareDialog(const std::string& title, const std::string& description, const std::string& imageURL,
                         const std::string& contentURL);
    /// Invites friends. Long texts are cut.
    void ShowGameRequestDialog(const std::string& title, const std::string& message, bool onlyAppNonUsers);

    // ---- What others ask

    void LogEvent(const std::string& name, const EventParams& params) override { LogEvent(name, std::nullopt, params); }
    void LogEvent(const std::string& name, std::optional<float> valueToSum, const EventParams& params);
    void FetchDeferredAppLinkData(Handler<const Link&> onLink) override { BeginFetchLink(std::move(onLink)); }

private:
    using FireAndForget = Duskel::Async::FireAndForget;
    void Init() override;
    void DeInit() override;

    Task<base::Json> Graph(std::string path);
    Task<bool> CheckSessionAsync();
    FireAndForget BeginCheck(Handler<bool> answer);
    FireAndForget BeginLogin(bool mayAsk);
    FireAndForget BeginSignIn();
    FireAndForget BeginOpenSession();
    FireAndForget BeginShare(base::HttpForm fields);
    FireAndForget BeginGameRequest(base::HttpForm fields);
    FireAndForget BeginFetchLink(Handler<const Link&> onLink);
    void TellInvited(const base::Json& result);

    const base::Ref<NetworkSession> m_session = base::Make<NetworkSession>("facebook", "public_profile,user_friends");
    const BX::Core::Registered<IFacebook, IAppLinks> m_registered{*this};
};
