#pragma once

#include "engine/scene/SceneObject.h"

namespace engine {

/// The loaded scene. Unless specified otherwise, searches find only active objects, in the order described at
/// SceneObject.
struct Scene {
    static const std::string& Name();
    /// Includes inactive objects and those kept from earlier scenes.
    static BXList<Handle<SceneObject>> Roots();

    /// Creates an empty, active object.
    static SceneObject& Create(std::string name, Handle<SceneObject> parent = nullptr);
    /// "/Door/Handle" starts at the root; "Handle" and "Door/Handle" are found at any depth.
    static Handle<SceneObject> Find(std::string_view path);
    /// T is a component class or an interface.
    template <class T> static Handle<T> FindFirst(Inactive inactive = Inactive::Skipped) {
        for (const Handle<SceneObject>& root : Roots())
            if (auto found = root->GetInChildren<T>(inactive)) return found;
        return {};
    }
    template <class T> static BXList<Handle<T>> FindAll(Inactive inactive = Inactive::Skipped) {
        BXList<Handle<T>> found;
        for (const Handle<SceneObject>& root : Roots())
            for (Handle<T>& item : root->GetAllInChildren<T>(inactive)) found.Add(std::move(item));
        return found;
    }
};

}
