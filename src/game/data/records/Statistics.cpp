/*
 * Keeps a player's lifetime statistics: counters numbered by StatisticsActionType, sorted into
 * display groups, raised by battle results, and mapped to database columns and a binary form. A
 * counter's slot in PlayerStatisticDesc is its position in StatisticsActionTypes, so lookups and
 * the binary form depend on that order. Results come in through UpdateBattleEnded or Add and are
 * added by IncreaseStatisticValue, which refuses negative amounts and overflow. UpdateTotal
 * derives averages, percentages, maxima and favourites from the counters, so it has to run after
 * the results are added. A village's counters are plain members instead, which a table finds by
 * enumerator.
 */
#include "game/data/records/Statistics.h"

#include "base/Describe.h"
#include "base/Errors.h"
#include "base/Format.h"
#include "base/Wire.h"
#include "game/data/kinds/Arenas.h"
#include "game/data/kinds/EffectTypes.h"
#include "game/data/records/AbilityCounters.h"

namespace ZR_Core {

using enum StatisticsActionType;

namespace {
// Both ends are included, so a single counter is written as a range with equal ends, such as {15,
// 15}.
struct NumberRange {
    int32_t First, Last;
};
// An initializer_list only refers to its elements. They live as long as Groups because the braces
// initialize the rows directly; passing the list through a constructor would lose that.
struct CounterGroup {
    StatisticGroup Group;
    std::initializer_list<NumberRange> Counters;
};
/// The counters are listed by their numbers in StatisticsActionType. Some belong to no group, such as those of killed
/// Murdochs, Weylins and Ferguses.
const CounterGroup Groups[] = {
    {StatisticGroup::TotalBattles, {{10, 11}, {15, 15}, {260, 268}, {272, 277}}},
    {StatisticGroup::TotalKillsAll, {{20, 21}, {23, 38}, {401, 401}, {403, 403}}},
    {StatisticGroup::TotalDeaths, {{40, 40}}},
    {StatisticGroup::TotalRobbedBuildings, {{50, 52}, {54, 59}}},
    {StatisticGroup::TotalDrakarsBurns, {{70, 73}}},
    {StatisticGroup::TotalValorReceived, {{80, 82}}},
    {StatisticGroup::TotalMakeDamage, {{90, 92}}},
    {StatisticGroup::Other, {{100, 101}, {110, 111}, {160, 160}, {203, 203}}},
};

/// The counter that is named after the value, or nullopt.
template <class E> std::optional<StatisticsActionType> CounterFor(const char* prefix, E value) {
    thread_local std::string name; // reused, because characters increase counters all the time
    // The lookup goes by spelling: the prefix TotalPlayed and the value Axefighter give
    // TotalPlayedAxefighter. Renaming an enumerator on one side only therefore breaks the link
    // without a compile error. The assign call replaces what the previous call left in the buffer.
    name.assign(prefix).append(base::EnumName(value));
    return base::TryParseEnum<StatisticsActionType>(name);
}

// Ties an arena to its three counters. Battles and Wins are raised after each battle, while
// WinPercentage is only written by UpdateTotal.
struct ArenaCounters {
    ArenaType Arena;
    StatisticsActionType Battles, Wins, WinPercentage;
};
// An arena needs either a row here or a place in IsUncounted; with neither,
// UpdateStatisticByArenaType and GetTotalBattlesAtArena throw for it.
constexpr ArenaCounters Arenas[] = {
    {ArenaType::Lindisfarne, TotalBattlesLindisfarne, TotalBattleWinsLindisfarne, TotalPercentOfWinsLindisfarne},
    {ArenaType::Trollheim, TotalBattlesTrollheim, TotalBattleWinsTrollheim, TotalPercentOfWinsTrollheim},
    {ArenaType::Breendalen, TotalBattlesBreendalen, TotalBattleWinsBreendalen, TotalPercentOfWinsBreendalen},
    {ArenaType::Nemeton, TotalBattlesNemeton, TotalBattleWinsNemeton, TotalPercentOfWinsNemeton},
};
bool IsUncounted(ArenaType arena) { return arena == ArenaType::Ting || arena == ArenaType::TestingRoom; }
}

// The list is built on the first call and then shared, so the returned reference stays valid. It
// has to be in ascending order without gaps in the list itself, because IndexOf searches it by
// bisection and uses the position as the slot number.
const BXList<StatisticsActionType>& StatisticsActionTypes() {
    static const auto types = BX::Core::ToBXList(base::EnumValues<StatisticsActionType>());
    return types;
}

// Looks up the row of the group and tests the counter's number against its ranges. In
// TotalRobbedBuildings, for example, 52 lies in {50, 52} and 54 in {54, 59}, but 53
// (TotalRobbedMaterials) lies in neither and gives false. A group without a row has no counters.
bool IsGroup(StatisticsActionType type, StatisticGroup group) {
    const auto number = static_cast<int32_t>(type);
    const auto* row = std::ranges::find(Groups, group, &CounterGroup::Group);
    return row != std::end(Groups) && std::ranges::any_of(row->Counters, [number](const NumberRange& range) {
               return range.First <= number && number <= range.Last;
           });
}

// Filters the full list on each call, so the result keeps its order and belongs to the caller.
BXList<StatisticsActionType> CountersOf(StatisticGroup group) {
    return StatisticsActionTypes().FindAll([group](StatisticsActionType type) { return IsGroup(type, group); });
}

// The group TotalKillsAll has three headings, TotalKillsAll, TotalKills and TotalKilledNPC,
// whereas Other has none. GroupOrder puts the rows below the right heading.
bool IsGroupHeader(StatisticsActionType type) {
    switch (type) {
    case TotalBattles:
    case TotalKillsAll:
    case TotalKills:
    case TotalKilledNPC:
    case TotalDeaths:
    case TotalRobbedBuildings:
    case TotalDrakarsBurns:
    case TotalValorReceived:
    case TotalMakeDamage: return true;
    default: return false;
    }
}

// Keys 1, 2 and 4 are headings; 3 marks the characters listed below TotalKills, and 5 those below
// TotalKilledNPC. The comparisons rely on the enumerators' numbers, so a new enumerator placed
// inside one of these ranges gets its key as well.
int32_t GroupOrder(StatisticsActionType type) {
    if (type == TotalKillsAll) return 1;
    if (type == TotalKills) return 2;
    if (type >= TotalKilledSwordsmans && type <= TotalKilledWitches) return 3;
    if (type == TotalKilledNPC) return 4;
    if (type >= TotalKilledLancelots && type <= TotalKilledPeasants) return 5;
    // The counters 400 to 404 are numbered far from 23 to 33 but belong below the same heading, so
    // they share key 3: TotalKilledEogans (401) gives 3, while TotalDeaths (40) gives 0.
    return type >= TotalKilledMurdochs && type <= TotalKilledFerguses ? 3 : 0;
}

// Returns nullopt instead of throwing, so that GetLikeAbility can go through all effects and pass
// over those without a counter.
std::optional<StatisticsActionType> FindUsedCounter(CharacterEffectType type) {
    // The counter is spelled Valiance, not Valiant, so the lookup by name would miss it.
    if (type == CharacterEffectType::ValiantSpirit) return TotalUsedValianceSpirit;
    return base::EnumName(type).empty() ? std::nullopt : CounterFor("TotalUsed", type);
}

// The strict form of FindUsedCounter, for callers that need a counter and treat an uncounted
// effect as an error.
StatisticsActionType ToTotalUsedStatistics(CharacterEffectType type) {
    const auto counter = FindUsedCounter(type);
    if (!counter)
        throw base::ArgumentOutOfRangeException("_this", "Invalid ability effect type for TotalUsed statistics!");
    return *counter;
}

StatisticsActionType ToTotalPlayedStatistics(CharacterViewType type) {
    if (!IsPlayerAI(type)) // despite its name, IsPlayerAI is true for all characters that players can have
        throw base::ArgumentOutOfRangeException("_this", "Invalid character type for TotalPlayed statistics!");
    // The result is dereferenced at once, so each type that IsPlayerAI accepts must have a counter
    // named TotalPlayed plus the type's name. Add both together when a character becomes playable.
    return *CounterFor("TotalPlayed", type);
}

// Glyph uses are kept in a dictionary by effect, so a new effect needs neither an enumerator nor a
// column. PlayerStatisticDesc stores the whole record in its Jsonb column.
DESCRIBE(StatisticsDesc, TotalUsedGlyphsByEffect)
WIRE_JSON(StatisticsDesc)

void StatisticsDesc::AddUsedGlyphs(CharacterEffectType effect, int32_t count) {
    // Keeps effects with no uses out of the dictionary, and so out of the stored record.
    if (count == 0) return;
    if (int32_t* used = TotalUsedGlyphsByEffect.Find(effect))
        *used += count;
    else
        TotalUsedGlyphsByEffect.Add(effect, count);
}

// Merges by effect: with 2 uses here and 3 in the delta, the effect ends at 5, and an effect found
// only in the delta gets a new entry.
void StatisticsDesc::Add(const StatisticsDesc& delta) {
    for (const auto& [effect, count] : delta.TotalUsedGlyphsByEffect) AddUsedGlyphs(effect, count);
}

// Turns an enumerator into its slot in m_counters. The numbers have gaps but the slots don't: 10
// to 18 take slots 0 to 8, so TotalKillsAll (20) is in slot 9 and TotalRobbedBuildings (50) in
// slot 30. The array length must equal the number of enumerators, so change it whenever one is
// added or removed.
size_t PlayerStatisticDesc::IndexOf(StatisticsActionType type) {
    const auto& types = StatisticsActionTypes();
    const auto found = std::lower_bound(types.begin(), types.end(), type);
    // The search stops at the first type that isn't smaller. For a number in a gap, such as 19,
    // that is TotalKillsAll (20), so the comparison is needed to tell a hit from a neighbour.
    if (found == types.end() || *found != type) throw base::KeyNotFoundException(base::EnumText(type));
    return static_cast<size_t>(found - types.begin());
}

// Both checks come before the addition, so a refused amount leaves the counter as it was. Zero is
// accepted and changes nothing.
void PlayerStatisticDesc::IncreaseStatisticValue(StatisticsActionType type, int64_t value) {
    int64_t& counter = Counter(type);
    // The amount in the message is negated as an unsigned number: -5 becomes 5, and even the
    // lowest int64_t, which has no positive counterpart of its own type, is shown correctly.
    if (value < 0)
        throw base::ArgumentException(
            base::Format("Statistic {0} with value {1} is not increasing but decreasing by {2}.", type, counter,
                         uint64_t{0} - static_cast<uint64_t>(value)));
    // Compares with the room that is left instead of testing the sum, since a signed sum that is
    // too large would already be undefined behaviour. The subtraction can't overflow because value
    // isn't negative here.
    if (counter > std::numeric_limits<int64_t>::max() - value)
        throw base::OverflowException(
            base::Format("Overflow of statistic {0} with value {1} on increasing it by {2}.", type, counter, value));
    counter += value;
}

// Counters are raised one after another, so if one of them throws, those before it stay raised.
void PlayerStatisticDesc::Add(const Counters& statistic, const ZR_Core::StatisticsDesc& delta) {
    for (const auto& [type, value] : statistic) IncreaseStatisticValue(type, value);
    StatisticsDesc.Add(delta);
    // Looks at the losses in the added counters, not at the lifetime total, which stays above zero
    // after the first defeat. The reset follows the additions, so it also discards any wins in a
    // row from the same batch: a streak of 4 plus a defeat ends at 0.
    const int64_t* losses = statistic.Find(TotalBattleLosses);
    if (losses && *losses > 0) Counter(TotalBattleWinsInARow) = 0;
}

// Translates the summary into counters for Add, then handles the glyphs and the arena separately.
// Percentages, averages and favourites stay out of date until UpdateTotal runs.
void PlayerStatisticDesc::UpdateBattleEnded(const BattleSummary& battle) {
    // A material that wasn't robbed has no entry and counts as 0. With 3 metal, 5 wood and no
    // leather, TotalRobbedMaterials grows by 8.
    const auto materials = [&](MaterialType type) {
        const int32_t* count = battle.RobbedMaterials.Find(type);
        return count ? *count : 0;
    };
    const int32_t metal = materials(MaterialType::Metal), wood = materials(MaterialType::Wood),
                  leather = materials(MaterialType::Leather);
    // The flags add 1 or 0. A defeat thus adds 0 to TotalBattleWinsInARow and 1 to
    // TotalBattleLosses, and it is this 1 that makes Add reset the streak. The duration loses its
    // fraction, so 754.9 seconds count as 754.
    Add({{TotalBattles, 1},
         {TotalBattlesIncludingSinglePlayer, 1},
         {TotalBattleWins, battle.IsWon},
         {TotalBattleWinsInARow, battle.IsWon},
         {TotalBattleLosses, !battle.IsWon},
         {TotalBattleWinsToNil, battle.IsWon && battle.TeamKeptItsDrakkars},
         {TotalValorReceived, battle.Valor},
         {TotalRobbedMaterials, metal + wood + leather},
         {TotalRoberedMetal, metal},
         {TotalRoberedWood, wood},
         {TotalRoberedLeather, leather},
         {TotalRobbedRunes, battle.RobbedRunes},
         {TotalRobbedGold, battle.RobbedGold},
         {TotalRobbedSilver, battle.RobbedSilver},
         {TotalRobbedBuildings, battle.RobbedBuildings},
         {TotalTimeInGame, static_cast<int64_t>(battle.Duration)},
         {TotalFirstInTeam, battle.IsFirstInTeam}});
    for (const auto& [effect, count] : battle.UsedGlyphs) {
        // Raised before the record by effect, so a negative count throws before it can reach the
        // dictionary, where AddUsedGlyphs has no such check.
        IncreaseStatisticValue(TotalUsedGlyphs, count);
        StatisticsDesc.AddUsedGlyphs(effect, count);
    }
    // Runs last, so when an unknown arena throws, the results above are already counted.
    UpdateStatisticByArenaType(battle.IsWon, battle.ArenaType);
}

void PlayerStatisticDesc::UpdateStatisticByArenaType(bool isWon, ArenaType arenaType) {
    // Battles in these arenas still count in the general totals; only the counters by arena are
    // left out.
    if (IsUncounted(arenaType)) return;
    const auto* row = std::ranges::find(Arenas, arenaType, &ArenaCounters::Arena);
    if (row == std::end(Arenas))
        throw base::ArgumentException("not recognized arena type, may be need add? " + base::EnumText(arenaType));
    IncreaseStatisticValue(row->Battles, 1);
    if (isWon) IncreaseStatisticValue(row->Wins, 1);
}

// Gives 0 for an arena without statistics, but throws for one that Arenas doesn't know, so a
// caller can tell the two apart.
int64_t PlayerStatisticDesc::GetTotalBattlesAtArena(ArenaType arenaType) const {
    if (IsUncounted(arenaType)) return 0;
    const auto* row = std::ranges::find(Arenas, arenaType, &ArenaCounters::Arena);
    if (row == std::end(Arenas)) throw base::ArgumentOutOfRangeException("arenaType");
    return Counter(row->Battles);
}

int64_t PlayerStatisticDesc::PercentOf(StatisticsActionType part, StatisticsActionType whole) const {
    const int64_t count = Counter(whole);
    return count < 1 ? 0
                     : static_cast<int64_t>(static_cast<double>(Counter(part)) * 100.0 / static_cast<double>(count));
}

// Writes the counters directly instead of through IncreaseStatisticValue, because a percentage,
// average or favourite may also go down or change. Running it again with the same arguments gives
// the same values.
void PlayerStatisticDesc::UpdateTotal(int64_t maxDamagePerBattle, int32_t maxTrophiesPerBattle,
                                      int32_t maxValorPerBattle) {
    const int64_t battles = Counter(TotalBattles);
    // Maxima can't be recalculated from the totals, so the stored value is kept unless the new one
    // is higher.
    const auto raise = [this](StatisticsActionType type, int64_t value) {
        Counter(type) = std::max(Counter(type), value);
    };
    // Favourites are stored as the number of the enumerator, not as a count.
    Counter(TotalLikeAbility) = static_cast<int64_t>(GetLikeAbility());
    Counter(TotalLikeCharacter) = static_cast<int64_t>(GetLikeCharacter());
    raise(TotalMaxDamagePerBattle, maxDamagePerBattle);
    // Whole-number division: 1000 damage in 3 battles is stored as 333.
    Counter(TotalAverageDamagePerBattle) = battles < 1 ? 0 : Counter(TotalMakeDamage) / battles;
    raise(TotalMaxTrophiesPerBattle, maxTrophiesPerBattle);
    Counter(TotalPercentOfWins) = PercentOf(TotalBattleWins, TotalBattles);
    Counter(TotalPercentOfLosses) = PercentOf(TotalBattleLosses, TotalBattles);
    for (const ArenaCounters& row : Arenas) Counter(row.WinPercentage) = PercentOf(row.Wins, row.Battles);
    Counter(TotalPercentOfWinsInRaids) = PercentOf(TotalRaidWins, TotalRaids);
    // Calculated in floating point and then cut off: 250 valor in 4 battles is 62.5 and is stored
    // as 62.
    Counter(TotalAverageValorPerBattle) =
        battles < 1
            ? 0
            : static_cast<int64_t>(static_cast<float>(Counter(TotalValorReceived)) / static_cast<float>(battles));
    raise(TotalMaxValorPerBattle, maxValorPerBattle);
}

// Finds the highest counter in one pass. TrippleHit is the answer as long as no ability has been
// used.
CharacterEffectType PlayerStatisticDesc::GetLikeAbility() const {
    auto favourite = CharacterEffectType::TrippleHit;
    int64_t maximum = 0;
    for (const CharacterEffectType type : base::EnumValues<CharacterEffectType>()) {
        const auto counter = FindUsedCounter(type);
        // Only a strictly higher count replaces the favourite, so on a tie the ability that comes
        // first in EnumValues wins.
        if (!counter || Counter(*counter) <= maximum) continue;
        maximum = Counter(*counter);
        favourite = type;
    }
    return favourite;
}

// Works like GetLikeAbility, with Axefighter as the answer before any battle has been counted.
CharacterViewType PlayerStatisticDesc::GetLikeCharacter() const {
    auto favourite = CharacterViewType::Axefighter;
    int64_t maximum = 0;
    for (const CharacterViewType type : base::EnumValues<CharacterViewType>()) {
        // Has to come first, because ToTotalPlayedStatistics throws for types that aren't a
        // player's character.
        if (!IsPlayerAI(type)) continue;
        const int64_t played = Counter(ToTotalPlayedStatistics(type));
        if (played <= maximum) continue;
        maximum = played;
        favourite = type;
    }
    return favourite;
}

// The counters are written without their numbers, so only the position tells which is which. Both
// ends need the same StatisticsActionType: an enumerator inserted in the middle shifts all
// counters after it.
void PlayerStatisticDesc::WriteTo(base::BinaryWriter& writer) const {
    writer.Write(AccountID);
    for (const int64_t counter : m_counters) writer.Write(counter);
    writer.Write(StatisticsDesc);
}
// Must read in exactly the order of WriteTo. It replaces the current values instead of adding to
// them.
void PlayerStatisticDesc::ReadFrom(base::BinaryReader& reader) {
    reader.Read(AccountID);
    for (int64_t& counter : m_counters) reader.Read(counter);
    reader.Read(StatisticsDesc);
}

namespace {
// It equals TotalDrakarsBurns, so Counter reaches the same slot under either name.
constexpr StatisticsActionType TotalDrakkarBurns = TotalDrakarsBurns; // gives the member its name in JSON
}
// Some columns are named after other things, such as s_total_robbed_glyphs for the glyphs used.
#define Stat(Name, ColumnName) Column(Counter(Name), ColumnName " Bigint")

// A counter gets a column only through an entry here; TotalLootGold, for instance, has none and is
// carried by the binary form alone. A new enumerator therefore has to be added here too if it is
// to be stored in a column.
DESCRIBE(
    PlayerStatisticDesc, Table("player_data.statistic", "SelectAllByKey, UpdateSingleByKey, MultipleUpdateByKey"),
    Column(AccountID, "s_account_id Integer key"), Stat(TotalKills, "s_total_kills"),
    Stat(TotalDeaths, "s_total_deaths"), Stat(TotalDrakkarBurns, "s_total_drakkar_burns"),
    Stat(TotalBattles, "s_total_battles"),
    Stat(TotalBattlesIncludingSinglePlayer, "s_total_battles_including_single_player"),
    Stat(TotalBattleWins, "s_total_battle_wins"), Stat(TotalBattleWinsInARow, "s_total_battle_wins_row"),
    Stat(TotalBattleWinsToNil, "s_total_battle_wins_to_nil"), Stat(TotalHelpKills, "s_total_help_kills"),
    Stat(TotalMakeDamage, "s_total_make_damage"), Stat(TotalRobbedBuildings, "s_total_robbed_buildings"),
    Stat(TotalRobbedGold, "s_total_robbed_gold"), Stat(TotalRobbedSilver, "s_total_robbed_silver"),
    Stat(TotalRobbedRunes, "s_total_robbed_runes"), Stat(TotalRobbedMaterials, "s_total_robbed_materials"),
    Stat(TotalUsedGlyphs, "s_total_robbed_glyphs"), Stat(TotalUsedAbilities, "s_total_used_abilities"),
    Stat(TotalValorReceived, "s_total_valor_received"),
    Stat(TotalAverageDamagePerBattle, "s_total_average_damage_per_battle"),
    Stat(TotalMaxDamagePerBattle, "s_total_max_damage_per_battle"),
    Stat(TotalAverageValorPerBattle, "s_total_average_valor_per_battle"),
    Stat(TotalMaxValorPerBattle, "s_total_max_valor_per_battle"), Stat(TotalKillsAll, "s_total_kills_all"),
    Stat(TotalBattleLosses, "s_total_battle_losses"), Stat(TotalPercentOfWins, "s_total_percent_of_wins"),
    Stat(TotalPercentOfLosses, "s_total_percent_of_losses"), Stat(TotalKilledNPC, "s_total_killed_npc"),
    Stat(TotalKeysFound, "s_total_keys_found"), Stat(TotalRobberyBotched, "s_total_robbery_botched"),
    Stat(TotalTorchesTaken, "s_total_torches_taken"), Stat(TotalTorchesLost, "s_total_torches_lost"),
    Stat(TotalFireplacesIgnited, "s_total_fireplaces_ignited"), Stat(TotalTimeInGame, "s_total_time_in_game"),
    Stat(TotalChangeSoulsDone, "s_total_change_souls_done"), Stat(TotalMetersMoved, "s_total_meters_moved"),
    Stat(TotalKilledSwordsmans, "s_total_killed_swordsmans"), Stat(TotalKilledSpearsmans, "s_total_killed_spearsmans"),
    Stat(TotalKilledAxefighters, "s_total_killed_axefighters"), Stat(TotalKilledBerserks, "s_total_killed_berserks"),
    Stat(TotalKilledStriders, "s_total_killed_striders"), Stat(TotalKilledRuriks, "s_total_killed_ruriks"),
    Stat(TotalKilledGunnars, "s_total_killed_gunnars"), Stat(TotalKilledBrynhildrs, "s_total_killed_brynhildrs"),
    Stat(TotalKilledIngvarrs, "s_total_killed_ingvarrs"), Stat(TotalKilledStirfuses, "s_total_killed_stirfuses"),
    Stat(TotalKilledLancelots, "s_total_killed_lancelots"), Stat(TotalKilledMilitiamans, "s_total_killed_militiamans"),
    Stat(TotalKilledPeasants, "s_total_killed_peasants"), Stat(TotalKilledWitches, "s_total_killed_witches"),
    Stat(TotalKilledMurdochs, "s_total_killed_murdochs"), Stat(TotalKilledEogans, "s_total_killed_eogans"),
    Stat(TotalKilledWeylins, "s_total_killed_weylins"), Stat(TotalKilledGalvins, "s_total_killed_galvins"),
    Stat(TotalKilledFerguses, "s_total_killed_ferguses"), Stat(TotalKilledGuardians, "s_total_killed_guardians"),
    Stat(TotalRoberedMetal, "s_total_robered_metal"), Stat(TotalRoberedWood, "s_total_robered_wood"),
    Stat(TotalRoberedLeather, "s_total_robered_leather"),
    Stat(TotalMaxTrophiesPerBattle, "s_total_max_trophies_per_battle"), Stat(TotalLikeAbility, "s_total_like_ability"),
    Stat(TotalUsedTrippleHit, "s_total_used_tripple_hit"), Stat(TotalUsedEagerness, "s_total_used_eagerness"),
    Stat(TotalUsedPenetrating, "s_total_used_penetrating"), Stat(TotalUsedDodging, "s_total_used_dodging"),
    Stat(TotalUsedValianceSpirit, "s_total_used_valiance_spirit"), Stat(TotalUsedBlink, "s_total_used_guard_spirit"),
    Stat(TotalUsedCrownHit, "s_total_used_crown_hit"), Stat(TotalUsedCounterblow, "s_total_used_counterblow"),
    Stat(TotalUsedStunning, "s_total_used_stunning"), Stat(TotalUsedRam, "s_total_used_ram"),
    Stat(TotalUsedMasterHit, "s_total_used_master_hit"), Stat(TotalUsedParry, "s_total_used_parry"),
    Stat(TotalUsedBackstab, "s_total_used_backstab"), Stat(TotalUsedStealthiness, "s_total_used_stealthiness"),
    Stat(TotalUsedWhirligig, "s_total_used_whirligig"), Stat(TotalUsedRush, "s_total_used_rush"),
    Stat(TotalUsedFearWave, "s_total_used_fear_wave"), Stat(TotalUsedLunge, "s_total_used_lunge"),
    Stat(TotalUsedBladeMaster, "s_total_used_blade_master"), Stat(TotalUsedShieldBash, "s_total_used_shield_bash"),
    Stat(TotalUsedLivingFortress, "s_total_used_living_fortress"), Stat(TotalUsedCorruption, "s_total_used_corruption"),
    Stat(TotalUsedReap, "s_total_used_reap"), Stat(TotalUsedShoulderSmash, "s_total_used_shoulder_smash"),
    Stat(TotalUsedKick, "s_total_used_kick"), Stat(TotalUsedWarCry, "s_total_used_war_cry"),
    Stat(TotalUsedInspire, "s_total_used_inspire"), Stat(TotalLikeCharacter, "s_total_like_character"),
    Stat(TotalPlayedAxefighter, "s_total_played_axefighter"), Stat(TotalPlayedBerserk, "s_total_played_berserk"),
    Stat(TotalPlayedBrynhildr, "s_total_played_brynhildr"), Stat(TotalPlayedGunnar, "s_total_played_gunnar"),
    Stat(TotalPlayedRurik, "s_total_played_rurik"), Stat(TotalPlayedSpearman, "s_total_played_spearman"),
    Stat(TotalPlayedStirfus, "s_total_played_stirfus"), Stat(TotalPlayedStrider, "s_total_played_strider"),
    Stat(TotalPlayedSwordsman, "s_total_played_swordsman"), Stat(TotalPlayedWitch, "s_total_played_witch"),
    Stat(TotalPlayedIngvarr, "s_total_played_ingvarr"), Stat(TotalPlayedMurdoch, "s_total_played_murdoch"),
    Stat(TotalPlayedEogan, "s_total_played_eogan"), Stat(TotalPlayedWeylin, "s_total_played_weylin"),
    Stat(TotalPlayedGalvin, "s_total_played_galvin"), Stat(TotalPlayedFergus, "s_total_played_fergus"),
    Stat(TotalBattlesLindisfarne, "s_total_battles_lindisfarne"),
    Stat(TotalBattleWinsLindisfarne, "s_total_battle_wins_lindisfarne"),
    Stat(TotalPercentOfWinsLindisfarne, "s_total_percent_of_wins_lindisfarne"),
    Stat(TotalBattlesTrollheim, "s_total_battles_trollheim"),
    Stat(TotalBattleWinsTrollheim, "s_total_battle_wins_trollheim"),
    Stat(TotalPercentOfWinsTrollheim, "s_total_percent_of_wins_trollheim"),
    Stat(TotalBattlesBreendalen, "s_total_battles_breendalen"),
    Stat(TotalBattleWinsBreendalen, "s_total_battle_wins_breendalen"),
    Stat(TotalPercentOfWinsBreendalen, "s_total_percent_of_wins_breendalen"),
    Stat(TotalBattlesNemeton, "s_total_battles_nemeton"), Stat(TotalBattleWinsNemeton, "s_total_battle_wins_nemeton"),
    Stat(TotalPercentOfWinsNemeton, "s_total_percent_of_wins_nemeton"),
    Stat(TotalBattlesForest, "s_total_battles_forest"), Stat(TotalBattleWinsForest, "s_total_battle_wins_forest"),
    Stat(TotalPercentOfWinsForest, "s_total_percent_of_wins_forest"), Stat(TotalRaids, "s_total_raids"),
    Stat(TotalRaidWins, "s_total_raid_wins"), Stat(TotalPercentOfWinsInRaids, "s_total_percent_of_wins_in_raids"),
    Stat(TotalLootGoldBags, "s_total_loot_gold_bags"), Stat(TotalLootSilverBags, "s_total_loot_silver_bags"),
    Stat(TotalDestroyGates, "s_total_destroy_gates"),
    Stat(TotalKillsCharactersWithTorch, "s_total_kills_characters_with_torch"),
    Stat(TotalKillsWithoutAsist, "s_total_kills_without_asist"), Stat(TotalFirstInTeam, "s_total_first_in_team"),
    Stat(TotalLocalPlayerShocks, "s_local_player_total_shocks"),
    Stat(TotalLocalPlayerHitImmunities, "s_total_local_player_hit_immunities"),
    Stat(TotalSoulChangedIfCurrentAlive, "s_total_soul_changed_if_current_alive"),
    Column(StatisticsDesc, "s_statistics Jsonb"))

#undef Stat

DESCRIBE(PlayerVillageStatisticDesc, Table("player_data.statistic", "SelectAllByKey, UpdateSingleByKey"),
         Column(AccountID, "s_account_id Integer key"), TotalBestGeneralRank,
         Column(TotalFests, "s_total_fests Bigint"), Column(TotalHireCharacters, "s_total_hire_characters Bigint"),
         Column(TotalFireCharacters, "s_total_fire_characters Bigint"),
         Column(TotalCreateItems, "s_total_create_items Bigint"),
         Column(TotalDestroyItems, "s_total_destroy_items Bigint"),
         Column(Named(TotalCreateGlyph, "TotalCerateGlyph"), "s_total_cerate_glyph Bigint"),
         Column(TotalDestroyGlyph, "s_total_destroy_glyph Bigint"), Column(TotalThrowDice, "s_total_throw_dice Bigint"),
         Column(TotalBoughtdrakarHeads, "s_total_bought_drakar_heads Bigint"),
         Column(Named(TotalLevelGreatHall, "TotalLevelGreatHallImpl"), "s_total_level_greathall Bigint"),
         Column(Named(TotalLevelSmithy, "TotalLevelSmithyImpl"), "s_total_level_smithy Bigint"),
         Column(Named(TotalLevelShrine, "TotalLevelShrineImpl"), "s_total_level_shrine Bigint"),
         Column(Named(TotalLevelDrakar, "TotalLevelDrakarImpl"), "s_total_level_drakar Bigint"),
         Column(TotalDroppedSix, "s_total_dropped_six Bigint"), Column(TotalGivenLikes, "s_total_given_likes Bigint"))
WIRE(PlayerVillageStatisticDesc, AccountID, TotalBestGeneralRank, TotalLevelGreatHall, TotalLevelSmithy,
     TotalLevelShrine, TotalLevelDrakar, TotalFests, TotalHireCharacters, TotalFireCharacters, TotalCreateItems,
     TotalDestroyItems, TotalCreateGlyph, TotalDestroyGlyph, TotalThrowDice, TotalDroppedSix, TotalGivenLikes,
     TotalBoughtdrakarHeads)

namespace {
// Returns a pointer to the member, not its value, so that reading and writing share one table and
// can't disagree about which member belongs to a type.
int64_t PlayerVillageStatisticDesc::*MemberOf(VillageStatisticsActionType type) {
    using P = PlayerVillageStatisticDesc;
    // Pairs are matched by enumerator, so their order here is free. A new enumerator needs a row,
    // or both accessors throw for it.
    static constexpr std::pair<VillageStatisticsActionType, int64_t P::*> Members[] = {
        {VillageStatisticsActionType::TotalBestGeneralRank, &P::TotalBestGeneralRank},
        {VillageStatisticsActionType::TotalLevelGreatHall, &P::TotalLevelGreatHall},
        {VillageStatisticsActionType::TotalLevelSmithy, &P::TotalLevelSmithy},
        {VillageStatisticsActionType::TotalLevelShrine, &P::TotalLevelShrine},
        {VillageStatisticsActionType::TotalLevelDrakar, &P::TotalLevelDrakar},
        {VillageStatisticsActionType::TotalFests, &P::TotalFests},
        {VillageStatisticsActionType::TotalHireCharacters, &P::TotalHireCharacters},
        {VillageStatisticsActionType::TotalFireCharacters, &P::TotalFireCharacters},
        {VillageStatisticsActionType::TotalCreateItems, &P::TotalCreateItems},
        {VillageStatisticsActionType::TotalDestroyItems, &P::TotalDestroyItems},
        {VillageStatisticsActionType::TotalCreateGlyph, &P::TotalCreateGlyph},
        {VillageStatisticsActionType::TotalDestroyGlyph, &P::TotalDestroyGlyph},
        {VillageStatisticsActionType::TotalThrowDice, &P::TotalThrowDice},
        {VillageStatisticsActionType::TotalDroppedSix, &P::TotalDroppedSix},
        {VillageStatisticsActionType::TotalGivenLikes, &P::TotalGivenLikes},
        {VillageStatisticsActionType::TotalBoughtdrakarHeads, &P::TotalBoughtdrakarHeads},
    };
    const auto* found = std::ranges::find(Members, type, [](const auto& row) { return row.first; });
    if (found == std::end(Members)) throw base::KeyNotFoundException(base::EnumText(type));
    return found->second;
}
}

// The call binds more tightly than ->*, so MemberOf picks the member first and ->* then applies it
// to this record.
int64_t PlayerVillageStatisticDesc::GetStatisticsValue(VillageStatisticsActionType type) const {
    return this->*MemberOf(type);
}

// Replaces the value and accepts a lower one, unlike PlayerStatisticDesc::IncreaseStatisticValue.
// An unknown type throws before anything is written.
void PlayerVillageStatisticDesc::SetStatisticValue(VillageStatisticsActionType type, int64_t value) {
    this->*MemberOf(type) = value;
}

}
