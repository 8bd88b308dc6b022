/*
 * Drives the header of the village screens the way a player would: it taps widgets, presses
 * Escape, opens buildings and subpanels, and then checks which parts are visible, what the
 * counters say and where the navigation leads. The fixture builds a new header for a test, and its
 * helpers find widgets by their path below the canvas. Changes on screen take several frames, so a
 * test waits or runs frames before it looks at a result, or deliberately looks earlier to catch a
 * state in between. Animations that depend on the device's clock need frames and clock to advance
 * together.
 */
#include "screens/village/VillageHeader.h"

#include "app/effects/EffectBehaviours.h"
#include "app/profile/Profile.h"
#include "base/RecordJson.h"
#include "client/village/LeagueControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "engine/ui/Rectangle.h"
#include "screens/VillageScreensTest.h"
#include "screens/shared/DisableBehaviours.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "screens/village/MovableSack.h"
#include "screens/village/SwitchBuildingBehaviour.h"
#include "screens/village/VillageHeaderPanel.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/screens/PanelType.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/VillageBuildingsController.h"
#include "village/heroes/Arsenal.h"

namespace {

using engine::SceneObject;
using testing::IsEmpty;
using enum VillageBuildingType;

// Owns the global header for the length of one test. It is freed before the base class is torn
// down, and the list of errors is checked after that, so errors raised while freeing it also fail
// the test.
struct VillageHeaderTest : VillageScreensTest {
    VillageHeaderTest() { UIManager::VillageHeader.Create(UIManager::Instance().HeaderCamera()); }
    ~VillageHeaderTest() override {
        UIManager::VillageHeader.Free();
        EXPECT_THAT(Errors, IsEmpty());
    }
    // The cast to a reference throws std::bad_cast if the current header is of another class, so a
    // wrong setup ends the test here.
    static VillageHeaderPanel& Header() { return dynamic_cast<VillageHeaderPanel&>(*HeaderPanel::Current()); }
    // The result of Find is dereferenced without a check, so the path must exist. The widget
    // itself may be inactive: several tests look up hidden widgets to prove that they are hidden.
    static SceneObject& FindWidget(const std::string& path) { return *Header().GetObject().Find("canvas/" + path); }
    static std::string TextAt(const std::string& path) { return FindWidget(path).Get<ZRText>()->Text(); }
    // Waits for the screens after the tap, so that the next line of a test sees the settled state.
    void Tap(const std::string& path) {
        VillageScreensTest::Tap(Header(), "canvas/" + path);
        WaitForScreens();
    }
    void PressEscape() {
        Press(engine::Key::Escape);
        WaitForScreens();
    }
    /// Runs frames, and advances the device's clock by the same time.
    void RunFramesWithClock(int frames) {
        // One frame stands for 20 ms: 30 frames are 0.6 seconds, and 80 frames are 1.6 seconds.
        while (frames-- > 0) {
            Environment->Clock.Advance(std::chrono::milliseconds(20));
            RunFrames(1);
        }
    }
    /// Returns the names of the visible parts of the header, such as "back place".
    static std::string DescribeShown() {
        std::string parts;
        // The order of this list fixes the order of the words in the result, so tests can compare
        // whole strings. If the place and the close button are shown, the result is "place close",
        // without a space at either end.
        for (const auto& [name, path] : {std::pair{"back", "header/back"},
                                         {"place", "header/place"},
                                         {"close", "header/close"},
                                         {"avatar", "player/avatar"},
                                         {"player", "player/info"},
                                         {"league", "league"},
                                         {"menu", "menu_button"}})
            if (FindWidget(path).IsActiveInHierarchy()) parts += std::string(parts.empty() ? "" : " ") + name;
        return parts;
    }
};

TEST_F(VillageHeaderTest, TheHeaderShowsTheCurrentScreenAndLeadsBack) {
    EXPECT_EQ(DescribeShown(), "avatar player league menu");
    // Both values are tried, because a single one could match the initial state by chance.
    for (const bool isTitleShown : {false, true}) {
        Profile::Instance().MiscSettings.SetVillageTitleDisplayEnabled(isTitleShown);
        EXPECT_EQ(FindWidget("player/info/touch").IsActive(), isTitleShown);
    }
    // In a building the header swaps the league and the menu for the name of the place and a close
    // button. A subpanel in front then replaces the close button with the back button.
    EnterBuilding(PanelType::SmithPanel, Smithy);
    EXPECT_EQ(DescribeShown(), "place close avatar");
    ShowSubpanel(PanelType::VillageSubpanels);
    EXPECT_EQ(DescribeShown(), "back place");
    Tap("header/back");
    EXPECT_EQ(DescribeShown(), "place close avatar");
    // The flag must be cleared together with the button.
    EXPECT_FALSE(Header().IsBack);
    Tap("header/close");
    EXPECT_EQ(DescribeShown(), "avatar player league menu");
    Tap("menu_button");
    EXPECT_TRUE(FindWidget("menu/fold/ways").IsActive());
    SavePicture("Header");
    Tap("league/touch"); // a tap next to the menu only closes it
    EXPECT_FALSE(FindWidget("menu/fold/ways").IsActive());
    // The tap hit the league while the menu was open, so it must not have opened a screen as well.
    EXPECT_FALSE(Subpanels().CurrentPanel());
}

TEST_F(VillageHeaderTest, ChoosingALockedBuildingClosesTheList) {
    WaitForScreens();
    // Disabling this behaviour is what makes the shrine count as locked when its entry is tapped.
    FindWidget("menu/fold/ways/Shrine/way").Get<TutorialDisableBuildingBehaviour>()->SetEnabled(false);
    Tap("menu_button");
    ASSERT_TRUE(FindWidget("menu/fold/ways").IsActive());
    Tap("menu/fold/ways/Shrine");
    EXPECT_EQ(GetShownType(), UIMessageBoardType::BuildingUnavailable);
    EXPECT_FALSE(FindWidget("menu/fold/ways").IsActive());
    HideAll();
}

TEST_F(VillageHeaderTest, ThePlayerReturnsFromTheSacksToThePreviousScreenOrTheBuilding) {
    Village().Knorr().SetMaterialsSackCount(1);
    EnterBuilding(PanelType::GreatHallPanel, GreatHall);
    ShowSubpanel(PanelType::CharactersPanel);
    Tap("header/money/materials/touch");
    Tap("header/back");
    // "CharactersPanel" has 15 characters, so whatever follows it in the object's name is ignored.
    EXPECT_EQ(Subpanels().CurrentPanel()->Name().substr(0, 15), "CharactersPanel");
    ShowSubpanel(PanelType::VillageSubpanels);
    Tap("header/money/materials/touch");
    // Proves that a screen is open before the last tap. Otherwise the final check could pass
    // without the back button doing its work.
    ASSERT_TRUE(Subpanels().CurrentPanel());
    Tap("header/back");
    EXPECT_FALSE(Subpanels().CurrentPanel())
        << "Back can't return to a split screen, so it must lead to the great hall";
}

TEST_F(VillageHeaderTest, ThePlayersMoneyAndSacksAreShown) {
    // The method takes a difference, so the current amount is subtracted to arrive at exactly
    // 20,000,001. With 500 silver at the start, the change would be 19,999,501.
    Village().ChangeResourceCount(ResourceType::Silver, 20'000'001 - Village().Silver(), ResourceChangeReason{});
    RunFramesWithClock(80);
    EXPECT_EQ(TextAt("header/money/silver/amount"), "20 000 001");
    EXPECT_EQ(TextAt("header/money/gold/amount"), std::to_string(Village().Gold()));

    auto& knorr = Village().VillageBuildingsController->Knorr();
    const auto& jump = *FindWidget("header/money/runes/icon").Get<engine::Animation>();
    EXPECT_FALSE(jump.IsPlaying());
    // Adds to the present count instead of setting a fixed one, so it is an increase whatever the
    // fixture starts with. No frame runs before the checks: the text and the animation must react
    // at once.
    knorr.SetRunesSackCount(knorr.RunesSackCount() + 2);
    EXPECT_EQ(TextAt("header/money/runes/amount"), std::to_string(knorr.RunesSackCount()));
    EXPECT_TRUE(jump.IsPlaying());
    RunFramesWithClock(20);
    knorr.SetRunesSackCount(0);
    EXPECT_FALSE(jump.IsPlaying()) << "the sacks have been opened";
}

TEST_F(VillageHeaderTest, TheBarOfTheLeaguePointsAtTheReward) {
    auto& league = PlayerLeague();
    // The bar covers this range of trophies: MinCount lies at its left end, and MaxCount at its
    // right end.
    const MinMaxCount range = league.League()->Value;
    const int32_t value = league.GetValue(*league.League());
    const auto reward = [](int32_t at) {
        return ZR_Core::LeagueRewardCommandDesc{.Value = at, .Reward = ZR_Core::RewardDesc()};
    };
    const auto getPosition = [](const char* mark) {
        // Gives the position of a mark as a fraction of the bar's width, which makes the check
        // independent of the screen's size.
        const auto& bar = *FindWidget("league/bar").Get<engine::Rectangle>();
        return FindWidget("league/bar/" + std::string(mark)).Get<engine::Rectangle>()->AnchoredPosition().X /
               bar.Size().X;
    };
    // Changing the rewards doesn't notify the header, so the event is raised by hand after each
    // change in this test.
    league.LeagueRewards = {};
    league.EventTrophiesChanged.SafeInvoke();
    EXPECT_EQ(TextAt("league/trophies"),
              base::Format("{0} / {1}", base::ToText(value, "N0"), base::ToText(range.MaxCount, "N0")));
    EXPECT_FALSE(FindWidget("league/bar/reward").IsActive());
    const int32_t middle = (range.MinCount + range.MaxCount) / 2;
    // The first reward is shown by "reward" and the second by "mark_1". There is no third one, so
    // "mark_2" must stay hidden.
    league.LeagueRewards.Add(league.LeagueNumber(), {reward(middle), reward(range.MaxCount)});
    league.EventTrophiesChanged.SafeInvoke();
    // In a range from 100 to 200, the middle is 150, and the mark belongs at (150 - 100) / (200 -
    // 100) = 0.5.
    EXPECT_FLOAT_EQ(getPosition("reward"), float(middle - range.MinCount) / float(range.MaxCount - range.MinCount));
    EXPECT_FLOAT_EQ(getPosition("mark_1"), 1);
    EXPECT_FALSE(FindWidget("league/bar/mark_2").IsActive());
    auto& settings = Profile::Instance().MiscSettings;
    // Redrawing the bar also stores the value of the next reward in the profile.
    EXPECT_EQ(settings.NextLeagueUntakenRewardValueNotified, middle);

    // Makes the reward below count as not yet announced, since -1 differs from its value.
    settings.CurrentLeagueUntakenRewardValueNotified = -1;
    // Moves the first reward to the player's own number of trophies, so that it is just reached.
    league.LeagueRewards[league.LeagueNumber()][0].Value = value;
    league.EventTrophiesChanged.SafeInvoke();
    EXPECT_EQ(settings.CurrentLeagueUntakenRewardValueNotified, value);
    const auto& marker = *FindWidget("league/bar/reward/picture").Get<engine::Animation>();
    EXPECT_TRUE(marker.IsPlaying("league_reward_reached"));
    // Nothing has changed except the stored value, which now equals the reward's. That alone
    // selects the waiting animation.
    league.EventTrophiesChanged.SafeInvoke();
    EXPECT_TRUE(marker.IsPlaying("league_reward_waits")) << "league_reward_reached is only played once";
    // Puts the reward out of reach again. This relies on the player having fewer trophies than the
    // middle of the range.
    league.LeagueRewards[league.LeagueNumber()][0].Value = middle;
    league.EventTrophiesChanged.SafeInvoke();
    RunFrames(30);
    EXPECT_FALSE(marker.IsPlaying("league_reward_waits")) << "there is no reward to claim";
    SavePicture("League");
}

TEST_F(VillageHeaderTest, AFailedNavigationRunsNoCallback) {
    int calls = 0;
    const PanelContainer::OnShown onShown = [&](const engine::Handle<::Panel>&) { ++calls; };
    const auto showSmithy = [&] { BX::Core::CallIfRegistered(&IVillageHeader::ShowBuilding, Smithy, onShown); };
    ShowSubpanel(PanelType::VillageSubpanels);
    showSmithy();
    // Checked before a frame runs: the request must raise both flags and block the input
    // immediately.
    EXPECT_TRUE(Header().IsShortcutNow() && Header().IsChangingInProgress() && !IsInputFree());
    // A second request while the first is in progress must not lead to a call of the callback
    // either.
    showSmithy();
    WaitForScreens();
    EXPECT_FALSE(Subpanels().CurrentPanel()) << "the open screen must close before the building opens";
    EXPECT_FALSE(Header().IsShortcutNow() || Header().IsChangingInProgress())
        << "there is no village scene, so the building isn't shown";
    Header().HideCurrentMenu(/*callback*/ nullptr); // does nothing: no menu is open
    Tap("menu_button");
    // Sets the menu in motion again. No frame runs before the next request, so that request
    // arrives during the movement and must be dropped.
    FindWidget("menu").Get<SwitchBuildingBehaviour>()->OnChangeMenuState();
    showSmithy();
    EXPECT_FALSE(Header().IsShortcutNow()) << "the menu is still moving";
    WaitForScreens();
    // Opens the smithy by another way. A callback left over from the failed requests would be
    // called now and raise the count.
    EnterBuilding(PanelType::SmithPanel, Smithy);
    EXPECT_EQ(calls, 0) << "the smithy has opened now, but not through ShowBuilding";
}

TEST_F(VillageHeaderTest, ThingsFlyToTheirCounters) {
    auto& panel = ShowSubpanel(PanelType::VillageSubpanels);
    const auto start = panel.GetObject().Find("left");
    const auto source = engine::Resources::Load<SceneObject>("templates/ui/village/flying_sack");
    const auto target = Header().GetRunePackagesPosition();
    Header().CreateMovingSack(*source, *start, ZR_Core::CraftingResourceType::Rune, 3);
    const auto sack = Header().GetObject().GetInChildren<MovableSack>();
    EXPECT_EQ(sack->GetObject().Find("count")->Get<ZRText>()->Text(), "×3");
    // The two screens have their own cameras, so world positions can't be compared directly.
    // Viewport coordinates tell where the player sees an object.
    const auto getViewportPosition = [](const ::Panel& screen, const SceneObject& object) {
        return screen.Camera()->WorldToViewport(object.Position());
    };
    EXPECT_NEAR(getViewportPosition(Header(), sack->GetObject()).X, getViewportPosition(panel, *start).X, 0.01f)
        << "the sack starts where the player sees it on the other screen";
    EXPECT_NEAR(getViewportPosition(Header(), sack->GetObject()).Y, getViewportPosition(panel, *start).Y, 0.01f);
    // After 0.6 seconds the sack must be within 3 units of its counter. After another 0.8 seconds
    // it must be gone, which the empty handle shows.
    RunFramesWithClock(30);
    EXPECT_LT(Vector3f::Distance(sack->GetObject().Position(), target->Position()), 3);
    SavePicture("Sack");
    RunFramesWithClock(40);
    EXPECT_FALSE(sack);

    Header().PlayRewardAnimations({{ResourceAnimationType::Gold, start}, {ResourceAnimationType::Cards, start}});
    RunFramesWithClock(30);
    SavePicture("Rewards");
    // Includes inactive objects, so a flight that is merely hidden doesn't count as finished.
    const auto flights = [] { return engine::Scene::FindFirst<ParticleLinearController>(engine::Inactive::Included); };
    EXPECT_TRUE(flights());
    // The comma runs one frame first, and then returns whether the flights have ended.
    StepUntil([&] { return RunFramesWithClock(1), !flights(); });
}

TEST_F(VillageHeaderTest, EachCounterOfSacksOpensItsOwnTab) {
    Village().Knorr().SetMaterialsSackCount(2);
    Village().Knorr().SetRunesSackCount(1);
    EnterBuilding(PanelType::SmithPanel, Smithy);
    // Starts with the runes, whose tab has index 1. A screen that always opened its first tab
    // would fail here.
    for (const auto& [counter, tab] : {std::pair("runes", 1), {"materials", 0}}) {
        Tap(base::Format("header/money/{0}/touch", counter));
        WaitForScreens();
        EXPECT_EQ(
            Subpanels().CurrentPanel()->GetObject().Find("window/tabs")->Get<UITabGroupBehaviour>()->SelectedIndex(),
            tab);
        // Closes the sacks, so that the second counter is tapped from the building as well, and
        // not from a screen with a tab already selected.
        Subpanels().HideAllPanels();
        WaitForScreens();
    }
}

TEST_F(VillageHeaderTest, ClicksAreIgnoredWhileARequestIsPending) {
    auto& smithy = EnterBuilding(PanelType::SmithPanel, Smithy);
    // The block must cover the building's own panel as well as the header, so both are tapped.
    Header().SetBlockForClicksAllScreen(true);
    Tap("header/close");
    VillageScreensTest::Tap(smithy, "ways/forge");
    WaitForScreens();
    EXPECT_EQ(DescribeShown(), "place close avatar");
    Header().SetBlockForClicksAllScreen(false);
    // The same tap now works, which proves that it was the block that stopped it before, and not a
    // wrong path.
    VillageScreensTest::Tap(smithy, "ways/forge");
    WaitForScreens();
    EXPECT_EQ(DescribeShown(), "back place");
}

TEST_F(VillageHeaderTest, EscapeGoesBackStepByStep) {
    EnterBuilding(PanelType::SmithPanel, Smithy);
    ShowSubpanel(PanelType::VillageSubpanels);
    PressEscape();
    EXPECT_EQ(DescribeShown(), "place close avatar");
    PressEscape();
    EXPECT_EQ(DescribeShown(), "avatar player league menu");
    Tap("menu_button");
    PressEscape();
    EXPECT_FALSE(FindWidget("menu/fold/ways").IsActive());
    // One press must take one step: the press that closes the menu must not also ask whether to
    // quit.
    EXPECT_FALSE(UIMessageBoard::Instance().CurrentMessage());
    PressEscape();
    EXPECT_EQ(GetShownType(), UIMessageBoardType::QuitGame);
    SavePicture("Quit");
    Hide();
}

TEST_F(VillageHeaderTest, EscapeReturnsFromAHeroToTheListIfTheListWasOpen) {
    EnterBuilding(PanelType::GreatHallPanel, GreatHall);
    const auto showHero = [this](VillageSubpanels& subpanels) {
        // Shows the first character in the arsenal, so the fixture's village needs at least one.
        subpanels.ShowCharacter(*Village().Arsenal().Characters().begin()->Value, PanelSide::Right);
    };
    // The hero is opened directly here, so there is no list to return to, and Escape closes the
    // whole screen.
    VillageSubpanels::Open(showHero);
    WaitForScreens();
    PressEscape();
    EXPECT_FALSE(VillageSubpanels::Current());

    // This time the list is opened first and the hero on top of it, so it takes two presses to
    // leave.
    VillageSubpanels::Open([](VillageSubpanels& subpanels) { subpanels.ShowStartArsenal(); });
    WaitForScreens();
    showHero(*VillageSubpanels::Current());
    WaitForScreens();
    PressEscape();
    ASSERT_TRUE(VillageSubpanels::Current());
    const auto half = VillageSubpanels::Current()->GetCurrentSubpanel(PanelSide::Right);
    // The cast gives null if the right half still shows the hero.
    EXPECT_TRUE(dynamic_cast<IArsenalCharactersSubpanel*>(half.Get()));
    PressEscape();
    EXPECT_FALSE(VillageSubpanels::Current());
}

TEST_F(VillageHeaderTest, TheBackButtonStaysIfABuildingOpensBehindTheScreen) {
    EnterBuilding(PanelType::SmithPanel, Smithy);
    ShowSubpanel(PanelType::VillageSubpanels);
    // The second building opens while a subpanel covers it. The header must keep following the
    // screen in front, and turn to the building when that is closed.
    EnterBuilding(PanelType::KnorrPanel, Knorr);
    EXPECT_EQ(DescribeShown(), "back place");
    PressEscape();
    EXPECT_EQ(DescribeShown(), "place close avatar");
}

}
