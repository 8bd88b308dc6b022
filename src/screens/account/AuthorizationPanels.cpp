/*
 * Drives the login panels, from choosing a way to log in to sending a name and password or reading
 * the licence. Clicks go to the current login or to AuthorizationContainer, which also switches
 * panels. LogInPanel hears the answers as events, but only between Show and Hide. Its log-in click
 * blocks the UI and the answer handlers unblock it, except while a newer balance has to be loaded
 * first. An address that can't be logged in leads to an offer to register it with the text already
 * typed.
 */
#include "screens/account/AuthorizationPanels.h"

#include "app/profile/Profile.h"
#include "base/Describe.h"
#include "base/Format.h"
#include "base/Text.h"
#include "client/IMainManagerClient.h"
#include "game/data/util/ZRStringUtils.h"
#include "logging/AotLog.h"
#include "screens/account/AuthorizationContainer.h"
#include "screens/account/Fields.h"
#include "screens/shared/Refusals.h"
#include "services/analytics/IAnalytics.h"
#include "services/social/SocialNetwork.h"
#include "services/support/NewPlayerLog.h"
#include "ui/manager/UIManager.h"
#include "ui/touch/Control.h"

namespace ZR_Client::UI::Authorization {

using Aldermoor::Logging::AotLog;
using Container = AuthorizationContainer;
using ZR_MultiplayerCore::AuthorizeType;

// Buttons held as members get their handlers in OnInit. OnForgotPassword has no such subscription;
// it is exposed through OPERATION in the LogInPanel entry, so keep the two in step when renaming.
DESCRIBE(AuthorizationPanel, Base<BX::Core::Engine::UILegacy::Panel>, m_newPlayer, m_logInMail, m_back, m_facebookFrame,
         m_vkFrame, m_gameCenterFrame, m_signInWithAppleFrame)
DESCRIBE(LogInPanel, Base<BX::Core::Engine::UILegacy::Panel>, m_emailInput, m_passwordInput, m_logIn, m_back,
         OPERATION(OnForgotPassword))
DESCRIBE(LicenseInfoPanel, Base<BX::Core::Engine::UILegacy::Panel>, m_back)
DESCRIBE(AuthorizationPanelLink, Base<UIBehaviourBase>, m_panelName)
DESCRIBE(LicenseToggle, Base<UIToggleBehaviour>, m_background)

static AuthenticationSettings& SavedLogin() { return Profile::Instance().AuthenticationSettings; }
// Call this after each change made through SavedLogin(), which returns a reference to the
// profile's own settings and doesn't store anything by itself.
static void SaveLogin() { Profile::Instance().SaveAuthenticationSettings(); }
// The block outlasts the calling method. In LogInPanel it is lifted by the handlers for success
// and failure.
static void Block() { UIManager::BlockUI(UISpin::Mode::Immediate); }

// ---- First panel

void AuthorizationPanel::OnInit() {
    m_subscriptions.Add(m_newPlayer->EventClick, Method<&AuthorizationPanel::OnNewPlayerClick>(this));
    m_subscriptions.Add(m_logInMail->EventClick, Method<&AuthorizationPanel::OnLogInMailClick>(this));
    // The back button is optional, whereas the two buttons above are used unchecked and must be
    // set.
    if (m_back) m_subscriptions.Add(m_back->EventClick, Method<&AuthorizationPanel::OnBackClick>(this));
    // A social network needs both the global switch and a registered implementation. Apple doesn't
    // go through this test: its frame depends only on whether an IAppleAuthorization instance
    // exists.
    const auto isSupported = [](AuthorizeType type) { return MainManager::SocialEnable && SocialNetwork::Find(type); };
    AddNetwork(m_facebookFrame, AuthorizeType::Facebook, "OnLogInFacebookClick", isSupported(AuthorizeType::Facebook));
    AddNetwork(m_vkFrame, AuthorizeType::Vkontakte, "OnLogInVkClick", isSupported(AuthorizeType::Vkontakte));
    AddNetwork(m_gameCenterFrame, AuthorizeType::GameCenter, "OnLogInGameCenterClick",
               isSupported(AuthorizeType::GameCenter));
    AddNetwork(m_signInWithAppleFrame, AuthorizeType::Apple, "OnSignInWithAppleClick",
               bool(BX::Core::SingletonManual<IAppleAuthorization>::Instance()));
}

// Shows or hides the frame and wires the button found on it. A missing frame or button is skipped,
// so a template may leave networks out. The click handler keeps the eventName pointer, not a copy
// of the text, so pass a string literal or something else that outlives the panel.
void AuthorizationPanel::AddNetwork(const engine::Handle<engine::SceneObject>& frame, AuthorizeType type,
                                    const char* eventName, bool isSupported) {
    if (!frame) return;
    frame->SetActive(isSupported);
    const auto button = frame->Get<BX::Core::Engine::UILegacy::Control>();
    if (!button) return;
    m_subscriptions.Add(button->EventClick, [type, eventName] {
        LogNewPlayerEvent(eventName);
        // The choice is stored before the login starts, so it doesn't wait for the login to
        // succeed.
        SavedLogin().AvailableAuthorizeServices = type;
        SaveLogin();
        type == AuthorizeType::Apple ? Container::Current().LoginAppleID() : Container::Current().Login(type);
    });
}

void AuthorizationPanel::ShowFinish() {
    TrackEvent(ZRAppsFlyerEvents::AuthorizationPanelShown);
    AotLog::Warning("Authorization: Panel shown!");
    Panel::ShowFinish();
}

void AuthorizationPanel::OnNewPlayerClick() {
    LogNewPlayerEvent("OnNewPlayerClick");
    Block();
    // The answer isn't handled in this panel, which subscribes to button clicks only.
    Container::CurrentLogin().RegisterAccount();
}

void AuthorizationPanel::OnLogInMailClick() {
    LogNewPlayerEvent("OnLogInMailClick");
    Container::Current().ShowPanel("LogInPanel");
    // LogInPanel::OnBackClick plays the opposite animation, so the two calls must stay paired.
    Container::Current().AnimatedScreen().PlayLeftAnimation();
}

void AuthorizationPanel::OnBackClick() { Container::Current().Back(); }

// ---- E-mail address and password

void LogInPanel::OnInit() {
    m_emailInput->SetText(SavedLogin().PlayerEmail);
    m_subscriptions.Add(m_logIn->EventClick, Method<&LogInPanel::OnLogInClick>(this));
    m_subscriptions.Add(m_back->EventClick, Method<&LogInPanel::OnBackClick>(this));
}

// Subscribes to the login that is current now, which must therefore exist. Hide drops these
// subscriptions; without that, showing the panel again would handle each answer twice.
void LogInPanel::Show() {
    Panel::Show();
    LogNewPlayerEvent("LogInPanel_Show");
    auto& login = Container::CurrentLogin();
    m_loginSubscriptions.Add(login.EventAuthorizationFailed, Method<&LogInPanel::OnAuthorizationFailed>(this));
    m_loginSubscriptions.Add(login.EventAuthorizationSuccess, Method<&LogInPanel::OnAuthorizationSuccess>(this));
    m_loginSubscriptions.Add(login.EventUpdateDownloaded, Method<&LogInPanel::OnUpdateDownloaded>(this));
    // A success leaves the flag set, and an answer may have been missed while the panel was
    // hidden. Without this reset the log-in button could stay dead.
    m_isAutorizationInProcess = false;
}

void LogInPanel::Hide() {
    m_loginSubscriptions.Clear();
    Panel::Hide();
}

void LogInPanel::OnLogInClick() {
    LogNewPlayerEvent("LogInPanel_OnLogInClick");
    if (m_isAutorizationInProcess) return;
    if (!AreFilled({m_passwordInput, m_emailInput})) return;
    // Set only after the fields have passed the check, so that a click with an empty field doesn't
    // lock out the next one.
    m_isAutorizationInProcess = true;
    Block();
    SendLogin();
}

/// A number is treated as an account ID.
void LogInPanel::SendLogin() const {
    // The fields are read on each call, so the repeat after a balance download sends what they
    // hold then. For example, "1024" goes out as account ID 1024, while text that doesn't parse as
    // an int32_t goes out as an e-mail address.
    const std::string &name = m_emailInput->Text(), &password = m_passwordInput->Text();
    if (const auto id = base::TryParse<int32_t>(name))
        Container::CurrentLogin().AuthorizeAccountByID(*id, password);
    else
        Container::CurrentLogin().AuthorizeAccountByEmail(name, password);
}

void LogInPanel::OnAuthorizationSuccess(const ZR_MultiplayerCore::AuthorizeResult&) {
    LogNewPlayerEvent("LogInPanel_OnAuthorizationSuccess");
    UIManager::UnblockUI();
    SavedLogin().PlayerPassword = m_passwordInput->Text();
    SaveLogin();
}

// Marks the field at fault and lets the player try again. The flag is cleared first because this
// applies to every error, including the early return.
void LogInPanel::OnAuthorizationFailed(TextMessage message) {
    LogNewPlayerEvent("LogInPanel_OnAuthorizationFailed");
    m_isAutorizationInProcess = false;
    switch (message) {
    // Returning here skips UnblockUI, so the block from the click stays on until the repeated
    // login is answered.
    case TextMessage::InvalidUpdateVersion: return; // the login continues once the new balance is loaded
    case TextMessage::WrongPassword: m_passwordInput->SetErrorColor(); break;
    case TextMessage::CannotSendEmail:
    case TextMessage::WrongEmailFormat:
    case TextMessage::EmailNotRegistered:
        m_emailInput->SetErrorColor();
        // These errors can also follow an account ID or a mistyped address. Registration makes
        // sense only for text that has the form of an e-mail address; otherwise the player is told
        // that the format is wrong.
        if (ZR_Core::Utils::ZRStringUtils::IsEmail(m_emailInput->Text()))
            OfferRegistration(message);
        else
            ShowServerError(TextMessage::WrongEmailFormat);
        break;
    default: break;
    }
    UIManager::UnblockUI();
}

// Both buttons log the choice and close the message; only "yes" goes on to register. The logged
// name ends in the error's text and the choice, such as "_yes".
void LogInPanel::OfferRegistration(TextMessage message) {
    const auto answer = [message](const char* choice) {
        LogNewPlayerEvent(base::Format("AuthorizationContainer_OnAuthorizationFailed_{0}_{1}", base::EnumText(message),
                                       std::string(choice)));
        UIMessageBoard::Instance().HidePanel();
    };
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::RegisterNewAccountEmail,
                                           {.FirstButtonCallback =
                                                [answer, self = engine::Handle(this)] {
                                                    // The message is closed before Register blocks the
                                                    // UI. The handle is tested because the panel may be
                                                    // gone by the time the player answers.
                                                    answer("yes");
                                                    if (self) self->Register();
                                                },
                                            .SecondButtonCallback = [answer] { answer("no"); }});
}

