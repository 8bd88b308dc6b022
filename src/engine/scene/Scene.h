#pragma once

#include "engine/scene/SceneObject.h"

namespace engine {

/// The scene that is loaded. Searches see active objects only, unless told otherwise, in the order that SceneObject
/// describes.
struct Scene {
    static const std::string& Name();
    /// Inactive ones and those kept from earlier scenes too.
    static BXList<Handle<SceneObject>> Roots();

    /// A new, empty and active object.
    static SceneObject& Create(std::string name, Handle<SceneObject> parent = nullptr);
    /// "/Door/Handle" begins at the root; "Handle" and "Door/Handle" may stand at any depth.
    static Handle<SceneObject> Find(std::string_view path);
    /// T is a class of components, or an interface.
    template <class T> static Handle<T> FindFirst(Inactive inactive = Inactive::Skipped) {
        for (const Handle<SceneObject>& root : Roots())
            if (auto found = root->GetBelow<T>(inactive)) return found;
        return {};
    }
    template <class T> static BXList<Handle<T>> FindAll(Inactive inactive = Inactive::Skipped) {
        BXList<Handle<T>> found;
        for (const Handle<SceneObject>& root : Roots())
            for (Handle<T>& item : root->GetAllBelow<T>(inactive)) found.Add(std::move(item));
        return found;
    }
};

}
