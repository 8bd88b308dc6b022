#pragma once

#include "core/diagnostics/Guards.h"
#include "engine/scene/SceneObject.h"

struct SceneBehaviourExtensions {
    /// Returns the path and the class: "/Village/Gate (Door)". Also works for destroyed components.
    static std::string GetPath(const engine::Handle<engine::Component>& component);
    /// Returns a name for logs, with the class twice: "/Village/Gate (Door) (Door) ( HashCode = 5210)". Also works for
    /// destroyed components.
    static std::string GetFullName(const engine::Handle<engine::Component>& component);

    /// Throws AssertionException if the object has no such component.
    template <class M> static engine::Handle<M> GetComponentSafe(const engine::SceneObject& sceneObject) {
        const auto component = sceneObject.Get<M>();
        BX::Core::ReferenceTypeGuard::ShouldNotBeNull(
            component, "component", "game object should have components of type " + base::TypeName<M>());
        return component;
    }
    /// Finds components on the object of `component` and its children, except `component` itself.
    template <class T>
    static BXList<engine::Handle<T>>
    GetComponentsInChildrenOnly(const engine::Component& component,
                                engine::Inactive inactive = engine::Inactive::Skipped) {
        return component.GetObject().GetAllInChildren<T>(inactive).FindAll(
            [&](const auto& found) { return dynamic_cast<const engine::Component*>(found.Get()) != &component; });
    }
    /// Finds components on the children only.
    template <class T>
    static BXList<engine::Handle<T>>
    GetComponentsInChildrenOnly(const engine::SceneObject& sceneObject,
                                engine::Inactive inactive = engine::Inactive::Skipped) {
        const auto own = sceneObject.GetAll<T>();
        return sceneObject.GetAllInChildren<T>(inactive).FindAll(
            [&](const auto& found) { return !own.Contains(found); });
    }

    /// Logs an error if designers have left a field of the component empty.
    template <class T>
    static void CheckRef(const engine::Component& component, const T& value, std::string_view fieldName) {
        if (!value) ReportMissing(component, fieldName);
    }

private:
    static void ReportMissing(const engine::Component& component, std::string_view fieldName);
};
