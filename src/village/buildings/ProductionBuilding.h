#pragma once

#include "village/buildings/VillageBuilding.h"
#include "village/buildings/VillageProcess.h"

/// A building where several workers make things side by side. A finished process keeps its place until there is room
/// for what it has made.
template <std::derived_from<ProductionProcess> Process> class ProductionBuilding : public VillageBuilding {
public:
    using VillageBuilding::VillageBuilding;

    // The place of the process comes before it.
    ActionNative<VillageBuilding&, int32_t, ProductionProcess&> EventProductionProcessStarted;
    ActionNative<VillageBuilding&, int32_t, ProductionProcess&, bool> EventProductionProcessFinished; ///< or cancelled

    int32_t MaxProcessesCount = 0; ///< the workers, each with a place from 0 on
    const BXDictionary<int32_t, base::Ref<Process>>& Processes() const { return m_processes; }
    /// How many works are done and wait for room.
    int32_t NotFinishedBecauseOfSlots() const {
        return static_cast<int32_t>(
            std::ranges::count_if(m_processes, [](const auto& process) { return !process.Value->IsRunning(); }));
    }
    /// Throws Exception for one that isn't here.
    int32_t GetProcessIndex(const Process& process) const {
        for (const auto& [index, known] : m_processes)
            if (known.Get() == &process) return index;
        throw base::Exception("Index has not been found for process of type " + base::TypeName<Process>());
    }

    void Tick() override {
        VillageBuilding::Tick();
        if (!IsWorkEnding()) return;
        m_finished.Clear();
        for (const auto& [index, process] : m_processes) m_finished.Add(index); // who is told may start others
        m_finished.RemoveAll([this](int32_t index) { return !TryMakeProduct(index); });
        for (const int32_t index : m_finished) Finish(index);
    }

    /// Names running work before missing money, so that nobody pays for an upgrade that can't start. Finished work that
    /// waits for room is no obstacle.
    UpgradeObstacle FindUpgradeObstacle() const override {
        const UpgradeObstacle obstacle = VillageBuilding::FindUpgradeObstacle();
        if (obstacle != UpgradeObstacle::None && obstacle != UpgradeObstacle::Money) return obstacle;
        const bool isAtWork = NotFinishedBecauseOfSlots() < static_cast<int32_t>(m_processes.size());
        return isAtWork ? UpgradeObstacle::ProductionRunning : obstacle;
    }
    /// False also while finished work waits for room.
    bool IsUpgradeAvailable() const override {
        return IsUpgradeAvailableWithoutProcessesCount() && m_processes.empty();
    }
    bool IsUpgradeAvailableWithoutProcessesCount() const {
        return VillageBuilding::FindUpgradeObstacle() == UpgradeObstacle::None;
    }

    // Throw KeyNotFoundException for a place where nobody works.

    /// The host has finished it, so there is room.
    void SyncFinishProductionProcess(int32_t processID) {
        const base::Ref<Process> process = m_processes[processID];
        PrepareToFinishProductionProcess(processID, *process);
        process->SetIsRunning(false);
        Finish(processID);
    }
    virtual void CancelProductionProcess(int32_t processIndex) = 0;

protected:
    /// There is room for one more product.
    virtual bool ProductionSlotsAvailable() const = 0;
    /// Makes the product.
    virtual void PrepareToFinishProductionProcess(int32_t index, Process& process) = 0;
    /// The process has left its place.
    virtual void FinishProductionProcess(int32_t index, Process& process) = 0;

    BXDictionary<int32_t, base::Ref<Process>> m_processes; // by place

private:
    bool TryMakeProduct(int32_t index) {
        const auto* known = m_processes.Find(index);
        if (!known) return false;
        const base::Ref<Process> process = *known;
        process->Tick();
        if (process->IsRunning() || !ProductionSlotsAvailable()) return false;
        PrepareToFinishProductionProcess(index, *process);
        return true;
    }
    void Finish(int32_t index) {
        const auto* known = m_processes.Find(index);
        if (!known) return;
        const base::Ref<Process> process = *known;
        m_processes.Remove(index);
        FinishProductionProcess(index, *process);
    }

    BXList<int32_t> m_finished; // of the present tick; keeps its memory
};
