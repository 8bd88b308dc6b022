#pragma once

#include "base/Unhandled.h"
#include "engine/routine/Routine.h"

namespace engine {

/// Runs a routine that only affects the display: an error ends the routine, but not the game.
inline Routine<> VisualRoutine(AnyRoutine routine) {
    try {
        co_await RoutineWait(routine);
    } catch (...) {
        base::Unhandled::Report(base::UnhandledKind::Screen, std::current_exception());
    }
}

}
