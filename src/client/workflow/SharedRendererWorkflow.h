#pragma once

#include "async/Task.h"

namespace ZR_Client {

struct IMainManagerClient;

/// Creates and destroys the graphics and sound managers that the village and battles share.
struct SharedRendererWorkflow {
    static Duskel::Async::Task<> InitSharedAsync(base::Ptr<IMainManagerClient> mainManager);
    static Duskel::Async::Task<> DisposeSharedAsync();
};

}
