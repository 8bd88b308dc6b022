#pragma once

#include "core/collections/BXList.h"
#include "engine/scene/Component.h"
#include "engine/scene/Transform.h"

#include <any>
#include <functional>
#include <span>

namespace engine {

class World;

/// Whether a search includes objects that are inactive, either themselves or because of a parent.
enum class Inactive { Skipped, Included };

/// A named object in the scene; its components define what it does. It is owned by the scene. An object outside any
/// scene is a template: its fields can be read and it can be copied, but none of its callbacks run.
///
/// Searches for components start with the object itself. They visit children depth-first, and the components of each
/// object in the order in which they were added.
class SceneObject final : public Transform {
public:
    SceneObject() = default; // for templates; use Scene::Create for objects in the scene
    ~SceneObject() override;

    const std::string& Name() const override { return m_name; }
    void SetName(std::string name) { m_name = std::move(name); }
    /// One of Tags::All, or empty.
    const std::string& Tag() const;
    /// Throws ArgumentException for an unknown tag.
    void SetTag(std::string_view tag);
    /// 0 to 31, see Layers.
    int32_t Layer() const noexcept { return m_layer; }
    /// Throws ArgumentOutOfRangeException for an invalid layer.
    void SetLayer(int32_t layer);
    /// Also sets the layer of all descendants.
    void SetLayerWithChildren(int32_t layer);

    /// Adds an object that isn't in a scene yet as the last child.
    SceneObject& AddChild(const base::Ref<SceneObject>& child);

    // ---- Activation

    /// Activates or deactivates the object itself. Callbacks of its components and those of all descendants run inside
    /// the call, parents first.
    void SetActive(bool isActive);
    bool IsActive() const noexcept { return m_isActive; }
    /// True if the object and all its parents are active.
    bool IsActiveInHierarchy() const noexcept { return m_isActiveInHierarchy; }

    /// Keeps the object when another scene is loaded, together with everything under the same root.
    void KeepAcrossScenes();
    bool IsKeptAcrossScenes() const noexcept { return Root().m_isKept; }
    /// False for templates and destroyed objects.
    bool IsInScene() const noexcept { return m_world; }
    /// True after Destroy was called, until the object is destroyed at the end of the frame.
    bool IsMarkedForDestruction() const noexcept { return m_isMarkedForDestruction; }

    // ---- Components. T is a component class or an interface.

    template <std::derived_from<Component> T> T& Add() { return static_cast<T&>(Add(base::RecordTypeOf<T>())); }
    Component& Add(const base::RecordType& type);
    std::span<const base::Ref<Component>> Components() const noexcept { return m_components; }

    template <class T> Handle<T> Get() const { return FindFirst<T>(&SceneObject::VisitOwnComponents, {}); }
    template <class T> BXList<Handle<T>> GetAll() const { return FindAll<T>(&SceneObject::VisitOwnComponents, {}); }
    /// Returns the first match on this object or its descendants.
    template <class T> Handle<T> GetInChildren(Inactive inactive = Inactive::Skipped) const {
        return FindFirst<T>(&SceneObject::VisitChildren, inactive);
    }
    template <class T> BXList<Handle<T>> GetAllInChildren(Inactive inactive = Inactive::Skipped) const {
        return FindAll<T>(&SceneObject::VisitChildren, inactive);
    }
    /// Returns the first match on this object, or else on the nearest parent that has one.
    template <class T> Handle<T> GetInParents(Inactive inactive = Inactive::Skipped) const {
        return FindFirst<T>(&SceneObject::VisitParents, inactive);
    }
    template <class T> BXList<Handle<T>> GetAllInParents(Inactive inactive = Inactive::Skipped) const {
        return FindAll<T>(&SceneObject::VisitParents, inactive);
    }

    // ---- Children, including inactive ones

    /// Finds an object by its path relative to this one: "holder/sprite".
    Handle<SceneObject> Find(std::string_view path) const;
    /// Finds a child with that name, or else searches below each child in the same way.
    Handle<SceneObject> FindInChildren(std::string_view name) const;

