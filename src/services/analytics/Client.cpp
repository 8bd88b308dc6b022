/*
 * Keeps the one IClient that the analytics use, registered under both of its interfaces. A second
 * Init throws until DeInit has removed the first.
 */
#include "services/analytics/Client.h"

#include "services/analytics/DeviceInfoManager.h"

namespace BX::Analytics::Client {

static std::optional<Core::Registered<IClient, IAnalyticsService>> s_client;

void Client::Init(IClient& client) {
    if (s_client) throw base::InvalidOperationException("BX.Analytics.Client.Client is already inited!");
    s_client.emplace(client);
    Network::CmdHandlerContainer::RegisterHandlers<CmdSetDeviceInfoAnswer>();
}

void Client::DeInit() { s_client.reset(); }

}
