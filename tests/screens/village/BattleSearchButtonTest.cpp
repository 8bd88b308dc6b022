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
    static engine::SceneObject& FindWidget(const std::string& path) {
        return *Frontend().CurrentPanel()->GetObject().Find("things/battle/" + path);
    }
    /// Returns "play/fight", for example.
    static std::string GetShownButton() {
        for (const std::string face : {"play", "cancel"})
            if (FindWidget(face).IsActive())
                for (const char* caption : {"fight", "group", "punished", "searches", "takes_long"})
                    if (const auto label = FindWidget(face).Find(caption); label && label->IsActive())
                        return face + "/" + caption;
        return "";
    }
    std::optional<UIMessageBoardType> GetBoardFor(BattleGroupReadyState state) {
        Host->SendToClient<ZR_MultiplayerCore::CmdBattleGroupReadyForBattleDesc>(
            [&](auto& message) { message.State = state; });
        WaitForBoard();
        const auto board = BoardTest::GetShownType();
        if (board) Hide();
        return board;
    }
};

TEST_F(BattleSearchButtonTest, ShowsTheStateOfTheSearch) {
    EXPECT_EQ(GetShownButton(), "play/fight");
    Servers().EventStartedFindBattle.SafeInvoke();
    EXPECT_EQ(GetShownButton(), "cancel/searches");
    Servers().EventTeamsCreated.SafeInvoke(/*areReady*/ true);
    EXPECT_EQ(GetShownButton(), "");
    Servers().EventFailedFindBattleHost.SafeInvoke();
    EXPECT_EQ(GetShownButton(), "play/fight");

    auto& queue = Servers().BattleSearch().Queue;
    queue.ApplyPenalty();
    EXPECT_EQ(GetShownButton(), "play/punished");
    Environment->Clock.Advance(std::chrono::hours(24));
    queue.Tick();
    EXPECT_EQ(GetShownButton(), "play/fight");
}

/// There is no lobby server, so the search may already have ended when StartFindBattle returns.
TEST_F(BattleSearchButtonTest, ShowsTheSearchBeforeTheLobbyAnswers) {
    auto& search = Servers().BattleSearch();
    std::string shownAtStart;
    Subscriptions subscriptions;
    subscriptions.Add(search.EventSearchStarted, [&] { shownAtStart = GetShownButton(); });
    search.StartFindBattle({ArenaType::Lindisfarne}, BattleMode::RealtimeMultiplayer);
    EXPECT_EQ(shownAtStart, "cancel/searches");
    search.LeaveBattleQueue();
    EXPECT_EQ(GetShownButton(), "play/fight");
}

TEST_F(BattleSearchButtonTest, ShowsWhyTheGroupCannotFight) {
    const TestBattleSearch search;
    const int32_t me = Village().AccountID;
    Village().BattleGroupID = 5;
    PlayerSession().BattleGroup.BattleGroupID = 5;
    for (const bool isReady : {false, true}) {
        PlayerSession().BattleGroup.Players.Clear();
        PlayerSession().BattleGroup.Players.Add(me, {.AccountID = me, .ReadyForBattle = isReady});
        EXPECT_EQ(GetBoardFor(BattleGroupReadyState::SomeoneLeaveFindBattle),
                  isReady ? std::optional(BattleGroupSomeoneCancelFindbattle) : std::nullopt)
            << "only players who were ready have to know that somebody else stopped the search";
    }
    EXPECT_EQ(GetBoardFor(BattleGroupReadyState::SomeoneConnectTimeout), BattleGroupSomeoneConnectTimeout);
}

}
