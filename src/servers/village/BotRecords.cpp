/*
 * Invents a past for bots, computed from the player card and the game balance without random
 * numbers, so a bot looks the same each time somebody asks. The two statistics functions fill a
 * new record and return it, while CreateBotHeroes changes the village that it is given.
 * OrdinaryHeroOf and BuildingLevelOf keep the three results consistent: the hero credited with the
 * bot's battles is the first one in its village, and the levels of its heroes follow from the
 * drakkar level that its statistics show.
 */
#include "servers/village/BotRecords.h"

#include "game/balance/BalanceManager.h"
#include "game/data/kinds/Arenas.h"
#include "village/buildings/VillageController.h"
#include "village/heroes/Arsenal.h"

namespace GameServers {

static void AddActionCounts(ZR_Core::PlayerStatisticDesc& record, int64_t battles) {
    using enum ZR_Core::StatisticsActionType;
    // Counts per ten battles rather than per battle, so that rare actions can be integers too.
    static constexpr std::pair<ZR_Core::StatisticsActionType, int32_t> InTenBattles[] = {
        {TotalKillsAll, 75},         {TotalKills, 38},           {TotalHelpKills, 17},
        {TotalKilledSwordsmans, 10}, {TotalKilledSpearsmans, 8}, {TotalKilledAxefighters, 9},
        {TotalKilledBerserks, 6},    {TotalKilledStriders, 5},   {TotalKilledNPC, 37},
        {TotalKilledLancelots, 1},   {TotalKilledGuardians, 5},  {TotalKilledMilitiamans, 19},
        {TotalKilledPeasants, 12},   {TotalDeaths, 33},          {TotalDrakarsBurns, 4},
        {TotalTorchesTaken, 11},     {TotalTorchesLost, 6},      {TotalDestroyGates, 3},
        {TotalMakeDamage, 24'000},   {TotalUsedGlyphs, 21},      {TotalUsedAbilities, 118},
        {TotalChangeSoulsDone, 64},  {TotalMetersMoved, 8'300},
    };
    // Multiplies before dividing to keep the remainder: 15 battles give 15 * 75 / 10 = 112 for
    // TotalKillsAll, while 15 / 10 * 75 would give only 75. The product is calculated in 64 bits
    // because `battles` is an int64_t.
    for (const auto& [action, count] : InTenBattles) record.IncreaseStatisticValue(action, battles * count / 10);
}

/// Returns the type of the hero with this number. The first one is the strongest, and the bot's favourite.
static OrdinaryCharacterType OrdinaryHeroOf(const PlayerCard& bot, int32_t number) {
    const auto types = base::EnumValues<OrdinaryCharacterType>();
    // Consecutive numbers give consecutive types, so a bot's ordinary heroes differ until the
    // types run out and start again.
    return types[static_cast<size_t>(bot.AccountId + number) % types.size()];
}

ZR_Core::PlayerStatisticDesc MakeBattleStatistics(const PlayerCard& bot) {
    constexpr ArenaType Arenas[] = {ArenaType::Breendalen, ArenaType::Trollheim, ArenaType::Lindisfarne,
                                    ArenaType::Nemeton};
    constexpr int32_t FamePerBattle = 80;   // roughly, including fame from other sources
    constexpr int32_t ValorPerBattle = 680; // the score for what AddActionCounts adds
    // Rounds down: 1000 points make 12 battles, and fewer than 80 make none. Without battles the
    // loop is skipped, and no best battle is recorded.
    const int32_t battles = bot.BattlePoints / FamePerBattle;
    const int32_t winsOfTen = 5 + bot.AccountId % 2; // so that not all bots are alike
    ZR_Core::PlayerStatisticDesc record(bot.AccountId);
    // Since 7 and 10 have no common divisor, i * 7 % 10 takes each value from 0 to 9 once in ten
    // battles: 0, 7, 4, 1, 8, 5, 2, 9, 6, 3. With winsOfTen = 5, battles 0, 2, 3, 6 and 9 are won.
    for (int32_t i = 0; i < battles; i++)
        record.UpdateBattleEnded({.IsWon = i * 7 % 10 < winsOfTen, // mixes victories and defeats
                                  .ArenaType = Arenas[(i + bot.AccountId) % 4],
                                  .Duration = 210,
                                  .IsFirstInTeam = i % 4 == 0,
                                  .TeamKeptItsDrakkars = i % 3 == 0,
                                  .Valor = ValorPerBattle,
                                  .RobbedSilver = 140,
                                  .RobbedBuildings = i % 2});
    AddActionCounts(record, battles);
    // Number 0 is also the first hero that CreateBotHeroes adds.
    const CharacterViewType favourite = ToCharacterViewType(OrdinaryHeroOf(bot, 0));
    record.IncreaseStatisticValue(ZR_Core::ToTotalPlayedStatistics(favourite), battles);
    const CharacterEffectType ability =
        ZR_Core::Managers::BalanceManager::Instance().GetCharacterBalance(favourite)->Ability1;
    record.IncreaseStatisticValue(ZR_Core::ToTotalUsedStatistics(ability), battles);
    // The most damage, trophies and valor in a single battle.
    if (battles > 0) record.UpdateTotal(5200, 30, 3 * ValorPerBattle);
    return record;
}

/// Returns the level of a bot's buildings, which rises from village level 6 on.
static int32_t BuildingLevelOf(const PlayerCard& bot) {
    constexpr int32_t MaxLevel = 10;
    // Village levels up to 5 give 1, level 6 gives 3, level 9 gives 9, and from level 10 on the
    // maximum applies.
    return std::clamp(2 * bot.VillageLevel - 9, 1, MaxLevel);
}

ZR_Core::PlayerVillageStatisticDesc MakeVillageStatistics(const PlayerCard& bot) {
    using enum ZR_Core::VillageStatisticsActionType;
    const int32_t level = BuildingLevelOf(bot);
    ZR_Core::PlayerVillageStatisticDesc record;
    record.AccountID = bot.AccountId;
    for (const auto building : {TotalLevelGreatHall, TotalLevelSmithy, TotalLevelDrakar})
        record.SetStatisticValue(building, level);
    record.SetStatisticValue(TotalLevelShrine, std::max(level - 1, 1));
    // Hired minus dismissed heroes must equal the number on the card, hence `level` is added here
    // and dismissed below.
    record.SetStatisticValue(TotalHireCharacters, bot.CharactersCount + level);
    record.SetStatisticValue(TotalFireCharacters, level);
    record.SetStatisticValue(TotalCreateItems, 6 * level);
    record.SetStatisticValue(TotalCreateGlyph, 9 * level);
    record.SetStatisticValue(TotalThrowDice, 8 * level);
    record.SetStatisticValue(TotalDroppedSix, level);
    return record;
}

void CreateBotHeroes(const PlayerCard& bot, HostVillage& village) {
    const Arsenal& arsenal = village.VillageController->Arsenal();
    // Do nothing if the heroes were created earlier: they stay ashore, while those of a new player are on the ship.
    if (arsenal.DrakkarCharactersCount() == 0 && arsenal.TotalCharactersCount() == bot.CharactersCount) return;
    // Also reached if the number of heroes differs from the card: then the whole set is replaced.
    village.RemoveHeroes(arsenal.Characters().Keys());
    const auto premium = base::EnumValues<PremiumCharacterType>();
    const int32_t maxLevel =
        ZR_Core::Managers::BalanceManager::Instance().GetCharacterMaxLevelByDrakar(BuildingLevelOf(bot));
    // Heroes 2, 5, 8 and so on are premium ones. Levels fall by one after every two heroes: a
    // maximum of 10 gives 10, 10, 9, 9, 8, but never less than 1.
    for (int32_t i = 0; i < bot.CharactersCount; i++) {
        const auto number = static_cast<size_t>(bot.AccountId + i);
        village.AddHero({.Type = i % 3 == 2 ? ToCharacterType(premium[number % premium.size()])
                                            : ToCharacterType(OrdinaryHeroOf(bot, i)),
                         .Level = std::max(maxLevel - i / 2, 1)});
    }
}

}
