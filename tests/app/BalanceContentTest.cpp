#include "base/File.h"
#include "base/Format.h"
#include "base/RecordJson.h"
#include "core/utils/TextManagerUtils.h"
#include "engine/device/Folders.h"
#include "game/balance/BalanceManager.h"
#include "game/data/balance/BattlePass.h"
#include "game/data/balance/Battles.h"
#include "game/data/balance/Cards.h"
#include "game/data/balance/Challenges.h"
#include "game/data/balance/GameSettingsLoader.h"
#include "game/data/balance/GeneralSettings.h"
#include "game/data/balance/Leagues.h"
#include "game/data/balance/Texts.h"
#include "game/data/records/Ads.h"
#include "game/data/records/PlayerRecords.h"
#include "game/data/records/Tutorial.h"
#include "game/village/TaskSettings.h"
#include "logging/RecordingSink.h"

#include <gmock/gmock.h>

namespace ZR_Core {
namespace {

using base::AnyRecord;
using base::EnumText;
using base::EnumValues;
using base::Format;
using base::ValueKind;
using base::ValueType;

/// Finds every mistake in the balance, and names each with its file and member.
class BalanceContent : public testing::Test, protected base::IDesign {
protected:
    /// Also reports members that a record lacks.
    template <class T> BXList<T> Read() {
        m_file = GetBalanceDescFileName<T>();
        BXList<T> records;
        const std::string text = base::ReadTextFile(engine::Folders::Content / "balance" / m_file);
        base::ReadJson(text, base::ValueTypeOf<BXList<T>>, &records, {.Design = this}, base::JsonSource::Machine);
        return records;
    }
    template <class T> T ReadFirst() {
        const BXList<T> records = Read<T>();
        Expect<T>(!records.empty(), "needs a record");
        return records.empty() ? T() : records[0];
    }

    /// Names the file of T.
    template <class T> void Expect(bool isRight, const std::string& mistake) {
        if (!isRight) Mistakes.push_back(GetBalanceDescFileName<T>() + ": " + mistake);
    }
    template <class T> void ExpectKnown(const auto& keys, const auto& key, const std::string& where) {
        bool isKnown;
        if constexpr (requires { keys.ContainsKey(key); })
            isKnown = keys.ContainsKey(key);
        else
            isKnown = keys.contains(key);
        Expect<T>(isKnown, TextOf(key) + " is missing, which " + where + " needs");
    }
    /// The key of each record, which no other has.
    template <class T, class Key> auto KeysOf(const BXList<T>& records, Key key) {
        std::set<std::decay_t<std::invoke_result_t<Key, const T&>>> keys;
        for (const T& record : records)
            Expect<T>(keys.insert(std::invoke(key, record)).second,
                      TextOf(std::invoke(key, record)) + " is there twice");
        return keys;
    }
    /// From 1 on without a gap.
    template <class T> void ExpectLevels(const std::set<int32_t>& levels, int32_t last) {
        Expect<T>(levels.size() == static_cast<size_t>(last) && *levels.begin() == 1 && *levels.rbegin() == last,
                  Format("needs levels 1 to {0}", last));
    }
    template <class T> void ExpectAbove0(const auto& record, std::initializer_list<const char*> members) {
        for (const char* name : members) {
            const base::Member& member = *record.AsRecord().Type.FindMember(name);
            member.Get(&record, [&](const void* value) {
                base::UseNumber(member.Type->Kind, const_cast<void*>(value),
                                [&](auto& number) { Expect<T>(number > 0, std::string(name) + " must be above 0"); });
            });
        }
    }

