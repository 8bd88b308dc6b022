#pragma once

#include "core/utils/Singleton.h"
#include "engine/scene/Component.h"

namespace engine {

struct IAnimated {
    virtual ~IAnimated() = default;
    /// Updates the pose, then raises events.
    virtual void Advance(float seconds) = 0;
};

/// All animated components. The application updates them in each frame.
class Animations {
public:
    Animations() = default;
    Animations(const Animations&) = delete;
    static Animations& Current() { return *BX::Core::SingletonManual<Animations>::Instance(); }

    template <std::derived_from<Component> T> void Add(T& animated) { m_animated.emplace_back(animated); }
    template <std::derived_from<Component> T> void Remove(T& animated) {
        std::erase(m_animated, Handle<IAnimated>(animated));
    }
    void Advance(float seconds);

private:
    std::vector<Handle<IAnimated>> m_animated;
    std::vector<Handle<IAnimated>> m_updating; // a copy for the update, during which m_animated may change
    BX::Core::Registered<Animations> m_registered{*this};
};

}
