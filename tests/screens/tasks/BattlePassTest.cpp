#include "app/profile/Profile.h"
#include "client/village/VillageSessionClient.h"
#include "client/village/deeds/SeasonDeeds.h"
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
using namespace ZR_MultiplayerCore;
using ZR_Core::RewardDesc;

struct BattlePassTest : VillageScreensTest {
    BattlePassTest() {
        Season.IsPremium = true;
        UIManager::VillageOverlayUpperContainer.Create(UIManager::Instance().UICamera());
    }
    ~BattlePassTest() override {
        Overlays().HideAllPanels();
        WaitForOverlays();
        UIManager::VillageOverlayUpperContainer.Free();
    }
    static VillageOverlayUpperContainer& Overlays() { return *VillageOverlayUpperContainer::Current(); }
    BattlePassControllerClient& Pass() const { return PlayersBattlePass(); }
    void WaitForOverlays() {
        StepUntil([] { return !Overlays().IsNextPanelLoading(); });
        WaitForScreens();
    }
    void Refresh() { Pass().Refresh(Season); }
    /// Opens the screen at the first unclaimed reward, unless there is something new.
    BattlePassPanel& Open(int32_t seenLevel = 5) {
        Refresh();
        Profile::Instance().MiscSettings.BattlePassLastViewedAvailableLevel = seenLevel;
        Overlays().ShowPanel(PanelType::BattlePassPanel);
        WaitForOverlays();
        return dynamic_cast<BattlePassPanel&>(*Overlays().CurrentPanel());
    }
    /// Returns the number of levels before the mark between the levels.
    static int32_t LevelsBeforeSign(const BattlePassPanel& screen) {
        return screen.GetObject().GetBelow<BattlePassSkipLevelBehaviour>()->GetObject().SiblingIndex();
    }
    /// Answers a claimed reward, as the host does.
    void Give(const RewardDesc& reward, ZR_Core::RewardActivateDesc choice) {
        Answer(reward, choice);
        GoOn();
        WaitForScreens();
    }
    void Answer(const RewardDesc& reward, ZR_Core::RewardActivateDesc choice) {
        Host->Say<CmdTakeBattlePassRewardAnswerDesc>([&](auto& answer) {
            answer.RewardApplyDesc = RewardFacade::CreateApplyDesc(*Session, *reward.BalanceDesc, choice,
                                                                   ResourceChangeReason::BattlePassReward);
        });
    }
    void TapReward(const BattlePassPanel& screen, int32_t level, const char* way) {
        TapOn(screen, *screen.Rewards()[level - 1]->GetObject().Find(way));
        Wait();
    }

    ZR_Core::BattlePassCommandDesc Season = TestSeason(World->Clock.UtcNow());
};

TEST_F(BattlePassTest, NewLevelsAreShownOnce) {
    auto& screen = Open(2);
    Frames(60);
    EXPECT_EQ(LevelsBeforeSign(screen), 5);
    EXPECT_EQ(Profile::Instance().MiscSettings.BattlePassLastViewedAvailableLevel, 5);
    TakePicture("BattlePass");
    Season.LastUnlockedLevel = Season.LastOpenLevel = 10;
    Refresh();
    Frames(200);
    EXPECT_EQ(LevelsBeforeSign(screen), 10);
    TakePicture("BattlePassEnd");
    EXPECT_EQ(screen.GetObject().Find("window/stash/about")->Get<ZRText>()->Text(),
              "After the last level 10 medals bring 500 silver");
    Season.SeasonID = 2;
    Season.LastUnlockedLevel = Season.LastOpenLevel = 0;
    Refresh();
    EXPECT_EQ(LevelsBeforeSign(screen), 0);
    Frames(60);
}

/// The animation of the new level is played again the next time.
TEST_F(BattlePassTest, HeCanLeaveWhileANewLevelIsShown) {
    for (const int32_t frames : {1, 10, 20, 30}) {
        Open(2);
        Frames(frames);
        EXPECT_FALSE(UIManager::IsUIBlock()) << frames;
        Overlays().HideAllPanels();
        WaitForOverlays();
    }
    const auto& screen = Open(2);
    Frames(200);
    EXPECT_EQ(LevelsBeforeSign(screen), 5);
    EXPECT_FALSE(screen.GetObject()
                     .GetBelow<BattlePassLevelUnlockedBehaviour>(engine::Inactive::Included)
                     ->GetObject()
                     .IsActive());
    TakePicture("BattlePassAgain");
}

