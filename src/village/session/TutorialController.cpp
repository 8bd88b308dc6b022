/*
 * Leads the player through tutorial packages, which are chains of screens linked by NextID.
 * m_tutorialData holds the current screen of each package, with -1 for a finished one, and
 * m_currentPackageID is -1 while none plays. SetCurrentPackageID starts a package,
 * PlayCurrentTutorialScreen announces its screen, and FinishTutorialScreen gives the rewards and
 * moves on. At the end of the chain TryStartPackage looks for the next package. The same progress
 * data decides which buildings are available.
 */
#include "village/session/TutorialController.h"

#include "core/diagnostics/Guards.h"
#include "game/balance/BalanceManager.h"
#include "logging/AotLog.h"
#include "village/rewards/RewardFacade.h"
#include "village/session/VillageSessionBase.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"

using Aldermoor::Logging::AotLog;
using ZR_Core::Managers::BalanceManager;

void TutorialController::Init(const BXList<TutorialDataDesc>& tutorialData, const PlayerTasksDesc& tasksDesc,
                              VillageSessionBase& villageSession) {
    m_session = &villageSession;
    // Has to be filled before TryStartPackage, which uses it to see which packages have been
    // earned.
    for (const TaskProgressDesc& progress : tasksDesc.TasksProgress)
        if (progress.RewardTaken) m_takenTasks.Add(progress.DescID);
    m_subscriptions.Add(m_session->TaskController->EventTaskRewardTaken,
                        Method<&TutorialController::OnTaskRewardTaken>(this));
    for (const TutorialDataDesc& data : tutorialData) m_tutorialData.Add(data.PackageID, data);
    // Comes last, because it can start a package and raise events at once, and their handlers may
    // query the progress.
    TryStartPackage();
}

void TutorialController::DeInit() {
    m_subscriptions.Clear();
    m_tutorialData.Clear();
    m_takenTasks.Clear();
    m_currentPackageID = -1;
    m_session = nullptr;
}

// ---- The current package

int32_t TutorialController::CurrentScreenID() const {
    const TutorialDataDesc* data = CurrentTutorialData();
    // -1 stands both for a finished package and for no data, and PlayCurrentTutorialScreen treats
    // both as the end of the package.
    return data ? data->CurrentScreenID : -1;
}

const TutorialPackageDesc& TutorialController::CurrentTutorialPackageDesc() const {
    return *BalanceManager::Instance().TutorialPackageDescs[m_currentPackageID];
}

// Null if the player has no record of the package, the balance lacks it, or its current screen
// isn't among its screens, as after the last one.
const TutorialScreenDesc* TutorialController::GetCurrentScreenDesc(int32_t packageID) const {
    const TutorialDataDesc* data = m_tutorialData.Find(packageID);
    const auto* package = BalanceManager::Instance().TutorialPackageDescs.Find(packageID);
    return data && package ? (*package)->TutorialScreenDict.Find(data->CurrentScreenID) : nullptr;
}

bool TutorialController::CanStartNextScreen() const { return GetCurrentScreenDesc(m_currentPackageID) != nullptr; }

// Chooses in this order: a manual package that was interrupted, another interrupted package, then
// the earned one with the lowest RequiredTask. If packages for tasks 7 and 3 are both earned, the
// one for task 3 starts. If none qualifies, nothing changes.
void TutorialController::TryStartPackage() {
    const TutorialDataDesc* interrupted = nullptr;
    const TutorialDataDesc* earned = nullptr;
    int32_t taskOfEarned = 0;
    for (auto& [id, data] : m_tutorialData) {
        if (data.CurrentScreenID == -1) continue;
        const auto* found = BalanceManager::Instance().TutorialPackageDescs.Find(id);
        if (!found) { // a later version of the balance may contain it again
            AotLog::Warning("The tutorial package {ID} is missing from the balance.", id);
            continue;
        }
        const TutorialPackageDesc& package = **found;
        // A package that was left on its first screen counts as not started, so it has to qualify
        // as earned again.
        const bool isStarted = data.CurrentScreenID != package.StartScreenID;
        switch (package.StartType) {
        case TutorialStartType::RewardTakenStart:
            if (isStarted) {
                if (!interrupted) interrupted = &data;
            } else if (IsEarned(package) && (!earned || package.RequiredTask < taskOfEarned)) {
                earned = &data;
                taskOfEarned = package.RequiredTask; // lessons follow the order of their tasks
            }
            break;
        // A manual package that hasn't begun is left alone here, since only PlayTutorialPackage
        // starts it.
        case TutorialStartType::ManualStart:
            if (isStarted && package.CanReUse)
                data.CurrentScreenID = package.StartScreenID; // the player can start it again
            else if (isStarted)
                interrupted = &data; // comes before all other packages
            break;
        default:
            throw base::NotImplementedException("Unknown TutorialStartType " + base::EnumText(package.StartType) +
                                                " in package with ID = " + base::ToText(id));
        }
    }
    if (const TutorialDataDesc* next = interrupted ? interrupted : earned) SetCurrentPackageID(next->PackageID);
}

