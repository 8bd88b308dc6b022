#pragma once

#include "core/events/Event.h"
#include "game/data/kinds/VillageTypes.h"
#include "game/data/records/VillageRecords.h"
#include "village/Forward.h"

namespace ZR_Core {
enum class TimeCostType : int32_t;
}

/// Something in a village that takes time on the game's clock. Its building ticks it, and completes it once it no
/// longer runs.
class VillageProcess : public base::Object {
public:
    explicit VillageProcess(::VillageController& controller) : VillageController(controller) {}
    /// One that was stored. When its time is up it doesn't run.
    VillageProcess(::VillageController& controller, const VillageProcessDesc& desc);

    ::VillageController& VillageController;
    ActionNative<VillageProcess&, bool> EventRunningStateChanged;

    bool IsRunning() const { return m_isRunning; }
    void SetIsRunning(bool value);
    bool IsFinishedInstantly() const { return m_isFinishedInstantly; }
    base::DateTime StartTime() const { return m_startTime; }
    base::DateTime FinishTime() const { return m_finishTime; }
    int32_t ReduceSeconds() const { return m_reduceSeconds; } ///< taken off before it began

    /// Seconds for the whole of it.
    int32_t ProcessTime() const { return BalanceProcessTime() - m_reduceSeconds; }
    /// Seconds. Below 0 until the next tick ends it.
    double TimeRemaining() const;
    /// From 0 to 1.
    float GetCompletionPercentage() const;
    /// Gold for finishing it now.
    int32_t FinishCost() const;
    bool CanBeFinishedInstantly() const;

    void Tick();
    virtual void Start(base::DateTime startTime);
    virtual void ReduceProcessTime(int32_t seconds);
    /// One that would begin later begins now.
    void BringDatesBack(base::DateTime now);
    /// The clock is set back by this, and it goes on where it was.
    void MoveDatesBack(base::TimeSpan by);
    virtual void FinishInstantly(bool changeMoney);
    /// Ends it without a result. What it cost is the business of its building.
    virtual void Cancel();
    virtual void Pack(VillageProcessDesc& desc) const;

    // What it is about.

    virtual int32_t Cost() const = 0;
    virtual ResourceType CostResourceType() const = 0;
    /// Seconds by the balance, less what the player's status saves.
    virtual int32_t BalanceProcessTime() const = 0;
    // What finishing it now goes by: the price list, and what the change of gold says.
    virtual ZR_Core::TimeCostType TimeCostType() const = 0;
    virtual ZR_Core::ResourceChangeReason ResourceChangeReason() const = 0;
    virtual std::string SourceID() const = 0;
    virtual std::string SourceDetails() const = 0;

private:
    void End();

    bool m_isRunning = false;
    bool m_isFinishedInstantly = false;
    int32_t m_reduceSeconds = 0;
    base::DateTime m_startTime;
    base::DateTime m_finishTime;
};

/// One of several that run side by side in a building.
class ProductionProcess : public VillageProcess {
public:
    explicit ProductionProcess(VillageBuilding& building);
    ProductionProcess(VillageBuilding& building, const VillageProcessDesc& desc);
};
