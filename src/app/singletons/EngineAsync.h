#pragma once

#include "async/Task.h"
#include "engine/routine/Request.h"

namespace BX::Core::Engine::Asynchrony {

/// Lets an asynchronous function on the main thread wait for what the engine does:
///
///     co_await EngineAsync::Update();                      // the next frame
///     co_await EngineAsync::Run(door->OpenSlowly());       // an engine routine
///
/// It goes on at that very point of the frame, not through the queue of the main thread. Routines run on the
/// RoutineRunner. When that stops them all, as at a restart, who waits gets a TaskAbandonedException.
struct EngineAsync {
    static Duskel::Async::Task<> Update();
    static Duskel::Async::Task<> FixedUpdate();
    static Duskel::Async::Task<> Run(engine::AnyRoutine routine);
    static Duskel::Async::Task<> Run(base::Ref<engine::Request> request);
};

}

using BX::Core::Engine::Asynchrony::EngineAsync;
