#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "engine/routine/Routine.h"

namespace ZR_Client::Shared {

/// Prepares the battle in which the game measures how fast the device is. Its template decides the class that does it.
class BenchmarkManager : public BX::Core::Engine::SingletonSceneObject<BenchmarkManager> {
public:
    /// Runs when the level of that battle has been loaded.
    virtual engine::Routine<> LoadBenchmarkAsync();
    RECORD(BenchmarkManager)
};

}
