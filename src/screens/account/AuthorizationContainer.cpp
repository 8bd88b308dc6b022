/*
 * Leads the player through login and registration. It follows the current host search, shows
 * panels when that search needs input, and passes credentials from a social network or Apple to
 * it. The search reports failures back through events, which end in a message board, an automatic
 * registration or an offer to create a village. Three groups of subscriptions have different
 * lifetimes: the container, one host search, and one attempt with a social network. Input is
 * blocked while an answer is awaited, so the handlers of the outcomes have to unblock it.
 */
#include "screens/account/AuthorizationContainer.h"

#include "app/launch/ZRApplication.h"
#include "app/loading/LoadingScreen.h"
#include "app/profile/Profile.h"
#include "base/Describe.h"
#include "client/connection/ApiGateway.h"
#include "client/connection/MultiPlayerManager.h"
#include "client/connection/MultiplayerHelper.h"
#include "game/data/util/ZRStringUtils.h"
#include "logging/AotLog.h"
#include "screens/account/AuthorizationPanels.h"
#include "screens/shared/Refusals.h"
#include "services/social/SocialNetwork.h"
#include "services/support/NewPlayerLog.h"
#include "ui/manager/UIManager.h"

namespace ZR_Client::UI::Authorization {

using Aldermoor::Logging::AotLog;
using MultiPlayerAsync::FindHostController;
using ZR_Core::Utils::ZRStringUtils;
using ZR_MultiplayerCore::AuthorizeType;

DESCRIBE(AuthorizationContainer, Base<PanelContainer>, m_authorizationScreenPath, m_lockCollider)
static const bool isRegistered = UIManager::AuthorizationContainer.RegisterClass<AuthorizationContainer>();

static AuthenticationSettings& Account() { return Profile::Instance().AuthenticationSettings; }
static void Save() { Profile::Instance().SaveAuthenticationSettings(); }
// Does nothing if the loading screen hasn't been created, so handlers can call it in either state.
static void HideLoadingScreen() {
    if (LoadingScreen::Inited()) LoadingScreen::Instance().HideLoadingScreenView();
}

// Requires a current host search that is a login. The cast to a reference throws std::bad_cast for
// another kind of search, so call this only while a login is in progress.
FindHostController& AuthorizationContainer::CurrentLogin() {
    return dynamic_cast<FindHostController&>(*MultiPlayerManager::Instance().FindHostController());
}

// ---- Start and end

void AuthorizationContainer::Init(engine::Handle<engine::Camera> camera) {
    // Loads the background now but keeps it inactive. OnStartShowPanelAsync activates and
    // initializes it when the first panel appears, so a player who is logged in without a panel
    // doesn't see it.
    m_authorizationAnimatedScreen =
        AssetProvider::Instance().LoadSceneObject<AuthorizationAnimatedScreen>(m_authorizationScreenPath);
    auto& screen = m_authorizationAnimatedScreen->GetObject();
    screen.SetParent(&GetObject());
    screen.SetActive(false);
    ZRPanelContainer::Init(camera);
    auto& servers = MultiPlayerManager::Instance();
    m_subscriptions.Add(servers.EventFindHostControllerCreated,
                        Method<&AuthorizationContainer::OnFindHostControllerCreated>(this));
    m_subscriptions.Add(servers.EventFindHostControllerDestroyed,
                        Method<&AuthorizationContainer::OnFindHostControllerDestroyed>(this));
    // The search may have been created before this container, in which case the event has already
    // passed. Calling the handler directly makes up for it.
    if (const auto& search = servers.FindHostController()) OnFindHostControllerCreated(*search);
}

// Ignores searches that aren't logins, since they lack the events needed here.
void AuthorizationContainer::OnFindHostControllerCreated(Search& search) {
    auto* const login = dynamic_cast<FindHostController*>(&search);
    if (!login) return;
    m_loginSubscriptions.Add(login->EventShowEmailActivation,
                             Method<&AuthorizationContainer::OnShowEmailActivation>(this));
    m_loginSubscriptions.Add(login->EventAuthorizationFailed,
                             Method<&AuthorizationContainer::OnAuthorizationFailed>(this));
    m_loginSubscriptions.Add(login->EventRegistrationFailed,
                             Method<&AuthorizationContainer::OnRegistrationFailed>(this));
    m_loginSubscriptions.Add(login->EventEmailChanged, Method<&AuthorizationContainer::OnEmailChanged>(this));
    // Once the connection is lost, a late result from a social network couldn't be passed on, so
    // this stops listening for it.
    m_loginSubscriptions.Add(login->EventMasterServerClientConnectionLost, [this] { m_networkSubscriptions.Clear(); });
}

// Removes the subscriptions first, so that no event reaches the container while its panels are
// being taken down.
void AuthorizationContainer::DeInit() {
    m_networkSubscriptions.Clear();
    m_subscriptions.Clear();
    m_loginSubscriptions.Clear();
    if (CurrentPanel()) HidePanel();
    ZRPanelContainer::DeInit();
    // The background needs DeInit only if a panel was shown and Init has run. The exchange also
    // resets the flag, so Tick and a second DeInit leave the destroyed object alone.
    if (std::exchange(m_authorizationAnimatedScreenInited, false)) {
        m_authorizationAnimatedScreen->DeInit();
        engine::DestroyNow(m_authorizationAnimatedScreen->GetObject());
    }
    // A login may have been waiting for an answer with input blocked.
    UIManager::UnblockUI();
}

void AuthorizationContainer::Tick() {
    ZRPanelContainer::Tick();
    if (m_authorizationAnimatedScreenInited) m_authorizationAnimatedScreen->Tick();
}

// ---- Panels

void AuthorizationContainer::ShowPanel(std::string_view panelName) {
    // The name is the last part of a template path. For example, "AuthorizationPanel" opens
    // templates/scripts/ui/panels/AuthorizationContainer/AuthorizationPanel.
    ShowPanel(GetPanelGetter("templates/scripts/ui/panels/AuthorizationContainer/" + std::string(panelName)));
}

void AuthorizationContainer::OnStartShowPanelAsync() {
    ZRPanelContainer::OnStartShowPanelAsync();
    // Stays active until OnFinishShowPanelAsync, also for an aborted transition. This must precede
    // the return below, because later panels need it too.
    if (m_lockCollider) m_lockCollider->SetActive(true);
    // Sets the flag and returns if it was already set, so the background is initialized once and
    // shared by the panels that follow.
    if (std::exchange(m_authorizationAnimatedScreenInited, true)) return;
    m_authorizationAnimatedScreen->GetObject().SetActive(true);
    m_authorizationAnimatedScreen->Init(*UIManager::Instance().UICamera());
}

void AuthorizationContainer::OnFinishShowPanelAsync(bool isAborted) {
    ZRPanelContainer::OnFinishShowPanelAsync(isAborted);
    if (m_lockCollider) m_lockCollider->SetActive(false);
}

bool AuthorizationContainer::IsLogInPanelShown() const { return dynamic_cast<const LogInPanel*>(CurrentPanel().Get()); }

// Returns false if it had to open the first panel itself. OnAuthorizationFailed uses this to tell
// a failed automatic login from one that the player started in a panel.
bool AuthorizationContainer::EnsurePanelShown() {
    if (IsActive()) return true;
    ShowPanel("AuthorizationPanel");
    return false;
}

// ---- Logins with other services

namespace {

/// The boards and profile setting of a social network.
struct Network {
    // Link points to the setting with the player's account in this network. It is empty as long as
    // none is linked.
    AuthorizeType Type;
    const char* Name;
    UIMessageBoardType LoginProblem, RegistrationProblem;
    std::string AuthenticationSettings::*Link;
};
using enum UIMessageBoardType;
// Apple isn't listed because it has its own path through LoginAppleID.
const Network Networks[] = {
    {AuthorizeType::Facebook, "Facebook", FacebookAuthorizationProblem, FacebookRegistrationProblem,
     &AuthenticationSettings::PlayerFacebook},
    {AuthorizeType::Vkontakte, "VK", VKAuthorizationProblem, VKRegistrationProblem, &AuthenticationSettings::PlayerVK},
    {AuthorizeType::GameCenter, "GameCenter", GameCenterAuthorizationProblem, GameCenterRegistrationProblem,
     &AuthenticationSettings::PlayerGameCenter},
};

// Throws for a type without a row, so a new network needs one before Login can be used with it.
const Network& GetNetwork(AuthorizeType type) {
    const auto* const found = std::ranges::find(Networks, type, &Network::Type);
    if (found == std::end(Networks)) throw base::ArgumentException("Unknown social network " + base::EnumText(type));
    return *found;
}

}

// Opens the panel in all cases, then starts the external login by itself if the type has one. For
// PlayerEmail, or a network that isn't available, the player continues in the panel.
void AuthorizationContainer::OnLoginNeeded(AuthorizeType type) {
    m_registered = true; // only means that the player has been asked to log in
    EnsurePanelShown();
    HideLoadingScreen();
    if (type == AuthorizeType::Apple)
        LoginAppleID();
    else if (type != AuthorizeType::PlayerEmail && SocialNetwork::Find(type))
        Login(type);
}

void AuthorizationContainer::Login(AuthorizeType type) {
    const auto network = SocialNetwork::Find(type);
    if (!network) return;
    // Drops the handlers of an earlier attempt. Otherwise one result would be handled twice after
    // the player tries again.
    m_networkSubscriptions.Clear();
    m_networkSubscriptions.Add(network->EventUserLogined, [this, type] { OnNetworkLogined(type); });
    m_networkSubscriptions.Add(network->EventUserLoginFailed,
                               [this, type](const std::string& error) { OnNetworkLoginFailed(type, error); });
    // The handlers are in place before Login is called, so a result that arrives during the call
    // isn't missed. Both of them deal with this block.
    UIManager::BlockUI(UISpin::Mode::Immediate, /*isLocked*/ true);
    network->Login();
}

/// Blocks input until the master server answers. Login has already blocked it, but the message board for signing in
/// unblocks it.
void AuthorizationContainer::OnNetworkLogined(AuthorizeType type) {
    UIManager::BlockUI(UISpin::Mode::Immediate, /*isLocked*/ true);
    LogNewPlayerEvent(base::Format("On{0}Logined", GetNetwork(type).Name));
    // The attempt is over, so further events from the network must not authorize again.
    m_networkSubscriptions.Clear();
    const auto player = SocialNetwork::Find(type)->CurrentPlayer();
    // Facebook and VK identify the player by ID and token, Game Center by its own data. The
    // outcome arrives later through the events of the host search.
    if (type == AuthorizeType::Facebook) CurrentLogin().AuthorizeAccountByFacebook(player.ID, player.Token);
    if (type == AuthorizeType::Vkontakte) CurrentLogin().AuthorizeAccountByVK(player.ID, player.Token);
    if (type == AuthorizeType::GameCenter) CurrentLogin().AuthorizeAccountByGameCenter(player.GameCenter);
}

void AuthorizationContainer::OnNetworkLoginFailed(AuthorizeType type, const std::string& error) {
    const Network& network = GetNetwork(type);
    LogNewPlayerEvent(base::Format("On{0}LoginFailed", network.Name));
    m_networkSubscriptions.Clear();
    UIManager::UnblockUI(/*unlock*/ true);
    AotLog::Error("{Error}", error);
    // An account that is already linked keeps its setting, so the next start can try the same
    // network again.
    if ((Account().*network.Link).empty()) { // undoes what AuthorizationPanel saved when the player chose the network
        Account().AvailableAuthorizeServices = {};
        Save();
    }
    UIMessageBoard::Instance().ShowMessage(network.LoginProblem, {.Args = {error}});
}

void AuthorizationContainer::LoginAppleID() {
    const auto apple = BX::Core::SingletonManual<IAppleAuthorization>::Instance();
    if (!apple) return;
    UIManager::BlockUI(UISpin::Mode::Immediate, /*isLocked*/ true);
    // Shared by both outcomes. It replaces the stored services instead of adding to them, so a
    // failure leaves no service and empty credentials.
    const auto saveResult = [](AuthorizeType logins, const ZR_Core::AppleCredentialsData& credentials) {
        UIManager::UnblockUI(/*unlock*/ true);
        Account().AvailableAuthorizeServices = logins;
        Account().AppleCredentialsData = credentials;
        Save();
    };
    apple->Login(
        [saveResult](const ZR_Core::AppleCredentialsData& credentials) {
            AotLog::Warning("Sign in with Apple successful: {User}", credentials.AppleUserId);
            // Must come before the authorization: if the server has no account for this user,
            // RegisterAutomatically takes the credentials from the saved settings.
            saveResult(AuthorizeType::Apple, credentials);
            CurrentLogin().AuthorizeAccountByAppleID(credentials);
        },
        [saveResult](const IAppleAuthorization::Failure& failure) {
            AotLog::Warning("Sign in with Apple failed: {Code}-{Description}", failure.Code, failure.Description);
            // Removes the choice of Apple, so that it isn't kept after a failed or cancelled
            // login.
            saveResult({}, {});
            BX::Core::SingletonManual<IAppleAuthorization>::Instance()->ShowFailure(failure);
        });
}

// ---- Failed logins

namespace {

/// A message whose board has a different name. Without a board, the message isn't shown.
struct FailureBoard {
    TextMessage Message;
    // Empty for messages that are deliberately not shown.
    std::optional<UIMessageBoardType> Board;
    bool HasMessageArgument = false;
};
// Messages without a row aren't silent: ShowFailure passes them to ShowServerError. To suppress a
// message, give it a row without a board.
const FailureBoard FailureBoards[] = {
    {TextMessage::FacebookTokenNotVerified, FacebookAuthorizationProblem, true},
    {TextMessage::FacebookIdNotEqual, FacebookAuthorizationProblem, true},
    {TextMessage::VKTokenNotVerified, VKAuthorizationProblem, true},
    {TextMessage::VKIdNotEqual, VKAuthorizationProblem, true},
    {TextMessage::GameCenterNotVerified, GameCenterAuthorizationProblem, true},
    {TextMessage::AppleUserAlreadyRegisteredWithSameId, AppleIDAuthorizationFailed, true},
    {TextMessage::AppleIdentityTokenIsNotValid, AppleIDAuthorizationFailed, true},
    {TextMessage::AppleIdentityTokenExpired, AppleIDAuthorizationFailed, true},
    {TextMessage::AppleAuthorizationCodeExpired, AppleIDAuthorizationFailed, true},
    // There is a board type with this name, but it has no row in BoardTypes.cpp.
    {TextMessage::AppleAuthorizationCodeIsNotValid, AppleIDAuthorizationFailed, true},
    {TextMessage::AccountDeleted, AuthorizationFailedAccountDeleted},
    {TextMessage::NoSuchPlayerID, AuthorizationFailedNoSuchPlayerID},
    {TextMessage::EmailNotRegistered, {}}, // LogInPanel offers a new account instead
    {TextMessage::NoSuchZlID, {}},
    {TextMessage::TokenIsExpired, {}},
    {TextMessage::TokenIsNotValid, {}},
};

// There are three outcomes. NoSuchZlID has a row without a board and shows nothing, AccountDeleted
// shows its board without arguments, and VKIdNotEqual shows the VK board with the message's name
// as the argument.
void ShowFailure(TextMessage message) {
    const auto* const notice = std::ranges::find(FailureBoards, message, &FailureBoard::Message);
    if (notice == std::end(FailureBoards)) return ShowServerError(message);
    if (!notice->Board) return;
    MessageBoardRequest request;
    if (notice->HasMessageArgument) request.Args = {base::EnumText(message)};
    UIMessageBoard::Instance().ShowMessage(*notice->Board, std::move(request));
}

/// Removes a service that no longer supports logins.
void RemoveAvailableService(AuthorizeType type) {
    auto& available = Account().AvailableAuthorizeServices;
    // The services are flags in one number. If 6 were stored and the type had the value 2, 6 & ~2
    // would leave 4. Removing a flag that isn't set changes nothing.
    available = AuthorizeType(int32_t(available) & ~int32_t(type));
    Save();
}

}

/// Creates a game account for a player who has logged in with another service for the first time.
void AuthorizationContainer::RegisterAutomatically(TextMessage message) {
    // OnAuthorizationFailed calls this for two messages, one from Apple and one from Facebook. The
    // player isn't asked.
    LogNewPlayerEvent(base::Format("AuthorizationContainer_OnAuthorizationFailed_{0}_yes", base::EnumText(message)));
    UIMessageBoard::Instance().HidePanel();
    UIManager::BlockUI(UISpin::Mode::Immediate);
    const auto& account = Account();
    // The player doesn't choose or see a password here, but both registrations take one.
    const std::string password = ZRStringUtils::RandomPassword();
    if (message == TextMessage::AppleUserAccountDoesNotExist)
        return CurrentLogin().RegisterAccountApple(account.PlayerName, password, account.AppleCredentialsData);
    // What isn't Apple is treated as Facebook, so another service would need its own branch. If
    // the network isn't available, an empty player is used.
    const auto network = SocialNetwork::Find(AuthorizeType::Facebook);
    const auto player = network ? network->CurrentPlayer() : SocialNetwork::Player();
    CurrentLogin().RegisterAccountFacebook(account.PlayerName, password, player.ID, player.Token, player.AvatarURL);
}

/// Asks before creating a village, because it won't be linked to the service that the player has logged in with.
static void OfferNewVillage(UIMessageBoardType board) {
    // The callback looks up the current login when the button is pressed, not when the board
    // opens, so a login must still be in progress then.
    UIMessageBoard::Instance().ShowMessage(board, [] {
        UIMessageBoard::Instance().HidePanel();
        UIManager::BlockUI(UISpin::Mode::Immediate);
        AuthorizationContainer::CurrentLogin().RegisterAccount();
    });
}

void AuthorizationContainer::OnAuthorizationFailed(TextMessage message) {
    AotLog::Warning("Authorization: OnAuthorizationFailed!");
    // Returns before unblocking, so that neither a panel nor a board appears between the failed
    // login and the registration.
    if (message == TextMessage::AppleUserAccountDoesNotExist || message == TextMessage::FacebookAccoundNotExist)
        return RegisterAutomatically(message);
    UIManager::UnblockUI(/*unlock*/ true);
    HideLoadingScreen();
    // Must be evaluated before the boards below, because the panel is active afterwards in either
    // case.
    const bool wasShown = EnsurePanelShown();
    AotLog::Warning(wasShown ? "Authorization: Not showing panel after fail!"
                             : "Authorization: Showing panel after fail!");
    // The two deprecation messages also reach ShowFailure below. Having no row there, they are
    // shown as server errors after the service has been removed.
    if (message == TextMessage::GameCenterDeprecated) RemoveAvailableService(AuthorizeType::GameCenter);
    if (message == TextMessage::VkDeprecated) RemoveAvailableService(AuthorizeType::Vkontakte);
    auto& boards = UIMessageBoard::Instance();
    // If the player has just typed the password in a panel, this case is skipped and ShowFailure
    // handles the message.
    if (message == TextMessage::WrongPassword && !wasShown)
        boards.ShowMessage(AuthorizationFailedWrongPassword); // the saved password is no longer valid
    else if (message == TextMessage::YouAccountBanned)
        MultiplayerHelper::ShowRestartBoard(YouAccountBanned, {ApiGateway::Url("support")});
    else if (message == TextMessage::InvalidZlTimestamp)
        MultiplayerHelper::ShowRestartBoard(InvalidZlTimestamp);
    else if (message == TextMessage::VKAccoundNotExist)
        OfferNewVillage(RegisterNewAccountVK);
    else if (message == TextMessage::GameCenterAccountNotExist)
        OfferNewVillage(RegisterNewAccountGameCenter);
    else
        ShowFailure(message);
}

void AuthorizationContainer::OnRegistrationFailed(TextMessage message) {
    UIManager::UnblockUI();
    HideLoadingScreen();
    EnsurePanelShown();
    const auto showProblem = [&](UIMessageBoardType board) {
        UIMessageBoard::Instance().ShowMessage(board, {.Args = {base::EnumText(message)}});
    };
    // These messages also have rows in FailureBoards, but those name the boards for failed logins.
    // They are handled here so that the player reads about a registration; the rest can share
    // ShowFailure.
    switch (message) {
    case TextMessage::FacebookTokenNotVerified:
    case TextMessage::FacebookIdNotEqual: return showProblem(FacebookRegistrationProblem);
    case TextMessage::VKTokenNotVerified:
    case TextMessage::VKIdNotEqual: return showProblem(VKRegistrationProblem);
    case TextMessage::GameCenterNotVerified: return showProblem(GameCenterRegistrationProblem);
    default: return ShowFailure(message);
    }
}

void AuthorizationContainer::OnShowEmailActivation() {
    // Without this panel the login continues at once, since a missing template must not stop the
    // player.
    const auto panel = GetPanelGetter("templates/scripts/ui/panels/AuthorizationContainer/ConfirmEmailPanel");
    // The player has already been asked to log in, and can confirm the address later.
    if (m_registered || !panel) return CurrentLogin().StartFindHost();
    UIManager::UnblockUI();
    ShowPanel(panel);
    HideLoadingScreen();
}

void AuthorizationContainer::OnEmailChanged(TextMessage message) {
    // None means that the address was changed. With an error the search isn't started, and the
    // player stays where they are.
    if (message != TextMessage::None) return ShowServerError(message);
    // The search for a host starts when the player presses the button, so the notice about the
    // sent email can be read first.
    UIMessageBoard::Instance().ShowMessage(ConfirmationEmailSended, {.FirstButtonCallback =
                                                                         [] {
                                                                             UIMessageBoard::Instance().HidePanel();
                                                                             CurrentLogin().StartFindHost();
                                                                         },
                                                                     .Args = {Account().PlayerEmail}});
}

}
