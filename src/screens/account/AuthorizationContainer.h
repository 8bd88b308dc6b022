#pragma once

#include "client/login/FindHostController.h"
#include "client/login/IAuthorizationScreen.h"
#include "screens/account/AuthorizationAnimatedScreen.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/manager/UIManager.h"
#include "ui/screens/ZRPanelContainer.h"

namespace ZR_Client::UI::Authorization {

/// The screens where the player logs in by himself. It is there as long as the login needs it; nothing is seen before
/// the first panel shows. It tells the player why a login has failed.
class AuthorizationContainer final : public ZRPanelContainer<AuthorizationContainer>, public IAuthorizationScreen {
public:
    using AuthorizeType = ZR_MultiplayerCore::AuthorizeType;

    /// The one that is open. It must be.
    static AuthorizationContainer& Current() { return *UIManager::AuthorizationContainer.As<AuthorizationContainer>(); }
    /// The login that is under way. It must be.
    static MultiPlayerAsync::FindHostController& Login();

    void Init(engine::Handle<engine::Camera> camera) override;
    void DeInit() override;
    void Tick() override;

    using ZRPanelContainer::ShowPanel;
    /// Shows a panel by the name of its class.
    void ShowPanel(std::string_view panelName);
    AuthorizationAnimatedScreen& AnimatedScreen() const { return *m_authorizationAnimatedScreen; }

    void OnLoginNeeded(AuthorizeType type) override;
    void Login(AuthorizeType type) override;
    bool IsLogInPanelShown() const override;
    void LoginAppleID();

    RECORD(AuthorizationContainer)

private:
    using Search = MultiPlayerAsync::HostSearch;
    void ShowStartPanel() override {}
    void OnStartShowPanelAsync() override;
    void OnFinishShowPanelAsync(bool isAborted) override;

    void OnFindHostControllerCreated(Search& search);
    void OnFindHostControllerDestroyed(Search&) { m_login.Clear(); }
    void OnShowEmailActivation();
    void OnAuthorizationFailed(TextMessage message);
    void OnRegistrationFailed(TextMessage message);
    void OnEmailChanged(TextMessage message);

    void OnNetworkLogined(AuthorizeType type);
    void OnNetworkLoginFailed(AuthorizeType type, const std::string& error);
    void RegisterByItself(TextMessage message);
    /// Whether there was one already.
    bool ShowAnyPanel();

    std::string m_authorizationScreenPath = "templates/authorization_screen/authorization_screen";
    engine::Handle<engine::SceneObject> m_lockCollider; // takes all touches while a panel loads

    engine::Handle<AuthorizationAnimatedScreen> m_authorizationAnimatedScreen;
    bool m_authorizationAnimatedScreenInited = false;
    bool m_registered = false; // the player has been asked for a login
    Subscriptions m_subscriptions, m_login, m_network;
};

}
