/*
 * Lets the player link an e-mail address, change the password or ask for a forgotten one, with one
 * group of fields for each CurrentState. A click checks the fields and sends a PlayerActions
 * request; the answer arrives later as a player event, heard only between Show and Hide. Errors
 * mark the fields concerned and show a message, while success shows a message whose button returns
 * to the account view.
 */
#include "screens/account/ChangePasswordSubpanel.h"

#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageEvents.h"
#include "client/village/actions/AccountActions.h"
#include "game/data/util/ZRStringUtils.h"
#include "protocol/metagame/Registration.h"
#include "screens/account/Fields.h"
#include "screens/shared/Refusals.h"
#include "screens/shared/subpanels/VillageSubpanels.h"

namespace ZR_Client::UI::Village {

using enum ChangePasswordState;

// The three click handlers have no subscription in this code and are exposed by OPERATION, so a
// renamed handler must be changed here too.
DESCRIBE(ChangePasswordSubpanel, Base<VillageBuildingSubpanel>, m_enterEmailDummy, m_changePasswordDummy,
         m_resetPasswordDummy, m_enterEmail, m_enterPassword, m_enterConfirmPassword, m_changeOldPassword,
         m_changeNewPassword, m_changeConfirmNewPassword, m_resetEmail, OPERATION(OnChangeClick),
         OPERATION(OnForgotPasswordClick), OPERATION(OnBackClick))

void ChangePasswordSubpanel::Show() {
    using Self = ChangePasswordSubpanel;
    // CurrentState isn't set here, so whoever opens the subpanel must choose it beforehand;
    // otherwise the last one is shown again.
    VillageBuildingSubpanel::Show();
    m_shownSubscriptions.Add(PlayerEvents().EventChangePasswordAnswer, Method<&Self::OnChangePasswordAnswer>(this));
    m_shownSubscriptions.Add(PlayerEvents().EventLinkMailAnswer, Method<&Self::OnLinkMailAnswer>(this));
    m_shownSubscriptions.Add(PlayerEvents().EventForgotPasswordAnswer, Method<&Self::OnForgotPasswordAnswer>(this));
    Refresh();
}

void ChangePasswordSubpanel::Hide() {
    m_shownSubscriptions.Clear();
    VillageBuildingSubpanel::Hide();
}

// Activates the group that matches CurrentState and hides the other two. Call it after every
// change of state.
void ChangePasswordSubpanel::Refresh() {
    m_enterEmailDummy->SetActive(CurrentState == EnterEmail);
    m_changePasswordDummy->SetActive(CurrentState == ChangePassword);
    m_resetPasswordDummy->SetActive(CurrentState == ResetPassword);
    // Hidden fields are emptied as well, so passwords typed in one state are gone when the player
    // returns to it.
    for (const auto& field : {m_enterEmail, m_enterPassword, m_enterConfirmPassword, m_changeOldPassword,
                              m_changeNewPassword, m_changeConfirmNewPassword, m_resetEmail})
        field->SetText("");
}

// ---- Buttons

void ChangePasswordSubpanel::OnForgotPasswordClick() {
    CurrentState = ResetPassword;
    Refresh();
}

void ChangePasswordSubpanel::OnBackClick() {
    // Only the reset form has a step to go back to, the change form it was opened from. The other
    // two states leave for the account view.
    if (CurrentState != ResetPassword) return Container()->ShowAccount();
    CurrentState = ChangePassword;
    Refresh();
}

void ChangePasswordSubpanel::OnChangeClick() {
    switch (CurrentState) {
    case EnterEmail: return LinkMail();
    case ChangePassword:
        // The confirmation is sent along rather than compared here, unlike in LinkMail. A mismatch
        // can come back as PasswordConfirmFailed in OnChangePasswordAnswer.
        if (AreFilled({m_changeOldPassword, m_changeNewPassword, m_changeConfirmNewPassword}))
            PlayerActions::ChangePassword(m_changeOldPassword->Text(), m_changeNewPassword->Text(),
                                          m_changeConfirmNewPassword->Text());
        return;
    case ResetPassword:
        if (AreFilled({m_resetEmail})) PlayerActions::ForgotPassword(m_resetEmail->Text());
    }
}

// The list may be empty, in which case only the message is shown. That suits errors that belong to
// no particular field.
static void ShowFieldError(TextMessage message, std::initializer_list<engine::Handle<InputFieldAdapter>> wrongFields) {
    for (const auto& field : wrongFields) field->SetErrorColor();
    ShowServerError(message);
}

// Stops at the first failed check, so the player sees one error at a time. The confirmation is
// compared here because the request carries only the address and one password.
void ChangePasswordSubpanel::LinkMail() {
    if (!AreFilled({m_enterEmail, m_enterPassword, m_enterConfirmPassword})) return;
    if (!ZR_Core::Utils::ZRStringUtils::IsEmail(m_enterEmail->Text()))
        return ShowFieldError(TextMessage::WrongEmailFormat, {m_enterEmail});
    if (m_enterPassword->Text() != m_enterConfirmPassword->Text())
        return ShowFieldError(TextMessage::PasswordConfirmFailed, {m_enterPassword, m_enterConfirmPassword});
    PlayerActions::LinkMail(m_enterEmail->Text(), m_enterPassword->Text());
}

// ---- Answers from the host

Handler<> ChangePasswordSubpanel::MakeReturnHandler() {
    // Captures the container instead of this, so the handler doesn't depend on the subpanel when
    // the button is pressed. The message is closed even if the container is no longer there.
    return [halves = Container()] {
        UIMessageBoard::Instance().HidePanel();
        if (halves) halves->ShowAccount();
    };
}

void ChangePasswordSubpanel::OnForgotPasswordAnswer(
    const base::Ref<ZR_MultiplayerCore::CmdForgotPasswordAnswerDesc>& answer) {
    if (answer->Error != TextMessage::None) return ShowFieldError(answer->Error, {m_resetEmail});
    // The address shown comes from the answer, not from the field, which Refresh may have emptied
    // since the request.
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::ConfirmationEmailSended,
                                           {.FirstButtonCallback = MakeReturnHandler(), .Args = {answer->Mail}});
}

