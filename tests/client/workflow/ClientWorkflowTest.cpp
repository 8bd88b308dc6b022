/*
 * Drives the client's workflow between battles and the village, starting from a loaded battle, and
 * checks what must not survive a change: open boards, the battle's session and errors from broken
 * rendering. It also loads the other kinds of local battle one after another.
 */
#include "client/workflow/ClientWorkflow.h"

#include "WaitUntil.h"
#include "app/sound/SoundManager.h"
#include "client/battle/WholeBattle.h"
#include "game/battle/loot/LootObject.h"
#include "game/battle/session/BattleController.h"
#include "game/characters/CharacterManager.h"
#include "game/data/kinds/Arenas.h"
#include "logging/RecordingSink.h"
#include "ui/boards/UIMessageBoard.h"

namespace ZR_Client {
namespace {

struct ClientWorkflowTest : WholeBattle {
    ClientWorkflowTest() { WaitUntilLoaded(); }
    // Tests that provoke errors must remove them from Errors before they end.
    ~ClientWorkflowTest() override { EXPECT_THAT(Errors, testing::IsEmpty()); }
    static ClientWorkflow& Workflow() { return ZR_EngineLauncher::Client::MainManager::Instance().Workflow(); }
};

TEST_F(ClientWorkflowTest, BoardsAreClosedBeforeTheNextLevel) {
    const auto& boards = UI::UIMessageBoard::Instance();
    UI::UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::QuitGame);
    EXPECT_TRUE(RunUntil(2, [&] { return bool(boards.CurrentMessage()); }));
    Workflow().LoadVillageAfterTutorial();
    // Waits for the old state to end first, since WaitUntilLoaded could otherwise be satisfied by
    // the level that is still there.
    EXPECT_TRUE(RunUntil(30, [] { return Workflow().CurrentGameState() != GameState::TutorialBattle; }));
    WaitUntilLoaded();
    EXPECT_FALSE(boards.CurrentMessage());
}

TEST_F(ClientWorkflowTest, OnlyABattleHasASession) {
    EXPECT_TRUE(GameProgram().Session());
    Workflow().EndBattle();
    // Without a battle, the accessors throw and name the current state rather than return null.
    const auto fails = testing::ThrowsMessage<base::Exception>("Unknown CurrentGameState Connecting");
    EXPECT_THAT([] { GameProgram().Session(); }, fails);
    EXPECT_THAT([] { GameProgram().BattleController(); }, fails);
}

TEST_F(ClientWorkflowTest, ARenderingErrorCausesNoOthersAtTheEndOfTheBattle) {
    LootRespawnData bag;
    bag.Name = "torch"; // there is no model of a bag with this name
    Battle().InteractivObjectManager->Create(bag);
    // PopAll also empties the list, so the expected error doesn't fail the destructor's check.
    EXPECT_EQ(Errors.PopAll().size(), 1) << "the error is reported once";
    // Recording starts after the expected error, so each event in it comes from ending the battle.
    Aldermoor::Logging::RecordedLog log(Aldermoor::Logging::LogEventLevel::Error);
    Workflow().EndBattle();
    for (const auto& event : log.Events()) ADD_FAILURE() << event.RenderMessage();
}

TEST_F(ClientWorkflowTest, EveryKindOfLocalBattleIsFought) {
    // Training is missing here because the other tests take place in such battles.
    for (const BattleMode mode : {BattleMode::Tutorial, BattleMode::Benchmark}) {
        Workflow().EndBattle();
        // The next battle is loaded only when the old sounds are gone; the game keeps stepping
        // meanwhile so that unloading can finish.
        const auto unloading = SoundManager::Instance().UnloadBattleSounds();
        WaitUntil([&] { return unloading.IsCompleted(); }, [&] { Step(); });
        Workflow().LoadTutorialBattle(mode, ArenaType::Breendalen);
        WaitUntilLoaded();
        // Matches players to characters by account, because a player may be listed in the session
        // before the hero has appeared.
        const auto hasHero = [](const base::Ref<SessionInfoPlayer>& player) {
            return Battle().CharacterManager->Objects.Exists(
                [&](const auto& human) { return human->AccountID() == player->AccountID; });
        };
        EXPECT_TRUE(RunUntil(20, [&] {
            return std::ranges::all_of(GameProgram().Session()->SessionInfoPlayers, hasHero);
        })) << base::EnumText(mode);
        EXPECT_EQ(GameProgram().Session()->SessionInfoPlayers.Count(), 6); // three in each team
    }
}

}
}
