#pragma once

#include "core/collections/BXDictionary.h"
#include "core/events/Event.h"
#include "game/balance/BalanceRecords.h"
#include "game/balance/BattleSessionSettings.h"
#include "village/Forward.h"
#include "village/session/GameTime.h"

/// The battle mode that has another arena with other rules each week.
class WeeklyModeController : public base::Object {
public:
    ActionNative<> EventWeeklyPeriodRefresh; ///< another week has begun

    void Init(VillageSessionBase& villageSession, const BXDictionary<BattleMode, base::DateTime>& winDates);
    void Tick();
    void DeInit();
    void Pack(BXDictionary<BattleMode, base::DateTime>& winDates) const { winDates = m_winDates; }

    // The rules of this week. None when there is no arena for it.
    const base::Ref<const BattleSessionSettings>& BattleSettings() const { return m_battleSettings; }
    const BalanceRecord<BattleModsArenaDesc>& ArenaMods() const { return m_arenaMods; }
    /// The player has won today.
    bool IsRewardTaken() const { return HasWonOn(GameTime()); }
    /// The first one of a day brings the rewards of the week: they wait among the player's bonuses, until he has seen
    /// them. Client and host give them on their own, with the same numbers.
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
