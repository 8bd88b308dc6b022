/*
 * Passes invitations reported by the social networks on to the host and takes the number of
 * invites from its answer. Init makes the subscriptions and DeInit ends them.
 */
#include "client/village/InvitedSocialFriendsControllerClient.h"

#include "client/connection/OnlineVillage.h"
#include "protocol/metagame/InvitationCommands.h"
#include "services/social/ISocialNetworks.h"

using namespace ZR_MultiplayerCore;
using BX::Core::SingletonManual;

void InvitedSocialFriendsControllerClient::Init(VillageSessionBase& session) {
    InvitedSocialFriendsControllerBase::Init(session);
    // The session must be an OnlineVillage, as the cast isn't checked. It is held by reference and
    // must outlive the subscriptions. The list is a pointer to a member, so one function can fill
    // either network's list.
    const auto notify = [&client = static_cast<OnlineVillage&>(session)](auto list, const auto& users) {
        auto message = BX::Network::CmdDesc::Get<CmdInvitedSocialFriendsDesc>();
        for (const auto user : users) ((*message).*list).Add(user);
        client.SendToHost(std::move(message));
    };
    // Without an instance of a network, there is nothing to listen to.
    if (const auto facebook = SingletonManual<IFacebook>::Instance())
        m_subscriptions.Add(facebook->EventGameDialogAppRequestSucceeded,
                            [=](const std::string&, const BXList<uint64_t>& users) {
                                notify(&CmdInvitedSocialFriendsDesc::InvitesFacebook, users);
                            });
    if (const auto vk = SingletonManual<IVK>::Instance())
        m_subscriptions.Add(vk->EventInviteSucceded, [=](int64_t user) {
            // This event reports one user at a time, hence the list of one.
            notify(&CmdInvitedSocialFriendsDesc::InvitesVK, std::initializer_list<int64_t>{user});
        });
    m_subscriptions.Add(CmdInvitedSocialFriendsAnswer::EventExecute,
                        [this](const auto& answer) { SetInvitesCount(answer->InvitesCount); });
}

void InvitedSocialFriendsControllerClient::DeInit() {
    m_subscriptions.Clear();
    InvitedSocialFriendsControllerBase::DeInit();
}
