/*
 * Checks the rankings panel against answers that the tests send in the host's place. Open shows
 * one tab and leaves just that tab's requests to be read. A test then sends players and, for
 * trophies, the leaders of the previous season, which the panel requests after the players have
 * arrived. The rows are compared as short text, and other tests cover switching tabs during
 * loading and the menu of a player.
 */
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "protocol/metagame/FriendCommands.h"
#include "protocol/metagame/LeaderboardCommands.h"
#include "screens/VillageScreensTest.h"
#include "screens/rankings/LeaderboardsPanel.h"
#include "ui/screens/PanelType.h"

namespace {

using namespace ZR_MultiplayerCore;
using testing::ElementsAre;
using testing::HasSubstr;

struct LeaderboardsTest : VillageScreensTest {
    ~LeaderboardsTest() override {
        Subpanels().HideAllPanels();
        WaitForScreens();
    }
    /// Sends the players in order, without the ranks 51 to 57. The last one is the local player, if included.
    void SendPlayers(int32_t count, bool includesPlayer = true) {
        // Positions follow from i. From 51 on, 7 is added, so 52 players end with the ranks 58 and
        // 59. The last position is i + i % 3 - 1: players 1 to 5 get 1, 3, 2, 4 and 6, which means
        // unchanged, up, down, unchanged and up.
        Host->SendToClient<CmdGetLeaderboardAnswerDesc>([&](auto& answer) {
            for (int32_t i = 1; i <= count; ++i)
                answer.Leaderboard.Add(
                    {.BaseInfo = {.AccountId = includesPlayer && i == count ? PlayerSession().AccountID : i,
                                  .Name = "Player " + std::to_string(i),
                                  .CanBeInvited = !includesPlayer || i != count,
                                  .Trophies = 9000 - i,
                                  .Metascore = 900,
                                  .CharactersCount = 7,
                                  .ClanName = i % 3 ? "Ravens of the north" : ""},
                     .LastPosition = i + i % 3 - 1,
                     .CurrentPosition = i > 50 ? i + 7 : i});
        });
    }
    // Waits for the screens itself, while after SendPlayers the caller waits, either for the next
    // request or for the screens.
    void SendSeasonLeaders(int32_t count) {
        Host->SendToClient<CmdGetPreviousSeasonLeadersAnswerDesc>([&](auto& answer) {
            for (int32_t i = 1; i <= count; ++i)
                answer.PreviousSeasonLeaders.Add({.Place = i, .Name = "Winner", .Trophies = 10000 - i});
        });
        WaitForScreens();
    }
    LeaderboardsPanel& Open(LeaderboardType type) {
        auto& screen = ShowSubpanel<LeaderboardsPanel>(PanelType::LeaderboardsPanel);
        // Drops what the panel sent while it opened, so the next messages come from the tab that
        // is forced below.
        Host->PopMessages();
        screen.ForceShow(type);
        RunFrames(2);
        return screen;
    }
    /// Waits for a request to the host, and returns it.
    std::string WaitForRequest() {
        std::vector<std::string> messages;
        // Reading the messages removes them from the host, so they are kept here. Only the first
        // one is returned. If none arrives, the result is empty and the check for a command's name
        // fails.
        StepUntil([&] { return !(messages = Host->PopMessages()).empty(); });
        return messages.empty() ? "" : messages[0];
    }

