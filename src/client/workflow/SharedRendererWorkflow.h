#pragma once

#include "async/Task.h"

namespace ZR_Client {

struct IMainManagerClient;

/// Brings up what village and battles need to be seen and heard, and takes it down.
struct SharedRendererWorkflow {
    static Duskel::Async::Task<> InitSharedAsync(base::Ptr<IMainManagerClient> mainManager);
    static Duskel::Async::Task<> DisposeSharedAsync();
};

}
