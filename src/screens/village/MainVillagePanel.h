#pragma once

#include "screens/shared/ItemSelector.h"
#include "screens/shared/MainScreen.h"
#include "screens/shared/VillagePanel.h"
#include "screens/village/VillageBuildingBubbleBehaviour.h"
#include "ui/panels/UIBehaviourPool.h"
#include "village/Forward.h"

class BattleSearchButtonBehaviour;
class VillageBuildingBehaviour;

/// The main screen of the village: a bubble over each building, the next task, and the battle button.
class MainVillagePanel final : public VillagePanel, public IMainVillagePanel, public IBuildingBubbles {
public:
    using Bubble = VillageBuildingBubbleBehaviour;

    void OnInit() override;
    void OnDeInit() override;
    void OnTick() override;
    void Show() override;
    void ShowFinish() override;
    void Hide() override;
    void ShowAllAnimatedObjects() override;
    void HideAllAnimatedObjects() override;

    bool IntroPlayed() const override { return m_introPlayed; }
    bool TryShowTaskLine() override { return m_taskLine && m_taskLine->TryShowTask(); }
    bool IsOfferingReward() const override { return m_taskLine && m_taskLine->IsOfferingReward(); }
    void ShowDailyTasks() override;
    /// Works even if the building doesn't exist yet.
    engine::Handle<IBuildingBubble> GetBuildingBubble(VillageBuildingType building) override {
        return engine::Handle<IBuildingBubble>(GetBubble(building));
    }
    /// The buildings in the scene that can be clicked.
    const BXList<engine::Handle<VillageBuildingBehaviour>>& Buildings() const noexcept { return m_buildings; }

    // If true, an arrow points at the tasks button when a tutorial reward can be claimed. A step of the tutorial can
    // turn this off for a while.

    bool NeedShowTaskWindowEffect() const noexcept { return m_needShowTaskWindowEffect; }
    void SetNeedShowTaskWindowEffect(bool isNeeded);
    void HideTutorialTaskWindowEffect();

    // Called by the template's buttons.

    void OnTaskButtonClick();
    void OnOptionsClick();
    RECORD(MainVillagePanel)

protected:
    void Prepare(engine::Handle<engine::Camera> camera) override;

private:
    void OnBuildingExteriorRegistered(VillageBuildingRenderer& exterior);
    void OnBuildingExteriorWillBeDeregistered(VillageBuildingRenderer& exterior);
    void OnBuildingExteriorDeregistered(VillageBuildingRenderer&) {} // nothing is left to do
    Bubble& GetBubble(VillageBuildingType building);

    void OnTaskCompleted(Tasks::Task& task);
    void UpdateTaskWindowEffect();
    void UpdateAttention();
    void HideTaskLine();

    engine::Handle<engine::SceneObject> _attentionIcon; // on the tasks button
    engine::Handle<TaskArrow> m_arrow;
    engine::Handle<ITaskLine> m_taskLine;
    base::Ref<engine::SceneObject> m_bubblePrototype;
    engine::Handle<engine::SceneObject> m_bubbles; // the parent of all bubbles
    engine::Handle<BattleSearchButtonBehaviour> _battleSearchButton;

    BXList<engine::Handle<VillageBuildingBehaviour>> m_buildings;
    BXDictionary<VillageBuildingType, engine::Handle<Bubble>> m_buildingBubbles;
    UIBehaviourPool<Bubble> m_bubblePool;
    bool m_needShowTaskWindowEffect = true;
    bool m_dailyAttention = false, m_generalAttention = false;
    bool m_introPlayed = false;
};
