#pragma once

#include "base/Object.h"
#include "core/collections/BXList.h"

// Steps of a flow that wait for messages and then end: to find a host, to join the lobby, to prepare a character.

namespace ZR_MultiplayerCore {

class AsyncController : public base::Object {
public:
    /// The step is done. It says so itself, or its owner does.
    bool Complete = false;

    virtual void Init() {}   ///< once, when it is added
    virtual void Tick() {}   ///< each frame until it is complete
    virtual void DeInit() {} ///< once, when it leaves its container
};

/// Runs steps on the main thread, in the order in which they were added. Errors of theirs reach the caller.
class AsyncControllerContainer {
public:
    /// One that is complete after its Init isn't kept, and gets no DeInit.
    void AddAsyncController(base::Ref<AsyncController> controller);
    /// Steps that are complete leave. Those that are added meanwhile have their turn too.
    void Tick();
    /// Ends all steps, also when some fail, and throws what the first of them threw.
    void DeInit();

    /// The first that isn't complete, or null.
    template <class M> M* FindController() const {
        for (const auto& controller : m_controllers)
            if (auto* found = dynamic_cast<M*>(controller.Get()); found && !found->Complete) return found;
        return nullptr;
    }
    const BXList<base::Ref<AsyncController>>& AsyncControllers() const noexcept { return m_controllers; }

private:
    BXList<base::Ref<AsyncController>> m_controllers;
};

}
