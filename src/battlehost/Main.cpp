#include "base/Clock.h"
#include "base/EndSignal.h"
#include "base/File.h"
#include "base/Unhandled.h"
#include "battlehost/HostManager.h"
#include "battlehost/VoiceRelay.h"
#include "core/utils/DefaultCrypter.h"
#include "engine/app/Application.h"
#include "engine/device/DeviceStore.h"
#include "engine/device/Folders.h"
#include "engine/routine/Time.h"
#include "engine/template/DesignFile.h"
#include "game/battle/session/TimeManager.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/Character.h"
#include "game/effects/Abilities.h"
#include "logging/AotLog.h"
#include "logging/LogSinks.h"

#include <deque>

#include <sys/stat.h>

// Runs one battle for players on this machine and, with --listen, on others. The lobby starts this program: see
// protocol/battle/BattleSetup.h.

namespace {
using namespace Aldermoor::Logging;

constexpr char Usage[] =
    "Usage: %s FOLDER [--content DIR] [--balance DIR] [--listen ADDRESS:PORT] [--speed N]\n"
    "  FOLDER         contains the description of the battle; the report is written there\n"
    "  --content DIR  the game's content (default: ./content)\n"
    "  --balance DIR  the balance that the players' games use (default: the one in the content)\n"
    "  --listen ADDRESS:PORT\n"
    "                 let players on other machines join, through one of eight ports starting with this one\n"
    "  --speed N      for tests: run N times as fast as real time\n";

double Speed = 1;
std::filesystem::path Balance;
std::string ListenAddress; ///< the address for players on other machines; if empty, only this machine can join

/// Returns false if the arguments are invalid.
bool ReadOptions(std::span<char*> arguments) {
    std::filesystem::path folder;
    for (size_t i = 0; i < arguments.size(); ++i) {
        const std::string_view argument = arguments[i];
        if (argument == "--content" && ++i < arguments.size())
            engine::Folders::Content = arguments[i];
        else if (argument == "--balance" && ++i < arguments.size())
            Balance = arguments[i];
        else if (argument == "--listen" && ++i < arguments.size())
            ListenAddress = arguments[i];
        else if (argument == "--speed" && ++i < arguments.size())
            Speed = std::max(std::atof(arguments[i]), 1.0);
        else if (folder.empty() && !argument.starts_with("-"))
            folder = argument;
        else
            return false;
    }
    engine::Folders::PersistentData = folder;
    return !folder.empty();
}

/// Developers' switches: see docs/battle.md.
void ReadEnvironment() {
    const std::pair<const char*, bool&> switches[] = {
        {"COOLDOWNS_IGNORED", ZR_Core::Ability::CooldownsIgnored},
        {"NEED_VALIDATE_HEALTH_EQUALITY", Character::NeedValidateHealthEquality},
        {"NEED_LOGGING_HEALTH_CALLSTACKS", Character::NeedLoggingHealthCallstacks},
    };
    for (const auto& [name, isOn] : switches) isOn = std::getenv(name) != nullptr;
}

void StartLog(const std::filesystem::path& folder) {
    AotLog::SetLogger(
        AotLogger({MakeFileSink({.Folder = folder / "logs",
                                 .Name = "Battle_",
                                 .Stamp = base::Clock::Device().Now().ToString("yyyy-MM-ddTHHmmss.fff"),
                                 .MinimumLevel = LogEventLevel::Information,
                                 .OutputTemplate = "{Timestamp} {Level:u3} {Message:lj}{NewLine}{Exception}"})},
                  {}));
}

/// Writes the results of the battle to its folder. If the disk is full, tries again until it succeeds.
class ResultWriter {
public:
    explicit ResultWriter(std::filesystem::path folder) : m_folder(std::move(folder)) {}
    ResultWriter(const ResultWriter&) = delete;
    /// Waits until everything is written, unless the folder has been deleted.
    ~ResultWriter() {
        std::error_code ignored;
        while (!WritePending() && std::filesystem::exists(m_folder, ignored))
            std::this_thread::sleep_for(std::chrono::milliseconds(200));
    }

