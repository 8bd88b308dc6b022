#pragma once

#include "core/utils/Singleton.h"
#include "engine/routine/StartedRoutine.h"
#include "engine/scene/CallList.h"
#include "engine/scene/SceneObject.h"

namespace engine {

/// Owns all scene objects and runs their components. The application updates it in each frame; game code uses Scene,
/// SceneObject and Instantiate.
class World {
public:
    World() = default;
    World(const World&) = delete;
    /// Destroys all objects, calling their callbacks.
    ~World();
    static World& Current() { return *BX::Core::SingletonManual<World>::Instance(); }

    /// Replaces the current scene: destroys all objects except the kept ones, then adds the new ones.
    void Load(std::string sceneName, std::span<const base::Ref<SceneObject>> objects);
    const std::string& SceneName() const noexcept { return m_sceneName; }
    const std::vector<base::Ref<SceneObject>>& Roots() const noexcept { return m_roots; }

    /// Adds object trees that aren't in a scene yet. All of them are in place before the first callback runs.
    void Enter(std::span<const base::Ref<SceneObject>> trees, SceneObject* parent = nullptr);
    void Destroy(Object& target);
    void DestroyNow(Object& target);

    // ---- The phases of a frame

    void Start() { m_starting.Run(); }
    void RunFixed() { m_fixed.Run(); }
    void RunFrame() { m_frame.Run(); }
    void RunLate() { m_late.Run(); }
    void StepRoutines(Pace pace);
    void DestroyMarked();
    /// Frees the memory of destroyed objects.
    void FreeDestroyed();

    // ---- Application events for all components

    void Pause(bool isPaused);
    void Focus(bool hasFocus);
    void Quit();

private:
    friend class Component;
    friend class SceneObject;
    friend class Transform;
    friend struct Scene;
    using Components = std::vector<Component*>;

    /// Updates components after they or their objects were enabled or disabled: calls OnCreated, then OnEnabled or
    /// OnDisabled, where needed.
    void Refresh(const Components& components);
    void Refresh(SceneObject& top);
    void Create(Component& component);
    void SetRunning(Component& component, bool isRunning);
    /// Adds the component to the lists for its next callbacks, or removes it from them.
    void Schedule(Component& component);
    /// Starts the current component of the list.
    static void StartCurrent(CallList& starting);
    void DestroyObject(SceneObject& object);
    void RemoveComponent(Component& component);
    /// Runs the final callbacks.
    void End(Component& component);
    template <class F> void NotifyAll(uint32_t callback, F call);

    RoutineHandle StartRoutine(Component& component, AnyRoutine routine);
    void StopRoutines(Component& component);

    std::string m_sceneName;
    std::vector<base::Ref<SceneObject>> m_roots;
    CallList m_starting, m_frame, m_fixed, m_late;
    Components m_spareList; // reused by the next Refresh
    std::vector<base::Ref<StartedRoutine>> m_routines;
    std::vector<Handle<Object>> m_markedForDestruction;
    std::vector<base::Ref<Object>> m_destroyed; // destroyed, but not freed yet
    BX::Core::Registered<World> m_registered{*this};
};

}
