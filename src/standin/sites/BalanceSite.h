#pragma once

#include "base/HttpMessage.h"
#include "game/balance/GameSettingsLoader.h"

#include <filesystem>
#include <map>

namespace StandIn {

/// The balance for GameSettingsUpdater: the files of a folder as one version, which stays as it is until this ends.
class BalanceSite : public ZR_Core::IGameSettingsLoader {
public:
    static constexpr char Path[] = "/support/static/balance_json/";

    explicit BalanceSite(const std::filesystem::path& folder);

    /// Another one when any file differs. Replays of battles that had another one can't be watched.
    int32_t Version() const noexcept { return m_version; }
    base::HttpResponse operator()(const base::HttpRequest& request) const;
    /// What the servers' own BalanceManager reads, which so has the balance of the clients.
    std::string ReadText(const std::filesystem::path& file) const override;
    /// For battle hosts, which read the same balance when they start.
    void WriteTo(const std::filesystem::path& folder) const;

private:
    std::map<std::string, base::Bytes> m_files; // by their paths
    int32_t m_version = 0;
};

}
