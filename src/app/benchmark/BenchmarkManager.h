#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "engine/routine/Routine.h"

namespace ZR_Client::Shared {

/// Loads the screen for the battle that measures the speed of the device. The derived class in src/tutorial does the
/// work.
class BenchmarkManager : public BX::Core::Engine::SingletonSceneObject<BenchmarkManager> {
public:
    /// Called after the level of that battle has been loaded.
    virtual engine::Routine<> LoadBenchmarkAsync();
    RECORD(BenchmarkManager)
};

}
