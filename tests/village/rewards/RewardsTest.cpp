/*
 * Tests how rewards change a village. Rewards are mostly written as JSON, as in the balance, and
 * go to RewardFacade either directly or in two steps: CreateApplyDesc first settles the player's
 * choice and the outcome, then ApplyReward carries that out. The tests then read the village's
 * counters, its events or the return value. Each test gets its own village with the same starting
 * stock, such as 200 gold, so totals include that stock.
 */
#include "base/RecordJson.h"
#include "game/data/records/RewardContents.h"
#include "village/TestVillage.h"
#include "village/buildings/Knorr.h"
#include "village/buildings/VillageController.h"
#include "village/heroes/Arsenal.h"
#include "village/items/InventoryJunk.h"
#include "village/rewards/RewardFacade.h"
#include "village/session/SeasonControllers.h"

namespace {

using testing::ElementsAre;
using ZR_Core::Managers::BalanceManager;

struct RewardsTest : testing::Test {
    TestVillage Village;
    // Refers into Village and so must be declared after it, because members are initialized in the
    // order of their declaration.
    VillageController& Owner = *Village.VillageController;

    /// Gives the reward as if it were for the task with the ID 5.
    bool GiveReward(const std::string& json) {
        return RewardFacade::ApplyReward(Village, base::FromJson<RewardDesc>(json), ResourceChangeReason::Task, "5");
    }
};

// Each row names a reward, a way to read the matching counter and the total expected afterwards.
// For instance, 40 pieces of wood from the start and 5 from the reward make 45, and 150 trophies
// and 5 more make 155.
TEST_F(RewardsTest, GiveWhatTheBalanceSays) {
    const struct {
        const char* Reward;
        // A function and not a value, because the counter must be read after the reward has been
        // given, while the table is built before.
        std::function<int32_t()> Count;
        int32_t Expected; // including what the village had before
    } cases[] = {
        {R"({"Type":"ChangeResourceCount","BalanceDesc":{"ResourceType":"Premium","ResourceCount":7}})",
         [&] { return Owner.Gold(); }, 207},
        {R"({"Type":"MaterialsSacks","BalanceDesc":{"MaterialsSackCount":2}})",
         [&] { return Owner.Knorr().MaterialsSackCount(); }, 2},
        {R"({"Type":"RunesSacks","BalanceDesc":{"RunesSackCount":3}})", [&] { return Owner.Knorr().RunesSackCount(); },
         3},
        {R"({"Type":"Materials","BalanceDesc":{"MaterialDesc":{"Type":"Wood","Quality":"Trash","Count":5}}})",
         [&] { return Owner.InventoryJunk->GetMaterial(MaterialType::Wood, MaterialQuality::Trash).Count; }, 45},
        {R"({"Type":"Runes","BalanceDesc":{"RuneDesc":{"Type":"Special","Count":4}}})",
         [&] { return Owner.InventoryJunk->GetRune(RuneType::Special)->Count; }, 7},
        {R"({"Type":"Glyphs","BalanceDesc":{"GlyphDesc":{"BalanceID":101,"Count":2}}})",
         [&] { return Owner.InventoryJunk->GetGlyph(101).Count(); }, 7},
        {R"({"Type":"VIPPoints","BalanceDesc":{"Count":30}})", [&] { return Owner.VIPPoints(); }, 30},
        {R"({"Type":"VillageValor","BalanceDesc":{"Valor":40}})", [&] { return Owner.BattlePoints(); }, 40},
        {R"({"Type":"Trophies","BalanceDesc":{"Trophies":5}})", [&] { return Village.LeagueController().Trophies(); },
         155},
        {R"({"Type":"Valor","BalanceDesc":{"CharacterType":"Swordsman","IndexNumber":1,"Valor":8}})",
         [&] { return Owner.Arsenal().Characters()[20106]->Valor; }, 158}, // Hakon is the second swordsman
    };
    // All rows use the same village one after the other. Two rows for the same counter would add
    // up, so the later total would have to include the earlier reward.
    for (const auto& [reward, count, expected] : cases) {
        EXPECT_TRUE(GiveReward(reward));
        EXPECT_EQ(count(), expected) << reward;
    }
}

// Refusals come in two forms: a false result, as for a card with unknown settings, and an
// exception, as for a hero who isn't in the village.
TEST_F(RewardsTest, ImpossibleRewardsAreRejected) {
    EXPECT_FALSE(GiveReward(R"({"Type":"Cards","BalanceDesc":{"SettingsID":9999,"Quality":"Special","Count":1}})"));
    const std::string noHero = R"({"Type":"Valor","BalanceDesc":{"CharacterType":"Rurik","Valor":8}})";
    // IsCanApply answers without throwing where applying the same reward throws, so it is the way
    // to ask beforehand.
    EXPECT_FALSE(RewardFacade::IsCanApply(Village, base::FromJson<RewardDesc>(noHero)));
    EXPECT_THROW(GiveReward(noHero), base::IndexOutOfRangeException);
    EXPECT_THROW(CreateActivateDesc(RewardType::Streak), base::Exception); // a type that can't be given
    // The JSON has no BalanceDesc, yet one is dereferenced below: parsing must create an object
    // that fits the type.
    const RewardDesc silver = base::FromJson<RewardDesc>(R"({"Type":"ChangeResourceCount"})");
    // The type says runes, but the description is that of a resource. The mismatch must end in an
    // exception and not in a misread object.
    EXPECT_THROW(RewardFacade::ApplyReward(Village, RewardType::Runes, *silver.BalanceDesc, {}), std::bad_cast);
}

TEST_F(RewardsTest, AHeroThatThePlayerAlreadyHasIsPaidInGold) {
    BXList<std::string> heroes;
    // Records only heroes who are really added. A gift that is turned into gold must not appear
    // here.
    Owner.EventAddCharacter +=
        [&](CharacterType type, int32_t, bool, const auto&, const Analytics::AddCharacterInfo& info) {
            heroes.Add(base::EnumText(type) + " for " + base::EnumText(info.Reason));
        };
    // Hero rewards leave nothing to choose, so the type alone is enough, and the same object
    // serves for all gifts.
    RewardActivateDesc choice(RewardType::Character);
    const auto giveHero = [&](const char* type) {
        CharacterRewardDesc balance;
        balance.CharacterType = base::ParseEnum<CharacterType>(type);
        balance.ResourceEquivalent = {.Count = 50, .Type = ResourceType::Premium};
        RewardFacade::ApplyReward(
            Village, RewardFacade::CreateApplyDesc(Village, balance, choice, ResourceChangeReason::BattlePassReward));
    };
    giveHero("Rurik");
    giveHero("Swordsman"); // a player can have several swordsmen
    CharacterDesc rurik;
    rurik.DBID = 1;
    rurik.Type = CharacterViewType::Rurik;
    // Puts Rurik into the arsenal, which makes the next gift of him a duplicate. The arsenal's
    // characters have a CharacterViewType, while rewards name a CharacterType.
    Owner.Arsenal().SyncCharacters({rurik});
    giveHero("Rurik");
    EXPECT_THAT(heroes, ElementsAre("Rurik for BattlePassReward", "Swordsman for BattlePassReward"));
    // The total also shows that the first Rurik and the swordsman brought no gold in addition.
    EXPECT_EQ(Owner.Gold(), 250); // 200 from the start, and 50 instead of the second Rurik
}

TEST_F(RewardsTest, OnlyTheChosenRewardIsGiven) {
    const auto reward = base::FromJson<RewardDesc>(R"({"Type":"Choice","BalanceDesc":{"ChoiceRewards":[
        {"Type":"VIPPoints","BalanceDesc":{"Count":30}},
        {"Type":"Cards","BalanceDesc":{"SettingsID":9999,"Quality":"Special","Count":1}}]}})");
    // One option that can be given is enough: the choice as a whole is possible, although the card
    // with the settings 9999 isn't.
    EXPECT_TRUE(RewardFacade::IsCanApply(Village, reward));
    const auto choose = [&](int32_t index, RewardType type) {
        const RewardActivateDesc choice(RewardType::Choice);
        // The cast is valid only because the object was created for RewardType::Choice just above.
        auto& chosen = static_cast<ChoiceRewardActivateDesc&>(*choice.ActivateDesc);
        chosen.RewardIndex = index;
        chosen.RewardActivateDesc.SetType(type);
        const auto answer =
            RewardFacade::CreateApplyDesc(Village, *reward.BalanceDesc, choice, ResourceChangeReason::DailyReward);
        // The answer is written to JSON and read back before it is applied, so the test also fails
        // if the choice gets lost on the way.
        return RewardFacade::ApplyReward(Village, base::FromJson<RewardApplyDesc>(base::ToJson(answer)));
    };
    EXPECT_TRUE(choose(0, RewardType::VIPPoints));
    EXPECT_EQ(Owner.VIPPoints(), 30);
    EXPECT_FALSE(choose(1, RewardType::Cards));
    // Index 1 is the card, but the nested description is for VIP points, so the two don't fit
    // together.
    EXPECT_THROW(choose(1, RewardType::VIPPoints), std::bad_cast);
}

// Two villages with equal state must open the same episodes without telling each other which.
TEST_F(RewardsTest, ClientAndHostOpenTheSameComics) {
    const size_t episodeCount = BalanceManager::Instance().CharacterEpisodes.size();
    // Starts from a save of the other village, so both have the same history.
    TestVillage client(Village.Save());
    // Runs one round more than there are episodes. With 3 episodes, each village gets 4 rewards,
    // and the last one must not open a fourth.
    for (size_t i = 0; i <= episodeCount; ++i)
        for (TestVillage* village : {&client, &Village})
            RewardFacade::ApplyReward(*village, base::FromJson<RewardDesc>(R"({"Type":"ComicsEpisode"})"), {});
    EXPECT_FALSE(Owner.OpenedComicEpisodes.empty());
    EXPECT_LE(Owner.OpenedComicEpisodes.size(), episodeCount);
    EXPECT_TRUE(std::ranges::equal(Owner.OpenedComicEpisodes, client.VillageController->OpenedComicEpisodes));
}

}
