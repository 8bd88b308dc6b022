#include "base/Rounding.h"
#include "core/diagnostics/Guards.h"
#include "core/utils/RandomUtils.h"
#include "game/balance/BalanceManager.h"
#include "game/data/balance/AbilityCalculator.h"
#include "game/data/records/RewardContents.h"

// Characters, levels, VIP statuses and leagues.

namespace ZR_Core::Managers {

using BX::Core::Int32Guard;
using BX::Core::ReferenceTypeGuard;

namespace {
/// The last record that `amount` is enough for, or null. The records must be in ascending order of what they need.
template <class K, class T, class Needed>
BalanceRecord<T> FindLastReached(const BalanceTable<K, T>& table, Needed T::*needed, int32_t amount) {
    const BalanceRecord<T>* reached = nullptr;
    for (const auto& [key, record] : table) {
        if ((*record).*needed > amount) break;
        reached = &record;
    }
    return reached ? *reached : nullptr;
}

template <class K, class T> BalanceRecord<T> FindIn(const BalanceTable<K, T>& table, const K& key) {
    const BalanceRecord<T>* found = table.Find(key);
    return found ? *found : nullptr;
}

template <class T> int32_t LevelOf(const BalanceRecord<T>& level) { return level ? level->Level : 1; }

/// The first league whose range contains the count, or null.
template <class T, class Range> const T* FindLeague(const BXList<T>& leagues, Range range, int64_t count) {
    return leagues.Find([&](const T& league) { return (league.*range).Contains(count); });
}
}

// ---- Characters and their abilities

BalanceRecord<CharacterBalanceDesc> BalanceManager::GetCharacterBalance(CharacterViewType viewType) const {
    return Characters[BaseType(viewType)];
}

bool BalanceManager::IsCharacterHasWeaponSlot(CharacterViewType viewType, CharacterSlotType slot) const {
    if (IsArmor(slot)) throw base::Exception("Invalid slot: " + base::EnumText(slot) + ". Must be weapon slot!");
    return GetCharacterBalance(viewType)->WeaponIn(slot) != WeaponType::Number; // Number means none
}

/// The balance contains only levels 1 and 2 of each ability. Higher levels are calculated from these.
BalanceRecord<AbilityDesc> BalanceManager::GetAbility(CharacterEffectType type, int32_t level) const {
    return m_abilities.Get(type, level, [&] {
        const auto stored = [&](int32_t storedLevel) -> const AbilityDesc& {
            const auto* found = Abilities.Find([&](const BalanceRecord<AbilityDesc>& ability) {
                return ability->AbilityType() == type && ability->Level == storedLevel;
            });
            if (!found) throw base::KeyNotFoundException("No ability " + base::EnumText(type));
            return **found;
        };
        return MakeRecord(AbilityCalculator::GetAbility(stored(1), stored(2), level));
    });
}

std::string BalanceManager::GetCharacterName(CharacterType type) const {
    if (IsPremium(type)) return base::EnumText(type);
    return BX::Core::RandomUtils::GetRandomElement(CharacterNames)->Name;
}

CharacterDesc BalanceManager::GenerateNPCCharacter(CharacterViewType characterType) const {
    CharacterDesc character;
    character.Valor = CharacterLevels[1]->NeededValor;
    character.Type = characterType;
    character.HealthIncrement = 1;
    character.DamageIncrement = 1;
    character.Name = "NPC";
    return character;
}

int32_t BalanceManager::GetPremiumCharacterBuyCost(int32_t level, PremiumCharacterType type) const {
    const auto* cost = GeneralSettings->PremiumCharactersCost[type].CostByLevel.Find(
        [level](const LevelCostElement& element) { return element.Level == level; });
    if (!cost)
        throw base::Exception("Invalid level " + std::to_string(level) + " for character " + base::EnumText(type));
    return cost->Cost;
}

int32_t BalanceManager::GetCharacterBattlePassSeasonIndex(CharacterType characterType) const {
    for (int32_t i = 0; i < BattlePass->Seasons.Count(); ++i) {
        const CharacterRewardDesc* character = BattlePass->Seasons[i].SeasonCharacter();
        if (character && character->CharacterType == characterType) return i;
    }
    return -1;
}

BXList<int32_t> BalanceManager::GetComicsEpisodesByCharacter(PremiumCharacterType charType) const {
    BXList<int32_t> ids;
    for (const auto& [id, episode] : CharacterEpisodes)
        if (episode->CharacterType == charType) ids.Add(id);
    return ids;
}

BalanceTable<int32_t, CharacterEpisodeBalanceDesc>
BalanceManager::GetComicsEpisodesAvailableToBuy(const std::function<bool(PremiumCharacterType)>& isAllowedToBuy) const {
    BalanceTable<int32_t, CharacterEpisodeBalanceDesc> episodes;
    for (const auto& [id, episode] : CharacterEpisodes)
        if (isAllowedToBuy(episode->CharacterType)) episodes.Add(id, episode);
    return episodes;
}

// ---- Drakkars

int32_t BalanceManager::GetCharacterMaxLevelToHire(int32_t drakkarLevel) const {
    return GetCharacterMaxLevelByDrakar(drakkarLevel == 1 ? 1 : drakkarLevel - 1);
}

int32_t BalanceManager::GetCharacterMaxLevelByDrakar(int32_t drakkarLevel) const {
    return Drakkars[drakkarLevel]->MaxCharacterLevel;
}
int32_t BalanceManager::GetCharacterMaxValorByDrakar(int32_t drakkarLevel) const {
    return GetCharacterValorByLevel(GetCharacterMaxLevelByDrakar(drakkarLevel));
}

int32_t BalanceManager::CharacterMaxLevel() const {
    if (Drakkars.empty()) throw base::InvalidOperationException("There are no drakkars.");
    int32_t highest = std::numeric_limits<int32_t>::min();
    for (const auto& [level, drakkar] : Drakkars) highest = std::max(highest, drakkar->MaxCharacterLevel);
    return highest;
}

int32_t BalanceManager::MinDrakkarGenerationLevel() const {
    if (DrakkarHeads.empty()) throw base::InvalidOperationException("There are no figureheads.");
    int32_t lowest = std::numeric_limits<int32_t>::max();
    for (const auto& head : DrakkarHeads) lowest = std::min(lowest, head->MinDrakkarLevel);
    return lowest;
}

bool BalanceManager::CanCharacterIncreaseLevel(int32_t characterLevel, int32_t drakkarLevel) const {
    return characterLevel < GetCharacterMaxLevelByDrakar(drakkarLevel);
}

bool BalanceManager::IsCharacterMaxLevel(int32_t characterLevel, int32_t drakkarLevel) const {
    return characterLevel == GetCharacterMaxLevelByDrakar(drakkarLevel) && !Drakkars.ContainsKey(drakkarLevel + 1);
}

/// Figureheads are listed by the ship level that they need, so the first one with the effect needs the lowest.
BalanceRecord<DrakkarHeadBalanceDesc> BalanceManager::GetDrakarHeadMinLevel(CharacterEffectType type) const {
    return FindRecord(DrakkarHeads, [type](const DrakkarHeadBalanceDesc& head) { return head.EffectType() == type; });
}

int32_t BalanceManager::GetNextAdditionalDrakkarSlotCost(int32_t currentAdditionalSlotCount) const {
    return GeneralSettings->AdditionalDrakkarSlotCost +
           currentAdditionalSlotCount * GeneralSettings->AdditionalDrakkarSlotCostIncrement;
}

int32_t BalanceManager::GetNextAdditionalRaidCharacterSlotCost(int32_t currentAdditionalSlotCount) const {
    return GeneralSettings->AdditionalRaidCharacterSlotCost +
           currentAdditionalSlotCount * GeneralSettings->AdditionalRaidCharacterSlotCostIncrement;
}

// ---- Levels and ranks

int32_t BalanceManager::GetCharacterValorByLevel(int32_t level) const {
    const auto* found = CharacterLevels.Find(level);
    if (!found) throw base::Exception("Invalid level " + std::to_string(level));
    return (*found)->NeededValor;
}

BalanceRecord<CharacterLevelDesc> BalanceManager::GetCharacterLevelDescOrDefault(int32_t level) const {
    return FindIn(CharacterLevels, level);
}

int32_t BalanceManager::GetCharacterLevelByValor(int32_t valor) const {
    return LevelOf(FindLastReached(CharacterLevels, &CharacterLevelDesc::NeededValor, valor));
}

int32_t BalanceManager::MinCharacterLevel() const { return CharacterLevels.empty() ? 0 : CharacterLevels.begin()->Key; }

int32_t BalanceManager::MaxCharacterlevel() const {
    return CharacterLevels.empty() ? 0 : CharacterLevels.begin()->Key + CharacterLevels.Count() - 1;
}

BalanceRecord<CharacterLevelDesc> BalanceManager::GetCharacterLevelDescByValor(int32_t valor) const {
    return GetCharacterLevelDescOrDefault(GetCharacterLevelByValor(valor));
}

int32_t BalanceManager::GetPlayerLevelByPoints(int32_t points) const {
    return LevelOf(FindLastReached(PlayerLevels, &PlayerLevelDesc::NeededPoints, points));
}

BalanceRecord<PlayerLevelDesc> BalanceManager::GetPlayerLevelDescByPoints(int32_t points) const {
    return GetPlayerLevelDesc(GetPlayerLevelByPoints(points));
}

BalanceRecord<PlayerLevelDesc> BalanceManager::GetPlayerLevelDesc(int32_t level) const {
    return FindIn(PlayerLevels, level);
}

int32_t BalanceManager::GetPlayerNextLevel(int32_t level) const {
    return PlayerLevels.ContainsKey(level + 1) ? level + 1 : -1;
}

// In spite of their names, these two return battle points, not valor.
int32_t BalanceManager::GetBottomValorBoundByPlayerLevel(int32_t playerLevel) const {
    const auto* level = PlayerLevels.Find(playerLevel);
    if (!level) throw base::ArgumentException("Unsupported player level " + std::to_string(playerLevel));
    return (*level)->NeededPoints;
}

int32_t BalanceManager::GetTopValorBoundByPlayerLevel(int32_t playerLevel) const {
    const auto* next = PlayerLevels.Find(playerLevel + 1);
    return next ? (*next)->NeededPoints - 1 : GetBottomValorBoundByPlayerLevel(playerLevel);
}

int32_t BalanceManager::GetRankByLevel(int32_t level) const {
    const auto rank = FindLastReached(Ranks, &RankDesc::MinLevel, level);
    return rank ? rank->ID : 0;
}

// ---- VIP statuses

BalanceRecord<VIPStatusDesc> BalanceManager::GetVIPStatusDescByVIPPoints(int32_t points) const {
    auto status = FindLastReached(VIPStatuses, &VIPStatusDesc::VIPPointsCount, points);
    if (!status)
        ReferenceTypeGuard::ShouldNotBeNull(status, "status", "VIPStatus missed for " + std::to_string(points));
    return status;
}

VIPStatus BalanceManager::GetVIPStatusByVIPPoints(int32_t points) const {
    return GetVIPStatusDescByVIPPoints(points)->VIPStatus;
}

int32_t BalanceManager::GetRethrowDicesByVIPPoints(int32_t points) const {
    return GetVIPStatusDescByVIPPoints(points)->RethrowDecesCount;
}

BalanceRecord<VIPStatusDesc> BalanceManager::GetVIPStatusByStatus(VIPStatus status) const {
    return FindIn(VIPStatuses, status);
}

BalanceRecord<VIPStatusDesc> BalanceManager::TryGetNextVIPStatusDescByVIPPoints(int32_t points) const {
    for (const auto& [status, desc] : VIPStatuses)
        if (desc->VIPPointsCount > points) return desc;
    return nullptr;
}

int32_t BalanceManager::PremiumBonus(float modifier, int32_t initialCount, int32_t playerVIPPoints,
                                     std::string_view messageWhenNegative) const {
    const auto initial = static_cast<float>(initialCount);
    const float bonus = (modifier + GetVIPStatusDescByVIPPoints(playerVIPPoints)->PremiumModifier) * initial - initial;
    const int32_t result = base::Rounded(bonus);
    if (result < 0) throw base::Exception(base::Format(messageWhenNegative, result, initialCount, playerVIPPoints));
    return result;
}

int32_t BalanceManager::GetPremiumBonusForValorValue(int32_t initialValorCount, int32_t playerVIPPoints) const {
    return PremiumBonus(GeneralSettings->PremiumValorModifier, initialValorCount, playerVIPPoints,
                        "premium bonus for valor cannot be negative: resultValor - {0}, initialValorCount - {1}, "
                        "playerVIPPoints - {2}");
}

int32_t BalanceManager::GetPremiumBonusForSilverValue(int32_t initialSilverValue, int32_t playerVIPPoints) const {
    return PremiumBonus(GeneralSettings->PremiumSilverModifier, initialSilverValue, playerVIPPoints,
                        "premium bonus for silver cannot be negative: resultSilver - {0}, initialSilverValue - {1}, "
                        "playerVIPPoints - {2}");
}

// ---- Leagues

bool BalanceManager::IsPlayerNovice(int64_t countOfBattles) const {
    return FindLeague(LeagueDesc->NewPlayerBattles, &ILeagueSettings::Value, countOfBattles);
}

BalanceRecord<ILeagueSettings> BalanceManager::GetLeagueSettingsByBattlesCount(int64_t countOfBattles) const {
    return PartOf(LeagueDesc, FindLeague(LeagueDesc->NewPlayerBattles, &ILeagueSettings::Value, countOfBattles));
}

BalanceRecord<ILeagueSettings> BalanceManager::GetLeagueSettingsByTrophies(int32_t trophies) const {
    Int32Guard::ShouldBeGreaterOrEqual(trophies, 0, "trophies", {}, "trophies count should be greater or equal 0");
    const auto* league = FindLeague(LeagueDesc->LeaguesSettings, &ILeagueSettings::Value, trophies);
    return league ? PartOf(LeagueDesc, league) : LegendaryLeague;
}

BalanceRecord<ILeagueSettings> BalanceManager::GetLeagueSettings(int64_t countOfBattles, int32_t trophies) const {
    auto noviceLeague = GetLeagueSettingsByBattlesCount(countOfBattles);
    return noviceLeague ? noviceLeague : GetLeagueSettingsByTrophies(trophies);
}

int32_t BalanceManager::GetLeagueNumber(int64_t countOfBattles, int32_t trophies) const {
    return GetLeagueSettings(countOfBattles, trophies)->Number;
}

int32_t BalanceManager::GetLeagueNumber(int32_t trophies) const {
    return GetLeagueSettingsByTrophies(trophies)->Number;
}

int32_t BalanceManager::GetLeagueNumberByMetascore(int32_t metascore) const {
    Int32Guard::ShouldBeGreaterOrEqual(metascore, 0, "metascore", {}, "metascore count should be greater or equal 0");
    const auto* league = FindLeague(LeagueDesc->LeaguesSettings, &LeagueSettingsDesc::Metascore, metascore);
    return league ? league->Number : LegendaryLeague->Number;
}

BalanceRecord<ILeagueSettings> BalanceManager::GetLeagueSettings(int32_t number) const {
    const auto hasNumber = [number](const ILeagueSettings& league) { return league.Number == number; };
    if (const auto* league = LeagueDesc->LeaguesSettings.Find(hasNumber)) return PartOf(LeagueDesc, league);
    return PartOf(LeagueDesc, LeagueDesc->NewPlayerBattles.Find(hasNumber));
}

BalanceRecord<ILeagueSettings> BalanceManager::GetLeagueSettingsByNumber(int32_t number) const {
    auto league = GetLeagueSettings(number);
    if (!league)
        ReferenceTypeGuard::ShouldNotBeNull(league, "leagueSettings",
                                            "Should be league with number " + std::to_string(number));
    return league;
}

BalanceRecord<ILeagueSettings> BalanceManager::GetNextLeagueSettings(const ILeagueSettings& leagueSettings) const {
    constexpr int32_t Best = 1, FirstByTrophies = 10, ForNewPlayers = 0;
    if (leagueSettings.Number == Best) return nullptr;
    return GetLeagueSettings(leagueSettings.Number == ForNewPlayers ? FirstByTrophies : leagueSettings.Number - 1);
}

BalanceRecord<ILeagueSettings> BalanceManager::GetPrevLeagueSettings(const ILeagueSettings& leagueSettings) const {
    return GetLeagueSettings(leagueSettings.Number + 1);
}

BalanceRecord<BattleLevelDesc> BalanceManager::GetBattleLevel(int32_t number) const {
    const auto league = GetLeagueSettingsByNumber(number);
    return PartOf(league, &league->BattleSettings);
}

bool BalanceManager::ShouldUseSingleCharacterSlot(int64_t totalBattles) const {
    return totalBattles < LastNoviceLeague->Value.MaxCount;
}

bool BalanceManager::CanUsePlayerAIModes(int64_t totalBattles) const {
    return totalBattles >= GeneralSettings->MinBattlesToUnlockPlayerAIModes;
}

bool BalanceManager::CanSelectRegions(int64_t totalBattles) const {
    return totalBattles >= GeneralSettings->MinBattlesToUnlockRegions;
}

}
