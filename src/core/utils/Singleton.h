#pragma once

#include "base/Errors.h"
#include "base/Object.h"

// Singletons of the process. They are accessible from everywhere, so use them for services only:
//
//     class BalanceManager : public Singleton<BalanceManager> {      // created at first use
//         void Init() override;
//     };
//     BalanceManager::Instance().GetCraftingRecipe(id);
//
//     class GameClock : public ITimeController {                      // created by its owner
//         Registered<ITimeController> m_registered{*this};            // and available to others while it lives
//     };
//     SingletonManual<ITimeController>::Instance()->UtcNow();

namespace BX::Core {

class DdMonitor;

class SingletonBase : public base::Object {
protected:
    /// Called once for each new object. If it throws, the exception reaches the code that requested the instance, and
    /// the next request creates a new object.
    virtual void Init() {}
    /// Called before the object is released.
    virtual void DeInit() {}

    /// The instance of one class.
    struct Slot {
        std::atomic<SingletonBase*> ReadyInstance = nullptr;
        // Also set during Init and DeInit. Guarded by the monitor of the class.
        SingletonBase* CurrentInstance = nullptr;
    };
    static DdMonitor& MakeMonitor(const std::type_info& type);
    static SingletonBase& InitInstance(Slot& slot, DdMonitor& monitor, SingletonBase* (*make)());
    static void FreeInstance(Slot& slot, DdMonitor& monitor);
};

template <class T> class Singleton : public SingletonBase {
public:
    /// Thread-safe. Other threads wait until Init has returned. If Init or DeInit call this, they get the object that
    /// they run on.
    static T& Instance() {
        SingletonBase* ready = s_slot.ReadyInstance.load(std::memory_order_acquire);
        if (!ready) [[unlikely]]
            return InitInstance();
        return static_cast<T&>(*ready);
    }
    /// Creates the object immediately.
    static T& InitInstance() {
        return static_cast<T&>(
            SingletonBase::InitInstance(s_slot, Monitor(), []() -> SingletonBase* { return new T(); }));
    }
    /// Releases the object; the next use creates a new one. The old object must not be used any more, except through a
    /// Ref.
    static void FreeInstance() { SingletonBase::FreeInstance(s_slot, Monitor()); }

private:
    static DdMonitor& Monitor() {
        static DdMonitor& monitor = MakeMonitor(typeid(T));
        return monitor;
    }

    static inline constinit Slot s_slot;
};

/// Access to a service interface T. The provider of the service has a Registered member.
template <class T> class SingletonManual {
public:
    /// Returns null if nothing is registered.
    static base::Ptr<T> Instance() noexcept { return s_instance.load(std::memory_order_acquire); }
    static void SetInstance(T* instance) noexcept { s_instance.store(instance, std::memory_order_release); }
    /// Unregisters the instance, unless another one has replaced it.
    static void Unregister(T* instance) noexcept { s_instance.compare_exchange_strong(instance, nullptr); }

private:
    static inline constinit std::atomic<T*> s_instance = nullptr;
};

/// A member that registers its owner for these services, and unregisters it on destruction. Declare it last, so that it
/// is registered only while all other members exist. If a service starts later than its owner is created, use a
/// std::optional.
template <class... T> class Registered {
public:
    template <class Owner> explicit Registered(Owner& owner) noexcept : m_services(static_cast<T*>(&owner)...) {
        (SingletonManual<T>::SetInstance(std::get<T*>(m_services)), ...);
    }
    Registered(const Registered&) = delete;
    Registered& operator=(const Registered&) = delete;
    ~Registered() { (SingletonManual<T>::Unregister(std::get<T*>(m_services)), ...); }

private:
    const std::tuple<T*...> m_services;
};

}
