#pragma once

#include <string>

class VillageSessionBase;

namespace ZR_Client::Notifications {

/// The village of the player who is logged in. It registers itself while it is filled.
struct IVillageOfReminders {
    virtual ~IVillageOfReminders() = default;
    virtual const VillageSessionBase& Village() const = 0;
    /// Has the host note an event for analytics.
    virtual void SendLogEventToHost(const std::string& name, const std::string& key, const std::string& value) = 0;
};

}
