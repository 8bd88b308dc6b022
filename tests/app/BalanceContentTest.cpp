#include "app/assets/AssetPathProvider.h"
#include "app/texts/TextManager.h"
#include "app/texts/TextProvider.h"
#include "base/Format.h"
#include "base/RecordJson.h"
#include "base/RecordType.h"
#include "base/Text.h"
#include "engine/app/Application.h"
#include "engine/device/Folders.h"
#include "game/balance/BalanceManager.h"
#include "game/balance/GameSettingsLoader.h"
#include "game/battle/session/TrophiesCalculator.h"
#include "game/data/balance/EffectDescs.h"
#include "game/data/balance/TaskSettings.h"
#include "logging/RecordingSink.h"

#include <gmock/gmock.h>

namespace ZR_Core {
namespace {

using base::EnumText;
using base::EnumValues;
using base::Format;
using base::ValueKind;
using base::ValueType;

std::filesystem::path Folder() { return engine::Folders::Content / "balance"; }

/// Finds what can't be read in a file, and members that its records lack.
struct BalanceFiles : testing::Test, base::IDesign {
    void Refer(const base::ReferenceAccess&, void*, std::string_view text) override {
        throw base::JsonException("\"" + std::string(text) + "\" names no object.");
    }
    void Report(std::string mistake) override { Mistakes.push_back(File + mistake); }

    std::string File;
    std::vector<std::string> Mistakes;
};

TEST_F(BalanceFiles, HaveOnlyWhatTheirRecordsHave) {
    for (const BalanceKind& kind : Managers::BalanceManager::Kinds()) {
        File = kind.FileName();
        GameSettingsLoader().LoadDescs(kind, Folder(), {.Design = this});
    }
    EXPECT_THAT(Mistakes, testing::IsEmpty());
}

/// Asks the balance what the game will ask it, and names the file and member of each mistake.
class BalanceContent : public testing::Test {
protected:
    BalanceContent() {
        const Aldermoor::Logging::RecordedLog log;
        Balance.Load(GameSettingsLoader(), Folder());
        for (const auto& event : log.Sink->Events) Mistakes.push_back(event.RenderMessage());
    }
    ~BalanceContent() override { Managers::BalanceManager::FreeInstance(); }
    void TearDown() override { EXPECT_THAT(Mistakes, testing::IsEmpty()); }

    void Expect(bool isRight, const std::string& mistake) {
        if (!isRight) Mistakes.push_back(mistake);
    }
    void ExpectAbove0(const std::string& where, const auto& record, std::initializer_list<const char*> members) {
        for (const char* name : members) {
            const base::Member& member = *record.AsRecord().Type.FindMember(name);
            member.Get(&record, [&](const void* value) {
                base::UseNumber(member.Type->Kind, const_cast<void*>(value),
                                [&](auto& number) { Expect(number > 0, where + "." + name + " must be above 0"); });
            });
        }
    }
    /// Asks what the game will ask. An answer of null or 0 is a mistake as well.
    template <class F> void Ask(const std::string& where, F question) {
        try {
            if constexpr (std::is_void_v<decltype(question())>)
                question();
            else
                Expect(static_cast<bool>(question()), where + " is missing");
        } catch (const base::Exception& error) {
            Mistakes.push_back(where + ": " + error.what());
        }
    }