// Takes the player name from the saved login, and the password and address from the fields as they
// are at this moment.
void LogInPanel::Register() const {
    Block();
    Container::CurrentLogin().RegisterAccountEmail(SavedLogin().PlayerName, m_passwordInput->Text(),
                                                   m_emailInput->Text());
}

void LogInPanel::OnUpdateDownloaded(const std::string& error) {
    LogNewPlayerEvent("LogInPanel_OnUpdateDownloaded");
    // An empty error means that the download succeeded, so the login refused with
    // InvalidUpdateVersion is sent again.
    if (error.empty()) SendLogin();
}

void LogInPanel::OnForgotPassword() {
    LogNewPlayerEvent("LogInPanel_OnForgotPassword");
    Container::Current().ShowPanel("ForgotPasswordPanel");
}

void LogInPanel::OnBackClick() {
    LogNewPlayerEvent("LogInPanel_OnBackClick");
    Container::Current().Back();
    Container::Current().AnimatedScreen().PlayRightAnimation();
}

// ---- Licence agreement

void LicenseInfoPanel::OnInit() {
    m_subscriptions.Add(m_back->EventClick, Method<&LicenseInfoPanel::OnBackClick>(this));
}
void LicenseInfoPanel::OnBackClick() { Container::Current().Back(); }

void AuthorizationPanelLink::OnInit() {
    m_subscriptions.Add(Control()->EventClick, [this] { Container::Current().ShowPanel(m_panelName); });
}

void LicenseToggle::OnInit() {
    // Read before the base class runs: should its OnInit call SetState, the background would
    // otherwise be painted with the initial black of m_defaultColor.
    if (m_background) m_defaultColor = m_background->Color;
    UIToggleBehaviour::OnInit();
}
void LicenseToggle::SetError() {
    if (m_background) m_background->Color = UIManager::Instance().ColorSettings().GetErrorField();
}
// Restoring the colour here means that the error mark from SetError lasts only until the toggle's
// state is next applied.
void LicenseToggle::SetState() {
    UIToggleBehaviour::SetState();
    if (m_background) m_background->Color = m_defaultColor;
}

}
