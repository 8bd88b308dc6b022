#pragma once

#include "base/Errors.h"
#include "engine/scene/SceneObject.h"

namespace BX::Core::Engine {

/// Where the template of a service is that is a component, and its one object. Each class of services has one.
struct SceneSlot {
    std::string ClassName; // in full
    std::string TemplatePath;
    bool SurvivesScenes;
    engine::Handle<engine::Component> (*Find)(const engine::SceneObject& object);
    engine::Handle<engine::Component> Instance;

    template <class T> static SceneSlot Of() {
        return {base::TypeName<T>(), PathOf<T>(), SurvivesScenesOf<T>(),
                [](const engine::SceneObject& object) -> engine::Handle<engine::Component> { return object.Get<T>(); }};
    }

    /// Throws when there is no template.
    base::Ref<engine::SceneObject> LoadTemplate() const;
    /// The service in the template, or in a copy. Throws when it has none.
    engine::Component& ServiceIn(const engine::SceneObject& object) const;
    /// Makes it the instance, under the object that holds all services.
    void Adopt(engine::Component& service);
    /// The object that holds services: one for those that survive the loading of scenes, and one for the others.
    static engine::SceneObject& Holder(bool survivesScenes);

private:
    static std::string UsualPath(const std::string& className);
    template <class T> static std::string PathOf() {
        if constexpr (requires { T::TemplatePath; })
            return T::TemplatePath;
        else
            return UsualPath(base::TypeName<T>());
    }
    template <class T> static constexpr bool SurvivesScenesOf() {
        if constexpr (requires { T::DontDestoyOnLoad; })
            return T::DontDestoyOnLoad;
        else
            return true;
    }
};

}
