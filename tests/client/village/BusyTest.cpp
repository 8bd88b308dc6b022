#include "TempFolder.h"
#include "client/lobby/BattleSearch.h"
#include "client/village/AtHome.h"
#include "game/data/kinds/Arenas.h"

namespace {

struct NoBattles {
    const TempFolder Folder;
    const StandIn::Battles::Settings Settings{.Folder = Folder.Path, .Most = 0};
};

/// A player who starts something while something else starts, runs or ends. All battle slots are taken, so searches
/// don't finish.
struct BusyTest : NoBattles, AtHome {
    BusyTest() : AtHome(14, {.Content = "content", .Battles = Settings}) {
        Begin();
        Come();
    }
    static ZR_Client::ClientWorkflow& Workflow() { return MainManager::Instance()->Workflow(); }
    static BattleSearch& Search() { return MultiPlayerManager::Instance().BattleSearch(); }
    static void Train() { Workflow().LoadTutorialBattle(BattleMode::Training, ArenaType::Breendalen); }
    static bool IsInBattle() { return PlayedProgram::IsIn(BattleSessionState::WaitStartBattle); }
};

TEST_F(BusyTest, WhoWaitsForABattleBeginsNoOther) {
    PressAll();
    Workflow().StartFindBattle({}, BattleMode::RealtimeMultiplayer);
    EXPECT_TRUE(Search().IsSearchingForBattle());
    Train();
    Settle();
    EXPECT_EQ(Seen(), "CannotRunBenchmarkDuringBattleQueue");
    EXPECT_TRUE(Search().IsSearchingForBattle());
    PressNext();
    Search().LeaveAnyBattleQueue();
    Train();
    RunUntil(IsInBattle);
    Workflow().StartBattleLobby();
    EXPECT_FALSE(Search().IsSearchingForBattle());
    for (int presses = 0; presses < 2; ++presses) Workflow().LoadVillageAfterTutorial(); // in the same frame
    Come();
}

/// Whatever is lost on the way into a battle, the player must get back to the village.
TEST_F(BusyTest, ALineThatIsLostOnTheWayIntoABattleLetsHimHome) {
    for (int frames = 0; frames < 12; frames += 3) {
        PressAll();
        Train();
        for (int i = 0; i < frames; ++i) Step();
        MultiPlayerManager::Instance().DisconnectFromHost();
        RunUntil(IsInBattle);
        Workflow().LoadVillageAfterTutorial();
        RunUntil([] { return !IsInBattle(); });
        LetHimIn();
        RunUntil([&] { return PressNext(), PlayedProgram::IsHome(); }, 3000);
        Settle();
    }
}

TEST_F(BusyTest, HearsOfALostLineWhateverIsOpen) {
    PressAll();
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::ChatBanned);
    Settle();
    MultiPlayerManager::Instance().DisconnectFromHost();
    Settle();
    EXPECT_EQ(Seen(), "Disconnected");
}

}
