#include "core/utils/Singleton.h"

#include "core/threading/DdMonitor.h"
#include "logging/Logger.h"

namespace BX::Core {

DdMonitor& SingletonBase::MakeMonitor(const std::type_info& type) { return *new DdMonitor(base::TypeName(type)); }

SingletonBase& SingletonBase::InitInstance(Slot& slot, DdMonitor& monitor, SingletonBase* (*make)()) {
    const auto lock = monitor.Lock();
    if (slot.Current) return *slot.Current; // created in the meantime, or this thread is in its Init or DeInit
    auto made = base::Ref<SingletonBase>::Adopt(make());
    slot.Current = made.Get();
    try {
        made->Init();
    } catch (...) {
        slot.Current = nullptr;
        throw;
    }
    slot.Ready.store(slot.Current, std::memory_order_release);
    made.Detach();
    return *slot.Current;
}

void SingletonBase::FreeInstance(Slot& slot, DdMonitor& monitor) {
    const auto lock = monitor.Lock();
    if (!slot.Ready) return Logger::LogWarning(monitor.ToString() + ": Instance must be inited");
    const auto freed = base::Ref<SingletonBase>::Adopt(slot.Ready.exchange(nullptr));
    struct Forget {
        ~Forget() { At = nullptr; }
        SingletonBase*& At;
    } forget{slot.Current};
    freed->DeInit();
}

}