    void Write(std::function<void(const std::filesystem::path& folder)> write) {
        m_pendingWrites.push_back(std::move(write));
        WritePending();
    }
    /// Returns false while something is still to be written.
    bool WritePending() {
        try {
            for (; !m_pendingWrites.empty(); m_pendingWrites.pop_front()) m_pendingWrites.front()(m_folder);
        } catch (const base::IOException&) {
            if (!std::exchange(m_hasFailed, true))
                AotLog::Error(std::current_exception(), "A file of the battle can't be written yet. Trying again.");
        }
        return m_pendingWrites.empty();
    }

private:
    const std::filesystem::path m_folder;
    std::deque<std::function<void(const std::filesystem::path&)>> m_pendingWrites;
    bool m_hasFailed = false; // log only once, since the log would fill the disk again
};

/// Runs frames at the normal speed until `isOver` returns true or the program has to end.
template <class F> void RunFrames(HostManager& host, const base::CancellationToken& end, F isOver) {
    const base::Clock& clock = base::Clock::Device();
    constexpr double MaxFrameTime = 0.3; // avoids jumps in the battle
    for (base::TimeSpan last = clock.Elapsed(); !end.IsCancellationRequested() && !isOver();) {
        const base::TimeSpan start = clock.Elapsed();
        host.Frame(std::min((start - std::exchange(last, start)).TotalSeconds() * Speed, MaxFrameTime));
        std::this_thread::sleep_for(std::chrono::nanoseconds(
            base::TimeSpan::FromSeconds(HostManager::FrameTime / Speed) - (clock.Elapsed() - start)));
    }
}

/// Returns the sides on which players could still fight: they have living heroes, and haven't left the battle for good.
TeamType FindFighters(const HostedBattle& battle) {
    TeamType teams{};
    for (const auto& player : battle.SessionInfoPlayers)
        if (!player->IsBot() && !IsLeft(player->CurrentState()) &&
            !battle.BattleController->DrakarManager->GetCharacterDrakar(player->AccountID)->IsAllCharactersDead())
            teams |= player->TeamUID;
    return teams;
}

/// If the servers have ended and no player returns, or if the program has to exit, runs the rest of the battle as fast
/// as possible. The players get the result later, as long as the folder still exists.
void FinishBattle(HostManager& host, TeamType fighters) {
    // Players who quit a battle against bots have lost it. Otherwise, quitting would be the fastest way to win.
    const TeamType quitters = host.IsAnyPlayerConnected() ? TeamType() : fighters;
    if (IsTeam1(quitters) || IsTeam2(quitters))
        host.Battle().SessionController->SetTeamWin(IsTeam1(quitters) ? TeamType::Team2 : TeamType::Team1,
                                                    BattleEndReason::TeamSurrendered);
    // From now on, the battle's clock follows the frames. In real time, heroes would wait thousands of frames for their
    // return, and the battle would end no earlier than usual.
    const double lag = engine::Time::SinceStart() - engine::Time::Game();
    TimeManager::FuncRealtimeSinceStartup = [=] { return float(engine::Time::Game() + lag); };
    const base::Clock& clock = base::Clock::Device();
    constexpr std::chrono::minutes Timeout(5); // on a busy machine, the battle may run no faster than in real time
    for (const base::TimeSpan deadline = clock.Elapsed() + Timeout;
         !host.IsOver() && clock.Elapsed() < deadline && std::filesystem::exists(engine::Folders::PersistentData);)
        host.Frame(HostManager::FrameTime);
}

/// Replaces the players' keys if the lobby has changed them in the battle's order.
void UpdateKeys(HostManager& host, const BattlePort& port) try {
    static std::filesystem::file_time_type lastChange;
    const auto change = last_write_time(engine::Folders::PersistentData / "order");
    if (std::exchange(lastChange, change) == change) return;
    for (const auto& player : BattleSetup::Read(engine::Folders::PersistentData).Players) {
        BattleClients::PlayerSlot& slot = *host.Clients().Find(player.SessionInfo->AccountID);
        const std::string& key = player.GameplayInfo->SecretKey.value();
        if (slot.SecretKey == key) continue;
        port.ChangeKey(slot.SecretKey, key);
        BattleClients::ChangeKey(slot, key);
    }
} catch (const std::exception&) { // the folder has been deleted
}

void Run() {
    umask(S_IRWXG | S_IRWXO); // only the current user can read the players' keys
    const std::filesystem::path folder = engine::Folders::PersistentData;
    const base::EndSignals end = base::WatchForTermination();
    StartLog(folder);
    const auto errors = base::Unhandled::Subscribe(
        [](base::UnhandledKind, const std::exception_ptr& error) { AotLog::Error(error, "Unhandled error."); });
    BX::Core::DefaultCrypter::Install();
    engine::DesignFile::HasAllClasses = false; // the battle isn't displayed here
    engine::DeviceStore settings(folder);
    engine::Application application({.IsHeadless = true});
    const BattleFolderLock folderLock(folder);
    const BattleSetup setup = BattleSetup::Read(folder);
    const BattlePort port = ListenAddress.empty() ? BattlePort() : BattlePort(ListenAddress, setup);
    const VoiceRelay voices(port);
    ResultWriter results(folder); // outlives the host, whose events write to it
    HostManager host(setup, application, port, Balance);
    host.EventDecided += [&](const BattleReport& report) {
        folderLock.SetDecided();
        results.Write([=](const auto& path) { report.Write(path); });
    };
    host.Battle().SessionController->EventLeaveBattle +=
        [&](int32_t account) { results.Write([=](const auto& path) { LeftBattle::Write(path, account); }); };
    results.Write(
        [url = host.Url()](const auto& path) { base::WriteFile(BattleSetup::AddressFile(path), base::AsBytes(url)); });
    base::ReportToParent(host.Url());
    const auto timeToReturn = base::TimeSpan::FromSeconds(60 / Speed); // after a crash or with a bad connection
    base::TimeSpan returnDeadline;
    TeamType fighters{}; // when the last player quit: bots may lose that player's heroes before the deadline
    RunFrames(host, end.ExitRequested, [&] {
        UpdateKeys(host, port);
        results.WritePending();
        const base::TimeSpan now = base::Clock::Device().Elapsed();
        if (!end.ParentEnded.IsCancellationRequested() || host.IsAnyPlayerConnected()) {
            fighters = FindFighters(host.Battle());
            returnDeadline = IsNone(fighters) ? now : now + timeToReturn;
        }
        return host.IsOver() || host.Battle().IsAbandoned() || now > returnDeadline;
    });
    // Players can't join any more. The order also contains their names and keys.
    for (const auto& file : {BattleSetup::AddressFile(folder), folder / "order"}) std::filesystem::remove(file);
    if (host.Battle().SessionState() != BattleSessionState::WaitPlayers) FinishBattle(host, fighters);
    if (!host.IsOver()) return AotLog::Information("The battle has ended without a result.");
    results.Write([replay = host.Replay()](const auto& path) { BattleReport::WriteReplay(path, replay); });
    const base::TimeSpan deadline = base::Clock::Device().Elapsed() + std::chrono::seconds(15);
    RunFrames(host, end.ExitRequested, [&] {
        results.WritePending();
        return !host.IsAnyPlayerConnected() || base::Clock::Device().Elapsed() > deadline;
    });
}
}

int main(int count, char** arguments) {
    if (!ReadOptions({arguments + 1, size_t(count - 1)})) {
        std::fprintf(stderr, Usage, arguments[0]);
        return 2;
    }
    ReadEnvironment();
    try {
        Run();
        AotLog::Logger().Dispose();
        return 0;
    } catch (const std::exception& error) {
        AotLog::Error(std::current_exception(), "Failed to run the battle.");
        AotLog::Logger().Dispose();
        std::fprintf(stderr, "Failed to run the battle. %s\n", error.what());
        return 1;
    }
}
