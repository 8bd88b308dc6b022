#include "base/SyncContext.h"

namespace base {

namespace {
thread_local Ref<SyncContext> t_current;
}

SyncContext* SyncContext::Current() noexcept { return t_current.Get(); }

void SyncContext::SetCurrent(Ref<SyncContext> context) noexcept { t_current = std::move(context); }

}
