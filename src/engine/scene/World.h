#pragma once

#include "core/utils/Singleton.h"
#include "engine/routine/StartedRoutine.h"
#include "engine/scene/CallList.h"
#include "engine/scene/SceneObject.h"

namespace engine {

/// Owns all scene objects and runs what is in them. The application takes it through each frame; game code uses Scene,
/// SceneObject and Instantiate.
class World {
public:
    World() = default;
    World(const World&) = delete;
    /// Destroys all objects, with their callbacks.
    ~World();
    static World& Current() { return *BX::Core::SingletonManual<World>::Instance(); }

    /// A scene takes the place of the present one: all objects but the kept ones are destroyed, then the new ones
    /// enter.
    void Load(std::string sceneName, std::span<const base::Ref<SceneObject>> objects);
    const std::string& SceneName() const noexcept { return m_sceneName; }
    const std::vector<base::Ref<SceneObject>>& Roots() const noexcept { return m_roots; }

    /// Takes in trees of objects that belong to no scene. All are in their places before the first callback runs.
    void Enter(std::span<const base::Ref<SceneObject>> trees, SceneObject* parent = nullptr);
    void Destroy(Object& target);
    void DestroyNow(Object& target);

    // ---- The steps of a frame

    void Start() { m_starting.Run(); }
    void RunFixed() { m_fixed.Run(); }
    void RunFrame() { m_frame.Run(); }
    void RunLate() { m_late.Run(); }
    void StepRoutines(Pace pace);
    void DestroyWaiting();
    /// Frees the memory of what was destroyed.
    void FreeDestroyed();

    // ---- What the application tells everybody

    void Pause(bool isPaused);
    void Focus(bool hasFocus);
    void Quit();

private:
    friend class Component;
    friend class SceneObject;
    friend class Transform;
    friend struct Scene;
    using Components = std::vector<Component*>;

    /// Brings components up to date with the switches of their objects and their own: runs OnCreated, then OnEnabled or
    /// OnDisabled, where they are due.
    void Refresh(const Components& components);
    void Refresh(SceneObject& top);
    void Create(Component& component);
    void SetRunning(Component& component, bool isRunning);
    /// Puts it on the lists of what it gets next, or takes it off.
    void Schedule(Component& component);
    static void Begin(CallList& starting);
    void DestroyObject(SceneObject& object);
    void RemoveComponent(Component& component);
    /// The last callbacks.
    void End(Component& component);
    template <class F> void Tell(uint32_t callback, F call);

    RoutineHandle StartRoutine(Component& component, AnyRoutine routine);
    void StopRoutines(Component& component);

    std::string m_sceneName;
    std::vector<base::Ref<SceneObject>> m_roots;
    CallList m_starting, m_frame, m_fixed, m_late;
    Components m_idleList; // keeps its memory for the next Refresh
    std::vector<base::Ref<StartedRoutine>> m_routines;
    std::vector<Handle<Object>> m_waiting;      // for their destruction
    std::vector<base::Ref<Object>> m_destroyed; // their memory
    BX::Core::Registered<World> m_registered{*this};
};

}
