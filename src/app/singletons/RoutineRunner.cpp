/*
 * Starts routines under an ID, with at most one remembered for each.
 */
#include "app/singletons/RoutineRunner.h"

#include "base/Describe.h"

namespace BX::Core::Engine {

DESCRIBE(RoutineRunner, Base<engine::Component>)

engine::RoutineHandle RoutineRunner::StartRoutine(engine::AnyRoutine routine, int32_t id) {
    const engine::RoutineHandle started = StartRoutine(std::move(routine));
    // Also drops ended routines of other IDs, so that the dictionary doesn't grow with every ID
    // ever used.
    for (const int32_t otherId : m_runnningRoutines.Keys())
        if (!m_runnningRoutines[otherId].IsRunning()) m_runnningRoutines.Remove(otherId);
    if (engine::RoutineHandle* previous = m_runnningRoutines.Find(id)) previous->Stop();
    return m_runnningRoutines.Set(id, started);
}

}
