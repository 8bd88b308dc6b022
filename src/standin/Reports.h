#pragma once

#include "protocol/services/AnalyticsCommands.h"
#include "protocol/services/ReportCommands.h"
#include "standin/Store.h"

namespace StandIn {

class VillageServer;
struct DevicesOfPlayer;
struct KnownDevice;

/// What clients report, in a folder that people read:
///
///     crashes/2026-12-24 17.20.05 3f2a....log    a crash report, once, however often it comes
///     devices/7.json                             on what players play
///     logs/2026-12-24 17.20.05 FileLog ....txt   the logs that clients are asked for
///     errors/....txt                             what players were told, with the log before it
///     letters.log                                what players write to those who run the servers
///     analytics.log                              what players do, for each service that counts it
///     events.log                                 a line for all else
///
/// Only the last ones are kept: see base/Limits.h. Without a folder nothing is. A full disk costs reports, and no more
/// than those.
class Reports : public base::Object {
public:
    explicit Reports(base::Ref<Store> store, std::filesystem::path folder = {});

    /// Takes what clients say to analytics.
    void AddTo(VillageServer& host);

    using Fields = std::map<std::string, std::string>;
    /// A request to the support service.
    void Take(const std::string& action, const Fields& fields) const;

    /// What a player has done, for "analytics", "attribution" or "facebook": one line in its file, however often it
    /// comes.
    void TakeEvent(const std::string& service, const base::Json& event) const;

    void TakeLetter(const ZR_MultiplayerCore::CmdProblemReportDesc& letter, int32_t player) const;
    /// One that was written on a page, by nobody knows whom.
    void TakeLetter(const std::string& page, const std::string& text) const;
    void TakeCrash(const BX::Analytics::CmdSendCrashLogDesc& report, int32_t player) const;
    /// Gives the number that the device has from now on. It is known again by the id of its engine.
    base::Ref<BX::Analytics::CmdSetDeviceInfoAnswerDesc> TakeDevice(BX::Analytics::DeviceInfo device, int32_t player);

    /// Deletes what names this player, and the devices that no other player uses.
    void Forget(int32_t player);

private:
    void Write(const std::string& name, std::string_view text) const;
    /// One with an id is there once.
    void AddLine(const std::string& file, const std::string& text, const std::string& id = {}) const;
    bool IsKnown(const std::string& folder, const std::string& digest) const;

    void AddDevice(int32_t device, int32_t player);
    void DeleteFilesOf(int32_t player) const;

    const base::Ref<Store> m_store;
    Records<KnownDevice> m_devices;
    Records<DevicesOfPlayer> m_players;
    const std::filesystem::path m_folder;
};

}
