/*
 * Switches widgets between an enabled and a disabled state as the player advances through tutorial
 * and tasks. Classes based on TutorialDisableBehaviourBase ask ShouldBeUnlocked during OnInit and
 * again after tutorial and reward events, and pass the answer to SetEnabled, which swaps two dummy
 * objects. A control on top of the widget passes input on only while it is enabled; for buildings,
 * a click in the disabled state can explain which task is required. The two classes at the end
 * work separately and each follow a single task.
 */
#include "screens/shared/DisableBehaviours.h"

#include "app/texts/TextProvider.h"
#include "base/Describe.h"
#include "client/presentation/village/IDisabledBuildings.h"
#include "client/village/PlayersVillage.h"
#include "client/village/VillageControllerClient.h"
#include "core/utils/CallIfRegistered.h"
#include "game/balance/BalanceManager.h"
#include "screens/shared/AnimatedMenus.h"
#include "ui/boards/UIMessageBoard.h"
#include "ui/panels/Panel.h"
#include "ui/touch/Control.h"
#include "village/heroes/Arsenal.h"
#include "village/session/TutorialController.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"

using ZR_Core::TaskType;
using ZR_Core::Managers::BalanceManager;

DESCRIBE(DisableBehaviour, Base<UIBehaviourBase>, m_enabledDummy, m_disabledDummy, m_enabledControl)
DESCRIBE(TutorialDisableBehaviourBase, Base<DisableBehaviour>)
DESCRIBE(TutorialDisableBehaviour, Base<TutorialDisableBehaviourBase>, m_packageID, m_screenID)
DESCRIBE(TutorialDisableBuildingBehaviour, Base<TutorialDisableBehaviourBase>, m_buildingType)
DESCRIBE(TutorialDisableBubbleBuildingBehaviour, Base<TutorialDisableBuildingBehaviour>)
DESCRIBE(TaskDisableBehaviour, Base<UIBehaviourBase>, _requaredTask, _collider, _enabledDummy)
DESCRIBE(TutorialTaskDisableBehaviour, Base<UIBehaviourBase>, _requaredTask, _buildingType, _collider)

static void SetActive(const engine::Handle<engine::SceneObject>& object, bool isActive) {
    // The objects are optional in templates, so a missing one is skipped.
    if (object) object->SetActive(isActive);
}

// ---- DisableBehaviour

void DisableBehaviour::SetEnabled(bool value) {
    m_enabled = value;
    SetActive(m_enabledDummy, value);
    SetActive(m_disabledDummy, !value);
}

void DisableBehaviour::OnAppearStart() {
    if (!m_enabledControl) return;
    using UIControl = BX::Core::Engine::UILegacy::Control;
    // The state is tested when an event arrives, not when subscribing, so SetEnabled takes effect
    // while the widget is shown. Without a control of its own, the widget drops the event.
    const auto forward = [this](ActionNative<>& event, void (UIControl::*operation)()) {
        m_shownSubscriptions.Add(event, [this, operation] {
            if (m_enabled && Control()) (Control().Get()->*operation)();
        });
    };
    UIControl& cover = *m_enabledControl;
    forward(cover.EventDown, &UIControl::Down);
    // Clicks don't use `forward`, which would drop them in the disabled state:
    // TutorialDisableBuildingBehaviour has to answer those with a prompt.
    m_shownSubscriptions.Add(cover.EventClick, Method<&DisableBehaviour::OnEnabledControlClick>(this));
    forward(cover.EventRelease, &UIControl::Release);
    forward(cover.EventMove, &UIControl::Move);
    forward(cover.EventHoverIn, &UIControl::HoverIn);
    forward(cover.EventHoverOut, &UIControl::HoverOut);
    forward(cover.EventFocusGain, &UIControl::FocusGain);
    forward(cover.EventFocusLost, &UIControl::FocusLost);
    forward(cover.EventDoubleClick, &UIControl::DoubleClick);
}

void DisableBehaviour::OnEnabledControlClick() {
    if (m_enabled && Control()) Control()->Up(); // clicks it
}

// ---- Tutorial screens

