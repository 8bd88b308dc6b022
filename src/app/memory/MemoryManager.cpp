/*
 * Reacts to low-memory warnings: ReceivedMemoryWarning notes the memory in use as a limit and
 * releases what it can, and from then on Tick compares the usage with that limit at intervals.
 */
#include "app/memory/MemoryManager.h"

#include "base/Describe.h"
#include "engine/device/Device.h"
#include "engine/resources/Resources.h"
#include "engine/routine/Time.h"
#include "logging/Debug.h"

using engine::Device;
using engine::Time;

DESCRIBE(MemoryManager, Base<engine::Component>, m_checkMemoryPeriod, m_unloadAssetsPeriod,
         OPERATION(ReceivedMemoryWarning))

Duskel::Async::Task<> MemoryManager::InitAsync() {
    m_warningReceived = false;
    return {};
}

void MemoryManager::ReceivedMemoryWarning(std::string_view) {
    // Measured before anything is released, so the limit is the usage that caused the warning.
    m_heapLimit = Device::Current().UsedMemory();
    Debug::LogWarning("Received memory warning. Heap size: " + std::to_string(m_heapLimit));
    // Warnings in quick succession release assets once per period, but free memory is given back
    // each time.
    if (Time::Game() > m_unloadAssetsTime) {
        engine::Resources::ReleaseUnused();
        m_unloadAssetsTime = Time::Game() + m_unloadAssetsPeriod;
    }
    Device::Current().ReleaseFreeMemory();
    if (m_heapLimit < 1) return; // unknown
    m_warningReceived = true;
    m_checkMemoryTime = Time::Game() + m_checkMemoryPeriod;
}

void MemoryManager::Tick() {
    if (!m_warningReceived || Time::Game() <= m_checkMemoryTime) return;
    m_checkMemoryTime = Time::Game() + m_checkMemoryPeriod;
    if (Device::Current().UsedMemory() >= m_heapLimit) Device::Current().ReleaseFreeMemory();
}
