#include "client/connection/OnlineVillage.h"
#include "client/lobby/BattleSearch.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "game/data/kinds/Arenas.h"
#include "protocol/metagame/SocialHandlers.h"
#include "screens/TestBattleSearch.h"
#include "screens/VillageScreensTest.h"

namespace {

using ZR::MetagameService::BattleGroupReadyState;

struct BattleSearchButtonTest : VillageScreensTest {
    using enum UIMessageBoardType;
    static MultiPlayerManager& Servers() { return MultiPlayerManager::Instance(); }
    static engine::SceneObject& At(const std::string& path) {
        return *Frontend().CurrentPanel()->GetObject().Find("things/battle/" + path);
    }
    /// Returns "play/fight", for example.
    static std::string Shown() {
        for (const std::string face : {"play", "cancel"})
            if (At(face).IsActive())
                for (const char* caption : {"fight", "group", "punished", "searches", "takes_long"})
                    if (const auto label = At(face).Find(caption); label && label->IsActive())
                        return face + "/" + caption;
        return "";
    }
    UIMessageBoardType BoardFor(BattleGroupReadyState state) {
        Host->Say<ZR_MultiplayerCore::CmdBattleGroupReadyForBattleDesc>([&](auto& news) { news.State = state; });
        Wait();
        const auto board = BoardTest::Shown();
        if (Boards().CurrentMessage()) Hide();
        return board;
    }
};

TEST_F(BattleSearchButtonTest, TellsWhatBecomesOfASearch) {
    EXPECT_EQ(Shown(), "play/fight");
    Servers().EventStartedFindBattle.SafeInvoke();
    EXPECT_EQ(Shown(), "cancel/searches");
    Servers().EventTeamsCreated.SafeInvoke(true);
    EXPECT_EQ(Shown(), "");
    Servers().EventFailedFindBattleHost.SafeInvoke();
    EXPECT_EQ(Shown(), "play/fight");

    auto& queue = Servers().BattleSearch().Queue;
    queue.ApplyPenalty();
    EXPECT_EQ(Shown(), "play/punished");
    World->Clock.Advance(std::chrono::hours(24));
    queue.Tick();
    EXPECT_EQ(Shown(), "play/fight");
}

/// There is no lobby, so the search may end while it is starting.
TEST_F(BattleSearchButtonTest, ShowsTheSearchBeforeTheLobbyAnswers) {
    auto& search = Servers().BattleSearch();
    std::string first;
    Subscriptions subscriptions;
    subscriptions.Add(search.EventBegun, [&] { first = Shown(); });
    search.StartFindBattle({ArenaType::Lindisfarne}, BattleMode::RealtimeMultiplayer);
    EXPECT_EQ(first, "cancel/searches");
    search.LeaveBattleQueue();
    EXPECT_EQ(Shown(), "play/fight");
}

TEST_F(BattleSearchButtonTest, TellsWhyTheGroupDoesntFight) {
    const TestBattleSearch search;
    const auto nothing = BoardTest::Shown();
    const int32_t me = Village().AccountID;
    Village().BattleGroupID = 5;
    PlayersSession().BattleGroup.BattleGroupID = 5;
    for (const bool isReady : {false, true}) {
        PlayersSession().BattleGroup.Players.Clear();
        PlayersSession().BattleGroup.Players.Add(me, {.AccountID = me, .ReadyForBattle = isReady});
        EXPECT_EQ(BoardFor(BattleGroupReadyState::SomeoneLeaveFindBattle),
                  isReady ? BattleGroupSomeoneCancelFindbattle : nothing);
    }
    EXPECT_EQ(BoardFor(BattleGroupReadyState::SomeoneConnectTimeout), BattleGroupSomeoneConnectTimeout);
}

}
