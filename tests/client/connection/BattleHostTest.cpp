/*
 * Runs the client's BattleHost against a battle server in the same process, which a RudpListener
 * makes reachable on this machine. The fixture supplies the clock, a session without participants
 * and handlers that answer clock requests and note what the client sends. The battle's port, key
 * and attempt count are in the account settings, which outlive Restart(), so the tests write to
 * them to set up the next run. FailurePlan is shared with the listener's service, so a test can
 * break chosen answers.
 */
#include "client/connection/BattleHost.h"

#include "RudpListener.h"
#include "app/texts/StringUtils.h"
#include "arena/bridge/Bridge.h"
#include "base/InviteKey.h"
#include "client/connection/ServersTest.h"
#include "client/login/FaultyServers.h"
#include "game/battle/session/TimeManager.h"
#include "game/data/kinds/Arenas.h"
#include "net/core/Uri.h"
#include "protocol/battle/RespawnCommands.h"

namespace {

using namespace BX::Network;
using namespace ZR_MultiplayerCore;
using ZR_Client::Utils::StringUtils;

/// A battle without participants.
struct EmptyBattle final : BattleSessionBase {
    using BattleSessionBase::BattleSessionBase;
    void Init() override {}
    void DeInit() override {}
    void GameBegin() override {}
    void BattleFinishing() override {}
    void OnSessionStateChanged() override { EventSessionStateChanged.SafeInvoke(SessionState()); }
    bool IsAnyRespawnSlotAvailable(int32_t) const override { return false; }
    int32_t GetFreeRespawnSlot(int32_t) const override { return 0; }
    base::Ptr<RespawnControllerBase> RespawnController() const override { return {}; }
};

struct BattleHostTest : ServersTest {
    BattleHostTest() {
        Bridge.Init();
        TimeManager::FuncRealtimeSinceStartup = [this] {
            // ClockSync subtracts delays from this time, and the result can't be negative.
            return float(Environment->Clock.Elapsed().TotalSeconds()) + 60;
        };
        BattleHost::MakeSession = [](auto settings, BattleHost&) { return base::Make<EmptyBattle>(settings); };
        // The host claims to be 5 seconds ahead of the time that the client sent, whatever the
        // real delay: a request from 12:00:00 gets 12:00:05. The client should therefore measure a
        // difference of about 5.
        Server->Connection->AddHandler<CmdSyncGameTimeDesc>([this](CmdSyncGameTimeDesc& request) {
            auto answer = CmdDesc::Get<CmdSyncGameTimeDesc>();
            answer->ClientTime = request.ClientTime;
            answer->HostTime = request.ClientTime.AddSeconds(5);
            ++TimeRequestCount;
            Server->Answer(request, std::move(answer));
        });
        // Only notes the key and sends no answer, so a filled ReceivedKey means that the client
        // has asked to join, not that it was admitted.
        Server->Connection->AddHandler<CmdCanConnectDesc>(
            [this](CmdCanConnectDesc& player) { ReceivedKey = player.SecretKey; });
        Server->Connection->AddHandler<CmdLevelLoadedDesc>([this](CmdLevelLoadedDesc&) { HasLoaded = true; });
        Restart(); // the client only has a BattleHost if MakeSession is set
    }
    // The session ends first, while the bridge still exists. MakeSession is static, so it's reset
    // here; otherwise the clients of later tests in this process would get a BattleHost too.
    ~BattleHostTest() override {
        if (Servers().BattleHost()) Servers().BattleHost()->DeInitBattleSession();
        BattleHost::MakeSession = nullptr;
        Bridge.DeInit();
    }

    void Connect(int32_t port) {
        ZR_Core::ClientBattleInfo battle;
        battle.IpAddres = IpAddress::Parse("127.0.0.1");
        battle.Port = uint16_t(port);
        battle.SecretKey = "key";
        battle.EndTime = Environment->UtcNow().AddHours(1);
        battle.ArenaType = ArenaType::Breendalen;
        Servers().BattleHost()->StartBattle(battle, /*updateBattleInfo*/ true);
    }
    void Connect() { Connect(Uri::Parse(Listener.Url()).Port); }
    void JoinBattle() {
        Connect();
        RunUntil([&] { return !ReceivedKey.empty(); });
    }
    static constexpr int32_t PortWithoutServer = 9;
    static AuthenticationSettings& Account() { return Profile::Instance().AuthenticationSettings; }

