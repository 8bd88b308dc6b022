/*
 * Plays through the battle pass screen: showing new levels, claiming rewards, buying a level and
 * changing the season. The fixture's Season plays the part of the host's data; a test edits it and
 * calls Refresh to hand it to the client's controller, before or after Open shows the screen.
 * There is no real host, so a test pops the client's messages and sends the answers itself, and
 * the client's resources are checked after that. Boards that ask for confirmation are operated
 * with Tap and the index of a button.
 */
#include "app/profile/Profile.h"
#include "client/village/SeasonControllerClient.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/actions/SeasonActions.h"
#include "game/data/kinds/RewardTypes.h"
#include "screens/TestSeason.h"
#include "screens/VillageScreensTest.h"
#include "screens/chests/VidezevudChestScreen.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/VillageOverlayUpperContainer.h"
#include "screens/tasks/BattlePassPanel.h"
#include "ui/screens/PanelType.h"
#include "village/buildings/Knorr.h"
#include "village/rewards/RewardFacade.h"

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::StartsWith;
using namespace ZR_MultiplayerCore;
using ZR_Core::RewardDesc;

struct BattlePassTest : VillageScreensTest {
    // Season is a member with an initializer, so it is already filled when this body changes it.
    // The overlay container must exist before Overlays() is used, as that dereferences the current
    // one.
    BattlePassTest() {
        Season.IsPremium = true;
        UIManager::VillageOverlayUpperContainer.Create(UIManager::Instance().UICamera());
    }
    // Panels are hidden and a panel that is still loading is awaited before the container that
    // holds them is freed.
    ~BattlePassTest() override {
        Overlays().HideAllPanels();
        WaitForOverlays();
        UIManager::VillageOverlayUpperContainer.Free();
    }
    static VillageOverlayUpperContainer& Overlays() { return *VillageOverlayUpperContainer::Current(); }
    BattlePassControllerClient& GetBattlePass() const { return PlayerBattlePass(); }
    void WaitForOverlays() {
        // A panel that is still loading isn't among the screens yet, so this wait has to come
        // before the one for the screens.
        StepUntil([] { return !Overlays().IsNextPanelLoading(); });
        WaitForScreens();
    }
    // Changes to Season have no effect on the client until they are passed on here.
    void Refresh() { GetBattlePass().Refresh(Season); }
    /// Opens the screen for a player who has last seen this level. If there are no new levels, it starts at the first
    /// unclaimed reward.
    BattlePassPanel& Open(int32_t seenLevel = 5) {
        // The season and the last seen level must be in place before the panel is shown, since
        // both decide which levels it presents as new. The test season has five open levels: the
        // default of 5 leaves nothing new, while Open(2) presents levels 3 to 5.
        Refresh();
        Profile::Instance().MiscSettings.BattlePassLastViewedAvailableLevel = seenLevel;
        Overlays().ShowPanel(PanelType::BattlePassPanel);
        WaitForOverlays();
        return dynamic_cast<BattlePassPanel&>(*Overlays().CurrentPanel());
    }
    /// A mark separates the levels that are already open from the next ones. Returns the number of levels before it.
    static int32_t CountLevelsBeforeMark(const BattlePassPanel& screen) {
        // The mark lies among the levels under the same parent, so its position there, counted
        // from 0, is the number of levels before it.
        return screen.GetObject().GetInChildren<BattlePassSkipLevelBehaviour>()->GetObject().SiblingIndex();
    }
    /// Sends the host's answer to a claimed reward, and waits until the player has received it.
    void SendRewardAndWait(const RewardDesc& reward, ZR_Core::RewardActivateDesc choice) {
        SendRewardAnswer(reward, choice);
        RunPendingWork();
        WaitForScreens();
    }
    // Only sends the answer and doesn't wait for its effect, which suits a test that has to answer
    // several claims in a row.
    void SendRewardAnswer(const RewardDesc& reward, ZR_Core::RewardActivateDesc choice) {
        Host->SendToClient<CmdTakeBattlePassRewardAnswerDesc>([&](auto& answer) {
            // The answer holds the finished result of the reward, built from its balance data. The
            // choice tells which reward was picked where there are several; for a plain reward it
            // just gives the type.
            answer.RewardApplyDesc = RewardFacade::CreateApplyDesc(*Session, *reward.BalanceDesc, choice,
                                                                   ResourceChangeReason::BattlePassReward);
        });
    }
    void TapReward(const BattlePassPanel& screen, int32_t level, const char* path) {
        // Levels are counted from 1 and the list from 0, so level 6 is Rewards()[5].
        TapOn(screen, *screen.Rewards()[level - 1]->GetObject().Find(path));
        WaitForBoard();
    }

