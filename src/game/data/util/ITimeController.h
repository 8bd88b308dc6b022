#pragma once

#include "base/DateTime.h"
#include "core/utils/Singleton.h"

/// The game clock, which is synchronised with the servers. Registered as SingletonManual<ITimeController>.
struct ITimeController {
    virtual ~ITimeController() = default;
    virtual base::DateTime UtcNow() const = 0;
};
