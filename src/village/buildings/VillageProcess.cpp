/*
 * Runs the clock of one timed job in a village: dates from Start or from a stored record, an end
 * noticed by Tick, or an early end by FinishInstantly or Cancel. The running flag decides how the
 * dates are read, because a stopped process reports its full duration as time remaining. Changes
 * of that flag go through SetIsRunning, which tells the listeners, except when a stored process is
 * restored.
 */
#include "village/buildings/VillageProcess.h"

#include "base/Rounding.h"
#include "game/balance/BalanceManager.h"
#include "village/buildings/VillageBuilding.h"
#include "village/buildings/VillageController.h"
#include "village/session/Calendar.h"
#include "village/session/GameTime.h"

using ZR_Core::Managers::BalanceManager;

VillageProcess::VillageProcess(::VillageController& controller, const VillageProcessDesc& desc)
    : VillageController(controller), m_isRunning(desc.FinishTime > GameTime()), m_startTime(desc.StartTime),
      m_finishTime(desc.FinishTime) {}

void VillageProcess::SetIsRunning(bool value) {
    if (std::exchange(m_isRunning, value) != value) EventRunningStateChanged.SafeInvoke(*this, value);
}

double VillageProcess::TimeRemaining() const {
    return m_isRunning ? (m_finishTime - GameTime()).TotalSeconds() : ProcessTime();
}
float VillageProcess::GetCompletionPercentage() const {
    return m_isRunning ? static_cast<float>(1 - TimeRemaining() / (m_finishTime - m_startTime).TotalSeconds()) : 1;
}
// TowardZero drops the started second, so 59.9 s left are charged as 59.
int32_t VillageProcess::FinishCost() const {
    return BalanceManager::Instance().GetAccelerateCost(base::TowardZero(TimeRemaining()), TimeCostType());
}
bool VillageProcess::CanBeFinishedInstantly() const {
    return VillageController.HasResourceCount(ResourceType::Premium, FinishCost());
}

void VillageProcess::Start(base::DateTime startTime) {
    SetIsRunning(true);
    m_isFinishedInstantly = false;
    m_startTime = startTime;
    m_finishTime = startTime.AddSeconds(ProcessTime());
}

void VillageProcess::Tick() {
    if (m_isRunning && GameTime() >= m_finishTime) SetIsRunning(false);
}

// A running process keeps its start, so its progress jumps: with 40 of 100 s done, a cut of 20 s
// gives 40 of 80, or 50%. Otherwise the seconds are saved up for ProcessTime.
void VillageProcess::ReduceProcessTime(int32_t seconds) {
    if (m_isRunning)
        m_finishTime = m_finishTime.AddSeconds(-seconds);
    else
        m_reduceSeconds += seconds;
}

void VillageProcess::ClampFutureDates(base::DateTime now) {
    // The finish comes first, because it needs the old start to work out the duration.
    ClampDate(m_finishTime, now + (m_finishTime - m_startTime));
    ClampDate(m_startTime, now);
}

void VillageProcess::MoveDatesBack(base::TimeSpan by) {
    if (!m_isRunning) return;
    m_startTime = m_startTime - by;
    m_finishTime = m_finishTime - by;
}

void VillageProcess::FinishInstantly(bool changeMoney) {
    // Pay before End: once stopped, TimeRemaining returns the full duration and the price would be
    // wrong.
    if (changeMoney)
        VillageController.ChangeResourceCount(ResourceType::Premium, -FinishCost(), ResourceChangeReason(), SourceID(),
                                              SourceDetails());
    End();
    m_isFinishedInstantly = true;
}

void VillageProcess::Cancel() { End(); }

void VillageProcess::End() {
    SetIsRunning(false);
    m_startTime = {};
    // Stored villages mark an empty finish time as UTC, unlike an empty start time.
    m_finishTime = base::DateTime::MinValue.WithKind(base::DateTimeKind::Utc);
}

void VillageProcess::Pack(VillageProcessDesc& desc) const {
    desc.StartTime = m_startTime;
    desc.FinishTime = m_finishTime;
}

ProductionProcess::ProductionProcess(VillageBuilding& building) : VillageProcess(building.VillageController()) {}
ProductionProcess::ProductionProcess(VillageBuilding& building, const VillageProcessDesc& desc)
    : VillageProcess(building.VillageController(), desc) {}
