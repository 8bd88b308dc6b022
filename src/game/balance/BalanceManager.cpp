#include "game/balance/BalanceManager.h"

#include "base/Action.h"
#include "core/diagnostics/Assert.h"
#include "game/data/balance/GameSettingsLoader.h"
#include "game/village/TaskSettings.h"
#include "logging/AotLog.h"

// How the balance comes from its files into the tables. The lookups are in the other files of this folder.

namespace ZR_Core::Managers {

using Aldermoor::Logging::AotLog;

namespace {
template <class K, class T> void AddAll(BalanceTable<K, T>& table, const BalanceFile<T>& file, K T::* key) {
    table.Clear();
    for (const T& record : file.Records) table.Add(record.*key, file.Share(record));
}

/// Reads the files one after the other, and then stores them in the same order.
class BalanceFiles {
public:
    BalanceFiles(const IGameSettingsLoader& loader, const std::filesystem::path& folder)
        : m_loader(loader), m_folder(folder) {}

    /// `store` takes the file and may change it.
    template <class T, class Store> void Read(Store store) {
        m_steps.push_back(
            {GetBalanceDescFileName<T>(),
             [store, file = base::Make<BalanceFile<T>>(m_loader.LoadDescs<T>(m_folder))] { store(*file); }});
    }
    template <class T> void Read(BalanceList<T>& list) {
        Read<T>([&list](BalanceFile<T>& file) {
            list.Clear();
            for (const T& record : file.Records) list.Add(file.Share(record));
        });
    }
    /// A file for one record; further ones don't count.
    template <class T> void Read(BalanceRecord<T>& only) {
        Read<T>([&only](BalanceFile<T>& file) { only = file.Share(file.Records[0]); });
    }
    template <class K, class T> void Read(BalanceTable<K, T>& table, K T::* key) {
        Read<T>([&table, key](BalanceFile<T>& file) { AddAll(table, file, key); });
    }

