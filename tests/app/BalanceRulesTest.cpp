/*
 * Runs the game's own calculations over the whole range of inputs that can occur, such as heroes,
 * levels, ranks, arenas and leagues, and reports where a rule is absent or gives an unusable
 * number. Enum values and level limits drive the loops instead of the entries in the files, so a
 * missing entry is noticed and not just a wrong one. The tests don't depend on each other: each
 * gets a freshly loaded balance from the fixture. In the last test, the order of the leagues
 * matters, since each is compared with the one before it.
 */
#include "app/BalanceContent.h"
#include "base/RecordJson.h"
#include "game/battle/session/AccountGameplayInfo.h"
#include "game/battle/session/TrophiesCalculator.h"
#include "game/data/balance/EffectDescs.h"
#include "game/data/metagame/BattleResults.h"

// Checks that the designers' rules are complete: heroes, forging and upgrades, battles and leagues.

namespace ZR_Core {

using base::EnumText;
using base::EnumValues;
using base::Format;

TEST_F(BalanceContent, HeroesHaveAbilitiesAndEquipment) {
    const GeneralSettingsDesc& general = *Balance.GeneralSettings;
    for (const CharacterViewType type : EnumValues<CharacterViewType>()) {
        // Secondary types are left out of the whole test, so they need neither an entry among the
        // characters nor equipment.
        if (IsSecondary(type)) continue;
        const std::string name = EnumText(type);
        const auto character = Balance.GetCharacterBalance(type);
        ExpectPositive("characters.json: " + name, *character, {"BaseHealth", "BaseDamage"});
        for (const CharacterEffectType ability : {character->Ability1, character->Ability2, character->Fatality}) {
            // Both sides must agree: an NPC has none of the three abilities, and a hero has all
            // three. One ability on an NPC is as much a mistake as a hero without a fatality.
            ExpectThat((ability == NoEffect) == IsNPC(type), "characters.json: abilities of " + name);
            if (ability != NoEffect)
                CheckLookup("abilities.json: " + EnumText(ability),
                            [&] { return Balance.GetAbility(ability, /*level*/ 10)->Cooldown > 0; });
        }
        if (IsNPC(type)) continue;

        // Pairs the slot with the type of item that belongs in it, because the two lookups below
        // identify the same piece of equipment by different enums.
        for (const auto& [slot, item] : {std::pair{CharacterSlotType::RightWeapon, EquipmentItemType::RightWeapon},
                                         {CharacterSlotType::LeftWeapon, EquipmentItemType::LeftWeapon},
                                         {CharacterSlotType::Chest, EquipmentItemType::Chest},
                                         {CharacterSlotType::Helmet, EquipmentItemType::Helmet}}) {
            // Not each hero uses both hands, so a weapon is demanded only where the hero has that
            // slot. Chest and helmet are demanded of all heroes.
            if (IsWeapon(slot) && !Balance.IsCharacterHasWeaponSlot(type, slot)) continue;
            const std::string where = "recipes.json: " + EnumText(item) + " of " + name;
            // Default items depend on the level of the great hall, so the lookup is made with the
            // settings of each level.
            for (const auto& [level, hall] : Balance.GreatHallCharacterSettings)
                CheckLookup(where, [&] { return Balance.GenerateDefaultEquipmentItem(type, slot, *hall); });
            // Bots get items by rank. A hero without a suitable recipe at just one rank would fail
            // only in some battles, so all ranks are tried.
            for (const auto& [rank, desc] : Balance.Ranks)
                CheckLookup(Format("{0} of rank {1}", where, rank), [&] {
                    return Balance.GenerateEqupmentItemType(type, item, rank, general.BotGeneratorItemRankOdds);
                });
        }
    }
    // abilities.json lists levels 1 and 2, and the game truncates the step between them to two decimals. So if level 2
    // has 10.2 there, players may see 10.19. Such numbers aren't allowed.
    for (const auto& ability : Balance.Abilities) {
        // Asks for the level that the record itself describes, so the result should be the record
        // again. The comparison is exact, and a mistake shows the calculated cooldown and effect.
        const auto calculated = Balance.GetAbility(ability->AbilityType(), ability->Level);
        ExpectThat(calculated->Cooldown == ability->Cooldown && base::AreEqual(*calculated->Effect, *ability->Effect),
                   Format("abilities.json: {0}, level {1} becomes {2}, {3}", EnumText(ability->AbilityType()),
                          ability->Level, calculated->Cooldown,
                          base::ToJson(calculated->Effect->AsRecord(), base::CompactJson)));
    }
    // The cost is looked up for each pair of hero type and level. A cost of 0 counts as missing.
    for (const PremiumCharacterType type : EnumValues<PremiumCharacterType>())
        for (const auto& [level, desc] : Balance.CharacterLevels)
            CheckLookup("general_settings.json: PremiumCharactersCost",
                        [&] { return Balance.GetPremiumCharacterBuyCost(level, type); });
    // The tutorial battle starts before the game knows the season, so heroes that come with a season can't take part.
    for (const CharacterType type : {CharacterType::Gunnar, CharacterType::Brynhildr, CharacterType::Rurik})
        ExpectThat(Balance.GetCharacterBattlePassSeasonIndex(type) < 0,
                   "battle_pass.json: the first lesson lacks " + EnumText(type));
}

TEST_F(BalanceContent, EverythingCanBeMade) {
    const GeneralSettingsDesc& general = *Balance.GeneralSettings;
    for (const auto& [id, recipe] : Balance.CraftingRecipes) {
        const std::string where = Format("recipes.json: {0}", id);
        // The comparison is what CheckLookup judges: a recipe whose main material has a certain
        // quality is reported as missing.
        CheckLookup(where, [&] { return recipe->MainMaterialQuality() == MaterialQuality::Any; });
        CheckLookup(where, [&] { ToCategory(recipe->ResourceItemType); });
        // Only these three qualities are tried, since they are the ones that the smithy settings
        // must list. The crafting time varies with the quality, while the cost is the same for all
        // three.
        for (const auto quality : {MaterialQuality::Trash, MaterialQuality::Ordinary, MaterialQuality::Brilliant}) {
            CheckLookup("equipment_crafting_desc.json, for recipe " + std::to_string(id), [&] {
                return Balance.GetCraftingTime(*recipe, quality, /*reforging*/ false) > 0 &&
                       Balance.GetCraftingCost(*recipe, /*reforging*/ false) > 0;
            });
            CheckLookup("general_settings.json: SmithyLevelsForMaterialQualities",
                        [&] { return general.SmithyLevelsForMaterialQualities[quality]; });
            CheckLookup("general_settings.json: MaterialMetascoreCoefficient",
                        [&] { return general.MaterialMetascoreCoefficient[quality]; });
        }
    }
    for (const auto& [activity, glyphs] : Balance.GlyphTypes) {
        for (const CharacterEffectType glyph : glyphs)
            CheckLookup("glyphs_balance_desc.json: " + EnumText(glyph), [&] {
                // The glyph must have levels and an effect at level 1, and the activity that the
                // code derives from it must be the one under which the file lists it.
                return Balance.GetGlyphType(glyph)->LevelsCount > 0 && Balance.GetGlyphEffect(glyph, 1) &&
                       ToGlyphActivity(glyph) == activity;
            });
        // Each level adds all members of the glyph's LevelStepEffect. If the file omits one of them, its default value
        // is added, which can be far too much.
        for (const CharacterEffectType glyph : glyphs)
            for (const base::Member& member : Balance.GetGlyphEffect(glyph, 1)->AsRecord().Type.Members()) {
                // Reads one member of the effect at a given level as a float, whatever its number
                // type. The effect is fetched within the call that reads it, so it exists until
                // the value has been copied to result.
                const auto valueAt = [&](int32_t level) {
                    float result = 0;
                    member.Get(Balance.GetGlyphEffect(glyph, level)->AsRecord().Object, [&](const void* value) {
                        base::UseNumber(member.Type->Kind, const_cast<void*>(value),
                                        [&](auto number) { result = static_cast<float>(number); });
                    });
                    return result;
                };
                // Level 2 may exceed level 1 by at most a quarter: from 8, up to 10 is allowed. A
                // member that is 0 at level 1 must not become positive at level 2. Values that
                // shrink pass if they are positive.
                ExpectThat(valueAt(2) <= valueAt(1) * 1.25f,
                           Format("glyphs_balance_desc.json: {0} grows too fast: {1}", EnumText(glyph), member.Name));
            }
        CheckLookup("runes_count.json: " + EnumText(activity),
                    [&] { return Balance.GetRunesCountDesc(activity)->Counts.Count() == 3; }); // all types of runes
    }
    // The effect is stated in the file and also derived from the type by the code, and the two
    // must agree.
    for (const auto& head : Balance.DrakkarHeads)
        ExpectThat(head->EffectType() == ToCharacterEffect(head->Type),
                   "drakkar_heads.json: the effect of " + EnumText(head->Type));
}

TEST_F(BalanceContent, EveryLevelHasItsCosts) {
    // One entry isn't enough here: a type passes only with two or more.
    for (const TimeCostType type : EnumValues<TimeCostType>())
        CheckLookup("time_costs.json: " + EnumText(type), [&] { return Balance.TimeCosts[type].Count() > 1; });
    for (const int32_t smith : {1, 2, 3, 4}) CheckLookup("smith_costs.json", [&] { return Balance.SmithCosts[smith]; });
    for (int32_t level = 1; level <= Balance.BuildingMaxLevel; ++level) {
        for (const auto& [building, upgrades] : Balance.VillageBuildingUpgrades) {
            const std::string where = Format("building_upgrades.json: {0}, level {1}", EnumText(building), level);
            const auto upgrade = Balance.GetBuildingUpgradeDesc(building, level);
            // An upgrade leads from its level to the next, so the highest level must not have one.
            // With a maximum of 10, levels 1 to 9 need an upgrade, and one at level 10 is a
            // mistake too.
            ExpectThat(static_cast<bool>(upgrade) == (level < Balance.BuildingMaxLevel), where);
            if (upgrade) ExpectPositive(where, *upgrade, {"Cost", "UpgradeTime"});
        }
        // Ships, ranks and recipes are demanded for the same levels as buildings, so raising
        // BuildingMaxLevel needs new entries in these files as well.
        CheckLookup(Format("drakkars.json: {0}", level), [&] { return Balance.Drakkars[level]->Durability; });
        CheckLookup(Format("ranks.json: {0}", level), [&] { return Balance.Ranks[level]; });
        CheckLookup(Format("recipes.json: rank {0}", level),
                    [&] { return !Balance.RankedCraftingRecipes[level].empty(); });
    }
    // The first lookup only has to succeed, because level 1 needs a valor of 0. The cost in the
    // second one must not be 0.
    for (int32_t level = 1; level <= Balance.CharacterMaxLevel(); ++level) {
        CheckLookup("character_levels.json", [&] { Balance.GetCharacterValorByLevel(level); });
        CheckLookup("tavern_character_level_cost.json", [&] { return Balance.TavernCharacterLevelCosts[level]->Cost; });
    }
    // Someone who starts with nothing must already have level 1, or there would be no level for
    // them. The same reason applies to the VIP status with 0 points.
    ExpectThat(Balance.GetCharacterValorByLevel(1) == 0, "character_levels.json: level 1 must need nothing");
    ExpectThat(Balance.GetBottomValorBoundByPlayerLevel(1) == 0, "player_levels.json: level 1 must need nothing");
    CheckLookup("vip_status.json", [&] { Balance.GetVIPStatusDescByVIPPoints(0); });
    const auto& halls = Balance.GeneralSettings->GreatHallVillageLevelRequirements;
    // There is one requirement for each level of the great hall, in ascending order. Equal
    // neighbours are allowed, so two hall levels may become available at the same player level.
    ExpectThat(halls.Count() == Balance.BuildingMaxLevel && std::ranges::is_sorted(halls),
               "general_settings.json: GreatHallVillageLevelRequirements");
    for (int32_t hall = 1; hall <= halls.Count(); ++hall) {
        CheckLookup("great_hall_character_settings.json", [&] { return Balance.GreatHallCharacterSettings[hall]; });
        // Hall levels begin at 1 and the list at 0, so hall 1 reads halls[0]. The number found
        // there is a player level, which must itself exist.
        CheckLookup("player_levels.json", [&] { return Balance.PlayerLevels[halls[hall - 1]]; });
    }
}

TEST_F(BalanceContent, EverythingHasItsPrice) {
    const GeneralSettingsDesc& general = *Balance.GeneralSettings;
    // Each quality needs a purchase limit and a cost factor above 0. With a limit of 0, cards of
    // that quality couldn't be bought.
    for (const CardQuality quality : EnumValues<CardQuality>())
        CheckLookup("knorr_store.json: CardsBalanceDesc", [&] {
            return Balance.GetCardMaxBoughtCount(quality) > 0 && Balance.GetCardCostMultiplier(quality) > 0;
        });
    for (const auto& [type, offer] : Balance.PersonalOffers)
        ExpectPositive("personal_offers.json: " + EnumText(type), *offer, {"OfferCostPercent", "Duration"});
    ExpectPositive("general_settings.json", general, {"MaxChestsCount"});
    // The list has one entry per chest, so changing MaxChestsCount requires changing the list too.
    ExpectThat(general.PointsForOpenChests.Count() == general.MaxChestsCount,
               "general_settings.json: PointsForOpenChests");
    ExpectPositive("smileys.json", *Balance.SmileyBalanceDesc, {"PremiumCost"});
    ExpectPositive("battle_pass.json", *Balance.BattlePass, {"OpenLevelMedalCost", "BattleVictoryMedalCount"});
    ExpectPositive("ads.json", *Balance.Ads, {"StreakAdsUpdateTime", "OfferAdUpdateTime"});
}

TEST_F(BalanceContent, EveryBattleHasItsRulesAndGoods) {
    for (const auto& [arena, rules] : Balance.BattleSettings) {
        const std::string where = "battle_settings.json: " + EnumText(arena);
        // WinCondition is a set of flags. Masking out this one allows an arena to have further
        // conditions beside it.
        ExpectThat((rules->WinCondition & WinCondition::ByScoreWhenTimeIsUp) != WinCondition{},
                   where + " never ends by time");
        ExpectPositive(where, *rules,
                       {"BattleTime", "RespawnTime", "RespawnTimeWithoutDrakar", "TimeToStartBattle", "DetectDistance",
                        "RobBuildingDistance", "RobbingTime", "RotateDistance", "FlyTime"});
        // These distances are in a nested record, which has its own type, so they need a call of
        // their own.
        ExpectPositive(where, rules->InteractDistances,
                       {"CharacterCharacter", "CharacterFireplace", "CharacterKey", "CharacterKeygate",
                        "CharacterTargetPoint", "CharacterBreakable", "CharacterDrakar", "CharacterGraal"});
        ExpectPositive(where, rules->ActionScoreValues, {"HitValidTime"});
        ExpectThat(rules->ActionScoreValues.NeutralPersonKill.Count() == 5, where + ".NeutralPersonKill"); // all NPCs
    }
    // Goes through the enum instead of BattleSettings, since an arena without settings wouldn't
    // occur in the loop above.
    for (const ArenaType arena : EnumValues<ArenaType>()) {
        CheckLookup("battle_settings.json", [&] { return Balance.BattleSettings[arena]; });
        for (const auto& [league, level] : Balance.BattleLevels) {
            const std::string where = Format("level_goods.json: {0}, {1}", EnumText(arena), league);
            CheckLookup("bot_generation_difficulty_desc.json",
                        [&] { return Balance.GetBotGenerationSettings(league, arena)->CharacterCount; });
            // All lookups for one arena and league share a CheckLookup. The first that fails ends
            // the block, so there is at most one mistake for each pair, and fixing it may reveal
            // another.
            CheckLookup(where, [&] {
                const auto goods = Balance.LevelGoods[arena][league];
                for (const RobBuildingType type : EnumValues<RobBuildingType>()) {
                    const RobBuildingTypeDesc& building = *Balance.RobBuildingTypes[type];
                    const LootMinMaxCount& weights = building.LootRandomizingWeights;
                    // What a league can put into buildings must have a weight in each type of
                    // building. The counts aren't used; only the keys are looked up.
                    for (const auto& [quality, count] : goods->LootInBuildingsCount.Materials)
                        weights.Materials[quality];
                    for (const auto& [rune, count] : goods->LootInBuildingsCount.Runes) weights.Runes[rune];
                    for (const auto& [guard, count] : goods->GuardsInBuildingsCount)
                        building.GuardsRandomizingWeights[guard];
                }
            });
        }
    }
    // The changed settings are computed for each weekly map, so a mod that can't be applied to its
    // arena is found here and not in the week when its turn comes.
    for (const BattleModsArenaDesc& week : Balance.WeeklyBattleModsSettings->WeeklyMaps)
        CheckLookup("weekly_battle_mods.json",
                    [&] { return Balance.GetBattleSettingsModded(week.ArenaType, BattleMode::WeeklyMod, week); });
    for (const RobbingEventType event : EnumValues<RobbingEventType>())
        CheckLookup("robbery_type_chances.json",
                    [&] { return Balance.RobberyTypeChances[event]->GetMaxChanceValue() >= 0; });
    for (const LootType type : EnumValues<LootType>())
        CheckLookup("loot_objects.json", [&] { return Balance.LootObjectTypes[type]; });

    const GeneralSettingsDesc& general = *Balance.GeneralSettings;
    // Both ends are included, from a battle without bots up to MaxPlayersCount of them. The four
    // coefficients are multiplied so that a single 0 among them makes the result 0.
    for (int32_t bots = 0; bots <= Managers::BalanceManager::MaxPlayersCount; ++bots)
        CheckLookup("general_settings.json", [&] {
            return Balance.GetSilverLootCoefficient(bots) * Balance.GetGoldLootCoefficient(bots) *
                       Balance.GetMaterialsLootCoefficient(bots) * Balance.GetRunesLootCoefficient(bots) >
                   0;
        });
    ExpectPositive("general_settings.json", general,
                   {"CollectLootRadius", "CollectThorHammerRadius", "ThorHammerCooldownTime", "TorchCooldownTime",
                    "TorchAliveTime", "FightModeDistanceEnter", "TorchThrowDistance", "TorchSectorRange",
                    "BaseSpringboardTime", "MinSpringboardTime", "SpringboardJumpHeight"});
    // Leaving needs a greater distance than entering, and equal values are a mistake too. With 5
    // to enter, 5 to leave fails and 6 passes.
    ExpectThat(general.FightModeDistanceLeave > general.FightModeDistanceEnter,
               "general_settings.json: FightModeDistanceLeave");
    CheckLookup("general_settings.json", [&] { Balance.GetPremiumBonusForSilverValue(100, /*playerVIPPoints*/ 0); });
}

TEST_F(BalanceContent, LeaguesFollowEachOther) {
    // The league screen shows the rewards on a track with even steps.
    const auto expectRewards = [&](const ILeagueSettings& league) {
        const auto& rewards = league.RewardsPerValue;
        const auto [from, to] = league.Value;
        // The first reward sets the step. In a league from 100 to 400 with a first reward at 150,
        // the step is 50, so 200 and 300 fit and 320 doesn't. Without rewards, or with the first
        // one at the very start, the step is 0. Then "step > 0" ends the condition before Last()
        // is called on an empty list or something is divided by 0.
        const int32_t step = rewards.empty() ? 0 : rewards[0].Count - from;
        ExpectThat(
            step > 0 && (to - from) % step == 0 && rewards.Last().Count <= to &&
                std::ranges::all_of(rewards, [&](const auto& reward) { return (reward.Count - from) % step == 0; }),
            Format("league.json: rewards of {0}", league.Number));
        // The next part needs a last reward to aim at, and it doesn't apply to novice leagues.
        if (rewards.empty() || league.IsNovice()) return;
        // One trophy below the last reward, against an opponent with equally many, a victory must
        // bring at least what a defeat costs. Winning 30 and losing 30 passes, but winning 28 and
        // losing 30 means falling behind at an even score.
        const int32_t trophyCount = rewards.Last().Count - 1;
        const int32_t won = ZR_Core::TrophiesCalculator::CalcDeltaTrophiesWin(trophyCount, {float(trophyCount)}),
                      lost = -ZR_Core::TrophiesCalculator::CalcDeltaTrophiesDefeat(trophyCount, {float(trophyCount)});
        ExpectThat(won > 0 && won >= lost,
                   Format("league.json: players who win half of their battles never get the last reward of {0}",
                          league.Number));
    };
    for (const auto& league : Balance.LeagueDesc->NewPlayerBattles) expectRewards(league);

    // Even near the end of a league, battles must count: both for players whose metascore just suffices for it, and for
    // much stronger ones.
    for (const LeagueSettingsDesc& league : Balance.LeagueDesc->LeaguesSettings)
        for (const int32_t metascore : {league.Metascore.MinCount, 2'000}) {
            // Both sides have the same trophies, 50 below the end of the league, so the result
            // depends on the metascore and the league. SetStakes writes the possible gain and loss
            // into these objects, which are read right after it.
            ZR_Core::AccountGameplayInfo player, enemy;
            player.PlayerTotalBattles = INT32_MAX; // not a new player
            player.Metascore = metascore;
            player.PlayerTrophies = enemy.PlayerTrophies = league.Value.MaxCount - 50;
            ZR_Core::TrophiesCalculator::SetStakes(BattleMode::Rating, {{TeamType::Team1, player, /*IsBot*/ false},
                                                                        {TeamType::Team2, enemy, /*IsBot*/ true}});
            ExpectThat(player.DeltaTrophiesWin > 0 && player.DeltaTrophiesDefeat < 0,
                       Format("league.json: nothing is at stake in league {0} with a metascore of {1}", league.Number,
                              metascore));
        }

    ExpectPositive("league.json", *Balance.LeagueDesc, {"TrophiesK"});
    // These hold the upper limits of the previous league. They start at 0, so the first league
    // must begin at 0 trophies and a metascore of 0.
    int32_t trophies = 0, metascore = 0;
    for (const LeagueSettingsDesc& league : Balance.LeagueDesc->LeaguesSettings) {
        const std::string where = Format("league.json: {0}", league.Number);
        expectRewards(league);
        for (const ArenaType arena : ZR::MetagameService::ArenaTypesEnabled()) {
            // Players don't get to these arenas in ordinary play, so a league needn't have a
            // reward for them.
            if (ZR::MetagameService::IsDevelopmentOnly(arena)) continue;
            const LeagueReward* const reward = league.GetRewardsPerVictory(arena);
            ExpectThat(reward && reward->Silver > 0, Format("{0}.RewardsPerVictory: {1}", where, EnumText(arena)));
        }
        // std::exchange returns the limit of the previous league and stores that of this one.
        // After a league from 0 to 300, the next must begin at exactly 300: 310 would leave a gap
        // and 290 an overlap. The exchange must therefore run once per league, in the order of the
        // list.
        ExpectThat(league.Value.MinCount == std::exchange(trophies, league.Value.MaxCount), where + ".Trophies");
        ExpectThat(league.Metascore.MinCount == std::exchange(metascore, league.Metascore.MaxCount),
                   where + ".Metascore");
        CheckLookup("general_settings.json: ChestsDesc", [&] {
            // A league needs as many chests as a player can have, neither fewer nor more.
            return Balance.GeneralSettings->ChestsDesc[league.Number].Count() ==
                   Balance.GeneralSettings->MaxChestsCount;
        });
    }
    // After the loop, trophies is the upper limit of the last league.
    ExpectThat(trophies <= Balance.GeneralSettings->TrophiesCalculator.T3,
               "league.json: players can't have as many trophies as the last league needs");
}

}
