#pragma once

#include "core/collections/BXList.h"
#include "net/connections/ClientNetworkConnection.h"
#include "services/analytics/Client.h"

/// Connects the analytics to the game. Events are sent over the connection to the village host, once the host has
/// admitted the player and the player has agreed that data may leave their device.
class AnalyticsClientAdapter final : public BX::Core::Singleton<AnalyticsClientAdapter>,
                                     public BX::Analytics::Client::IClient {
public:
    void UseHost(const base::Ref<BX::Network::ClientNetworkConnection>& host) { m_host = base::Weak(host.Get()); }

    bool IsConnected() const override;
    Duskel::Async::Task<> SendAsync(base::Ref<BX::Network::CmdDesc> message) override;
    void RegisterRemoteNotification(Handler<std::string> onToken) override;
    void FetchDeferredAppLinkData(Handler<std::string, std::string> onLink) override;
    void SaveProfile() override;
    ::DeviceInfoSettings& DeviceInfoSettings() override;
    std::string QualityName() const override;

private:
    void Init() override;
    void DeInit() override;
    void OnPushTokenRecieved(const std::string& token);
    void OnAppLinkRecieved(const BX::Analytics::Client::IAppLinks::Link& link);

    base::Weak<BX::Network::ClientNetworkConnection> m_host;
    // The callbacks of services that wait for the token for push notifications, or for the link that led to the game.
    BXList<Handler<std::string>> m_callbacks;
    BXList<Handler<std::string, std::string>> m_appLinkCallbacks;
};
