/*
 * Tracks the current week of the weekly mode and the last victory in each battle mode. Tick
 * reloads the rules when the time leaves the stored period, and AddVictory turns the first weekly
 * victory of a day into bonuses of the session.
 */
#include "village/session/WeeklyModeController.h"

#include "game/balance/BalanceManager.h"
#include "village/session/GameTime.h"
#include "village/session/VillageSessionBase.h"

using ZR_Core::Managers::BalanceManager;

void WeeklyModeController::Init(VillageSessionBase& villageSession,
                                const BXDictionary<BattleMode, base::DateTime>& winDates) {
    m_session = &villageSession;
    m_winDates = winDates;
    UpdateWeeklySettings(/*notify*/ false);
}

void WeeklyModeController::DeInit() {
    m_arenaMods = nullptr;
    m_battleSettings = nullptr;
    m_session = nullptr;
}

void WeeklyModeController::Tick() {
    const base::DateTime now = GameTime();
    // Both limits still belong to the period. The lower one matters if the time or the settings
    // move backwards.
    if (now > m_periodEndTime || now < m_periodStartTime) UpdateWeeklySettings(/*notify*/ true);
}

bool WeeklyModeController::HasWonOn(base::DateTime day) const {
    const base::DateTime* lastWin = m_winDates.Find(BattleMode::WeeklyMod);
    // Compares calendar days, not 24 hours: a victory at 23:50 no longer counts at 00:10.
    return lastWin && lastWin->Date() == day.Date();
}

void WeeklyModeController::AddVictory(const ZR_Core::PlayerBattleRewardDesc& reward, int32_t battleID) {
    // Must be determined before the date is stored below, or this victory would itself count as an
    // earlier one and bring no prize.
    const bool isFirst = reward.BattleMode == BattleMode::WeeklyMod && !HasWonOn(reward.When);
    m_winDates.Set(reward.BattleMode, reward.When);
    if (!isFirst) return;
    // Ten negative IDs for each battle, since the host's other bonuses have positive ones. -1 means "no ID".
    int32_t bonusID = -2 - battleID * 10;
    // Battle 7 starts at -72 and its third prize gets -74; battle 8 starts at -82. Up to ten
    // prizes therefore fit without a clash.
    for (const RewardDesc& prize : BalanceManager::Instance().WeeklyBattleModsSettings->Rewards)
        m_session->AddBonus(bonusID--, prize, ReasonType::WeeklyModWin);
}

void WeeklyModeController::UpdateWeeklySettings(bool notify) {
    const auto& balance = BalanceManager::Instance();
    const GeneralSettings& settings = m_session->GeneralSettings;
    const auto& maps = balance.WeeklyBattleModsSettings->WeeklyMaps;
    const bool hasArena = !maps.empty() && balance.CurrentWeeklyModIndex(settings) >= 0; // < 0 before the first week
    m_battleSettings = hasArena ? balance.GetCurrentWeeklyModdedSettings(settings) : nullptr;
    m_arenaMods = hasArena ? balance.CurrentWeeklyModSettings(settings) : nullptr;
    m_periodStartTime = balance.CurrentWeeklyRotationStartTime(settings);
    m_periodEndTime = balance.CurrentWeeklyRotationEndTime(settings);
    // Raised after all fields are set, so listeners read the rules of the new week.
    if (notify) EventWeeklyPeriodRefresh.SafeInvoke();
}
