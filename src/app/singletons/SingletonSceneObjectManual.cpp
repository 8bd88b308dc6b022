/*
 * Creates, ticks and disposes services that live on scene objects; each keeps its one instance in
 * a SceneSlot that must be empty before creation and filled before disposal.
 */
#include "app/singletons/SingletonSceneObjectManual.h"

#include "app/assets/AssetProvider.h"
#include "app/singletons/TickableManager.h"

namespace BX::Core::Engine {

using Duskel::Async::Task;

Task<> ManualSceneSingleton::MakeInstanceAsync(SceneSlot* slot) {
    ReferenceTypeGuard::ShouldBeNull(slot->Instance, "InstanceInternal");
    const auto object = co_await AssetProvider::Instance().LoadSceneObjectAsync(slot->TemplatePath);
    slot->Adopt(slot->ServiceIn(*object));
}

void ManualSceneSingleton::StartTicking(SceneSlot& slot) { TickableManager::Register(*slot.Instance); }

Task<> ManualSceneSingleton::DisposeInstanceAsync(SceneSlot* slot) {
    ReferenceTypeGuard::ShouldNotBeNull(slot->Instance, "InstanceInternal");
    // Ticking ends before DisposeAsync is awaited, so no tick reaches a service that is partly
    // disposed.
    TickableManager::Deregister(*slot->Instance);
    co_await static_cast<ManualSceneSingleton&>(*slot->Instance).DisposeAsync();
    // Tested again, because the instance may be gone once DisposeAsync completes.
    if (slot->Instance) engine::Destroy(slot->Instance->GetObject());
    slot->Instance = nullptr;
}

/// The object may be destroyed without a call of DisposeInstanceAsync.
void ManualSceneSingleton::OnDestroyed() { TickableManager::Deregister(*this); }

}
