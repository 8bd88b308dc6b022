#pragma once

#include "screens/shared/CanvasEffects.h"
#include "screens/shared/Timers.h"
#include "screens/shared/halves/VillageSubpanels.h"
#include "screens/shared/items/EquipmentLook.h"
#include "village/buildings/SmithingProcess.h"

namespace ZR_Client::UI::Village {

/// What a smith is working on, or what waits for room.
class SmithProcessBehaviour final : public UIBehaviourBase {
public:
    ActionNative<SmithProcessBehaviour&> EventClick;

    void OnInit() override;
    void Tick() override;

    /// None: that smith is free, and isn't seen.
    void SetProcess(base::Ref<SmithingProcess> process);
    const base::Ref<SmithingProcess>& CurrentProcess() const noexcept { return m_currentProcess; }
    void SetSelection(bool isChosen) { m_view->SetState(isChosen ? ItemState::Chosen : ItemState::Usual); }
    RECORD(SmithProcessBehaviour)

private:
    void ShowState();

    engine::Handle<EquipmentView> m_view;
    engine::Handle<engine::SceneObject> m_workingAnimatedIcon, m_notEnoughSpaceIcon; // at work; waiting
    engine::Handle<VillageTimerBehaviour> m_timer;
    engine::Handle<UIProgressBarBehaviour> m_progressBar;

    base::Ref<SmithingProcess> m_currentProcess;
};

/// All smiths at work. The forge beside them shows the one that the player has chosen.
class SmithProcessesSubpanel final : public VillageBuildingSubpanel, public ISmithProcessesSubpanel {
public:
    void OnInit() override;
    void Show() override;
    void ShowFinish() override;
    void Hide() override;

    void SetProcess(SmithingProcess& process) override { m_process = base::Ref(&process); }
    void ProcessSelected(SmithProcessBehaviour& entry);
    /// Shows that one goes, and calls back. It is the last entry: those behind the one that went move up.
    void CancelProcess(std::function<void()> then);
    void OnForgeClick() { Container()->ShowStartSmith(); }
    RECORD(SmithProcessesSubpanel)

private:
    void OnOtherSubpanelShown(Subpanel& other) override;
    void ShowProcesses();
    void TellForge();
    void OnFinished(VillageBuilding&, int32_t, ProductionProcess& process, bool isDone);

    BXList<engine::Handle<SmithProcessBehaviour>> m_processBehaviours; // one for each smith that there can be
    engine::Handle<DestroyEffect> m_processCancelEffect;
    base::Ref<SmithingProcess> m_process; // the chosen one
    Subscriptions m_whileShown;
};

}
