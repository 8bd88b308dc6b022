/*
 * Turns the balance files into the tables of BalanceManager. A constant array of steps pairs a
 * file with the function that stores its records, and both the file list and Load walk that array,
 * so they share one order. Load first reads the files and only then lets the steps write, which
 * keeps the tables untouched if reading fails. Simple steps copy records straight into a member,
 * while the Set functions also group, sort, number or check them. A step clears the tables that it
 * fills and uses nothing that another step has stored. Init supplies default records for the time
 * before the first Load.
 */
#include "game/balance/BalanceManager.h"

#include "core/diagnostics/Assert.h"
#include "game/balance/GameSettingsLoader.h"
#include "game/data/balance/TaskSettings.h"
#include "game/data/util/ListExtensions.h"
#include "logging/AotLog.h"

// Loads the balance files into the tables. The lookups are in the other files of this folder.

namespace ZR_Core::Managers {

using Aldermoor::Logging::AotLog;

namespace {
// Keeps the order of `records` when adding, so a caller that wants an ordered table passes a
// sorted list. `key` is a pointer to the member that holds the key, for example &RankDesc::ID.
template <class K, class T> void ReplaceRecords(BalanceTable<K, T>& table, const BalanceList<T>& records, K T::*key) {
    table.Clear();
    for (const auto& record : records) table.Add((*record).*key, record);
}

// Sorts its own parameter and returns it; callers must use the result.
template <class T> BalanceList<T> SortedBy(int32_t T::*key, BalanceList<T> records) {
    Utils::SortExtensions::SyncSort(records, [key](const auto& a, const auto& b) { return (*a).*key <=> (*b).*key; });
    return records;
}

/// Creates the group on first access.
template <class K, class V> V& GroupOf(BXDictionary<K, V>& groups, const K& key) {
    // A new group starts as V(), which is an empty list or table, or 0 for a number.
    // SetCharacterEpisodes counts from that 0.
    V* group = groups.Find(key);
    return group ? *group : groups.Add(key, V());
}

void SetBuildingAccess(BalanceManager& balance, const BalanceList<BuildingAccessDesc>& buildings) {
    balance.VillageBuildingAccess.Clear();
    for (const auto& building : buildings) balance.VillageBuildingAccess.Set(building->BuildingType, building);
}

void SetBuildingUpgrades(BalanceManager& balance, const BalanceList<BuildingUpgradeDesc>& upgrades) {
    balance.VillageBuildingUpgrades.Clear();
    for (const auto& upgrade : upgrades) GroupOf(balance.VillageBuildingUpgrades, upgrade->BuildingType).Add(upgrade);
    // The sorted list serves only this check and isn't written back to the table.
    for (const auto& [building, levels] : balance.VillageBuildingUpgrades) {
        const auto sorted = SortedBy(&BuildingUpgradeDesc::Level, levels);
        // Starts at 1 because neighbours are compared. A building with a single upgrade therefore
        // passes, whatever its level.
        for (size_t i = 1; i < sorted.size(); ++i) {
            const int32_t previous = sorted[i - 1]->Level, level = sorted[i]->Level;
            if (level == previous)
                throw base::ArgumentException(base::Format("{0} has level {1} twice.", building, level));
            // A gap is only logged, while a duplicate stops loading. With levels 1, 2 and 5, the
            // last pair gives 5 - 1 = 4, which isn't 2, so level 3 is reported. Only the first
            // missing level of a gap is named.
            if (level - 1 != previous)
                AotLog::Error(base::Format("Building upgrades {0} not contains level {1}!", building, previous + 1));
        }
    }
}

void SetCharacterEpisodes(BalanceManager& balance, const BalanceList<CharacterEpisodeBalanceDesc>& episodes) {
    ReplaceRecords(balance.CharacterEpisodes, episodes, &CharacterEpisodeBalanceDesc::EpisodeID);
    BXDictionary<PremiumCharacterType, int32_t> counts;
    balance.EpisodeNumberToComicsNumberMap.Clear();
    // Sorting by ID makes the comics numbers of a character rise with the episode ID, whatever the
    // order in the file. If episodes 1 and 5 belong to one character and 2 to another, the map
    // gets 1 -> 1, 2 -> 1 and 5 -> 2.
    for (const auto& episode : SortedBy(&CharacterEpisodeBalanceDesc::EpisodeID, episodes))
        balance.EpisodeNumberToComicsNumberMap.Add(episode->EpisodeID, ++GroupOf(counts, episode->CharacterType));
}

// Groups by arena first, then by the battle level within the arena.
void SetLevelGoods(BalanceManager& balance, const BalanceList<LevelGoodsDesc>& allGoods) {
    balance.LevelGoods.Clear();
    for (const auto& goods : allGoods) GroupOf(balance.LevelGoods, goods->ArenaType).Add(goods->BattleLevel, goods);
}

void SetRanks(BalanceManager& balance, const BalanceList<RankDesc>& ranks) {
    // The key is the ID, but the records are added by ascending MinLevel, because the table is
    // meant to be walked from the lowest rank to the highest.
    ReplaceRecords(balance.Ranks, SortedBy(&RankDesc::MinLevel, ranks), &RankDesc::ID);
}

// Puts each recipe into AllRecipes and then into either the crafting tables or the default ones,
// depending on DefaultItem.
void SetRecipes(BalanceManager& balance, const BalanceList<RecipeDesc>& recipes) {
    ReplaceRecords(balance.AllRecipes, recipes, &RecipeDesc::ID);
    balance.CraftingRecipes.Clear();
    balance.DefaultRecipes.Clear();
    balance.RankedCraftingRecipes.Clear();
    balance.DefaultEquipmentID.Clear();
    for (const auto& recipe : recipes) {
        if (!recipe->DefaultItem) {
            balance.CraftingRecipes.Add(recipe->ID, recipe);
            GroupOf(balance.RankedCraftingRecipes, recipe->Rank).Add(recipe);
            continue;
        }
        balance.DefaultRecipes.Add(recipe->ID, recipe);
        // One default recipe can serve several characters, so its ID is entered for each of them.
        for (const CharacterViewType character : GetCharacterViewTypes(recipe->CharacterViewTypes)) {
            auto& items = GroupOf(balance.DefaultEquipmentID, character);
            // The first default in file order wins for a character and item type. A later one is
            // only logged here, but it stays in DefaultRecipes and AllRecipes.
            if (const int32_t* other = items.Find(recipe->ItemType))
                AotLog::Warning(base::Format("Failed adding dafault {0} for character {1}, that already has default "
                                             "{2} with id {3}, but there should be only 1!",
                                             recipe->ID, character, recipe->ItemType, *other));
            else
                items.Add(recipe->ItemType, recipe->ID);
        }
    }
}

void SetTimeCosts(BalanceManager& balance, const BalanceList<TimeCostDesc>& costs) {
    balance.TimeCosts.Clear();
    for (const auto& cost : costs) GroupOf(balance.TimeCosts, cost->TimeType).Add(cost);
    // `steps` is a reference into the table, so the assignment replaces the stored list with the
    // sorted one.
    for (auto& [type, steps] : balance.TimeCosts) steps = SortedBy(&TimeCostDesc::EndTime, steps);
}

void SetTasks(BalanceManager& balance, const BalanceList<TaskDesc>& tasks) {
    balance.GeneralTaskDescs.Clear();
    balance.DailyTaskDescs.Clear();
    balance.NotificationTaskDescs.Clear();
    for (const auto& task : tasks) {
        // The type decides which table gets the task. A daily task must carry DailyTaskSettings:
        // the cast to a reference throws std::bad_cast for any other settings. A type that fits
        // none of the three groups stops loading.
        const TaskType type = task->TaskType();
        if (IsDailyTask(type))
            GroupOf(balance.DailyTaskDescs, dynamic_cast<const DailyTaskSettings&>(*task->AdditionalSettings).Quality)
                .Add(task->ID, task);
        else if (IsGeneralTask(type))
            balance.GeneralTaskDescs.Add(task->ID, task);
        else if (IsNotificationTask(type))
            balance.NotificationTaskDescs.Add(task->ID, task);
        else
            BX::Core::Assert::Throw("Unknown task type " + base::EnumText(type));
    }
}

void SetCards(BalanceManager& balance, const BalanceList<CardSettingsDesc>& cards) {
    balance.CardsSettings = cards;
    balance.CardsSettingsByQuality.Clear();
    // Goes through the qualities rather than the cards, so a quality without cards still gets an
    // entry with an empty list. A card with several qualities appears in several lists.
    for (const CardQuality quality : base::EnumValues<CardQuality>())
        balance.CardsSettingsByQuality.Add(
            quality, cards.FindAll([quality](const auto& card) { return card->Qualities.ContainsKey(quality); }));
}

void SetChallenges(BalanceManager& balance, const BalanceList<ChallengesSettingsDesc>& settings) {
    // Only the first record of the file is used.
    balance.ChallengesSettings = settings[0];
    balance.Challenges.Clear();
    // `challenge` must stay a reference: its address goes into the table, and a copy would be gone
    // after the iteration.
    for (const ChallengeBalanceDesc& challenge : balance.ChallengesSettings->ChallengeDescs)
        balance.Challenges.Add(challenge.ID, PartOf(balance.ChallengesSettings, &challenge));
}

void SetCrafting(BalanceManager& balance, const BalanceList<EquipmentCraftingDesc>& craftings) {
    balance.CraftingTimes.Clear();
    balance.CraftingCosts.Clear();
    for (const auto& crafting : craftings) {
        // The file nests times by rank and then quality, but the table is read by quality and then
        // rank. A time of 60 for rank 3 and quality Q ends up at CraftingTimes[type][Q][3].
        for (const auto& [rank, times] : crafting->CraftingTimeByRank)
            for (const auto& [quality, time] : times.CraftingTimeByQuality)
                GroupOf(GroupOf(balance.CraftingTimes, crafting->CraftingType), quality).Add(rank, time);
        // Appends to the group, so several records with the same crafting type are merged.
        GroupOf(balance.CraftingCosts, crafting->CraftingType).AddRange(crafting->CraftingCostByRank);
    }
}

void SetGlyphs(BalanceManager& balance, const BalanceList<GlyphsBalanceDesc>& glyphs) {
    balance.Glyphs = glyphs[0];
    balance.GlyphTypes.Clear();
    for (const auto& [activity, settings] : balance.Glyphs->GlyphsActivityBalanceDesc) {
        BXList<CharacterEffectType>& types = balance.GlyphTypes.Add(activity, {});
        // An activity can list the same glyph ID more than once; the list of types keeps only the
        // first occurrence.
        for (const GlyphTypeDesc& glyph : settings.Glyphs)
            if (!types.Contains(glyph.ID())) types.Add(glyph.ID());
    }
}

void SetLeagues(BalanceManager& balance, const BalanceList<LeagueBalanceDesc>& records) {
    const auto leagues = balance.LeagueDesc = records[0];
    balance.LegendaryLeague =
        PartOf(leagues, leagues->LeaguesSettings.Find([](const auto& league) { return league.Legendary; }));
    // LeagueDesc and LegendaryLeague have already been replaced when this throws, while
    // LastNoviceLeague and BattleLevels still hold their previous content.
    if (!balance.LegendaryLeague) throw base::FormatException("There is no legendary league.");
    balance.LastNoviceLeague = PartOf(leagues, HighestLeague(leagues->NewPlayerBattles));

    balance.BattleLevels.Clear();
    // Takes the league by reference because the table stores a pointer into it. Ordinary leagues
    // and those for new players share this table, so their numbers share one range of keys.
    const auto addBattleLevel = [&](const ILeagueSettings& league) {
        balance.BattleLevels.Add(league.Number, PartOf(leagues, &league.BattleSettings));
    };
    leagues->LeaguesSettings.ForEach(addBattleLevel);
    leagues->NewPlayerBattles.ForEach(addBattleLevel);
}

using M = BalanceManager;

/// Levels must be consecutive.
template <class T, BalanceTable<int32_t, T> M::*Table> void SetLevels(M& balance, const BalanceList<T>& records) {
    const BalanceList<T> levels = SortedBy(&T::Level, records);
    ReplaceRecords(balance.*Table, levels, &T::Level);
    // The lowest level isn't checked, so the levels may start at any number. With 1, 2 and 4, the
    // lookup of 3 throws KeyNotFoundException. The table has already been replaced by then.
    for (size_t i = 1; i < levels.size(); ++i) (balance.*Table)[levels[i]->Level - 1]; // throws if a level is missing
}

/// For files with a single record; further records are ignored.
template <class T> void Store(const BalanceFile& file, BalanceRecord<T>& record) { record = file.First<T>(); }
template <class T> void Store(const BalanceFile& file, BalanceList<T>& list) { list = file.GetRecords<T>(); }
// Chosen when LoadInto is given a key. The records are added in file order, without sorting.
template <class K, class T> void Store(const BalanceFile& file, BalanceTable<K, T>& table, K T::*key) {
    table.Clear();
    file.ForEach<T>([&](const auto& record) { table.Add((*record).*key, record); });
}

// The record type that a member holds or a function takes.
template <class T> T RecordTypeIn(const BalanceRecord<T>&);
// These overloads need no body, since they are only named inside decltype to deduce T.
template <class T> T RecordTypeIn(const BalanceList<T>&);
template <class K, class T> T RecordTypeIn(const BalanceTable<K, T>&);
template <class T> T RecordTypeIn(void (*)(M&, const BalanceList<T>&));

/// A file, and the function that stores its records in the balance.
struct LoadStep {
    // A reference, so the info must outlive the step.
    const BalanceFileInfo& FileInfo;
    // A plain function pointer, so the lambdas below can't capture anything. The member, key or
    // function to use has to be a template argument instead.
    void (*Store)(M& balance, const BalanceFile& file);
};
// `Key` is empty for lists and single records, and one member pointer for tables.
// LoadInto<&M::Abilities> calls Store(file, balance.Abilities), whereas the entry for Drakkars
// also passes &DrakkarBalanceDesc::Level.
template <auto Field, auto... Key>
constexpr LoadStep LoadInto{BalanceFileInfoOf<decltype(RecordTypeIn(std::declval<M>().*Field))>,
                            [](M& balance, const BalanceFile& file) { Store(file, balance.*Field, Key...); }};
// For records that need more than copying. The file to read follows from the parameter type of
// `Set`.
template <auto Set, class T = decltype(RecordTypeIn(Set))>
constexpr LoadStep LoadWith{BalanceFileInfoOf<T>,
                            [](M& balance, const BalanceFile& file) { Set(balance, file.GetRecords<T>()); }};

// A new table needs an entry here, or Load never fills it. The order also decides which tables are
// already new when a step fails.
constexpr LoadStep Steps[]{
    LoadInto<&M::BehaviourParams, &BehaviourParamsBalanceDesc::BehaviourType>,
    LoadInto<&M::Abilities>,
    LoadInto<&M::BattleSettings, &BattleSettingsDesc::ArenaType>,
    LoadInto<&M::WeeklyBattleModsSettings>,
    LoadWith<SetBuildingAccess>,
    LoadWith<SetBuildingUpgrades>,
    LoadInto<&M::Characters, &CharacterBalanceDesc::CharacterType>,
    LoadWith<SetCharacterEpisodes>,
    LoadInto<&M::CharacterNames>,
    LoadInto<&M::BotNames>,
    LoadInto<&M::DrakkarHeads>,
    LoadInto<&M::Drakkars, &DrakkarBalanceDesc::Level>,
    LoadInto<&M::GeneralSettings>,
    LoadInto<&M::GreatHallCharacterSettings, &GreatHallCharacterGenerationBalanceDesc::GreatHallLevel>,
    LoadWith<SetLevelGoods>,
    LoadWith<SetRanks>,
    LoadWith<SetRecipes>,
    LoadInto<&M::RobBuildingTypes, &RobBuildingTypeDesc::BuildingType>,
    LoadInto<&M::RobberyTypeChances, &RobberyTypeChanceBalanceDesc::RobbingEventType>,
    LoadInto<&M::LootObjectTypes, &LootObjectTypesDesc::LootType>,
    LoadInto<&M::SmithCosts, &SmithCostBalanceDesc::ID>,
    LoadInto<&M::ScheduleSettings>,
    LoadInto<&M::StartCharacters, &StartCharactersBalanceDesc::CharacterType>,
    LoadInto<&M::TavernCharacterLevelCosts, &TavernCharacterLevelCostBalanceDesc::Level>,
    LoadWith<SetTimeCosts>,
    LoadWith<SetLevels<CharacterLevelDesc, &M::CharacterLevels>>,
    LoadWith<SetLevels<PlayerLevelDesc, &M::PlayerLevels>>,
    LoadInto<&M::BotMetascoreToTrophiesDescs>,
    LoadInto<&M::ResourceConversionRates, &ResourceConversionRateDesc::ResourceConversionPair>,
    LoadInto<&M::TutorialPackageDescs, &TutorialPackageDesc::ID>,
    LoadWith<SetTasks>,
    LoadInto<&M::Rewards, &RewardDesc::ID>,
    LoadInto<&M::PersonalOffers, &PersonalOfferDesc::OfferType>,
    LoadInto<&M::RunescriptRunesCount>,
    LoadInto<&M::VIPStatuses, &VIPStatusDesc::VIPStatus>,
    LoadInto<&M::VIPRings, &VIPRingBalanceDesc::VIPStatus>,
    LoadInto<&M::ObsceneCensorSettings>,
    LoadInto<&M::MatchmakingLevels>,
    LoadInto<&M::NurseryBattleSettings>,
    LoadInto<&M::BotGenerationDifficultySettings>,
    LoadWith<SetCards>,
    LoadInto<&M::TrialCharacters>,
    LoadInto<&M::CharactersDiscounts>,
    LoadWith<SetChallenges>,
    LoadInto<&M::RaidDescs, &RaidBalanceDesc::ID>,
    LoadWith<SetCrafting>,
    LoadInto<&M::KnorrStoreBalanceDesc>,
    LoadInto<&M::SmileyBalanceDesc>,
    LoadWith<SetGlyphs>,
    LoadInto<&M::BattlePass>,
    LoadWith<SetLeagues>,
    LoadInto<&M::DailyRewards>,
    LoadInto<&M::SeasonBalanceDesc>,
    LoadInto<&M::Ads>,
    LoadInto<&M::Replays>,
};
}

BalanceManager::BalanceManager() = default;
BalanceManager::~BalanceManager() = default;

void BalanceManager::Init() {
    // Builds a one-record file in memory for each record type and takes its only record, so the
    // defaults come from the record type itself.
    const auto createDefaults = []<class... T>(BalanceRecord<T>&... records) {
        ((records = base::Make<BalanceFile>(base::RecordTypeOf<T>(), /*count*/ 1)->template First<T>()), ...);
    };
    // Code such as Rules() dereferences these records without a check, so they must exist before
    // the first Load. Records that aren't listed, such as WeeklyBattleModsSettings and
    // LegendaryLeague, are set only by Load.
    createDefaults(GeneralSettings, ScheduleSettings, SeasonBalanceDesc, ObsceneCensorSettings, Ads, Replays, Glyphs,
                   KnorrStoreBalanceDesc, SmileyBalanceDesc, LeagueDesc, BattlePass, ChallengesSettings, DailyRewards);
}

std::vector<BalanceFileInfo> BalanceManager::FileInfos() {
    std::vector<BalanceFileInfo> infos;
    for (const LoadStep& step : Steps) infos.push_back(step.FileInfo);
    return infos;
}

void BalanceManager::Load(const IGameSettingsLoader& loader, const std::filesystem::path& folder) {
    // Reads everything before the first table changes. An exception in this loop leaves the old
    // balance and the caches as they were.
    std::vector<base::Ref<const BalanceFile>> files;
    for (const LoadStep& step : Steps) files.push_back(loader.LoadDescs(step.FileInfo, folder));

    // Results that the lookups have cached.
    m_abilities.Clear();
    // The caches are emptied before the tables change, so no result from the old balance survives
    // even if a step throws.
    m_glyphEffects.Clear();
    for (size_t i = 0; i < files.size(); ++i) {
        try {
            // files[i] was read for Steps[i], so both must be walked with the same index.
            Steps[i].Store(*this, *files[i]);
        } catch (...) {
            // Adds the path of the faulty file and keeps the original exception as the cause. If
            // step 5 fails, steps 0 to 4 have stored new data, step 5 may have stored part of its
            // own, and the later tables are still the old ones.
            throw base::FormatException("Balance file '" + (folder / Steps[i].FileInfo.FileName()).string() +
                                            "' can't be used.",
                                        std::current_exception());
        }
    }
}

}
