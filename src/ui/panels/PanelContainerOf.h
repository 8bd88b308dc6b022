#pragma once

#include "app/assets/AssetProvider.h"
#include "app/singletons/TickableManager.h"
#include "ui/panels/FirstError.h"
#include "ui/panels/PanelContainer.h"

namespace BX::Core::Engine::UILegacy {

/// A container that is created from the template with the same name as its class. The caller of CreateInstance owns it,
/// and destroys it with FreeInstance:
///
///     class VillageHeader : public PanelContainerOf<VillageHeader> {
///         RECORD(VillageHeader)
///     };
///     VillageHeader& header = VillageHeader::CreateInstance(camera);
template <class T> class PanelContainerOf : public PanelContainer {
public:
    /// Without the namespace.
    static std::string ClassName() {
        const std::string name = base::TypeName<T>();
        return name.substr(name.rfind('.') + 1);
    }
    static std::string Path() { return "templates/scripts/UI/" + ClassName(); }
    /// The new container shows its first panel, is updated every frame, and is kept when scenes are loaded.
    static T& CreateInstance(engine::Handle<engine::Camera> camera) {
        return Start(*AssetProvider::Instance().LoadSceneObject<T>(Path()), camera);
    }
    static Duskel::Async::Task<engine::Handle<T>> CreateInstanceAsync(engine::Handle<engine::Camera> camera) {
        const engine::Handle<T> instance = co_await AssetProvider::Instance().LoadSceneObjectAsync<T>(Path());
        co_return Start(*instance, camera);
    }
    void FreeInstance() {
        FirstError errors;
        errors.Try([&] { this->DeInit(); });
        TickableManager::Deregister(*this);
        engine::Destroy(this->GetObject());
        errors.Throw();
    }

private:
    static T& Start(T& instance, const engine::Handle<engine::Camera>& camera) {
        instance.GetObject().SetParent(SceneSlot::Holder(/*survivesScenes*/ true));
        TickableManager::Register(instance);
        FirstError errors;
        if (!errors.Try([&] { static_cast<PanelContainer&>(instance).Init(camera); }))
            errors.Try([&] { instance.FreeInstance(); });
        errors.Throw();
        return instance;
    }
};

}

using BX::Core::Engine::UILegacy::PanelContainerOf;