    /// Calls found(const T& record, const std::string& where) for each T in the value, wherever it stands.
    template <class T, class F>
    static void ForEach(const ValueType& type, const void* value, const std::string& where, const F& found) {
        if (type.Kind == ValueKind::Record) {
            const AnyRecord record = type.Record(value);
            if (&record.Type == &base::RecordTypeOf<T>()) found(*static_cast<const T*>(record.Object), where);
            for (const base::Member& member : record.Type.Members())
                member.Get(record.Object, [&](const void* part) {
                    ForEach<T>(*member.Type, part, where + "." + std::string(member.JsonName), found);
                });
        } else if (type.Kind == ValueKind::Holder) {
            if (const void* held = type.Holder->Get(value)) ForEach<T>(*type.Item, held, where, found);
        } else if (type.Container) {
            int32_t index = 0;
            type.Each(value, [&](const void*, const void* item) {
                ForEach<T>(*type.Item, item, Format("{0}[{1}]", where, index++), found);
            });
        }
    }

    template <class K> static std::string TextOf(const K& key) {
        if constexpr (std::is_enum_v<K>)
            return EnumText(key);
        else if constexpr (std::is_convertible_v<K, std::string>)
            return key;
        else
            return std::to_string(key);
    }

    void TearDown() override { EXPECT_THAT(Mistakes, testing::IsEmpty()); }

    std::vector<std::string> Mistakes;

private:
    void Refer(const base::ReferenceAccess&, void*, std::string_view text) override {
        throw base::JsonException("\"" + std::string(text) + "\" names no object.");
    }
    void Report(std::string mistake) override { Mistakes.push_back(m_file + mistake); }

