/*
 * Loads balance tables from JSON texts and checks what the shared BalanceManager makes of them:
 * the order and grouping of the records, the replacement of earlier tables, and the messages for
 * unusable files. Each test passes a map from file names to contents to the fixture's Balance,
 * then reads the results through Manager. One test loads the game's real balance instead.
 */
#include "TestBalance.h"
#include "base/Errors.h"
#include "logging/RecordingSink.h"

#include <gmock/gmock.h>

namespace ZR_Core::Managers {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

struct BalanceManagerTest : testing::Test {
    // Returns an empty string if loading succeeds, so an expected error that doesn't occur fails
    // the comparison of the text.
    std::string GetLoadError(std::map<std::string, std::string> files) {
        try {
            Balance.Load(std::move(files));
            return "";
        } catch (const base::Exception& error) {
            return error.ToString();
        }
    }
    TestBalance Balance;
    BalanceManager& Manager = BalanceManager::Instance();
};

// Copies the keys in the table's own order, so ElementsAre checks the sorting as well as the
// contents.
template <class Table> auto KeysOf(const Table& table) {
    const auto keys = table.Keys();
    return std::vector(keys.begin(), keys.end());
}

TEST_F(BalanceManagerTest, LoadsTheBalanceOfTheGame) {
    Manager.Load(GameSettingsLoader(), "content/balance");
    EXPECT_TRUE(Manager.LastNoviceLeague);
    // Goes from a hero's ability to its entry for level 3, which works only if the tables of
    // characters and abilities fit together.
    EXPECT_EQ(Manager.GetAbility(Manager.GetCharacterBalance(CharacterViewType::Rurik)->Ability1, 3)->Level, 3);
}

TEST_F(BalanceManagerTest, ReplacesEverythingWithEachLoad) {
    Balance.Load({{"ranks", R"([{"ID":5,"MinLevel":20},{"ID":7,"MinLevel":1}])"},
                  {"general_settings", R"([{"MaxChestsCount":3},{"MaxChestsCount":4}])"}});
    EXPECT_THAT(KeysOf(Manager.Ranks), ElementsAre(7, 5)); // by level
    // The settings are a single record, and the first one in the file counts.
    EXPECT_EQ(Manager.GeneralSettings->MaxChestsCount, 3);

    // Held across the next load, which drops this record from the table.
    const auto record = Manager.Ranks[5];
    Balance.Load({{"ranks", R"([{"ID":1,"MinLevel":1}])"}});
    EXPECT_THAT(KeysOf(Manager.Ranks), ElementsAre(1));
    // The second load has no such file, so the settings fall back to their defaults instead of
    // keeping the 3.
    EXPECT_EQ(Manager.GeneralSettings->MaxChestsCount, 0);
    EXPECT_EQ(record->MinLevel, 20); // existing references keep their records
}

TEST_F(BalanceManagerTest, ReportsTheFileAndMemberOfAnError) {
    const std::string good = R"([{"ID":1}])";
    Balance.Load({{"ranks", good}, {"smith_costs", good}});

    // If a file can't be read, nothing changes.
    for (const std::string text : {"", "null", "{", R"([{"Cost":"many"}])"}) {
        // The empty list of ranks is valid in itself. If it were applied before the other file is
        // read, the count below would be 0 instead of 1.
        const std::string error = GetLoadError({{"ranks", "[]"}, {"smith_costs", text}});
        EXPECT_THAT(error, HasSubstr("balance/smith_costs.json")) << text;
        if (text.size() > 4) EXPECT_THAT(error, HasSubstr("Cost")); // the only text with a member
    }
    EXPECT_EQ(Manager.Ranks.Count(), 1);

    // If a file's records are inconsistent, the tables of the files before it have already been replaced.
    EXPECT_THAT(GetLoadError({{"ranks", "[]"}, {"smith_costs", R"([{"ID":8},{"ID":8}])"}}),
                testing::AllOf(HasSubstr("balance/smith_costs.json"), HasSubstr("8")));
    // Compare the count of 1 above: here both files could be read, and the duplicate ID 8 was
    // noticed only while the second table was being filled.
    EXPECT_EQ(Manager.Ranks.Count(), 0);

    // In order: no settings record, a league without any values, levels with a gap after 2, levels
    // with a gap after 1, the same level twice, and two different costs for rank 1.
    const std::map<std::string, std::string> wrong{
        {"general_settings", "[]"},
        {"league", R"([{}])"},
        {"character_levels", R"([{"Level":1},{"Level":2},{"Level":4}])"},
        {"player_levels", R"([{"Level":1},{"Level":3}])"},
        {"building_upgrades", R"([{"Level":1},{"Level":1}])"},
        {"equipment_crafting_desc", R"([{"CraftingCostByRank":{"1":5}},{"CraftingCostByRank":{"1":6}}])"},
    };
    // Each file is loaded on its own, so the name in the message can only come from that file.
    for (const auto& file : wrong) EXPECT_THAT(GetLoadError({file}), HasSubstr(file.first + ".json' can't be used."));
}

TEST_F(BalanceManagerTest, GroupsRecipesByPurpose) {
    // Has to exist before the load, whose warning it records.
    Aldermoor::Logging::RecordedLog log;
    // Recipes 1 and 2 both claim to be the Swordsman's default Chest, while recipe 3 isn't a
    // default and can be crafted.
    Balance.Load({{"recipes", R"([
        {"ID":1,"DefaultItem":true,"CharacterViewTypes":"Swordsman, Spearman","ItemType":"Chest"},
        {"ID":2,"DefaultItem":true,"CharacterViewTypes":"Swordsman","ItemType":"Chest"},
        {"ID":3,"CharacterViewTypes":"Swordsman","ItemType":"Chest","Rank":4}])"}});
    EXPECT_THAT(KeysOf(Manager.AllRecipes), ElementsAre(1, 2, 3));
    EXPECT_THAT(KeysOf(Manager.CraftingRecipes), ElementsAre(3));
    EXPECT_EQ(Manager.RankedCraftingRecipes[4][0]->ID, 3);
    // The text "Swordsman, Spearman" is a set of flags, so recipe 1 serves both characters. For
    // the Swordsman, it also wins over recipe 2, which comes later.
    for (const auto character : {CharacterViewType::Swordsman, CharacterViewType::Spearman})
        EXPECT_EQ(Manager.DefaultEquipmentID[character][EquipmentItemType::Chest], 1);
    // The conflict is logged once and doesn't make the load fail.
    ASSERT_EQ(log.Events().size(), 1u);
    EXPECT_THAT(log.Events()[0].RenderMessage(),
                HasSubstr("adding dafault 2 for character Swordsman, that already has default Chest with id 1,"));
}

TEST_F(BalanceManagerTest, SortsTasksAndCards) {
    Balance.Load({{"tasks", R"([
        {"ID":1,"TaskType":"DailyTaskKills","AdditionalSettings":{"Quality":"Hard"}}, {"ID":2},
        {"ID":3,"TaskType":"GeneralTaskTiedMail"}, {"ID":4,"TaskType":"NotificationTaskUpgradePlayer"}])"},
                  {"cards", R"([{"ID":5,"Type":"AddValor","Qualities":{"Special":{},"Legendary":{}}}])"}});
    // The type decides on the table, and daily tasks are divided further by their quality.
    EXPECT_THAT(KeysOf(Manager.DailyTaskDescs[DailyTaskQualityType::Hard]), ElementsAre(1));
    EXPECT_THAT(KeysOf(Manager.GeneralTaskDescs), ElementsAre(3));
    EXPECT_THAT(KeysOf(Manager.NotificationTaskDescs), ElementsAre(4));
    EXPECT_EQ(Manager.GetTaskDescByID(1)->TaskType(), TaskType::DailyTaskKills);
    // Task 2 is in the file but has no type. Looking it up throws, like an unknown ID.
    EXPECT_THROW(Manager.GetTaskDescByID(2), base::Exception);

    // Card 5 lists just the qualities Special and Legendary, so it doesn't exist as an Ordinary
    // one.
    EXPECT_FALSE(Manager.HasCard(CardQuality::Ordinary, 5));
    EXPECT_TRUE(Manager.HasCard(CardQuality::Legendary, 5));
    // A single card matches the quality and the type, so the random choice has a fixed result.
    EXPECT_EQ(Manager.GetRandomCardSettings(CardQuality::Special, CardType::AddValor), 5);
    EXPECT_THROW(Manager.GetRandomCardSettings(CardQuality::Special, CardType::Material), base::Exception);
}

TEST_F(BalanceManagerTest, NumbersTheEpisodesOfEachHero) {
    Balance.Load({{"character_episodes", R"([{"EpisodeID":7},{"EpisodeID":3},{"EpisodeID":5},
                                             {"EpisodeID":4,"CharacterType":"Gunnar"}])"}});
    const auto& numbers = Manager.EpisodeNumberToComicsNumberMap;
    // The numbers follow the ascending IDs and start at 1 for each hero: 3, 5 and 7 become 1, 2
    // and 3, and Gunnar's 4 becomes 1 although it lies between them.
    EXPECT_THAT((std::array{numbers[3], numbers[5], numbers[7], numbers[4]}), ElementsAre(1, 2, 3, 1));
    // Episodes without a hero are Rurik's.
    EXPECT_EQ(Manager.GetComicsEpisodesByCharacter(PremiumCharacterType::Rurik), (BXList<int32_t>{7, 3, 5}));
    const auto isGunnar = [](PremiumCharacterType type) { return type == PremiumCharacterType::Gunnar; };
    EXPECT_THAT(KeysOf(Manager.GetComicsEpisodesAvailableToBuy(isGunnar)), ElementsAre(4));
}

}
}
