/*
 * Checks how a reward is turned into a name, a count text and a picture, and how the reward
 * widgets present it. The first test asks RewardLook directly; the others create a widget, fill it
 * with SetInfo and read back its text, its children or the effect of a click. A click on a hero's
 * info button goes through the registered village header, for which a recording class is installed
 * here, so the result is found in the engine's call log.
 */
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
    static RewardDesc MakeReward(RewardType type, const std::string& balance = "{}") {
        return base::FromJson<RewardDesc>(base::Format(R"({{"Type":"{0}","BalanceDesc":{1}}})", type, balance));
    }
    // Joins the three parts with bars, so that an empty part still shows: a glyph without a name
    // gives "|3|" and then its picture.
    static std::string DescribeShownReward(const RewardDesc& reward) {
        const RewardLook look = RewardLook::Of(reward);
        return look.Name + "|" + look.Count + "|" + look.Picture;
    }
};

// The table covers the different count formats: 1500 gets a space between the thousands, and 27
// hours become one day and 3 hours, "1d 3h".
TEST_F(RewardsTest, EachTypeHasATextACountAndAPicture) {
    for (const auto& [type, balance, expected] : std::vector<std::tuple<RewardType, std::string, std::string>>{
             {RewardType::ChangeResourceCount, R"({"ResourceType":"Silver","ResourceCount":1500})",
              "Silver|1 500|village/money/returned_money_silver"},
             {RewardType::Trophies, R"({"Trophies":40})", "Trophies|40|village/trophies/icon_trophies"},
             {RewardType::Blessing, R"({"CountHours":27})", "Blessing|1d 3h|village/artifacts/card_blessing"},
             {RewardType::RandomCards, R"({"Quality":"Special","Count":2})",
              "Rare card|2|village/artifacts/backs/card_special"},
             {RewardType::Glyphs, R"({"GlyphDesc":{"Count":3,"BalanceID":201}})",
              "|3|village/glyph_icons/glyph_icon_201"}}) // the picture of a glyph needs no text
        EXPECT_EQ(DescribeShownReward(MakeReward(type, balance)), expected);
    // Beyond the samples above, this visits the whole reward table of the balance. The ID and type
    // are added to a failure, as the loop alone wouldn't tell which entry is broken.
    for (const auto& [id, reward] : Managers::BalanceManager::Instance().Rewards) {
        const RewardLook look = RewardLook::Of(*reward);
        const std::string name = base::Format("{0}, {1}", id, reward->Type());
        EXPECT_TRUE(engine::Resources::Load<engine::Sprite>("gui/" + look.Picture)) << name;
        EXPECT_THAT(look.Name, Not(testing::StartsWith(">"))) << name; // a missing text is shown as ">its_key<"
    }
    EXPECT_EQ(RewardLook::Of(MaterialQuality::Brilliant, Range(2, 4)).Count, "2-4");
}

TEST_F(RewardsTest, EmotesHaveTheirOwnFaces) {
    for (const char* widget : {"kit/reward", "kit/reward_card", "tasks/reward"}) {
        Show("", MakeWidget("item", widget, {}));
        GetComponent<UIRewardItem>("item").SetInfo(MakeReward(RewardType::Smiley, R"({"SmileyType":"Raven"})"));
        const auto emote = GetComponent<UIRewardItem>("item").GetObject().GetInChildren<BattleSmiley>();
        // Ends the test if there is no emote, because the next check dereferences it.
        ASSERT_TRUE(emote) << widget;
        EXPECT_EQ(emote->Type(), SmileyType::Raven);
        EXPECT_EQ(GetComponent<ItemView>("item").Look().Picture, "") << "no picture must be visible behind the emote";
    }
}

// Registers itself as the current header while it lives, so it has to outlive the clicks that may
// reach it. Two at once would disturb each other: the second replaces the first, and whichever is
// destroyed first clears the registration for both.
struct TestVillageHeader final : IVillageHeader {
    TestVillageHeader() { BX::Core::SingletonManual<IVillageHeader>::SetInstance(this); }
    ~TestVillageHeader() override { BX::Core::SingletonManual<IVillageHeader>::SetInstance(nullptr); }
    // Records the building and doesn't invoke the callback, so nothing that waits for a shown
    // panel would go on.
    void ShowBuilding(VillageBuildingType type, PanelContainer::OnShown) override {
        engine::CallLog::Add(base::EnumText(type));
    }
};

TEST_F(RewardsTest, AHeroRewardLinksToTheGreatHallUnlessThePlayerHasTheHero) {
    const TestVillageHeader header;
    // Gives the player Rurik, so that one pass of the loop meets an owned hero. That pass must
    // show the equivalent of 300 and open nothing, while the other heroes show no count and link
    // to one building.
    Village().Arsenal().AddCharacter({.Character = {.DBID = 4711, .Type = CharacterViewType::Rurik}}, {});
    Show("", MakeWidget("item", "kit/reward", {}));
    auto& item = GetComponent<UIRewardItem>("item");
    CharacterRewardDesc reward;
    reward.UseResourceEquivalent = true;
    reward.ResourceEquivalent = {300, ResourceType::Premium};
    for (const PremiumCharacterType type : base::EnumValues<PremiumCharacterType>()) {
        reward.CharacterType = ToCharacterType(type);
        item.SetInfo(reward);
        item.OnInfoButtonClick();
        const bool isOwned = type == PremiumCharacterType::Rurik;
        EXPECT_EQ(item.CountText, isOwned ? "300" : "");
        // Popping also empties the log, so the number covers just the click of this pass.
        EXPECT_EQ(engine::CallLog::PopLines().size(), isOwned ? 0 : 1);
    }
    item.Clean();
    item.OnInfoButtonClick();
    EXPECT_THAT(engine::CallLog::PopLines(), IsEmpty()) << "the button belonged to the previous hero";
}

TEST_F(RewardsTest, AnExtraIsShownInBrackets) {
    Show("", MakeWidget("item", "kit/reward", {}, R"({ "type": "UIRewardItemExtra" })"));
    auto& item = GetComponent<UIRewardItemExtra>("item");
    item.SetInfo(ResourceType::Silver, 5);
    // Setting these two fields doesn't touch the text by itself: it stays "5" until UpdateCount
    // builds it again with the extra in brackets.
    item.ExtraCount = 2;
    item.ExtraRewardDisplayMode = UIRewardItemExtra::DisplayMode::Active;
    EXPECT_EQ(GetComponent<ZRText>("amount").Text(), "5");
    item.UpdateCount();
    // The pattern has to match the whole text but leaves the colour open. The backslashes make the
    // brackets and the plus literal.
    EXPECT_THAT(GetComponent<ZRText>("amount").Text(), testing::MatchesRegex("5<color=#.*>\\(\\+2\\)</color>"));
}

}