TEST_F(BattlePassTest, EachNewLevelComesIntoSightAndSetsThePlayerFree) {
    Season.LastUnlockedLevel = Season.LastOpenLevel = 0;
    Open(0);
    for (int32_t level = 1; level <= Season.Levels.Count(); ++level) {
        Season.LastUnlockedLevel = Season.LastOpenLevel = level;
        Refresh();
        Frames(200);
        EXPECT_FALSE(UIManager::IsUIBlock()) << level;
    }
}

TEST_F(BattlePassTest, ARewardIsTakenWhenThePlayerSaysSo) {
    auto& screen = Open();
    Frames(60);
    Host->Told();
    TapReward(screen, 1, "free/touch");
    TakePicture("BattlePassReward");
    EXPECT_THAT(Host->Told(), IsEmpty());
    const int32_t silver = Village().GetResourceCount(ResourceType::Silver);
    Tap(0);
    Wait();
    EXPECT_THAT(Host->Told(), ElementsAre(HasSubstr("CmdTakeBattlePassRewardDesc")));
    Give(*Season.Levels[0].FreeReward, ZR_Core::RewardActivateDesc(RewardType::ChangeResourceCount));
    EXPECT_EQ(Village().GetResourceCount(ResourceType::Silver), silver + 1700);
    TapReward(screen, 1, "free/touch");
    EXPECT_THAT(Host->Told(), IsEmpty()) << "he has it";
    TapReward(screen, 6, "free/touch");
    EXPECT_THAT(Host->Told(), IsEmpty()) << "not open yet";
}

/// Except for rewards that need a choice, a board or free space.
TEST_F(BattlePassTest, OnePressTakesAllThatWaits) {
    Season.IsPremium = false;
    auto& screen = Open();
    const auto takeAll = screen.GetObject().FindBelow("take_all");
    TakePicture("BattlePassTakeAll");
    ASSERT_TRUE(takeAll->IsActive());
    Host->Told();
    TapOn(screen, *takeAll);
    int32_t count = 0;
    for (const auto& level : Season.Levels) {
        if (level.Level > Season.LastOpenLevel || !Deeds::IsPlainReward(*level.FreeReward)) continue;
        ++count;
        StepUntil([&] { return !Host->Told().empty(); });
        Answer(*level.FreeReward, ZR_Core::RewardActivateDesc(level.FreeReward->Type()));
    }
    EXPECT_GT(count, 1);
    StepUntil([] { return bool(UIMessageBoard::Instance().CurrentMessage()); });
    WaitForScreens();
    TakePicture("BattlePassTaken");
    EXPECT_FALSE(takeAll->IsActive());
    Tap(0);
    EXPECT_THAT(Host->Told(), IsEmpty());
}

TEST_F(BattlePassTest, AChoiceIsTakenFromTheWayOnWhichItStands) {
    Season.Levels[0].FreeReward = Season.Levels[3].PremiumReward;
    auto& screen = Open();
    Frames(60);
    Host->Told();
    TapReward(screen, 1, "free/touch");
    auto& board = Board();
    EXPECT_FALSE(board.Buttons()[0]->GetObject().IsActive()) << "he has to choose first";
    Tap(*board.GetObject().Find("window/content/texts/rewards/second"));
    EXPECT_FALSE(board.Buttons()[0]->GetObject().IsActive());
    Frames(10);
    TakePicture("BattlePassChoice");
    Tap(1);
    Wait();
    const auto told = Host->Told();
    ASSERT_EQ(told.size(), 1);
    EXPECT_THAT(told[0], testing::AllOf(HasSubstr("\"Premium\":false"), HasSubstr("\"RewardIndex\":1")));
    Give(*Season.Levels[0].PremiumReward, ZR_Core::RewardActivateDesc(RewardType::ChangeResourceCount));
}

