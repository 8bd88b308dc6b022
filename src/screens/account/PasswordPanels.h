#pragma once

#include "game/data/kinds/TextMessage.h"
#include "ui/inputs/InputFieldAdapter.h"
#include "ui/panels/Panel.h"
#include "ui/texts/ZRText.h"

// Login panels for the player's password and e-mail address.

namespace ZR_Client::UI::Authorization {

/// Sends an e-mail to a player who has forgotten their password.
class ForgotPasswordPanel final : public Panel {
public:
    void Hide() override;
    void OnForgotPassword();
    void OnBackClick();
    RECORD(ForgotPasswordPanel)

private:
    void OnForgotPasswordResult(TextMessage result);
    void StopWaiting();

    engine::Handle<InputFieldAdapter> m_emailInput;
    bool m_sendForgotPassword = false; // waiting for the answer
    Subscriptions m_loginSubscriptions;
};

/// Asks the player to confirm their e-mail address. They can continue without doing so.
class ConfirmEmailPanel final : public Panel {
public:
    void Show() override;
    void OnConfirmClick();
    void OnChangeEmailClick();
    void OnCancelClick() { StartFindHost(); }
    RECORD(ConfirmEmailPanel)

private:
    static void StartFindHost(); // continues the login
    engine::Handle<ZRText> m_text;
};

/// Changes the e-mail address of the account.
class ChangeEmailPanel final : public Panel {
public:
    void Show() override;
    void Hide() override;
    void OnConfirmClick();
    void OnBackClick();
    RECORD(ChangeEmailPanel)

private:
    void OnEmailChanged(TextMessage result);

    engine::Handle<InputFieldAdapter> m_emailInput, m_passwordInput;
    Subscriptions m_loginSubscriptions;
};

}