    std::string m_file;
};

TEST_F(BalanceContent, LoadsWithoutALineInTheLog) {
    const Aldermoor::Logging::RecordedLog log;
    Managers::BalanceManager::Instance().Load(GameSettingsLoader(), engine::Folders::Content / "balance");
    for (const auto& event : log.Sink->Events) Mistakes.push_back(event.RenderMessage());
    Managers::BalanceManager::FreeInstance();
}

TEST_F(BalanceContent, HeroesHaveTheirAbilitiesAndEquipment) {
    const auto characters = Read<CharacterBalanceDesc>();
    const auto types = KeysOf(characters, &CharacterBalanceDesc::CharacterType);
    std::set<std::pair<CharacterEffectType, int32_t>> abilities;
    for (const AbilityDesc& ability : Read<AbilityDesc>()) {
        abilities.insert({ability.AbilityType(), ability.Level});
        Expect<AbilityDesc>(ability.Cooldown > 0, EnumText(ability.AbilityType()) + " needs a cooldown");
    }
    for (const CharacterViewType type : EnumValues<CharacterViewType>())
        if (!IsSecondary(type)) ExpectKnown<CharacterBalanceDesc>(types, type, "the game");

    const auto recipes = Read<RecipeDesc>();
    KeysOf(recipes, &RecipeDesc::ID);
    const int32_t odds = ReadFirst<GeneralSettingsDesc>().BotGeneratorItemRankOdds;
    const auto canWear = [&](CharacterViewType type, EquipmentItemType item, int32_t from, int32_t to, bool isDefault) {
        return recipes.Exists([&](const RecipeDesc& recipe) {
            return recipe.ItemType == item && recipe.Rank >= from && recipe.Rank <= to &&
                   (recipe.DefaultItem || !isDefault) &&
                   (recipe.CharacterViewTypes & ToCharacterViewTypeFlag(type)) != CharacterViewTypeFlag{};
        });
    };
    for (const CharacterBalanceDesc& character : characters) {
        const std::string name = EnumText(character.CharacterType);
        ExpectAbove0<CharacterBalanceDesc>(character, {"BaseHealth", "BaseDamage"});
        for (const auto ability : {character.Ability1, character.Ability2, character.Fatality})
            for (const int32_t level : {1, 2})
                Expect<AbilityDesc>(IsNPC(character.CharacterType) ? ability == CharacterEffectType::None
                                                                   : abilities.contains({ability, level}),
                                    Format("{0} of {1} at level {2}", EnumText(ability), name, level));
        if (IsNPC(character.CharacterType)) continue;
        using enum EquipmentItemType;
        for (const auto item : {RightWeapon, LeftWeapon, Chest, Helmet}) {
            if (item == LeftWeapon && character.LeftWeaponType == WeaponType::Number) continue;
            Expect<RecipeDesc>(canWear(character.CharacterType, item, 1, 1, true),
                               name + " has no default " + EnumText(item));
            for (const RankDesc& rank : Read<RankDesc>())
                Expect<RecipeDesc>(canWear(character.CharacterType, item, rank.ID - odds, rank.ID, false),
                                   Format("{0} has no {1} of rank {2}", name, EnumText(item), rank.ID));
        }
    }
}

TEST_F(BalanceContent, EverythingCanBeMade) {
    std::map<EquipmentCraftingType, EquipmentCraftingDesc> crafting;
    for (const EquipmentCraftingDesc& desc : Read<EquipmentCraftingDesc>()) crafting[desc.CraftingType] = desc;
    for (const RecipeDesc& recipe : Read<RecipeDesc>()) {
        const std::string name = std::to_string(recipe.ID);
        Expect<RecipeDesc>(!recipe.Materials.empty() && recipe.MainMaterialQuality() == MaterialQuality::Any,
                           name + " needs a main material of quality Any");
        Expect<RecipeDesc>(recipe.ResourceItemType != ResourceItemType::Undefined, name + " needs a ResourceItemType");
        const EquipmentCraftingDesc& cost = crafting[recipe.CraftingType];
        const CraftingTimePerQuality* times = cost.CraftingTimeByRank.Find(recipe.Rank);
        Expect<EquipmentCraftingDesc>(times && times->CraftingTimeByQuality.Count() == 3 &&
                                          cost.CraftingCostByRank.ContainsKey(recipe.Rank),
                                      Format("{0} of rank {1}", EnumText(recipe.CraftingType), recipe.Rank));
    }

    std::map<TimeCostType, int32_t> points, lastTime;
    for (const TimeCostDesc& cost : Read<TimeCostDesc>()) {
        Expect<TimeCostDesc>(cost.EndTime > lastTime[cost.TimeType], EnumText(cost.TimeType) + " must rise");
        lastTime[cost.TimeType] = cost.EndTime;
        ++points[cost.TimeType];
    }
    for (const TimeCostType type : EnumValues<TimeCostType>())
        Expect<TimeCostDesc>(points[type] > 1, EnumText(type) + " needs two points");
    ExpectLevels<SmithCostBalanceDesc>(KeysOf(Read<SmithCostBalanceDesc>(), &SmithCostBalanceDesc::ID), 4);
    Expect<ResourceConversionRateDesc>(ReadFirst<ResourceConversionRateDesc>().PiecewiseLinearDesc.Points.Count() > 1,
                                       "needs two points");

    const auto runes = Read<RunescriptRunesCountDesc>();
    const auto glyphs = ReadFirst<GlyphsBalanceDesc>().GlyphsActivityBalanceDesc;
    for (const GlyphActivity activity : EnumValues<GlyphActivity>()) {
        Expect<RunescriptRunesCountDesc>(
            runes.Exists([&](const auto& desc) { return desc.Activity == activity && desc.Counts.Count() == 3; }),
            EnumText(activity) + " needs all runes");
        for (const GlyphTypeDesc& glyph : glyphs[activity].Glyphs)
            Expect<GlyphsBalanceDesc>(glyph.LevelsCount > 0 && ToGlyphActivity(glyph.ID()) == activity,
                                      EnumText(glyph.ID()) + " needs levels and the right activity");
    }
}

TEST_F(BalanceContent, LevelsAndRangesHaveNoGaps) {
    const auto drakkars = Read<DrakkarBalanceDesc>();
    const int32_t top = drakkars.Last().MaxCharacterLevel;
    ExpectLevels<DrakkarBalanceDesc>(KeysOf(drakkars, &DrakkarBalanceDesc::Level), 3);
    ExpectLevels<CharacterLevelDesc>(KeysOf(Read<CharacterLevelDesc>(), &CharacterLevelDesc::Level), top);
    ExpectLevels<PlayerLevelDesc>(KeysOf(Read<PlayerLevelDesc>(), &PlayerLevelDesc::Level), 10);
    const auto hire = Read<TavernCharacterLevelCostBalanceDesc>();
    ExpectLevels<TavernCharacterLevelCostBalanceDesc>(KeysOf(hire, &TavernCharacterLevelCostBalanceDesc::Level), top);
    std::map<VillageBuildingType, std::set<int32_t>> upgrades;
    for (const BuildingUpgradeDesc& upgrade : Read<BuildingUpgradeDesc>()) {
        upgrades[upgrade.BuildingType].insert(upgrade.Level);
        ExpectAbove0<BuildingUpgradeDesc>(upgrade, {"UpgradeTime"});
    }
    for (const auto& [building, levels] : upgrades) ExpectLevels<BuildingUpgradeDesc>(levels, 2);
    Expect<CharacterLevelDesc>(Read<CharacterLevelDesc>()[0].NeededValor == 0, "level 1 needs nothing");
    Expect<PlayerLevelDesc>(Read<PlayerLevelDesc>()[0].NeededPoints == 0, "level 1 needs nothing");
    Expect<VIPStatusDesc>(Read<VIPStatusDesc>()[0].VIPPointsCount == 0, "the first status needs nothing");

    const auto general = ReadFirst<GeneralSettingsDesc>();
    const auto halls = Read<GreatHallCharacterGenerationBalanceDesc>();
    ExpectLevels<GreatHallCharacterGenerationBalanceDesc>(
        KeysOf(halls, &GreatHallCharacterGenerationBalanceDesc::GreatHallLevel),
        general.GreatHallVillageLevelRequirements.Count());

    const auto league = ReadFirst<LeagueBalanceDesc>();
    ExpectAbove0<LeagueBalanceDesc>(league, {"TrophiesK"});
    int32_t trophies = 0, metascore = 0;
    for (const LeagueSettingsDesc& settings : league.LeaguesSettings) {
        Expect<LeagueBalanceDesc>(settings.Value.MinCount == std::exchange(trophies, settings.Value.MaxCount),
                                  Format("Trophies of league {0}", settings.Number));
        Expect<LeagueBalanceDesc>(settings.Metascore.MinCount == std::exchange(metascore, settings.Metascore.MaxCount),
                                  Format("Metascore of league {0}", settings.Number));
    }
    Expect<LeagueBalanceDesc>(trophies <= general.TrophiesCalculator.T3, "nobody has so many trophies");
}

TEST_F(BalanceContent, EveryBattleHasItsRulesAndGoods) {
    const auto arenas = Read<BattleSettingsDesc>();
    for (const ArenaType arena : EnumValues<ArenaType>())
        ExpectKnown<BattleSettingsDesc>(KeysOf(arenas, &BattleSettingsDesc::ArenaType), arena, "the game");
    for (const BattleSettingsDesc& settings : arenas) {
        Expect<BattleSettingsDesc>((settings.WinCondition & WinCondition::ByScoreWhenTimeIsUp) != WinCondition{},
                                   EnumText(settings.ArenaType) + " never ends by time");
        ExpectAbove0<BattleSettingsDesc>(settings, {"BattleTime", "RespawnTime", "RespawnTimeWithoutDrakar",
                                                    "TimeToStartBattle", "DetectDistance", "RobBuildingDistance",
                                                    "RobbingTime", "RotateDistance", "FlyTime"});
        ExpectAbove0<BattleSettingsDesc>(settings.InteractDistances,
                                         {"CharacterCharacter", "CharacterFireplace", "CharacterKey",
                                          "CharacterKeygate", "CharacterTargetPoint", "CharacterBreakable",
                                          "CharacterDrakar", "CharacterGraal"});
        ExpectAbove0<BattleSettingsDesc>(settings.ActionScoreValues, {"HitValidTime"});
        Expect<BattleSettingsDesc>(settings.ActionScoreValues.NeutralPersonKill.Count() == 5, "NeutralPersonKill");
    }
    for (const BattleModsArenaDesc& week : ReadFirst<WeeklyBattleModsSettingsDesc>().WeeklyMaps)
        ExpectKnown<WeeklyBattleModsSettingsDesc>(KeysOf(arenas, &BattleSettingsDesc::ArenaType), week.ArenaType,
                                                  "a week");

    const auto league = ReadFirst<LeagueBalanceDesc>();
    BXList<int32_t> numbers = league.LeaguesSettings.ConvertAll([](const auto& settings) { return settings.Number; });
    for (const auto& settings : league.NewPlayerBattles) numbers.Add(settings.Number);
    Expect<LeagueBalanceDesc>(std::set<int32_t>(numbers.begin(), numbers.end()).size() == numbers.size(),
                              "a Number is there twice");
    const auto goods = Read<LevelGoodsDesc>();
    const auto levels = KeysOf(goods, [](const LevelGoodsDesc& level) {
        return EnumText(level.ArenaType) + std::to_string(level.BattleLevel);
    });
    for (const ArenaType arena : EnumValues<ArenaType>())
        for (const int32_t number : numbers)
            ExpectKnown<LevelGoodsDesc>(levels, EnumText(arena) + std::to_string(number), "a league");

    const auto buildings = Read<RobBuildingTypeDesc>();
    Expect<RobBuildingTypeDesc>(KeysOf(buildings, &RobBuildingTypeDesc::BuildingType).size() == 6,
                                "needs each building");
    for (const LevelGoodsDesc& level : goods)
        for (const RobBuildingTypeDesc& building : buildings) {
            const std::string name = EnumText(building.BuildingType);
            for (const auto& [quality, count] : level.LootInBuildingsCount.Materials)
                ExpectKnown<RobBuildingTypeDesc>(building.LootRandomizingWeights.Materials, quality, name);
            for (const auto& [rune, count] : level.LootInBuildingsCount.Runes)
                ExpectKnown<RobBuildingTypeDesc>(building.LootRandomizingWeights.Runes, rune, name);
            for (const auto& [guard, count] : level.GuardsInBuildingsCount)
                ExpectKnown<RobBuildingTypeDesc>(building.GuardsRandomizingWeights, guard, name);
        }
    for (const RobberyTypeChanceBalanceDesc& chances : Read<RobberyTypeChanceBalanceDesc>())
        Expect<RobberyTypeChanceBalanceDesc>(chances.GetMaxChanceValue() >= 0, "all chances are 0");
}

TEST_F(BalanceContent, RewardsGiveWhatExists) {
    std::set<std::pair<int32_t, CardQuality>> cards;
    const auto cardSettings = Read<CardSettingsDesc>();
    KeysOf(cardSettings, &CardSettingsDesc::ID);
    for (const CardSettingsDesc& card : cardSettings)
        for (const auto& [quality, settings] : card.Qualities) cards.insert({card.ID, quality});
    Expect<CardSettingsDesc>(cards.size() == 15, "needs 5 cards in 3 qualities");

    const auto check = [&]<class T>(const BXList<T>& records) {
        ForEach<RewardDesc>(
            base::ValueTypeOf<BXList<T>>, &records, "", [&](const RewardDesc& reward, const std::string& where) {
                const auto* card = dynamic_cast<const CardsRewardDesc*>(reward.BalanceDesc.Get());
                Expect<T>(!card || cards.contains({card->SettingsID, card->Quality}),
                          where + " gives a card that doesn't exist");
                const auto* choice = dynamic_cast<const ChoiceRewardDesc*>(reward.BalanceDesc.Get());
                Expect<T>(choice || reward.Type() == RewardType::ComicsEpisode || reward.RewardCount() > 0,
                          where + " gives nothing");
            });
    };
    const auto rewards = Read<RewardDesc>();
    check(rewards);
    check(Read<LeagueBalanceDesc>());
    check(Read<BattlePassBalanceDesc>());
    check(Read<TaskDesc>());
    check(Read<TutorialPackageDesc>());
    check(Read<DailyRewardsBalanceDesc>());
    check(Read<WeeklyBattleModsSettingsDesc>());

    const auto ids = KeysOf(rewards, &RewardDesc::ID);
    const auto challenges = ReadFirst<ChallengesSettingsDesc>();
    std::set<int32_t> challengeIDs;
    for (const ChallengeBalanceDesc& challenge : challenges.ChallengeDescs) {
        const std::string name = Format("challenge {0}", challenge.ID);
        Expect<ChallengesSettingsDesc>(challengeIDs.insert(challenge.ID).second, name + " is there twice");
        for (const auto& given : {challenge.ChampionReward, challenge.GuaranteedReward})
            for (const auto& [place, rewardIDs] : given)
                for (const int32_t id : rewardIDs) ExpectKnown<RewardDesc>(ids, id, name);
        ExpectKnown<ChallengesSettingsDesc>(challenges.TokensSettingsDescs, challenge.TokensSettingsID, name);
    }
    // The end of each season and the start of the next one are a second apart, whatever the year.
    const auto& seasons = challenges.CommonSettings.HallOfGlorySeasonsPeriods;
    for (const auto& [season, period] : seasons) {
        const auto dayAndTime = [](base::DateTime date) {
            return date.ToString().substr(0, 5) + date.ToString().substr(10);
        };
        const base::DateTime next = period.Finish.AddSeconds(1);
        Expect<ChallengesSettingsDesc>(
            std::ranges::any_of(seasons,
                                [&](const auto& other) { return dayAndTime(other.Value.Start) == dayAndTime(next); }),
            "no season follows " + EnumText(season));
    }
}

TEST_F(BalanceContent, TasksAndTutorialsLeadToEachOther) {
    std::set<std::pair<int32_t, int32_t>> screens;
    const auto packages = Read<TutorialPackageDesc>();
    const auto tutorials = KeysOf(packages, &TutorialPackageDesc::ID);
    for (const TutorialPackageDesc& package : packages) {
        const std::string name = Format("tutorial {0}", package.ID);
        for (const TutorialScreenDesc& screen : package.TutorialScreenDescs) {
            screens.insert({package.ID, screen.ID});
            if (screen.NextID != -1) ExpectKnown<TutorialPackageDesc>(package.TutorialScreenDict, screen.NextID, name);
        }
        ExpectKnown<TutorialPackageDesc>(package.TutorialScreenDict, package.StartScreenID, name);
    }
    for (const int32_t id : {5, 19, 21, 27, 30}) ExpectKnown<TutorialPackageDesc>(tutorials, id, "the game");
    for (const BuildingAccessDesc& access : Read<BuildingAccessDesc>())
        Expect<BuildingAccessDesc>(screens.contains({access.TutorialPackageID, access.TutorialScreenID}),
                                   EnumText(access.BuildingType));

    const auto tasks = Read<TaskDesc>();
    const auto ids = KeysOf(tasks, &TaskDesc::ID);
    std::map<DailyTaskQualityType, int32_t> daily;
    for (const TaskDesc& task : tasks) {
        const std::string name = Format("task {0}", task.ID);
        ExpectAbove0<TaskDesc>(task, {"GoalScore"});
        Expect<TaskDesc>(!task.RewardsWeight.empty(), name + " gives nothing");
        for (const int32_t tutorial : task.RequiredTutorials)
            ExpectKnown<TutorialPackageDesc>(tutorials, tutorial, name);
        for (const auto& group : task.RequiredTasks)
            for (const int32_t id : group) ExpectKnown<TaskDesc>(ids, id, name);
        if (const auto* settings = dynamic_cast<const DailyTaskSettings*>(task.AdditionalSettings.Get()))
            ++daily[settings->Quality];
    }
    for (const TutorialPackageDesc& package : packages)
        if (package.RequiredTask != -1)
            ExpectKnown<TaskDesc>(ids, package.RequiredTask, Format("tutorial {0}", package.ID));

    // Tasks of the last days don't come again.
    const auto general = ReadFirst<GeneralSettingsDesc>();
    for (const DailyTaskQualityDesc& row : general.DailyTaskQuality)
        for (const DailyTaskQualityDesc& premium : general.PremiumBattlePassTaskQuality)
            for (const DailyTaskQualityType quality : EnumValues<DailyTaskQualityType>()) {
                const auto drawn =
                    std::ranges::count(row.QualityTypes, quality) + std::ranges::count(premium.QualityTypes, quality);
                Expect<TaskDesc>(daily[quality] >= drawn * (general.CountNotAvalibleDailyTask + 1),
                                 "needs more daily tasks: " + EnumText(quality));
            }
}

TEST_F(BalanceContent, GeneralSettingsCoverEveryCase) {
    const auto general = ReadFirst<GeneralSettingsDesc>();
    ExpectAbove0<GeneralSettingsDesc>(
        general, {"CollectLootRadius", "CollectThorHammerRadius", "ThorHammerCooldownTime", "TorchCooldownTime",
                  "TorchAliveTime", "FightModeDistanceEnter", "TorchThrowDistance", "TorchSectorRange",
                  "BaseSpringboardTime", "MinSpringboardTime", "SpringboardJumpHeight", "MaxChestsCount"});
    const auto expect = [&](bool isRight, const char* member) { Expect<GeneralSettingsDesc>(isRight, member); };
    expect(general.FightModeDistanceLeave > general.FightModeDistanceEnter, "FightModeDistanceLeave");
    expect(general.PremiumSilverModifier >= 1, "PremiumSilverModifier");
    const BattleLootCoefficientsDesc& loot = general.BattleLootCoefficientsByBotsCount;
    for (const auto& coefficients : {loot.Silver, loot.Gold, loot.Materials, loot.Runes})
        for (int32_t bots = 0; bots <= 6; ++bots) ExpectKnown<GeneralSettingsDesc>(coefficients, bots, "loot");
    expect(general.SmithyLevelsForMaterialQualities.Count() == 3, "SmithyLevelsForMaterialQualities");
    expect(general.MaterialMetascoreCoefficient.Count() == 3, "MaterialMetascoreCoefficient");
    expect(general.PointsForOpenChests.Count() == general.MaxChestsCount, "PointsForOpenChests");
    for (const LeagueSettingsDesc& league : ReadFirst<LeagueBalanceDesc>().LeaguesSettings)
        expect(general.ChestsDesc.ContainsKey(league.Number) &&
                   general.ChestsDesc[league.Number].Count() == general.MaxChestsCount,
               "ChestsDesc");
    for (const PremiumCharacterType type : EnumValues<PremiumCharacterType>())
        expect(general.PremiumCharactersCost.ContainsKey(type) &&
                   general.PremiumCharactersCost[type].CostByLevel.Count() == Read<CharacterLevelDesc>().Count(),
               "PremiumCharactersCost");

    const auto pass = ReadFirst<BattlePassBalanceDesc>();
    ExpectAbove0<BattlePassBalanceDesc>(pass, {"OpenLevelMedalCost", "BattleVictoryMedalCount"});
    const auto store = ReadFirst<KnorrStoreBalanceDesc>().CardsBalanceDesc;
    Expect<KnorrStoreBalanceDesc>(store.CardMaxBoughtCountByQuality.Count() == 3 &&
                                      store.CardCostMultiplierSettings.Count() == 3,
                                  "CardsBalanceDesc");
    ExpectAbove0<SmileyBalanceDesc>(ReadFirst<SmileyBalanceDesc>(), {"PremiumCost"});
    ExpectAbove0<ReplaysBalanceDesc>(ReadFirst<ReplaysBalanceDesc>(), {"MaxReplays"});
    ExpectAbove0<AdsBalanceDesc>(ReadFirst<AdsBalanceDesc>(), {"StreakAdsUpdateTime", "OfferAdUpdateTime"});
    const auto censor = ReadFirst<ObsceneCensorDesc>();
    Expect<ObsceneCensorDesc>(!censor.BadWords.empty() && !base::Json::Parse(censor.Letters).Members().empty(),
                              "Letters");
}

TEST_F(BalanceContent, WhatPlayersSeeHasATextWithItsValues) {
    BXDictionary<std::string, std::string> words;
    BX::Core::TextManagerUtils::ParseXML(
        base::ReadTextFile(engine::Folders::Resources() / "config/languages/english.xml"), words);
    // Each [Member] in a text is one of the effect.
    const auto expect = [&](const std::string& key, const EffectBalanceDesc& effect = {}) {
        const std::string* text = words.Find(key);
        if (!text) return Mistakes.push_back("english.xml lacks " + key);
        for (size_t from = text->find('['), to; from != std::string::npos; from = text->find('[', to)) {
            to = text->find(']', from);
            if (!effect.AsRecord().Type.FindMember(text->substr(from + 1, to - from - 1)))
                Mistakes.push_back("english.xml: " + key + " names a member that its record lacks");
        }
    };
    for (const CharacterNameDesc& name : Read<CharacterNameDesc>()) expect("character_name_" + name.Name);
    for (const RecipeDesc& recipe : Read<RecipeDesc>())
        expect(Format("EquipmentItem_{0}_{1}", EnumText(recipe.ResourceItemType), recipe.ViewType));
    for (const AbilityDesc& ability : Read<AbilityDesc>())
        if (ability.AbilityType() < CharacterEffectType::FatalitySwordsman)
            expect("CharacterEffectType_" + EnumText(ability.AbilityType()) + "_Desc", *ability.Effect);
    for (const auto& [activity, desc] : ReadFirst<GlyphsBalanceDesc>().GlyphsActivityBalanceDesc)
        for (const GlyphTypeDesc& glyph : desc.Glyphs)
            expect("Product_Glyph_" + EnumText(glyph.ID()) + "_desc_short", *glyph.BasicEffect);
    for (const LeagueSettingsDesc& league : ReadFirst<LeagueBalanceDesc>().LeaguesSettings)
        expect(Format("lbl_league_name_{0:D2}", league.Number));
}

TEST_F(BalanceContent, TheOtherFilesLoadToo) {
    for (const int32_t count :
         {Read<DrakkarHeadBalanceDesc>().Count(), Read<LootObjectTypesDesc>().Count(),
          Read<MatchmakingLevelDesc>().Count(), Read<BotMetascoreToTrophiesDesc>().Count(),
          Read<VIPRingBalanceDesc>().Count(), Read<CharacterNameDesc>().Count(), Read<BotNameDesc>().Count(),
          Read<BotNurseryBattleDesc>().Count(), Read<BotGenerationDifficultyDesc>().Count(),
          Read<StartCharactersBalanceDesc>().Count(), Read<RaidBalanceDesc>().Count(),
          Read<SeasonBalanceDesc>().Count(), Read<ScheduleSettingsBalanceDesc>().Count()})
        EXPECT_GT(count, 0);
    Read<BehaviourParamsBalanceDesc>();
    Read<CharacterEpisodeBalanceDesc>();
    Read<CharactersDiscountDesc>();
    Read<PersonalOfferDesc>();
    Read<TrialCharactersShareDesc>();
}

}
}
