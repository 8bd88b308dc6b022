#pragma once

#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "game/balance/BalanceRecords.h"
#include "game/balance/BattleSessionSettings.h"
#include "village/Forward.h"
#include "village/session/GameTime.h"

/// The battle mode with another arena and other rules each week.
class WeeklyModeController : public base::Object {
public:
    ActionNative<> EventWeeklyPeriodRefresh; ///< a new week has started

    void Init(VillageSessionBase& villageSession, const BXDictionary<BattleMode, base::DateTime>& winDates);
    void Tick();
    void DeInit();
    void Pack(BXDictionary<BattleMode, base::DateTime>& winDates) const { winDates = m_winDates; }

    // The rules of this week. Null if it has no arena.
    const base::Ref<const BattleSessionSettings>& BattleSettings() const { return m_battleSettings; }
    const BalanceRecord<BattleModsArenaDesc>& ArenaMods() const { return m_arenaMods; }
    /// True if the player has won today.
    bool IsRewardTaken() const { return HasWonOn(GameTime()); }
    /// The first victory of a day gives the rewards of the week. They wait among the player's bonuses until the player
    /// has seen them. Client and host add them independently, with the same IDs.
    void AddVictory(const ZR_Core::PlayerBattleRewardDesc& reward, int32_t battleID);

    void UpdateWeeklySettings(bool notify);

private:
    bool HasWonOn(base::DateTime day) const;

    base::Ptr<VillageSessionBase> m_session;
    BXDictionary<BattleMode, base::DateTime> m_winDates;
    base::Ref<const BattleSessionSettings> m_battleSettings;
    BalanceRecord<BattleModsArenaDesc> m_arenaMods;
    base::DateTime m_periodStartTime, m_periodEndTime;
};
