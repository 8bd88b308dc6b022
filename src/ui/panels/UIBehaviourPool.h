#pragma once

#include "engine/template/Instantiate.h"
#include "ui/panels/Panel.h"

/// Reuses widgets. The caller of GetFromPool adds the widget to a panel; when the panel removes it, it returns to the
/// pool.
template <std::derived_from<UIBehaviourBase> T> class UIBehaviourPool : public base::Object {
public:
    /// With an owner, the pool also removes returned widgets from that panel.
    void Init(engine::SceneObject& prototype, engine::Handle<Panel> owner = nullptr, uint32_t initialCapacity = 0) {
        m_prototype = prototype;
        m_owner = owner;
        m_objects.Clear();
        m_takenObjects.Clear();
        for (uint32_t i = 0; i < initialCapacity; ++i) {
            m_objects.Add(Make());
            m_objects.Last()->GetObject().SetActive(false);
        }
    }
    void DeInit() {
        // Removing a widget returns it to the pool, together with any others inside it.
        for (int32_t i = m_takenObjects.Count(); m_owner && i-- > 0;)
            if (i < m_takenObjects.Count()) m_owner->TryRemoveBehavioursImmediate(m_takenObjects[i]->GetObject());
        m_owner = nullptr;
        for (const auto& object : m_takenObjects) // they were never returned, so they aren't destroyed
            if (object) object->EventDeInited -= Method<&UIBehaviourPool::OnDeInited>(this);
        for (const auto& object : m_objects)
            if (object) engine::DestroyNow(object->GetObject());
        m_objects.Clear();
        m_takenObjects.Clear();
        m_prototype = nullptr;
    }

    /// Takes the latest free widget, or makes a new one.
    T& GetFromPool() {
        engine::Handle<T> object;
        while (!object && !m_objects.empty()) {
            object = m_objects.Last();
            m_objects.RemoveAt(m_objects.size() - 1);
        }
        if (!object) object = Make();
        m_takenObjects.Add(object);
        object->EventDeInited += Method<&UIBehaviourPool::OnDeInited>(this);
        object->GetObject().SetActive(true);
        return *object;
    }
    void ReturnToPool(T& object) {
        Reclaim(object);
        if (m_owner) m_owner->TryRemoveBehavioursImmediate(object.GetObject());
    }

    int32_t CurrentPoolObjectCount() const noexcept { return m_objects.Count(); }
    int32_t TakenPoolObjectCount() const noexcept { return m_takenObjects.Count(); }

private:
    engine::Handle<T> Make() { return engine::Instantiate(*m_prototype).Get<T>(); }
    void OnDeInited(UIBehaviourBase& object) { Reclaim(static_cast<T&>(object)); }
    void Reclaim(T& object) {
        object.EventDeInited -= Method<&UIBehaviourPool::OnDeInited>(this);
        object.GetObject().SetActive(false);
        object.GetObject().SetParent(nullptr, engine::Keep::LocalTransform); // like a new widget
        m_takenObjects.Remove(object);
        m_objects.Add(object);
    }

    engine::Handle<engine::SceneObject> m_prototype;
    engine::Handle<Panel> m_owner;
    BXList<engine::Handle<T>> m_objects; // free widgets, the latest last
    BXList<engine::Handle<T>> m_takenObjects;
};
