#include "servers/lobby/Battles.h"

#include "base/Base64.h"
#include "base/Clock.h"
#include "base/Describe.h"
#include "base/EndSignal.h"
#include "base/SecureRandom.h"
#include "base/Text.h"
#include "game/balance/BalanceManager.h"
#include "logging/AotLog.h"
#include "net/core/Uri.h"
#include "village/session/GameTime.h"

#include <signal.h>

namespace GameServers {

using Aldermoor::Logging::AotLog;
using base::Ref;
using ZR_Core::ClientBattleInfo;
using ZR_Core::Managers::BalanceManager;

DESCRIBE(SettledBattle, ID)

Battles::Battles(Ref<GameServers::Realm> realm, Settings settings)
    : m_realm(std::move(realm)), m_settings(std::move(settings)),
      m_settled(m_realm->Accounts->Store, "booked battles") { // the kind's name in existing files
    std::filesystem::create_directories(m_settings.Folder);
    m_realm->Replays = base::Make<Replays>(m_realm->Accounts->Store, m_settings.Folder.parent_path() / "replays");
    for (const SettledBattle& battle : m_settled.All())
        if (!std::filesystem::exists(m_settings.Folder / base::ToText(battle.ID))) m_settled.Remove(battle.ID);
    for (const auto& folder : std::filesystem::directory_iterator(m_settings.Folder)) {
        if (!BattleFolderLock::IsHeld(folder) && ApplyReportAndDelete(folder)) continue;
        // The battle's host is still running, or the disk is full.
        const auto& battle = m_battles.emplace_back(base::Make<Battle>());
        battle->Folder = folder;
        try {
            const std::string address = base::ReadTextFile(BattleSetup::AddressFile(folder));
            battle->Setup = BattleSetup::Read(folder);
            OnHostStarted(*battle, address);
        } catch (const std::exception&) { // players can't join it any more
            battle->CurrentState = State::Over;
            battle->Deadline = base::TimeSpan::MaxValue; // its host may still be calculating the result
        }
    }
    Tick(); // players can't return to decided battles
}

Battles::~Battles() {
    for (const auto& battle : m_battles)
        if (battle->Host) battle->Host->End(base::ParentEndSignal);
}

void Battles::Close() {
    for (const auto& battle : m_battles)
        if (battle->Host && battle->CurrentState == State::Running && !battle->Host->HasEnded())
            kill(battle->Host->Id(), base::ParentEndSignal);
}

// ---- Starting

static std::string NewKey() {
    base::Bytes secret(24);
    base::FillSecurely(secret);
    return base::ToBase64(secret);
}

bool Battles::HasCapacity() const { return std::ssize(m_battles) < m_settings.MaxBattles; }

Ref<const Battles::Battle> Battles::Start(BattleSetup setup) {
    const auto battle = base::Make<Battle>();
    setup.BattleID = static_cast<int32_t>(m_settled.NewId());
    for (BattleSetup::Player& player : setup.Players) {
        player.GameplayInfo->SecretKey = NewKey();
        player.ExitSecretKey = NewKey();
    }
    battle->Setup = std::move(setup);
    battle->Folder = m_settings.Folder / base::ToText(battle->Setup.BattleID);
    try {
        std::filesystem::create_directories(battle->Folder);
        battle->Setup.Write(battle->Folder);
        std::vector<std::string> arguments{battle->Folder, "--content", m_settings.Content};
        if (!m_settings.Balance.empty()) arguments.insert(arguments.end(), {"--balance", m_settings.Balance});
        if (!m_settings.Listen.empty()) arguments.insert(arguments.end(), {"--listen", m_settings.Listen});
        battle->Host = base::Make<base::ChildProcess>(m_settings.Program, std::move(arguments));
        battle->Address = battle->Host->ReadLineAsync(std::chrono::seconds(60));
        AotLog::Information("Starting battle {Id} in {Arena}.", battle->Setup.BattleID, battle->Setup.ArenaType);
    } catch (const std::exception&) {
        AotLog::Error(std::current_exception(), "Failed to start a battle.");
        battle->CurrentState = State::Over;
    }
    m_battles.push_back(battle);
    return battle;
}

void Battles::OnHostStarted(Battle& battle, const std::string& firstLine) const {
    if (!firstLine.starts_with("rudp://")) {
        AotLog::Error("The host of battle {Id} has failed to start: {Reason}", battle.Setup.BattleID, firstLine);
        battle.CurrentState = State::Over;
        return;
    }
    const auto uri = BX::Network::Uri::Parse(firstLine);
    const auto rules = BalanceManager::Instance().GetBattleSettingsModded(battle.Setup.ArenaType,
                                                                          battle.Setup.BattleMode, battle.Setup.Mods);
    const float maxDuration = rules->Modded->BattleTime + 300; // in seconds, including everything besides the fight
    battle.BattleInfo.IpAddres = BX::Network::IpAddress::Parse(uri.Host);
    battle.BattleInfo.Port = uri.Port;
    battle.BattleInfo.EndTime = GameTime().AddSeconds(maxDuration);
    battle.Deadline = base::Clock::Device().Elapsed() + base::TimeSpan::FromSeconds(maxDuration);
    battle.BattleInfo.ArenaType = battle.Setup.ArenaType;
    battle.BattleInfo.BattleMode = battle.Setup.BattleMode;
    battle.BattleInfo.Mods = battle.Setup.Mods;
    battle.CurrentState = State::Running;
}

// ---- Players

BattleSetup::Player* Battles::Battle::Find(int32_t account) {
    return Setup.Players.Find([=](const auto& player) { return player.SessionInfo->AccountID == account; });
}

std::optional<ClientBattleInfo> Battles::FindBattle(int32_t account) const {
    for (const auto& battle : m_battles) {
        const BattleSetup::Player* const player = battle->Find(account);
        if (!player || battle->CurrentState != State::Running || LeftBattle::Exists(battle->Folder, account)) continue;
        ClientBattleInfo info = battle->BattleInfo;
        info.SecretKey = *player->GameplayInfo->SecretKey;
        return info;
    }
    return {};
}

/// The player doesn't return to this battle, even after a restart of the servers.
static void SetLeft(const std::filesystem::path& folder, int32_t account) {
    try {
        LeftBattle::Write(folder, account);
    } catch (const base::IOException&) { // the battle has failed to start, or the disk is full
    }
}

bool Battles::Leave(int32_t account, const std::string& exitToken) {
    for (const auto& battle : m_battles)
        if (const auto* const player = battle->Find(account);
            player && (player->ExitSecretKey == exitToken || player->GameplayInfo->SecretKey == exitToken))
            SetLeft(battle->Folder, account);
    return !FindBattle(account);
}

/// Also stops the battle if there are no other players. Otherwise, a single player could start battles until no more
/// can run.
void Battles::ReleasePlayer(int32_t account) {
    for (const auto& battle : m_battles) {
        if (!battle->Find(account) || LeftBattle::Exists(battle->Folder, account)) continue;
        SetLeft(battle->Folder, account);
        if (battle->Setup.Players.Count() == 1 && battle->Host) battle->Host->End(SIGTERM);
    }
}

void Battles::ChangeKey(int32_t account) {
    for (const auto& battle : m_battles) {
        const BattleSetup::Player* const player = battle->Find(account);
        if (!player || battle->CurrentState == State::Over) continue;
        if (!std::filesystem::exists(battle->Folder / "order")) continue; // players can't join it any more
        const auto previousKey = std::exchange(player->GameplayInfo->SecretKey, NewKey());
        try {
            battle->Setup.Write(battle->Folder);
        } catch (const base::IOException&) {
            player->GameplayInfo->SecretKey = previousKey;
            AotLog::Error(std::current_exception(), "Failed to replace a key of battle {Id}. The old key stays valid.",
                          battle->Setup.BattleID);
        }
    }
}

int32_t Battles::PlayersCount() const {
    int32_t count = 0;
    for (const auto& battle : m_battles)
        if (battle->CurrentState != State::Over) count += battle->Setup.Players.Count();
    return count;
}

// ---- The end

void Battles::Tick() {
    // After the report, the battle's host writes the replay. It gets this time even if a full disk has delayed the
    // report.
    constexpr std::chrono::seconds TimeForReplay(60);
    for (const auto& battle : std::vector(m_battles)) {
        if (battle->CurrentState == State::Starting && battle->Address->IsCompleted())
            OnHostStarted(*battle, battle->Address->GetResult());
        if (battle->CurrentState == State::Running && std::filesystem::exists(battle->Folder / "report")) {
            battle->CurrentState = State::Over;
            battle->Deadline = std::max(battle->Deadline, base::Clock::Device().Elapsed() + TimeForReplay);
            try {
                ApplyReport(battle->Folder);
            } catch (const DatabaseException&) { // tried again when the battle's host has ended
                AotLog::Error(std::current_exception(), "Failed to add the results of battle {Id}. Trying again later.",
                              battle->Setup.BattleID);
            }
        } else if (HasEnded(*battle)) {
            if (battle->CurrentState == State::Running)
                AotLog::Warning("Battle {Id} has ended without a result. Its log is in {Folder}.",
                                battle->Setup.BattleID, FailedBattlesFolder().string());
            battle->CurrentState = State::Over;
            battle->NextAttempt = base::Clock::Device().Elapsed() + std::chrono::seconds(1); // the disk may be full
            if (ApplyReportAndDelete(battle->Folder))
                m_realm->Accounts->Store->RunAfterCommit([this, battle] { std::erase(m_battles, battle); });
        }
    }
    UpdateFighters();
}

/// Other players see who is in a battle. Players who are looking at the result still count, although they aren't
/// connected to any server, so that their groups wait for them. Players who haven't returned after a few minutes count
/// as offline.
void Battles::UpdateFighters() {
    constexpr std::chrono::minutes TimeForResult(3);
    const base::TimeSpan now = base::Clock::Device().Elapsed();
    for (const auto& battle : m_battles)
        for (const BattleSetup::Player& player : battle->Setup.Players) {
            const int32_t account = player.SessionInfo->AccountID;
            const bool isExpected =
                battle->CurrentState == State::Running && !LeftBattle::Exists(battle->Folder, account);
            if (isExpected) m_fighters[account] = {battle->Setup.ArenaType, now + TimeForResult};
        }
    std::erase_if(m_fighters, [&](const auto& entry) {
        const auto& [account, fighter] = entry;
        return !FindBattle(account) && (m_realm->OnlinePlayers->IsInVillage(account) || fighter.Until < now);
    });
    std::map<int32_t, ArenaType> playersInBattle;
    for (const auto& [account, fighter] : m_fighters) playersInBattle[account] = fighter.Arena;
    for (const auto& [account, arena] : std::exchange(m_realm->Accounts->PlayersInBattle, playersInBattle)) {
        if (playersInBattle.contains(account) || m_realm->OnlinePlayers->IsInVillage(account)) continue;
        m_realm->Accounts->RecordLogout(account);
        m_realm->GroupActions->HandleDeparture(account);
    }
}

/// Also true if the battle's host is still running after its deadline. Such a host is killed, unless the servers' last
/// run started it.
bool Battles::HasEnded(Battle& battle) {
    if (base::Clock::Device().Elapsed() < battle.NextAttempt) return false;
    const bool isRunning = battle.Host ? !battle.Host->HasEnded() : BattleFolderLock::IsHeld(battle.Folder);
    if (!isRunning) return battle.CurrentState != State::Starting; // OnHostStarted handles hosts that fail to start
    if (battle.CurrentState == State::Starting || base::Clock::Device().Elapsed() < battle.Deadline) return false;
    if (battle.CurrentState == State::Running && BattleFolderLock::IsDecidedIn(battle.Folder))
        return false; // waits for disk space
    AotLog::Error("The host of battle {Id} doesn't stop.", battle.Setup.BattleID);
    return true; // deleting the Battle object kills the host
}

std::filesystem::path Battles::FailedBattlesFolder() const { return m_settings.Folder.string() + " without end"; }

/// Keeps the logs for analysis, but only the latest.
void Battles::StoreLog(const std::filesystem::path& folder) const {
    constexpr int32_t KeptLogs = 20;
    std::error_code ignored;
    if (std::filesystem::exists(folder / "report") || !std::filesystem::exists(folder / "logs")) return;
    std::filesystem::create_directories(FailedBattlesFolder(), ignored);
    std::filesystem::rename(folder / "logs", FailedBattlesFolder() / folder.filename(), ignored);
    const auto numberOf = [](const auto& path) {
        return base::TryParse<int32_t>(path.filename().string()).value_or(0);
    };
    for (const auto& log : std::filesystem::directory_iterator(FailedBattlesFolder(), ignored))
        if (numberOf(log.path()) <= numberOf(folder) - KeptLogs) std::filesystem::remove_all(log, ignored);
}

bool Battles::ApplyReportAndDelete(const std::filesystem::path& folder) {
    try {
        StoreLog(folder);
        ApplyReport(folder);
        StoreReplay(folder);
        m_realm->Accounts->Store->RunAfterCommit([folder] { // runs once the results are on disk
            std::error_code ignored;
            std::filesystem::remove_all(folder, ignored);
        });
        return true;
    } catch (const DatabaseException&) {
        AotLog::Error(std::current_exception(),
                      "Failed to add the results of the battle in {Folder}. Trying again later.", folder.string());
        return false;
    }
}

/// Applies the results of a battle, but only once, however often this is called. A report that can't be applied is
/// lost, unless the only reason is a full disk.
void Battles::ApplyReport(const std::filesystem::path& folder) {
    try {
        Store::StoreTransaction transaction(*m_realm->Accounts->Store);
        const auto report = BattleReport::Read(folder);
        if (!report || m_settled.Find(report->BattleID)) return;
        m_settled.Put(report->BattleID, {report->BattleID});
        for (const auto& action : report->Actions) {
            if (auto* const end = dynamic_cast<ZR_Core::VillageActionBattleEndData*>(action.Data.Get()))
                // The battle's host uses the machine's clock, which can be behind the servers' time. If that clock was
                // set back after the battle, the sum could be in the future.
                end->BattleRewardDesc.When =
                    std::min(end->BattleRewardDesc.When + m_realm->Accounts->Time->Lead(), GameTime());
            m_realm->Villages->ApplyAction(action);
        }
        transaction.Commit();
        AotLog::Information("Battle {Id} has ended.", report->BattleID);
    } catch (const DatabaseException&) {
        throw;
    } catch (const std::exception&) {
        AotLog::Error(std::current_exception(), "Failed to add the results of the battle in {Folder}.",
                      folder.string());
    }
}

void Battles::StoreReplay(const std::filesystem::path& folder) const {
    try {
        if (!std::filesystem::exists(folder / "replay")) return; // the battle's host was killed before it wrote one
        m_realm->Replays->Add(BattleReport::Read(folder).value().BattleID, folder / "replay");
    } catch (const std::exception&) {
        AotLog::Error(std::current_exception(), "Failed to store the replay of the battle in {Folder}.",
                      folder.string());
    }
}

}
