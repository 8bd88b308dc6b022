#pragma once

#include "client/presentation/objects/tasks/MinimapTaskBase.h"
#include "core/events/ViewSubscriptions.h"

namespace ZR_Client::MinimapTasks {

/// An objective, and the one that follows it.
struct MinimapTaskSequence {
    MinimapTaskType _type{}, _nextType{};
    RECORD(MinimapTaskSequence)
};

/// Leads the player through a battle: shows one objective at a time, and marks the objects that it is about.
class MinimapTaskController {
public:
    /// The objectives of an arena, starting with the first one. Made by designers.
    struct ArenaMinimapTaskSequence {
        ::ArenaType ArenaType{};
        BXList<MinimapTasks::MinimapTaskSequence> MinimapTaskSequence;
        RECORD(ArenaMinimapTaskSequence)
    };

    // The flag says whether the object is shown on the minimap, too.
    ActionNative<ISceneObject&, bool> EventSceneObjectAdded, EventSceneObjectRemoved;
    /// The localisation key of the text, the icon, and a timer if the player has to wait for something.
    ActionNative<std::string, base::Ref<engine::Sprite>, base::Ptr<const ITimer>> EventTaskMessageChanged;

    void Init(BattleController& battleController, ArenaType arenaType, BattleSessionBase& session);
    void DeInit();
    void Tick();

    /// Starts the first objective at the next tick.
    void StartFirstTask();
    void SetNextTask(MinimapTaskType type);
    void StopCurrentTask();
    /// Throws if the arena's sequence doesn't contain the type.
    MinimapTaskType GetNextMinimapTaskType(MinimapTaskType type) const;

    // The text's localisation key and the icon of the current objective; empty if there is none.
    std::string Text() const { return _currentMinimapTask ? _currentMinimapTask->Text() : std::string(); }
    base::Ref<engine::Sprite> Sprite() const {
        return _currentMinimapTask ? _currentMinimapTask->MinimapTaskSettings.Sprite() : nullptr;
    }
    base::Ptr<const MinimapTaskBase> CurrentMinimapTask() const { return _currentMinimapTask.Get(); }

    /// Calls `add` for every marked object and for each new one, and `remove` for each one that is no longer marked.
    void StartSceneObjectCollection(const Handler<ISceneObject&, bool>& add,
                                    const Handler<ISceneObject&, bool>& remove);
    void StopSceneObjectCollection(const Handler<ISceneObject&, bool>& add, const Handler<ISceneObject&, bool>& remove);
    RECORD(MinimapTaskController)

private:
    void StartTask(MinimapTaskBase& task);
    void OnMinimapTaskFinished();
    void OnLocalSessionInfoChanged();
    BXList<base::Ptr<ISceneObject>> SceneObjects() const; // of the current objective
    bool ShowOnMinimap() const;
    void OnSceneObjectAdded(ISceneObject& object);
    void OnSceneObjectRemove(ISceneObject& object);

    BXList<MinimapTaskSettings> _minimapTaskSettings;
    BXList<ArenaMinimapTaskSequence> _arenaMinimapTaskSequences;

    BXDictionary<MinimapTaskType, base::Ref<MinimapTaskBase>> _minimapTasks;
    base::Ref<MinimapTaskBase> _currentMinimapTask, _nextMinimapTask;
    BXList<MinimapTaskSequence> _minimapTaskSequence; // of this arena
    base::Ptr<BattleSessionBase> _session;
    ViewSubscriptions m_subscriptions;
};

}
