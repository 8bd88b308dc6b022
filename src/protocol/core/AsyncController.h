#pragma once

#include "base/Object.h"
#include "core/collections/BXList.h"

// Controllers for work that takes several frames, such as finding a host, searching for a battle or loading a
// character.

namespace ZR_MultiplayerCore {

class AsyncController : public base::Object {
public:
    /// True if the controller has finished its work. Set by the controller or by its owner.
    bool Complete = false;

    virtual void Init() {}   ///< called once, when it is added
    virtual void Tick() {}   ///< called each frame until it is complete
    virtual void DeInit() {} ///< called once, when it is removed
};

/// Runs controllers on the main thread, in the order in which they were added. Their errors are passed on to the
/// caller.
class AsyncControllerContainer {
public:
    /// If the controller is already complete after its Init, it isn't added, and its DeInit isn't called.
    void AddAsyncController(base::Ref<AsyncController> controller);
    /// Runs all controllers, including those that are added in the meantime, and removes the completed ones.
    void Tick();
    /// Ends all controllers, even if some of them fail, and throws the first error.
    void DeInit();

    /// The first one that isn't complete, or null.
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
