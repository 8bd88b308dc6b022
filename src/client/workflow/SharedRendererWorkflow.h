#pragma once

#include "async/Task.h"

namespace ZR_Client {

struct IMainManagerClient;

/// Creates and destroys what the village and battles share: the graphics and sound managers, and the tutorial.
struct SharedRendererWorkflow {
    static Duskel::Async::Task<> InitSharedAsync(base::Ptr<IMainManagerClient> mainManager);
    static Duskel::Async::Task<> DisposeSharedAsync();
};

}
