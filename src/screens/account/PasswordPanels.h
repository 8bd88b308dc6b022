#pragma once

#include "game/data/kinds/TextMessage.h"
#include "ui/inputs/InputFieldAdapter.h"
#include "ui/panels/Panel.h"
#include "ui/texts/ZRText.h"

// What a player can do about his password and mail address before he is in his village.

namespace ZR_Client::UI::Authorization {

/// The player has forgotten his password, and gets a letter.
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
    bool m_sendForgotPassword = false; // the answer hasn't come yet
    Subscriptions m_login;
};

/// Nobody knows yet whether the mail address is his. He can go on all the same.
class ConfirmEmailPanel final : public Panel {
public:
    void Show() override;
    void OnConfirmClick();
    void OnChangeEmailClick();
    void OnCancelClick() { StartFindHost(); }
    RECORD(ConfirmEmailPanel)

private:
    static void StartFindHost();
    engine::Handle<ZRText> m_text;
};

/// Where a player gives his account another mail address.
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
    Subscriptions m_login;
};

}
