#pragma once

#include "app/singletons/TickableManager.h"
#include "async/TaskFunctions.h"
#include "core/diagnostics/Guards.h"
#include "core/events/Event.h"
#include "logging/Logger.h"

// Services that are plain objects and are registered for ticks. Main thread only.

namespace BX::Core::Engine {

/// A service that is created at first use.
template <class T> class SingletonTickable : public base::Object {
public:
    /// The first is raised after the object's Init, the second before its DeInit.
    [[clang::no_destroy]] static inline ActionNative<T*> EventOnPostInit, EventOnPreDeInit;

    static T& Instance() {
        if (!s_instance) InitInstance();
        return *s_instance;
    }
    /// Returns null if there is no instance.
    static T* TryInstance() noexcept { return s_instance.Get(); }
    static void InitInstance() {
        if (s_instance) return;
        s_instance = base::Make<T>();
        TickableManager::Register(*s_instance);
        s_instance->Init();
        EventOnPostInit.SafeInvoke(s_instance.Get());
    }
    static void FreeInstance() {
        if (!s_instance) return;
        EventOnPreDeInit.SafeInvoke(s_instance.Get());
        TickableManager::Deregister(*s_instance);
        s_instance->DeInit();
        s_instance = nullptr;
    }

protected:
    virtual void Init() {}
    virtual void DeInit() {}
    /// Logs with the layer "Singleton." and the class name.
    static void Log(std::string_view message) { Logger::Log("Singleton." + base::TypeName<T>(), message); }

private:
    [[clang::no_destroy]] static inline base::Ref<T> s_instance;
};

/// A service that its owner creates and disposes asynchronously.
template <class T> class SingletonManualAsync : public base::Object {
public:
    /// Throws AssertionException if there is no instance. The exception calls it "InstanceInternal".
    static T& Instance() {
        ReferenceTypeGuard::ShouldNotBeNull(s_instance, "InstanceInternal");
        return *s_instance;
    }
    /// True from the end of the instance's creation to the start of its disposal. It only ticks during that time.
    static bool Inited() noexcept { return s_inited; }

    static Duskel::Async::Task<> CreateInstanceAsync() {
        ReferenceTypeGuard::ShouldBeNull(s_instance, "InstanceInternal");
        s_instance = base::Make<T>();
        co_await static_cast<SingletonManualAsync&>(*s_instance).InitAsync();
        TickableManager::Register(*s_instance);
        s_inited = true;
    }
    static Duskel::Async::Task<> DisposeInstanceAsync() {
        s_inited = false;
        TickableManager::Deregister(Instance());
        co_await static_cast<SingletonManualAsync&>(*s_instance).DisposeAsync();
        s_instance = nullptr;
    }
    /// Releases the object at program exit without disposing it.
    static void ReleaseInstance() noexcept {
        s_inited = false;
        s_instance = nullptr;
    }

protected:
    virtual Duskel::Async::Task<> InitAsync() = 0;
    virtual Duskel::Async::Task<> DisposeAsync() = 0;

private:
    [[clang::no_destroy]] static inline base::Ref<T> s_instance;
    static inline bool s_inited = false;
};

}
