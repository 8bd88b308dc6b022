#pragma once

#include "core/events/Event.h"
#include "game/data/kinds/VillageTypes.h"
#include "game/data/records/VillageRecords.h"
#include "village/Forward.h"

namespace ZR_Core {
enum class TimeCostType : int32_t;
}

/// Something in a village that takes game time. The building ticks it, and completes it when it is no longer running.
class VillageProcess : public base::Object {
public:
    explicit VillageProcess(::VillageController& controller) : VillageController(controller) {}
    /// Restores a stored process. It isn't running if its time is up.
    VillageProcess(::VillageController& controller, const VillageProcessDesc& desc);

    ::VillageController& VillageController;
    ActionNative<VillageProcess&, bool> EventRunningStateChanged;

    bool IsRunning() const { return m_isRunning; }
    void SetIsRunning(bool value);
    bool IsFinishedInstantly() const { return m_isFinishedInstantly; }
    base::DateTime StartTime() const { return m_startTime; }
    base::DateTime FinishTime() const { return m_finishTime; }
    int32_t ReduceSeconds() const { return m_reduceSeconds; } ///< by which the duration was reduced before the start

    /// The total duration in seconds.
    int32_t ProcessTime() const { return BalanceProcessTime() - m_reduceSeconds; }
    /// In seconds. Negative from the end until the next tick. The total duration if the process isn't running.
    double TimeRemaining() const;
    /// From 0 to 1; also 1 if the process isn't running.
    float GetCompletionPercentage() const;
    /// The price in gold for finishing it now.
    int32_t FinishCost() const;
    bool CanBeFinishedInstantly() const;

    void Tick();
    virtual void Start(base::DateTime startTime);
    virtual void ReduceProcessTime(int32_t seconds);
    /// Moves a start in the future to now.
    void ClampFutureDates(base::DateTime now);
    /// Called when the clock was set back. Moves the dates by the same time, so that the progress stays the same.
    void MoveDatesBack(base::TimeSpan by);
    virtual void FinishInstantly(bool changeMoney);
    /// Ends it without a result. The building handles the refund.
    virtual void Cancel();
    virtual void Pack(VillageProcessDesc& desc) const;

    // The price of starting it.
    virtual int32_t Cost() const = 0;
    virtual ResourceType CostResourceType() const = 0;
    /// The duration in seconds from the balance, less what the player's VIP status saves.
    virtual int32_t BalanceProcessTime() const = 0;
    // For finishing it now: the price list, and the reason and source of the gold change.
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

/// One of several processes that run in parallel in a building.
class ProductionProcess : public VillageProcess {
public:
    explicit ProductionProcess(VillageBuilding& building);
    ProductionProcess(VillageBuilding& building, const VillageProcessDesc& desc);
};
