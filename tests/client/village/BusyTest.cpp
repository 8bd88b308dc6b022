#include "TempFolder.h"
#include "client/lobby/BattleSearch.h"
#include "client/village/ScreenActions.h"
#include "client/village/VillageUiTest.h"
#include "game/data/kinds/Arenas.h"
#include "ui/screens/UIVillageFrontend.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"

namespace {

struct NoBattleSlots {
    const TempFolder Folder;
    const GameServers::Battles::Settings Settings{.Folder = Folder.Path, .MaxBattles = 0};
};

/// A player who starts something while something else starts, runs or ends. The servers have no place for online
/// battles, so searches don't finish.
struct BusyTest : NoBattleSlots, VillageUiTest {
    BusyTest() : VillageUiTest(/*hour*/ 14, {.Content = "content", .Battles = Settings}) {
        StartGame();
        WaitForVillage();
    }
    static ZR_Client::ClientWorkflow& Workflow() { return MainManager::Instance()->Workflow(); }
    static BattleSearch& Search() { return MultiPlayerManager::Instance().BattleSearch(); }
    static void StartTraining() { Workflow().LoadTutorialBattle(BattleMode::Training, ArenaType::Breendalen); }
    static bool IsInBattle() { return ClientProgram::IsBattleInState(BattleSessionState::WaitStartBattle); }
};

TEST_F(BusyTest, ASearchAndABattleExcludeEachOther) {
    AnswerAllBoards();
    Workflow().StartFindBattle({}, BattleMode::RealtimeMultiplayer);
    EXPECT_TRUE(Search().IsSearchingForBattle());
    StartTraining();
    WaitUntilStable();
    EXPECT_EQ(ShownScreen(), "CannotRunBenchmarkDuringBattleQueue"); // for all battles, not only benchmarks
    EXPECT_TRUE(Search().IsSearchingForBattle());
    AnswerNextBoard();
    Search().LeaveAnyBattleQueue();
    StartTraining();
    RunUntil(IsInBattle);
    Workflow().StartBattleLobby();
    EXPECT_FALSE(Search().IsSearchingForBattle());
    for (int presses = 0; presses < 2; ++presses) Workflow().LoadVillageAfterTutorial(); // in the same frame
    WaitForVillage();
}

/// Loses the connection at different moments while a battle is starting.
TEST_F(BusyTest, ThePlayerReturnsHomeIfTheConnectionIsLostOnTheWayIntoABattle) {
    for (int frames = 0; frames < 12; frames += 3) {
        AnswerAllBoards();
        StartTraining();
        for (int i = 0; i < frames; ++i) Step();
        MultiPlayerManager::Instance().DisconnectFromHost();
        RunUntil(IsInBattle);
        Workflow().LoadVillageAfterTutorial();
        RunUntil([] { return !IsInBattle(); });
        RestoreServerKey(); // the game restarts after the lost connection, and replaces the key
        RunUntil([&] { return AnswerNextBoard(), ClientProgram::IsVillageShown(); }, 3000);
        WaitUntilStable();
    }
}

TEST_F(BusyTest, ATrainingBattleCountsEvenIfTheConnectionIsLost) {
    static constexpr int32_t TaskID = 1260; // to fight a training battle
    AnswerAllBoards();
    AccessHostVillage([](GameServers::HostVillage& village) {
        const TaskController& tasks = *village.TaskController;
        if (!tasks.GeneralTasks().ContainsKey(TaskID))
            tasks.EventCreateTask.SafeInvoke(
                tasks.CreateProgress(*Balance().GeneralTaskDescs[TaskID], /*premium*/ false));
    });
    StartTraining();
    RunUntil(IsInBattle);
    MultiPlayerManager::Instance().DisconnectFromHost();
    RunFor(0.5);
    MainManager::Instance()->Session()->SetSessionState(BattleSessionState::BattleFinished);
    Workflow().LoadVillageAfterTutorial();
    RunUntil([] { return !UIManager::Inited(); }); // the game restarts
    RestoreServerKey();
    RunUntil([&] { return AnswerNextBoard(), ClientProgram::IsVillageShown(); }, 3000);
    WaitUntilStable();
    EXPECT_TRUE(PlayerTasks().GeneralTasks()[TaskID]->IsCompleted());
    ExpectEqualVillages();
}

/// An overlay can close by itself, for example some time after a battle offer is cancelled.
TEST_F(BusyTest, TheSignsOfBuildingsReturnEvenIfAnOverlayClosesWhileABuildingOpens) {
    ReturnToMainScreen();
    OpenOverlay<PanelType::BattlePassPanel>();
    WaitUntilStable();
    const auto& village = *UIVillageFrontend::Current();
    OpenBuilding<VillageBuildingType::Smithy>();
    RunUntil([&] { return !village.CurrentPanel(); });
    VillageOverlayUpperContainer::Current()->HideAllPanels();
    ReturnToMainScreen();
    Press("things/corner/options"); // another overlay, which hides the signs
    WaitUntilStable();
    const auto areSignsShown = [&] { return dynamic_cast<IVillagePanel&>(*village.CurrentPanel()).IsAnimShow(); };
    EXPECT_FALSE(areSignsShown());
    ReturnToMainScreen();
    EXPECT_TRUE(areSignsShown());
}

TEST_F(BusyTest, ThePlayerIsToldAboutALostConnectionWhateverIsOpen) {
    AnswerAllBoards();
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::ChatBanned);
    WaitUntilStable();
    MultiPlayerManager::Instance().DisconnectFromHost();
    WaitUntilStable();
    EXPECT_EQ(ShownScreen(), "Disconnected");
}

}
