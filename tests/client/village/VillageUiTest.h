#pragma once

#include "async/ThreadSyncContext.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/GameUiTest.h"
#include "client/village/PlayersVillage.h"
#include "protocol/core/CommandBases.h"
#include "servers/program/Servers.h"
#include "servers/village/HostVillage.h"
#include "village/player/SameVillage.h"

#include <regex>

struct TestTime {
    explicit TestTime(int hour) : Clock(base::DateTime(2026, 3, 14, hour, 50, 0, base::DateTimeKind::Utc)) {}
    base::ManualClock Clock; // created before the game
};

/// A new player in their village. All servers run on the game's thread, and use the test's clock.
struct VillageUiTest : TestTime, GameUiTest {
    explicit VillageUiTest(int hour = 14) : VillageUiTest(hour, {.Content = "content"}) {
        StartGame();
        WaitForVillage();
    }
    /// The game only starts when the test says so.
    VillageUiTest(int hour, GameServers::Servers::Options options) : TestTime(hour) {
        StartServers(std::move(options));
    }
    ~VillageUiTest() override {
        CloseGame();
        Game.reset();
        StopServers();
        EXPECT_THAT(Errors, testing::IsEmpty());
    }
    using GameUiTest::Step;
    void Step(double seconds) override { Step(seconds, seconds); }
    /// For tests in which the game runs faster than the clock.
    void Step(double seconds, double clockSeconds) {
        Clock.Advance(base::TimeSpan::FromSeconds(clockSeconds));
        RunFrame(seconds);
        m_serverContext->Tick();
    }

    /// Advances the clock in steps, so that both ends of a connection keep receiving pings.
    void AdvanceTime(base::TimeSpan time) {
        for (const base::TimeSpan maximum = std::chrono::seconds(80); time > base::TimeSpan();
             time -= std::min(time, maximum)) {
            Clock.Advance(std::min(time, maximum));
            Step(0.001);
            const auto answer = MultiPlayerManager::Instance().SendToHostRequestAsync(
                BX::Network::CmdDesc::Get<ZR_MultiplayerCore::PingRequest>());
            RunUntil([&] { return answer.IsCompleted(); }, 3000, 0.001);
        }
    }

    std::optional<GameServers::Servers> Servers;

    /// Calls `access` with the player's HostVillage, and returns the result.
    template <class F> auto AccessHostVillage(F access) const {
        return Servers->Realm->Villages->Modify(Profile::Instance().AuthenticationSettings.PlayerID, access);
    }

    /// Checks that the player's client and the host have the same village.
    void ExpectEqualVillages() {
        const auto getComparableText = [](VillageSessionDesc village) {
            // The host doesn't store these in the village, because they concern several players.
            village.Invites = {};
            village.Friends = {};
            village.BattleGroup = {};
            village.OutcomingBattleGroupInvites.Clear();
            village.VillageDesc.BattleGroupID = village.PlayerInfo.BattleGroupID = -1;

            static const std::regex Moment(R"(\d{4}-\d\d-\d\dT[\d:.]+)"); // the host records slightly later times
            // The host counts a battle before its results are shown, so a finished task may have another score there.
            // It updates the player's rank only at the login.
            static const std::regex Done(R"-("CurrentScore":\d+,"RewardTaken":true|"TotalBestGeneralRank":\d+)-");
            for (auto& hero : village.Characters) // the host sends previous dice with each throw, but not at the login
                hero.PreviousHealthDiceValue = hero.PreviousDamageDiceValue = hero.PreviousAbility1DiceValue =
                    hero.PreviousAbility2DiceValue = 0;
            return std::regex_replace(std::regex_replace(ToComparableText(village), Moment, "a moment"), Done, "done");
        };
        const auto compare = [&] {
            VillageSessionDesc clientVillage;
            PlayerSession().Pack(clientVillage);
            const auto packed = [](GameServers::HostVillage& village) { return village.Packed(); };
            return FindFirstDifference(
                getComparableText(clientVillage),
                getComparableText(Servers->Realm->Villages->Modify(PlayerSession().AccountID, packed)));
        };
        auto [clientText, hostText] = compare();
        // If they differ, the host may just have sent an update.
        for (int attempts = 100; clientText != hostText && attempts > 0; --attempts) {
            base::Thread::Sleep(std::chrono::milliseconds(1));
            RunFor(0.5);
            std::tie(clientText, hostText) = compare();
        }
        ASSERT_EQ(clientText, hostText);
    }

    /// Starts the game, up to the first loading screen.
    void StartGame() {
        Game->Start();
        RestoreServerKey();
    }
    /// Waits until the game has started, and sets the servers' private key again: the servers run in the game's
    /// process, so the game may have replaced this key with its own.
    void RestoreServerKey() {
        RunUntil([] { return QualityManager::Inited(); }); // by then, the game has set its keys
        ZR_Core::ZRCryptoUtils::SetPasswordPrivateKey(Servers->Content.PasswordPrivateKey);
    }
    void Restart() { SkipOfflineTime({}); }
    /// Advances the clock while the player's game isn't running.
    void SkipOfflineTime(base::TimeSpan time) {
        CloseGame();                                 // it starts again with the next frames
        ZRApplication::SetHangReportsEnabled(false); // otherwise, the pause would be reported as a hang
        Clock.Advance(time);
        RestoreServerKey();
        WaitForVillage();
    }

protected:
    void StartServers(GameServers::Servers::Options options) {
        const base::SyncContextScope scope(m_serverContext);
        options.Thread = m_serverContext;
        options.Accounts = {.HashIterations = 1, .TokenLife = std::chrono::days(400)};
        Servers.emplace(std::move(options));
        // The servers' port can change with each start.
        auto& account = Profile::Instance().AuthenticationSettings;
        account.ServerSettings = base::Make<ServerSettings>();
        account.ServerSettings->ApiGatewayUrl = Servers->Url();
        Profile::Instance().SaveAuthenticationSettings();
    }
    void StopServers() {
        m_serverContext->RunTask([this] { return Servers->StopAsync(); });
        Servers.reset();
    }
    /// Lets the game run until the servers have stopped: a connection only ends when both sides release it.
    void StopServersWhilePlaying() {
        const auto stopped = [this] {
            const base::SyncContextScope scope(m_serverContext);
            return Servers->StopAsync();
        }();
        RunUntil([&] { return stopped.IsCompleted(); });
        Servers.reset();
    }

private:
    const base::Ref<Duskel::Async::ThreadSyncContext> m_serverContext = base::Make<Duskel::Async::ThreadSyncContext>();
};
