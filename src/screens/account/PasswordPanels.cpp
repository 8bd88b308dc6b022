/*
 * Runs three login panels: one requests a password reset e-mail, one deals with an unconfirmed
 * address, and one changes the address. They pass the work to the container's current login.
 * ForgotPasswordPanel listens for a result from its request until an answer, a connection failure
 * or Hide, and ChangeEmailPanel listens from Show to Hide. ConfirmEmailPanel needs no event,
 * because ResendMail returns its result directly.
 */
#include "screens/account/PasswordPanels.h"

#include "app/profile/Profile.h"
#include "app/texts/StringExt.h"
#include "base/Describe.h"
#include "screens/account/AuthorizationContainer.h"
#include "screens/account/Fields.h"
#include "screens/shared/Refusals.h"

namespace ZR_Client::UI::Authorization {

using Container = AuthorizationContainer;
using enum UIMessageBoardType;

DESCRIBE(ForgotPasswordPanel, Base<BX::Core::Engine::UILegacy::Panel>, m_emailInput, OPERATION(OnForgotPassword),
         OPERATION(OnBackClick))
DESCRIBE(ConfirmEmailPanel, Base<BX::Core::Engine::UILegacy::Panel>, m_text, OPERATION(OnConfirmClick),
         OPERATION(OnChangeEmailClick), OPERATION(OnCancelClick))
DESCRIBE(ChangeEmailPanel, Base<BX::Core::Engine::UILegacy::Panel>, m_emailInput, m_passwordInput,
         OPERATION(OnConfirmClick), OPERATION(OnBackClick))

static const std::string& AccountEmail() { return Profile::Instance().AuthenticationSettings.PlayerEmail; }

// ---- Forgotten password

void ForgotPasswordPanel::Hide() {
    // A late answer must not open a message board once the player has left this panel.
    StopWaiting();
    Panel::Hide();
}

void ForgotPasswordPanel::StopWaiting() {
    m_sendForgotPassword = false;
    m_loginSubscriptions.Clear();
}

void ForgotPasswordPanel::OnForgotPassword() {
    // A second click while waiting would add the handlers again and send another request.
    if (m_sendForgotPassword) return;
    auto& login = Container::CurrentLogin();
    m_loginSubscriptions.Add(login.EventForgotPasswordResult,
                             Method<&ForgotPasswordPanel::OnForgotPasswordResult>(this));
    // If the connection is lost, no answer will arrive, so let the player try again.
    m_loginSubscriptions.Add(login.EventMasterServerClientConnectionLost,
                             Method<&ForgotPasswordPanel::StopWaiting>(this));
    // Takes whatever arguments the event passes and ignores them.
    m_loginSubscriptions.Add(login.EventErrorStartingMasterServerClient, [this](auto&&...) { StopWaiting(); });
    // Set before the call, so that an answer arriving during it can clear the flag. Setting it
    // afterwards would leave the panel waiting for good.
    m_sendForgotPassword = true;
    login.ForgotPassword(m_emailInput->Text());
}

void ForgotPasswordPanel::OnForgotPasswordResult(TextMessage result) {
    // Done for success and failure alike, so the player can send another request.
    StopWaiting();
    if (result != TextMessage::None) {
        m_emailInput->SetErrorColor();
        return ShowServerError(result);
    }
    const auto goBack = [] {
        UIMessageBoard::Instance().HidePanel();
        Container::Current().Back();
    };
    UIMessageBoard::Instance().ShowMessage(PasswordChangeInstructionSended,
                                           {.FirstButtonCallback = goBack, .Args = {m_emailInput->Text()}});
}

void ForgotPasswordPanel::OnBackClick() { Container::Current().Back(); }

// ---- Unconfirmed address

void ConfirmEmailPanel::Show() {
    Panel::Show();
    m_text->SetText(StringExt::SetMessageArgs(StringExt::Translate("lbl_email_not_confirmed"), AccountEmail()));
}

void ConfirmEmailPanel::OnConfirmClick() {
    // On failure the panel stays open, and the player can try again, change the address or
    // continue without confirming.
    if (!Container::CurrentLogin().ResendMail()) return ShowServerError(TextMessage::CannotSendEmail);
    // The login continues only when the player presses the board's first button, so the message
    // can be read first.
    const auto proceed = [] {
        UIMessageBoard::Instance().HidePanel();
        StartFindHost();
    };
    UIMessageBoard::Instance().ShowMessage(ConfirmationEmailSended,
                                           {.FirstButtonCallback = proceed, .Args = {AccountEmail()}});
}

void ConfirmEmailPanel::OnChangeEmailClick() { Container::Current().ShowPanel("ChangeEmailPanel"); }

void ConfirmEmailPanel::StartFindHost() {
    // Nothing in this panel unblocks input again; that is left to the login that starts here.
    UIManager::BlockUI(UISpin::Mode::Immediate, /*isLocked*/ true);
    Container::CurrentLogin().StartFindHost();
}

// ---- New address. The container shows the result.

void ChangeEmailPanel::Show() {
    Panel::Show();
    m_loginSubscriptions.Add(Container::CurrentLogin().EventEmailChanged,
                             Method<&ChangeEmailPanel::OnEmailChanged>(this));
}

void ChangeEmailPanel::Hide() {
    m_loginSubscriptions.Clear();
    Panel::Hide();
}

void ChangeEmailPanel::OnConfirmClick() {
    // If a field is empty, AreFilled marks it and shows a message, and no request is sent.
    if (AreFilled({m_emailInput, m_passwordInput}))
        Container::CurrentLogin().ChangeMail(m_emailInput->Text(), m_passwordInput->Text());
}

void ChangeEmailPanel::OnEmailChanged(TextMessage result) {
    // Success needs nothing here. WrongPassword marks the password field, and any other error,
    // such as CannotSendEmail, marks the address.
    if (result == TextMessage::None) return;
    (result == TextMessage::WrongPassword ? m_passwordInput : m_emailInput)->SetErrorColor();
}

void ChangeEmailPanel::OnBackClick() { Container::Current().Back(); }

}