TEST_F(BattlePassTest, TheNextLevelCanBeBought) {
    Season.LastUnlockedLevel = 7;
    auto& screen = Open();
    Frames(60);
    EXPECT_EQ(screen.GetObject().Find("window/progress/bar/count")->Get<ZRText>()->Text(),
              base::Format("{0} / {1}", Pass().Medals, Pass().OpenLevelMedalCost()));
    const auto gold = [this] { return Village().GetResourceCount(ResourceType::Premium); };
    const int32_t before = gold();
    Host->Told();
    TapOn(screen, *screen.GetObject().Find("window/view/levels/next/skip/button"));
    Wait();
    TakePicture("BattlePassSkip");
    Tap(0);
    Wait();
    EXPECT_THAT(Host->Told(), ElementsAre(HasSubstr("CmdBattlePassOpenNextLevelDesc")));
    EXPECT_EQ(gold(), before) << "the host hasn't answered";
    Host->Say<CmdBattlePassOpenNextLevelAnswerDesc>([](auto& answer) { answer.LastOpenLevel = 6; });
    WaitForScreens();
    EXPECT_EQ(gold(), before - Pass().OpenLevelCost());
    StepUntil([&] { return LevelsBeforeSign(screen) == 6; }); // the movement of the mark is shown
    Wait();

    TapOn(screen, *screen.GetObject().Find("window/view/levels/next/skip/button"));
    Wait();
    Season.SeasonID = 2;
    Season.LastUnlockedLevel = Season.LastOpenLevel = 0;
    Refresh();
    Host->Told();
    Tap(0);
    Wait();
    EXPECT_THAT(Host->Told(), IsEmpty()) << "that season is over";
}

TEST_F(BattlePassTest, OthersLeadToIt) {
    Refresh();
    Enter(PanelType::SmithPanel, VillageBuildingType::Smithy);
    VillageOverlayUpperContainer::OpenBattlePass();
    WaitForScreens();
    WaitForOverlays();
    EXPECT_TRUE(dynamic_cast<BattlePassPanel*>(Overlays().CurrentPanel().Get()));
    EXPECT_TRUE(dynamic_cast<IMainVillagePanel*>(Frontend().CurrentPanel().Get()));
}

TEST_F(BattlePassTest, WhatTheLastSeasonHasLeftComesFirst) {
    Season.PrevSeasonCache = 300;
    Refresh();
    BattlePassProgressBehaviour::Open(*Frontend().CurrentPanel());
    Wait();
    EXPECT_FALSE(Overlays().CurrentPanel());
    const int32_t silver = Village().GetResourceCount(ResourceType::Silver);
    Tap(0);
    Wait();
    Host->Say<CmdTakeBattlePassCacheAnswerDesc>([](auto& answer) {
        answer.CacheResourceType = ResourceType::Silver;
        answer.CacheCount = 300;
    });
    WaitForScreens();
    EXPECT_EQ(Village().GetResourceCount(ResourceType::Silver), silver + 300);
    EXPECT_EQ(Pass().PrevSeasonCache, 0);
}

TEST_F(BattlePassTest, AChestShowsWhatItHeld) {
    Season.Levels[0].FreeReward = Season.Levels[5].PremiumReward;
    auto& screen = Open();
    Frames(60);
    Host->Told();
    for (int taps = 0; taps < 3; ++taps) TapReward(screen, 1, "free/touch");
    screen.Rewards()[0]->OnFreeRewardTakeClicked();
    EXPECT_THAT(Host->Told(), ElementsAre(HasSubstr("CmdTakeBattlePassRewardDesc"))) << "once";
    const auto has = [this] {
        const Knorr& sacks = Village().Knorr();
        return std::array{Village().Silver(), Village().Gold(), sacks.MaterialsSackCount(), sacks.RunesSackCount()};
    };
    const auto before = has();
    const auto chest = base::Make<ZR_Core::ChestRewardApplyDesc>();
    std::tie(chest->Silver, chest->Gold, chest->MaterialsSackCount, chest->RunesSackCount) = std::tuple(70, 4, 2, 1);
    Host->Say<CmdTakeBattlePassRewardAnswerDesc>([&](auto& answer) {
        answer.RewardApplyDesc = {RewardType::Chest, chest};
    });
    WaitForScreens();
    Wait();
    EXPECT_EQ(Shown(), UIMessageBoardType::ChestReward);
    EXPECT_EQ(Board().GetObject().GetBelow<VidezevudChestItem>()->Chest().Level, 2) << "the third kind";
    EXPECT_THAT(has(), ElementsAre(before[0] + 70, before[1] + 4, before[2] + 2, before[3] + 1));
    Hide();
    Wait();
}

}
