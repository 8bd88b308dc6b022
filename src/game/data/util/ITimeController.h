#pragma once

#include "base/DateTime.h"
#include "core/utils/Singleton.h"

/// The clock of the game, which follows that of the servers. Registered in SingletonManual<ITimeController>.
struct ITimeController {
    virtual ~ITimeController() = default;
    virtual base::DateTime UtcNow() const = 0;
};
