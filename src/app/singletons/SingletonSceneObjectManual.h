#pragma once

#include "app/singletons/SceneSlot.h"
#include "async/Task.h"
#include "core/diagnostics/Guards.h"

namespace BX::Core::Engine {

/// The part of SingletonSceneObjectManual that doesn't depend on the class of the service.
class ManualSceneSingleton : public engine::Component {
protected:
    /// Called after the last tick, before the object is destroyed.
    virtual Duskel::Async::Task<> DisposeAsync() { return {}; }

    static Duskel::Async::Task<> MakeInstanceAsync(SceneSlot* slot);
    static void StartTicking(SceneSlot& slot);
    static Duskel::Async::Task<> DisposeInstanceAsync(SceneSlot* slot);

    void OnDestroyed() override;
};

/// A service component like SingletonSceneObject, but its owner creates and disposes it asynchronously. The owner can
/// pass data to it:
///
///     class UIManager : public SingletonSceneObjectManual<UIManager, SoundManager*> {
///         Task<> InitAsync(SoundManager* sounds) override;
///         RECORD(UIManager)
///     };
///     co_await UIManager::CreateInstanceAsync(&sounds);
template <class T, class... Data> class SingletonSceneObjectManual : public ManualSceneSingleton {
public:
    /// Throws AssertionException if there is no instance. The exception calls it "InstanceInternal".
    static T& Instance() {
        ReferenceTypeGuard::ShouldNotBeNull(ClassSlot().Instance, "InstanceInternal");
        return static_cast<T&>(*ClassSlot().Instance);
    }
    /// True as soon as the instance exists, even before its InitAsync has completed.
    static bool Inited() noexcept { return bool(ClassSlot().Instance); }

    /// The instance starts ticking after its InitAsync has succeeded.
    static Duskel::Async::Task<> CreateInstanceAsync(Data... data) {
        co_await MakeInstanceAsync(&ClassSlot());
        co_await static_cast<SingletonSceneObjectManual&>(Instance()).InitAsync(std::move(data)...);
        StartTicking(ClassSlot());
    }
    static Duskel::Async::Task<> DisposeInstanceAsync() {
        return ManualSceneSingleton::DisposeInstanceAsync(&ClassSlot());
    }

protected:
    virtual Duskel::Async::Task<> InitAsync(Data... data) = 0;

private:
    static SceneSlot& ClassSlot() {
        static SceneSlot slot = SceneSlot::Of<T>();
        return slot;
    }
};

}
