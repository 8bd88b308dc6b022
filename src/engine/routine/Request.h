#pragma once

#include "core/events/Event.h"
#include "engine/routine/Routine.h"

namespace engine {

/// Something that takes time: a load, a web request. It ends at a fixed point of a frame, just before routines take
/// their steps, and never inside the call that began it. A routine waits with `co_await request`. Main thread only.
class Request : public base::Object {
public:
    bool IsDone() const noexcept { return m_isDone; }
    /// From 0 to 1.
    virtual float Progress() const { return m_isDone; }

    /// Raised once, when it is done. Whoever subscribes later must ask IsDone first.
    ActionNative<> EventCompleted;

protected:
    /// Whoever works on it ends it so, through MainThread::HandOver.
    void Complete();

private:
    bool m_isDone = false;
};

template <std::derived_from<Request> R> auto operator co_await(const base::Ref<R>& request) {
    return Until([request] { return request->IsDone(); });
}

}
