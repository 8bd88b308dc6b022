#pragma once

#include "protocol/services/AnalyticsCommands.h"
#include "protocol/services/ReportCommands.h"
#include "servers/Store.h"

namespace GameServers {

class VillageServer;
struct PlayerDevices;
struct KnownDevice;

/// Stores the reports of clients as files in a folder, for people to read:
///
///     crashes/2026-12-24 17.20.05 20001 3f2a....log   a crash report of player 20001, stored only once
///     devices/7.json                                  the devices that players use
///     logs/2026-12-24 17.20.05 ....txt                the logs that clients were asked for
///     errors/....txt                                  error messages that players saw, with the log before them
///     letters.log                                     messages from players to the operators of the servers
///     analytics.log                                   what players do; one such file for each analytics service
///     events.log                                      one line for everything else
///
/// Only the latest are kept: see base/Limits.h. Without a folder, no files are written. On a full disk, reports are
/// lost, but nothing else.
class Reports : public base::Object {
public:
    explicit Reports(base::Ref<Store> store, std::filesystem::path folder = {});

    /// Handles the messages with which clients report something.
    void RegisterHandlers(VillageServer& host);

    using Fields = std::map<std::string, std::string>;
    /// Handles a request to the support service.
    void HandleRequest(const std::string& action, const Fields& fields) const;

    /// Stores a player's action for "analytics", "attribution" or "facebook": one line in its file, even if it is sent
    /// repeatedly.
    void StoreEvent(const std::string& service, const base::Json& event) const;

    void StoreLetter(const ZR_MultiplayerCore::CmdProblemReportDesc& letter, int32_t player) const;
    /// Stores a message from a web page, whose author is unknown.
    void StoreLetter(const std::string& page, const std::string& text) const;
    void StoreCrashReport(const BX::Analytics::CmdSendCrashLogDesc& report, int32_t player) const;
    /// Returns the number that identifies the device from now on. Known devices are recognised by their
    /// Engine3dUniqueID.
    base::Ref<BX::Analytics::CmdSetDeviceInfoAnswerDesc> RegisterDevice(BX::Analytics::DeviceInfo device,
                                                                        int32_t player);

    /// Deletes everything that names this player, and the devices that no other player uses.
    void DeletePlayerData(int32_t player);

private:
    void Write(const std::string& name, std::string_view text) const;
    /// A line with an ID is added only once.
    void AddLine(const std::string& file, const std::string& text, const std::string& id = {}) const;
    bool HasReport(const std::string& folder, const std::string& digest) const;

    void AddDevice(int32_t device, int32_t player);
    void DeletePlayerFiles(int32_t player) const;

    const base::Ref<Store> m_store;
    Records<KnownDevice> m_devices;
    Records<PlayerDevices> m_players;
    const std::filesystem::path m_folder;
};

}
