#pragma once

#include "base/Errors.h"
#include "base/Object.h"

// The process's single objects. Code reaches them from everywhere, so they are for services only:
//
//     class BalanceManager : public Singleton<BalanceManager> {      // made at the first use
//         void Init() override;
//     };
//     BalanceManager::Instance().GetPrice(item);
//
//     class GameClock : ITimeController {                             // made by its owner
//         Registered<ITimeController> m_registered{*this};            // and found by others while it lives
//     };
//     SingletonManual<ITimeController>::Instance()->Now();

namespace BX::Core {

class DdMonitor;

class SingletonBase : public base::Object {
protected:
    /// Called once on each new object. What it throws reaches whoever asked for the object; the next one to ask gets
    /// another.
    virtual void Init() {}
    /// Called when the object is freed.
    virtual void DeInit() {}

    /// What a class keeps of its one object.
    struct Slot {
        std::atomic<SingletonBase*> Ready = nullptr;
        SingletonBase* Current = nullptr; // also during Init and DeInit; guarded by the class's monitor
    };
    static DdMonitor& MakeMonitor(const std::type_info& type);
    static SingletonBase& InitInstance(Slot& slot, DdMonitor& monitor, SingletonBase* (*make)());
    static void FreeInstance(Slot& slot, DdMonitor& monitor);
};

template <class T> class Singleton : public SingletonBase {
public:
    /// Any thread. Others wait until Init has returned; Init and DeInit themselves get the object that they work on.
    static T& Instance() {
        SingletonBase* ready = s_slot.Ready.load(std::memory_order_acquire);
        if (!ready) [[unlikely]]
            return InitInstance();
        return static_cast<T&>(*ready);
    }
    /// Makes the object now.
    static T& InitInstance() {
        return static_cast<T&>(
            SingletonBase::InitInstance(s_slot, Monitor(), []() -> SingletonBase* { return new T(); }));
    }
    /// Ends the object; the next use makes a new one. Nobody may use the former any more, unless it holds a Ref.
    static void FreeInstance() { SingletonBase::FreeInstance(s_slot, Monitor()); }

private:
    static DdMonitor& Monitor() {
        static DdMonitor& monitor = MakeMonitor(typeid(T));
        return monitor;
    }

    static inline constinit Slot s_slot;
};

/// T is a service interface. Who offers it has a Registered member.
template <class T> class SingletonManual {
public:
    /// Null when nothing is registered.
    static base::Ptr<T> Instance() noexcept { return s_instance.load(std::memory_order_acquire); }
    static void SetInstance(T* instance) noexcept { s_instance.store(instance, std::memory_order_release); }
    /// Nothing is registered any more, unless another one has taken its place.
    static void TakeBack(T* instance) noexcept { s_instance.compare_exchange_strong(instance, nullptr); }

private:
    static inline constinit std::atomic<T*> s_instance = nullptr;
};

/// A member that registers its owner for these services, and takes him back when it ends. As the last member it does so
/// while all others are there. Where a service begins later than its owner, it is a std::optional.
template <class... T> class Registered {
public:
    template <class Owner> explicit Registered(Owner& owner) noexcept : m_services(static_cast<T*>(&owner)...) {
        (SingletonManual<T>::SetInstance(std::get<T*>(m_services)), ...);
    }
    Registered(const Registered&) = delete;
    Registered& operator=(const Registered&) = delete;
    ~Registered() { (SingletonManual<T>::TakeBack(std::get<T*>(m_services)), ...); }

private:
    const std::tuple<T*...> m_services;
};

}
