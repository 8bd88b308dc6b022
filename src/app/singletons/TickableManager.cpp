#include "app/singletons/TickableManager.h"

#include "base/Describe.h"

namespace BX::Core::Engine {

DESCRIBE(TickableManager, Base<engine::Component>)

/// A parameter is null if the object doesn't implement that interface. The lists ignore null.
void TickableManager::Add(IFixedTickable* fixed, ILateTickable* late, ITickable* tickable) {
    if (!fixed && !late && !tickable) return;
    TickableManager& manager = Instance();
    manager.m_fixedTickable.Add(fixed);
    manager.m_lateTickable.Add(late);
    manager.m_tickable.Add(tickable);
}

void TickableManager::Remove(IFixedTickable* fixed, ILateTickable* late, ITickable* tickable) {
    TickableManager* manager = TryInstance();
    if (!manager) return;
    manager->m_fixedTickable.Remove(fixed);
    manager->m_lateTickable.Remove(late);
    manager->m_tickable.Remove(tickable);
}

}
