/*
 * Reads the board of daily rewards cell by cell and compares the marks with the player's counts of
 * days passed and rewards taken. The counts are set before the board is shown.
 */
#include "client/connection/OnlineVillage.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageSessionTest.h"
#include "screens/tasks/DailyRewardsBoard.h"

namespace {

struct DailyRewardsTest : VillageSessionTest {
    struct DayCell {
        bool IsTaken, IsLarge, IsHighlighted;
        bool operator==(const DayCell&) const = default;
    };
    static std::vector<DayCell> ReadDays() {
        std::vector<DayCell> days;
        for (const auto& item : Board().GetObject().GetAllInChildren<DailyRewardItem>()) {
            const auto& object = item->GetObject();
            // Size isn't stored as a flag: a cell counts as large if it is scaled to more than 1.
            days.push_back(
                {object.Find("taken")->IsActive(), object.LocalScale().X > 1, object.Find("back/active")->IsActive()});
        }
        return days;
    }
};

TEST_F(DailyRewardsTest, TodayIsHighlightedAndClaimedRewardsAreMarked) {
    auto& daily = PlayerSession().PlayerDesc.DailyRewardsDesc;
    // On day 3 with two rewards taken, the first two cells are marked as taken, the third is large
    // and highlighted, and the fourth is plain.
    daily.DaysPassed = 3;
    daily.RewardsTaken = 2;
    auto& board = ShowBoard<ZRDailyRewardsMessageBoard>(UIMessageBoardType::DailyRewards);
    auto days = ReadDays();
    ASSERT_GT(days.size(), 3);
    const auto count = static_cast<int32_t>(days.size());
    days.resize(4);
    EXPECT_EQ(days, (std::vector<DayCell>{{true, false, false}, {true, false, false}, {false, true, true}, {}}));
    board.ProcessResourceAnimations(); // must also work without the village's header
    Hide();

    // Now all days have passed and been claimed, so the last cell is both taken and highlighted.
    daily.DaysPassed = daily.RewardsTaken = count;
    ShowBoard(UIMessageBoardType::DailyRewards);
    EXPECT_EQ(ReadDays().back(), (DayCell{true, true, true}));
    const auto& view = *Board().GetObject().GetInChildren<engine::ScrollView>();
    EXPECT_NEAR(view.HorizontalPosition(), 1, 0.01) << "the last day can be seen";
}

}
