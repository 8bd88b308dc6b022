#pragma once

#include "village/buildings/VillageBuilding.h"
#include "village/buildings/VillageProcess.h"

/// A building where several workers produce items in parallel. A finished process keeps its slot until there is space
/// for its product.
template <std::derived_from<ProductionProcess> Process> class ProductionBuilding : public VillageBuilding {
public:
    using VillageBuilding::VillageBuilding;

    // The second argument is the slot of the process.
    ActionNative<VillageBuilding&, int32_t, ProductionProcess&> EventProductionProcessStarted;
    /// The last argument is false if the process was cancelled.
    ActionNative<VillageBuilding&, int32_t, ProductionProcess&, bool> EventProductionProcessFinished;

    int32_t MaxProcessesCount = 0; ///< the number of workers; their slots are numbered from 0
    const BXDictionary<int32_t, base::Ref<Process>>& Processes() const { return m_processes; }
    /// The number of finished processes that wait for space.
    int32_t NotFinishedBecauseOfSlots() const {
        return static_cast<int32_t>(
            std::ranges::count_if(m_processes, [](const auto& process) { return !process.Value->IsRunning(); }));
    }
    /// Throws Exception for a process of another building.
    int32_t GetProcessIndex(const Process& process) const {
        for (const auto& [index, candidate] : m_processes)
            if (candidate.Get() == &process) return index;
        throw base::Exception("Index has not been found for process of type " + base::TypeName<Process>());
    }

    void Tick() override {
        VillageBuilding::Tick();
        if (!IsFinishingEnabled()) return;
        m_finishedProcesses.Clear();
        for (const auto& [index, process] : m_processes)
            m_finishedProcesses.Add(index); // a copy of the slots, because listeners may start processes
        m_finishedProcesses.RemoveAll([this](int32_t index) { return !TryMakeProduct(index); });
        for (const int32_t index : m_finishedProcesses) Finish(index);
    }

    /// Reports running production before missing money, so that players don't buy silver for an upgrade that can't
    /// start. Finished processes that wait for space are no obstacle.
    UpgradeObstacle FindUpgradeObstacle() const override {
        const UpgradeObstacle obstacle = VillageBuilding::FindUpgradeObstacle();
        if (obstacle != UpgradeObstacle::None && obstacle != UpgradeObstacle::Money) return obstacle;
        const bool isAtWork = NotFinishedBecauseOfSlots() < static_cast<int32_t>(m_processes.size());
        return isAtWork ? UpgradeObstacle::ProductionRunning : obstacle;
    }
    /// Stricter than FindUpgradeObstacle: also false while finished processes wait for space.
    bool IsUpgradeAvailable() const override {
        return IsUpgradeAvailableWithoutProcessesCount() && m_processes.empty();
    }
    bool IsUpgradeAvailableWithoutProcessesCount() const {
        return VillageBuilding::FindUpgradeObstacle() == UpgradeObstacle::None;
    }

    // Both functions throw KeyNotFoundException if the slot is empty.

    /// Called when the host has finished the process. The host has checked that there is space for the product.
    void SyncFinishProductionProcess(int32_t processIndex) {
        const base::Ref<Process> process = m_processes[processIndex];
        PrepareToFinishProductionProcess(processIndex, *process);
        process->SetIsRunning(false);
        Finish(processIndex);
    }
    virtual void CancelProductionProcess(int32_t processIndex) = 0;

protected:
    /// True if there is space for one more product.
    virtual bool ProductionSlotsAvailable() const = 0;
    /// Creates the product.
    virtual void PrepareToFinishProductionProcess(int32_t index, Process& process) = 0;
    /// Called when the process has left its slot.
    virtual void FinishProductionProcess(int32_t index, Process& process) = 0;

    BXDictionary<int32_t, base::Ref<Process>> m_processes; // by slot

private:
    bool TryMakeProduct(int32_t index) {
        const auto* found = m_processes.Find(index);
        if (!found) return false;
        const base::Ref<Process> process = *found;
        process->Tick();
        if (process->IsRunning() || !ProductionSlotsAvailable()) return false;
        PrepareToFinishProductionProcess(index, *process);
        return true;
    }
    void Finish(int32_t index) {
        const auto* found = m_processes.Find(index);
        if (!found) return;
        const base::Ref<Process> process = *found;
        m_processes.Remove(index);
        FinishProductionProcess(index, *process);
    }

    BXList<int32_t> m_finishedProcesses; // in the current tick; a member, to reuse its memory
};
