#include "servers/Reports.h"

#include "base/Base64.h"
#include "base/Clock.h"
#include "base/Describe.h"
#include "base/File.h"
#include "base/Limits.h"
#include "base/Text.h"
#include "core/utils/CryptoUtils.h"
#include "logging/AotLog.h"
#include "protocol/services/ReportCommands.h"
#include "servers/village/VillageServer.h"

namespace GameServers {

using namespace BX::Analytics;
using Aldermoor::Logging::AotLog;
using ZR_MultiplayerCore::CmdLogEventDesc;
using ZR_MultiplayerCore::CmdProblemReportDesc;
namespace Limits = base::Limits;

struct KnownDevice {
    int32_t ID = 0;
    RECORD(KnownDevice)
};
DESCRIBE(KnownDevice, ID)

/// The devices that a player uses, the newest last.
struct PlayerDevices {
    BXList<int32_t> Devices;
    RECORD(PlayerDevices)
};
DESCRIBE(PlayerDevices, Devices)

static std::string Time(const base::DateTime& time) { return time.ToString("yyyy-MM-dd HH.mm.ss"); }
static std::string Now() { return Time(base::Clock::Device().UtcNow()); }

Reports::Reports(base::Ref<Store> store, std::filesystem::path folder)
    : m_store(store), m_devices(store, "devices"), m_players(store, "devices of players"), m_folder(std::move(folder)) {
}

void Reports::RegisterHandlers(VillageServer& host) {
    host.Connection->AddHandler<CmdSendCrashLogDesc>([reports = base::Ref(this), &host](CmdSendCrashLogDesc& report) {
        reports->StoreCrashReport(report, host.PlayerOf(report));
    });
    host.Connection->AddHandler<CmdSetDeviceInfoDesc>(
        [reports = base::Ref(this), &host](CmdSetDeviceInfoDesc& message) {
            if (!message.IsValid) return AotLog::Warning("The description of a device has a wrong digest.");
            host.Answer(message, reports->RegisterDevice(message.Info, host.PlayerOf(message)));
        });
    host.Connection->AddHandler<CmdProblemReportDesc>([reports = base::Ref(this), &host](CmdProblemReportDesc& letter) {
        reports->StoreLetter(letter, host.PlayerOf(letter));
    });
    // HandleLogEvent in ProfileRequests.cpp answers this message.
    host.Connection->AddHandler<CmdLogEventDesc>([reports = base::Ref(this), &host](CmdLogEventDesc& message) {
        const ZR_Core::LogEventData& event = message.LogEventData;
        reports->AddLine(
            "events",
            base::Format("{0} {1} player: {2} {3}", Now(), event.EventName, host.PlayerOf(message),
                         base::Json(base::Json::Array(event.EventData.begin(), event.EventData.end())).ToString()));
    });
}

// ---- Files

/// Returns the player named in the file name of a crash report: "2026-12-29 00.31.07 20001 4f0c….log".
static std::string ReadPlayerId(const std::string& name) {
    const auto words = base::Split(name, " ");
    return words.size() == 4 ? std::string(words[2]) : "";
}

/// Deletes the oldest reports of the player who uses the most space, so that a single player can neither fill the disk
/// nor push out the crash reports of others. All files without a player in their name count as one player's.
static void DeleteOldReports(const std::filesystem::path& folder) {
    struct Reporter {
        std::vector<std::filesystem::directory_entry> Files;
        double Share = 0; // of the available space
    };
    std::map<std::string, Reporter> reporters;
    const auto shareOf = [](const auto& file) {
        return std::max(1.0 / Limits::ReportFiles, double(file.file_size()) / Limits::ReportFolder);
    };
    double usedShare = 0;
    for (const auto& file : std::filesystem::directory_iterator(folder)) {
        Reporter& reporter = reporters[ReadPlayerId(file.path().filename())];
        reporter.Files.push_back(file);
        reporter.Share += shareOf(file);
        usedShare += shareOf(file);
    }
    while (usedShare > 1) {
        Reporter& largest =
            std::ranges::max_element(reporters, {}, [](const auto& entry) { return entry.second.Share; })->second;
        const auto oldest =
            std::ranges::min_element(largest.Files, {}, [](const auto& file) { return file.last_write_time(); });
        largest.Share -= shareOf(*oldest);
        usedShare -= shareOf(*oldest);
        std::filesystem::remove(*oldest);
        largest.Files.erase(oldest);
    }
}

void Reports::Write(const std::string& name, std::string_view text) const {
    if (m_folder.empty()) return;
    try {
        const std::filesystem::path file = m_folder / name;
        std::filesystem::create_directories(file.parent_path());
        base::WriteFile(file, base::AsBytes(text.substr(0, Limits::ReportFile)), base::FilePermissions::OwnerOnly);
        DeleteOldReports(file.parent_path());
    } catch (const std::exception& error) {
        AotLog::Warning("Failed to store the report {Name}. {Error}", name, error.what());
    }
}

void Reports::AddLine(const std::string& file, const std::string& text, const std::string& id) const {
    if (m_folder.empty()) return;
    try {
        const std::filesystem::path lines = m_folder / (file + ".log");
        std::filesystem::create_directories(m_folder);
        const std::string end = id.empty() ? "\n" : " " + id + "\n";
        if (!id.empty() && exists(lines) && base::ReadTextFile(lines).find(end) != std::string::npos) return;
        const std::string line = base::Replace(Limits::Truncate(text, Limits::ReportLine), "\n", " ") + end;
        if (exists(lines) && std::filesystem::file_size(lines) > Limits::ReportFile)
            std::filesystem::rename(lines, m_folder / (file + ".old.log"));
        base::File(lines, base::File::Access::Append, base::FilePermissions::OwnerOnly).Write(base::AsBytes(line));
    } catch (const std::exception& error) {
        AotLog::Warning("Failed to store a report. {Error}", error.what());
    }
}

bool Reports::HasReport(const std::string& folder, const std::string& digest) const {
    std::error_code ignored;
    for (const auto& file : std::filesystem::directory_iterator(m_folder / folder, ignored))
        if (file.path().stem().string().ends_with(digest)) return true;
    return false;
}

// ---- Incoming reports

/// A client that hasn't received the answer sends the event again before it sends the next one.
void Reports::StoreEvent(const std::string& service, const base::Json& event) const {
    const auto text = [&](const char* name) { return event[name].Get<std::string>(""); };
    base::Json parameters = event["parameters"];
    // This name is sent before the new player has an ID, so it couldn't be found again when the account is deleted.
    if (!parameters["user_name"].IsNull()) parameters.Set("user_name", nullptr);
    AddLine(service, base::Format("{0} {1} {2}", text("time"), text("name"), parameters.ToString()),
            base::Replace(Limits::Truncate(text("id"), Limits::DeviceName), "\n", " "));
}

/// A client whose connection broke while sending a crash report sends it again.
void Reports::StoreCrashReport(const CmdSendCrashLogDesc& report, int32_t player) const {
    const std::string digest = BX::Core::CryptoUtils::GetMD5Hash(report.Message);
    if (HasReport("crashes", digest)) return;
    const std::string head =
        base::Format("Player: {0}\nVersion: {1}\nTime: {2}\nDevice: {3}\nLanguage: {4}\nSystem: {5}, {6}\n\n", player,
                     report.ClientVersion, Time(report.UtcTime.ToUniversalTime()), report.UUID, report.Language,
                     report.DevicePlatform, report.OSVersion);
    Write("crashes/" + Time(report.UtcTime.ToUniversalTime()) + " " + std::to_string(player) + " " + digest + ".log",
          head + report.Message);
}

void Reports::StoreLetter(const CmdProblemReportDesc& letter, int32_t player) const {
    AddLine("letters", base::Format("{0} player: {1} {2}: {3}", Now(), player, letter.ProblemType,
                                    Limits::Truncate(letter.Message, Limits::ProblemReport)));
}

void Reports::StoreLetter(const std::string& page, const std::string& text) const {
    AddLine("letters", base::Format("{0} {1}: {2}", Now(), page,
                                    Limits::Truncate(base::Replace(text, "\r", ""), Limits::ProblemReport)));
}

/// A player can have several devices. Above the limit, the oldest is deleted; if it came back, it would get a new
/// number.
void Reports::AddDevice(int32_t device, int32_t player) {
    PlayerDevices playerDevices = m_players.Find(player).value_or(PlayerDevices());
    if (playerDevices.Devices.Contains(device)) return;
    playerDevices.Devices.Add(device);
    if (playerDevices.Devices.Count() > Limits::Devices) {
        m_devices.Remove(playerDevices.Devices[0]);
        playerDevices.Devices.RemoveAt(0);
    }
    m_players.Put(player, playerDevices);
}

base::Ref<CmdSetDeviceInfoAnswerDesc> Reports::RegisterDevice(DeviceInfo device, int32_t player) {
    const std::string name = Limits::Truncate(device.Engine3dUniqueID, Limits::DeviceName);
    std::optional<KnownDevice> knownDevice = m_devices.FindByKey(name);
    if (!knownDevice) {
        knownDevice = KnownDevice{int32_t(m_devices.NewId())};
        m_devices.Put(knownDevice->ID, *knownDevice, name);
    }
    AddDevice(knownDevice->ID, player);
    device.DeviceID = knownDevice->ID;
    device.PushToken.clear(); // with it, people who read these files could fetch the player's push messages
    base::Json text = base::Json::Parse(base::ToJson(device));
    text.Set("Player", player);
    Write("devices/" + std::to_string(knownDevice->ID) + ".json",
          Limits::Truncate(text.ToString(base::JsonWriter::Layout::Indented), Limits::ReportedDevice));
    auto answer = BX::Network::CmdDesc::Get<CmdSetDeviceInfoAnswerDesc>();
    answer->DeviceID = knownDevice->ID;
    answer->Password = base::Guid::NewGuid().ToString(); // not used by these servers
    answer->TimeStamp = uint64_t(base::Clock::Device().UtcNow().Ticks());
    return answer;
}

/// Logs are sent as Base64.
static std::string LogOf(const Reports::Fields& fields) {
    const auto found = fields.find("full_log");
    if (found == fields.end()) return {};
    try {
        return std::string(base::AsText(base::FromBase64(found->second)));
    } catch (const base::FormatException&) {
        return found->second;
    }
}

void Reports::HandleRequest(const std::string& action, const Fields& fields) const {
    std::string facts;
    for (const auto& [name, value] : fields)
        if (name != "full_log" && !value.empty()) facts += name + ": " + value + "\n";
    const bool isLog = action == "send_player_log", isError = action == "send_more_message_board";
    if (!isLog && !isError) return AddLine("events", Now() + " " + action + " " + facts);
    Write(base::Format("{0}/{1} {2}.txt", isLog ? "logs" : "errors", Now(), base::Guid::NewGuid().ToString()),
          facts + "\n" + LogOf(fields));
}

// ---- Deleting a player's data

/// Lines begin with the time and the name of the event or web page. Only letters from the game have no such name. See
/// RegisterHandlers, StoreLetter, StoreEvent and HandleRequest.
static bool IsPlayerLine(std::string_view line, int32_t player) {
    constexpr size_t TimeLength = sizeof("2026-12-29 00.31.07") - 1;
    line.remove_prefix(std::min(line.size(), TimeLength));
    const std::string playerField = base::Format(" player: {0} ", player);
    // A letter from the game. Players can write anything in it, so only its beginning counts.
    if (line.starts_with(" player: ")) return line.starts_with(playerField);
    return line.substr(std::min(line.find(' ', 1), line.size())).starts_with(playerField) ||
           line.find(base::Format(" player_id: {0} ", player)) != line.npos ||
           line.find(base::Format("\"user_id\":\"{0}\"", player)) != line.npos;
}

static void DeletePlayerLines(const std::filesystem::path& file, int32_t player) {
    const std::string text = base::ReadTextFile(file);
    std::string otherLines;
    for (size_t start = 0; start < text.size();) {
        const size_t end = std::min(text.find('\n', start), text.size() - 1) + 1;
        const std::string_view line(text.data() + start, end - start);
        if (!IsPlayerLine(line, player)) otherLines += line;
        start = end;
    }
    if (otherLines != text) base::WriteFile(file, base::AsBytes(otherLines), base::FilePermissions::OwnerOnly);
}

void Reports::DeletePlayerFiles(int32_t player) const {
    const auto filesIn = [this](const char* folder) {
        std::error_code ignored;
        std::vector<std::filesystem::path> files;
        for (const auto& file : std::filesystem::directory_iterator(m_folder / folder, ignored))
            if (file.is_regular_file()) files.push_back(file);
        return files;
    };
    for (const auto& file : filesIn("")) DeletePlayerLines(file, player);
    for (const auto& file : filesIn("crashes"))
        if (ReadPlayerId(file.filename()) == std::to_string(player)) std::filesystem::remove(file);
    const std::string sender = base::Format("player_id: {0}\n", player);
    const std::string lastUser = base::Format("\"Player\": {0}\n", player); // of a device, which others may use too
    for (const auto& [folder, playerLine] : {std::pair("logs", sender), {"errors", sender}, {"devices", lastUser}})
        for (const auto& file : filesIn(folder))
            if (base::ReadTextFile(file).find(playerLine) != std::string::npos) std::filesystem::remove(file);
}

void Reports::DeletePlayerData(int32_t player) {
    const PlayerDevices devices = m_players.Find(player).value_or(PlayerDevices());
    m_players.Remove(player);
    BXList<int32_t> unused = devices.Devices;
    for (const PlayerDevices& other : m_players.All())
        unused.RemoveAll([&](int32_t device) { return other.Devices.Contains(device); });
    for (const int32_t device : unused) m_devices.Remove(device);
    if (m_folder.empty()) return;
    m_store->RunAfterCommit([self = base::Ref(this), player, unused] {
        try {
            self->DeletePlayerFiles(player);
            for (const int32_t device : unused)
                std::filesystem::remove(self->m_folder / "devices" / (std::to_string(device) + ".json"));
        } catch (const std::exception& error) {
            AotLog::Error("Failed to delete the reports of {Player}. {Error}", player, error.what());
        }
    });
}

}
