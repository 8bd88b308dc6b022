#include "app/texts/TextManager.h"
#include "client/hud/ShownBattle.h"
#include "client/hud/menu/BattleSubpanels.h"
#include "client/workflow/ClientWorkflow.h"
#include "game/battle/score/ScoreController.h"
#include "game/data/kinds/Arenas.h"
#include "screens/LayoutFaultFinder.h"

namespace {

using testing::IsEmpty;

struct Case {
    const char* Language;
    JoystickPanelVariant Buttons;
    ArenaType Arena; ///< determines the score display, since the goals differ
};

/// Checks the battle screens on displays of all shapes. See ScreensFitTest for all other screens.
struct BattleScreensFitTest : ShownBattle, testing::WithParamInterface<Case> {
    BattleScreensFitTest() {
        BX::Core::Engine::TextManager::Instance().SetCurrentLanguage(GetParam().Language);
        Profile::Instance().MiscSettings.JoystickPanelVariant = GetParam().Buttons;
        Village.Arena = GetParam().Arena;
    }

    /// Returns what doesn't fit, without the names and bars that follow characters in the battlefield.
    std::vector<std::string> FindFaults() {
        auto faults = LayoutFaultFinder::FindOnAllDisplays([this] { RunFrames(3); });
        std::erase_if(faults, [](const std::string& fault) { return fault.starts_with("BattleInScene"); });
        return faults;
    }
    void EarnValor() {
        Character& hero = *MainManager::Instance()->InputController()->Player();
        GameProgram().BattleController()->ScoreController->EventScoringActionHappened.SafeInvoke(
            hero.AccountID(), 100, hero, &hero, ActionType::DrakkarProtected);
        RunFrames(3);
    }
    void CheckMenu(void (*open)(), int32_t tab) {
        open();
        ASSERT_TRUE(RunUntil(LoadingTimeout, [] { return FindPanel<BattleSubpanels>() && Frontend().IsMenuShown(); }));
        RunFrames(30);
        EarnValor(); // the valor counter must not cover the menu
        SCOPED_TRACE("tab " + std::to_string(tab));
        EXPECT_THAT(FindFaults(), IsEmpty());
    }
    /// Ends the battle, and stays on the result screen. Without a window, the game would return to the village at once.
    void EndBattle() {
        auto& session = *GameProgram().Session();
        session.EventBattleFinsihed -=
            Method<&ZR_Client::ClientWorkflow::LoadVillageAfterTutorial>(&MainManager::Instance()->Workflow());
        session.SessionController->SetTeamWin(session.GetPlayerTeam(), BattleEndReason::AllDrakarsDead);
        ASSERT_TRUE(RunUntil(LoadingTimeout, [] { return IsBattleInState(BattleSessionState::BattleFinished); }));
        RunUntil(5, [] { return false; }); // waits until the result has stopped moving
    }
};

TEST_P(BattleScreensFitTest, FromTheBeginningToTheResult) {
    TakeControl();
    EXPECT_THAT(FindFaults(), IsEmpty());
    CheckMenu([] { Frontend().ShowStatistics(/*force*/ false); }, BattleSubpanels::StatisticsTabIndex);
    CheckMenu([] { Frontend().ShowBattleCharactersPanel(/*delay*/ 0); }, BattleSubpanels::CharactersTabIndex);
    CheckMenu([] { Frontend().ShowMiniMap(MapActionType::GetTogether); }, BattleSubpanels::MapTabIndex);
    EndBattle();
    SCOPED_TRACE("result");
    EXPECT_THAT(FindFaults(), IsEmpty());
    EXPECT_THAT(Errors, IsEmpty());
}

INSTANTIATE_TEST_SUITE_P(In, BattleScreensFitTest,
                         testing::Values(Case{"english", JoystickPanelVariant::Classic, ArenaType::Breendalen},
                                         Case{"russian", JoystickPanelVariant::Modern, ArenaType::Nemeton}),
                         [](const auto& test) { return std::string(test.param.Language); });

}
