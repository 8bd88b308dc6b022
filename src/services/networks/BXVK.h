#pragma once

#include "base/Bytes.h"
#include "core/utils/Singleton.h"
#include "services/networks/ISocialNetworks.h"
#include "services/networks/NetworkSession.h"
#include "services/networks/SocialNetwork.h"

/// Somebody at VK, as it answers.
struct VkUserEntry {
    int64_t Id = 0;
    std::string FirstName, LastName, Photo200, Photo100;
    RECORD(VkUserEntry)
};

/// The player's account at VK. Main thread only.
class BXVK final : public BX::Core::Singleton<BXVK>, public SocialNetwork, public IVK {
public:
    template <class T = void> using Task = Duskel::Async::Task<T>;

    struct PlayerInfo {
        int64_t IDLong = 0;
        std::string Name, AvatarURI;
        std::string ID() const { return base::ToText(IDLong); }
        RECORD(PlayerInfo)
    };
    std::optional<PlayerInfo> CurPlayerInfo; ///< none while he isn't logged in

    // ---- Who he is

    /// Asks him only when the last session has ended.
    void Login() override { BeginLogin(true); }
    void TryLogin() override { BeginLogin(false); }
    void Logout() override;
    bool IsLoggedIn() const override { return CurPlayerInfo.has_value(); }
    void IsSessionValid(Handler<bool> answer) override { BeginCheck(std::move(answer)); }
    /// Whether he is logged in as this one. Somebody else isn't logged in any more.
    Task<bool> IsUserValid(std::string userID);
    std::string AccessToken() const { return m_session->Token(); }
    Player CurrentPlayer() const override;

    // ---- What else he has there. These throw NetworkRefusal; what can't be read has the code "9999".

    /// Friends who play already are asked for help, in place of invited.
    bool TestFriendInvitesToNotApprovedApp = false;

    Task<PlayerInfo> RequestPlayerInfo();
    Task<BXList<int64_t>> RequestFriendsIDs();
    /// Whom he can invite. All of them when the count is 0.
    Task<BXList<VkUserEntry>> RequestFriendsForInvite(int32_t count, int32_t offset);
    Task<> SendRequestInvite(int64_t userID, std::string text, std::string name);

    ActionNative<> EventShareDialogSucceeded;
    ActionNative<const std::string&> EventShareDialogFailed;
    /// Writes on his wall. VK makes description and picture itself from what the link leads to; `image` is a PNG of the
    /// game's own, or empty.
    void ShowShareDialog(const std::string& title, const std::string& description, const std::string& imageURL,
                         const std::string& contentURL, const base::Bytes& image);

private:
    using FireAndForget = Duskel::Async::FireAndForget;
    void Init() override;
    void DeInit() override;

    const char* InviteType() const { return TestFriendInvitesToNotApprovedApp ? "request" : "invite"; }
    Task<base::Json> Call(std::string method) const;
    Task<bool> CheckSessionAsync() const;
    FireAndForget BeginCheck(Handler<bool> answer);
    FireAndForget BeginLogin(bool mayAsk);
    FireAndForget BeginSignIn();
    FireAndForget BeginOpenSession();
    FireAndForget BeginPost(base::HttpForm form);

    const base::Ref<NetworkSession> m_session = base::Make<NetworkSession>("vk", "friends,wall");
    const BX::Core::Registered<IVK> m_registered{*this};
};
