#pragma once

#include "client/login/FindHostController.h"
#include "client/login/IAuthorizationScreen.h"
#include "screens/account/AuthorizationAnimatedScreen.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/manager/UIManager.h"
#include "ui/screens/ZRPanelContainer.h"

namespace ZR_Client::UI::Authorization {

/// The login screens. The container exists while a login needs it and is invisible until the first panel is shown. It
/// also shows why a login has failed.
class AuthorizationContainer final : public ZRPanelContainer<AuthorizationContainer>, public IAuthorizationScreen {
public:
    using AuthorizeType = ZR_MultiplayerCore::AuthorizeType;

    /// Returns the open container, which must exist.
    static AuthorizationContainer& Current() { return *UIManager::AuthorizationContainer.As<AuthorizationContainer>(); }
    /// Returns the current login, which must exist.
    static MultiPlayerAsync::FindHostController& CurrentLogin();

    void Init(engine::Handle<engine::Camera> camera) override;
    void DeInit() override;
    void Tick() override;

    using ZRPanelContainer::ShowPanel;
    /// Shows the panel with this class name.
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
    void OnFindHostControllerDestroyed(Search&) { m_loginSubscriptions.Clear(); }
    void OnShowEmailActivation();
    void OnAuthorizationFailed(TextMessage message);
    void OnRegistrationFailed(TextMessage message);
    void OnEmailChanged(TextMessage message);

    void OnNetworkLogined(AuthorizeType type);
    void OnNetworkLoginFailed(AuthorizeType type, const std::string& error);
    void RegisterAutomatically(TextMessage message);
    /// Shows the first panel if none is open. Returns true if one was open already.
    bool EnsurePanelShown();

    std::string m_authorizationScreenPath = "templates/authorization_screen/authorization_screen";
    engine::Handle<engine::SceneObject> m_lockCollider; // blocks all touches while a panel loads

    engine::Handle<AuthorizationAnimatedScreen> m_authorizationAnimatedScreen;
    bool m_authorizationAnimatedScreenInited = false;
    bool m_registered = false; // despite the name: the player has been asked to log in
    Subscriptions m_subscriptions, m_loginSubscriptions, m_networkSubscriptions;
};

}
