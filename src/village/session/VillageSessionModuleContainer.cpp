/*
 * Keeps one table of module factories for the process and gives each session its own modules, made
 * from that table in Init. Ticks and DeInit then work on the session's list alone, so later
 * registrations don't affect it.
 */
#include "village/session/VillageSessionModuleContainer.h"

#include "core/threading/DdMonitor.h"
#include "core/utils/ITickable.h"
#include "village/session/VillageSessionBase.h"

namespace {
struct {
    // Guards Creators, which all sessions share.
    BX::Core::DdMonitor Monitor{"VillageSessionModuleContainer"};
    BXDictionary<std::type_index, VillageSessionModuleContainer::Creator> Creators;
} ModuleCreators;
}

void VillageSessionModuleContainer::AddModule(std::type_index type, Creator create) {
    const auto lock = ModuleCreators.Monitor.Lock();
    ModuleCreators.Creators.Add(type, std::move(create));
}

bool VillageSessionModuleContainer::RemoveModule(std::type_index type) {
    const auto lock = ModuleCreators.Monitor.Lock();
    return ModuleCreators.Creators.Remove(type);
}

void VillageSessionModuleContainer::Init(VillageSessionBase& session) {
    // Held until every module is initialized, so registrations from other threads wait that long.
    const auto lock = ModuleCreators.Monitor.Lock();
    m_modules.Clear();
    for (const auto& [type, create] : ModuleCreators.Creators) {
        const auto module = create();
        module->Init(session);
        m_modules.Add(module);
    }
}

void VillageSessionModuleContainer::Tick() {
    // Modules that don't implement ITickable are skipped.
    for (const auto& module : m_modules)
        if (auto* tickable = dynamic_cast<BX::Core::ITickable*>(module.Get())) tickable->Tick();
}

void VillageSessionModuleContainer::DeInit() {
    for (const auto& module : m_modules) module->DeInit();
    m_modules.Clear();
}
