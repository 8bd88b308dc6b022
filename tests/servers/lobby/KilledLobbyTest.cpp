#include "EnvironmentNumber.h"
#include "KillAtEachStep.h"
#include "TempFolder.h"
#include "core/utils/DefaultCrypter.h"
#include "servers/StoredRealm.h"
#include "servers/lobby/Battles.h"
#include "village/buildings/VillageController.h"

#include <gtest/gtest.h>

namespace GameServers::test {
namespace {

/// The servers of a single player.
class LobbyServers : public StoredRealm {
public:
    using StoredRealm::StoredRealm;

    int32_t AddAccount() const {
        const int32_t ann = m_accounts->Register({.Name = "Ann", .Password = "longship"}).Info.ID;
        m_store->Save();
        return ann;
    }
    int32_t GetSilver(int32_t account) const {
        return m_realm->Villages->Modify(account,
                                         [](HostVillage& village) { return village.VillageController->Silver(); });
    }
    base::Ref<GameServers::Battles> MakeLobby(const std::filesystem::path& battles) const {
        return base::Make<GameServers::Battles>(m_realm, GameServers::Battles::Settings{.Folder = battles});
    }
    /// Updates the battles, as the lobby does all the time.
    void Tick(GameServers::Battles& battles) const {
        RunAndSave([&](Realm&) { return battles.Tick(), true; }); // RunAndSave needs a result
    }
    /// Starts the lobby, after which the player enters her village.
    void StartLobby(const std::filesystem::path& battles, int32_t account) const {
        const GameServers::Battles startedLobby(m_realm, {.Folder = battles});
        EnterVillage(account);
    }
    void EnterVillage(int32_t account) const {
        RunAndSave([account](Realm& realm) {
            realm.Enter(account, *BX::Network::CmdDesc::Get<ZR_MultiplayerCore::CmdGetVillageAnswerDesc>());
            return realm.StartNotifying(account), true;
        });
    }
};

BattleReport MakeReport(int32_t account) {
    const auto end = base::Make<ZR_Core::VillageActionBattleEndData>();
    end->BattleID = 1;
    end->BattleRewardDesc.BattleReward.Silver = 70;
    BattleReport report;
    report.BattleID = 1;
    report.Actions.Add({account, end});
    return report;
}

/// The battle's process has just ended, and the disk is full for a moment.
TEST(KilledLobby, SettlesABattleAsSoonAsTheDiskHasSpace) {
    TestEnvironment environment;
    BX::Core::DefaultCrypter::Install();
    const TempFolder folder;
    const std::filesystem::path battles = folder / "battles";
    const LobbyServers servers(folder / "servers.db");
    const int32_t ann = servers.AddAccount(), previousSilver = servers.GetSilver(ann);
    std::filesystem::create_directories(battles / "1");
    std::optional<BattleFolderLock> host(std::in_place, battles / "1");
    const auto lobby = servers.MakeLobby(battles);
    MakeReport(ann).Write(battles / "1");
    host.reset();

    signal(SIGXFSZ, SIG_IGN); // as on a full disk, only the write fails
    rlimit usualLimit{};
    getrlimit(RLIMIT_FSIZE, &usualLimit);
    const rlimit noSpace{0, usualLimit.rlim_max};
    for (int32_t second = 0; second < 5; ++second) {
        setrlimit(RLIMIT_FSIZE, second < 3 ? &noSpace : &usualLimit);
        try {
            servers.Tick(*lobby);
            EXPECT_GE(second, 3);
        } catch (const base::IOException&) {
        }
        environment.Clock.Advance(std::chrono::seconds(1));
    }
    EXPECT_TRUE(std::filesystem::is_empty(battles));
    EXPECT_TRUE(lobby->IsEmpty());
    servers.EnterVillage(ann);
    EXPECT_EQ(servers.GetSilver(ann), previousSilver + 70);
}

/// A battle is paid once, even if the lobby is killed or the disk becomes full at any step. EACH=1 in the environment
/// tests all steps, which takes minutes.
TEST(KilledLobby, PaysForABattleOnce) {
    const TestEnvironment environment;
    BX::Core::DefaultCrypter::Install();
    const TempFolder folder;
    const std::string file = folder / "servers.db", copy = folder / "copy.db", battles = folder / "battles";
    const int32_t ann = LobbyServers(file).AddAccount(), previousSilver = LobbyServers(file).GetSilver(ann);
    const BattleReport report = MakeReport(ann);
    const auto startLobby = [&] {
        try {
            LobbyServers(copy).StartLobby(battles, ann);
        } catch (const base::IOException&) { // the disk is full
        }
    };
    for (const bool isDiskFull : {false, true}) {
        bool wasInterrupted = true;
        for (int step = 0; wasInterrupted; step += EnvironmentNumber("EACH", 7)) {
            for (const char* part : {"", "-wal", "-shm"}) std::filesystem::remove(copy + part);
            std::filesystem::copy_file(file, copy);
            std::filesystem::create_directories(battles + "/1");
            report.Write(battles + "/1");
            wasInterrupted = isDiskFull ? RunWithFullDisk(step, startLobby) : RunAndKillAtStep(step, startLobby);
            LobbyServers(copy).StartLobby(battles, ann);
            ASSERT_EQ(LobbyServers(copy).GetSilver(ann), previousSilver + 70) << step;
            ASSERT_TRUE(std::filesystem::is_empty(battles)) << step;
        }
    }
}

}
}
