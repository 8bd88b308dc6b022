#pragma once

#include "core/utils/Singleton.h"

/// Reports how far new players get in the login and the registration. Registered as SingletonManual of this interface.
struct INewPlayerLog {
    virtual ~INewPlayerLog() = default;
    virtual void LogNewPlayerEvent(const std::string& name) = 0;
};

inline void LogNewPlayerEvent(const std::string& name) {
    if (const auto log = BX::Core::SingletonManual<INewPlayerLog>::Instance()) log->LogNewPlayerEvent(name);
}
