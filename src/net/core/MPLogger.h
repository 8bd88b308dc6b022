#pragma once

#include "base/Object.h"

namespace BX::Network {

/// Chooses what the log shows of messages. The developer tools have one.
struct IMPLogFilter {
    virtual ~IMPLogFilter() = default;
};

struct MPLogger {
    /// The filter in use, or none. The main thread's.
    static inline base::Weak<IMPLogFilter> Filter;
};

}
