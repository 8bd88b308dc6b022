#pragma once

#include "core/events/Event.h"
#include "engine/routine/Routine.h"

namespace engine {

/// An asynchronous operation, such as a load or a web request. It completes at a fixed point in the frame, just before
/// routines are updated, and never inside the call that started it. Routines wait for it with `co_await request`. Main
/// thread only.
class Request : public base::Object {
public:
    bool IsDone() const noexcept { return m_isDone; }
    /// From 0 to 1.
    virtual float Progress() const { return m_isDone; }

    /// Raised once, on completion. Check IsDone before subscribing, since it may already be done.
    ActionNative<> EventCompleted;

protected:
    /// Called by the code that performs the operation, through MainThread::Post.
    void Complete();

private:
    bool m_isDone = false;
};

template <std::derived_from<Request> R> auto operator co_await(const base::Ref<R>& request) {
    return Until([request] { return request->IsDone(); });
}

}
