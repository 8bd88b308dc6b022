#pragma once

#include "app/singletons/SingletonSceneObjectManual.h"
#include "core/utils/ITickable.h"

/// Lets go of what nobody needs when the system runs short of memory. From then on it looks again and again whether the
/// program takes as much as at that moment, and gives back what it can.
class MemoryManager final : public BX::Core::Engine::SingletonSceneObjectManual<MemoryManager>,
                            public BX::Core::ITickable {
public:
    /// The system calls it by name.
    void ReceivedMemoryWarning(std::string_view message);
    void Tick() override;
    RECORD(MemoryManager)

private:
    Duskel::Async::Task<> InitAsync() override;

    // In seconds.
    float m_checkMemoryPeriod = 5;
    float m_unloadAssetsPeriod = 10; // at least, between two times that assets go

    bool m_warningReceived = false;
    int64_t m_heapLimit = 0;
    double m_checkMemoryTime = -1, m_unloadAssetsTime = -1; // of the game's clock
};
