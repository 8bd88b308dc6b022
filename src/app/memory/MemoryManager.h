#pragma once

#include "app/singletons/SingletonSceneObjectManual.h"
#include "core/utils/ITickable.h"

/// Releases unused assets and memory when the system warns that it is low on memory. From then on, releases unused
/// memory whenever the program uses at least as much as at the last warning.
class MemoryManager final : public BX::Core::Engine::SingletonSceneObjectManual<MemoryManager>,
                            public BX::Core::ITickable {
public:
    /// Phones call it by name. On Linux, only the developer menu calls it.
    void ReceivedMemoryWarning(std::string_view message);
    void Tick() override;
    RECORD(MemoryManager)

private:
    Duskel::Async::Task<> InitAsync() override;

    // In seconds.
    float m_checkMemoryPeriod = 5;
    float m_unloadAssetsPeriod = 10; // minimum time between two releases of assets

    bool m_warningReceived = false;
    int64_t m_heapLimit = 0;
    double m_checkMemoryTime = -1, m_unloadAssetsTime = -1; // earliest game time of the next check and release
};