void TutorialDisableBehaviourBase::OnInit() {
    DisableBehaviour::OnInit();
    m_subscriptions.Add(PlayerTutorial().EventPackageFinished, [this](int32_t) { UpdateStateOnTutorialChanges(); });
    m_subscriptions.Add(PlayerTutorial().EventTutorialScreenPlay,
                        [this](int32_t, int32_t) { UpdateStateOnTutorialChanges(); });
    m_subscriptions.Add(PlayerTasks().EventTaskRewardTaken,
                        [this](Tasks::Task&, const auto&) { UpdateStateOnTutorialChanges(); });
    // The events only report later changes, so the initial state has to be set here. Subclasses
    // must have their dummies and IDs ready before they call this OnInit.
    UpdateStateOnTutorialChanges();
}

void TutorialDisableBehaviourBase::UpdateStateOnTutorialChanges() { SetEnabled(ShouldBeUnlocked()); }
bool TutorialDisableBehaviourBase::ShouldBeUnlocked() const {
    // A screen that is still in progress counts too, so the widget is already usable during its
    // own lesson.
    return PlayerTutorial().IsScreenCompletedOrInProcess(TutorialPackageID(), TutorialScreenID(),
                                                         /*includeInProgress*/ true);
}

// ---- Buildings

int32_t TutorialDisableBuildingBehaviour::TutorialPackageID() const {
    return BalanceManager::Instance().GetTutorialPackageIdForOpen(m_buildingType);
}
int32_t TutorialDisableBuildingBehaviour::TutorialScreenID() const {
    return BalanceManager::Instance().GetTutorialScreenIdForOpen(m_buildingType);
}

/// Also true while the building's lesson is waiting or has been postponed.
bool TutorialDisableBuildingBehaviour::ShouldBeUnlocked() const {
    return PlayerTutorial().IsBuildingAvailable(m_buildingType);
}

void TutorialDisableBuildingBehaviour::OnEnabledControlClick() {
    DisableBehaviour::OnEnabledControlClick();
    // If enabled, the base class has already passed the click on. The rest is for locked
    // buildings.
    if (IsEnabled()) return;
    // On panels without such menus the cast gives null, and only the prompt is shown.
    if (auto* const menus = dynamic_cast<ZR_Client::UI::Village::MenuHeader*>(Panel().Get()))
        menus->HideCurrentMenu(nullptr); // the menu that contains this button
    OnShowPrompt();
}

void TutorialDisableBuildingBehaviour::OnShowPrompt() {
    if (CallIfRegistered(&IDisabledBuildings::IsDisabled, m_buildingType)) return; // blocked by the running lesson
    using enum VillageBuildingType;
    // The other buildings are open from the start.
    constexpr VillageBuildingType Explained[] = {Smithy, Shrine, Drakkar, Shipyard, ClanHall};
    // A click on a locked building that isn't in the list shows no message.
    if (std::ranges::count(Explained, m_buildingType)) ShowRequiredTask(m_buildingType);
}

/// For the hiring task, characters that the player already has count even before the task starts.
static int64_t GetTaskScore(const ZR_Core::TaskDesc& task) {
    if (const auto* progress = PlayerTasks().GetProgressGeneralTask(task.ID)) return progress->CurrentScore;
    const bool isHiring = task.TaskType() == TaskType::GeneralTaskHireCharaters;
    // If hiring hasn't started as a task and the player already has 3 characters, the score is 3.
    // Any other task without progress starts at 0.
    return isHiring ? Village().Arsenal().TotalCharactersCount() : 0;
}

std::string GetRequiredTaskText(int32_t tutorialPackage) {
    const BalanceManager& balance = BalanceManager::Instance();
    // The package must name a required task that exists in the balance, because both lookups are
    // dereferenced directly.
    const auto& task = *balance.GeneralTaskDescs[balance.TutorialPackageDescs[tutorialPackage]->RequiredTask];
    const auto* current = PlayerTasks().GeneralTasks().Find(task.ID);
    // Once the goal is reached, the building is only waiting for the reward to be collected, so
    // the text says that instead of showing the progress.
    if (current && (*current)->IsCompleted()) return StringExt::Translate("task_take_waiting_reward");
    return TextProvider::GetTask(task,
                                 {.GoalScore = task.GoalScore, .CurrentScore = GetTaskScore(task), .IsTutorial = true});
}

