#pragma once

#include "async/ThreadSyncContext.h"
#include "client/connection/OnlineVillage.h"
#include "client/village/ByHand.h"
#include "client/village/PlayersVillage.h"
#include "protocol/core/CommandBases.h"
#include "standin/program/Servers.h"
#include "standin/village/HostVillage.h"
#include "village/player/SameVillage.h"

#include <regex>

struct OwnTime {
    explicit OwnTime(int hour) : Clock(base::DateTime(2026, 3, 14, hour, 50, 0, base::DateTimeKind::Utc)) {}
    base::ManualClock Clock; // begins before the game does
};

/// A new player at home. All servers work on the thread of the game, and by the clock of the test.
struct AtHome : OwnTime, ByHand {
    explicit AtHome(int hour = 14) : AtHome(hour, {.Content = "content"}) {
        Begin();
        Come();
    }
    /// The player begins when the test says so.
    AtHome(int hour, StandIn::Servers::Options options) : OwnTime(hour) { StartServers(std::move(options)); }
    ~AtHome() override {
        End();
        Game.reset();
        StopServers();
        EXPECT_THAT(Errors, testing::IsEmpty());
    }
    using ByHand::Step;
    void Step(double seconds) override { Step(seconds, seconds); }
    /// Where the game goes faster than the clock.
    void Step(double seconds, double clockSeconds) {
        Clock.Advance(base::TimeSpan::FromSeconds(clockSeconds));
        RunFrame(seconds);
        m_rules->Tick();
    }

    /// Both ends of a line hear now and then that the other one lives.
    void Pass(base::TimeSpan time) {
        for (const base::TimeSpan most = std::chrono::seconds(80); time > base::TimeSpan();
             time -= std::min(time, most)) {
            Clock.Advance(std::min(time, most));
            Step(0.001);
            const auto answer = MultiPlayerManager::Instance().SendToHostRequestAsync(
                BX::Network::CmdDesc::Get<ZR_MultiplayerCore::PingRequest>());
            RunUntil([&] { return answer.IsCompleted(); }, 3000, 0.001);
        }
    }

    std::optional<StandIn::Servers> Servers;

    /// What his host has of him: `look` gets the HostVillage.
    template <class F> auto AtHost(F look) const {
        return Servers->Realm->Villages->In(Profile::Instance().AuthenticationSettings.PlayerID, look);
    }

    /// The player and his host know the same of it.
    void ExpectEqualVillages() {
        const auto known = [](VillageSessionDesc village) {
            village.Invites = {}; // the host keeps elsewhere what is between players
            village.Friends = {};
            village.BattleGroup = {};
            village.OutcomingBattleGroupInvites.Clear();
            village.VillageDesc.BattleGroupID = village.PlayerInfo.BattleGroupID = -1;
            static const std::regex Moment(R"(\d{4}-\d\d-\d\dT[\d:.]+)"); // as late as the host heard of it
            // The host counts a battle before its results are seen; nobody counts for what is done. Ranks are the
            // client's own note.
            static const std::regex Done(R"-("CurrentScore":\d+,"RewardTaken":true|"TotalBestGeneralRank":\d+)-");
            for (auto& hero : village.Characters) // the host tells of former dice with each throw, and at no login
                hero.PreviousHealthDiceValue = hero.PreviousDamageDiceValue = hero.PreviousAbility1DiceValue =
                    hero.PreviousAbility2DiceValue = 0;
            return std::regex_replace(std::regex_replace(Comparable(village), Moment, "a moment"), Done, "done");
        };
        const auto compare = [&] {
            VillageSessionDesc mine;
            PlayersSession().Pack(mine);
            const auto packed = [](StandIn::HostVillage& village) { return village.Packed(); };
            return Difference(known(mine), known(Servers->Realm->Villages->In(PlayersSession().AccountID, packed)));
        };
        auto [here, there] = compare();
        for (int patience = 10; here != there && patience > 0; --patience) { // the host may have news just now
            base::Thread::Sleep(std::chrono::milliseconds(1));
            Play(0.5);
            std::tie(here, there) = compare();
        }
        ASSERT_EQ(here, there);
    }

    /// Starts the game, as far as the first loading screen.
    void Begin() {
        Game->Start();
        LetHimIn();
    }
    /// After each start of the game, since it has keys of its own.
    void LetHimIn() {
        RunUntil([] { return CursorController::Inited(); });
        ZR_Core::ZRCryptoUtils::SetPasswordPrivateKey(Servers->Content.PasswordPrivateKey);
    }
    void Restart() { StayAway({}); }
    /// Lets time pass while the player's game doesn't run.
    void StayAway(base::TimeSpan time) {
        End();
        ZRApplication::SetTickingRunModeEnabled(false); // nobody misses its frames
        Clock.Advance(time);
        LetHimIn();
        Come();
    }

protected:
    void StartServers(StandIn::Servers::Options options) {
        const base::SyncContextScope scope(m_rules);
        options.Thread = m_rules;
        options.Accounts = {.HashIterations = 1, .TokenLife = std::chrono::days(400)};
        Servers.emplace(std::move(options));
        // Somebody else may have taken their port meanwhile.
        auto& account = Profile::Instance().AuthenticationSettings;
        account.ServerSettings = base::Make<ServerSettings>();
        account.ServerSettings->ApiGatewayUrl = Servers->Url();
        Profile::Instance().SaveAuthenticationSettings();
    }
    void StopServers() {
        m_rules->RunTask([this] { return Servers->StopAsync(); });
        Servers.reset();
    }
    /// While he plays on: a line ends when both ends let go.
    void StopServersBeneathHim() {
        const auto stopped = [this] {
            const base::SyncContextScope scope(m_rules);
            return Servers->StopAsync();
        }();
        RunUntil([&] { return stopped.IsCompleted(); });
        Servers.reset();
    }

private:
    const base::Ref<Duskel::Async::ThreadSyncContext> m_rules = base::Make<Duskel::Async::ThreadSyncContext>();
};
