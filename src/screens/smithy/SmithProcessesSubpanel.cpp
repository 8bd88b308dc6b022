/*
 * Lists the smithy's processes and keeps the forge in the other half on the selected one. That
 * process must be set before Show, which subscribes to the smithy and fills the entries;
 * ShowFinish then switches to the inventory if the process is no longer in the smithy's list. A
 * click on an entry changes the selection, redraws the list and passes the process to the forge.
 * When a process ends, OnFinished selects another if necessary, or opens the start of new work if
 * none is left.
 */
#include "screens/smithy/SmithProcessesSubpanel.h"

#include "base/Describe.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "core/diagnostics/Guards.h"
#include "game/balance/BalanceManager.h"
#include "ui/touch/Control.h"
#include "village/buildings/Smithy.h"

namespace ZR_Client::UI::Village {

DESCRIBE(SmithProcessBehaviour, Base<UIBehaviourBase>, m_view, m_workingAnimatedIcon, m_notEnoughSpaceIcon, m_timer,
         m_progressBar)
DESCRIBE(SmithProcessesSubpanel, Base<VillageBuildingSubpanel>, m_processBehaviours, m_processCancelEffect,
         OPERATION(OnForgeClick))

// ---- Process

void SmithProcessBehaviour::OnInit() {
    // Passes the entry itself along, which is how ProcessSelected learns what was clicked.
    m_subscriptions.Add(Control()->EventClick, [this] { EventClick.SafeInvoke(*this); });
}

void SmithProcessBehaviour::SetProcess(base::Ref<SmithingProcess> process) {
    m_currentProcess = std::move(process);
    GetObject().SetActive(bool(m_currentProcess));
    if (!m_currentProcess) return;
    EquipmentLook look = EquipmentLook::Of(m_currentProcess->Recipe, m_currentProcess->ReforgedItem());
    look.Note.clear(); // the timer is in its place
    m_view->Show(look);
    // A process that waits for space has finished its work, so there is no time to count down.
    if (m_currentProcess->IsRunning()) m_timer->SetFinishTime(m_currentProcess->FinishTime());
    ShowState();
}

void SmithProcessBehaviour::ShowState() {
    m_workingAnimatedIcon->SetActive(m_currentProcess->IsRunning());
    m_notEnoughSpaceIcon->SetActive(!m_currentProcess->IsRunning());
}

void SmithProcessBehaviour::Tick() {
    if (!m_currentProcess) return;
    if (m_currentProcess->IsRunning()) m_progressBar->SetValue(m_currentProcess->GetCompletionPercentage());
    // The icon serves as the record of the last state drawn, so the icons are switched only when
    // the process changes between running and waiting.
    if (m_currentProcess->IsRunning() != m_workingAnimatedIcon->IsActive()) ShowState();
}

// ---- List

void SmithProcessesSubpanel::OnInit() {
    for (const auto& entry : m_processBehaviours)
        m_subscriptions.Add(entry->EventClick, Method<&SmithProcessesSubpanel::ProcessSelected>(this));
}

void SmithProcessesSubpanel::Show() {
    BX::Core::ReferenceTypeGuard::ShouldNotBeNull(m_process, "Process",
                                                  "You must set current Process before show this subpanel!");
    VillageBuildingSubpanel::Show();
    m_shownSubscriptions.Add(::Village().Smithy().EventProductionProcessFinished,
                             Method<&SmithProcessesSubpanel::OnFinished>(this));
    m_shownSubscriptions.Add(::Village().Smithy().EventReduseProcessTime, [this] { ShowProcesses(); });
    ShowProcesses();
}

/// The process may have ended before this half was shown.
void SmithProcessesSubpanel::ShowFinish() {
    VillageBuildingSubpanel::ShowFinish();
    const auto isChosen = [this](const auto& process) { return process.Value == m_process; };
    // Searches the smithy's list, because m_process still refers to the process after the smithy
    // has dropped it and so doesn't become null.
    if (std::ranges::none_of(::Village().Smithy().Processes(), isChosen)) Container()->ShowEquipment(PanelSide());
}

void SmithProcessesSubpanel::Hide() {
    m_shownSubscriptions.Clear();
    // Ends a removal effect that may still be playing on an entry of this list.
    m_processCancelEffect->Finish();
    VillageBuildingSubpanel::Hide();
}

void SmithProcessesSubpanel::ShowProcesses() {
    const auto processes = ::Village().Smithy().Processes().Values();
    // Goes through the entries, not the processes, so that unused ones are hidden. With 5 entries
    // and 2 processes, entries 0 and 1 are filled and entries 2 to 4 get null.
    for (int32_t i = 0; i < m_processBehaviours.Count(); ++i) {
        m_processBehaviours[i]->SetProcess(i < processes.Count() ? processes[i] : nullptr);
        m_processBehaviours[i]->SetSelection(i < processes.Count() && processes[i] == m_process);
    }
}

void SmithProcessesSubpanel::UpdateForge() {
    // The other half may show something else than a forge; the cast then gives null and nothing is
    // passed on.
    const auto forge = engine::As<IEquipmentCraftSubpanel>(OtherSubpanel());
    if (forge && m_process) forge->SetProcess(*m_process);
}

void SmithProcessesSubpanel::OnOtherSubpanelShown(Subpanel& other) {
    VillageBuildingSubpanel::OnOtherSubpanelShown(other);
    // A hidden list must not push its old selection into a forge that was opened for something
    // else.
    if (IsVisible(State())) UpdateForge();
}

void SmithProcessesSubpanel::ProcessSelected(SmithProcessBehaviour& entry) {
    m_process = entry.CurrentProcess();
    ShowProcesses();
    UpdateForge();
}

// Needs at least one process and must run before the cancelling, while the count still includes
// the process. With 3 processes, entry 2 is hidden and the effect plays in its place.
void SmithProcessesSubpanel::CancelProcess(std::function<void()> then) {
    // The last entry disappears, because those after the cancelled process move up.
    const auto& last = *m_processBehaviours[::Village().Smithy().Processes().Count() - 1];
    last.GetObject().SetActive(false);
    m_processCancelEffect->Play(last.GetObject(), std::move(then));
}

void SmithProcessesSubpanel::OnFinished(VillageBuilding&, int32_t, ProductionProcess& process, bool) {
    const auto& processes = ::Village().Smithy().Processes();
    if (processes.empty()) return Container()->ShowStartSmith();
    // Kept in a variable, since the next line changes m_process. If A is selected and ends, the
    // first remaining process is selected and sent to the forge; if B ends instead, the forge
    // stays on A and only the list is redrawn.
    const bool isChosen = m_process.Get() == &process;
    if (isChosen) m_process = processes.begin()->Value;
    ShowProcesses();
    if (isChosen) UpdateForge();
}

}
