/*
 * Describes the server records and their containers under their stored field names, recognises a
 * friend's server by an invite key within its gateway URL, and sorts the developer menu's list.
 */
#include "app/settings/ServerSettings.h"

#include "base/Describe.h"
#include "base/InviteKey.h"

DESCRIBE(ServerSettings, Named(Alias, "_alias"), Named(ApiGatewayUrl, "_apiGatewayUrl"),
         Named(SocialServerUrl, "m_socialServerUrl"))
DESCRIBE(ServerSettingsContainer, Base<engine::Asset>, _serverSettings)
DESCRIBE(DefaultServerSettingsContainer, Base<engine::Asset>, _serverSettings)

bool ServerSettings::IsFriendServer() const { return base::InviteKey::FindIn(ApiGatewayUrl).has_value(); }

void ServerSettingsContainer::Sort() {
    // The sort is stable, so servers with equal record texts keep their order. The list must not
    // contain null references.
    std::ranges::stable_sort(_serverSettings, {}, [](const auto& server) { return base::RecordText(*server); });
}
