#include "client/connection/ServersTest.h"
#include "client/lobby/BattleSearch.h"
#include "client/login/FaultyServers.h"

namespace {

/// A player in their village, and a lobby that fails in different ways.
struct FaultyLobbyTest : ServersTest {
    FaultyLobbyTest() {
        const auto ann = AllServers.Accounts->Register({.Name = "Ann", .Password = "secret"}).Info;
        auto& account = Profile::Instance().AuthenticationSettings;
        account.ServerSettings->ApiGatewayUrl = FaultyGateway->Url();
        account.PlayerID = ann.ID;
        account.PlayerToken = ann.Token;
        EnterVillage();
    }
    ~FaultyLobbyTest() override {
        Await(MultiPlayerManager::DisposeInstanceAsync());
        Await(MultiPlayerManager::CreateInstanceAsync()); // for the base class, which disposes of it
        FaultyGateway.reset();
    }
    /// Searches for a battle. Returns how often the player is told that none was found.
    int SearchAndCountFailures() {
        int failures = 0;
        const Handler<> count = [&] { ++failures; };
        Servers().EventFailedFindBattleHost += count;
        Servers().BattleSearch().StartFindBattle({}, BattleMode::RealtimeMultiplayer);
        // HasBegun is false until the fault, so only the seconds after it count.
        for (int secondsSinceFault = 0; secondsSinceFault < 110 && failures == 0;
             secondsSinceFault += LobbyPlan->HasBegun)
            AdvanceTime(std::chrono::seconds(1));
        for (int i = 0; i < 20; ++i) TickServers(); // for late messages
        Servers().EventFailedFindBattleHost -= count;
        return failures;
    }

    /// Without a battle host program, every search fails.
    GameServers::Servers AllServers{
        {.Content = "content",
         .Accounts = {.HashIterations = 1},
         .Battles = GameServers::Battles::Settings{.Folder = Folder / "battles", .Program = "missing"}}};
    const std::shared_ptr<FaultPlan> LobbyPlan = std::make_shared<FaultPlan>();
    std::optional<GameServers::Gateway> FaultyGateway{
        std::in_place,
        GameServers::Gateway::Services{
            {GameServers::VillageServer::Path, AllServers.Village},
            {GameServers::Lobby::Path, base::Make<FaultyService>(AllServers.Lobby, LobbyPlan)}},
        GameServers::Gateway::Sites{{"/", AllServers.Web}}};
};

TEST_F(FaultyLobbyTest, EachSearchEndsAndTheNextBegins) {
    constexpr int Answers = 6; // the number of answers during a search
    for (const FaultType fault : {FaultType::Dies, FaultType::Hangs, FaultType::SendsRubbish})
        for (int answer = 0; answer < Answers; ++answer) {
            *LobbyPlan = {.Fault = fault, .FaultyAnswer = answer};
            EXPECT_EQ(SearchAndCountFailures(), 1) << base::EnumText(fault) << " with answer " << answer;
        }
    for (const int64_t status : {401, 404, 426, 500, 502}) {
        *LobbyPlan = {.Status = status};
        EXPECT_EQ(SearchAndCountFailures(), 1) << status;
    }
    *LobbyPlan = {};
    EXPECT_EQ(SearchAndCountFailures(), 1);
    EXPECT_EQ(BoardsShown, 1) << "one board stays open, however often the connection to the lobby is lost";
    EXPECT_TRUE(Servers().HostConnection());
}

}
