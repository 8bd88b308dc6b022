#pragma once

#include "client/presentation/objects/tasks/MinimapTaskBase.h"
#include "core/events/ViewSubscriptions.h"

namespace ZR_Client::MinimapTasks {

/// After one objective comes the next.
struct MinimapTaskSequence {
    MinimapTaskType _type{}, _nextType{};
    RECORD(MinimapTaskSequence)
};

/// Leads the player through a battle: one objective at a time, with marks on what it is about.
class MinimapTaskController {
public:
    /// Made by designers. It begins with the first.
    struct ArenaMinimapTaskSequence {
        ::ArenaType ArenaType{};
        BXList<MinimapTasks::MinimapTaskSequence> MinimapTaskSequence;
        RECORD(ArenaMinimapTaskSequence)
    };

    // With whether the minimap shows it too.
    ActionNative<ISceneObject&, bool> EventSceneObjectAdded, EventSceneObjectRemoved;
    /// The key of its text, its icon, and what the player waits for, if anything.
    ActionNative<std::string, base::Ref<engine::Sprite>, base::Ptr<const ITimer>> EventTaskMessageChanged;

    void Init(BattleController& battleController, ArenaType arenaType, BattleSessionBase& session);
    void DeInit();
    void Tick();

    /// Starts it at the next tick.
    void StartFirstTask();
    void SetNextTask(MinimapTaskType type);
    void StopCurrentTask();
    /// Throws for one without an entry.
    MinimapTaskType GetNextMinimapTaskType(MinimapTaskType type) const;

    // What the map says of the objective that runs; empty without one.
    std::string Text() const { return _currentMinimapTask ? _currentMinimapTask->Text() : std::string(); }
    base::Ref<engine::Sprite> Sprite() const {
        return _currentMinimapTask ? _currentMinimapTask->MinimapTaskSettings.Sprite() : nullptr;
    }
    base::Ptr<const MinimapTaskBase> CurrentMinimapTask() const { return _currentMinimapTask.Get(); }

    /// Calls `add` for every object that is marked, and again for each new one; `remove` for each that isn't any more.
    void StartSceneObjectCollection(const Handler<ISceneObject&, bool>& add,
                                    const Handler<ISceneObject&, bool>& remove);
    void StopSceneObjectCollection(const Handler<ISceneObject&, bool>& add, const Handler<ISceneObject&, bool>& remove);
    RECORD(MinimapTaskController)

private:
    void StartTask(MinimapTaskBase& task);
    void OnMinimapTaskFinished();
    void OnLocalSessionInfoChanged();
    void OnKeyPickedUp(int32_t accountID);
    void TellOfHammer();
    void Interrupt(MinimapTaskType type);
    MinimapTaskType TypeAfter(MinimapTaskType type);
    BXList<base::Ptr<ISceneObject>> SceneObjects() const; // of the objective that runs
    bool ShowOnMinimap() const;
    void OnSceneObjectAdded(ISceneObject& object);
    void OnSceneObjectRemove(ISceneObject& object);

    BXList<MinimapTaskSettings> _minimapTaskSettings;
    BXList<ArenaMinimapTaskSequence> _arenaMinimapTaskSequences;

    BXDictionary<MinimapTaskType, base::Ref<MinimapTaskBase>> _minimapTasks;
    base::Ref<MinimapTaskBase> _currentMinimapTask, _nextMinimapTask;
    BXList<MinimapTaskSequence> _minimapTaskSequence;  // of this arena
    std::optional<MinimapTaskSequence> m_interruption; // what came between, and what goes on after it
    base::Ptr<BattleSessionBase> _session;
    ViewSubscriptions m_subscriptions;
};

}
