#pragma once

#include "core/collections/BXList.h"
#include "engine/assets/Asset.h"

/// A game server that the client can connect to, identified by the URL of its gateway.
class ServerSettings : public base::Object, public base::IRecord {
public:
    std::optional<std::string> Alias; ///< a short name for lists
    std::string ApiGatewayUrl;
    std::string SocialServerUrl;

    const std::string& Name() const noexcept { return ApiGatewayUrl; }
    /// True if this is a friend's server, which is reached by an invite link.
    bool IsFriendServer() const;
    /// The name in lists.
    const std::string& Title() const noexcept { return Alias && !Alias->empty() ? *Alias : ApiGatewayUrl; }
    /// True if the addresses are equal. The aliases may differ.
    bool operator==(const ServerSettings& other) const noexcept {
        return ApiGatewayUrl == other.ApiGatewayUrl && SocialServerUrl == other.SocialServerUrl;
    }
    RECORD(ServerSettings)
};

/// The servers that the developer menu offers.
class ServerSettingsContainer : public engine::Asset {
public:
    const BXList<base::Ref<::ServerSettings>>& ServerSettings() const noexcept { return _serverSettings; }
    void Sort(); ///< by alias, then by address
    RECORD(ServerSettingsContainer)

private:
    BXList<base::Ref<::ServerSettings>> _serverSettings;
};

/// The server for new installations.
class DefaultServerSettingsContainer : public engine::Asset {
public:
    const base::Ref<ServerSettings>& Settings() const noexcept { return _serverSettings; }
    RECORD(DefaultServerSettingsContainer)

private:
    base::Ref<ServerSettings> _serverSettings = base::Make<ServerSettings>();
};
