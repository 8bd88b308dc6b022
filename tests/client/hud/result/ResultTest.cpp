#include "client/hud/ShownBattle.h"
#include "client/hud/menu/BattleSubpanels.h"
#include "client/hud/result/StatisticsSubpanel.h"
#include "client/input/InputController.h"
#include "client/workflow/ClientWorkflow.h"
#include "engine/input/Input.h"
#include "engine/render/PictureEffect.h"
#include "game/battle/loot/LootController.h"
#include "game/battle/score/ScoreController.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/CharacterManager.h"
#include "game/characters/Kill.h"
#include "game/data/records/RewardContents.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/manager/UIManager.h"

namespace {

using ZR_Core::RateAccountType;

/// While this exists, the screens treat the battle as an online one. It still runs in this program.
struct OnlineBattle final : IMainManager {
    OnlineBattle() { BX::Core::SingletonManual<IMainManager>::SetInstance(this); }
    ~OnlineBattle() override { BX::Core::SingletonManual<IMainManager>::SetInstance(&Program); }
    GameState CurrentGameState() const override { return GameState::MPBattle; }
    bool IsHost() const override { return false; }
    bool IsLocalBattleLogic() const override { return true; }
    bool IsRemoteBattleLogic() const override { return false; }
    bool IsReplay() const override { return false; }
    base::Ptr<BattleSessionBase> Session() const override { return Program.Session(); }
    base::Ptr<::BattleController> BattleController() const override { return Program.BattleController(); }
    base::Ptr<ISceneController> SceneController() const override { return Program.SceneController(); }
    base::Ptr<const ZR_Core::BattleSettingsDesc> BattleSettings() const override { return Program.BattleSettings(); }
    void SaveClientCrashLog(const std::string& log) override { Program.SaveClientCrashLog(log); }

    IMainManager& Program = GameProgram();
};

struct ResultTest : ShownBattle {
    static StatisticsSubpanel* GetStatisticsPage() {
        auto* const menu = FindPanel<BattleSubpanels>();
        return menu ? menu->GetObject().GetInChildren<StatisticsSubpanel>().Get() : nullptr;
    }
    static engine::SceneObject& GetWidget(const char* path) { return *GetStatisticsPage()->GetObject().Find(path); }
    static std::string GetText(const char* path) { return GetWidget(path).Get<ZRText>()->Text(); }
    static bool IsShown(const char* path) { return GetWidget(path).IsActiveInHierarchy(); }

