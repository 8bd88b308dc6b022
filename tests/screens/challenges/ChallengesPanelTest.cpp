/*
 * Tests the challenges panel against a scripted host. The fixture gives the player money, lets
 * HostChallenges set up a fixed set of challenges and answers each client message with all of its
 * answers. A test opens the panel, selects a challenge or tab, presses widgets by their path and
 * then checks the widgets, the resources and the messages that reached the host. Messages pile up
 * until PopMessages takes them, so tests empty the queue just before the step they want to
 * observe. Changes made through HostChallenges only count on screen after WaitForScreens.
 */
#include "screens/challenges/ChallengesPanel.h"

#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "protocol/metagame/CardCommands.h"
#include "screens/TestChallenges.h"
#include "screens/VillageScreensTest.h"
#include "screens/shared/rewards/UIRewardItem.h"
#include "ui/manager/UIManager.h"
#include "ui/navigation/GamepadPanelBehaviour.h"
#include "ui/navigation/SelectableItem.h"
#include "ui/screens/PanelType.h"
#include "village/buildings/Knorr.h"
#include "village/cards/CardsHelper.h"

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using enum TestChallenges::Id;

struct ChallengesPanelTest : VillageScreensTest {
    ChallengesPanelTest() {
        // Enough gold for the challenge that costs 20 to join.
        Village().ChangeResourceCount(ResourceType::Premium, 500, ResourceChangeReason::Tutorial);
        Village().AddBattlePoints(20'000);
        HostChallenges.Begin();
        // Tests that need a silent host or other answers replace this handler before they open the
        // panel.
        Host->OnMessage = [this] { HostChallenges.SendAllAnswers(); };
        Host->PopMessages();
    }
    // The screens close here, while HostChallenges still exists: members are destroyed only after
    // this body, and the message handler uses them.
    ~ChallengesPanelTest() override { HideAll(); }

    ChallengesPanel& Open() { return ShowSubpanel<ChallengesPanel>(PanelType::ChallengesPanel); }
    PersonalChallengesTab& GetTab() {
        return *Subpanels().CurrentPanel()->GetObject().GetInChildren<PersonalChallengesTab>();
    }
    // Paths start below "window/" of the current panel, so the same path can mean another widget
    // once a different panel is open. The widget has to exist, even if it is hidden.
    const engine::SceneObject& Find(std::string_view path) {
        return *Subpanels().CurrentPanel()->GetObject().Find("window/" + std::string(path));
    }
    // Checks the parents too, so a widget on a closed tab counts as hidden even when it is active
    // itself.
    bool IsShown(std::string_view path) { return Find(path).IsActiveInHierarchy(); }
    std::string TextOf(std::string_view path) { return Find(path).Get<ZRText>()->Text(); }
    void Press(std::string_view path) {
        const auto button = Find(path).Get<Control>();
        button->Down();
        button->ClickAndRelease();
        WaitForScreens();
    }
    void Select(int32_t challenge) {
        EXPECT_TRUE(GetTab().SelectChallengeItem(challenge));
        WaitForScreens();
    }
    bool IsTabOpen(const char* tab) {
        return Find(std::string("personal/info/tabs/") + tab).Get<UIToggleBehaviour>()->Toggled();
    }
    // Copies the handles into a vector, so rows can be counted and indexed. It is a snapshot: call
    // it again after the list has changed.
    template <class T> std::vector<engine::Handle<T>> Rows() {
        const auto rows = Subpanels().CurrentPanel()->GetObject().GetAllInChildren<T>();
        return {rows.begin(), rows.end()};
    }

    // The challenge times are based on the clock at this moment. Tests that advance the clock
    // later therefore move relative to them.
    TestChallenges HostChallenges{*Host, PlayerSession().AccountID, Environment->Clock.UtcNow()};
};

// The first row, Daily, is selected when the panel opens, so its join button is visible without a
// Select.
TEST_F(ChallengesPanelTest, ActiveChallengesComeFirst) {
    Open();
    std::vector<int32_t> ids;
    for (const auto& row : Rows<ChallengeScrollItem>()) ids.push_back(row->ChallengeID());
    EXPECT_THAT(ids, ElementsAre(Daily, Weekly, Feast, Ended, Upcoming));
    EXPECT_TRUE(IsTabOpen("rewards"));
    EXPECT_TRUE(IsShown("personal/info/join"));
    for (const int32_t id : {Weekly, Ended, Upcoming}) {
        Select(id);
        EXPECT_FALSE(IsShown("personal/info/join")) << id;
        // Only the ended challenge has a reward to take; the running and the upcoming one must not
        // offer it.
        EXPECT_EQ(IsShown("personal/info/take"), id == Ended) << id;
    }
}

TEST_F(ChallengesPanelTest, JoiningCostsGoldAndOpensTheRules) {
    Open();
    Select(Feast);
    // Opening and selecting may have sent requests. They are dropped, so that the command found
    // below comes from the confirmed join.
    Host->PopMessages();
    const int32_t gold = Village().Gold();
    Press("personal/info/join");
    WaitForBoard();
    // Answers the confirmation board with its first button. The command is sent only after that.
    Tap(0);
    EXPECT_THAT(Host->PopMessages(), Contains(HasSubstr("CmdJoinChallengeDesc")));
    // Plays the host's side of the join. The price, the tab change and the hidden button are
    // checked after it.
    HostChallenges.Join(Feast);
    WaitForScreens();
    EXPECT_EQ(Village().Gold(), gold - 20);
    EXPECT_TRUE(IsTabOpen("rules"));
    EXPECT_FALSE(IsShown("personal/info/join"));
    EXPECT_NE(TextOf("personal/info/state"), "");
}

// Daily is selected from the start and costs nothing. The command must be there right after the
// tap, with no board in between.
TEST_F(ChallengesPanelTest, FreeChallengesNeedNoConfirmation) {
    Tap(Open(), "window/personal/info/join");
    EXPECT_THAT(Host->PopMessages(), Contains(HasSubstr("CmdJoinChallengeDesc"))) << "joining is free";
    HostChallenges.Join(Daily);
    WaitForScreens();
    EXPECT_FALSE(IsShown("personal/info/join"));
}

TEST_F(ChallengesPanelTest, LatePlayersAreNotAskedForMoney) {
    // Takes away exactly what the player has, which leaves 0 gold. A join button that was still
    // offered would lead to a question about money.
    Village().ChangeResourceCount(ResourceType::Premium, -Village().Gold(), ResourceChangeReason::Tutorial);
    // The old Feast has to go first because the new one uses the same ID.
    HostChallenges.SetStatus(Feast, ZR_Core::ChallengeStatus::Removed);
    // It ends in 12 minutes. Players can only join until 30 minutes before the end.
    HostChallenges.Add(Feast, /*balanceId*/ 3, ZR_Core::ChallengeStatus::Active, /*startHours*/ -100, /*endHours*/ 0.2);
    Open();
    Select(Feast);
    EXPECT_FALSE(IsShown("personal/info/join"));
}

TEST_F(ChallengesPanelTest, NoQuestionIsAskedAfterTheEnd) {
    Open();
    Select(Feast);
    Press("personal/info/join");
    WaitForBoard();
    EXPECT_TRUE(Boards().CurrentMessage());
    Host->PopMessages();
    // The challenge closes while the question is still open. The board must disappear by itself,
    // since agreeing would now be pointless.
    HostChallenges.SetStatus(Feast, ZR_Core::ChallengeStatus::Closed);
    WaitForScreens();
    EXPECT_FALSE(Boards().CurrentMessage());
    EXPECT_FALSE(IsShown("personal/info/join"));
    HostChallenges.SetStatus(Feast, ZR_Core::ChallengeStatus::Removed);
    WaitForScreens();
    // The queue was emptied before the challenge closed, so this covers the closing and the
    // removal: neither may count as a yes.
    EXPECT_THAT(Host->PopMessages(), Not(Contains(HasSubstr("CmdJoinChallengeDesc"))));
    // Five challenges were listed at the start and Feast is gone.
    EXPECT_EQ(Rows<ChallengeScrollItem>().size(), 4u);
    EXPECT_TRUE(IsShown("personal/info")) << "the next challenge is selected";
}

TEST_F(ChallengesPanelTest, AClockChangeSendsAtMostOneRequest) {
    Open();
    Host->PopMessages();
    // The steps add up: the clock stands at -20 hours, back at 0, at +720 and at 0 again. The
    // button is expected after the first two steps only. After 720 hours the challenge is over,
    // and the last step alone doesn't bring the button back; reopening the panel does.
    for (const int32_t hours : {-20, 20, 30 * 24, -30 * 24}) {
        Environment->Clock.Advance(base::TimeSpan::FromHours(hours));
        // Sixty frames give a request that repeats each frame the chance to show up as more than
        // one message.
        RunFrames(60);
        EXPECT_LE(Host->PopMessages().size(), 1u) << hours;
        // Once the challenge has ended, the open screen doesn't show the button again.
        EXPECT_EQ(IsShown("personal/info/join"), std::abs(hours) == 20) << hours;
    }
    HideAll();
    Open();
    EXPECT_TRUE(IsShown("personal/info/join")) << "the clock was set back to the same day";
}

TEST_F(ChallengesPanelTest, ARewardIsTakenOnce) {
    Open().ShowRewardTab(Ended);
    WaitForScreens();
    Host->PopMessages();
    const int32_t silver = Village().Silver();
    Press("personal/info/take");
    EXPECT_GT(Village().Silver(), silver);
    EXPECT_THAT(Host->PopMessages(), Contains(HasSubstr("CmdTakeChallengeRewardDesc")));
    EXPECT_FALSE(IsShown("personal/info/take"));
    // The button is hidden by now, so the handler is called directly, like a second click that was
    // already on its way. It must not send the command again.
    GetTab().OnTakeRewardButtonClick();
    EXPECT_THAT(Host->PopMessages(), Not(Contains(HasSubstr("CmdTakeChallengeRewardDesc"))));
}

/// The host sends the cards before the board has loaded.
TEST_F(ChallengesPanelTest, ARewardOfCardsIsShown) {
    constexpr int32_t Id = 6, CardsReward = 15; // the reward's ID in the balance
    HostChallenges.Add(Id, /*balanceId*/ 5, ZR_Core::ChallengeStatus::Closed, /*startHours*/ -50, /*endHours*/ -2);
    HostChallenges.Join(
        Id, {.BestResults = {100}, .CurrentScore = 100, .TotalScore = 100, .GuaranteedReward = {CardsReward}});
    // Marks that the next message is the claim. The handler clears the flag as it reads it, so the
    // cards are sent once and later messages get the usual answers again.
    bool isClaimed = false;
    Host->OnMessage = [&] {
        if (std::exchange(isClaimed, false))
            return Host->SendToClient<ZR_MultiplayerCore::CmdAddCardToPlayerDesc>([](auto& message) {
                // Takes the first card of the balance with its first quality, so the test depends
                // on no particular card ID.
                const auto& card = *ZR_Core::Managers::BalanceManager::Instance().CardsSettings[0];
                message.Cards.Add(CardsHelper::CreateCard(12, card.ID, card.Qualities.begin()->Key));
            });
        Host->SendToClient<BX::Challenges::Core::CmdGetChallengeLeaderboardAnswerDesc>(
            [](auto& answer) { answer.ChallengeID = Id; });
        HostChallenges.SendAllAnswers();
    };
    Open().ShowRewardTab(Id);
    WaitForScreens();
    // Unloads the boards that are not in use, so that the reward board has to load again and the
    // cards arrive before it is ready.
    Boards().UnloadInactivePanels();
    // Set only now, because a message sent while the panel was opening would have used up the
    // flag.
    isClaimed = true;
    Press("personal/info/take");
    WaitForBoard();
    EXPECT_EQ(Board().GetObject().GetAllInChildren<UIRewardItem>().Count(), 1);
}

TEST_F(ChallengesPanelTest, MoneyReplacesARingThatThePlayerHas) {
    for (const bool hasRing : {false, true}) {
        if (hasRing) Village().Knorr().AddRing({.RingType = VIPRingType::Yule});
        Open();
        Select(Feast);
        std::vector<std::string> counts;
        for (const auto& reward : Rows<UIRewardItem>()) counts.push_back(reward->CountText);
        EXPECT_EQ(std::ranges::count(counts, "5\u00A0000"), hasRing);
        // The panel is closed so that the next pass builds the rewards anew, with the ring already
        // owned.
        HideAll();
    }
}

TEST_F(ChallengesPanelTest, AGamepadContinuesWhenTheSelectedRowDisappears) {
    const auto& gamepad = *UIManager::Instance().Processors()->Joystick;
    const auto openRules = [this] {
        // Pulls the trigger and lets it go again, which moves from the leaders to the rules.
        for (const float force : {1.f, 0.f}) MovePad(engine::PadPart::Triggers, force);
        EXPECT_TRUE(IsTabOpen("rules"));
    };
    const auto endChallenge = [this] { HostChallenges.SetStatus(Weekly, ZR_Core::ChallengeStatus::Closed); };
    UseGamepad(true);
    auto& screen = Open();
    // The rows vanish in two ways: the player changes the tab, or the challenge ends. The ending
    // comes last because it can't be undone for a further pass.
    for (const std::function<void()>& replaceRows : {std::function<void()>(openRules), {endChallenge}}) {
        screen.ShowLeadersTab(Weekly);
        WaitForScreens();
        screen.GetObject().Get<GamepadPanelBehaviour>()->SelectIn(Rows<ChallengeLeaderScrollItem>()[2]->GetObject());
        replaceRows();
        WaitForScreens();
        const Selectable selected = gamepad.CurrentItem();
        // Stops here if nothing is selected, as the comparison below would then prove nothing.
        ASSERT_TRUE(selected);
        for (const float force : {-1.f, 0.f}) MovePad(engine::PadPart::LeftStickX, force);
        EXPECT_NE(gamepad.CurrentItem(), selected) << "the stick still works";
    }
}

TEST_F(ChallengesPanelTest, PlayersWithoutPointsSeeNoRank) {
    Host->OnMessage = [this] {
        Host->SendToClient<BX::Challenges::Core::CmdGetChallengeLeaderboardAnswerDesc>([](auto& answer) {
            answer.ChallengeID = Ended;
            // The entry carries only the account ID. Points and rank keep their defaults, which
            // stands for a player who hasn't scored.
            answer.ChallengeResults.Add({}).AccountID = PlayerSession().AccountID;
        });
        HostChallenges.SendAllAnswers();
    };
    Open().ShowRewardTab(Ended);
    WaitForScreens();
    const auto& text = *Rows<ChallengeRewardDescriptionScrollItem>().front();
    EXPECT_EQ(text.GetObject().GetInChildren<ZRText>()->Text(), "This is what the best received.");
}

TEST_F(ChallengesPanelTest, AGoldenLineFollowsTheLastPlaceWithAReward) {
    // Set before the panel opens, because the answers with the leaders go out while it is opening.
    HostChallenges.LeaderCount = 5;
    Open().ShowLeadersTab(Weekly);
    WaitForScreens();
    std::string lines;
    for (const auto& row : Rows<ChallengeLeaderScrollItem>())
        lines += row->GetObject().Find("gold_line")->IsActive() ? "="
                 : row->GetObject().Find("line")->IsActive()    ? "-"
                                                                : ".";
    // One character per row: the golden line is under the third of five places, plain lines are
    // under the others, and the last row has none. Gold is tested first, so a row with both lines
    // would count as golden.
    EXPECT_EQ(lines, "--=-.");
    const auto& second = Rows<ChallengeLeaderScrollItem>()[1]->GetObject();
    std::vector<std::string> points;
    for (const char* path : {"points", "figures/battles/first", "figures/battles/third"})
        points.push_back(second.Find(path)->Get<ZRText>()->Text());
    EXPECT_THAT(points, ElementsAre("234", "88", "68")); // as in TestChallenges::SendAllAnswers
    EXPECT_TRUE(IsShown("personal/info/find_me"));
}

TEST_F(ChallengesPanelTest, TheHallOfFameShowsSeasonsAndChampions) {
    Open().ShowLastChampions();
    WaitForScreens();
    std::vector<std::string> wonChallenges;
    for (const auto& row : Rows<ChallengeLeaderScrollItem>())
        wonChallenges.push_back(row->GetObject().Find("figures/won/name")->Get<ZRText>()->Text());
    EXPECT_THAT(wonChallenges, ElementsAre("Valour of the day", "Raid of the day", "Valour of the day",
                                           "Masters of the week", "Valour of the month", "Rurik's Yule"));
    engine::ScrollView& list = *Find("fame/last").GetInChildren<engine::ScrollView>();
    // 0 is the bottom of the list and 1 the top, so the button has to scroll all the way.
    list.SetVerticalPosition(0);
    Press("fame/to_top");
    EXPECT_EQ(list.VerticalPosition(), 1);
    Press("fame/kinds/season");
    const std::string currentSeason = TextOf("fame/head/name");
    // The current season is the newest, so there is no way forward until the player has gone back
    // one.
    EXPECT_FALSE(IsShown("fame/head/after"));
    Press("fame/head/before");
    EXPECT_NE(TextOf("fame/head/name"), currentSeason);
    Press("fame/head/after");
    EXPECT_EQ(TextOf("fame/head/name"), currentSeason);

    Press("fame/kinds/last");
    // 100 days lead into another season while the list of last champions is open. That list must
    // keep its rows; the new season's name appears on the other tab.
    Environment->Clock.Advance(base::TimeSpan::FromDays(100));
    WaitForBoard();
    WaitForScreens();
    EXPECT_EQ(Rows<ChallengeLeaderScrollItem>().size(), wonChallenges.size())
        << "the end of the season only changes the other tab";
    Press("fame/kinds/season");
    EXPECT_NE(TextOf("fame/head/name"), currentSeason);
}

TEST_F(ChallengesPanelTest, TheTingHasABadgeUntilThePlayerHasLooked) {
    auto& ting = EnterBuilding<TingPanel>(PanelType::TingPanel, VillageBuildingType::Ting);
    // Looks in the Ting panel itself, because Find would search whichever panel is current. That
    // way it can be asked again after the challenges have been opened and closed.
    const auto hasBadge = [&] { return ting.GetObject().Find("ways/challenges/badge")->IsActive(); };
    EXPECT_TRUE(hasBadge());
    ting.ShowChallengeLeaders(Weekly);
    WaitForScreens();
    EXPECT_TRUE(IsTabOpen("leaders"));
    EXPECT_EQ(TextOf("personal/info/name"), "Masters of the week");
    HideAll();
    EXPECT_FALSE(hasBadge());
}

TEST_F(ChallengesPanelTest, InputIsUnblockedWhenTheHostDisconnects) {
    // This host never answers, so the panel is still waiting for its data when the connection
    // closes.
    Host->OnMessage = [] {};
    Subpanels().ShowPanel(PanelType::ChallengesPanel);
    // The connection may close only after the request has gone out; otherwise the test wouldn't
    // cover a lost answer.
    StepUntil([&] { return !Host->PopMessages().empty(); });
    Host->CloseConnection();
    StepUntil([] { return IsInputFree(); });
    EXPECT_TRUE(IsInputFree());
}

TEST_F(ChallengesPanelTest, RulesStartWithHowToWin) {
    // The expected texts go through the same translation, so the test checks the choice and order
    // of the rules and not their wording.
    const auto rules = GetChallengeRules(*ZR_Core::Managers::BalanceManager::Instance().Challenges[1]);
    const auto text = [](const char* key) { return StringExt::Translate(key); };
    // The order is exact and mixes the groups: the challenge's own rule 0 and the valor rule 0
    // come first, the general rules follow further down, and the daily and personal ones close the
    // list of nine.
    EXPECT_THAT(rules,
                ElementsAre(text("challenge_personal_regular_valor_daily_rule_0"), text("challenge_valor_rule_0"),
                            text("challenge_personal_regular_valor_daily_rule_1"), text("challenge_regular_rule_0"),
                            text("challenge_valor_rule_1"), text("challenge_regular_rule_1"),
                            text("challenge_daily_rule_0"), text("challenge_daily_rule_1"),
                            text("challenge_personal_rule_0")));
}

}
