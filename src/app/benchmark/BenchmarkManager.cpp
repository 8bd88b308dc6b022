#include "app/benchmark/BenchmarkManager.h"

#include "base/Describe.h"

namespace ZR_Client::Shared {

DESCRIBE(BenchmarkManager, Base<engine::Component>)

/// Does nothing here: the derived class prepares the benchmark battle.
engine::Routine<> BenchmarkManager::LoadBenchmarkAsync() { co_return; }

}
