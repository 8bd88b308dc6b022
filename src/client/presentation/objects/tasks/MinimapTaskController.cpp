#include "client/presentation/objects/tasks/MinimapTaskController.h"

#include "base/Describe.h"
#include "core/events/Collecting.h"
#include "core/events/ViewSubscriptions.h"

namespace ZR_Client::MinimapTasks {

DESCRIBE(MinimapTaskSettings, _minimapTaskType, _showOnMinimap, _text, _alternativeText, _sprite)
DESCRIBE(MinimapTaskSequence, _type, _nextType)
DESCRIBE(MinimapTaskController::ArenaMinimapTaskSequence, ArenaType, MinimapTaskSequence)
DESCRIBE(MinimapTaskController, _minimapTaskSettings, _arenaMinimapTaskSequences)

void MinimapTaskController::Init(BattleController& battleController, ArenaType arenaType, BattleSessionBase& session) {
    _session = &session;
    const auto* const arenaSequence =
        _arenaMinimapTaskSequences.Find([&](const auto& sequence) { return sequence.ArenaType == arenaType; });
    _minimapTaskSequence = arenaSequence ? arenaSequence->MinimapTaskSequence : BXList<MinimapTaskSequence>();
    for (const MinimapTaskSettings& settings : _minimapTaskSettings)
        _minimapTasks.Add(settings.MinimapTaskType(), CreateMinimapTask({battleController, settings, session}));
    m_subscriptions.Add(session.EventLocalSessionInfoChanged,
                        Method<&MinimapTaskController::OnLocalSessionInfoChanged>(this));
    m_subscriptions.Add(session.EventSessionStateChanged, [this](BattleSessionState state) {
        if (state != BattleSessionState::BattleFinishing) return;
        StopCurrentTask(); // nothing is left to do
        _nextMinimapTask = nullptr;
    });
}
void MinimapTaskController::DeInit() {
    m_subscriptions.Clear();
    StopCurrentTask();
    _nextMinimapTask = nullptr;
    _minimapTasks.Clear();
    _session = nullptr;
}

// ---- Sequence

void MinimapTaskController::StartFirstTask() {
    if (!_minimapTaskSequence.empty()) SetNextTask(_minimapTaskSequence[0]._type);
}
/// Does nothing once the battle is decided. A tutorial lesson that ends later may still call this, to restore the
/// objective that it replaced.
void MinimapTaskController::SetNextTask(MinimapTaskType type) {
    if (!IsAnyFinish(_session->SessionState())) _nextMinimapTask = _minimapTasks[type];
}

MinimapTaskType MinimapTaskController::GetNextMinimapTaskType(MinimapTaskType type) const {
    if (const auto* const found = _minimapTaskSequence.Find([&](const auto& entry) { return entry._type == type; }))
        return found->_nextType;
    throw base::Exception("No MinimapTaskType " + base::EnumText(type) + " in sequence");
}

void MinimapTaskController::Tick() {
    if (_currentMinimapTask && _currentMinimapTask->IsFinished()) OnMinimapTaskFinished();
    if (_nextMinimapTask) StartTask(*_nextMinimapTask);
}

/// Skips completed objectives, one per frame.
void MinimapTaskController::StartTask(MinimapTaskBase& task) {
    if (task.IsFinished()) {
        SetNextTask(GetNextMinimapTaskType(task.MinimapTaskSettings.MinimapTaskType()));
        return;
    }
    _currentMinimapTask = std::exchange(_nextMinimapTask, nullptr);
    task.StartSceneObjectCollection(ViewMethod<&MinimapTaskController::OnSceneObjectAdded>(this),
                                    ViewMethod<&MinimapTaskController::OnSceneObjectRemove>(this));
    task.StartTask();
    EventTaskMessageChanged.SafeInvoke(task.Text(), task.MinimapTaskSettings.Sprite(), task.Timer());
}
void MinimapTaskController::StopCurrentTask() {
    if (!_currentMinimapTask) return;
    _currentMinimapTask->StopSceneObjectCollection(ViewMethod<&MinimapTaskController::OnSceneObjectAdded>(this),
                                                   ViewMethod<&MinimapTaskController::OnSceneObjectRemove>(this));
    _currentMinimapTask->StopTask();
    _currentMinimapTask = nullptr;
}

void MinimapTaskController::OnMinimapTaskFinished() {
    const MinimapTaskType next = GetNextMinimapTaskType(_currentMinimapTask->MinimapTaskSettings.MinimapTaskType());
    StopCurrentTask();
    SetNextTask(next);
}
/// Called when a replay changes to another player.
void MinimapTaskController::OnLocalSessionInfoChanged() {
    StopCurrentTask();
    StartFirstTask();
}

// ---- Marks

void MinimapTaskController::OnSceneObjectAdded(ISceneObject& object) {
    EventSceneObjectAdded.SafeInvoke(object, ShowOnMinimap());
}
void MinimapTaskController::OnSceneObjectRemove(ISceneObject& object) {
    EventSceneObjectRemoved.SafeInvoke(object, ShowOnMinimap());
}

BXList<base::Ptr<ISceneObject>> MinimapTaskController::SceneObjects() const {
    return _currentMinimapTask ? _currentMinimapTask->SceneObjects() : BXList<base::Ptr<ISceneObject>>();
}
bool MinimapTaskController::ShowOnMinimap() const {
    return _currentMinimapTask && _currentMinimapTask->MinimapTaskSettings.ShowOnMinimap();
}

void MinimapTaskController::StartSceneObjectCollection(const Handler<ISceneObject&, bool>& add,
                                                       const Handler<ISceneObject&, bool>& remove) {
    StartCollecting(SceneObjects(), EventSceneObjectAdded, EventSceneObjectRemoved, add, remove, ShowOnMinimap());
}
void MinimapTaskController::StopSceneObjectCollection(const Handler<ISceneObject&, bool>& add,
                                                      const Handler<ISceneObject&, bool>& remove) {
    StopCollecting(SceneObjects(), EventSceneObjectAdded, EventSceneObjectRemoved, add, remove, ShowOnMinimap());
}

}