void TutorialController::PlayCurrentTutorialScreen() {
    if (const int32_t screenID = CurrentScreenID(); screenID != -1)
        return EventTutorialScreenPlay.SafeInvoke(m_currentPackageID, screenID);
    // The finished package is still the current one during this event. If a handler takes a task
    // reward, OnTaskRewardTaken does nothing, and the search below can pick up the package that
    // was earned.
    EventPackageFinished.SafeInvoke(m_currentPackageID);
    m_currentPackageID = -1;
    TryStartPackage();
}

// For screens 1 and 2, where 2 has NextID -1, finishing 1 stores 2 and plays it. Finishing 2
// stores -1, and PlayCurrentTutorialScreen then ends the package.
void TutorialController::FinishTutorialScreen() {
    const int32_t packageID = m_currentPackageID;
    const TutorialScreenDesc* screen = GetCurrentScreenDesc(packageID);
    if (!screen) return BX::Core::Assert::Throw("No tutorial screen is playing.");
    for (const RewardDesc& reward : screen->Rewards)
        RewardFacade::TryApplyReward(*m_session, reward, ResourceChangeReason::Tutorial, base::ToText(packageID));
    // Raised before the progress moves on, so handlers still find the finished screen as the
    // current one.
    EventScreenFinished.SafeInvoke(packageID, screen->ID);
    m_tutorialData[packageID].CurrentScreenID = screen->NextID;
    PlayCurrentTutorialScreen();
}

// True if a manual package may start now. It may interrupt a package that was started by a task
// reward, except the first one, but not another manual package.
bool TutorialController::IsFree() const {
    if (m_currentPackageID == -1) return true;
    return CurrentTutorialPackageDesc().StartType == TutorialStartType::RewardTakenStart &&
           m_currentPackageID != FirstTutorialPackageID;
}

bool TutorialController::CanPlayTutorialPackage(int32_t packageID) const {
    const auto package = BalanceManager::Instance().TutorialPackageDescs[packageID];
    if (!IsFree() || package->StartType != TutorialStartType::ManualStart) return false;
    const bool hasRewards = std::ranges::any_of(package->TutorialScreenDict,
                                                [](const auto& screen) { return !screen.Value.Rewards.empty(); });
    // A finished package can be repeated only if none of its screens has rewards, so that they
    // can't be collected twice.
    return !IsTutorialFinished(packageID, /*inProgress*/ false) || (package->CanReUse && !hasRewards);
}

void TutorialController::PlayTutorialPackage(int32_t packageID) {
    if (!IsFree()) return;
    // Only this package's record changes. A package that it interrupts keeps its screen, and
    // TryStartPackage can resume it afterwards.
    m_tutorialData[packageID].CurrentScreenID =
        BalanceManager::Instance().TutorialPackageDescs[packageID]->StartScreenID;
    SetCurrentPackageID(packageID);
}

void TutorialController::SetCurrentPackageID(int32_t packageID) {
    m_currentPackageID = packageID;
    PlayCurrentTutorialScreen();
}

/// Starts the package that the task unlocks. If another one is playing, it starts after that one.
void TutorialController::OnTaskRewardTaken(Tasks::Task& task, const BXList<RewardDesc>&) {
    // The package isn't lost: TryStartPackage finds it as earned when the current one ends.
    if (m_currentPackageID != -1) return;
    for (const auto& [id, data] : m_tutorialData) {
        const auto* package = BalanceManager::Instance().TutorialPackageDescs.Find(id);
        if (!package || (*package)->StartType != TutorialStartType::RewardTakenStart) continue;
        if ((*package)->RequiredTask == task.ID()) return SetCurrentPackageID(id);
    }
}

// ---- Progress

bool TutorialController::IsTutorialFinished(int32_t packageID, bool inProgress) const {
    // With inProgress set, the package that is playing also counts as finished.
    const bool isFinished = m_tutorialData[packageID].CurrentScreenID == -1;
    return isFinished || (inProgress && packageID == m_currentPackageID);
}

