#pragma once

#include "core/collections/BXDictionary.h"
#include "game/battle/session/ObjectManager.h"
#include "game/data/records/BattleHostRecords.h"

namespace ZR_Core::Controllers {

/// Records when characters kill, die, rob houses, burn ships and collect the grail, for the battle summary and for
/// tasks that depend on these times.
class BattleStatisticsController : public base::Object {
public:
    using Times = BXDictionary<BattleStatisticsType, BXList<float>>; ///< in battle time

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
    /// The maximum number of events within any `window` seconds.
    static int32_t GetCountActionsPerPerTime(BXList<float> times, float window);

    // Restores the state of a battle that the player joins: first the items, before the characters exist, then the
    // times.
    void SyncCreateItems(int32_t accountID, int32_t characterDBID, CharacterViewType viewType);
    void SyncStatistics(int32_t characterDBID, const Times& statistics);

private:
    void SubscribeToCharacter(CharacterHuman& character, Subscriptions& subscriptions);
    void RecordTime(int32_t characterDBID, BattleStatisticsType type);
    void OnCharacterKill(Character& attacker, Character& target, const PunchInfo& punch);
    void OnDrakarBreak(Drakar& drakar, const PunchInfo& punch, bool invokedOnSync);

    BXDictionary<int32_t, BattleStatisticsItem> m_items;
    RegistrySubscriber<CharacterHuman> m_characters;
    RegistrySubscriber<Drakar> m_drakars;
};

}
