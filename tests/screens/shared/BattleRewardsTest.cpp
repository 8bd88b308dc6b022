#include "screens/shared/rewards/BattleRewards.h"

#include "screens/VillageScreensTest.h"

namespace {

struct BattleRewardsTest : VillageScreensTest {
    std::string DescribeRow() const {
        std::vector<std::string> counts;
        for (int32_t i = 0; i < RowObject.ChildCount(); ++i)
            counts.push_back(RowObject.Child(i).Get<UIRewardItem>()->GetCount());
        return base::Join(" | ", counts);
    }
    engine::SceneObject& RowObject = engine::Scene::Create("row");
    const base::Ref<engine::SceneObject> Item = engine::Resources::Load<engine::SceneObject>("templates/ui/kit/reward");
    const BattleRewardsUtls::RewardRow Row{RowObject, *Item->Get<UIRewardItem>()};
};

TEST_F(BattleRewardsTest, AreShownInOrderWithoutZeros) {
    ZR_Core::BattleRewardDesc reward{.Silver = 120, .PremiumBonusSilver = 30, .Gold = 2, .Trophies = 7};
    reward.BattlePoints = 50; // fame, which this row shows as valor
    BattleRewardsUtls::UpdateBattleReward(reward, Row, {.Trophies = true, .Valor = true});
    EXPECT_EQ(DescribeRow(), "2 | 120 <color=#CAE489FF>(+30)</color> | 7 | 50");
    reward.PremiumBonusSilver = reward.Gold = 0;
    reward.Runes = {{RuneType::Special, 2}, {RuneType::Ordinary, 0}};
    BattleRewardsUtls::UpdateBattleReward(reward, Row, {});
    EXPECT_EQ(DescribeRow(), "120 | 2");
    BattleRewardsUtls::UpdateChestsReward({.MaterialSacks = 1, .RuneSacks = 2, .Gold = 4}, Row);
    EXPECT_EQ(DescribeRow(), "4 | 3");                         // gold, and sacks of both kinds
    BattleRewardsUtls::UpdateBattleReward({{}}, {{}}, 9, Row); // 0 materials, 0 runes and 9 silver
    EXPECT_EQ(DescribeRow(), "9") << "values of 0 aren't shown";
}

}
