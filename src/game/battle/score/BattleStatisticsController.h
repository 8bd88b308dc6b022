#pragma once

#include "core/collections/BXDictionary.h"
#include "game/battle/session/ObjectManager.h"
#include "game/data/records/BattleHostRecords.h"

namespace ZR_Core::Controllers {

/// Notes when heroes kill, die, rob, burn and collect, for the summary of a battle and the tasks that ask for it.
class BattleStatisticsController : public base::Object {
public:
    using Times = BXDictionary<BattleStatisticsType, BXList<float>>; ///< on the clock of the battle

    struct BattleStatisticsItem {
        CharacterViewType CharacterType{};
        int32_t AccountID = 0;
        Times StatisticsByType;
        float DamageDealt = 0;
        float DamageReceived = 0;

        int32_t Count(BattleStatisticsType type) const { return StatisticsByType[type].Count(); }
    };

    void Init(BattleController& battleController);
    void DeInit();
    const BXDictionary<int32_t, BattleStatisticsItem>& StatisticsItems() const { return m_items; } ///< by DBID
    BattleStatisticsDesc GetBattleStatisticsDescForAccount(int32_t accountID) const;
    /// The most that happened within so many seconds.
    static int32_t GetCountActionsPerPerTime(BXList<float> times, float window);

    // The state of a battle that we join: the items before its characters are there, then their times.
    void SyncCreateItems(int32_t accountID, int32_t characterDBID, CharacterViewType viewType);
    void SyncStatistics(int32_t characterDBID, const Times& statistics);

private:
    void Follow(CharacterHuman& character, Subscriptions& subscriptions);
    void Note(int32_t characterDBID, BattleStatisticsType type);
    void OnCharacterKill(Character& attacker, Character& target, const PunchInfo& punch);
    void OnDrakarBreak(Drakar& drakar, const PunchInfo& punch, bool invokedOnSync);

    BXDictionary<int32_t, BattleStatisticsItem> m_items;
    Followed<CharacterHuman> m_characters;
    Followed<Drakar> m_drakars;
};

}
