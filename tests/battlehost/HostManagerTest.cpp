#include "battlehost/HostManager.h"

#include "WaitUntil.h"
#include "app/Program.h"
#include "base/ManualClock.h"
#include "battlehost/Guest.h"
#include "battlehost/TestOrder.h"
#include "game/balance/BalanceManager.h"
#include "game/balance/GameSettingsLoader.h"
#include "game/battle/IMainManager.h"
#include "game/characters/CharacterManager.h"
#include "net/connections/Line.h"
#include "net/udp/RudpClient.h"
#include "protocol/Allocations.h"
#include "protocol/battle/ConnectAnswer.h"
#include "protocol/battle/CourseCommands.h"
#include "protocol/battle/JoiningCommands.h"
#include "protocol/battle/RespawnCommands.h"
#include "protocol/battle/SteeringCommands.h"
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
        ASSERT_TRUE(RunUntil(50, [&] { return ann.IsPlaying() && bob.IsPlaying() && thief.IsGone(); }));
        EXPECT_EQ(thief.Result(), CanConnectResult::InvalidToken);
        RunUntil(10, [] { return false; });
    }
    ASSERT_TRUE(RunUntil(1200, [&] { return Host->Report().has_value(); }));
    EXPECT_THAT(Errors, testing::IsEmpty());
    const BattleReport& report = *Host->Report();
    EXPECT_EQ(report.BattleID, 7);
    EXPECT_THAT(report.Actions, testing::SizeIs(2));
    EXPECT_THAT(report.PlayerResults, testing::SizeIs(2));
    EXPECT_GT(report.Replay.size(), 100'000u);
}

TEST_F(HostManagerTest, ThrowsOutWhoeverSpeaksForOthers) {
    Begin(3);
    Guest ann(Host->Url(), 20001, "in 1");
    const auto isThrownOut = [&](Guest& guest, const base::Ref<CmdDesc>& message) {
        guest.Connection->Send(message);
        return RunUntil(5, [&] { return guest.IsGone(); });
    };
    {
        Guest stranger(Host->Url(), 0, ""); // who isn't in the battle yet, and never will be
        EXPECT_TRUE(isThrownOut(stranger, CmdDesc::Get<CmdWantMoveDesc>()));
    }
    Guest bob(Host->Url(), 20002, "in 2"), eve(Host->Url(), 20003, "in 3");
    ASSERT_TRUE(RunUntil(50, [&] { return ann.IsPlaying() && bob.IsPlaying() && eve.IsPlaying(); }));

    const auto hero = [](int32_t account) {
        const auto& heroes = Battle().CharacterManager->Objects;
        return *std::ranges::find(heroes, account, [](const auto& human) { return human->AccountID(); });
    };
    ASSERT_TRUE(RunUntil(20, [&] { return Session().GetPlayerByAccountID(20001).Get(); }));
    const auto move = CmdDesc::Get<CmdSetPointTargetDesc>();
    move->CharacterUID = hero(20001)->UID();
    EXPECT_TRUE(isThrownOut(eve, move));
    const auto leave = CmdDesc::Get<CmdLeaveBattleDesc>();
    leave->AccountID = 20001;
    EXPECT_TRUE(isThrownOut(bob, leave));
    const auto own = CmdDesc::Get<CmdSetPointTargetDesc>();
    own->CharacterUID = hero(20001)->UID();
    EXPECT_FALSE(isThrownOut(ann, own));
    EXPECT_TRUE(IsLoaded(Session().GetSessionInfoPlayerByAccount(20001)->CurrentState()));
    EXPECT_THAT(Errors, testing::IsEmpty());
}

/// But for what its replay keeps.
TEST_F(HostManagerTest, TakesNoMemoryForWhatIsToldAllTheTime) {
    Begin(1);
    Guest ann(Host->Url(), 20001, "in 1");
    ASSERT_TRUE(RunUntil(50, [&] { return ann.IsPlaying(); }));
    RunUntil(20, [] { return false; });
    const int allocations = Allocations([&] {
        const auto places = CmdDesc::Get<CmdCharacterSynchDesc>();
        for (uint32_t uid = 0; uid < 50; ++uid) places->Data.Add({.CharacterUID = uid});
        Host->Audience().Tell(places);
        Host->Audience().Flush();
    });
    EXPECT_LE(allocations, 1);
}

}
