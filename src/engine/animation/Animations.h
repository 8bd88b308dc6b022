#pragma once

#include "core/utils/Singleton.h"
#include "engine/animation/Animation.h"

namespace engine {

/// All that is animated. The application takes it through each frame.
class Animations {
public:
    Animations() { BX::Core::SingletonManual<Animations>::SetInstance(this); }
    Animations(const Animations&) = delete;
    ~Animations() { BX::Core::SingletonManual<Animations>::SetInstance(nullptr); }
    static Animations& Current() { return *BX::Core::SingletonManual<Animations>::Instance(); }

    void Add(Animation& animation) { m_animations.emplace_back(animation); }
    void Remove(Animation& animation) { std::erase(m_animations, Handle<Animation>(animation)); }
    void Advance(float seconds);

private:
    std::vector<Handle<Animation>> m_animations;
};

}
