#include "app/benchmark/BenchmarkManager.h"

#include "base/Describe.h"

namespace ZR_Client::Shared {

DESCRIBE(BenchmarkManager, Base<engine::Component>)

/// Does nothing here: the derived class loads the screen.
engine::Routine<> BenchmarkManager::LoadBenchmarkAsync() { co_return; }

}
