#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "core/collections/BXDictionary.h"
#include "engine/routine/Routine.h"

namespace BX::Core::Engine {

/// Runs routines that don't belong to a component. A restart of the application stops all of them.
class RoutineRunner : public SingletonSceneObject<RoutineRunner> {
public:
    using Component::StartRoutine;
    /// Stops the previous routine with the same ID, if it is still running.
    engine::RoutineHandle StartRoutine(engine::AnyRoutine routine, int32_t id);
    RECORD(RoutineRunner)

private:
    BXDictionary<int32_t, engine::RoutineHandle> m_runnningRoutines;
};

}
