/*
 * Runs the village's main screen: the bubbles over the buildings, the arrow and the attention icon
 * at the tasks button, and the ways into other panels. The buildings renderer reports models that
 * come and go, and each report connects or disconnects the bubble that GetBubble keeps for that
 * type of building. Task events and the steps of showing and hiding the screen switch the arrow,
 * which appears just while m_needShowTaskWindowEffect is set. Prepare must run before the first
 * GetBubble, since it sets up the pool that the bubbles come from.
 */
#include "screens/village/MainVillagePanel.h"

#include "app/profile/Profile.h"
#include "base/Describe.h"
#include "client/IMainManagerClient.h"
#include "client/presentation/village/VillageBuildingExtentions.h"
#include "client/presentation/village/VillageRenderer.h"
#include "client/village/ChallengeControllerClient.h"
#include "client/village/PlayersVillage.h"
#include "client/village/TaskControllerClient.h"
#include "screens/shared/SubpanelsContainer.h"
#include "screens/village/BattleSearchButtonBehaviour.h"
#include "screens/village/VillageBuildingBehaviour.h"
#include "ui/screens/PanelType.h"
#include "village/tasks/Task.h"
#include "village/tasks/TaskController.h"

DESCRIBE(MainVillagePanel, Base<VillagePanel>, _attentionIcon, m_arrow, m_taskLine, m_bubblePrototype, m_bubbles,
         _battleSearchButton, OPERATION(OnTaskButtonClick), OPERATION(OnOptionsClick))

// ---- Life cycle

/// Prepares the bubbles first: when the screen's widgets start, some of them change the bubbles of locked buildings.
void MainVillagePanel::Prepare(engine::Handle<engine::Camera> camera) {
    m_bubblePool.Init(*m_bubblePrototype, /*owner*/ nullptr, /*initialCapacity*/ 3);
    VillagePanel::Prepare(std::move(camera));
}

void MainVillagePanel::OnInit() {
    _battleSearchButton->Init();
    m_introPlayed = false;
    // Without a renderer no buildings are reported, and bubbles are made just for those who call
    // GetBuildingBubble.
    if (const auto village = VillageRenderer::Instance())
        village->VillageBuildingsRenderer->StartCollectionBuildingExteriorRenderer(
            Method<&MainVillagePanel::OnBuildingExteriorRegistered>(this),
            Method<&MainVillagePanel::OnBuildingExteriorWillBeDeregistered>(this),
            Method<&MainVillagePanel::OnBuildingExteriorDeregistered>(this));

    auto& attention = PlayerTaskAttention();
    // `isNeeded` refers to one of the panel's fields, so the handler can still write to it after
    // this lambda has returned.
    const auto subscribe = [this](ActionNative<bool>& event, bool& isNeeded, bool isInitiallyNeeded) {
        m_subscriptions.Add(event, [this, &isNeeded](bool isEnabled) {
            isNeeded = isEnabled;
            UpdateAttention();
        });
        // The events tell of changes, so the first state comes from the profile. The icon is
        // updated once, after both flags are set.
        isNeeded = isInitiallyNeeded;
    };
    const auto& settings = Profile::Instance().MiscSettings;
    subscribe(attention.EventDailyTaskAttentionChanged, m_dailyAttention, settings.DailyTaskAttentionEnabled);
    subscribe(attention.EventGeneralTaskAttentionChanged, m_generalAttention, settings.GeneralTaskAttentionEnabled);
    UpdateAttention();
    auto& tasks = PlayerTasks();
    m_subscriptions.Add(tasks.EventTaskRewardTaken, [this](const auto&...) { HideTutorialTaskWindowEffect(); });
    m_subscriptions.Add(tasks.EventTaskCompleted, Method<&MainVillagePanel::OnTaskCompleted>(this));
    PlayerChallenges().CheckViewedChallenges();
}

void MainVillagePanel::OnDeInit() {
    // Stops the reports before the bubbles are given up. A later report would make GetBubble take
    // a new bubble from the pool.
    if (const auto village = VillageRenderer::Instance())
        village->VillageBuildingsRenderer->StopCollectionBuildingExteriorRenderer(
            Method<&MainVillagePanel::OnBuildingExteriorRegistered>(this),
            Method<&MainVillagePanel::OnBuildingExteriorWillBeDeregistered>(this),
            Method<&MainVillagePanel::OnBuildingExteriorDeregistered>(this));
    m_buildingBubbles.Clear();
    m_bubblePool.DeInit();
    _battleSearchButton->DeInit();
}

void MainVillagePanel::OnTick() {
    // Once true, the flag stays true until the next OnInit, and the game isn't asked again. If
    // there is no game object, the intro counts as played.
    if (m_introPlayed) return;
    const auto game = MainManager::Instance();
    m_introPlayed = !game || !game->NeedVillageIntroShow();
}

void MainVillagePanel::Show() {
    VillagePanel::Show();
    _battleSearchButton->Refresh();
}

void MainVillagePanel::ShowFinish() {
    VillagePanel::ShowFinish();
    // Hide took the arrow away, so the list of tasks decides anew whether it is due.
    UpdateTaskWindowEffect();
}

