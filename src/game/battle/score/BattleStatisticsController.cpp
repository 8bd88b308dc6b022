/*
 * Collects battle events into m_items, one entry per character DBID, and combines the entries of
 * an account into its battle statistics. Init hooks the handlers to ships and to characters that
 * aren't NPCs; discrete events go through RecordTime, which appends the host's battle time to a
 * list, while damage is simply summed. GetBattleStatisticsDescForAccount then derives counts from
 * the list lengths and peak rates from the times. Handlers index m_items directly, so an entry has
 * to exist before a character's events arrive.
 */
#include "game/battle/score/BattleStatisticsController.h"

#include "game/battle/IMainManager.h"
#include "game/battle/score/CharacterLogController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/battle/world/Drakar.h"
#include "game/characters/CharacterManager.h"

namespace ZR_Core::Controllers {

namespace {

// Gives each type an empty list, so that reads through a const item, as in Count, find a list even
// for events that never happened.
BattleStatisticsController::Times EmptyTimes() {
    BattleStatisticsController::Times times;
    for (const BattleStatisticsType type : base::EnumValues<BattleStatisticsType>()) times.Add(type, {});
    return times;
}

// Skips zeros, so a character type appears only if it has something to show. Two items of the same
// type add up: 2 and 3 give 5.
void AddToDictionary(BXDictionary<CharacterViewType, int32_t>& dictionary, CharacterViewType type, int32_t value) {
    if (value != 0) dictionary.GetOrAdd(type) += value;
}

}

void BattleStatisticsController::Init(BattleController& battleController) {
    m_characters.Start(*battleController.CharacterManager,
                       [this](CharacterHuman& character, Subscriptions& subscriptions) {
                           if (!character.IsNPC()) SubscribeToCharacter(character, subscriptions);
                       });
    m_drakars.Start(*battleController.DrakarManager, [this](Drakar& drakar, Subscriptions& subscriptions) {
        subscriptions.Add(drakar.EventBreak, Method<&BattleStatisticsController::OnDrakarBreak>(this));
    });
}

void BattleStatisticsController::DeInit() {
    // Both subscribers stop before the items go, so no handler can run against an entry that has
    // been cleared.
    m_drakars.Stop();
    m_characters.Stop();
    m_items.Clear();
}

void BattleStatisticsController::SubscribeToCharacter(CharacterHuman& character, Subscriptions& subscriptions) {
    const int32_t id = character.DBID;
    // Comes before the subscriptions, because their handlers look the item up by id. An existing
    // item is kept, along with times that were restored or recorded earlier.
    SyncCreateItems(character.AccountID(), id, character.ViewType);
    subscriptions.Add(character.EventCharacterKill, Method<&BattleStatisticsController::OnCharacterKill>(this));
    subscriptions.Add(character.EventCharacterPunch,
                      [this, id](Character& attacker, Character& target, PunchInfo& punch) {
                          // Health that a character takes from itself isn't damage dealt.
                          if (&attacker != &target) m_items[id].DamageDealt += punch.m_damageDone;
                      });
    subscriptions.Add(character.EventCharacterKilled, [this, id](Character&, Character&, const PunchInfo&) {
        RecordTime(id, BattleStatisticsType::TotalDeaths);
    });
    subscriptions.Add(character.EventCharacterPunched, [this, id](Character&, Character&, PunchInfo& punch) {
        m_items[id].DamageReceived += punch.m_damageDone;
    });
    // A house counts as soon as the robber enters: that is when the player gets the loot.
    subscriptions.Add(character.EventEnteredBuilding, [this, id](Character&, RobBuilding&) {
        RecordTime(id, BattleStatisticsType::TotalRobbedBuildings);
    });
    subscriptions.Add(character.EventGrailCollected, [this, id](CharacterHuman&, Grail&) {
        RecordTime(id, BattleStatisticsType::TotalGrailCollected);
    });
}

void BattleStatisticsController::RecordTime(int32_t characterDBID, BattleStatisticsType type) {
    // Freezes the counts and times once the battle is in a finishing state. The damage sums don't
    // pass through here.
    if (IsAnyFinish(GameProgram().Session()->SessionState())) return;
    m_items[characterDBID].StatisticsByType[type].Add(TimeManager::BattleHostTime());
}

void BattleStatisticsController::OnCharacterKill(Character& attacker, Character& target, const PunchInfo&) {
    // A suicide is no kill.
    if (&attacker == &target) return;
    if (!target.IsNPC()) {
        RecordTime(attacker.DBID, BattleStatisticsType::TotalKills);
        // Bots count as players, because most battles are full of them.
        RecordTime(attacker.DBID, BattleStatisticsType::TotalKillsPlayers);
        // One kill can enter several lists: a victim with a torch counts as a kill, a player kill
        // and a torch kill.
        if (GameProgram().BattleController()->CharacterLogController->IsTorchBearer(target))
            RecordTime(attacker.DBID, BattleStatisticsType::TotalKillsCharactersWithTorch);
    }
    // Outside the NPC check on purpose of the count: a Lancelot that is an NPC adds to this list
    // but not to TotalKills.
    if (IsLancelot(target.ViewType)) RecordTime(attacker.DBID, BattleStatisticsType::TotalKillsLancelots);
}

void BattleStatisticsController::OnDrakarBreak(Drakar&, const PunchInfo& punch, bool invokedOnSync) {
    // Breaks applied during synchronisation are skipped, and so are those by an attacker without
    // an item, since Init creates items only for characters that aren't NPCs.
    if (!invokedOnSync && m_items.ContainsKey(punch.m_enemyDBID))
        RecordTime(punch.m_enemyDBID, BattleStatisticsType::TotalDrakarsBurn);
}

BattleStatisticsDesc BattleStatisticsController::GetBattleStatisticsDescForAccount(int32_t accountID) const {
    BattleStatisticsDesc desc;
    BXList<float> killTimes;
    BXList<float> buildingTimes;
    for (const auto& [id, item] : m_items) {
        if (item.AccountID != accountID) continue;
        const int32_t kills = item.Count(BattleStatisticsType::TotalKills);
        desc.Kills += kills;
        desc.Deaths += item.Count(BattleStatisticsType::TotalDeaths);
        desc.DrakkarsBurnt += item.Count(BattleStatisticsType::TotalDrakarsBurn);
        // Kills sums over the account's characters while this keeps the best single one: with 3
        // and 5 kills, Kills is 8 and this is 5.
        desc.KillsByOneCharacters = std::max(desc.KillsByOneCharacters, kills);
        desc.BuildingsByOneCharacters =
            std::max(desc.BuildingsByOneCharacters, item.Count(BattleStatisticsType::TotalRobbedBuildings));
        // The times of all the account's characters are merged, so the peak rate can span a change
        // of character.
        killTimes.AddRange(item.StatisticsByType[BattleStatisticsType::TotalKills]);
        buildingTimes.AddRange(item.StatisticsByType[BattleStatisticsType::TotalRobbedBuildings]);
        if (!desc.UsedCharacters.Contains(item.CharacterType)) desc.UsedCharacters.Add(item.CharacterType);
        const auto addTo = [&item = item](BXDictionary<CharacterViewType, int32_t>& counts, BattleStatisticsType type) {
            AddToDictionary(counts, item.CharacterType, item.Count(type));
        };
        addTo(desc.KillsCharactersWithTorchByCharacters, BattleStatisticsType::TotalKillsCharactersWithTorch);
        addTo(desc.KillsPlayersByCharacters, BattleStatisticsType::TotalKillsPlayers);
        addTo(desc.KillsLancelotsByCharacters, BattleStatisticsType::TotalKillsLancelots);
        addTo(desc.DrakarsBurnByCharacters, BattleStatisticsType::TotalDrakarsBurn);
        addTo(desc.GrailCollectedByCharacters, BattleStatisticsType::TotalGrailCollected);
        desc.DamageDealt += item.DamageDealt;
        desc.DamageReceived += item.DamageReceived;
    }
    constexpr float Minute = 60;
    // A peak, not an average: the most kills that fall within any one minute.
    desc.KillsPerMinute = GetCountActionsPerPerTime(killTimes, Minute);
    desc.BuildingsPerMinute = GetCountActionsPerPerTime(buildingTimes, Minute);
    return desc;
}

// Slides a window over the sorted times; the list is taken by value so that it can be sorted. For
// each first event, end moves to the first event outside the window and never goes back. With
// times 0, 10, 59, 60, 65 and a window of 60, the start at 0 covers 3 events and the start at 10
// covers 4, so the result is 4. Events exactly one window apart don't count together. The window
// must be positive, or end can't move past first.
int32_t BattleStatisticsController::GetCountActionsPerPerTime(BXList<float> times, float window) {
    std::ranges::sort(times);
    int32_t maximum = 0;
    for (int32_t first = 0, end = 0; end < times.Count(); first++) {
        while (end < times.Count() && times[end] - times[first] < window) end++;
        maximum = std::max(maximum, end - first);
    }
    return maximum;
}

void BattleStatisticsController::SyncCreateItems(int32_t accountID, int32_t characterDBID, CharacterViewType viewType) {
    if (!m_items.ContainsKey(characterDBID)) m_items.Add(characterDBID, {viewType, accountID, EmptyTimes()});
}

void BattleStatisticsController::SyncStatistics(int32_t characterDBID, const Times& statistics) {
    // Replaces the recorded times rather than adding to them. Starting from empty lists keeps an
    // entry for types that the received statistics lack. The damage sums stay as they are.
    Times& times = m_items[characterDBID].StatisticsByType = EmptyTimes();
    for (const auto& [type, values] : statistics) times[type] = values;
}

}
