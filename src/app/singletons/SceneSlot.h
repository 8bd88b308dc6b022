#pragma once

#include "base/Errors.h"
#include "engine/scene/SceneObject.h"

namespace BX::Core::Engine {

/// The template and the instance of a service that is a component. Each class of service has one slot.
struct SceneSlot {
    std::string ClassName; // with namespaces
    std::string TemplatePath;
    bool SurvivesScenes;
    engine::Handle<engine::Component> (*Find)(const engine::SceneObject& object);
    engine::Handle<engine::Component> Instance;

    template <class T> static SceneSlot Of() {
        return {base::TypeName<T>(), PathOf<T>(), SurvivesScenesOf<T>(),
                [](const engine::SceneObject& object) -> engine::Handle<engine::Component> { return object.Get<T>(); }};
    }

    /// Throws if the template doesn't exist.
    base::Ref<engine::SceneObject> LoadTemplate() const;
    /// Returns the service component of the template or of a copy. Throws if there is none.
    engine::Component& ServiceIn(const engine::SceneObject& object) const;
    /// Makes `service` the instance and moves its object into the Holder.
    void Adopt(engine::Component& service);
    /// Returns the object that contains the services that survive scene changes, or the one that contains all others.
    static engine::SceneObject& Holder(bool survivesScenes);

private:
    static std::string DefaultPath(const std::string& className);
    template <class T> static std::string PathOf() {
        if constexpr (requires { T::TemplatePath; })
            return T::TemplatePath;
        else
            return DefaultPath(base::TypeName<T>());
    }
    template <class T> static constexpr bool SurvivesScenesOf() {
        if constexpr (requires { T::DontDestoyOnLoad; })
            return T::DontDestoyOnLoad;
        else
            return true;
    }
};

}