    void Press(engine::Key key) {
        for (const bool isDown : {true, false}) {
            engine::Input::Current().Report(engine::KeyChange{key, isDown});
            RunFrames(3);
        }
    }
    /// Ends the battle; `hasPlayerWon` is empty for a draw. Stays on the result screen, which a game without a window
    /// would leave immediately.
    void EndBattle(std::optional<bool> hasPlayerWon) {
        auto& session = *GameProgram().Session();
        session.EventBattleFinsihed -=
            Method<&ZR_Client::ClientWorkflow::LoadVillageAfterTutorial>(&MainManager::Instance()->Workflow());
        if (hasPlayerWon)
            session.SessionController->SetTeamWin(*hasPlayerWon ? session.GetPlayerTeam() : session.GetEnemyTeam(),
                                                  BattleEndReason::AllDrakarsDead);
        else
            session.SessionController->SetDraw();
        ASSERT_TRUE(RunUntil(LoadingTimeout, [] {
            return IsBattleInState(BattleSessionState::BattleFinished) && GetStatisticsPage() &&
                   IsShow(GetStatisticsPage()->State());
        }));
        RunFrames(80); // the result has stopped moving, and reacts to input
    }
    /// Kills all heroes of the player, including those who are waiting.
    static void KillAllHeroes(int32_t account) {
        const BattleController& battle = *GameProgram().BattleController();
        for (const auto& hero : battle.DrakarManager->GetCharacterDrakar(account)->Characters)
            if (hero->State() == DrakarCharacterState::Wait) hero->SetState(DrakarCharacterState::Dead);
        for (const auto& human : BXList(battle.CharacterManager->Humans()))
            if (human->AccountID() == account && !human->Dead()) Kill(*human);
    }
    bool HasNextBattleBegun(const BattleSessionBase& finishedBattle) {
        return RunUntil(LoadingTimeout, [&] {
            return IsBattleInState(BattleSessionState::WaitStartBattle) && GameProgram().Session() != &finishedBattle;
        });
    }
};

TEST_F(ResultTest, IsShownUntilThePlayerContinues) {
    TakeControl();
    const int32_t account = GameProgram().Session()->AccountID();
    for (int32_t points = 0; const auto& item : GameProgram().BattleController()->ScoreController->Scores())
        item->TotalScore = points += 10;
    EndBattle(/*hasPlayerWon*/ true);
    EXPECT_EQ(GetText("result/header"), "Victory");
    EXPECT_EQ(GetText("overlay/reason"), "All their ships are burned");
    EXPECT_TRUE(IsShown("overlay/victory"));
    EXPECT_FALSE(IsShown("overlay/defeat"));
    EXPECT_FALSE(IsShown("overlay/trophies")) << "training battles don't change the trophies";
    EXPECT_FALSE(IsShown("tables/own/row1/details"));

    // In each table, the players with the highest scores come first.
    int32_t previousScore = std::numeric_limits<int32_t>::max();
    for (const char* table : {"tables/own", "tables/enemy"})
        for (const auto& row : GetWidget(table).Get<ResultTeamContainer>()->Rows()) {
            const int32_t accountId = row->SessionInfo()->AccountID;
            const int32_t score = GameProgram().BattleController()->ScoreController->GetTotalScoreByAccount(accountId);
            EXPECT_TRUE(score <= previousScore || row->Name() == "row1");
            previousScore = score;
            EXPECT_EQ(row->GetObject().Find("own")->IsActive(), accountId == account);
            EXPECT_FALSE(row->GetObject().Find("rate")->IsActive())
                << "players can't rate each other after training battles";
        }

    Tap(GetWidget("overlay/victory"));
    RunFrames(15);
    EXPECT_FALSE(IsShown("overlay/victory"));
    EXPECT_TRUE(IsShown("tables/own/row1/details"));
    EXPECT_TRUE(IsShown("result/header"));
    Press(engine::Key::Escape);
    RunFrames(15);
    EXPECT_TRUE(IsShown("overlay/victory"));

    const base::Ref<BattleSessionBase> finishedBattle(GameProgram().Session().Get());
    EXPECT_FALSE(FindPanel<BattleSubpanels>()->GetObject().Find("ways_out/surrender")->IsActive());
    CursorController::Instance().ForcedInputType = CursorController::InputType::Gamepad;
    RunFrames(3);
    for (const float pressed : {1.0f, 0.0f}) { // "Continue" is already selected
        engine::Input::Current().Report(engine::PadChange{engine::PadPart::A, pressed});
        RunFrames(3);
    }
    EXPECT_TRUE(HasNextBattleBegun(*finishedBattle));
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(ResultTest, APictureReplacesTheFallenHeroOnlyIfNobodyElseIsShown) {
    Kill(*TakeControl().Player());
    EndBattle(/*hasPlayerWon*/ true);
    EXPECT_FALSE(IsShown("overlay/victory/fallen")) << "the camera shows another winner, whom it would cover";
    for (const auto& human : BXList(GameProgram().BattleController()->CharacterManager->Humans()))
        if (!human->Dead()) Kill(*human);
    RunFrames(2);
    EXPECT_TRUE(IsShown("overlay/victory/fallen"));
}

TEST_F(ResultTest, ADrawIsNeitherVictoryNorDefeat) {
    TakeControl();
    EndBattle(std::nullopt);
    EXPECT_EQ(GetText("result/header"), "Draw");
    EXPECT_FALSE(IsShown("result/won"));
    EXPECT_FALSE(IsShown("result/lost"));
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(ResultTest, IsShownAboveOpenStatistics) {
    TakeControl();
    // The player doesn't have the shrine yet, and so gets no runes.
    Session().PlayersGameplayInfo[Session().AccountID()]->BuildingAvailability.Set(int32_t(VillageBuildingType::Shrine),
                                                                                   false);
    Frontend().ShowBattleMenu();
    ASSERT_TRUE(RunUntil(LoadingTimeout, [] { return GetStatisticsPage() && IsShow(GetStatisticsPage()->State()); }));
    EXPECT_TRUE(GetStatisticsPage()->ShowDetailedStatistics());
    EXPECT_FALSE(IsShown("result"));

    const int32_t account = GameProgram().Session()->AccountID();
    const auto& rows = GetWidget("tables/own").Get<ResultTeamContainer>()->Rows();
    const auto row = std::ranges::find_if(rows, [](const auto& candidate) { return candidate->IsLocalPlayer(); });
    ASSERT_NE(row, rows.end());
    EXPECT_TRUE((*row)->GetObject().Find("details/materials")->IsActive());
    EXPECT_FALSE((*row)->GetObject().Find("details/runes")->IsActive());
    EXPECT_TRUE(IsShown("notes/materials"));
    EXPECT_FALSE(IsShown("notes/runes"));
    const auto silver = [&] { return (*row)->GetObject().Find("details/silver/text")->Get<ZRText>()->Text(); };
    LootController& loot = *GameProgram().BattleController()->LootController;
    loot.GetAccountLootItem(account).ChangeLootSilverCount(70);
    const int32_t found = loot.GetCountTotalSilver(account);
    EXPECT_EQ(silver(), base::ToText(found));
    CharacterHuman& hero = *MainManager::Instance()->InputController()->Player();
    hero.EventCharacterKilled.SafeInvoke(hero, hero, PunchInfo());
    EXPECT_EQ((*row)->GetObject().Find("details/deaths/text")->Get<ZRText>()->Text(), "1");
    EXPECT_EQ((*row)->GetObject().Find("details/kills/text")->Get<ZRText>()->Text(), "0");

    // The reward of the tutorial is added.
    ZR_Core::RewardDesc reward;
    auto& amount = dynamic_cast<ZR_Core::ChangeResourceCountRewardDesc&>(*reward.BalanceDesc);
    amount.ResourceType = ResourceType::Silver;
    amount.ResourceCount = 50;
    GetWidget("tables/own").Get<ResultTeamContainer>()->AddFakeReward(reward);
    EXPECT_EQ(silver(), base::ToText(found + 50));

    EndBattle(/*hasPlayerWon*/ false);
    EXPECT_EQ(GetText("result/header"), "Defeat");
    EXPECT_TRUE(IsShown("overlay/defeat"));
    EXPECT_FALSE(GetStatisticsPage()->ShowDetailedStatistics());
    EXPECT_THAT(silver(), testing::HasSubstr("-")); // losers have to pay some of it
    const base::Ref<BattleSessionBase> finishedBattle(GameProgram().Session().Get());
    Press(engine::Key::Return); // presses the golden button
    EXPECT_TRUE(HasNextBattleBegun(*finishedBattle));
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(ResultTest, TheOpenTableShowsWhoHasLostTheirHeroesOrTheirShip) {
    const int32_t hero = TakeControl().Player()->DBID;
    const OnlineBattle online;
    Press(engine::Key::N);
    ASSERT_TRUE(RunUntil(LoadingTimeout, [] { return GetStatisticsPage() && IsShow(GetStatisticsPage()->State()); }));
    const auto& row = GetWidget("tables/enemy").Get<ResultTeamContainer>()->Rows()[0];
    const auto isShown = [&](const char* sign) { return row->GetObject().Find(sign)->IsActive(); };
    EXPECT_FALSE(isShown("rate"));
    KillAllHeroes(Session().AccountID());
    EXPECT_TRUE(isShown("rate")) << "a player without heroes can rate the others";
    const int32_t enemy = row->SessionInfo()->AccountID;
    EXPECT_FALSE(isShown("signs/dead") || isShown("signs/burned"));
    PunchInfo punch;
    punch.m_enemyDBID = hero;
    GameProgram().BattleController()->DrakarManager->GetCharacterDrakar(enemy)->OnBreak(punch, /*sync*/ false);
    EXPECT_TRUE(isShown("signs/burned") && !isShown("signs/ship"));
    KillAllHeroes(enemy);
    EXPECT_TRUE(isShown("signs/dead"));
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(ResultTest, ThePlayerRatesOthers) {
    TakeControl();
    Frontend().ShowBattleMenu();
    ASSERT_TRUE(RunUntil(LoadingTimeout, [] { return GetStatisticsPage() && IsShow(GetStatisticsPage()->State()); }));
    const auto& enemyRow = GetWidget("tables/enemy").Get<ResultTeamContainer>()->Rows()[0];
    const int32_t accountId = enemyRow->SessionInfo()->AccountID;
    GetStatisticsPage()->OnShowPanelLikeByPlayer(*enemyRow, *enemyRow->SessionInfo());
    EXPECT_TRUE(IsShown("rating"));
    RunFrames(10);
    Tap(GetWidget("rating/helps"));
    const auto& rates = GameProgram().Session()->LocalPlayerGameplayInfo().RateAllPlayers;
    ASSERT_THAT(rates.Keys(), testing::ElementsAre(accountId));
    EXPECT_EQ(rates[accountId], RateAccountType::LikeSupport);
    EXPECT_EQ(GetStatisticsPage()->GetRateAccounts()[0].ReceiverAccountID, accountId);
    EXPECT_EQ(enemyRow->GetObject().Find("rate/icon")->Get<engine::Image>()->Sprite,
              GetStatisticsPage()->GetSpriteForRate(RateAccountType::Like));
    EXPECT_TRUE(RunUntil(2, [] { return !IsShown("rating"); }));
    EXPECT_THROW(GetStatisticsPage()->GetSpriteForRate(RateAccountType(7)), base::ArgumentOutOfRangeException);
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(ResultTest, AGamepadFindsTheHearts) {
    TakeControl();
    EndBattle(/*hasPlayerWon*/ true);
    const auto heart = GetWidget("tables/enemy").Get<ResultTeamContainer>()->Rows()[1]->GetObject().Find("rate");
    heart->SetActive(true); // as after a multiplayer battle
    RunFrames(3);
    Tap(*heart);
    EXPECT_TRUE(IsShown("rating")) << "the first press works, although the result covers the tables";
    Press(engine::Key::Escape);
    EXPECT_TRUE(RunUntil(2, [] { return !IsShown("rating"); }));
    CursorController::Instance().ForcedInputType = CursorController::InputType::Gamepad;
    const auto press = [this](engine::PadPart part) {
        for (const float value : {1.0f, 0.0f}) {
            engine::Input::Current().Report(engine::PadChange{part, value});
            RunFrames(3);
        }
    };
    const auto& chosen = UIManager::Instance().Processors()->Joystick->CurrentItem();
    const Selectable heartItem = heart->Get<ISelectableItem>();
    for (int32_t i = 0; i < 5 && chosen != heartItem; ++i) press(engine::PadPart::LeftStickY);
    ASSERT_EQ(chosen, heartItem);
    press(engine::PadPart::A);
    ASSERT_TRUE(IsShown("rating"));
    press(engine::PadPart::B);
    EXPECT_FALSE(IsShown("rating")) << "the player has closed it without a rating";
    press(engine::PadPart::A);
    press(engine::PadPart::A);
    EXPECT_EQ(GameProgram().Session()->LocalPlayerGameplayInfo().RateAllPlayers.Count(), 1);
    EXPECT_THAT(Errors, testing::IsEmpty());
}

TEST_F(ResultTest, TheEscapeKeyAsksWhetherToLeaveTheBattle) {
    InputController& input = TakeControl();
    UIMessageBoard::BlurIterations = 2;
    const auto blur = UIManager::Instance().HeaderCamera()->GetObject().Get<engine::BlurEffect>();
    Press(engine::Key::Escape);
    const UIMessageBoard& boards = UIMessageBoard::Instance();
    ASSERT_TRUE(
        RunUntil(LoadingTimeout, [&] { return boards.CurrentMessage() && IsShow(boards.CurrentMessage()->State()); }));
    EXPECT_EQ(dynamic_cast<ZRMessageBoardPanel&>(*boards.CurrentMessage()).MessageType(),
              UIMessageBoardType::LeaveBattle);
    EXPECT_FALSE(input.IsInputActive()) << "the battle input is blocked while a question is open";
    EXPECT_TRUE(blur->IsOn() && blur->Iterations == 2);
    Press(engine::Key::Escape);
    EXPECT_TRUE(RunUntil(5, [&] { return !boards.CurrentMessage(); }));
    EXPECT_TRUE(input.IsInputActive());
    EXPECT_FALSE(blur->IsOn());

    // An open menu closes first, and the controls of the battle return.
    Frontend().ShowBattleMenu();
    ASSERT_TRUE(RunUntil(LoadingTimeout, [] { return GetStatisticsPage() && IsShow(GetStatisticsPage()->State()); }));
    Press(engine::Key::Escape);
    EXPECT_TRUE(RunUntil(LoadingTimeout, [] { return FindPanel<JoystickPanel>(); }));
    EXPECT_FALSE(boards.CurrentMessage());
    EXPECT_THAT(Errors, testing::IsEmpty());
}

}