bool TutorialController::IsScreenCompletedOrInProcess(int32_t packageID, int32_t screenID,
                                                      bool includeInProgress) const {
    const TutorialDataDesc* data = m_tutorialData.Find(packageID);
    // A package without a record counts as completed, so whatever depends on it isn't held back.
    if (!data) return true;
    const int32_t currentID = data->CurrentScreenID;
    const auto* package = BalanceManager::Instance().TutorialPackageDescs.Find(packageID);
    // A package that isn't playing has either finished, not begun or been interrupted. Only in the
    // last case do the tests below compare screens.
    if (packageID != m_currentPackageID) {
        if (currentID == -1) return true;
        // Otherwise another package has interrupted this one, which has begun nevertheless.
        if (!package || currentID == (*package)->StartScreenID) return false;
    }
    if (screenID == currentID) return includeInProgress;
    if (currentID == -1) return true;
    // A screen ID of -1 asks about the whole package, which isn't completed while it still has a
    // current screen.
    if (screenID == -1) return false;
    // Screens after the current one aren't completed.
    const auto& screens = (*package)->TutorialScreenDict;
    // Follows the chain from the current screen. With screens 1, 2, 3 and 2 as the current one, 3
    // is found ahead and isn't completed; 1 isn't found, so it is.
    for (const auto* screen = screens.Find(currentID); screen; screen = screens.Find(screen->NextID))
        if (screen->NextID == screenID) return false;
    return true;
}

bool TutorialController::IsPackageCompletedOrInProgress(int32_t packageID, bool includeInProgress) const {
    const auto* package = BalanceManager::Instance().TutorialPackageDescs.Find(packageID);
    // Asking about the first screen gives true as soon as the package is playing or has moved past
    // that screen. Without includeInProgress, the call below asks for the end of the package
    // instead.
    if (includeInProgress && package)
        return IsScreenCompletedOrInProcess(packageID, (*package)->StartScreenID, /*includeInProgress*/ true);
    return IsScreenCompletedOrInProcess(packageID, -1, /*includeInProgress*/ false);
}

bool TutorialController::IsEarned(const TutorialPackageDesc& package) const {
    return package.RequiredTask == -1 || IsGeneralTaskRewardTaken(package.RequiredTask);
}

bool TutorialController::IsGeneralTaskRewardTaken(int32_t taskId) const {
    const TaskProgressDesc* progress = m_session->TaskController->GetProgressGeneralTask(taskId);
    // The task controller's progress comes first. The tasks recorded by Init answer for those that
    // it has no progress for.
    return progress ? progress->RewardTaken : m_takenTasks.Contains(taskId);
}

// ---- Unlocked features

bool TutorialController::IsArenaTypeAvailable(ArenaType type, int32_t playerLevel) const {
    return playerLevel >= BalanceManager::Instance().BattleSettings[type]->LevelRequired;
}

/// A building that is unlocked by the first screen of a package is available once the player has earned the package,
/// even before that screen plays.
bool TutorialController::IsBuildingAvailable(VillageBuildingType buildingType) const {
    const auto& balance = BalanceManager::Instance();
    const int32_t packageID = balance.GetTutorialPackageIdForOpen(buildingType);
    const int32_t screenID = balance.GetTutorialScreenIdForOpen(buildingType);
    if (IsScreenCompletedOrInProcess(packageID, screenID, /*includeInProgress*/ true)) return true;
    const auto package = balance.GetTutorialPackageForOpen(buildingType);
    // Covers an earned package that waits on its first screen while another one plays, for which
    // the test above gives false.
    return package && package->StartType == TutorialStartType::RewardTakenStart && package->StartScreenID == screenID &&
           IsEarned(*package);
}

bool TutorialController::IsBuildingEarned(VillageBuildingType buildingType) const {
    if (IsBuildingAvailable(buildingType)) return true;
    const auto package = BalanceManager::Instance().GetTutorialPackageForOpen(buildingType);
    // Goes further than IsBuildingAvailable: if the required task is completed but its reward not
    // yet taken, the building is earned but not available.
    const auto* const task = package ? m_session->TaskController->GeneralTasks().Find(package->RequiredTask) : nullptr;
    return task && (*task)->IsCompleted();
}

// Uses only the given records and the balance, not the state of the controller. It is stricter
// than the other overload, because a package in progress doesn't count, but a missing record still
// means available.
bool TutorialController::IsBuildingAvailable(VillageBuildingType buildingType,
                                             const BXList<TutorialDataDesc>& records) {
    const int32_t packageID = BalanceManager::Instance().GetTutorialPackageIdForOpen(buildingType);
    const auto* data = records.Find([&](const TutorialDataDesc& record) { return record.PackageID == packageID; });
    return !data || data->CurrentScreenID == -1;
}
