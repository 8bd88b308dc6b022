
#include "game/data/records/Rewards.h"

#include "base/RecordJson.h"
#include "client/hud/emotes/BattleSmiley.h"
#include "client/village/VillageSessionTest.h"
#include "game/balance/BalanceManager.h"
#include "game/data/kinds/PlayerLooks.h"
#include "game/data/records/RewardContents.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/shared/rewards/UIRewardItem.h"
#include "village/heroes/Arsenal.h"

namespace {

using namespace ZR_Core;
using testing::IsEmpty;

struct RewardsTest : VillageSessionTest {
    static RewardDesc Reward(RewardType type, const std::string& balance = "{}") {
        return base::FromJson<RewardDesc>(base::Format(R"({{"Type":"{0}","BalanceDesc":{1}}})", type, balance));
    }
    static std::string Shown(const RewardDesc& reward) {
        const RewardLook look = RewardLook::Of(reward);
        return look.Name + "|" + look.Count + "|" + look.Picture;
    }
};

TEST_F(RewardsTest, EachKindHasItsWordsItsCountAndAPicture) {
    for (const auto& [type, balance, expected] : std::vector<std::tuple<RewardType, std::string, std::string>>{
             {RewardType::ChangeResourceCount, R"({"ResourceType":"Silver","ResourceCount":1500})",
              "Silver|1 500|village/money/returned_money_silver"},
             {RewardType::Trophies, R"({"Trophies":40})", "Trophies|40|village/trophies/icon_trophies"},
             {RewardType::Blessing, R"({"CountHours":27})", "Blessing|1d 3h|village/artifacts/card_blessing"},
             {RewardType::RandomCards, R"({"Quality":"Special","Count":2})",
              "Rare card|2|village/artifacts/backs/card_special"},
             {RewardType::Glyphs, R"({"GlyphDesc":{"Count":3,"BalanceID":201}})",
              "|3|village/glyph_icons/glyph_icon_201"}})
        EXPECT_EQ(Shown(Reward(type, balance)), expected);
    for (const auto& [id, reward] : Managers::BalanceManager::Instance().Rewards) {
        const RewardLook look = RewardLook::Of(*reward);
        const std::string name = base::Format("{0}, {1}", id, reward->Type());
        EXPECT_TRUE(engine::Resources::Load<engine::Sprite>("gui/" + look.Picture)) << name;
        EXPECT_THAT(look.Name, Not(testing::StartsWith(">"))) << name;
    }
    EXPECT_EQ(RewardLook::Of(MaterialQuality::Brilliant, Range(2, 4)).Count, "2-4");
}

TEST_F(RewardsTest, EmotesHaveTheirOwnFaces) {
    for (const char* widget : {"kit/reward", "kit/reward_card", "tasks/reward"}) {
        Show("", Widget("item", widget, {}));
        Get<UIRewardItem>("item").SetInfo(Reward(RewardType::Smiley, R"({"SmileyType":"Raven"})"));
        const auto emote = Get<UIRewardItem>("item").GetObject().GetBelow<BattleSmiley>();
        ASSERT_TRUE(emote) << widget;
        EXPECT_EQ(emote->Type(), SmileyType::Raven);
        EXPECT_FALSE(Get<ItemView>("item").Look().Picture.size()) << "a face lies behind it";
    }
}

struct HeaderOfTest final : IVillageHeader {
    HeaderOfTest() { BX::Core::SingletonManual<IVillageHeader>::SetInstance(this); }
    ~HeaderOfTest() override { BX::Core::SingletonManual<IVillageHeader>::SetInstance(nullptr); }
    void ShowBuilding(VillageBuildingType type, PanelContainer::OnShown) override {
        engine::Diary::Add(base::EnumText(type));
    }
};

TEST_F(RewardsTest, AHeroLeadsToTheGreatHallUnlessThePlayerHasHim) {
    const HeaderOfTest header;
    Show("", Widget("item", "kit/reward", {}));
    auto& item = Get<UIRewardItem>("item");
    CharacterRewardDesc reward;
    reward.UseResourceEquivalent = true;
    reward.ResourceEquivalent = {300, ResourceType::Premium};
    for (const PremiumCharacterType type : base::EnumValues<PremiumCharacterType>()) {
        reward.CharacterType = ToCharacterType(type);
        item.SetInfo(reward);
        item.OnInfoButtonClick();
        const bool isOwned = Village().Arsenal().HasCharacterOfType(reward.CharacterType);
        EXPECT_EQ(item.CountText, isOwned ? "300" : "");
        EXPECT_EQ(engine::Diary::Take().size(), isOwned ? 0 : 1);
    }
    item.Clean();
    item.OnInfoButtonClick();
    EXPECT_THAT(engine::Diary::Take(), IsEmpty()) << "of the hero before";
}

TEST_F(RewardsTest, AnExtraStandsInBrackets) {
    Show("", Widget("item", "kit/reward", {}, R"({ "type": "UIRewardItemExtra" })"));
    auto& item = Get<UIRewardItemExtra>("item");
    item.SetInfo(ResourceType::Silver, 5);
    item.ExtraCount = 2;
    item.ExtraRewardDisplayMode = UIRewardItemExtra::DisplayMode::Active;
    EXPECT_EQ(Get<ZRText>("amount").Text(), "5");
    item.UpdateCount();
    EXPECT_THAT(Get<ZRText>("amount").Text(), testing::MatchesRegex("5<color=#.*>\\(\\+2\\)</color>"));
}

}
