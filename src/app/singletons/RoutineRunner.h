#pragma once

#include "app/singletons/SingletonSceneObject.h"
#include "core/collections/BXDictionary.h"
#include "engine/routine/Routine.h"

namespace BX::Core::Engine {

/// Runs routines that belong to no component in particular. A restart of the application stops them all.
class RoutineRunner : public SingletonSceneObject<RoutineRunner> {
public:
    using Component::StartRoutine;
    /// Takes the place of the routine that was started with the same id and still runs.
    engine::RoutineHandle StartRoutine(engine::AnyRoutine routine, int32_t id);
    RECORD(RoutineRunner)

private:
    BXDictionary<int32_t, engine::RoutineHandle> m_runnningRoutines;
};

}
