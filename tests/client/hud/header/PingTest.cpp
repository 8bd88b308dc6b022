#include "base/ManualClock.h"
#include "client/battle/session/IBattleHostConnection.h"
#include "client/hud/BattleScreen.h"
#include "client/hud/counters/PingBehaviour.h"
#include "client/hud/header/BattleHeaderPanel.h"

namespace {

Duskel::Async::Task<> DoNothing() { co_return; }

struct TestHostConnection : IBattleHostConnection {
    TestHostConnection() { BX::Core::SingletonManual<IBattleHostConnection>::SetInstance(this); }
    ~TestHostConnection() override { BX::Core::SingletonManual<IBattleHostConnection>::SetInstance(nullptr); }
    void StartBattle(const ZR_Core::ClientBattleInfo&, bool) override {}
    void StopBattle() override {}
    void Send(base::Ref<BX::Network::CmdDesc>, BX::Network::DeliveryMethod) override {}
    Duskel::Async::Task<> StopBattleHostConnection() override { return DoNothing(); }
    void DisconnectFromBattleHost() override {}
    std::string Address() const override { return ""; }
    std::optional<int32_t> Ping() const override { return Time; }
    ZR_Core::NetworkReachability Reachability() const override { return {}; }
    void SendPing(int32_t) override {}
    void SendBattleInfo(const PlayerBattleInfo&) override {}
    std::optional<int32_t> Time = 40;
};

struct PingTest : TestHostConnection, BattleScreen<BattleHeaderPanel> {
    PingTest() : BattleScreen("templates/scripts/ui/panels/UIBattleHeader/BattleHeaderPanel") {
        EXPECT_FALSE(Screen.GetObject().Find("ping")->IsActive()) << "this battle has no host";
        PingBehaviour& ping = GetWidget<PingBehaviour>("ping");
        ping.DeInit();
        HasHost = true;
        ping.Init(Screen);
        HasHost = false; // only the display should think that there is a host
    }
    bool IsRemoteBattleLogic() const override { return HasHost; }
    /// Returns the parts of the display that are shown a second later.
    std::string GetPartsAfterPing(std::optional<int32_t> time) {
        Time = time;
        Clock.Advance(base::TimeSpan::FromSeconds(1));
        GetWidget<PingBehaviour>("ping").Tick();
        std::string parts;
        for (const char* part : {"green", "yellow", "red", "time", "bad"})
            if (Screen.GetObject().Find("ping")->Find(part)->IsActiveInHierarchy())
                parts += (parts.empty() ? "" : " ") + std::string(part);
        return parts;
    }
    base::ManualClock Clock;
    bool HasHost = false;
};

TEST_F(PingTest, TheDisplayStaysUntilTheConnectionHasBeenGoodForAWhile) {
    EXPECT_EQ(GetPartsAfterPing(119), "") << "only a red ping shows the display";
    EXPECT_EQ(GetPartsAfterPing(120), "red time bad");
    EXPECT_EQ(GetWidget<ZRText>("ping/time").Text(), "120 ms");
    EXPECT_EQ(GetPartsAfterPing(50), "yellow time");
    EXPECT_EQ(GetPartsAfterPing(49), "green time");
    EXPECT_EQ(GetPartsAfterPing(80), "yellow time") << "the display must stay for some more seconds";
    for (int32_t second = 0; second < 8; second++) EXPECT_EQ(GetPartsAfterPing(30), "green time") << second;
    EXPECT_EQ(GetPartsAfterPing(30), "");

    GetPartsAfterPing(200);
    EXPECT_EQ(GetPartsAfterPing(std::nullopt), "") << "without a connection";
    EXPECT_EQ(GetPartsAfterPing(200), "") << "after a lost connection, the display isn't shown again in this battle";
}

}
