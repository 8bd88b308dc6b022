#pragma once

#include "app/profile/AuthenticationSettings.h"
#include "game/data/kinds/TextMessage.h"
#include "screens/shared/subpanels/VillageBuildingSubpanel.h"
#include "services/social/SocialNetwork.h"
#include "ui/boards/UIMessageBoardType.h"
#include "ui/kit/PieceStates.h"
#include "ui/texts/ZRText.h"

namespace ZR_MultiplayerCore {
struct CmdLinkAppleAnswerDesc;
}

namespace ZR_Client::UI::Village {

/// Shows whether the player is signed in to another service, with an account that is linked to the one in this game. A
/// click signs them in or out. Signing in also links the accounts if they aren't linked yet.
class SNStatusBehaviour : public UIBehaviourBase {
public:
    void OnInit() override;
    virtual bool IsSupported() const = 0; ///< on this device
    RECORD(SNStatusBehaviour)

protected:
    using AuthorizeType = ZR_MultiplayerCore::AuthorizeType;

    void OnAppearStart() override { Refresh(); }
    virtual void Refresh();
    virtual void OnClick() { IsConnected() ? Disconnect() : Connect(); }
    virtual bool IsConnected() const = 0;
    virtual void Connect() = 0;
    virtual void Disconnect() = 0;

    /// Sets whether the player can log in with this service when the game starts next time.
    static void SetAvailable(AuthorizeType service, bool isAvailable);

private:
    engine::Handle<engine::SceneObject> m_connectedStatus; // optional
    engine::Handle<engine::SceneObject> m_disconnectedStatus;
};

/// The link to a SocialNetwork. The player logs in to the network, and the host links the accounts.
class NetworkStatusBehaviour : public SNStatusBehaviour {
public:
    bool IsSupported() const override { return bool(SocialNetwork::Find(GetServiceInfo().Service)); }
    RECORD(NetworkStatusBehaviour)

protected:
    /// The settings of a service.
    struct ServiceInfo {
        AuthorizeType Service;
        std::string AuthenticationSettings::*Link; ///< the profile setting with the player's account at this service
        ZR_Client::UI::UIMessageBoardType Problem;
        /// If the service's account can't be linked for one of these reasons, the player is logged out of the service.
        BXList<TextMessage> LogoutErrors;
    };
    virtual const ServiceInfo& GetServiceInfo() const = 0;
    /// Asks the host to link the accounts. The answer goes to OnLinked.
    virtual void SendLink(const SocialNetwork::Player& player) = 0;
    void Refresh() override;
    void OnLinked(TextMessage error, const std::string& id);

    Subscriptions m_linkSubscriptions;

private:
    bool IsConnected() const override;
    void Connect() override;
    void Disconnect() override;
    void SignOut();
    void OnUserLoggedIn();
    void OnUserLoginFailed(const std::string& error);
    void StopWaiting();
    SocialNetwork& Network() const { return *SocialNetwork::Find(GetServiceInfo().Service); }

    // The state of the link, and what a click does while the player is signed out. Both are optional.
    engine::Handle<ZRText> m_note, m_action;
};

class FacebookStatusBehaviour final : public NetworkStatusBehaviour {
public:
    RECORD(FacebookStatusBehaviour)

private:
    const ServiceInfo& GetServiceInfo() const override;
    void SendLink(const SocialNetwork::Player& player) override;
};

class GameCenterStatusBehaviour final : public NetworkStatusBehaviour {
public:
    RECORD(GameCenterStatusBehaviour)

private:
    const ServiceInfo& GetServiceInfo() const override;
    void SendLink(const SocialNetwork::Player& player) override;
};

/// Sign in with Apple. Players can't sign out of it here.
class AppleSignInStatusBehaviour final : public SNStatusBehaviour {
public:
    void OnInit() override;
    bool IsSupported() const override;
    RECORD(AppleSignInStatusBehaviour)

private:
    bool IsConnected() const override;
    void Connect() override;
    void Disconnect() override { Refresh(); }
    void OnAppleLinked(const base::Ref<ZR_MultiplayerCore::CmdLinkAppleAnswerDesc>& answer);
};

/// Google+, which is no longer available.
class GooglePlusStatusBehaviour final : public SNStatusBehaviour {
public:
    bool IsSupported() const override { return false; }
    RECORD(GooglePlusStatusBehaviour)

private:
    bool IsConnected() const override { return false; }
    void Connect() override;
    void Disconnect() override;
};

/// Lists all services that this device supports.
class ProfileSocialNetworksSubpanel final : public VillageBuildingSubpanel {
public:
    RECORD(ProfileSocialNetworksSubpanel)

private:
    void OnInit() override;

    BXList<engine::Handle<SNStatusBehaviour>> _socialNetworkItems;
    engine::Handle<PieceStates> m_states;
};

}
