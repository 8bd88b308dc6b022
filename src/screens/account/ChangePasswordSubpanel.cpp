#include "screens/account/ChangePasswordSubpanel.h"

#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageEvents.h"
#include "client/village/deeds/AccountDeeds.h"
#include "game/data/util/ZRStringUtils.h"
#include "protocol/metagame/Registration.h"
#include "screens/account/Fields.h"
#include "screens/shared/Refusals.h"
#include "screens/shared/halves/VillageSubpanels.h"

namespace ZR_Client::UI::Village {

using enum ChangePasswordState;

DESCRIBE(ChangePasswordSubpanel, Base<VillageBuildingSubpanel>, m_enterEmailDummy, m_changePasswordDummy,
         m_resetPasswordDummy, m_enterEmail, m_enterPassword, m_enterConfirmPassword, m_changeOldPassword,
         m_changeNewPassword, m_changeConfirmNewPassword, m_resetEmail, OPERATION(OnChangeClick),
         OPERATION(OnForgotPasswordClick), OPERATION(OnBackClick))

void ChangePasswordSubpanel::Show() {
    using Self = ChangePasswordSubpanel;
    VillageBuildingSubpanel::Show();
    m_whileShown.Add(PlayersEvents().EventChangePasswordAnswer, Method<&Self::OnChangePasswordAnswer>(this));
    m_whileShown.Add(PlayersEvents().EventLinkMailAnswer, Method<&Self::OnLinkMailAnswer>(this));
    m_whileShown.Add(PlayersEvents().EventForgotPasswordAnswer, Method<&Self::OnForgotPasswordAnswer>(this));
    Refresh();
}

void ChangePasswordSubpanel::Hide() {
    m_whileShown.Clear();
    VillageBuildingSubpanel::Hide();
}

void ChangePasswordSubpanel::Refresh() {
    m_enterEmailDummy->SetActive(CurrentState == EnterEmail);
    m_changePasswordDummy->SetActive(CurrentState == ChangePassword);
    m_resetPasswordDummy->SetActive(CurrentState == ResetPassword);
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
    if (CurrentState != ResetPassword) return Container()->ShowAccount();
    CurrentState = ChangePassword;
    Refresh();
}

void ChangePasswordSubpanel::OnChangeClick() {
    switch (CurrentState) {
    case EnterEmail: return LinkMail();
    case ChangePassword:
        if (AreFilled({m_changeOldPassword, m_changeNewPassword, m_changeConfirmNewPassword}))
            Deeds::ChangePassword(m_changeOldPassword->Text(), m_changeNewPassword->Text(),
                                  m_changeConfirmNewPassword->Text());
        return;
    case ResetPassword:
        if (AreFilled({m_resetEmail})) Deeds::ForgotPassword(m_resetEmail->Text());
    }
}

static void Refuse(TextMessage message, std::initializer_list<engine::Handle<InputFieldAdapter>> wrong) {
    for (const auto& field : wrong) field->SetErrorColor();
    ShowRefusal(message);
}

void ChangePasswordSubpanel::LinkMail() {
    if (!AreFilled({m_enterEmail, m_enterPassword, m_enterConfirmPassword})) return;
    if (!ZR_Core::Utils::ZRStringUtils::IsEmail(m_enterEmail->Text()))
        return Refuse(TextMessage::WrongEmailFormat, {m_enterEmail});
    if (m_enterPassword->Text() != m_enterConfirmPassword->Text())
        return Refuse(TextMessage::PasswordConfirmFailed, {m_enterPassword, m_enterConfirmPassword});
    Deeds::LinkMail(m_enterEmail->Text(), m_enterPassword->Text());
}

// ---- Answers from the host

Handler<> ChangePasswordSubpanel::ToAccount() {
    return [halves = Container()] {
        UIMessageBoard::Instance().HidePanel();
        if (halves) halves->ShowAccount();
    };
}

void ChangePasswordSubpanel::OnForgotPasswordAnswer(
    const base::Ref<ZR_MultiplayerCore::CmdForgotPasswordAnswerDesc>& answer) {
    if (answer->Error != TextMessage::None) return Refuse(answer->Error, {m_resetEmail});
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::ConfirmationEmailSended,
                                           {.FirstButtonCallback = ToAccount(), .Args = {answer->Mail}});
}

void ChangePasswordSubpanel::OnLinkMailAnswer(const base::Ref<ZR_MultiplayerCore::CmdLinkMailAnswerDesc>& answer) {
    switch (answer->Error) {
        using enum TextMessage;
    case None:
        return UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::ConfirmationEmailSended,
                                                      {.FirstButtonCallback = ToAccount(), .Args = {answer->Mail}});
    case CannotSendEmail:
    case WrongEmailFormat:
    case EmailAlreadyRegistered: return Refuse(answer->Error, {m_enterEmail});
    case WrongPasswordFormat: return Refuse(answer->Error, {m_enterPassword, m_enterConfirmPassword});
    default: return Refuse(answer->Error, {});
    }
}

void ChangePasswordSubpanel::OnChangePasswordAnswer(TextMessage error) {
    switch (error) {
        using enum TextMessage;
    case None: return UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::PasswordChanged, ToAccount());
    case WrongPasswordFormat:
    case PasswordConfirmFailed: return Refuse(error, {m_changeNewPassword, m_changeConfirmNewPassword});
    case WrongOldPassword: return Refuse(error, {m_changeOldPassword});
    default: return Refuse(error, {});
    }
}

}
