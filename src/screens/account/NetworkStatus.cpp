/*
 * Signs the player in to outside services and links those accounts to the game account. A click
 * runs Connect or Disconnect, depending on IsConnected. For a SocialNetwork, Connect logs in,
 * OnUserLoggedIn compares the network's player ID with the one in the profile and, if they differ,
 * SendLink asks the host, whose answer ends in OnLinked. Apple's login goes on to the host without
 * such a comparison. The results are kept in the profile's AuthenticationSettings. Input is
 * blocked while an answer is awaited, so each outcome has to unblock it.
 */
#include "screens/account/NetworkStatus.h"

#include "app/profile/Profile.h"
#include "app/texts/StringExt.h"
#include "app/utils/Assert.h"
#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/village/actions/AccountActions.h"
#include "logging/AotLog.h"
#include "protocol/metagame/Registration.h"
#include "screens/shared/Refusals.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/manager/UIManager.h"
#include "ui/touch/Control.h"

namespace ZR_Client::UI::Village {

using namespace ZR_MultiplayerCore;
using Aldermoor::Logging::AotLog;
using enum UIMessageBoardType;

DESCRIBE(SNStatusBehaviour, Base<UIBehaviourBase>, m_connectedStatus, m_disconnectedStatus)
DESCRIBE(NetworkStatusBehaviour, Base<SNStatusBehaviour>, m_note, m_action)
DESCRIBE(FacebookStatusBehaviour, Base<NetworkStatusBehaviour>)
DESCRIBE(GameCenterStatusBehaviour, Base<NetworkStatusBehaviour>)
DESCRIBE(AppleSignInStatusBehaviour, Base<SNStatusBehaviour>)
DESCRIBE(GooglePlusStatusBehaviour, Base<SNStatusBehaviour>)
DESCRIBE(ProfileSocialNetworksSubpanel, Base<VillageBuildingSubpanel>, _socialNetworkItems, m_states)

static AuthenticationSettings& Account() { return Profile::Instance().AuthenticationSettings; }

// ---- All services

void SNStatusBehaviour::OnInit() {
    // Shows the signed-out look until Refresh reads the real state when the item appears.
    if (m_connectedStatus) m_connectedStatus->SetActive(false);
    m_disconnectedStatus->SetActive(true);
    // Without the click subscription, an unsupported service can't reach Connect or Disconnect
    // through a click.
    if (!IsSupported()) return;
    m_subscriptions.Add(Control()->EventClick, Method<&SNStatusBehaviour::OnClick>(this));
    SubscribeToPanel();
}

void SNStatusBehaviour::Refresh() {
    const bool isConnected = IsConnected();
    if (m_connectedStatus) m_connectedStatus->SetActive(isConnected);
    m_disconnectedStatus->SetActive(!isConnected);
}

void SNStatusBehaviour::SetAvailable(AuthorizeType service, bool isAvailable) {
    auto& services = Account().AvailableAuthorizeServices;
    // The services are bit flags, so the others keep their value: removing 0b010 from 0b011 leaves
    // 0b001, and adding a flag that is already set changes nothing.
    services = isAvailable ? services | service : services & ~service;
    Profile::Instance().Save();
}

// ---- Social networks

bool NetworkStatusBehaviour::IsConnected() const {
    // Being logged in isn't enough: if the network's current player isn't the one stored in the
    // profile, the item counts as not connected, and a click starts linking.
    return Network().IsLoggedIn() && Account().*GetServiceInfo().Link == Network().CurrentPlayer().ID;
}

void NetworkStatusBehaviour::Connect() {
    UIManager::BlockUI(UISpin::Mode::Immediate);
    // There is no login to wait for in this case, so go straight to the step that follows it.
    if (Network().IsLoggedIn()) return OnUserLoggedIn();
    // Subscribe before calling Login, so that a result that arrives during the call isn't missed.
    m_linkSubscriptions.Add(Network().EventUserLogined, Method<&NetworkStatusBehaviour::OnUserLoggedIn>(this));
    m_linkSubscriptions.Add(Network().EventUserLoginFailed, Method<&NetworkStatusBehaviour::OnUserLoginFailed>(this));
    Network().Login();
}

/// The account stays linked while the player is signed out of the service.
void NetworkStatusBehaviour::Refresh() {
    SNStatusBehaviour::Refresh();
    // There are three cases. With no stored ID, the texts are "lbl_link" and "lbl_not_linked".
    // With a stored ID but no matching login, they are "lbl_sign_in" and "lbl_linked". When
    // connected, the note gives the player's name at the service.
    const bool isLinked = !(Account().*GetServiceInfo().Link).empty();
    if (m_action) m_action->SetText(StringExt::Translate(isLinked ? "lbl_sign_in" : "lbl_link"));
    if (m_note)
        m_note->SetText(IsConnected()
                            ? base::Format(StringExt::Translate("lbl_linked_to"), Network().CurrentPlayer().Name)
                            : StringExt::Translate(isLinked ? "lbl_linked" : "lbl_not_linked"));
}

void NetworkStatusBehaviour::Disconnect() {
    // The player may answer the board after this item is gone, so the callback holds a handle and
    // checks it before use.
    UIMessageBoard::Instance().ShowMessage(SignOutOfService, [self = engine::Handle(this)] {
        UIMessageBoard::Instance().HidePanel();
        if (self) self->SignOut();
    });
}

void NetworkStatusBehaviour::SignOut() {
    Network().Logout();
    // The stored ID stays in the profile. Signing in later with the same service account therefore
    // needs no new request to the host.
    SetAvailable(GetServiceInfo().Service, false);
    Refresh();
}

// Drops the handlers for the pending answer and lets the player use the screen again. Every way
// out of a login or link request passes through here.
void NetworkStatusBehaviour::StopWaiting() {
    m_linkSubscriptions.Clear();
    UIManager::UnblockUI();
}

void NetworkStatusBehaviour::OnUserLoggedIn() {
    // Removes the login handlers first, because SendLink adds the handler for the host's answer to
    // this same list.
    m_linkSubscriptions.Clear();
    const SocialNetwork::Player player = Network().CurrentPlayer();
    // An empty stored ID differs too, so a first link and a change of service account both go to
    // the host. If the IDs match, only the availability flag has to be set again.
    if (Account().*GetServiceInfo().Link != player.ID) {
        UIManager::BlockUI(UISpin::Mode::Immediate); // the board shown during the login has unblocked input
        return SendLink(player);
    }
    StopWaiting();
    SetAvailable(GetServiceInfo().Service, true);
    Refresh();
}

void NetworkStatusBehaviour::OnUserLoginFailed(const std::string& error) {
    StopWaiting();
    UIMessageBoard::Instance().ShowMessage(GetServiceInfo().Problem, {.Args = {error}});
}

void NetworkStatusBehaviour::OnLinked(TextMessage error, const std::string& id) {
    StopWaiting();
    if (error == TextMessage::None) {
        // Store the ID before calling SetAvailable, which saves the profile.
        Account().*GetServiceInfo().Link = id;
        SetAvailable(GetServiceInfo().Service, true);
    } else if (GetServiceInfo().LogoutErrors.Contains(error)) {
        // After the logout, the next click starts a new login, where the player can use another
        // account. With other errors the login is kept, so the next click goes straight to
        // SendLink.
        Network().Logout();
        if (error == TextMessage::GameCenterDeprecated) SetAvailable(GetServiceInfo().Service, false);
        ShowServerError(error);
    } else {
        UIMessageBoard::Instance().ShowMessage(GetServiceInfo().Problem, {.Args = {base::EnumText(error)}});
    }
    Refresh();
}

const NetworkStatusBehaviour::ServiceInfo& FacebookStatusBehaviour::GetServiceInfo() const {
    using enum TextMessage;
    // Created on the first call and shared by all items of this class, so the returned reference
    // stays valid.
    static const ServiceInfo info{AuthorizeType::Facebook,
                                  &AuthenticationSettings::PlayerFacebook,
                                  FacebookAuthorizationProblem,
                                  {FacebookIDAlreadyUsed, AccountAlreadyConnectedToAnotherFacebookID}};
    return info;
}
void FacebookStatusBehaviour::SendLink(const SocialNetwork::Player& player) {
    // Kept in m_linkSubscriptions, so that StopWaiting removes it once the answer has been
    // handled. Added before the request is sent.
    m_linkSubscriptions.Add(
        CmdLinkFacebookAnswer::EventExecute,
        [this](const base::Ref<CmdLinkFacebookAnswerDesc>& answer) { OnLinked(answer->Error, answer->FacebookID); });
    PlayerActions::LinkFacebook(player.ID, player.Token);
}

const NetworkStatusBehaviour::ServiceInfo& GameCenterStatusBehaviour::GetServiceInfo() const {
    using enum TextMessage;
    // GameCenterDeprecated has to be in this list, because OnLinked withdraws the service's
    // availability only inside the branch for logout errors.
    static const ServiceInfo info{
        AuthorizeType::GameCenter,
        &AuthenticationSettings::PlayerGameCenter,
        GameCenterAuthorizationProblem,
        {GameCenterIDAlreadyUsed, AccountAlreadyConnectedToAnotherGameCenterID, GameCenterDeprecated}};
    return info;
}
void GameCenterStatusBehaviour::SendLink(const SocialNetwork::Player& player) {
    m_linkSubscriptions.Add(CmdLinkGameCenterAnswer::EventExecute,
                            [this](const base::Ref<CmdLinkGameCenterAnswerDesc>& answer) {
                                OnLinked(answer->Error, answer->GameCenterID);
                            });
    PlayerActions::LinkGameCenter(player.GameCenter);
}

// ---- Sign in with Apple

static base::Ptr<IAppleAuthorization> Apple() { return BX::Core::SingletonManual<IAppleAuthorization>::Instance(); }

void AppleSignInStatusBehaviour::OnInit() {
    SNStatusBehaviour::OnInit();
    // Unlike the network items, which subscribe for each request, this one listens from the start,
    // so Connect adds no handler for the answer.
    if (IsSupported())
        m_subscriptions.Add(CmdLinkAppleAnswer::EventExecute, Method<&AppleSignInStatusBehaviour::OnAppleLinked>(this));
}

bool AppleSignInStatusBehaviour::IsSupported() const { return bool(Apple()); }

bool AppleSignInStatusBehaviour::IsConnected() const {
    // Relies on the profile alone: both the flag and a stored user ID are needed, and no login at
    // the service is checked.
    return HasAnyFlag(Account().AvailableAuthorizeServices, AuthorizeType::Apple) &&
           !Account().AppleCredentialsData.AppleUserId.empty();
}

void AppleSignInStatusBehaviour::Connect() {
    UIManager::BlockUI(UISpin::Mode::Immediate);
    // Success leaves input blocked, because the host still has to answer; OnAppleLinked then
    // unblocks it. Failure ends the exchange here. Neither callback uses this item.
    Apple()->Login(
        [](const ZR_Core::AppleCredentialsData& credentials) {
            AotLog::Warning("AppleSignInStatusBehaviour, sign in with Apple successful: {User}",
                            credentials.AppleUserId);
            PlayerActions::LinkApple(credentials);
        },
        [](const IAppleAuthorization::Failure& failure) {
            UIManager::UnblockUI();
            AotLog::Warning("AppleSignInStatusBehaviour, sign in with Apple failed {Code}-{Description}", failure.Code,
                            failure.Description);
            // Fetched again, as the service may no longer exist when the failure arrives.
            if (const auto apple = Apple()) apple->ShowFailure(failure);
        });
}

void AppleSignInStatusBehaviour::OnAppleLinked(const base::Ref<CmdLinkAppleAnswerDesc>& answer) {
    UIManager::UnblockUI();
    const bool isLinked = answer->Error == TextMessage::None;
    // A refusal also clears credentials stored earlier, after which IsConnected returns false.
    Account().AppleCredentialsData = isLinked ? answer->AppleCredentials : ZR_Core::AppleCredentialsData();
    if (isLinked) {
        SetAvailable(AuthorizeType::Apple, true);
        return Refresh();
    }
    // SetAvailable has already saved the profile on success, so only the refusal needs its own
    // save.
    Profile::Instance().Save();
    auto& boards = UIMessageBoard::Instance();
    switch (answer->Error) {
    case TextMessage::AppleUserAlreadyLinkedAnotherAccount:
        return boards.ShowMessage(AppleUserAlreadyLinkedAnotherAccount);
    case TextMessage::AppleUserAlreadyRegisteredWithSameId:
        return boards.ShowMessage(AppleUserAlreadyRegistredWithSameID);
    default: boards.ShowMessage(AppleIDAuthorizationFailedLinking, {.Args = {base::EnumText(answer->Error)}});
    }
}

// ---- Google+. The misspelt texts are old, and stay as they are.

void GooglePlusStatusBehaviour::Connect() { BX::Core::Engine::Assert::Throw("Connect in not implemented!", this); }
// Clicks don't lead here, since IsSupported returns false and OnInit then skips the click
// subscription.
void GooglePlusStatusBehaviour::Disconnect() {
    BX::Core::Engine::Assert::Throw("Disconnect in not implemented!", this);
}

// ---- List of services

void ProfileSocialNetworksSubpanel::OnInit() {
    bool hasAny = false;
    for (const auto& item : _socialNetworkItems) {
        // SocialEnable is a switch for the whole list: when it is off, every item is hidden and
        // the panel shows its Empty state.
        const bool isOffered = item->IsSupported() && MainManager::SocialEnable;
        item->GetObject().SetActive(isOffered);
        hasAny = hasAny || isOffered;
    }
    m_states->Show(hasAny ? PieceState::Ready : PieceState::Empty);
}

}