    // The season is built around the time of the test's own clock, so it doesn't depend on the day
    // the tests run.
    ZR_Core::BattlePassCommandDesc Season = MakeTestSeason(Environment->Clock.UtcNow());
};

TEST_F(BattlePassTest, NewLevelsAreShownOnce) {
    // Five levels are open and two have been seen, so levels 3 to 5 are new. Once they have been
    // shown, the profile holds 5 and they no longer count as new.
    auto& screen = Open(2);
    RunFrames(60);
    EXPECT_EQ(CountLevelsBeforeMark(screen), 5);
    EXPECT_EQ(Profile::Instance().MiscSettings.BattlePassLastViewedAvailableLevel, 5);
    SavePicture("BattlePass");
    // Levels 6 to 10 open while the screen is already shown, so Refresh alone must make the mark
    // move on.
    Season.LastUnlockedLevel = Season.LastOpenLevel = 10;
    Refresh();
    RunFrames(200);
    EXPECT_EQ(CountLevelsBeforeMark(screen), 10);
    SavePicture("BattlePassEnd");
    EXPECT_EQ(screen.GetObject().Find("window/stash/about")->Get<ZRText>()->Text(),
              "After the last level, 10 medals bring 500 silver");
    // A new season without open levels replaces the current one. The mark must be back at the
    // start at once, as no frame runs before the check; the frames after it let anything left from
    // the old season play on.
    Season.SeasonID = 2;
    Season.LastUnlockedLevel = Season.LastOpenLevel = 0;
    Refresh();
    EXPECT_EQ(CountLevelsBeforeMark(screen), 0);
    RunFrames(60);
}

/// The next season starts at FinishSeasonTime. For players, the current one ends an hour earlier.
TEST_F(BattlePassTest, TheHeaderShowsTheTimeToTheSeasonsEndAndThenToTheNextSeason) {
    // Less the hour, 5.5 minutes remain, shown as "5m". The half minute keeps the text from
    // falling to 4m while the screen opens. Ten minutes later the next season is 55.5 minutes
    // away, shown as "55m".
    PlayerSeason().FinishSeasonTime = Environment->UtcNow().AddMinutes(65.5);
    const auto& screen = Open();
    const auto getHeader = [&] { return GetText(screen, "header/when") + " " + GetText(screen, "header/time"); };
    EXPECT_THAT(getHeader(), StartsWith("Season ends in 5m"));
    Environment->Clock.Advance(base::TimeSpan::FromMinutes(10));
    WaitForScreens();
    EXPECT_THAT(getHeader(), StartsWith("Next season in 55m"));
}

/// Leaving interrupts the animation, but the next one still plays to its end.
TEST_F(BattlePassTest, ThePlayerCanLeaveWhileANewLevelIsShown) {
    // The different numbers of frames interrupt the animation at different points. Open(2) sets
    // the last seen level back each time, so the levels are new again even if the previous round
    // has already stored them as seen.
    for (const int32_t frames : {1, 10, 20, 30}) {
        Open(2);
        RunFrames(frames);
        EXPECT_FALSE(UIManager::IsUIBlock()) << frames;
        Overlays().HideAllPanels();
        WaitForOverlays();
    }
    const auto& screen = Open(2);
    RunFrames(200);
    EXPECT_EQ(CountLevelsBeforeMark(screen), 5);
    // The object is expected to be inactive, so the search has to include inactive ones to find it
    // at all.
    EXPECT_FALSE(screen.GetObject()
                     .GetInChildren<BattlePassLevelUnlockedBehaviour>(engine::Inactive::Included)
                     ->GetObject()
                     .IsActive());
    SavePicture("BattlePassAgain");
}

