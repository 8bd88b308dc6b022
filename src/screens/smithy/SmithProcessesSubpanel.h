#pragma once

#include "screens/shared/CanvasEffects.h"
#include "screens/shared/Timers.h"
#include "screens/shared/items/EquipmentLook.h"
#include "screens/shared/subpanels/VillageSubpanels.h"
#include "village/buildings/SmithingProcess.h"

namespace ZR_Client::UI::Village {

/// An item that a smith is working on, or that is waiting for space.
class SmithProcessBehaviour final : public UIBehaviourBase {
public:
    ActionNative<SmithProcessBehaviour&> EventClick;

    void OnInit() override;
    void Tick() override;

    /// Null hides the entry.
    void SetProcess(base::Ref<SmithingProcess> process);
    const base::Ref<SmithingProcess>& CurrentProcess() const noexcept { return m_currentProcess; }
    void SetSelection(bool isChosen) { m_view->SetState(isChosen ? ItemState::Chosen : ItemState::Usual); }
    RECORD(SmithProcessBehaviour)

private:
    void ShowState();

    engine::Handle<EquipmentView> m_view;
    engine::Handle<engine::SceneObject> m_workingAnimatedIcon, m_notEnoughSpaceIcon; // in progress; waiting for space
    engine::Handle<VillageTimerBehaviour> m_timer;
    engine::Handle<UIProgressBarBehaviour> m_progressBar;

    base::Ref<SmithingProcess> m_currentProcess;
};

/// The current work of all smiths. The forge in the other half of the screen shows the selected process.
class SmithProcessesSubpanel final : public VillageBuildingSubpanel, public ISmithProcessesSubpanel {
public:
    void OnInit() override;
    void Show() override;
    void ShowFinish() override;
    void Hide() override;

    void SetProcess(SmithingProcess& process) override { m_process = base::Ref(&process); }
    void ProcessSelected(SmithProcessBehaviour& entry);
    /// Animates the removal of an entry, then calls `then`, which cancels the process.
    void CancelProcess(std::function<void()> then);
    /// Called by the button "Forge more".
    void OnForgeClick() { Container()->ShowStartSmith(); }
    RECORD(SmithProcessesSubpanel)

private:
    void OnOtherSubpanelShown(Subpanel& other) override;
    void ShowProcesses();
    void UpdateForge();
    void OnFinished(VillageBuilding&, int32_t, ProductionProcess& process, bool isDone); // also if it was cancelled

    BXList<engine::Handle<SmithProcessBehaviour>> m_processBehaviours; // one for each possible smith
    engine::Handle<DestroyEffect> m_processCancelEffect;
    base::Ref<SmithingProcess> m_process; // the selected process
    Subscriptions m_shownSubscriptions;
};

}