    /// Calls found(const T& record, const std::string& where) for each T in the value, wherever it stands.
    template <class T, class F>
    static void ForEach(const ValueType& type, const void* value, const std::string& where, const F& found) {
        if (type.Kind == ValueKind::Record) {
            const base::AnyRecord record = type.Record(value);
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

    Managers::BalanceManager& Balance = Managers::BalanceManager::Instance();
    std::vector<std::string> Mistakes;
};

TEST_F(BalanceContent, HeroesHaveAbilitiesAndEquipment) {
    const GeneralSettingsDesc& general = *Balance.GeneralSettings;
    for (const CharacterViewType type : EnumValues<CharacterViewType>()) {
        if (IsSecondary(type)) continue;
        const std::string name = EnumText(type);
        const auto character = Balance.GetCharacterBalance(type);
        ExpectAbove0("characters.json: " + name, *character, {"BaseHealth", "BaseDamage"});
        for (const CharacterEffectType ability : {character->Ability1, character->Ability2, character->Fatality}) {
            Expect((ability == CharacterEffectType::None) == IsNPC(type), "characters.json: abilities of " + name);
            if (ability != CharacterEffectType::None)
                Ask("abilities.json: " + EnumText(ability),
                    [&] { return Balance.GetAbility(ability, 10)->Cooldown > 0; });
        }
        if (IsNPC(type)) continue;

        for (const auto& [slot, item] : {std::pair{CharacterSlotType::RightWeapon, EquipmentItemType::RightWeapon},
                                         {CharacterSlotType::LeftWeapon, EquipmentItemType::LeftWeapon},
                                         {CharacterSlotType::Chest, EquipmentItemType::Chest},
                                         {CharacterSlotType::Helmet, EquipmentItemType::Helmet}}) {
            if (IsWeapon(slot) && !Balance.IsCharacterHasWeaponSlot(type, slot)) continue;
            const std::string where = "recipes.json: " + EnumText(item) + " of " + name;
            for (const auto& [level, hall] : Balance.GreatHallCharacterSettings)
                Ask(where, [&] { return Balance.GenerateDefaultEquipmentItem(type, slot, *hall); });
            for (const auto& [rank, desc] : Balance.Ranks)
                Ask(Format("{0} of rank {1}", where, rank), [&] {
                    return Balance.GenerateEqupmentItemType(type, item, rank, general.BotGeneratorItemRankOdds);
                });
        }
    }
    // What rises from level to level has two decimals, and players see odd numbers where more are cut off.
    for (const auto& ability : Balance.Abilities) {
        const auto shown = Balance.GetAbility(ability->AbilityType(), ability->Level);
        Expect(shown->Cooldown == ability->Cooldown && base::AreEqual(*shown->Effect, *ability->Effect),
               Format("abilities.json: {0}, level {1}", EnumText(ability->AbilityType()), ability->Level));
    }
    for (const PremiumCharacterType type : EnumValues<PremiumCharacterType>())
        for (const auto& [level, desc] : Balance.CharacterLevels)
            Ask("general_settings.json: PremiumCharactersCost",
                [&] { return Balance.GetPremiumCharacterBuyCost(level, type); });
}

TEST_F(BalanceContent, AVillageCanMakeAndRaiseEverything) {
    const GeneralSettingsDesc& general = *Balance.GeneralSettings;
    for (const auto& [id, recipe] : Balance.CraftingRecipes) {
        const std::string where = Format("recipes.json: {0}", id);
        Ask(where, [&] { return recipe->MainMaterialQuality() == MaterialQuality::Any; });
        Ask(where, [&] { ToCategory(recipe->ResourceItemType); });
        for (const auto quality : {MaterialQuality::Trash, MaterialQuality::Ordinary, MaterialQuality::Brilliant}) {
            Ask("equipment_crafting_desc.json, for recipe " + std::to_string(id), [&] {
                return Balance.GetCraftingTime(*recipe, quality, false) > 0 &&
                       Balance.GetCraftingCost(*recipe, false) > 0;
            });
            Ask("general_settings.json: SmithyLevelsForMaterialQualities",
                [&] { return general.SmithyLevelsForMaterialQualities[quality]; });
            Ask("general_settings.json: MaterialMetascoreCoefficient",
                [&] { return general.MaterialMetascoreCoefficient[quality]; });
        }
    }
    for (const auto& [activity, glyphs] : Balance.GlyphTypes) {
        for (const CharacterEffectType glyph : glyphs)
            Ask("glyphs_balance_desc.json: " + EnumText(glyph), [&] {
                return Balance.GetGlyphType(glyph)->LevelsCount > 0 && Balance.GetGlyphEffect(glyph, 1) &&
                       ToGlyphActivity(glyph) == activity;
            });
        // A level adds what its step names, and the step's own defaults with it.
        for (const CharacterEffectType glyph : glyphs)
            for (const base::Member& member : Balance.GetGlyphEffect(glyph, 1)->AsRecord().Type.Members()) {
                const auto figureAt = [&](int32_t level) {
                    float figure = 0;
                    member.Get(Balance.GetGlyphEffect(glyph, level)->AsRecord().Object, [&](const void* value) {
                        base::UseNumber(member.Type->Kind, const_cast<void*>(value),
                                        [&](auto number) { figure = static_cast<float>(number); });
                    });
                    return figure;
                };
                Expect(figureAt(2) <= figureAt(1) * 1.25f,
                       Format("glyphs_balance_desc.json: {0} grows too fast: {1}", EnumText(glyph), member.Name));
            }
        Ask("runes_count.json: " + EnumText(activity),
            [&] { return Balance.GetRunesCountDesc(activity)->Counts.Count() == 3; });
    }
    for (const auto& head : Balance.DrakkarHeads)
        Expect(head->EffectType() == ToCharacterEffect(head->Type),
               "drakkar_heads.json: the effect of " + EnumText(head->Type));
    for (const TimeCostType type : EnumValues<TimeCostType>())
        Ask("time_costs.json: " + EnumText(type), [&] { return Balance.TimeCosts[type].Count() > 1; });
    for (const int32_t smith : {1, 2, 3, 4}) Ask("smith_costs.json", [&] { return Balance.SmithCosts[smith]; });
    for (int32_t level = 1; level <= Balance.BuildingMaxLevel; ++level) {
        for (const auto& [building, upgrades] : Balance.VillageBuildingUpgrades) {
            const std::string where = Format("building_upgrades.json: {0}, level {1}", EnumText(building), level);
            const auto upgrade = Balance.GetBuildingUpgradeDesc(building, level);
            Expect(static_cast<bool>(upgrade) == (level < Balance.BuildingMaxLevel), where);
            if (upgrade) ExpectAbove0(where, *upgrade, {"Cost", "UpgradeTime"});
        }
        Ask(Format("drakkars.json: {0}", level), [&] { return Balance.Drakkars[level]->Durability; });
        Ask(Format("ranks.json: {0}", level), [&] { return Balance.Ranks[level]; });
        Ask(Format("recipes.json: rank {0}", level), [&] { return !Balance.RankedCraftingRecipes[level].empty(); });
    }
    for (int32_t level = 1; level <= Balance.CharacterMaxLevel(); ++level) {
        Ask("character_levels.json", [&] { Balance.GetCharacterValorByLevel(level); });
        Ask("tavern_character_level_cost.json", [&] { return Balance.TavernCharacterLevelCosts[level]->Cost; });
    }
    Expect(Balance.GetCharacterValorByLevel(1) == 0, "character_levels.json: level 1 needs nothing");
    Expect(Balance.GetBottomValorBoundByPlayerLevel(1) == 0, "player_levels.json: level 1 needs nothing");
    Ask("vip_status.json", [&] { Balance.GetVIPStatusDescByVIPPoints(0); });
    const auto& halls = general.GreatHallVillageLevelRequirements;
    Expect(halls.Count() == Balance.BuildingMaxLevel && std::ranges::is_sorted(halls),
           "general_settings.json: GreatHallVillageLevelRequirements");
    for (int32_t hall = 1; hall <= halls.Count(); ++hall) {
        Ask("great_hall_character_settings.json", [&] { return Balance.GreatHallCharacterSettings[hall]; });
        Ask("player_levels.json", [&] { return Balance.PlayerLevels[halls[hall - 1]]; });
    }
    for (const CardQuality quality : EnumValues<CardQuality>())
        Ask("knorr_store.json: CardsBalanceDesc",
            [&] { return Balance.GetCardMaxBoughtCount(quality) > 0 && Balance.GetCardCostMultiplier(quality) > 0; });
    for (const auto& [type, offer] : Balance.PersonalOffers)
        ExpectAbove0("personal_offers.json: " + EnumText(type), *offer, {"OfferCostPercent", "Duration"});
    ExpectAbove0("general_settings.json", general, {"MaxChestsCount"});
    Expect(general.PointsForOpenChests.Count() == general.MaxChestsCount, "general_settings.json: PointsForOpenChests");
    ExpectAbove0("smileys.json", *Balance.SmileyBalanceDesc, {"PremiumCost"});
    ExpectAbove0("battle_pass.json", *Balance.BattlePass, {"OpenLevelMedalCost", "BattleVictoryMedalCount"});
    ExpectAbove0("ads.json", *Balance.Ads, {"StreakAdsUpdateTime", "OfferAdUpdateTime"});
}

TEST_F(BalanceContent, EveryBattleHasItsRulesAndGoods) {
    for (const auto& [arena, rules] : Balance.BattleSettings) {
        const std::string where = "battle_settings.json: " + EnumText(arena);
        Expect((rules->WinCondition & WinCondition::ByScoreWhenTimeIsUp) != WinCondition{},
               where + " never ends by time");
        ExpectAbove0(where, *rules,
                     {"BattleTime", "RespawnTime", "RespawnTimeWithoutDrakar", "TimeToStartBattle", "DetectDistance",
                      "RobBuildingDistance", "RobbingTime", "RotateDistance", "FlyTime"});
        ExpectAbove0(where, rules->InteractDistances,
                     {"CharacterCharacter", "CharacterFireplace", "CharacterKey", "CharacterKeygate",
                      "CharacterTargetPoint", "CharacterBreakable", "CharacterDrakar", "CharacterGraal"});
        ExpectAbove0(where, rules->ActionScoreValues, {"HitValidTime"});
        Expect(rules->ActionScoreValues.NeutralPersonKill.Count() == 5, where + ".NeutralPersonKill");
    }
    for (const ArenaType arena : EnumValues<ArenaType>()) {
        Ask("battle_settings.json", [&] { return Balance.BattleSettings[arena]; });
        for (const auto& [league, level] : Balance.BattleLevels) {
            const std::string where = Format("level_goods.json: {0}, {1}", EnumText(arena), league);
            Ask("bot_generation_difficulty_desc.json",
                [&] { return Balance.GetBotGenerationSettings(league, arena)->CharacterCount; });
            Ask(where, [&] {
                const auto goods = Balance.LevelGoods[arena][league];
                for (const RobBuildingType type : EnumValues<RobBuildingType>()) {
                    const RobBuildingTypeDesc& building = *Balance.RobBuildingTypes[type];
                    const LootMinMaxCount& weights = building.LootRandomizingWeights;
                    for (const auto& [quality, count] : goods->LootInBuildingsCount.Materials)
                        weights.Materials[quality];
                    for (const auto& [rune, count] : goods->LootInBuildingsCount.Runes) weights.Runes[rune];
                    for (const auto& [guard, count] : goods->GuardsInBuildingsCount)
                        building.GuardsRandomizingWeights[guard];
                }
            });
        }
    }
    for (const BattleModsArenaDesc& week : Balance.WeeklyBattleModsSettings->WeeklyMaps)
        Ask("weekly_battle_mods.json",
            [&] { return Balance.GetBattleSettingsModded(week.ArenaType, BattleMode::WeeklyMod, week); });
    for (const RobbingEventType event : EnumValues<RobbingEventType>())
        Ask("robbery_type_chances.json", [&] { return Balance.RobberyTypeChances[event]->GetMaxChanceValue() >= 0; });
    for (const LootType type : EnumValues<LootType>())
        Ask("loot_objects.json", [&] { return Balance.LootObjectTypes[type]; });

    const GeneralSettingsDesc& general = *Balance.GeneralSettings;
    for (int32_t bots = 0; bots <= Managers::BalanceManager::MaxPlayersCount; ++bots)
        Ask("general_settings.json", [&] {
            return Balance.GetSilverLootCoefficient(bots) * Balance.GetGoldLootCoefficient(bots) *
                       Balance.GetMaterialsLootCoefficient(bots) * Balance.GetRunesLootCoefficient(bots) >
                   0;
        });
    ExpectAbove0("general_settings.json", general,
                 {"CollectLootRadius", "CollectThorHammerRadius", "ThorHammerCooldownTime", "TorchCooldownTime",
                  "TorchAliveTime", "FightModeDistanceEnter", "TorchThrowDistance", "TorchSectorRange",
                  "BaseSpringboardTime", "MinSpringboardTime", "SpringboardJumpHeight"});
    Expect(general.FightModeDistanceLeave > general.FightModeDistanceEnter,
           "general_settings.json: FightModeDistanceLeave");
    Ask("general_settings.json", [&] { Balance.GetPremiumBonusForSilverValue(100, 0); });
}

TEST_F(BalanceContent, LeaguesFollowEachOther) {
    // The screen of a league shows its rewards on a track with even steps.
    const auto expectRewards = [&](const ILeagueSettings& league) {
        const auto& rewards = league.RewardsPerValue;
        const auto [from, to] = league.Value;
        const int32_t step = rewards.empty() ? 0 : rewards[0].Count - from;
        Expect(step > 0 && (to - from) % step == 0 && rewards.Last().Count <= to &&
                   std::ranges::all_of(rewards, [&](const auto& reward) { return (reward.Count - from) % step == 0; }),
               Format("league.json: rewards of {0}", league.Number));
        const int32_t before = rewards.empty() || league.IsNovice() ? 0 : rewards.Last().Count - 1;
        Expect(ZR_Core::TrophiesCalculator::CalcDeltaTrophiesWin(before, {float(before)}) > 0,
               Format("league.json: nobody reaches the last reward of {0}", league.Number));
    };
    for (const auto& league : Balance.LeagueDesc->NewPlayerBattles) expectRewards(league);

    ExpectAbove0("league.json", *Balance.LeagueDesc, {"TrophiesK"});
    int32_t trophies = 0, metascore = 0;
    for (const LeagueSettingsDesc& league : Balance.LeagueDesc->LeaguesSettings) {
        const std::string where = Format("league.json: {0}", league.Number);
        expectRewards(league);
        Expect(league.Value.MinCount == std::exchange(trophies, league.Value.MaxCount), where + ".Trophies");
        Expect(league.Metascore.MinCount == std::exchange(metascore, league.Metascore.MaxCount), where + ".Metascore");
        Ask("general_settings.json: ChestsDesc", [&] {
            return Balance.GeneralSettings->ChestsDesc[league.Number].Count() ==
                   Balance.GeneralSettings->MaxChestsCount;
        });
    }
    Expect(trophies <= Balance.GeneralSettings->TrophiesCalculator.T3, "league.json: nobody has so many trophies");
}

TEST_F(BalanceContent, RewardsGiveWhatExists) {
    const auto check = [&]<class T>(const T& record) {
        ForEach<RewardDesc>(base::ValueTypeOf<T>, &record, GetBalanceDescFileName<T>() + ": ",
                            [&](const RewardDesc& reward, const std::string& where) {
                                if (const auto* card = dynamic_cast<const CardsRewardDesc*>(reward.BalanceDesc.Get()))
                                    Ask(where, [&] { return Balance.HasCard(card->Quality, card->SettingsID); });
                                Expect(reward.RewardCount() > 0, where + " gives nothing");
                            });
    };
    check(*Balance.LeagueDesc);
    check(*Balance.BattlePass);
    check(*Balance.DailyRewards);
    check(*Balance.WeeklyBattleModsSettings);
    for (const auto& [id, reward] : Balance.Rewards) check(*reward);
    for (const auto& [id, package] : Balance.TutorialPackageDescs) check(*package);
    for (const auto& [id, task] : Balance.GeneralTaskDescs) check(*task);

    const ChallengesSettingsDesc& challenges = *Balance.ChallengesSettings;
    for (const auto& [id, challenge] : Balance.Challenges) {
        const std::string where = Format("challenges.json: {0}", id);
        for (const auto& given : {challenge->ChampionReward, challenge->GuaranteedReward})
            for (const auto& [place, rewards] : given) Ask(where, [&] { Balance.GetRewardDescs(rewards); });
        Ask(where, [&] { challenges.TokensSettingsDescs[challenge->TokensSettingsID]; });
    }
    // At the end of a season another one begins, in whatever year.
    const auto& seasons = challenges.CommonSettings.HallOfGlorySeasonsPeriods;
    const auto inAnyYear = [](base::DateTime date) { return Format("{0:MM-dd HH:mm:ss}", date); };
    for (const auto& [season, period] : seasons)
        Expect(std::ranges::any_of(
                   seasons, [&](const auto& next) { return inAnyYear(next.Value.Start) == inAnyYear(period.Finish); }),
               "challenges.json: no season follows " + EnumText(season));
}

/// Each type of these that the game knows has a row.
TEST_F(BalanceContent, EveryTypeOccurs) {
    const auto check = [&]<class E>(const char* file, const auto& known, E, const auto& isUsed) {
        for (const E type : EnumValues<E>()) Expect(known.contains(type) || !isUsed(type), file + EnumText(type));
    };
    // Some have a name and nothing behind it.
    const auto canBe = [](const auto& make) {
        return [&make](auto type) {
            try {
                make(type);
                return true;
            } catch (const base::Exception&) {
                return false;
            }
        };
    };
    std::set<TaskType> tasks{TaskType::None, TaskType::TimeLimitedSuperWin}; // no battle has three knights
    for (const auto* descs : {&Balance.GeneralTaskDescs, &Balance.NotificationTaskDescs})
        for (const auto& [id, task] : *descs) tasks.insert(task->TaskType());
    for (const auto& [quality, descs] : Balance.DailyTaskDescs)
        for (const auto& [id, task] : descs) tasks.insert(task->TaskType());
    check("tasks.json lacks ", tasks, TaskType(), canBe([](TaskType type) { CreateTaskSettings(type); }));

    std::set<RewardType> rewards;
    for (const auto& [id, reward] : Balance.Rewards) rewards.insert(reward->Type());
    check("rewards.json lacks ", rewards, RewardType(), canBe([](RewardType type) { CreateRewardBalanceDesc(type); }));

    std::set<CardType> cards{CardType::None};
    for (const auto& card : Balance.CardsSettings) cards.insert(card->Type());
    check("cards.json lacks ", cards, CardType(), canBe([](CardType type) { CardQualities(type).NewItem(); }));

    std::set<DrakkarHeadType> heads;
    for (const auto& head : Balance.DrakkarHeads) heads.insert(head->Type);
    std::set<PersonalOfferType> offers{PersonalOfferType::None};
    for (const auto& [type, offer] : Balance.PersonalOffers) offers.insert(type);
    std::set<BattleModType> mods;
    for (const auto& map : Balance.WeeklyBattleModsSettings->WeeklyMaps)
        for (const auto& mod : map.Mods) mods.insert(mod.ModType);
    const auto always = [](auto) { return true; };
    check("drakkar_heads.json lacks ", heads, DrakkarHeadType(), always);
    check("personal_offers.json lacks ", offers, PersonalOfferType(), always);
    check("weekly_battle_mods.json lacks ", mods, BattleModType(), always);
}

/// A card of equipment gives an item that a recipe describes.
TEST_F(BalanceContent, CardsFindTheirItems) {
    for (const auto& card : Balance.CardsSettings)
        for (const auto& [quality, settings] : card->Qualities)
            if (const auto* wanted = dynamic_cast<const EquipmentCardSettings*>(settings.Get()))
                Expect(std::ranges::any_of(Balance.RankedCraftingRecipes[wanted->Rank],
                                           [&](const auto& recipe) {
                                               return recipe->ItemType == wanted->EquipmentItemType &&
                                                      HasAnyFlag(recipe->CharacterViewTypes, wanted->CharacterViewType);
                                           }),
                       Format("cards.json: {0}, {1}", card->ID, EnumText(quality)));
}

TEST_F(BalanceContent, TasksAndTutorialsLeadToEachOther) {
    const auto& tutorials = Balance.TutorialPackageDescs;
    for (const int32_t id : {5, 19, 21, 27, 30}) Ask("tutorial_packages.json", [&] { return tutorials[id]; });
    for (const auto& [id, tutorial] : tutorials) {
        Ask(Format("tutorial_packages.json: {0}", id), [&] {
            for (int32_t screen = tutorial->StartScreenID; screen != -1;)
                screen = tutorial->TutorialScreenDict[screen].NextID;
            if (tutorial->RequiredTask != -1) Balance.GetTaskDescByID(tutorial->RequiredTask);
        });
    }
    for (const auto& [building, access] : Balance.VillageBuildingAccess)
        Ask("building_access.json: " + EnumText(building),
            [&] { tutorials[access->TutorialPackageID]->TutorialScreenDict[access->TutorialScreenID]; });

    const auto check = [&](const TaskDesc& task) {
        const std::string where = Format("tasks.json: {0}", task.ID);
        ExpectAbove0(where, task, {"GoalScore"});
        Expect(!task.RewardsWeight.empty(), where + " gives nothing");
        Ask(where, [&] {
            if (const auto* others = dynamic_cast<const CompleteOthersTaskSettings*>(task.AdditionalSettings.Get()))
                for (const int32_t id : others->TasksIDs) Balance.GeneralTaskDescs[id];
            for (const int32_t tutorial : task.RequiredTutorials) tutorials[tutorial];
            for (const auto& group : task.RequiredTasks)
                for (const int32_t id : group) Balance.GeneralTaskDescs[id];
        });
    };
    for (const auto& [id, task] : Balance.GeneralTaskDescs) check(*task);
    for (const auto& [id, task] : Balance.NotificationTaskDescs) check(*task);

    // Each one comes once others have been done.
    std::set<int32_t> reached;
    const auto isReached = [&](int32_t id) { return reached.contains(id); };
    for (int32_t round = 0; round < Balance.GeneralTaskDescs.Count(); ++round)
        for (const auto& [id, task] : Balance.GeneralTaskDescs)
            if (task->RequiredTasks.empty() || std::ranges::any_of(task->RequiredTasks, [&](const auto& group) {
                    return std::ranges::all_of(group, isReached);
                }))
                reached.insert(id);
    for (const auto& [id, task] : Balance.GeneralTaskDescs)
        Expect(isReached(id), Format("tasks.json: {0} never comes", id));

    // The tasks of the last days don't come again.
    const GeneralSettingsDesc& general = *Balance.GeneralSettings;
    for (const auto& [quality, tasks] : Balance.DailyTaskDescs) {
        for (const auto& [id, task] : tasks) check(*task);
        for (const DailyTaskQualityDesc& day : general.DailyTaskQuality)
            for (const DailyTaskQualityDesc& premium : general.PremiumBattlePassTaskQuality) {
                const auto drawn =
                    std::ranges::count(day.QualityTypes, quality) + std::ranges::count(premium.QualityTypes, quality);
                Expect(tasks.Count() >= drawn * (general.CountNotAvalibleDailyTask + 1),
                       "tasks.json: too few daily tasks: " + EnumText(quality));
            }
    }
}

TEST_F(BalanceContent, EquipmentHasItsPictures) {
    for (const auto& [id, recipe] : Balance.AllRecipes) {
        const std::string icon = AssetPathProvider::EquipmentItemIcon(recipe->ResourceItemType, recipe->ViewType);
        Expect(exists(engine::Folders::Generated() / "resources" / (icon + ".png")),
               Format("recipes.json: {0} has no {1}.png", id, icon));
    }
}

TEST_F(BalanceContent, WhatPlayersSeeHasATextWithItsValues) {
    const engine::Application application(engine::ApplicationOptions{.IsHeadless = true});
    using BX::Core::Engine::TextManager;
    for (const std::string language : {"english", "russian"}) {
        TextManager::Instance().SetCurrentLanguage(language);
        // An unknown text is its key in angle brackets. Each [Member] in a text is one of the effect.
        const auto expect = [&](const std::string& text, const EffectBalanceDesc& effect = {}) {
            Expect(!text.starts_with('>'), language + " lacks " + text);
            for (size_t from = text.find('['), to; from != std::string::npos; from = text.find('[', to)) {
                to = text.find(']', from);
                Expect(effect.AsRecord().Type.FindMember(text.substr(from + 1, to - from - 1)),
                       language + " names a member that the record lacks: " + text);
            }
        };
        for (const auto& name : Balance.CharacterNames) expect(StringExt::Translate("character_name_" + name->Name));
        for (const auto& [id, recipe] : Balance.AllRecipes)
            for (const bool isUnique : {false, true})
                if (!isUnique || !recipe->DefaultItem) expect(TextProvider::GetEquipmentItem(id, isUnique));
        for (const auto& ability : Balance.Abilities)
            expect(TextProvider::GetDescription(ability->AbilityType()), *ability->Effect);
        for (const auto& [activity, glyphs] : Balance.GlyphTypes)
            for (const CharacterEffectType glyph : glyphs)
                expect(TextProvider::GetShortDescription(ProductType::Glyph, glyph), *Balance.GetGlyphEffect(glyph, 1));
        for (const auto& head : Balance.DrakkarHeads) {
            expect(TextProvider::GetDrakkarHeadName(head->Type));
            const std::string text = TextProvider::GetDrakkarHeadFullDescription(*head);
            expect(text);
            Expect(text.find('{') == text.npos, language + " names a figure that the head lacks: " + text);
        }
        for (const base::RecordType* type : base::RecordType::All())
            for (const base::Member& member : type->Members())
                if (member.Label && *member.Label) { // a figure of an ability
                    expect(StringExt::Translate("ab_stat_" + std::string(member.Name)));
                    expect(StringExt::Translate(base::Split(std::string_view(member.Label), " ")[0]));
                }
        for (const auto& [league, level] : Balance.BattleLevels) expect(TextProvider::GetLeagueName(league));
        for (const auto& [status, rings] : Balance.VIPRings)
            for (const VIPRingDesc& ring : rings->VIPRings) expect(TextProvider::GetVIPRingName(ring.RingType));
        for (int32_t season = 1; season <= Balance.BattlePass->Seasons.Count(); ++season) {
            expect(TextProvider::GetSeasonName(season));
            if (const RingRewardDesc* ring = Balance.BattlePass->Seasons[season - 1].SeasonRing())
                expect(TextProvider::GetVIPRingName(ring->RingType));
        }
        for (const auto& [id, challenge] : Balance.Challenges) expect(TextProvider::GetChallengeName(*challenge));

        const auto expectTask = [&](const TaskDesc& task) {
            const auto* general = dynamic_cast<const GeneralTaskSettings*>(task.AdditionalSettings.Get());
            expect(TextProvider::GetTask(task, {.IsTutorial = general && general->IsImportant, .Args = {"glyph"}}));
        };
        for (const auto& [id, task] : Balance.GeneralTaskDescs) expectTask(*task);
        for (const auto& [id, task] : Balance.NotificationTaskDescs) expectTask(*task);
        for (const auto& [quality, tasks] : Balance.DailyTaskDescs)
            for (const auto& [id, task] : tasks) expectTask(*task);
    }
    TextManager::FreeInstance();
}

}
}