TEST_F(BattlePassTest, EachNewLevelIsShownAndThenInputIsUnblocked) {
    // Starting from no open levels, each pass opens exactly one more and gives its animation 200
    // frames. A block on input that outlives a single level is thus reported with that level's
    // number.
    Season.LastUnlockedLevel = Season.LastOpenLevel = 0;
    Open(0);
    for (int32_t level = 1; level <= Season.Levels.Count(); ++level) {
        Season.LastUnlockedLevel = Season.LastOpenLevel = level;
        Refresh();
        RunFrames(200);
        EXPECT_FALSE(UIManager::IsUIBlock()) << level;
    }
}

TEST_F(BattlePassTest, ARewardIsClaimedWhenThePlayerConfirmsIt) {
    auto& screen = Open();
    RunFrames(60);
    // Messages sent while the screen opened are dropped, so that the checks below see only what
    // the taps cause.
    Host->PopMessages();
    // The tap only opens a board. The claim must not be sent until its button 0 is pressed.
    TapReward(screen, 1, "free/touch");
    SavePicture("BattlePassReward");
    EXPECT_THAT(Host->PopMessages(), IsEmpty());
    const int32_t silver = Village().GetResourceCount(ResourceType::Silver);
    Tap(0);
    WaitForBoard();
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdTakeBattlePassRewardDesc")));
    SendRewardAndWait(*Season.Levels[0].FreeReward, ZR_Core::RewardActivateDesc(RewardType::ChangeResourceCount));
    // The silver is counted after the answer; 1700 is what the free reward of level 1 holds in the
    // test season.
    EXPECT_EQ(Village().GetResourceCount(ResourceType::Silver), silver + 1700);
    TapReward(screen, 1, "free/touch");
    EXPECT_THAT(Host->PopMessages(), IsEmpty()) << "the reward has already been claimed";
    TapReward(screen, 6, "free/touch");
    EXPECT_THAT(Host->PopMessages(), IsEmpty()) << "this level isn't open yet";
}

TEST_F(BattlePassTest, TheLeftArrowLeadsToARewardThatIsCutOffAtTheLeftEdge) {
    // The loop starts at index 1, so level 1 is the only one left with unclaimed rewards.
    for (int32_t i = 1; i < Season.Levels.Count(); ++i)
        Season.Levels[i].FreeRewardTaken = Season.Levels[i].PremiumRewardTaken = true;
    auto& screen = Open();
    RunFrames(60);
    const auto view = screen.GetObject().Find("window/view")->Get<engine::ScrollView>();
    // The finger's position is given in screen coordinates, so the position of the view has to be
    // converted.
    const Vector3f start = screen.Camera()->WorldToScreen(view->GetObject().Position());
    engine::Input::Current().Report(engine::FingerDown{1, {start.X, start.Y}});
    for (const float distance : {15.0f, 30.0f}) { // the first movement only starts the drag
        RunFrames(1);
        // Both distances count from the start, so the finger ends 30 to the left of it and not 45.
        // That is enough to cut off level 1 at the edge without scrolling far away.
        engine::Input::Current().Report(engine::FingerMove{1, {start.X - distance, start.Y}});
    }
    RunFrames(3); // the finger rests, so that the levels don't keep moving
    engine::Input::Current().Report(engine::FingerUp{1});
    RunFrames(3);
    // A badge marks the side on which an unclaimed reward waits. Level 1 counts as being on the
    // left although part of it can still be seen.
    EXPECT_TRUE(screen.GetObject().Find("window/left/badge")->IsActive());
    EXPECT_FALSE(screen.GetObject().Find("window/right/badge")->IsActive());
    TapOn(screen, *screen.GetObject().Find("window/right"));
    RunFrames(200);
    EXPECT_GT(view->HorizontalPosition(), 0.99f)
        << "there is no reward on the right, so the levels scroll to their end";
    // The position runs from 0 at the first level to 1 at the end, so the arrow has to lead all
    // the way back from the last level.
    TapOn(screen, *screen.GetObject().Find("window/left"));
    RunFrames(200);
    EXPECT_LT(view->HorizontalPosition(), 0.01f);
}

