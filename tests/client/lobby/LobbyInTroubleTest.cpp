#include "client/connection/ServersTest.h"
#include "client/lobby/BattleSearch.h"
#include "client/login/TrickyServers.h"

namespace {

/// A player in their village, and a lobby that fails in different ways.
struct LobbyInTroubleTest : ServersTest {
    LobbyInTroubleTest() {
        const auto ann = All.Accounts->Register({.Name = "Ann", .Password = "secret"}).Info;
        auto& account = Profile::Instance().AuthenticationSettings;
        account.ServerSettings->ApiGatewayUrl = Door->Url();
        account.PlayerID = ann.ID;
        account.PlayerToken = ann.Token;
        EnterVillage();
    }
    ~LobbyInTroubleTest() override {
        Await(MultiPlayerManager::DisposeInstanceAsync());
        Await(MultiPlayerManager::CreateInstanceAsync()); // waits for the end of the base class's instance
        Door.reset();
    }
    /// Returns how often the player was told that no battle was found.
    int Search() {
        int failures = 0;
        const Handler<> count = [&] { ++failures; };
        Servers().EventFailedFindBattleHost += count;
        Servers().BattleSearch().StartFindBattle({}, BattleMode::RealtimeMultiplayer);
        for (int secondsInTrouble = 0; secondsInTrouble < 110 && failures == 0; secondsInTrouble += Lobby->HasBegun)
            Pass(std::chrono::seconds(1));
        for (int i = 0; i < 20; ++i) Frame(); // for late messages
        Servers().EventFailedFindBattleHost -= count;
        return failures;
    }

    /// Without a battle host program, every search fails.
    StandIn::Servers All{{.Content = "content",
                          .Accounts = {.HashIterations = 1},
                          .Battles = StandIn::Battles::Settings{.Folder = Folder / "battles", .Program = "nobody"}}};
    const std::shared_ptr<Plan> Lobby = std::make_shared<Plan>();
    std::optional<StandIn::Gateway> Door{
        std::in_place,
        StandIn::Gateway::Services{{StandIn::VillageServer::Path, All.Village},
                                   {StandIn::Lobby::Path, base::Make<TrickyService>(All.Lobby, Lobby)}},
        StandIn::Gateway::Sites{{"/", All.Web}}};
};

TEST_F(LobbyInTroubleTest, EachSearchEndsAndTheNextBegins) {
    constexpr int Answers = 6; // the number of answers during a search
    for (const Trouble trouble : {Trouble::Dies, Trouble::Hangs, Trouble::SendsRubbish})
        for (int answer = 0; answer < Answers; ++answer) {
            *Lobby = {.What = trouble, .Answer = answer};
            EXPECT_EQ(Search(), 1) << base::EnumText(trouble) << " with answer " << answer;
        }
    for (const int64_t status : {401, 404, 426, 500, 502}) {
        *Lobby = {.Status = status};
        EXPECT_EQ(Search(), 1) << status;
    }
    *Lobby = {};
    EXPECT_EQ(Search(), 1);
    EXPECT_EQ(BoardsShown, 1) << "the lobby has gone";
    EXPECT_TRUE(Servers().HostConnection());
}

}