    // ---- Operations: member functions that a component class lists as OPERATION(Name). Pass objects as Handle.

    /// Calls the operation on every component of this object that has it. Logs an error if there is none.
    template <class... A> void Call(std::string_view operation, const A&... arguments) {
        const std::any list[] = {ToArgument(arguments)..., {}}; // {}: arrays must not be empty
        if (!CallEach(&SceneObject::VisitOwnComponents, operation, {list, sizeof...(A)})) ReportNoReceiver(operation);
    }
    /// Calls the operation on every component of this object and its active descendants that has it.
    template <class... A> void CallInChildren(std::string_view operation, const A&... arguments) {
        const std::any list[] = {ToArgument(arguments)..., {}};
        CallEach(&SceneObject::VisitChildren, operation, {list, sizeof...(A)});
    }
    RECORD(SceneObject)

private:
    friend class Component;
    friend class Transform;
    friend class World;

    friend struct Scene;

    std::string LayerName() const;
    void SetLayerName(std::string name);
    const SceneObject& Root() const noexcept;
    /// Finds the object at the path. If several objects have the same name, takes the first one that contains the rest
    /// of the path.
    static Handle<SceneObject> FindIn(std::span<const base::Ref<SceneObject>> objects, std::string_view path,
                                      Inactive inactive);
    /// Like FindIn, but the path can start at any depth. Skips inactive objects.
    static Handle<SceneObject> FindAnywhere(std::span<const base::Ref<SceneObject>> objects, std::string_view path);

    // Used by World. These don't run any callbacks.
    void UpdateFromParents() noexcept; // updates the state that depends on the parents
    void SetWorld(engine::World* world) noexcept;
    void DetachFromWorld() noexcept;
    void CollectComponents(std::vector<Component*>& components) const;
    base::Ref<SceneObject> RemoveFromSiblings();

    using Visitor = std::function<bool(Component&)>; // returns true to end the search
    using Search = bool (SceneObject::*)(Inactive, const Visitor&) const;
    bool VisitOwnComponents(Inactive inactive, const Visitor& visitor) const;
    bool VisitChildren(Inactive inactive, const Visitor& visitor) const;
    bool VisitParents(Inactive inactive, const Visitor& visitor) const;
    bool IsSkipped(Inactive inactive) const noexcept {
        return inactive == Inactive::Skipped && !(m_world ? m_isActiveInHierarchy : m_isActive);
    }
    template <class T> Handle<T> FindFirst(Search search, Inactive inactive) const {
        Handle<T> found;
        (this->*search)(inactive, [&found](Component& component) {
            if (T* match = dynamic_cast<T*>(&component)) found = {match, &component};
            return bool(found);
        });
        return found;
    }
    template <class T> BXList<Handle<T>> FindAll(Search search, Inactive inactive) const {
        BXList<Handle<T>> found;
        (this->*search)(inactive, [&found](Component& component) {
            if (T* match = dynamic_cast<T*>(&component)) found.Add({match, &component});
            return false;
        });
        return found;
    }

    template <class T> static std::any ToArgument(const T& value) {
        if constexpr (requires { value.ControlBlock(); })
            return value.ControlBlock() ? value.ControlBlock()->Get() : nullptr;
        else
            return value;
    }
    bool CallEach(Search search, std::string_view operation, std::span<const std::any> arguments) const;
    void ReportNoReceiver(std::string_view operation) const;

    std::string m_name;
    std::vector<base::Ref<Component>> m_components;
    engine::World* m_world = nullptr; // null for a template
    uint8_t m_layer = 0;
    uint8_t m_tag = 0;
    bool m_isActive = true;
    bool m_isActiveInHierarchy = false;
    bool m_isKept = false; // only used for root objects
    bool m_isMarkedForDestruction = false;
    bool m_isDestroyed = false; // already true during the destruction
    bool m_isDying = false;     // this object or a parent is being destroyed
};

}
