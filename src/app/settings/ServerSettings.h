#pragma once

#include "core/collections/BXList.h"
#include "engine/assets/Asset.h"

/// The game service that a client talks to. Known by the address of its gateway.
class ServerSettings : public base::Object, public base::IRecord {
public:
    std::optional<std::string> Alias; ///< short, for lists
    std::string ApiGatewayUrl;
    std::string SocialServerUrl;

    const std::string& Name() const noexcept { return ApiGatewayUrl; }
    /// Whether these are the servers of a friend, known by their link.
    bool AreFriends() const;
    /// What lists show.
    const std::string& Title() const noexcept { return Alias && !Alias->empty() ? *Alias : ApiGatewayUrl; }
    /// Entries with the same addresses are equal, whatever they are called.
    bool operator==(const ServerSettings& other) const noexcept {
        return ApiGatewayUrl == other.ApiGatewayUrl && SocialServerUrl == other.SocialServerUrl;
    }
    RECORD(ServerSettings)
};

/// The servers that the developer menu offers.
class ServerSettingsContainer : public engine::Asset {
public:
    const BXList<base::Ref<::ServerSettings>>& ServerSettings() const noexcept { return _serverSettings; }
    void Sort(); ///< by what they are written as
    RECORD(ServerSettingsContainer)

private:
    BXList<base::Ref<::ServerSettings>> _serverSettings;
};

/// The server that a new installation uses.
class DefaultServerSettingsContainer : public engine::Asset {
public:
    const base::Ref<ServerSettings>& Settings() const noexcept { return _serverSettings; }
    RECORD(DefaultServerSettingsContainer)

private:
    base::Ref<ServerSettings> _serverSettings = base::Make<ServerSettings>();
};
