#pragma once

#include "ui/panels/PanelContainerOf.h"

namespace ZR_Client::UI {

/// Holds the only instance of a container class. Each class registers itself in its source file, so that UIManager
/// doesn't depend on it:
///
///     static const bool isRegistered = UIManager::VillageHeader.RegisterClass<VillageHeader>();
class ContainerSlot {
public:
    using Camera = engine::Handle<engine::Camera>;
    using Container = engine::Handle<PanelContainer>;

    explicit ContainerSlot(const char* name) : m_name(name) {}

    ActionNative<PanelContainer&> EventInited;   ///< raised after the container was created
    ActionNative<PanelContainer&> EventDeInited; ///< raised before the container is destroyed

    template <class T> bool RegisterClass() {
        m_create = [](Camera camera) -> Container { return T::CreateInstance(std::move(camera)); };
        m_createAsync = [](Camera camera) { return MakeAsync<T>(std::move(camera)); };
        m_free = [](PanelContainer& container) { static_cast<T&>(container).FreeInstance(); };
        return true;
    }

    /// Null if the container doesn't exist.
    const Container& Instance() const noexcept { return m_instance; }
    explicit operator bool() const noexcept { return bool(m_instance); }
    template <class T> T* As() const { return m_instance ? dynamic_cast<T*>(&*m_instance) : nullptr; }

    void Create(Camera camera) {
        CheckRegistered();
        SetInstance(m_create(std::move(camera)));
    }
    Duskel::Async::Task<> CreateAsync(Camera camera) {
        CheckRegistered();
        return Fill(this, std::move(camera));
    }
    /// Does nothing if the container doesn't exist.
    void Free() {
        if (!m_instance) return;
        EventDeInited.SafeInvoke(*m_instance);
        m_free(*std::exchange(m_instance, nullptr));
    }

private:
    template <class T> static Duskel::Async::Task<Container> MakeAsync(Camera camera) {
        co_return co_await T::CreateInstanceAsync(std::move(camera));
    }
    static Duskel::Async::Task<> Fill(ContainerSlot* slot, Camera camera) {
        slot->SetInstance(co_await slot->m_createAsync(std::move(camera)));
    }
    void SetInstance(Container container) {
        m_instance = std::move(container);
        EventInited.SafeInvoke(*m_instance);
    }
    void CheckRegistered() const {
        if (!m_create) throw base::Exception(std::string("No class is registered for ") + m_name);
    }

    const char* m_name;
    Container m_instance;
    Container (*m_create)(Camera) = nullptr;
    Duskel::Async::Task<Container> (*m_createAsync)(Camera) = nullptr;
    void (*m_free)(PanelContainer&) = nullptr;
};

}
