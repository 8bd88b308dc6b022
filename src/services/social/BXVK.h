#pragma once

#include "base/Bytes.h"
#include "services/social/BXSocialNetwork.h"
#include "services/social/ISocialNetworks.h"

/// A VK user, as the service returns it.
struct VkUserEntry {
    int64_t Id = 0;
    std::string FirstName, LastName, Photo200, Photo100;
    RECORD(VkUserEntry)
};

/// The player's VK account.
class BXVK final : public BXSocialNetwork<BXVK>, public IVK {
public:
    static constexpr const char* Name = "VK";
    static constexpr const char* SessionProbe = "method/users.get?&v=5.50";
    BXVK() : BXSocialNetwork(AuthorizeType::Vkontakte, "vk", "friends,wall") {}

    /// True if the player is logged in as this user. Logs out any other user.
    Task<bool> IsUserValid(std::string userID);

    // ---- Requests. These throw SocialNetworkException; invalid responses have the code "9999".

    /// Sends help requests to friends who already play, instead of invitations to others.
    bool TestFriendInvitesToNotApprovedApp = false;

    Task<PlayerInfo> RequestPlayerInfo();
    Task<BXList<int64_t>> RequestFriendsIDs();
    /// Friends who can be invited. A count of 0 returns all of them.
    Task<BXList<VkUserEntry>> RequestFriendsForInvite(int32_t count, int32_t offset);
    Task<> SendRequestInvite(int64_t userID, std::string text, std::string name);

    // ---- Sharing. Failures don't throw exceptions, but raise EventShareDialogFailed.

    ActionNative<> EventShareDialogSucceeded;
    ActionNative<const std::string&> EventShareDialogFailed;
    /// Posts on the player's wall. VK creates the description and picture itself from the link. `image` is an
    /// additional PNG, or empty.
    void ShowShareDialog(const std::string& title, const std::string& description, const std::string& imageURL,
                         const std::string& contentURL, const base::Bytes& image);

private:
    using FireAndForget = Duskel::Async::FireAndForget;

    const char* InviteType() const { return TestFriendInvitesToNotApprovedApp ? "request" : "invite"; }
    template <class T> Task<T> Call(std::string method, const char* complaint) const;
    FireAndForget BeginPost(base::HttpForm form);

    const BX::Core::Registered<IVK> m_registered{*this};
};