    // Server and FailurePlan must stay above Listener: members are initialized in the order of
    // their declaration, and Listener's service takes both.
    const base::Ref<GameServers::GameServer> Server = base::Make<GameServers::GameServer>(NetworkNodeType::BattleHost);
    const std::shared_ptr<FaultPlan> FailurePlan = std::make_shared<FaultPlan>();
    const RudpListener Listener{base::Make<FaultyService>(Server, FailurePlan)};
    Vevozu::Engine::Bridge Bridge;
    std::atomic<int> TimeRequestCount = 0;
    std::atomic<bool> HasLoaded = false;
    std::string ReceivedKey;
};

TEST_F(BattleHostTest, IsRememberedUntilTheBattleEnds) {
    JoinBattle();
    EXPECT_EQ(ReceivedKey, "key");
    EXPECT_EQ(TimeRequestCount, 4); // ClockSync::Exchanges
    EXPECT_EQ(Account().BattleConnectAttempsCount, 1);
    EXPECT_GT(Account().BattlePort, 0);
    EXPECT_NEAR(Servers().BattleHost()->BattleHostDeltaTime, 5, 1);
    Servers().BattleHost()->BattleLevelLoaded();
    RunUntil([&] { return HasLoaded.load(); });
    // As soon as the battle is finishing, its port is forgotten, so a restart from here on
    // wouldn't lead back to it.
    Servers().BattleHost()->CurSession->SetSessionState(BattleSessionState::BattleFinishing);
    EXPECT_EQ(Account().BattlePort, -1);
    Servers().BattleHost()->DisconnectFromBattleHost(); // isn't reported, because the battle is already decided
    for (int i = 0; i < 20; ++i) TickServers();
    EXPECT_EQ(BoardsShown, 0);
    Servers().BattleHost()->StopBattle();
    RunUntil([&] { return Restarts == 1; }); // the game has no village to return to
}

// Tries 3 faults with 6 answers each, so 18 battles, and expects the same of each: one board, an
// interface that isn't blocked and one restart after a tap.
TEST_F(BattleHostTest, ThePlayerIsToldAboutEveryFailure) {
    constexpr int Answers = 6; // to the four clock requests and the first two pings
    for (const auto fault : {FaultType::Dies, FaultType::Hangs, FaultType::SendsRubbish})
        for (int answer = 0; answer < Answers; ++answer) {
            const std::string failure = base::Format("{0} with answer {1}", base::EnumText(fault), answer);
            *FailurePlan = {.Fault = fault, .FaultyAnswer = answer};
            Connect();
            // A host that hangs is only noticed after a while, so up to 110 simulated seconds
            // pass, but no more once a board is shown. The 40 ticks after that would reveal a
            // second board for the same failure.
            for (int seconds = 0; seconds < 110 && BoardsShown == 0; ++seconds) AdvanceTime(std::chrono::seconds(1));
            for (int i = 0; i < 40; ++i) TickServers();
            ASSERT_EQ(BoardsShown, 1) << failure;
            EXPECT_FALSE(UIManager::IsUIBlock()) << failure;
            Tap(0);
            EXPECT_EQ(Restarts, 1) << failure;
            // Each round expects both counts to be 1, so this must also reset BoardsShown and
            // Restarts.
            Restart();
        }
}

// The battle's port has no server behind it. Both rounds, with the default servers and with
// servers from an invitation, must end on the same board.
TEST_F(BattleHostTest, PlayersCanLeaveABattleThatDoesntAnswer) {
    for (const bool isGuest : {false, true}) {
        *Account().ServerSettings = *Account().DefaultServerSettings();
        if (isGuest)
            Account().ServerSettings->ApiGatewayUrl =
                "https://127.0.0.2:8470" + base::InviteKey{base::Bytes(32), base::Bytes(16)}.ToPath();
        Connect(PortWithoutServer);
        RunUntil([&] {
            AdvanceTime(std::chrono::seconds(1));
            return BoardsShown > 0;
        });
        WaitForBoard();
        EXPECT_EQ(GetShownType(), UIMessageBoardType::BattleNotReached);
        EXPECT_THAT(Board().Message(), testing::HasSubstr("8471 to 8478"));
        // Until the tap, the account still has the key. Leaving turns it into the BattleExitToken
        // and sets the port to -1.
        EXPECT_EQ(Account().SecretBattleKey, "key");
        Tap(0);
        EXPECT_EQ(Restarts, 1);
        EXPECT_EQ(Account().BattleExitToken, "key") << "otherwise the login would return to that battle";
        EXPECT_EQ(Account().BattlePort, -1);
        Restart();
    }
}

TEST_F(BattleHostTest, ThePlayerReturnsToTheBattleAfterADisconnection) {
    JoinBattle();
    for (const auto& client : Server->Connection->ClientConnections()) Duskel::Async::Ignore(client->DisposeAsync());
    ExpectFailureBoard(UIMessageBoardType::Disconnected, "battle", /*sessionEnds*/ 0);
    Account().BattleConnectAttempsCount = 0; // as if the host had admitted the player
    // Without a login, the game uses the balance that it downloaded before.
    std::filesystem::create_directories(StringUtils::GetUpdatePath().parent_path());
    std::filesystem::copy("content/balance", StringUtils::GetUpdatePath(), std::filesystem::copy_options::recursive);
    Restart();
    // Without this, the key from the first connection would end the wait below at once.
    ReceivedKey.clear();
    Servers().StartNetworking();
    EXPECT_FALSE(Servers().FindHostController()); // no login is running
    RunUntil([&] { return !ReceivedKey.empty(); });
    EXPECT_EQ(Account().BattleConnectAttempsCount, 1);

    // The player's own servers may have restarted without the battle, so there, the login decides.
    const ServerSettings otherServers = *Account().ServerSettings;
    *Account().ServerSettings = *Account().DefaultServerSettings();
    Restart();
    Account().BattleConnectAttempsCount = 0;
    Servers().StartNetworking();
    EXPECT_TRUE(Servers().FindHostController());
    *Account().ServerSettings = otherServers;

    // If the host no longer exists, the player is told that the battle is over.
    Restart();
    Account().BattleConnectAttempsCount = 0;
    // The stored port now leads nowhere, while the other servers are in use again, so the client
    // tries the battle directly instead of starting with the login.
    Account().BattlePort = PortWithoutServer;
    Servers().StartNetworking();
    RunUntil([&] {
        AdvanceTime(std::chrono::seconds(1));
        return BoardsShown > 0;
    });
    WaitForBoard();
    EXPECT_EQ(GetShownTypeName(), base::EnumText(UIMessageBoardType::YourBattleIsOver));
    EXPECT_EQ(Account().BattlePort, -1);
}

}