void MainVillagePanel::Hide() {
    HideTutorialTaskWindowEffect();
    VillagePanel::Hide();
}

void MainVillagePanel::ShowAllAnimatedObjects() {
    VillagePanel::ShowAllAnimatedObjects();
    UpdateTaskWindowEffect();
}

void MainVillagePanel::HideAllAnimatedObjects() {
    HideTutorialTaskWindowEffect();
    if (m_taskLine) m_taskLine->HideAllAnimatedObjects();
    VillagePanel::HideAllAnimatedObjects();
}

// ---- Buildings

void MainVillagePanel::OnBuildingExteriorRegistered(VillageBuildingRenderer& exterior) {
    const VillageBuildingType type = exterior.VillageBuilding().BuildingType();
    // Deregistration makes the same test, so such buildings are skipped on both sides.
    if (VillageBuildingExtentions::IsBubbleDisabled(type)) return;
    // Comes before the search for the behaviour: a model without one still gets its bubble, but
    // isn't listed in m_buildings.
    GetBubble(type).SetBuilding(exterior);
    const auto building = exterior.GetObject().GetInChildren<VillageBuildingBehaviour>();
    if (!building) return;
    m_buildings.Add(building);
    AddBehaviours(building->GetObject());
}

// Returns the one bubble of this type, and makes it on the first request. That request may come
// from LockBuildingBehaviour before the building exists; SetBuilding later gets the same bubble,
// with the changes made to it.
MainVillagePanel::Bubble& MainVillagePanel::GetBubble(VillageBuildingType building) {
    if (const auto* existing = m_buildingBubbles.Find(building)) return **existing;
    Bubble& bubble = m_bubblePool.GetFromPool();
    bubble.GetObject().SetParent(m_bubbles, engine::Keep::LocalTransform);
    bubble.GetObject().SetActive(false); // until its building exists
    // Entered before AddBehaviours, so that a request for the same type during that call finds
    // this bubble and doesn't take a second one.
    m_buildingBubbles.Add(building, bubble);
    AddBehaviours(bubble.GetObject());
    return bubble;
}

/// Keeps the building's bubble, because another model of the building will follow and use it.
void MainVillagePanel::OnBuildingExteriorWillBeDeregistered(VillageBuildingRenderer& exterior) {
    const VillageBuildingType type = exterior.VillageBuilding().BuildingType();
    if (VillageBuildingExtentions::IsBubbleDisabled(type)) return;
    if (const auto building = exterior.GetObject().GetInChildren<VillageBuildingBehaviour>()) {
        m_buildings.Remove(building);
        // Has to happen in this step, while the model still exists; the handler that follows
        // deregistration does nothing.
        TryRemoveBehavioursImmediate(building->GetObject());
    }
    GetBubble(type).UnsetBuilding();
}

// ---- Tasks

void MainVillagePanel::UpdateAttention() { _attentionIcon->SetActive(m_dailyAttention || m_generalAttention); }

void MainVillagePanel::OnTaskCompleted(Tasks::Task& task) {
    if (task.IsTutorial() && m_needShowTaskWindowEffect) m_arrow->ShowTaskArrow();
}

// Searches the whole list, unlike OnTaskCompleted, which is handed the task. If the effect is
// wanted but no completed tutorial task is found, the arrow is left as it is; hiding it is up to
// the event for a taken reward and to the hiding of the screen.
void MainVillagePanel::UpdateTaskWindowEffect() {
    if (!m_needShowTaskWindowEffect) return HideTutorialTaskWindowEffect();
    const auto isDone = [](const auto& entry) { return entry.Value->IsTutorial() && entry.Value->IsCompleted(); };
    if (std::ranges::any_of(PlayerTasks().GeneralTasks(), isDone)) m_arrow->ShowTaskArrow();
}

void MainVillagePanel::SetNeedShowTaskWindowEffect(bool isNeeded) {
    m_needShowTaskWindowEffect = isNeeded;
    // Applies the change at once: switching the effect on can show the arrow for a task that was
    // completed while it was off.
    UpdateTaskWindowEffect();
}

void MainVillagePanel::HideTutorialTaskWindowEffect() {
    if (m_arrow) m_arrow->HideTaskArrow();
}

void MainVillagePanel::HideTaskLine() {
    if (!m_taskLine) return;
    m_taskLine->HideAllAnimatedObjects();
    m_taskLine->SetNeedShow(false);
}

void MainVillagePanel::ShowDailyTasks() {
    HideTaskLine();
    // Opens the same panel as OnTaskButtonClick, but also has it go to the daily tasks.
    SubpanelsContainer::Open<IDailyTasksPanel>(PanelType::DailyTasksPanel, [](auto& tasks) { tasks.ShowDailyTask(); });
}

void MainVillagePanel::OnTaskButtonClick() {
    HideTaskLine();
    SubpanelsContainer::Open(PanelType::DailyTasksPanel);
}

void MainVillagePanel::OnOptionsClick() { SubpanelsContainer::Open(PanelType::OptionsPanel); }