/// Rewards that need a choice, a board or free space aren't included.
TEST_F(BattlePassTest, OnePressClaimsAllRewards) {
    // Without the premium pass only the free track can be claimed, which is why the loop below
    // answers with free rewards alone.
    Season.IsPremium = false;
    auto& screen = Open();
    const auto takeAll = screen.GetObject().FindInChildren("take_all");
    SavePicture("BattlePassTakeAll");
    ASSERT_TRUE(takeAll->IsActive());
    Host->PopMessages();
    TapOn(screen, *takeAll);
    int32_t count = 0;
    for (const auto& level : Season.Levels) {
        // Levels that aren't open and rewards that aren't plain are left out of the claim. Waiting
        // for a message about one of them would never end.
        if (level.Level > Season.LastOpenLevel || !PlayerActions::IsPlainReward(*level.FreeReward)) continue;
        ++count;
        // The rewards are claimed one after another: the next message is awaited only after the
        // previous answer. Popping the messages also removes the one just seen, so it can't
        // satisfy the following wait.
        StepUntil([&] { return !Host->PopMessages().empty(); });
        SendRewardAnswer(*level.FreeReward, ZR_Core::RewardActivateDesc(level.FreeReward->Type()));
    }
    // Makes sure that the loop has really answered several claims and didn't skip them all.
    EXPECT_GT(count, 1);
    StepUntil([] { return bool(UIMessageBoard::Instance().CurrentMessage()); });
    WaitForScreens();
    SavePicture("BattlePassTaken");
    EXPECT_FALSE(takeAll->IsActive());
    Tap(0);
    EXPECT_THAT(Host->PopMessages(), IsEmpty());
}

TEST_F(BattlePassTest, AChoiceIsClaimedFromItsOwnTrack) {
    // A reward with a choice is moved from the premium track of level 4 to the free track of level
    // 1. The message must then name the free track, where the reward was tapped, and not the one
    // it came from.
    Season.Levels[0].FreeReward = Season.Levels[3].PremiumReward;
    auto& screen = Open();
    RunFrames(60);
    Host->PopMessages();
    TapReward(screen, 1, "free/touch");
    auto& board = Board();
    EXPECT_FALSE(board.Buttons()[0]->GetObject().IsActive()) << "the player must choose a reward first";
    Tap(*board.GetObject().Find("window/content/texts/rewards/second"));
    EXPECT_FALSE(board.Buttons()[0]->GetObject().IsActive()) << "this button claims the first reward";
    RunFrames(10);
    SavePicture("BattlePassChoice");
    // Button 1 claims the second reward, which the message gives as index 1. Button 0 stays hidden
    // because it belongs to the first.
    Tap(1);
    WaitForBoard();
    // Popping empties the list, so the messages are kept for the two checks that follow.
    const auto messages = Host->PopMessages();
    ASSERT_EQ(messages.size(), 1);
    EXPECT_THAT(messages[0], testing::AllOf(HasSubstr("\"Premium\":false"), HasSubstr("\"RewardIndex\":1")));
    // The screen waits for an answer. The reward in it doesn't matter here.
    SendRewardAndWait(*Season.Levels[0].PremiumReward, ZR_Core::RewardActivateDesc(RewardType::ChangeResourceCount));
}

TEST_F(BattlePassTest, TheNextLevelCanBeBought) {
    Season.LastUnlockedLevel = 7; // by the calendar; the player has opened five
    auto& screen = Open();
    RunFrames(60);
    EXPECT_EQ(screen.GetObject().Find("window/progress/bar/count")->Get<ZRText>()->Text(),
              base::Format("{0} / {1}", GetBattlePass().Medals, GetBattlePass().OpenLevelMedalCost()));
    const auto gold = [this] { return Village().GetResourceCount(ResourceType::Premium); };
    const int32_t initialGold = gold();
    Host->PopMessages();
    TapOn(screen, *screen.GetObject().Find("window/view/levels/next/skip/button"));
    WaitForBoard();
    SavePicture("BattlePassSkip");
    Tap(0);
    WaitForBoard();
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdBattlePassOpenNextLevelDesc")));
    EXPECT_EQ(gold(), initialGold) << "the host hasn't answered";
    // The gold is only taken when the host confirms the purchase by sending 6 as the last open
    // level.
    Host->SendToClient<CmdBattlePassOpenNextLevelAnswerDesc>([](auto& answer) { answer.LastOpenLevel = 6; });
    WaitForScreens();
    EXPECT_EQ(gold(), initialGold - GetBattlePass().OpenLevelCost());
    StepUntil([&] { return CountLevelsBeforeMark(screen) == 6; }); // the movement of the mark is shown
    WaitForBoard();

    TapOn(screen, *screen.GetObject().Find("window/view/levels/next/skip/button"));
    WaitForBoard();
    // The season changes while the board for buying the next level is still open. Confirming it
    // now must send nothing, or a level of the new season would be bought.
    Season.SeasonID = 2;
    Season.LastUnlockedLevel = Season.LastOpenLevel = 0;
    Refresh();
    Host->PopMessages();
    Tap(0);
    WaitForBoard();
    EXPECT_THAT(Host->PopMessages(), IsEmpty()) << "the season of this level is over";
}