void TutorialDisableBuildingBehaviour::ShowRequiredTask(VillageBuildingType building) {
    const std::string text = GetRequiredTaskText(BalanceManager::Instance().GetTutorialPackageIdForOpen(building));
    UIMessageBoard::Instance().ShowMessage(UIMessageBoardType::BuildingUnavailable,
                                           {.Args = {building, /*completeTaskToAccess*/ true, text}});
}

static engine::Handle<IBuildingBubble> FindBubble(const UIBehaviourBase& widget, VillageBuildingType building) {
    // Casting to a reference throws std::bad_cast if the panel has no building bubbles, so widgets
    // that call this belong on panels that implement IBuildingBubbles.
    return dynamic_cast<IBuildingBubbles&>(*widget.Panel()).GetBuildingBubble(building);
}

void TutorialDisableBubbleBuildingBehaviour::OnInit() {
    const auto bubble = FindBubble(*this, m_buildingType);
    // The dummies come from the bubble and must be set before the base class's OnInit, which
    // already applies the first state to them. Set later, they would keep their old look until the
    // next tutorial event.
    m_enabledDummy = bubble->ShowDummy();
    m_disabledDummy = bubble->HideDummy();
    bubble->TutorialDisableBuildingBehaviour = *this;
    TutorialDisableBuildingBehaviour::OnInit();
}

// ---- Tasks

void TaskDisableBehaviour::OnInit() {
    m_subscriptions.Add(PlayerTutorial().EventPackageFinished, [this](int32_t) { UpdateEnable(); });
    m_subscriptions.Add(PlayerTasks().EventTaskRewardTaken, [this](Tasks::Task& task, const auto&) {
        // The event itself proves that the reward was taken, so this doesn't depend on the
        // progress record being updated already.
        if (task.ID() == _requaredTask) SetEnabled(true);
    });
    UpdateEnable();
}

void TaskDisableBehaviour::UpdateEnable() {
    const auto* progress = PlayerTasks().GetProgressGeneralTask(_requaredTask);
    // A completed task isn't enough: the widget stays disabled until its reward has been taken.
    SetEnabled(progress && progress->RewardTaken);
}

void TaskDisableBehaviour::SetEnabled(bool value) const {
    SetActive(_enabledDummy, value);
    if (_collider) _collider->SetOn(value);
}

void TutorialTaskDisableBehaviour::OnInit() {
    // Must precede UpdateEnable, because SetEnabled reaches only the collider while there is no
    // bubble.
    _bubble = FindBubble(*this, _buildingType);
    m_subscriptions.Add(PlayerTutorial().EventPackageFinished, [this](int32_t) { UpdateEnable(); });
    m_subscriptions.Add(PlayerTasks().EventTaskAdded, [this](Tasks::Task& task) {
        if (task.ID() == _requaredTask) SetEnabled(true);
    });
    UpdateEnable();
}

void TutorialTaskDisableBehaviour::OnDeInit() {
    // The bubble belongs to the panel and can remain after this widget, so it is left enabled.
    // This has to happen before the handle is cleared, or SetEnabled couldn't reach it any more.
    SetEnabled(true);
    _bubble = nullptr;
}

void TutorialTaskDisableBehaviour::UpdateEnable() {
    // Unlike in TaskDisableBehaviour, it is enough that the task has a progress record, whether or
    // not it is completed.
    SetEnabled(PlayerTasks().GetProgressGeneralTask(_requaredTask) != nullptr);
}

void TutorialTaskDisableBehaviour::SetEnabled(bool value) const {
    if (_collider) _collider->SetOn(value);
    if (!_bubble) return;
    SetActive(_bubble->EnabledDummy(), value);
    // The button is switched along with the look, so a bubble that appears disabled doesn't react
    // either.
    if (const auto button = _bubble->Button()) button->SetOn(value);
}
