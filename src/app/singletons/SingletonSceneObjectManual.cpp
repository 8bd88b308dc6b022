#include "app/singletons/SingletonSceneObjectManual.h"

#include "app/ticking/EngineAsync.h"
#include "app/ticking/TickableManager.h"
#include "engine/resources/Resources.h"
#include "engine/template/Instantiate.h"

namespace BX::Core::Engine {

using Duskel::Async::Task;

Task<> ManualSceneSingleton::MakeInstanceAsync(SceneSlot* slot) {
    ReferenceTypeGuard::ShouldBeNull(slot->Instance, "InstanceInternal");
    co_await EngineAsync::Run(
        engine::Resources::FindAsync(slot->TemplatePath, engine::AssetClass::Of<engine::SceneObject>()));
    slot->Adopt(slot->ServiceIn(engine::Instantiate(*slot->LoadTemplate())));
}

void ManualSceneSingleton::StartTicking(SceneSlot& slot) { TickableManager::Register(*slot.Instance); }

Task<> ManualSceneSingleton::DisposeInstanceAsync(SceneSlot* slot) {
    ReferenceTypeGuard::ShouldNotBeNull(slot->Instance, "InstanceInternal");
    TickableManager::Deregister(*slot->Instance);
    co_await static_cast<ManualSceneSingleton&>(*slot->Instance).DisposeAsync();
    if (slot->Instance) engine::Destroy(slot->Instance->Object());
    slot->Instance = nullptr;
}

void ManualSceneSingleton::OnDestroyed() { TickableManager::Deregister(*this); } // nobody may have disposed of it

}
