#pragma once

#include "async/Task.h"
#include "engine/routine/Request.h"

namespace BX::Core::Engine::Asynchrony {

/// Lets a coroutine on the main thread await operations of the engine:
///
///     co_await EngineAsync::Update();                      // the next frame
///     co_await EngineAsync::Run(door->OpenSlowly());       // an engine routine
///
/// The coroutine resumes at the point of the frame where the operation ends, not through the queue of the main thread.
/// Routines run on the RoutineRunner. If that stops all routines, for example at a restart, awaiting coroutines get a
/// TaskAbandonedException.
struct EngineAsync {
    static Duskel::Async::Task<> Update();
    static Duskel::Async::Task<> FixedUpdate();
    static Duskel::Async::Task<> Run(engine::AnyRoutine routine);
    static Duskel::Async::Task<> Run(base::Ref<engine::Request> request);
};

}

using BX::Core::Engine::Asynchrony::EngineAsync;
