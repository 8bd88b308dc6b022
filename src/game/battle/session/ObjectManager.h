#pragma once

#include "core/events/Collecting.h"
#include "game/battle/session/TargetController.h"

#include <functional>
#include <unordered_map>

namespace ZR_Core::Managers {

/// A registry for one type of object that comes and goes during a battle. Objects can be added and removed at any time,
/// even during iteration: iterate by index and read the count again each time.
template <class T> class ObjectManager : public base::Object {
public:
    ActionNative<T&> EventObjectRegistered; ///< after it has been initialised
    ActionNative<T&> EventObjectDeregister; ///< when its removal begins; it is still initialised
    ActionNative<T&> EventObjectDeregistered;

    BXList<base::Ref<T>> Objects;              // in registration order
    BXList<base::Ptr<T>> ObjectsForDeregister; // removed at the next tick

    virtual void Init() {}
    virtual void DeInit() {
        while (Objects.Count() > 0) DeregisterImmediate(*Objects[0]);
    }
    /// Removes queued objects, the last one first, including those that are queued in the meantime.
    virtual void Tick() {
        while (!ObjectsForDeregister.empty()) {
            const base::Ref<T> object(ObjectsForDeregister.Last().Get());
            ObjectsForDeregister.RemoveAt(ObjectsForDeregister.Count() - 1);
            if (Objects.Contains(object)) DeregisterQueued(*object); // it may have been removed in the meantime
        }
    }
    /// Creates and registers the object that `config` describes. The registry owns it.
    virtual base::Ptr<T> Create(IConfigurationPoint& config) = 0;

    void Register(base::Ref<T> object, IConfigurationPoint& config) {
        OnBeforeRegister(*object, config);
        Objects.Add(object);
        object->Init(config);
        OnRegister(*object, config);
        EventObjectRegistered.SafeInvoke(*object);
    }
    /// Removes the object at the next tick.
    void Deregister(T& object) { ObjectsForDeregister.Add(&object); }
    void DeregisterImmediate(T& object) {
        const base::Ref<T> kept(&object);
        ObjectsForDeregister.Remove(base::Ptr<T>(&object));
        OnBeforeEventObjectDeregister(object);
        EventObjectDeregister.SafeInvoke(object);
        OnDeregister(object);
        object.DeInit();
        Drop(object);
        OnAfterDeregister(object);
        EventObjectDeregistered.SafeInvoke(object);
    }

    /// Calls `add` for every registered object and for each one added later, and `remove` for each one that is removed.
    void StartObjectCollection(const Handler<T&>& add, const Handler<T&>& remove) {
        StartCollecting(Objects, EventObjectRegistered, EventObjectDeregister, add, remove);
    }
    /// Calls `remove` for every object that is still registered.
    void StopObjectCollection(const Handler<T&>& add, const Handler<T&>& remove) {
        StopCollecting(Objects, EventObjectRegistered, EventObjectDeregister, add, remove);
    }
    template <class M> BXList<base::Ptr<M>> GetObjects() const {
        BXList<base::Ptr<M>> found;
        for (const auto& object : Objects)
            if (M* match = dynamic_cast<M*>(object.Get())) found.Add(match);
        return found;
    }

protected:
    /// Removes the object without notifying anyone.
    void Drop(T& object) {
        const base::Ref<T> objectRef(&object);
        if (Objects.Remove(objectRef)) m_removedObjects.Add(objectRef);
    }

    virtual void DeregisterQueued(T& object) { DeregisterImmediate(object); }

    virtual void OnBeforeRegister(T& object, IConfigurationPoint& config) {}
    virtual void OnRegister(T& object, IConfigurationPoint& config) {}
    virtual void OnBeforeEventObjectDeregister(T& object) {}
    virtual void OnDeregister(T& object) {}
    virtual void OnAfterDeregister(T& object) {}

private:
    BXList<base::Ref<T>> m_removedObjects; // other objects can still refer to them until the battle ends
};

/// Subscribes to the events of all objects of a registry, each for as long as it is registered.
template <class T, class TSubscriptions = Subscriptions> class RegistrySubscriber {
public:
    /// `subscribe` subscribes to the events of an object. `onRemoved` is called for each object that is removed, and
    /// for all remaining ones on Stop.
    void Start(ObjectManager<T>& registry, std::function<void(T&, TSubscriptions&)> subscribe,
               std::function<void(T&)> onRemoved = {}) {
        m_registry = &registry;
        m_subscribe = std::move(subscribe);
        m_onRemoved = std::move(onRemoved);
        registry.StartObjectCollection(Method<&RegistrySubscriber::OnRegistered>(this),
                                       Method<&RegistrySubscriber::OnDeregister>(this));
    }
    void Stop() {
        if (!m_registry) return;
        std::exchange(m_registry, nullptr)
            ->StopObjectCollection(Method<&RegistrySubscriber::OnRegistered>(this),
                                   Method<&RegistrySubscriber::OnDeregister>(this));
    }

private:
    void OnRegistered(T& object) { m_subscribe(object, m_subscriptions[&object]); }
    void OnDeregister(T& object) {
        m_subscriptions.erase(&object);
        if (m_onRemoved) m_onRemoved(object);
    }

    base::Ptr<ObjectManager<T>> m_registry;
    std::function<void(T&, TSubscriptions&)> m_subscribe;
    std::function<void(T&)> m_onRemoved;
    std::unordered_map<T*, TSubscriptions> m_subscriptions;
};

/// A registry of targets. Its objects get UIDs that are unique in the battle.
template <class T> class TargetManager : public ObjectManager<T> {
public:
    explicit TargetManager(Managers::TargetController& targetController) : TargetController(&targetController) {}

    const base::Ptr<Managers::TargetController> TargetController;

protected:
    void OnBeforeRegister(T& object, IConfigurationPoint& config) override {
        TargetController->Register(object, PointAs<ITargetConfigurationPoint>(config));
    }
    void OnBeforeEventObjectDeregister(T& object) override { TargetController->OnBeforeDeregister(object); }
    void OnAfterDeregister(T& object) override { TargetController->OnAfterDeregister(object); }
};

}

using ZR_Core::Managers::ObjectManager;
using ZR_Core::Managers::RegistrySubscriber;
using ZR_Core::Managers::TargetManager;
