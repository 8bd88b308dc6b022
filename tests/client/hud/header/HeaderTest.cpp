#include "client/hud/BattleScreen.h"
#include "client/hud/header/BattleHeaderPanel.h"
#include "game/battle/loot/LootController.h"
#include "game/battle/score/ScoreController.h"

namespace {

struct HeaderTest : BattleScreen<BattleHeaderPanel> {
    HeaderTest() : BattleScreen("templates/scripts/ui/panels/UIBattleHeader/BattleHeaderPanel") {}

    TeamType OwnTeam() const { return Battle->GetLocalPlayerSessionInfo().TeamUID; }
    TeamType OtherTeam() const { return OwnTeam() == TeamType::Team1 ? TeamType::Team2 : TeamType::Team1; }
    std::string Valor() const { return Screen.ScoreBehaviour()->ValorAllyTeam()->Text(); }
    /// Counts the arrows that are switched on, even if they are invisible.
    int32_t CountArrows(const char* team) const {
        const auto arrows = Screen.ScoreBehaviour()->GetObject().Find(team)->Find("arrows");
        return int32_t(std::ranges::count_if(arrows->GetAllInChildren<engine::Animation>(engine::Inactive::Included),
                                             [](const auto& arrow) { return arrow->IsOn(); }));
    }
    int32_t CountBurnedShips(const char* team) const {
        const auto ships = Screen.ScoreBehaviour()->GetObject().Find(team)->Find("ships");
        return int32_t(std::ranges::count_if(ships->GetAllInChildren<engine::Image>(), [](const auto& ship) {
            return ship->Sprite && ship->Sprite->Name() == "ship_burned";
        }));
    }
};

TEST_F(HeaderTest, ShowsGains) {
    const auto gain = [this](int32_t score) {
        Battle->BattleController->ScoreController->AddTeamScore(score, OwnTeam(), ActionType::KillPlayer);
    };
    gain(100);
    RunFor(0.5f);
    EXPECT_NEAR(std::stoi(Valor()), 50, 10) << "the number counts up point by point";
    gain(20);
    RunFor(1);
    EXPECT_EQ(Valor(), "120");
    gain(1500);
    Frame();
    Battle->SessionController->EventTeamWin.SafeInvoke(nullptr, BattleEndReason::Parity);
    RunFor(0.5f);
    EXPECT_EQ(Valor(), "1\u00A0620") << "the end of the battle shows the full number at once";

    Battle->BattleController->LootController->GetAccountLootItem(Battle->AccountID()).ChangeLootGoldCount(7);
    Frame();
    EXPECT_EQ(GetWidget<ZRText>("stats/gold").Text(), "7");

    const int32_t enemy = Battle->GetTeam(OtherTeam()).Players.begin()->Key;
    Battle->BattleController->DrakarManager->GetCharacterDrakar(enemy)->OnBreak({}, /*sync*/ false);
    Frame();
    EXPECT_EQ(CountBurnedShips("enemy"), 1);
    EXPECT_EQ(CountBurnedShips("own"), 0);
    PunchInfo torch;
    torch.m_bleedingPower = 100;
    Battle->BattleController->DrakarManager->GetCharacterDrakar(Battle->AccountID())->TakeHit(torch);
    Frame();
    EXPECT_EQ(CountBurnedShips("own"), 1) << "it's on fire";
    Battle->SetSessionState(BattleSessionState::BattleFinished);
    Frame();
    EXPECT_EQ(CountBurnedShips("own"), 0) << "it didn't burn down in time";
}

TEST_F(HeaderTest, FollowsTheScoreClosely) {
    for (int32_t i = 0; i < 10; i++) { // the first score is as high as for a burned ship
        Battle->BattleController->ScoreController->AddTeamScore(i == 0 ? 300 : 7, OwnTeam(), ActionType::KillPlayer);
        RunFor(0.3f);
    }
    RunFor(0.8f);
    EXPECT_EQ(Valor(), "363");
}

TEST_F(HeaderTest, WarnsOfTorches) {
    // The arguments: a team, how many zones its torchbearers still have to cross, and how many torchbearers it has.
    const auto& changed = Battle->BattleController->FireAlertController->EventChangeFireAlert;
    changed.SafeInvoke(OtherTeam(), 2, 5); // the enemies approach the player's ships
    EXPECT_EQ(CountArrows("own"), 2);
    EXPECT_EQ(CountArrows("enemy"), 0);
    changed.SafeInvoke(OtherTeam(), 0, 0);
    changed.SafeInvoke(OtherTeam(), 3, 1);
    EXPECT_EQ(CountArrows("own"), 3);
    changed.SafeInvoke(OtherTeam(), 4, 1); // there are only three zones
    EXPECT_EQ(Errors.PopAll().size(), 1) << "the error is reported, and the battle continues";

    const auto arrow = Screen.ScoreBehaviour()->GetObject().Find("own/arrows/arrow1")->Get<engine::CanvasGroup>();
    const auto reachesOpacity = [&](float opacity) {
        return RunFramesUntil(1, [&] {
            changed.SafeInvoke(OtherTeam(), 3, 1); // the torch stays in this zone
            return arrow->Opacity == opacity;
        });
    };
    EXPECT_TRUE(reachesOpacity(1));
    Battle->SessionController->EventTeamWin.SafeInvoke(nullptr, BattleEndReason::Parity);
    EXPECT_TRUE(reachesOpacity(0)) << "torches no longer matter after the battle";
}

}
