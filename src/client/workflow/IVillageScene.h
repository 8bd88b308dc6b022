#pragma once

#include "async/Task.h"
#include "core/utils/Singleton.h"

namespace ZR_Client {

/// The player's village as a place that he can see. Whoever shows it registers itself as SingletonManual of this
/// interface; without it the player goes from one battle into the next. The workflow calls it in this order.
struct IVillageScene {
    virtual ~IVillageScene() = default;
    /// From the host. Fails like any request.
    virtual Duskel::Async::Task<> LoadSeasonAsync() = 0;
    /// The scene has been loaded: its cameras come, and what they see.
    virtual Duskel::Async::Task<> ShowAsync() = 0;
    /// Back from wherever the player looked.
    virtual void UseMainCamera() = 0;
    virtual Duskel::Async::Task<> DisposeAsync() = 0;
};

}
