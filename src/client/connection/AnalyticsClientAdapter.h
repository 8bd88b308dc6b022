#pragma once

#include "core/collections/BXList.h"
#include "net/connections/ClientNetworkConnection.h"
#include "services/analytics/Client.h"

/// Ties the analytics to the game: they speak through the connection to the village's host, as soon as he has let the
/// player in and the player has accepted that data leaves his machine.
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
    // Services that wait for the player's link or token.
    BXList<Handler<std::string>> m_callbacks;
    BXList<Handler<std::string, std::string>> m_appLinkCallbacks;
};
