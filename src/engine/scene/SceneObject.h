#pragma once

#include "core/collections/BXList.h"
#include "engine/scene/Component.h"
#include "engine/scene/Transform.h"

#include <any>
#include <functional>
#include <span>

namespace engine {

class World;

/// Whether a search sees objects that are switched off, by themselves or through an object above.
enum class Inactive { Skipped, Included };

/// A named place in the scene, with components that make it do something. The scene owns it. One that belongs to no
/// scene is a template: its fields can be read and it can be copied, but none of its callbacks run.
///
/// Searches look at the object first, then at its children depth first, and at components in the order in which they
/// were added.
class SceneObject final : public Transform {
public:
    SceneObject() = default; // for templates; Scene::Create makes those in the scene
    ~SceneObject() override;

    const std::string& Name() const override { return m_name; }
    void SetName(std::string name) { m_name = std::move(name); }
    /// One of Tags::All, or empty.
    const std::string& Tag() const;
    /// Throws ArgumentException for an unknown tag.
    void SetTag(std::string_view tag);
    /// 0 to 31, see Layers.
    int32_t Layer() const noexcept { return m_layer; }
    /// Throws ArgumentOutOfRangeException.
    void SetLayer(int32_t layer);
    /// Also for all objects below.
    void SetLayerOfAll(int32_t layer);

    /// Takes in an object that belongs to no scene, as the last child.
    SceneObject& AddChild(const base::Ref<SceneObject>& child);

    // ---- On and off

    /// The object's own switch. Callbacks of all components below run inside the call, those of parents first.
    void SetActive(bool isActive);
    bool IsActive() const noexcept { return m_isActive; }
    /// Whether the object and all above it are switched on.
    bool IsActiveInHierarchy() const noexcept { return m_isActiveInHierarchy; }

    /// The object survives when another scene is loaded, with all that has the same root.
    void KeepAcrossScenes();
    bool IsKeptAcrossScenes() const noexcept { return Root().m_isKept; }
    /// False for a template, and for a destroyed object.
    bool IsInScene() const noexcept { return m_world; }
    /// Destroy was called for it, and it goes at the end of the frame.
    bool IsWaitingForEnd() const noexcept { return m_isWaitingForEnd; }

    // ---- Components. T is a class of components, or an interface.

    template <std::derived_from<Component> T> T& Add() { return static_cast<T&>(Add(base::RecordTypeOf<T>())); }
    Component& Add(const base::RecordType& type);
    std::span<const base::Ref<Component>> Components() const noexcept { return m_components; }

    template <class T> Handle<T> Get() const { return First<T>(&SceneObject::SeeOwn, {}); }
    template <class T> BXList<Handle<T>> GetAll() const { return All<T>(&SceneObject::SeeOwn, {}); }
    /// On this object or the first below it.
    template <class T> Handle<T> GetBelow(Inactive inactive = Inactive::Skipped) const {
        return First<T>(&SceneObject::SeeBelow, inactive);
    }
    template <class T> BXList<Handle<T>> GetAllBelow(Inactive inactive = Inactive::Skipped) const {
        return All<T>(&SceneObject::SeeBelow, inactive);
    }
    /// On this object or the nearest above it.
    template <class T> Handle<T> GetAbove(Inactive inactive = Inactive::Skipped) const {
        return First<T>(&SceneObject::SeeAbove, inactive);
    }
    template <class T> BXList<Handle<T>> GetAllAbove(Inactive inactive = Inactive::Skipped) const {
        return All<T>(&SceneObject::SeeAbove, inactive);
    }

    // ---- Objects below, inactive ones too

    /// By its path from here: "holder/sprite".
    Handle<SceneObject> Find(std::string_view path) const;
    /// A child with that name, or else the first that a child finds below itself.
    Handle<SceneObject> FindBelow(std::string_view name) const;

    // ---- Operations by name, as their classes describe them. Objects are handed over as Handle.

    /// Calls every component of this object that has the operation. Logs an error when there is none.
    template <class... A> void Call(std::string_view operation, const A&... arguments) {
        const std::any list[] = {ToArgument(arguments)..., {}};
        if (!CallEach(&SceneObject::SeeOwn, operation, {list, sizeof...(A)})) ReportNoReceiver(operation);
    }
    /// Calls every component of this object and of all active ones below that has the operation.
    template <class... A> void CallBelow(std::string_view operation, const A&... arguments) {
        const std::any list[] = {ToArgument(arguments)..., {}};
        CallEach(&SceneObject::SeeBelow, operation, {list, sizeof...(A)});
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
    /// The object at the path. Of several with one name it takes the first that has the rest of the path.
    static Handle<SceneObject> FindIn(std::span<const base::Ref<SceneObject>> objects, std::string_view path,
                                      Inactive inactive);
    static Handle<SceneObject> FindAnywhere(std::span<const base::Ref<SceneObject>> objects, std::string_view path);

    // Steps of the world, which calls no callback in them.
    void Inherit() noexcept; // what follows from the objects above
    void SetWorld(engine::World* world) noexcept;
    void Forget() noexcept;
    void CollectComponents(std::vector<Component*>& components) const;
    base::Ref<SceneObject> TakeFromSiblings();

    using See = std::function<bool(Component&)>; // true ends the search
    using Search = bool (SceneObject::*)(Inactive, const See&) const;
    bool SeeOwn(Inactive inactive, const See& see) const;
    bool SeeBelow(Inactive inactive, const See& see) const;
    bool SeeAbove(Inactive inactive, const See& see) const;
    bool IsSkipped(Inactive inactive) const noexcept {
        return inactive == Inactive::Skipped && !(m_world ? m_isActiveInHierarchy : m_isActive);
    }
    template <class T> Handle<T> First(Search search, Inactive inactive) const {
        Handle<T> found;
        (this->*search)(inactive, [&found](Component& component) {
            if (T* match = dynamic_cast<T*>(&component)) found = {match, &component};
            return bool(found);
        });
        return found;
    }
    template <class T> BXList<Handle<T>> All(Search search, Inactive inactive) const {
        BXList<Handle<T>> found;
        (this->*search)(inactive, [&found](Component& component) {
            if (T* match = dynamic_cast<T*>(&component)) found.Add({match, &component});
            return false;
        });
        return found;
    }

    template <class T> static std::any ToArgument(const T& value) {
        if constexpr (requires { value.Life(); })
            return value.Life() ? value.Life()->Get() : nullptr;
        else
            return value;
    }
    bool CallEach(Search search, std::string_view operation, std::span<const std::any> arguments) const;
    void ReportNoReceiver(std::string_view operation) const;

    std::string m_name;
    std::vector<base::Ref<Component>> m_components;
    engine::World* m_world = nullptr; // none for a template
    uint8_t m_layer = 0;
    uint8_t m_tag = 0;
    bool m_isActive = true;
    bool m_isActiveInHierarchy = false;
    bool m_isKept = false; // counts at the root
    bool m_isWaitingForEnd = false;
    bool m_isDestroyed = false; // or about to be
    bool m_isDying = false;     // the same, or an object above is
};

}
