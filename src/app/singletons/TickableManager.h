#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "core/utils/ITickable.h"

namespace BX::Core::Engine {

/// The objects that implement the tick interface `I`, in the order of their registration.
template <class I, void (I::*Tick)()> class TickList {
public:
    void Add(I* target) {
        if (target) m_targets.push_back(target);
    }
    void Remove(const I* target) {
        const auto found = std::ranges::find(m_targets, target);
        if (!target || found == m_targets.end()) return;
        if (m_next > found - m_targets.begin()) --m_next;
        m_targets.erase(found);
    }
    /// Objects that are added during the run are called, too. An exception ends the run, and so does an object that
    /// sets `isEnabled` to false.
    void Run(const bool& isEnabled) {
        for (m_next = 0; isEnabled && m_next < std::ssize(m_targets);) (m_targets[m_next++]->*Tick)();
    }

private:
    std::vector<I*> m_targets;
    ptrdiff_t m_next = 0;
};

/// Calls Tick, LateTick and FixedTick of all registered objects, each before the matching callbacks of components.
class TickableManager : public SingletonSceneObject<TickableManager> {
public:
    /// False while the application starts or restarts its services, or loads a scene.
    static inline bool Enabled = true;

    /// Registers the object for all tick interfaces that it implements. It must be deregistered before it is destroyed.
    template <class T> static void Register(T& target) {
        Add(dynamic_cast<IFixedTickable*>(&target), dynamic_cast<ILateTickable*>(&target),
            dynamic_cast<ITickable*>(&target));
    }
    template <class T> static void Deregister(T& target) {
        Remove(dynamic_cast<IFixedTickable*>(&target), dynamic_cast<ILateTickable*>(&target),
               dynamic_cast<ITickable*>(&target));
    }
    RECORD(TickableManager)

private:
    static void Add(IFixedTickable* fixed, ILateTickable* late, ITickable* tickable);
    static void Remove(IFixedTickable* fixed, ILateTickable* late, ITickable* tickable);
    void OnFrame() override { m_tickable.Run(Enabled); }
    void OnLate() override { m_lateTickable.Run(Enabled); }
    void OnFixed() override { m_fixedTickable.Run(Enabled); }
    int32_t Order() const override { return -1; }

    TickList<IFixedTickable, &IFixedTickable::FixedTick> m_fixedTickable;
    TickList<ILateTickable, &ILateTickable::LateTick> m_lateTickable;
    TickList<ITickable, &ITickable::Tick> m_tickable;
};

}
