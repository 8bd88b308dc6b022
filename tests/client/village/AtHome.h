#pragma once

#include "async/ThreadSyncContext.h"
#include "client/village/ByHand.h"
#include "standin/program/Servers.h"

struct OwnTime {
    explicit OwnTime(int hour) : Clock(base::DateTime(2026, 3, 14, hour, 50, 0, base::DateTimeKind::Utc)) {}
    base::ManualClock Clock; // begins before the game does
};

/// A new player at home. All servers work on the thread of the game, and by the clock of the test.
struct AtHome : OwnTime, ByHand {
    explicit AtHome(int hour = 14) : OwnTime(hour) {
        StartServers();
        auto& account = Profile::Instance().AuthenticationSettings;
        account.ServerSettings = base::Make<ServerSettings>();
        account.ServerSettings->ApiGatewayUrl = Servers->Url();
        Profile::Instance().SaveAuthenticationSettings();
        Game->Start();
        Enter();
    }
    ~AtHome() override {
        End();
        Game.reset();
        m_rules->RunTask([this] { return Servers->StopAsync(); });
        Servers.reset();
        EXPECT_THAT(Errors, testing::IsEmpty());
    }
    using ByHand::Step;
    void Step(double seconds) override {
        Clock.Advance(base::TimeSpan::FromSeconds(seconds));
        RunFrame(seconds);
        m_rules->Tick();
    }

    std::optional<StandIn::Servers> Servers;

    void Restart() { StayAway({}); }
    /// His game doesn't run meanwhile.
    void StayAway(base::TimeSpan time) {
        End();
        ZRApplication::SetTickingRunModeEnabled(false); // nobody misses its frames
        Clock.Advance(time);
        Enter();
    }

private:
    void Enter() {
        RunUntil([] { return CursorController::Inited(); });
        ZR_Core::ZRCryptoUtils::SetPasswordPrivateKey(Servers->Content.PasswordPrivateKey); // the game has its own keys
        Come();
    }
    void StartServers() {
        const base::SyncContextScope scope(m_rules);
        Servers.emplace(
            StandIn::Servers::Options{.Content = "content",
                                      .Thread = m_rules,
                                      .Accounts = {.HashIterations = 1, .TokenLife = std::chrono::days(400)}});
    }

    const base::Ref<Duskel::Async::ThreadSyncContext> m_rules = base::Make<Duskel::Async::ThreadSyncContext>();
};
