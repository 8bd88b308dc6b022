#pragma once

#include "base/Bytes.h"
#include "services/networks/BXSocialNetwork.h"
#include "services/networks/ISocialNetworks.h"

/// Somebody at VK, as it answers.
struct VkUserEntry {
    int64_t Id = 0;
    std::string FirstName, LastName, Photo200, Photo100;
    RECORD(VkUserEntry)
};

/// The player's account at VK.
class BXVK final : public BXSocialNetwork<BXVK>, public IVK {
public:
    static constexpr const char* Name = "VK";
    static constexpr const char* SessionProbe = "method/users.get?&v=5.50";
    BXVK() : BXSocialNetwork(AuthorizeType::Vkontakte, "vk", "friends,wall") {}

    /// Whether he is logged in as this one. Somebody else isn't logged in any more.
    Task<bool> IsUserValid(std::string userID);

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

    const char* InviteType() const { return TestFriendInvitesToNotApprovedApp ? "request" : "invite"; }
    template <class T> Task<T> Call(std::string method, const char* complaint) const;
    FireAndForget BeginPost(base::HttpForm form);

    const BX::Core::Registered<IVK> m_registered{*this};
};
