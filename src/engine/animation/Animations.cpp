/*
 * Advances the registered clip players and state machines by one step. Events are raised in a
 * second pass, after both kinds have advanced.
 */
#include "engine/animation/Animations.h"

#include "base/Unhandled.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/animation/StateMachine.h"

namespace engine {

using BX::Core::SingletonManual;

Animations::Animations() { SingletonManual<Animations>::SetInstance(this); }
Animations::~Animations() { SingletonManual<Animations>::SetInstance(nullptr); }

/// Those that come during a step wait for the next frame.
template <class T, class F> static void Each(std::vector<T*>& list, F action) {
    // The count is read once and entries are found by index, because an action may append to the
    // list and move its storage. Null entries are skipped here and erased at the start of the next
    // Step, before its loops run.
    for (size_t i = 0, count = list.size(); i < count; ++i)
        base::Unhandled::Run(base::UnhandledKind::Frame, [&] {
            if (list[i]) action(*list[i]);
        });
}

void Animations::Step(float seconds) {
    std::erase(m_players, nullptr);
    std::erase(m_machines, nullptr);
    Each(m_players, [&](ClipPlayer& player) { player.Advance(seconds); });
    Each(m_machines, [&](StateMachine& machine) { machine.Advance(seconds); });
    Each(m_players, [](ClipPlayer& player) { player.RaiseEvents(); });
    Each(m_machines, [](StateMachine& machine) { machine.RaiseEvents(); });
}

}
