#pragma once

#include "core/utils/Singleton.h"
#include "engine/scene/Component.h"

namespace engine {

class ClipPlayer;
class StateMachine;

/// Everything that is animated. The application takes it through each frame: all poses first, then what clips call.
class Animations {
public:
    Animations();
    Animations(const Animations&) = delete;
    ~Animations();
    static Animations& Current() { return *BX::Core::SingletonManual<Animations>::Instance(); }

    void Step(float seconds);

    void Add(ClipPlayer& player) { m_players.push_back(&player); }
    void Remove(ClipPlayer& player) { std::ranges::replace(m_players, &player, nullptr); }
    void Add(StateMachine& machine) { m_machines.push_back(&machine); }
    void Remove(StateMachine& machine) { std::ranges::replace(m_machines, &machine, nullptr); }

private:
    // None for those that have gone since the last frame.
    std::vector<ClipPlayer*> m_players;
    std::vector<StateMachine*> m_machines;
};

}
