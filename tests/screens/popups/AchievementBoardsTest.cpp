/*
 * Opens the boards for rare rewards, a new level and a new title, and reads the resulting texts
 * and widgets. Data comes from JSON, from the player's tasks or from the village itself. A board
 * is hidden before the next one opens, so a repeated showing also reveals what the last one left
 * behind.
 */
#include "screens/popups/AchievementBoards.h"

#include "base/RecordJson.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageSessionTest.h"
#include "game/data/kinds/RewardTypes.h"
#include "game/data/records/BonusRecords.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"

namespace {

using namespace ZR_Core;
using testing::HasSubstr;

struct AchievementBoardsTest : VillageSessionTest {
    using enum UIMessageBoardType;
    static const engine::SceneObject& FindWidget(const char* name) { return *Board().GetObject().FindInChildren(name); }
    static std::string TextAt(const char* name) { return FindWidget(name).Get<ZRText>()->Text(); }
};

TEST_F(AchievementBoardsTest, ARareGiftIsDescribed) {
    const auto dice = base::FromJson<RewardDesc>(
        R"({ "Type": "ThrowDicesAttempt", "BalanceDesc": { "AddThrowDicesAttemptsCount": 3 } })");
    ShowBoard(UniqueRewardReceived, {dice});
    // Three attempts are given, yet neither text depends on the count.
    EXPECT_EQ(TextAt("message"), "Throw again");
    EXPECT_THAT(TextAt("about"), testing::Not(HasSubstr("3"))) << "the text has no number";
    Hide();

    BonusTransmitterDesc bonus;
    bonus.SetType(RewardType::ComicsEpisode);
    ShowBoard(UniqueBonusRewardReceived, {bonus});
    // This bonus has no separate message, so the widget is switched off rather than left with old
    // text.
    EXPECT_FALSE(FindWidget("message").IsActive());
    EXPECT_THAT(TextAt("about"), testing::Not(HasSubstr("{"))) << "all names are filled in";
    Hide();

    const auto silver = base::FromJson<RewardDesc>(R"({ "Type": "ChangeResourceCount", "BalanceDesc": {} })");
    EXPECT_THROW(Boards().ShowMessage(UniqueRewardReceived, {.Args = {silver}}), base::Exception) << "it isn't rare";
}

TEST_F(AchievementBoardsTest, ALevelShowsWhatItUnlocks) {
    const auto& tasks = PlayerTasks().NotificationTask();
    // Stops the test here, since the next line reads the first element.
    ASSERT_FALSE(tasks.empty());
    const auto task = tasks.begin()->Value;
    for (int times = 0; times < 2; ++times) { // the second time, the first rewards must be gone
        ShowBoard(AccountLevelUp, {task});
        EXPECT_THAT(TextAt("message"), HasSubstr(std::to_string(task->GoalScore())));
        // Rewards left from the first showing would add up: with 2 rewards, the second pass would
        // count 4.
        EXPECT_EQ(FindWidget("rewards").ChildCount(), task->Rewards().Count());
        EXPECT_THAT(TextAt("message"), HasSubstr("New arena: "));
        EXPECT_TRUE(Board().GetObject().Find("window/content/picture")->IsActive());
        Hide();
    }
}

TEST_F(AchievementBoardsTest, TheTitleBoardShowsTheCurrentTitle) {
    // The points come first because the board takes the title from the village, not from its
    // argument.
    Village().AddVIPPoints(1'000'000);
    ShowBoard(VIPStatusChanged, {"Karl"}); // an old title: it may only appear in the text "about"
    EXPECT_EQ(TextAt("message"), "King");
    EXPECT_TRUE(FindWidget("Konung").IsActive());
    EXPECT_FALSE(FindWidget("Karl").IsActive());
}

}
