#include "battlehost/HostManager.h"

#include "WaitUntil.h"
#include "app/Program.h"
#include "base/ManualClock.h"
#include "battlehost/TestOrder.h"
#include "game/balance/BalanceManager.h"
#include "game/balance/GameSettingsLoader.h"
#include "net/connections/Line.h"
#include "net/udp/RudpClient.h"
#include "protocol/battle/ConnectAnswer.h"
#include "protocol/battle/CourseCommands.h"
#include "protocol/battle/JoiningCommands.h"
#include "protocol/battle/RespawnCommands.h"
#include "protocol/login/Handshakes.h"

#include <gmock/gmock.h>

namespace {
using namespace BX::Network;
using namespace ZR_MultiplayerCore;
using ZR_Core::Managers::BalanceManager;

/// A battle host in this program, whose time passes as fast as the battle is worked out.
struct HostManagerTest : testing::Test {
    ~HostManagerTest() override {
        Host.reset();
        Clock.Leave();
        NetworkThread::Instance()->Send([] {});
    }
    void Begin(int32_t players) {
        BalanceManager::Instance().Load(ZR_Core::GameSettingsLoader(), engine::Folders::Content / "balance");
        Host.emplace(TestOrder(players), *Application.Application);
    }
    void Frame() {
        Clock.Advance(base::TimeSpan::FromSeconds(HostManager::FrameTime));
        Host->Frame(HostManager::FrameTime);
    }
    template <class F> bool RunUntil(double seconds, F condition) {
        for (; seconds > 0 && Errors.empty(); seconds -= HostManager::FrameTime) {
            if (condition()) return true;
            Frame();
        }
        return false;
    }

    base::ManualClock Clock;
    Program<PlainLauncher> Application;
    std::vector<std::string> Errors;
    base::Unhandled::Subscription ErrorSubscription =
        base::Unhandled::Subscribe([this](auto, const auto& error) { Errors.push_back(base::ErrorText(error)); });
    std::optional<HostManager> Host;
};

/// A player who looks on, and understands nothing.
struct Guest {
    Guest(const std::string& url, int32_t account, std::string key)
        : Connection(Rudp::CreateRudpClientConnection({.Url = url})) {
        Connection->EventConnected += [this, account, key](const auto&) {
            const auto hello = CmdDesc::Get<CmdCanConnectDesc>();
            hello->AccountID = account;
            hello->SecretKey = key;
            hello->ProtocolVersion = CmdDesc::Version;
            Connection->Send(hello);
        };
        Connection->EventDisconnected += [this](const auto&) { IsGone = true; };
        Connection->AddHandler<CmdConnectAnswerDesc>([this](CmdConnectAnswerDesc& answer) {
            Result = answer.CanConnect;
            if (Result == CanConnectResult::Allow) Connection->Send(CmdDesc::Get<CmdLevelLoadedDesc>());
        });
        Connection->AddHandler<CmdStartGameDesc>([this](CmdStartGameDesc&) { IsPlaying = true; });
        Connection->Connect();
    }
    ~Guest() { Connection->Dispose(); }

    const base::Ref<ClientNetworkConnection> Connection;
    std::optional<CanConnectResult> Result;
    bool IsPlaying = false, IsGone = false;
};

TEST_F(HostManagerTest, NobodyComes) {
    Begin(2);
    EXPECT_TRUE(RunUntil(70, [&] { return Host->Battle().IsForsaken(); }));
    EXPECT_FALSE(Host->Report());
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(HostManagerTest, HoldsABattleToTheEnd) {
    Begin(2);
    {
        Guest ann(Host->Url(), 20001, "in 1"), bob(Host->Url(), 20002, "in 2"), thief(Host->Url(), 20001, "in 2");
        ASSERT_TRUE(RunUntil(50, [&] { return ann.IsPlaying && bob.IsPlaying && thief.IsGone; }));
        EXPECT_EQ(thief.Result, CanConnectResult::InvalidToken);
        RunUntil(10, [] { return false; });
    }
    ASSERT_TRUE(RunUntil(1200, [&] { return Host->Report().has_value(); }));
    EXPECT_THAT(Errors, testing::IsEmpty());
    const BattleReport& report = *Host->Report();
    EXPECT_EQ(report.BattleID, 7);
    EXPECT_THAT(report.Actions, testing::SizeIs(2));
    EXPECT_THAT(report.PlayerResults, testing::SizeIs(2));
    EXPECT_GT(report.Replay.size(), 100'000u);
    std::printf("%zu bytes of replay, %f s\n", report.Replay.size(), Clock.Elapsed().TotalSeconds());
}

}
