#include "village/player/SameVillage.h"

#include "base/Text.h"

/// Removes the values that only hosts know, and those that clients request when they need them.
std::string ToComparableText(VillageSessionDesc village) {
    village.AccountInfo = {};
    village.PlayerInfo.LeagueDesc = {};
    village.VillageDesc.LeagueDesc = {};
    village.PlayerInfo.BattlePassDesc = {};
    village.PlayerInfo.CurrentRingType = {};
    village.VillageDesc.BattlePassDesc = {};
    village.VillageDesc.SeasonDesc = {};
    village.VillageDesc.KnorrStoreDesc.KnorrEquipment = {};
    village.VillageDesc.ProcessedTrialCharactersShares = {};
    village.PrevLastLogin = {};
    village.BattleGroup.ReadyForBattleTime = {};
    village.GeneralSettings = {};
    village.LastWinDates = {};
    village.VillageDesc.Metascore = village.VillageDesc.CharactersCount = 0; // the host sets them for the rankings
    return base::Replace(base::RecordText(village), "Z\"", "\""); // stored times don't include whether they are in UTC
}

std::pair<std::string, std::string> FindFirstDifference(const std::string& a, const std::string& b) {
    const size_t difference = std::ranges::mismatch(a, b).in1 - a.begin();
    const size_t begin = difference - std::min<size_t>(difference, 200);
    return {a.substr(begin, 300), b.substr(begin, 300)};
}
