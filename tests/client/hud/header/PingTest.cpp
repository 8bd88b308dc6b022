#include "base/ManualClock.h"
#include "client/battle/session/IBattleHostConnection.h"
#include "client/hud/BattleScreen.h"
#include "client/hud/counters/PingBehaviour.h"
#include "client/hud/header/BattleHeaderPanel.h"

namespace {

Duskel::Async::Task<> Nothing() { co_return; }

struct Host : IBattleHostConnection {
    Host() { BX::Core::SingletonManual<IBattleHostConnection>::SetInstance(this); }
    ~Host() override { BX::Core::SingletonManual<IBattleHostConnection>::SetInstance(nullptr); }
    void StartBattle(const ZR_Core::ClientBattleInfo&, bool) override {}
    void StopBattle() override {}
    void Send(base::Ref<BX::Network::CmdDesc>, BX::Network::DeliveryMethod) override {}
    Duskel::Async::Task<> StopBattleHostConnection() override { return Nothing(); }
    void DisconnectFromBattleHost() override {}
    std::string Address() const override { return ""; }
    std::optional<int32_t> Ping() const override { return Time; }
    ZR_Core::NetworkReachability Reachability() const override { return {}; }
    void SendPing(int32_t) override {}
    void SendBattleInfo(const PlayerBattleInfo&) override {}
    std::optional<int32_t> Time = 40;
};

struct PingTest : Host, BattleScreen<BattleHeaderPanel> {
    PingTest() : BattleScreen("templates/scripts/ui/panels/UIBattleHeader/BattleHeaderPanel") {
        EXPECT_FALSE(Screen.GetObject().Find("ping")->IsActive()) << "this battle has no host";
        PingBehaviour& ping = At<PingBehaviour>("ping");
        ping.DeInit();
        IsOnHost = true;
        ping.Init(Screen);
        IsOnHost = false;
    }
    bool IsRemoteBattleLogic() const override { return IsOnHost; }
    /// Returns what is shown a second later.
    std::string After(std::optional<int32_t> time) {
        Time = time;
        Clock.Advance(base::TimeSpan::FromSeconds(1));
        At<PingBehaviour>("ping").Tick();
        std::string seen;
        for (const char* part : {"green", "yellow", "red", "time", "bad"})
            if (Screen.GetObject().Find("ping")->Find(part)->IsActiveInHierarchy())
                seen += (seen.empty() ? "" : " ") + std::string(part);
        return seen;
    }
    base::ManualClock Clock;
    bool IsOnHost = false;
};

TEST_F(PingTest, ASlowConnectionIsShownUntilItHasBeenGoodForAWhile) {
    EXPECT_EQ(After(119), "") << "only a red time wakes it";
    EXPECT_EQ(After(120), "red time bad");
    EXPECT_EQ(At<ZRText>("ping/time").Text(), "120 ms");
    EXPECT_EQ(After(50), "yellow time");
    EXPECT_EQ(After(49), "green time");
    EXPECT_EQ(After(80), "yellow time") << "the wait begins anew";
    for (int32_t second = 0; second < 8; second++) EXPECT_EQ(After(30), "green time") << second;
    EXPECT_EQ(After(30), "");

    After(200);
    EXPECT_EQ(After(std::nullopt), "") << "without a connection";
    EXPECT_EQ(After(200), "") << "it never comes back in this battle";
}

}
