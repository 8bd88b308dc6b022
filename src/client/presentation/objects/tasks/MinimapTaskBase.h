#pragma once

#include "core/events/ViewSubscriptions.h"
#include "engine/assets/Sprite.h"
#include "game/battle/session/BattleController.h"
#include "game/battle/session/BattleSessionBase.h"
#include "game/data/util/ITimer.h"

namespace ZR_Client::MinimapTasks {

ENUM(MinimapTaskType, int32_t, None, WaitStartBattle, BreakGateTask, FindKeyTask, OpenKeygateTask, FiredTorchTask,
     BreakDrakarTask, WaitSpawnThorHammer, PickUpThorHammer, DropThorHammer, CaptureControlPoints)

/// The appearance of an objective. Made by designers.
class MinimapTaskSettings {
public:
    MinimapTasks::MinimapTaskType MinimapTaskType() const noexcept { return _minimapTaskType; }
    bool ShowOnMinimap() const noexcept { return _showOnMinimap; }
    const std::string& Text() const noexcept { return _text; }                       ///< a localisation key
    const std::string& AlternativeText() const noexcept { return _alternativeText; } ///< replaces Text in some cases
    const base::Ref<engine::Sprite>& Sprite() const noexcept { return _sprite; }
    RECORD(MinimapTaskSettings)

private:
    MinimapTasks::MinimapTaskType _minimapTaskType{};
    bool _showOnMinimap = true;
    std::string _text, _alternativeText;
    base::Ref<engine::Sprite> _sprite;
};

/// One objective of the player in a battle. Can be started again after StopTask.
class MinimapTaskBase : public base::Object {
public:
    struct Context {
        BattleController& Controller;
        const MinimapTasks::MinimapTaskSettings& Settings;
        BattleSessionBase& Session;
    };
    explicit MinimapTaskBase(const Context& context)
        : MinimapTaskSettings(context.Settings), _battleController(context.Controller), _session(context.Session) {}

    ActionNative<ISceneObject&> EventSceneObjectAdded, EventSceneObjectRemoved;
    /// The objects that are currently marked for the player.
    const BXList<base::Ptr<ISceneObject>>& SceneObjects() const noexcept { return m_sceneObjects; }
    const MinimapTasks::MinimapTaskSettings& MinimapTaskSettings;

    /// True if there is nothing left to do. Called each frame, so that the next objective follows at once.
    virtual bool IsFinished() const = 0;
    virtual const std::string& Text() const { return MinimapTaskSettings.Text(); }
    virtual base::Ptr<const ITimer> Timer() const { return {}; }
    /// Shows the objective until StopTask.
    void StartTask() { OnStart(); }
    void StopTask();
    /// Calls `add` for every marked object and for each new one, and `remove` for each one that is no longer marked.
    void StartSceneObjectCollection(const Handler<ISceneObject&>& add, const Handler<ISceneObject&>& remove);
    void StopSceneObjectCollection(const Handler<ISceneObject&>& add, const Handler<ISceneObject&>& remove);

protected:
    virtual void OnStart() {}
    virtual void OnStop() {}
    // These mark or unmark an object for the player.
    void RegisterTask(ISceneObject& sceneObject);
    void DeregisterTask(ISceneObject& sceneObject);

    const SessionInfoPlayer& LocalSessionInfoPlayer() const { return _session.GetLocalPlayerSessionInfo(); }

    BattleController& _battleController;
    BattleSessionBase& _session;
    ViewSubscriptions m_subscriptions; // cleared by StopTask

private:
    BXList<base::Ptr<ISceneObject>> m_sceneObjects;
};

/// Throws if there is no class for the type.
base::Ref<MinimapTaskBase> CreateMinimapTask(const MinimapTaskBase::Context& context);

}
