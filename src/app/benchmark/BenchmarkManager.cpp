#include "app/benchmark/BenchmarkManager.h"

#include "base/Describe.h"

namespace ZR_Client::Shared {

DESCRIBE(BenchmarkManager, Base<engine::Component>)

engine::Routine<> BenchmarkManager::LoadBenchmarkAsync() { co_return; }

}
