#pragma once

#include "base/HttpMessage.h"
#include "game/balance/GameSettingsLoader.h"

#include <filesystem>
#include <map>

namespace GameServers {

/// Serves the balance to GameSettingsUpdater: the files of a folder as a single version, which doesn't change as long
/// as this object exists.
class BalanceSite : public ZR_Core::IGameSettingsLoader {
public:
    static constexpr char Path[] = "/support/static/balance_json/";

    explicit BalanceSite(const std::filesystem::path& folder);

    /// A hash of the files. Replays of battles with another version can't be watched.
    int32_t Version() const noexcept { return m_version; }
    base::HttpResponse operator()(const base::HttpRequest& request) const;
    /// Lets the servers' own BalanceManager read the same balance that the clients get.
    std::string ReadText(const std::filesystem::path& file) const override;
    /// For battle hosts, which read the same balance when they start.
    void WriteTo(const std::filesystem::path& folder) const;

private:
    std::map<std::string, base::Bytes> m_files; // by path
    int32_t m_version = 0;
};

}
