#include "app/settings/ServerSettings.h"

#include "base/Describe.h"

DESCRIBE(ServerSettings, Named(Alias, "_alias"), Named(ApiGatewayUrl, "_apiGatewayUrl"),
         Named(SocialServerUrl, "m_socialServerUrl"))
DESCRIBE(ServerSettingsContainer, Base<engine::Asset>, _serverSettings)
DESCRIBE(DefaultServerSettingsContainer, Base<engine::Asset>, _serverSettings)

void ServerSettingsContainer::Sort() {
    std::ranges::stable_sort(_serverSettings, {}, [](const auto& server) { return base::RecordText(*server); });
}