TEST_F(BattlePassTest, TheBattlePassCanBeOpenedInABuilding) {
    Refresh();
    EnterBuilding(PanelType::SmithPanel, VillageBuildingType::Smithy);
    VillageOverlayUpperContainer::OpenBattlePass();
    WaitForScreens();
    WaitForOverlays();
    // The battle pass lies in the overlay container and the building in the frontend's own, so
    // both have a current panel at once. The casts work on pointers, so a wrong panel fails the
    // check and doesn't throw.
    EXPECT_TRUE(dynamic_cast<BattlePassPanel*>(Overlays().CurrentPanel().Get()));
    EXPECT_TRUE(dynamic_cast<IMainVillagePanel*>(Frontend().CurrentPanel().Get()));
}

TEST_F(BattlePassTest, RewardsOfThePreviousSeasonComeFirst) {
    Season.PrevSeasonCache = 300;
    Refresh();
    // With 300 left over from the previous season, a board opens in place of the battle pass, so
    // the overlay must still be empty.
    BattlePassProgressBehaviour::Open(*Frontend().CurrentPanel());
    WaitForBoard();
    EXPECT_FALSE(Overlays().CurrentPanel());
    const int32_t silver = Village().GetResourceCount(ResourceType::Silver);
    Tap(0);
    WaitForBoard();
    Host->SendToClient<CmdTakeBattlePassCacheAnswerDesc>([](auto& answer) {
        answer.CacheResourceType = ResourceType::Silver;
        answer.CacheCount = 300;
    });
    WaitForScreens();
    EXPECT_EQ(Village().GetResourceCount(ResourceType::Silver), silver + 300);
    // The client's stored amount is cleared by the answer, so the same silver can't be offered
    // again.
    EXPECT_EQ(GetBattlePass().PrevSeasonCache, 0);
}

TEST_F(BattlePassTest, AChestShowsItsContents) {
    Season.Levels[0].FreeReward = Season.Levels[5].PremiumReward;
    auto& screen = Open();
    RunFrames(60);
    Host->PopMessages();
    // A chest is claimed without a board that asks first, so the first tap already sends the
    // message. The direct call after the taps skips the touch input, so the check doesn't just
    // rely on input being blocked.
    for (int taps = 0; taps < 3; ++taps) TapReward(screen, 1, "free/touch");
    screen.Rewards()[0]->OnFreeRewardTakeClicked();
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdTakeBattlePassRewardDesc")))
        << "the reward must only be claimed once";
    // Returns silver, gold, sacks of materials and sacks of runes in this order, which the values
    // of the chest and the expected sums below also follow.
    const auto countPossessions = [this] {
        const Knorr& sacks = Village().Knorr();
        return std::array{Village().Silver(), Village().Gold(), sacks.MaterialsSackCount(), sacks.RunesSackCount()};
    };
    const auto initialCounts = countPossessions();
    const auto chest = base::Make<ZR_Core::ChestRewardApplyDesc>();
    // The chest holds 70 silver, 4 gold, 2 sacks of materials and 1 sack of runes.
    std::tie(chest->Silver, chest->Gold, chest->MaterialsSackCount, chest->RunesSackCount) = std::tuple(70, 4, 2, 1);
    Host->SendToClient<CmdTakeBattlePassRewardAnswerDesc>([&](auto& answer) {
        answer.RewardApplyDesc = {RewardType::Chest, chest};
    });
    WaitForScreens();
    WaitForBoard();
    EXPECT_EQ(GetShownType(), UIMessageBoardType::ChestReward);
    EXPECT_EQ(Board().GetObject().GetInChildren<VidezevudChestItem>()->Chest().Level, 2) << "level 3, counted from 0";
    EXPECT_THAT(countPossessions(),
                ElementsAre(initialCounts[0] + 70, initialCounts[1] + 4, initialCounts[2] + 2, initialCounts[3] + 1));
    Hide();
    WaitForBoard();
}

}
