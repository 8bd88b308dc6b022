/*
 * Sends a click down one of three paths: Facebook's own request dialog, a VK invite that runs as a
 * coroutine, or the account page when neither network is signed in. Facebook is checked first, so
 * it wins if the player is signed in to both. Only the VK path picks the friend itself and reports
 * its errors on the message board.
 */
#include "screens/friends/InviteFriendsButton.h"

#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "services/social/BXFacebook.h"
#include "services/social/BXVK.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/panels/PanelExtentions.h"
#include "ui/touch/Control.h"
#include "village/session/InvitedSocialFriendsControllerBase.h"

using ZR_MultiplayerCore::AuthorizeType;

DESCRIBE(InviteFriendsButton, Base<UIBehaviourBase>)

void InviteFriendsButton::OnInit() {
    GetObject().SetActive(MainManager::SocialEnable);
    m_subscriptions.Add(Control()->EventClick, Method<&InviteFriendsButton::OnClick>(this));
}

static bool IsSignedIn(AuthorizeType service) {
    const auto network = SocialNetwork::Find(service);
    // A service without a network object counts as not signed in.
    return network && network->IsLoggedIn();
}

void InviteFriendsButton::OnClick() {
    if (IsSignedIn(AuthorizeType::Facebook))
        BXFacebook::Instance().ShowGameRequestDialog(StringExt::Translate("invite_friends_title"),
                                                     StringExt::Translate("invite_friends_text"),
                                                     /*onlyAppNonUsers*/ true);
    else if (IsSignedIn(AuthorizeType::Vkontakte))
        PanelExtentions::ProcessTaskAsyc(*Panel(), InviteAtVK());
    else
        VillageSubpanels::Open([](auto& halves) { halves.ForceShowAccount(/*showWithMailArrow*/ false); });
}

Duskel::Async::Task<> InviteFriendsButton::InviteAtVK() {
    auto& vk = BXVK::Instance();
    std::string error;
    try {
        const auto friends = co_await vk.RequestFriendsForInvite(/*count*/ 0, /*offset*/ 0); // all of them
        // Leaving here also keeps the modulo below from dividing by zero.
        if (friends.empty()) co_return;
        const int32_t inviteCount = PlayerSession().InvitedSocialFriendsController->InvitesCount();
        // The invite count walks through the list and wraps at its end: with 3 friends and a count
        // of 7, 7 % 3 = 1 picks the second friend.
        const VkUserEntry& next = friends[inviteCount % friends.Count()];
        co_await vk.SendRequestInvite(next.Id, StringExt::Translate("invite_friends_text"), next.FirstName);
    } catch (const base::Exception& failure) {
        error = failure.Message();
    }
    if (!error.empty())
        UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::VKRequestFriendsForInviteProblem, {.Args = {error}});
}
