/*
 * Creates and releases the objects behind Singleton while holding the monitor of their class.
 * CurrentInstance serves calls from within Init and DeInit, while ReadyInstance is set only
 * between them, so readers without the lock never get a half-initialised object.
 */
#include "core/utils/Singleton.h"

#include "core/threading/DdMonitor.h"
#include "logging/Logger.h"

namespace BX::Core {

// Never deleted, so it stays usable while static objects are destroyed.
DdMonitor& SingletonBase::MakeMonitor(const std::type_info& type) { return *new DdMonitor(base::TypeName(type)); }

SingletonBase& SingletonBase::InitInstance(Slot& slot, DdMonitor& monitor, SingletonBase* (*make)()) {
    const auto lock = monitor.Lock();
    // Another thread has created the instance, or this thread is in its Init or DeInit.
    if (slot.CurrentInstance) return *slot.CurrentInstance;
    // If Init throws, this reference releases the object.
    auto instance = base::Ref<SingletonBase>::Adopt(make());
    slot.CurrentInstance = instance.Get();
    try {
        instance->Init();
    } catch (...) {
        slot.CurrentInstance = nullptr;
        throw;
    }
    slot.ReadyInstance.store(slot.CurrentInstance, std::memory_order_release);
    // The slot keeps the reference from now on, until FreeInstance adopts it again.
    instance.Detach();
    return *slot.CurrentInstance;
}

void SingletonBase::FreeInstance(Slot& slot, DdMonitor& monitor) {
    const auto lock = monitor.Lock();
    if (!slot.ReadyInstance) return Logger::LogWarning(monitor.ToString() + ": Instance must be inited");
    // Cleared before DeInit, so that other threads take the slow path and wait for the monitor.
    const auto instance = base::Ref<SingletonBase>::Adopt(slot.ReadyInstance.exchange(nullptr));
    // Runs even if DeInit throws, and before the object is released, since locals are destroyed in
    // reverse order.
    struct ClearOnExit {
        ~ClearOnExit() { Target = nullptr; }
        SingletonBase*& Target;
    } clearOnExit{slot.CurrentInstance};
    instance->DeInit();
}

}