    void Store() {
        for (auto& [file, store] : m_steps) {
            try {
                store();
            } catch (...) {
                throw base::FormatException("Balance file '" + (m_folder / file).string() + "' can't be used.",
                                            std::current_exception());
            }
        }
    }

private:
    struct Step {
        std::string File;
        base::Action Store;
    };
    const IGameSettingsLoader& m_loader;
    const std::filesystem::path& m_folder;
    std::vector<Step> m_steps;
};

/// Made when somebody first asks.
template <class K, class V> V& GroupOf(BXDictionary<K, V>& groups, const K& key) {
    V* group = groups.Find(key);
    return group ? *group : groups.Add(key, V());
}

/// Levels follow each other without a gap.
template <class T> auto StoreLevels(BalanceTable<int32_t, T>& table) {
    return [&table](BalanceFile<T>& file) {
        std::ranges::sort(file.Records, {}, &T::Level);
        AddAll(table, file, &T::Level);
        for (size_t i = 1; i < file.Records.size(); ++i)
            if (const int32_t before = file.Records[i].Level - 1; before != file.Records[i - 1].Level)
                throw base::KeyNotFoundException("Level " + std::to_string(before) + " is missing.");
    };
}

/// The league with the highest bound, or null.
template <class Leagues> auto* Highest(Leagues& leagues) {
    const auto found =
        std::ranges::max_element(leagues, {}, [](const ILeagueSettings& league) { return league.Value.MaxCount; });
    return found == leagues.end() ? nullptr : &*found;
}
}

BalanceManager::BalanceManager() = default;
BalanceManager::~BalanceManager() = default;

void BalanceManager::Init() {
    const auto makeNew = [](auto&... records) { ((records = Share(std::remove_cvref_t<decltype(*records)>())), ...); };
    makeNew(GeneralSettings, ScheduleSettings, SeasonBalanceDesc, ObsceneCensorSettings, Ads, Replays, Glyphs,
            KnorrStoreBalanceDesc, SmileyBalanceDesc, LeagueDesc, BattlePass, ChallengesSettings, DailyRewards);
}

void BalanceManager::Load(const IGameSettingsLoader& loader, const std::filesystem::path& folder) {
    BalanceFiles files(loader, folder);
    files.Read(BehaviourParams, &BehaviourParamsBalanceDesc::BehaviourType);
    files.Read(Abilities);
    files.Read(BattleSettings, &BattleSettingsDesc::ArenaType);
    files.Read(WeeklyBattleModsSettings);
    files.Read<BuildingAccessDesc>([this](const auto& file) {
        VillageBuildingAccess.Clear();
        for (const auto& building : file.Records)
            VillageBuildingAccess.Set(building.BuildingType, file.Share(building));
    });
    files.Read<BuildingUpgradeDesc>([this](const auto& file) { SetBuildingUpgrades(file); });
    files.Read(Characters, &CharacterBalanceDesc::CharacterType);
    files.Read<CharacterEpisodeBalanceDesc>([this](const auto& file) { SetCharacterEpisodes(file); });
    files.Read(CharacterNames);
    files.Read(BotNames);
    files.Read(DrakkarHeads);
    files.Read(Drakkars, &DrakkarBalanceDesc::Level);
    files.Read(GeneralSettings);
    files.Read(GreatHallCharacterSettings, &GreatHallCharacterGenerationBalanceDesc::GreatHallLevel);
    files.Read<LevelGoodsDesc>([this](const auto& file) {
        LevelGoods.Clear();
        for (const auto& goods : file.Records)
            GroupOf(LevelGoods, goods.ArenaType).Add(goods.BattleLevel, file.Share(goods));
    });
    files.Read<RankDesc>([this](auto& file) {
        std::ranges::sort(file.Records, {}, &RankDesc::MinLevel);
        AddAll(Ranks, file, &RankDesc::ID);
    });
    files.Read<RecipeDesc>([this](const auto& file) { SetRecipes(file); });
    files.Read(RobBuildingTypes, &RobBuildingTypeDesc::BuildingType);
    files.Read(RobberyTypeChances, &RobberyTypeChanceBalanceDesc::RobbingEventType);
    files.Read(LootObjectTypes, &LootObjectTypesDesc::LootType);
    files.Read(SmithCosts, &SmithCostBalanceDesc::ID);
    files.Read(ScheduleSettings);
    files.Read(StartCharacters, &StartCharactersBalanceDesc::CharacterType);
    files.Read(TavernCharacterLevelCosts, &TavernCharacterLevelCostBalanceDesc::Level);
    files.Read<TimeCostDesc>([this](auto& file) {
        std::ranges::sort(file.Records, {}, &TimeCostDesc::EndTime);
        TimeCosts.Clear();
        for (const auto& cost : file.Records) GroupOf(TimeCosts, cost.TimeType).Add(file.Share(cost));
    });
    files.Read<CharacterLevelDesc>(StoreLevels(CharacterLevels));
    files.Read<PlayerLevelDesc>(StoreLevels(PlayerLevels));
    files.Read(BotMetascoreToTrophiesDescs);
    files.Read(ResourceConversionRates, &ResourceConversionRateDesc::ResourceConversionPair);
    files.Read(TutorialPackageDescs, &TutorialPackageDesc::ID);
    files.Read<TaskDesc>([this](const auto& file) { SetTasks(file); });
    files.Read(Rewards, &RewardDesc::ID);
    files.Read(PersonalOffers, &PersonalOfferDesc::OfferType);
    files.Read(RunescriptRunesCount);
    files.Read(VIPStatuses, &VIPStatusDesc::VIPStatus);
    files.Read(VIPRings, &VIPRingBalanceDesc::VIPStatus);
    files.Read(ObsceneCensorSettings);
    files.Read(MatchmakingLevels);
    files.Read(NurseryBattleSettings);
    files.Read(BotGenerationDifficultySettings);
    files.Read<CardSettingsDesc>([this](const auto& file) { SetCards(file); });
    files.Read(TrialCharacters);
    files.Read(CharactersDiscounts);
    files.Read<ChallengesSettingsDesc>([this](const auto& file) {
        ChallengesSettings = file.Share(file.Records[0]);
        Challenges.Clear();
        for (const ChallengeBalanceDesc& challenge : ChallengesSettings->ChallengeDescs)
            Challenges.Add(challenge.ID, PartOf(ChallengesSettings, &challenge));
    });
    files.Read(RaidDescs, &RaidBalanceDesc::ID);
    files.Read<EquipmentCraftingDesc>([this](const auto& file) { SetCrafting(file); });
    files.Read(KnorrStoreBalanceDesc);
    files.Read(SmileyBalanceDesc);
    files.Read<GlyphsBalanceDesc>([this](const auto& file) { SetGlyphs(file); });
    files.Read(BattlePass);
    files.Read<LeagueBalanceDesc>([this](auto& file) { SetLeagues(file); });
    files.Read(DailyRewards);
    files.Read(SeasonBalanceDesc);
    files.Read(Ads);
    files.Read(Replays);

    m_abilities.Clear();
    m_glyphEffects.Clear();
    files.Store();
}

void BalanceManager::SetBuildingUpgrades(const BalanceFile<BuildingUpgradeDesc>& file) {
    VillageBuildingUpgrades.Clear();
    BXDictionary<VillageBuildingType, BXList<int32_t>> levelsByBuilding;
    for (const BuildingUpgradeDesc& upgrade : file.Records) {
        GroupOf(VillageBuildingUpgrades, upgrade.BuildingType).Add(file.Share(upgrade));
        GroupOf(levelsByBuilding, upgrade.BuildingType).Add(upgrade.Level);
    }
    for (auto& [building, levels] : levelsByBuilding) {
        std::ranges::sort(levels);
        for (size_t i = 1; i < levels.size(); ++i) {
            if (levels[i] == levels[i - 1])
                throw base::ArgumentException(base::Format("{0} has level {1} twice.", building, levels[i]));
            if (levels[i] - 1 != levels[i - 1])
                AotLog::Error(
                    base::Format("Building upgrades {0} not contains level {1}!", building, levels[i - 1] + 1));
        }
    }
}

void BalanceManager::SetCharacterEpisodes(const BalanceFile<CharacterEpisodeBalanceDesc>& file) {
    AddAll(CharacterEpisodes, file, &CharacterEpisodeBalanceDesc::EpisodeID);
    BXList<CharacterEpisodeBalanceDesc> episodes = file.Records;
    std::ranges::sort(episodes, {}, &CharacterEpisodeBalanceDesc::EpisodeID);
    BXDictionary<PremiumCharacterType, int32_t> counts;
    EpisodeNumberToComicsNumberMap.Clear();
    for (const CharacterEpisodeBalanceDesc& episode : episodes)
        EpisodeNumberToComicsNumberMap.Add(episode.EpisodeID, ++GroupOf(counts, episode.CharacterType));
}

void BalanceManager::SetRecipes(const BalanceFile<RecipeDesc>& file) {
    AddAll(AllRecipes, file, &RecipeDesc::ID);
    CraftingRecipes.Clear();
    DefaultRecipes.Clear();
    RankedCraftingRecipes.Clear();
    DefaultEquipmentID.Clear();
    for (const auto& [id, recipe] : AllRecipes) {
        if (!recipe->DefaultItem) {
            CraftingRecipes.Add(id, recipe);
            GroupOf(RankedCraftingRecipes, recipe->Rank).Add(recipe);
            continue;
        }
        DefaultRecipes.Add(id, recipe);
        for (const CharacterViewType character : GetCharacterViewTypes(recipe->CharacterViewTypes)) {
            auto& items = GroupOf(DefaultEquipmentID, character);
            if (const int32_t* other = items.Find(recipe->ItemType))
                AotLog::Warning(base::Format("Failed adding dafault {0} for character {1}, that already has default "
                                             "{2} with id {3}, but there should be only 1!",
                                             id, character, recipe->ItemType, *other));
            else
                items.Add(recipe->ItemType, id);
        }
    }
}

void BalanceManager::SetTasks(const BalanceFile<TaskDesc>& file) {
    GeneralTaskDescs.Clear();
    DailyTaskDescs.Clear();
    NotificationTaskDescs.Clear();
    for (const TaskDesc& task : file.Records) {
        const TaskType type = task.TaskType();
        if (IsDailyTask(type))
            GroupOf(DailyTaskDescs, dynamic_cast<const DailyTaskSettings&>(*task.AdditionalSettings).Quality)
                .Add(task.ID, file.Share(task));
        else if (IsGeneralTask(type))
            GeneralTaskDescs.Add(task.ID, file.Share(task));
        else if (IsNotificationTask(type))
            NotificationTaskDescs.Add(task.ID, file.Share(task));
        else
            BX::Core::Assert::Throw("Unknown task type " + base::EnumText(type));
    }
}

void BalanceManager::SetCards(const BalanceFile<CardSettingsDesc>& file) {
    CardsSettings.Clear();
    CardsSettingsByQuality.Clear();
    for (const CardQuality quality : base::EnumValues<CardQuality>()) CardsSettingsByQuality.Add(quality, {});
    for (const CardSettingsDesc& card : file.Records) {
        CardsSettings.Add(file.Share(card));
        for (auto& [quality, cards] : CardsSettingsByQuality)
            if (card.Qualities.ContainsKey(quality)) cards.Add(file.Share(card));
    }
}

void BalanceManager::SetCrafting(const BalanceFile<EquipmentCraftingDesc>& file) {
    CraftingTimes.Clear();
    CraftingCosts.Clear();
    for (const EquipmentCraftingDesc& crafting : file.Records) {
        for (const auto& [rank, times] : crafting.CraftingTimeByRank)
            for (const auto& [quality, time] : times.CraftingTimeByQuality)
                GroupOf(GroupOf(CraftingTimes, crafting.CraftingType), quality).Add(rank, time);
        GroupOf(CraftingCosts, crafting.CraftingType).AddRange(crafting.CraftingCostByRank);
    }
}

void BalanceManager::SetGlyphs(const BalanceFile<GlyphsBalanceDesc>& file) {
    Glyphs = file.Share(file.Records[0]);
    GlyphTypes.Clear();
    for (const auto& [activity, settings] : Glyphs->GlyphsActivityBalanceDesc) {
        BXList<CharacterEffectType>& types = GlyphTypes.Add(activity, {});
        for (const GlyphTypeDesc& glyph : settings.Glyphs)
            if (!types.Contains(glyph.ID())) types.Add(glyph.ID());
    }
}

void BalanceManager::SetLeagues(BalanceFile<LeagueBalanceDesc>& file) {
    LeagueDesc = file.Share(file.Records[0]);
    LeagueSettingsDesc* legendary = Highest(file.Records[0].LeaguesSettings);
    if (!legendary) throw base::FormatException("There is no league.");
    legendary->Legendary = true;
    LegendaryLeague = PartOf(LeagueDesc, legendary);
    LastNoviceLeague = PartOf(LeagueDesc, Highest(LeagueDesc->NewPlayerBattles));

    BattleLevels.Clear();
    const auto add = [this](const ILeagueSettings& league) {
        BattleLevels.Add(league.Number, PartOf(LeagueDesc, &league.BattleSettings));
    };
    LeagueDesc->LeaguesSettings.ForEach(add);
    LeagueDesc->NewPlayerBattles.ForEach(add);
}

}
