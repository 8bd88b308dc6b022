#include "village/session/WeeklyModeController.h"

#include "game/balance/BalanceManager.h"
#include "village/session/GameTime.h"
#include "village/session/VillageSessionBase.h"

using ZR_Core::Managers::BalanceManager;

void WeeklyModeController::Init(VillageSessionBase& villageSession,
                                const BXDictionary<BattleMode, base::DateTime>& winDates) {
    m_session = &villageSession;
    m_winDates = winDates;
    UpdateWeeklySettings(false);
}

void WeeklyModeController::DeInit() {
    m_arenaMods = nullptr;
    m_battleSettings = nullptr;
    m_session = nullptr;
}

void WeeklyModeController::Tick() {
    if (GameTime() > m_periodEndTime) UpdateWeeklySettings(true);
}

bool WeeklyModeController::IsRewardTaken() const {
    const base::DateTime* lastWin = m_winDates.Find(BattleMode::WeeklyMod);
    return lastWin && lastWin->Date() == GameTime().Date();
}

void WeeklyModeController::UpdateWeeklySettings(bool notify) {
    const auto& balance = BalanceManager::Instance();
    const GeneralSettings& settings = m_session->GeneralSettings;
    const auto& maps = balance.WeeklyBattleModsSettings->WeeklyMaps;
    const bool hasArena = !maps.empty() && balance.CurrentWeeklyModIndex(settings) >= 0; // or the first is yet to come
    m_battleSettings = hasArena ? balance.GetCurrentWeeklyModdedSettings(settings) : nullptr;
    m_arenaMods = hasArena ? balance.CurrentWeeklyModSettings(settings) : nullptr;
    m_periodEndTime = balance.CurrentWeeklyRotationEndTime(settings);
    if (notify) EventWeeklyPeriodRefresh.SafeInvoke();
}
