/*
 * Takes components through their lifecycle while their objects enter, change and leave the scene.
 * Enter and Refresh create and enable components, SetRunning files them through Schedule in the
 * call lists of the frame phases, and End reverses this. Destruction has three stages: Destroy
 * only marks a target, DestroyNow runs the final callbacks and takes it out of the hierarchy, and
 * FreeDestroyed releases the memory. Callbacks may change the scene, so m_destroyed keeps removed
 * objects alive for loops that still hold raw pointers to them.
 */
#include "engine/scene/World.h"

#include "base/Errors.h"
#include "base/Unhandled.h"
#include "engine/routine/FrameClock.h"

namespace engine {

namespace {
// A component with none of these never enters m_starting, so its m_isStarted stays false and
// Schedule does nothing for it.
constexpr uint32_t RunsInFrames = Callback::Started | Callback::Frame | Callback::Fixed | Callback::Late;

template <class F> void RunCallback(F&& call) { base::Unhandled::Run(base::UnhandledKind::Frame, call); }
}

World::~World() {
    for (const auto& root : std::vector(m_roots)) DestroyNow(*root);
    FreeDestroyed();
}

// ---- Adding and destroying objects

void World::Enter(std::span<const base::Ref<SceneObject>> trees, SceneObject* parent) {
    Components components;
    for (const auto& tree : trees) {
        (parent ? parent->m_children : m_roots).push_back(tree);
        tree->AssignParent(parent);
        tree->SetWorld(this);
        tree->UpdateFromParents();
        tree->CollectComponents(components);
    }
    Refresh(components);
}

void World::Load(std::string sceneName, std::span<const base::Ref<SceneObject>> objects) {
    // Walks a copy because destroying a root takes it out of m_roots. The name changes only
    // afterwards, so final callbacks of the old scene still see the old SceneName.
    for (const auto& root : std::vector(m_roots))
        if (!root->m_isKept) DestroyNow(*root);
    m_sceneName = std::move(sceneName);
    FrameClock::Current().MarkSceneLoad();
    Enter(objects);
}

void World::Destroy(Object& target) {
    m_markedForDestruction.push_back(target);
    auto* object = dynamic_cast<SceneObject*>(&target);
    if (!object) return;
    object->m_isMarkedForDestruction = true;
    if (object->m_parent) object->m_parent->MarkTreeChanged();
}

void World::DestroyNow(Object& target) {
    if (auto* object = dynamic_cast<SceneObject*>(&target)) return DestroyObject(*object);
    if (auto* component = dynamic_cast<Component*>(&target)) return RemoveComponent(*component);
    throw base::ArgumentException(
        "Only scene objects and components can be destroyed. Assets are freed with their last Ref.");
}

void World::DestroyObject(SceneObject& object) {
    if (object.m_world != this || object.m_isDying) return;
    object.m_isDestroyed = true;
    object.UpdateFromParents();
    // Callbacks may add components. Objects that they move out of the hierarchy aren't destroyed.
    Components components = std::exchange(m_spareList, {});
    // Repeats until a pass finds no component that isn't dying yet. If an OnDestroyed adds one
    // component, the second pass ends it and the third finds nothing.
    do {
        components.clear();
        object.CollectComponents(components);
        std::erase_if(components, [](const Component* component) { return component->m_isDying; });
        Refresh(components);
        for (Component* component : components)
            if (component->m_object->m_isDying) End(*component);
    } while (!components.empty());
    m_spareList = std::move(components);
    if (object.m_world != this) return; // a callback has destroyed a parent
    // The list takes over the Ref from the siblings, so the object stays alive for the next line
    // and for callers further up.
    m_destroyed.push_back(object.RemoveFromSiblings());
    object.DetachFromWorld();
}

void World::RemoveComponent(Component& component) {
    SceneObject* object = component.m_object;
    if (component.m_isDying || !object || object->m_world != this) return;
    End(component);
    // Searched only after End, since its callbacks may add or remove components, which would
    // invalidate an earlier iterator.
    const auto position = std::ranges::find(object->m_components, &component, &base::Ref<Component>::Get);
    m_destroyed.push_back(std::move(*position));
    object->m_components.erase(position);
    object->MarkTreeChanged();
    component.InvalidateHandles();
}

void World::End(Component& component) {
    // Set first, so that a callback that destroys this component again returns early in
    // RemoveComponent. OnDestroyed runs only if the component was created.
    component.m_isDying = true;
    SetRunning(component, false);
    StopRoutines(component);
    if (std::exchange(component.m_isCreated, false) && component.Has(Callback::Destroyed))
        RunCallback([&] { component.OnDestroyed(); });
}

void World::DestroyMarked() {
    // Uses an index because callbacks may call Destroy, which appends to the list. Such targets
    // are destroyed in the same pass.
    for (size_t i = 0; i < m_markedForDestruction.size(); ++i)
        if (Object* target = m_markedForDestruction[i].Get()) DestroyNow(*target);
    m_markedForDestruction.clear();
}

void World::FreeDestroyed() {
    // A coroutine may keep a component alive longer than its object.
    while (!m_destroyed.empty())
        for (const auto& object : std::exchange(m_destroyed, {}))
            if (auto* component = dynamic_cast<Component*>(object.Get())) component->m_object = nullptr;
}

// ---- Activation

void World::Refresh(SceneObject& top) {
    Components components = std::exchange(m_spareList, {}); // if a callback calls this again, a new list is used
    components.clear();
    top.CollectComponents(components);
    Refresh(components);
    m_spareList = std::move(components);
}

// Two passes, so that every OnCreated needed here runs before the first OnEnabled. Routines
// survive disabling the component itself, but not an inactive object.
void World::Refresh(const Components& components) {
    for (Component* component : components)
        if (!component->m_isCreated && component->IsObjectActive()) Create(*component);
    for (Component* component : components) {
        SetRunning(*component, component->m_isCreated && component->m_isEnabled && component->IsObjectActive());
        if (component->m_hasRoutines && !component->IsObjectActive()) StopRoutines(*component);
    }
}

void World::Create(Component& component) {
    component.m_isCreated = true;
    if (component.Has(Callback::Created)) RunCallback([&] { component.OnCreated(); });
}

void World::SetRunning(Component& component, bool isRunning) {
    // Does nothing unless the state changes, so OnEnabled and OnDisabled alternate. Schedule reads
    // the new m_isRunning.
    if (std::exchange(component.m_isRunning, isRunning) == isRunning) return;
    Schedule(component);
    isRunning ? component.OnEngineEnabled() : component.OnEngineDisabled();
    if (isRunning && component.Has(Callback::Enabled)) RunCallback([&] { component.OnEnabled(); });
    if (!isRunning && component.Has(Callback::Disabled)) RunCallback([&] { component.OnDisabled(); });
}

// A component with only OnFrame first waits in m_starting. StartCurrent then moves it to m_frame;
// later disabling and enabling removes it from there and adds it again, without another OnStarted.
void World::Schedule(Component& component) {
    const auto updateList = [&](CallList& list, CallList::Call call) {
        if (call && component.m_isRunning) list.Add(component, call);
        if (call && !component.m_isRunning) list.Remove(component);
    };
    if (!component.m_isStarted)
        return updateList(m_starting, component.Has(RunsInFrames) ? &World::StartCurrent : nullptr);
    updateList(m_frame, component.m_callbacks->OnFrame);
    updateList(m_fixed, component.m_callbacks->OnFixed);
    updateList(m_late, component.m_callbacks->OnLate);
}

void World::StartCurrent(CallList& starting) {
    Component& component = starting.Current();
    starting.Remove(component);
    component.m_isStarted = true;
    // Comes before OnStarted, so that the component still gets its frame callbacks if OnStarted
    // throws.
    Current().Schedule(component);
    if (component.Has(Callback::Started)) component.OnStarted(); // CallList::Run reports errors
}

// ---- Application events

template <class F> void World::NotifyAll(uint32_t callback, F call) {
    Components components;
    for (const auto& root : m_roots) root->CollectComponents(components);
    // Disabled components are notified too. The check happens just before each call, so a
    // component that an earlier callback has ended is skipped.
    for (Component* component : components)
        if (component->m_isCreated && component->Has(callback)) RunCallback([&] { call(*component); });
}

void World::Pause(bool isPaused) {
    NotifyAll(Callback::Pause, [=](Component& component) { component.OnPause(isPaused); });
}
void World::Focus(bool hasFocus) {
    NotifyAll(Callback::Focus, [=](Component& component) { component.OnFocus(hasFocus); });
}
void World::Quit() {
    NotifyAll(Callback::Quit, [](Component& component) { component.OnQuit(); });
}

// ---- Routines

RoutineHandle World::StartRoutine(Component& component, AnyRoutine routine) {
    const auto started = base::Make<StartedRoutine>(std::move(routine), component);
    // Listed before its first step, so that StopRoutines can find it if that step disables or
    // destroys its owner.
    m_routines.push_back(started);
    component.m_hasRoutines = true;
    started->Step(Pace::Frame);
    return RoutineHandle(started);
}

void World::StopRoutines(Component& component) {
    if (!std::exchange(component.m_hasRoutines, false)) return;
    // Stopped routines stay in the list, since StepRoutines may be iterating over it; that method
    // erases them at its end.
    for (size_t i = 0; i < m_routines.size(); ++i)
        if (m_routines[i]->Owner == &component) base::Ref(m_routines[i])->Stop();
}

void World::StepRoutines(Pace pace) {
    // The temporary Ref keeps the routine alive during its step, even if the list reallocates
    // because the step starts another routine.
    for (size_t i = 0; i < m_routines.size(); ++i) base::Ref(m_routines[i])->Step(pace);
    std::erase_if(m_routines, [](const auto& routine) { return !routine->IsRunning(); });
}

}
