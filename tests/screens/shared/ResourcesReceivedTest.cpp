/*
 * Feeds rewards, materials, runes and bonuses to the message boards that tell a player what has
 * been received, and checks the grouped lines that appear. Rewards are built from small JSON
 * texts, handed to ShowBoard, and read back from the item widgets as "name count" strings. One
 * board is open at a time, so Hide has to end a case before the next ShowBoard. The second test
 * pours many rewards of the balance into a single board to see whether the layout still fits the
 * screen.
 */
#include "base/RecordJson.h"
#include "client/village/VillageSessionTest.h"
#include "game/data/kinds/RewardTypes.h"
#include "game/data/records/BonusRecords.h"
#include "screens/shared/rewards/ResourcesReceivedBoard.h"

namespace {

using namespace ZR_Core;
using testing::ElementsAre;

struct ResourcesReceivedTest : VillageSessionTest {
    // The balance goes in without quotes, so it must itself be valid JSON. Doubled braces are the
    // format's way to write single ones: VIPPoints with {"Count":5} becomes
    // {"Type":"VIPPoints","BalanceDesc":{"Count":5}}.
    static RewardDesc MakeReward(RewardType type, const std::string& balance) {
        return base::FromJson<RewardDesc>(base::Format(R"({{"Type":"{0}","BalanceDesc":{1}}})", type, balance));
    }
    static RewardDesc MakeMoneyReward(const char* type, int32_t count) {
        return MakeReward(RewardType::ChangeResourceCount,
                          base::Format(R"({{"ResourceType":"{0}","ResourceCount":{1}}})", type, count));
    }
    // Keeps the order in which the widgets are found under the board, which the ElementsAre checks
    // depend on.
    static std::vector<std::string> GetShownItems() {
        std::vector<std::string> items;
        for (const auto& item : Board().GetObject().GetAllInChildren<UIRewardItem>())
            items.push_back(item->GetObject().Get<ItemView>()->Look().Name + " " + item->CountText);
        return items;
    }
};

// Silver comes first in the input and the sacks near its end, yet the sacks are expected on top,
// so the order can't stem from the input. The sums are 100 + 50 = 150 silver and 5 + 7 = 12
// points.
TEST_F(ResourcesReceivedTest, EqualRewardsAreGroupedInAFixedOrder) {
    ShowBoard(
        UIMessageBoardType::ResourcesReceived,
        {BXList<RewardDesc>{MakeMoneyReward("Silver", 100), MakeMoneyReward("Silver", 50),
                            MakeMoneyReward("Premium", 20), MakeReward(RewardType::Blessing, R"({"CountHours":3})"),
                            MakeReward(RewardType::Blessing, R"({"CountHours":6})"),
                            MakeReward(RewardType::VIPPoints, R"({"Count":5})"),
                            MakeReward(RewardType::VIPPoints, R"({"Count":7})"),
                            MakeReward(RewardType::RunesSacks, R"({"RunesSackCount":2})"),
                            MakeReward(RewardType::ComicsEpisode, "{}")}});
    // Of the blessings, the last one is shown instead of the sum. Comics episodes aren't shown.
    EXPECT_THAT(GetShownItems(),
                ElementsAre("Sacks of runes 2", "Title points 12", "Blessing 6h", "Silver 150", "Gold 20"));

    const auto& card = *Managers::BalanceManager::Instance().CardsSettings[0];
    // If the player gets cards while the board is open, they are added to it.
    auto sendCards = [&, id = 900]() mutable {
        // The lambda keeps its own counter between calls: the first call creates cards 901 to 903,
        // the second 904 to 906, so no ID occurs twice.
        Host->SendToClient<ZR_MultiplayerCore::CmdAddCardToPlayerDesc>([&](auto& message) {
            for (int i = 0; i < 3; ++i)
                message.Cards.Add(CardsHelper::CreateCard(++id, card.ID, card.Qualities.begin()->Key));
        });
    };
    sendCards();
    // The five groups above plus one for the new cards, which share card ID and quality and
    // therefore form a single item with the count 3.
    EXPECT_EQ(GetShownItems().size(), 6);
    EXPECT_THAT(GetShownItems().back(), testing::EndsWith(" 3"));
    SavePicture("ResourcesReceived");
    Hide();
    sendCards(); // the next board must not show these

    ShowBoard(UIMessageBoardType::ResourcesReceived,
              {BXList<MaterialDesc>{{MaterialType::Wood, MaterialQuality::Trash, 2},
                                    {MaterialType::Wood, MaterialQuality::Ordinary, 3},
                                    {MaterialType::Wood, MaterialQuality::Trash, 4}},
               BXList<RuneDesc>{{RuneType::Special, 1}}});
    // Wood is grouped by quality: trash gives 2 + 4 = 6, ordinary stays 3, and the rune is the
    // third item. Cards left over from the second sendCards would make a fourth.
    EXPECT_EQ(GetShownItems().size(), 3);
    EXPECT_THAT(GetShownItems()[0], testing::EndsWith(" 6"));
    Hide();

    BonusTransmitterDesc bonus;
    bonus.BalanceDesc = MakeMoneyReward("Silver", 10).BalanceDesc;
    // The count multiplies the reward inside the bonus: 4 times 10 silver are shown as 40.
    bonus.Count = 4;
    ShowBoard(UIMessageBoardType::BonusRewards, {ReasonType::NewYear, BXList<BonusTransmitterDesc>{bonus}});
    EXPECT_EQ(Board().Title(), "Happy new year!");
    EXPECT_THAT(GetShownItems(), ElementsAre("Silver 40"));
    Hide();
    const RewardDesc cards = MakeReward(RewardType::RandomCards, R"({"Quality":"Special","Count":2})");
    ShowBoard(UIMessageBoardType::ResourcesReceived, {BXList<RewardDesc>{cards, cards}});
    // Stops the test on a wrong size, because the next line reads the first element. Two equal
    // rewards of 2 cards merge into one item with 4.
    ASSERT_EQ(GetShownItems().size(), 1);
    EXPECT_THAT(GetShownItems()[0], testing::EndsWith(" 4"));
}

/// Shows the rewards of a season, all leagues, tasks and challenges on a single board.
TEST_F(ResourcesReceivedTest, AllRewardsCanBeShown) {
    const auto& balance = Managers::BalanceManager::Instance();
    BXList<BonusTransmitterDesc> bonuses;
    // Converts a reward into a bonus, since the BonusRewards board takes a list of those. The
    // reference from Add is used up before the next call can grow the list.
    const auto add = [&](const RewardDesc& reward) {
        if (reward.Type() == RewardType::Choice) return; // the host replaces a choice by its first option
        BonusTransmitterDesc& bonus = bonuses.Add({});
        bonus.SetType(reward.Type());
        bonus.BalanceDesc = reward.BalanceDesc;
    };
    for (const auto& level : balance.BattlePass->Seasons[0].Levels) add(level.FreeReward), add(level.PremiumReward);
    for (const auto& league : balance.LeagueDesc->LeaguesSettings)
        for (const auto& rewards : league.RewardsPerValue) add(rewards.GetReward(0));
    for (const auto& [id, task] : balance.GeneralTaskDescs)
        for (const auto& choice : task->RewardsWeight)
            for (const RewardDesc& reward : choice.Rewards) add(reward);
    for (const auto& [id, challenge] : balance.Challenges)
        for (const auto& [score, rewards] : challenge->GuaranteedReward)
            for (const auto& reward : balance.GetRewardDescs(rewards)) add(*reward);
    ShowBoard(UIMessageBoardType::BonusRewards, {ReasonType::LeaderboardReset, bonuses});
    EXPECT_THAT(GetShownItems(), testing::Contains(testing::HasSubstr("Chest")));
    SavePicture("SeasonsRewards");
    const engine::SceneObject& gift = *Board().GetObject().Find("window/gift");
    // Centre plus half the height is the edge that a growing list pushes towards 720. A gift 100
    // high would need its centre below 670.
    EXPECT_LT(Board().Camera()->WorldToScreen(gift.Position()).Y + gift.Get<engine::Rectangle>()->Size().Y / 2, 720)
        << "if there are too many items, the gift above them leaves the screen";
}

}
