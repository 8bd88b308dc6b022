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

/// The first login screen: create an account or use an existing one.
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
    // Frames with one button each. Those that this platform doesn't support are hidden.
    engine::Handle<engine::SceneObject> m_facebookFrame, m_vkFrame, m_gameCenterFrame, m_signInWithAppleFrame;
};

/// Logs in with an e-mail address or account ID and a password. Offers to create an account for an unknown address.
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
    /// Continues the login after the download of a newer balance.
    void OnUpdateDownloaded(const std::string& error);
    void OfferRegistration(TextMessage message);
    void Register() const;

    engine::Handle<InputFieldAdapter> m_emailInput, m_passwordInput;
    Button m_logIn, m_back;
    bool m_isAutorizationInProcess = false;
    Subscriptions m_loginSubscriptions;
};

/// Shows the licence agreement.
class LicenseInfoPanel final : public Panel {
public:
    void OnBackClick();
    RECORD(LicenseInfoPanel)

private:
    void OnInit() override;
    Button m_back;
};

/// A button that opens another login panel.
class AuthorizationPanelLink final : public UIBehaviourBase {
public:
    RECORD(AuthorizationPanelLink)

private:
    void OnInit() override;
    std::string m_panelName;
};

/// The toggle that accepts the licence agreement. It can also point out that accepting is required. Not used by any
/// template yet.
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