    /// Describes the list's content: ranks ("_": with a line below), separators ("-") and gaps ("...").
    static std::string DescribeRows(const engine::SceneObject& list) {
        std::string rows;
        for (int32_t i = 0; i < list.ChildCount(); ++i) {
            const engine::SceneObject& row = list.Child(i);
            // Inactive rows are skipped, so they don't show up as ranks that the player can't see.
            if (!row.IsActive()) continue;
            if (row.Name().starts_with("separator")) rows += " -";
            if (row.Name().starts_with("gap")) rows += " ...";
            if (const auto place = row.Find("place/number"))
                rows += " " + place->Get<ZRText>()->Text() + (row.Find("line")->IsActive() ? "_" : "");
        }
        return rows;
    }
};

// Invokes the click event directly, so this covers the reaction of the tabs and not whether a
// finger reaches them.
TEST_F(LeaderboardsTest, EachTabCanBePressed) {
    const auto& screen = ShowSubpanel<LeaderboardsPanel>(PanelType::LeaderboardsPanel).GetObject();
    for (const char* tab : {"trophies", "might", "leagues"}) {
        const engine::SceneObject& button = *screen.Find(std::string("window/tabs/") + tab);
        button.Get<Control>()->EventClick.SafeInvoke();
        EXPECT_TRUE(button.Get<engine::Toggle>()->IsChecked()) << tab;
    }
}

TEST_F(LeaderboardsTest, TheBestComeFirstAndThenThePlayer) {
    auto& screen = Open(LeaderboardType::PlayerByTrophies);
    EXPECT_THAT(Host->PopMessages(), ElementsAre(HasSubstr("CmdGetLeaderboardDesc")));
    // The local player is number 52 and therefore has rank 59, far below the first 50.
    SendPlayers(52);
    EXPECT_THAT(WaitForRequest(), HasSubstr("CmdGetPreviousSeasonLeadersDesc"));
    SendSeasonLeaders(2);
    SavePicture("Rankings");
    const engine::SceneObject& list = *screen.GetObject().Find("window/trophies/ranking/list/rows");
    // Rank 10 has no line of its own because the separator follows it.
    EXPECT_THAT(DescribeRows(list), testing::StartsWith(" 1_ 2_ 3_ 4_ 5_ 6_ 7_ 8_ 9_ 10 - 11_"));
    // Ranks 51 to 57 weren't sent, so a gap stands between 50 and 58. Neither the row before the
    // gap nor the last row has a line.
    EXPECT_THAT(DescribeRows(list), testing::EndsWith(" 49_ 50 ... 58_ 59"));
    std::string changes; // of the first five ranks
    for (int32_t i = 0; i < 5; ++i) {
        const auto change =
            screen.GetObject().GetAllInChildren<LeaderboardPlayerScrollItem>()[i]->GetObject().Find("place/change");
        changes += change->IsActive() ? " " + change->Get<engine::Image>()->Sprite->Name() : " -";
    }
    // Compares rank now with rank before: player 2 was third and gets an arrow up, player 3 was
    // second and gets an arrow down.
    EXPECT_EQ(changes, " - arrow_up arrow_down - arrow_up");
    const auto third = screen.GetObject().Find("window/trophies/season/best/third");
    EXPECT_EQ(third->Find("place")->Get<ZRText>()->Text(), "-.") << "the last season had only two leaders";

    Tap(screen, "window/trophies/ranking/find_me");
    RunFrames(3);
    SavePicture("RankingsMe");
    const auto view = list.Parent()->Get<engine::ScrollView>();
    // The position is 1 at the top and 0 at the bottom. The player is in the last row, so finding
    // them scrolls almost to the end.
    EXPECT_LT(view->VerticalPosition(), 0.1f);
    Tap(screen, "window/trophies/ranking/to_top");
    EXPECT_NEAR(view->VerticalPosition(), 1, 0.001f);

    // The player's country has fewer players.
    Tap(screen, "window/trophies/ranking/filters/country");
    EXPECT_THAT(WaitForRequest(), HasSubstr("CmdGetLeaderboardDesc"));
    SendPlayers(11, /*includesPlayer*/ false);
    EXPECT_THAT(WaitForRequest(), HasSubstr("CmdGetLocalPreviousSeasonLeadersDesc"));
    // A country without leaders in the last season is a valid answer too.
    SendSeasonLeaders(0);
    EXPECT_EQ(DescribeRows(list), " 1_ 2_ 3_ 4_ 5_ 6_ 7_ 8_ 9_ 10 - 11");
    // The local player isn't in this list, so there is no row to jump to.
    EXPECT_FALSE(screen.GetObject().Find("window/trophies/ranking/find_me")->IsActive());
}

TEST_F(LeaderboardsTest, ATabCanBeLeftAndOpenedAgainWhileItLoads) {
    auto& screen = Open(LeaderboardType::PlayerByMetascore);
    screen.ForceShow(LeaderboardType::Leagues); // without waiting for the answer
    WaitForScreens();
    screen.ForceShow(LeaderboardType::PlayerByMetascore);
    RunFrames(2);
    // The first request is still unanswered when the tab is opened again. One answer has to be
    // enough to fill the list, and its rows must appear just once.
    Host->PopMessages();
    SendPlayers(3);
    WaitForScreens();
    EXPECT_EQ(DescribeRows(*screen.GetObject().Find("window/might/ranking/list/rows")), " 1_ 2_ 3");
}

TEST_F(LeaderboardsTest, APlayerHasAMenu) {
    auto& screen = Open(LeaderboardType::PlayerByMetascore);
    SendPlayers(3);
    WaitForScreens();
    const auto rows = screen.GetObject().GetAllInChildren<LeaderboardPlayerScrollItem>();
    // Taps the row first and then its "more" button. Without a menu the result is an empty list,
    // so a failure shows up in the caller's check.
    const auto open = [&](int32_t row) {
        TapOn(screen, rows[row]->GetObject());
        TapOn(screen, *rows[row]->GetObject().Find("more"));
        WaitForScreens();
        const auto menu = rows[row]->GetObject().Get<ContextMenuOpener>()->CurrentContextMenu();
        return menu ? menu->GetObject().GetAllInChildren<ZRText>() : BXList<engine::Handle<ZRText>>();
    };
    const auto options = [&](int32_t row) {
        std::vector<std::string> names;
        for (const auto& text : open(row)) names.push_back(text->Text());
        SavePicture("PlayerMenu" + std::to_string(row));
        // Hides the menu again, so that it doesn't cover the row that is tapped next.
        rows[row]->GetObject().Get<ContextMenuOpener>()->Hide();
        WaitForScreens();
        return names;
    };
    EXPECT_THAT(options(0), testing::Contains("Statistics"));
    // The empty text is the price of the option.
    EXPECT_THAT(options(2), ElementsAre("Statistics", "")) << "this is the local player, who can't be invited";

    // The option covers another row, which must not receive the tap.
    Host->PopMessages();
    // The tap can close the menu while the loop still holds its texts, so each handle is checked
    // before it is read.
    for (const auto& option : open(0))
        if (option && option->Text() == "Add as a friend") TapOn(screen, option->GetObject());
    EXPECT_THAT(WaitForRequest(), HasSubstr("CmdInviteFriendDesc"));
    // Answers the invitation, so the panel isn't left waiting when the test goes back.
    Host->SendToClient<CmdFriendOperationAnswerDesc>(
        [](auto& answer) { answer.OperationType = FriendOperationType::Invite; });
    WaitForScreens();
    Tap(screen, "window/back");
    WaitForScreens();
    EXPECT_FALSE(Subpanels().CurrentPanel());
}

}
