#include "app/sound/SoundManager.h"
#include "client/village/PlayersVillage.h"
#include "screens/VillageScreensTest.h"
#include "screens/results/NoviceLeagueProgressBehaviour.h"
#include "screens/results/TutorialResultPanel.h"
#include "village/session/TutorialController.h"

namespace {

using testing::ElementsAre;

struct NoviceLeagueTest : BoardTest {
    /// Returns the state of each battle's shield: "broken", "breaks" or "whole". Call it right after SetLeagueProgress,
    /// because the animations of broken shields stop in the next frame.
    std::vector<std::string> GetBattleStates() const {
        std::vector<std::string> battles;
        for (const auto& battle : Screen->GetObject().GetAllInChildren<NoviceLeagueBattleIndicator>()) {
            const auto state = battle->Animation().State(battle->BreakAnimationName());
            battles.push_back(!battle->Animation().IsPlaying() ? "whole" : state->Time > 0.3f ? "broken" : "breaks");
        }
        return battles;
    }
};

TEST_F(NoviceLeagueTest, EachBattleBreaksAShield) {
    Show("", MakeWidget("novice", "battle/result/novice", {0, 0}));
    auto& league = GetComponent<NoviceLeagueProgressBehaviour>("novice");
    const auto& text = *Screen->GetObject().Find("novice/text")->Get<ZRText>();
    league.SetLeagueProgress(2, 5); // after the third of five battles
    EXPECT_THAT(GetBattleStates(), ElementsAre("broken", "broken", "breaks", "whole", "whole"));
    EXPECT_EQ(text.Text(), "Battles until your first league: 2");
    RunFrames(40);
    SavePicture("NoviceLeague");
    league.SetLeagueProgress(4, 5);
    EXPECT_THAT(GetBattleStates(), ElementsAre("broken", "broken", "broken", "broken", "breaks"));
    EXPECT_EQ(text.Text(), "You are ready for your first league!");
}

struct TutorialResultTest : VillageScreensTest {
    TutorialResultTest() { Await(SoundManager::CreateInstanceAsync()); }
    ~TutorialResultTest() override { Await(SoundManager::DisposeInstanceAsync()); }
};

TEST_F(TutorialResultTest, TheRewardIsInTheMiddle) {
    Frontend().HidePanel();
    WaitForScreens();
    PlayerTutorial().PlayTutorialPackage(19); // the first battle, which brings 300 silver
    Screen = engine::Handle(engine::Instantiate(
        *engine::Resources::Load<Panel>("templates/scripts/ui/panels/UIFrontend/TutorialResultScreen")));
    Screen->GetObject().SetActive(true);
    Screen->InitSync(UIManager::Instance().UICamera());
    Screen->Show();
    Screen->ShowFinish();
    for (int i = 0; i < 20; ++i) Tick();
    SavePicture("TutorialResult");
    const auto rewards = Screen->GetObject().GetAllInChildren<RewardItem>();
    ASSERT_EQ(rewards.Count(), 1);
    EXPECT_EQ(rewards[0]->GetObject().Find("amount")->Get<ZRText>()->Text(), "+300");
    const float middle = Screen->GetObject().Find("window")->Position().X;
    EXPECT_NEAR(rewards[0]->GetObject().Position().X, middle, 0.01f);
    Screen->Hide();
    RunFrames(2);
    EXPECT_EQ(Screen->GetObject().GetAllInChildren<RewardItem>().Count(), 0);
}

}