void ChangePasswordSubpanel::OnLinkMailAnswer(const base::Ref<ZR_MultiplayerCore::CmdLinkMailAnswerDesc>& answer) {
    switch (answer->Error) {
        using enum TextMessage;
    case None:
        return UIMessageBoard::Instance().ShowMessage(
            UIMessageBoardType::ConfirmationEmailSended,
            {.FirstButtonCallback = MakeReturnHandler(), .Args = {answer->Mail}});
    case CannotSendEmail:
    case WrongEmailFormat:
    case EmailAlreadyRegistered: return ShowFieldError(answer->Error, {m_enterEmail});
    // Both password fields are marked, since LinkMail has already made sure that they hold the
    // same text.
    case WrongPasswordFormat: return ShowFieldError(answer->Error, {m_enterPassword, m_enterConfirmPassword});
    default: return ShowFieldError(answer->Error, {});
    }
}

// The error decides which fields are marked: the new password and its confirmation share the blame
// for a bad format or a mismatch, and WrongOldPassword marks the old one alone. Any other error
// shows just its message.
void ChangePasswordSubpanel::OnChangePasswordAnswer(TextMessage error) {
    switch (error) {
        using enum TextMessage;
    case None: return UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::PasswordChanged, MakeReturnHandler());
    case WrongPasswordFormat:
    case PasswordConfirmFailed: return ShowFieldError(error, {m_changeNewPassword, m_changeConfirmNewPassword});
    case WrongOldPassword: return ShowFieldError(error, {m_changeOldPassword});
    default: return ShowFieldError(error, {});
    }
}

}
