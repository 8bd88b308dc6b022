#pragma once

#include "game/data/kinds/TextMessage.h"
#include "protocol/AuthorizeType.h"
#include "ui/inputs/InputFieldAdapter.h"
#include "ui/panels/Panel.h"
#include "ui/toggles/UIToggleBehaviour.h"

namespace ZR_MultiplayerCore {
struct AuthorizeResult;
}

namespace ZR_Client::UI::Authorization {

using Button = engine::Handle<BX::Core::Engine::UILegacy::Control>;

/// The first screen of the login: a new account, or one that the player has.
class AuthorizationPanel final : public Panel {
public:
    void ShowFinish() override;

    void OnNewPlayerClick();
    void OnLogInMailClick();
    void OnBackClick();
    RECORD(AuthorizationPanel)

private:
    using AuthorizeType = ZR_MultiplayerCore::AuthorizeType;
    void OnInit() override;
    void AddNetwork(const engine::Handle<engine::SceneObject>& frame, AuthorizeType type, const char* eventName,
                    bool isSupported);

    Button m_newPlayer, m_logInMail, m_back;
    // With a button each; those that this platform doesn't have are off.
    engine::Handle<engine::SceneObject> m_facebookFrame, m_vkFrame, m_gameCenterFrame, m_signInWithAppleFrame;
};

/// Mail address or number of the account, and its password. For an address that nobody knows it offers a new account.
class LogInPanel final : public Panel {
public:
    void Show() override;
    void Hide() override;

    void OnLogInClick();
    void OnForgotPassword();
    void OnBackClick();
    RECORD(LogInPanel)

private:
    void OnInit() override;
    void SendLogin() const;
    void OnAuthorizationSuccess(const ZR_MultiplayerCore::AuthorizeResult&);
    void OnAuthorizationFailed(TextMessage message);
    void OnUpdateDownloaded(const std::string& error);
    void OfferRegistration(TextMessage message);
    void Register() const;

    engine::Handle<InputFieldAdapter> m_emailInput, m_passwordInput;
    Button m_logIn, m_back;
    bool m_isAutorizationInProcess = false;
    Subscriptions m_login;
};

/// What the player agrees to.
class LicenseInfoPanel final : public Panel {
public:
    void OnBackClick();
    RECORD(LicenseInfoPanel)

private:
    void OnInit() override;
    Button m_back;
};

/// Leads to another panel of the login.
class AuthorizationPanelLink final : public UIBehaviourBase {
public:
    RECORD(AuthorizationPanelLink)

private:
    void OnInit() override;
    std::string m_panelName;
};

/// Whether the player agrees. It can point out that he has to. No template has one yet.
class LicenseToggle final : public UIToggleBehaviour {
public:
    void OnInit() override;
    void SetError();
    RECORD(LicenseToggle)

private:
    void SetState() override;

    engine::Handle<engine::SpriteRenderer> m_background;
    engine::Color m_defaultColor{0, 0, 0, 1};
};

}
